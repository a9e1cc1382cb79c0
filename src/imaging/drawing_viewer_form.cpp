/*
 * Joins a viewer, its tools, a menu and floating panels into one form and keeps them in step with
 * the drawing. Both load methods prepare the viewer with zoom and configured settings, load, and
 * then let DrawingChanged update notice, tools, entries and overview; the viewer's Loaded signal
 * leads through the same update. The tools stand in the form's own bar or in one lent by a host,
 * and move between them. The panels lie over the viewer outside any layout, so they are placed by
 * hand when it is resized or their content changes.
 */
#include "imaging/drawing_viewer_form.h"

#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "database/records/drawing_import.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imaging/drawing_tools.h"
#include "imaging/image_viewer.h"
#include "imaging/imaging_keys.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QMetaMethod>
#include <QScopeGuard>
#include <QVBoxLayout>

namespace {

constexpr int exportedLongSide = 4000;  // pixels: an A4 page at well over 300 dpi

}  // namespace

// The tools are built on the viewer, so m_viewer has to stay declared before m_tools.
TFormBaseImageViewer::TFormBaseImageViewer(TNqForm* owner)
    : TArvForm(owner),
      m_bar(new TBar(TBarKind::Area)),
      m_viewer(new TNqImgViewer),
      m_tools(new TDrawingTools(*m_viewer, this))
{
    SetGround(*this, QPalette::Base);
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(m_bar);
    layout->addWidget(m_viewer, 1);
    // The stretch comes first, so tools appended to this bar stand at its far end.
    m_bar->AddStretch();
    SetExternalToolbar(nullptr);
    MakeMenu();
    MakePanels();

    connect(m_viewer, &TNqImgViewer::LinkClicked, this, &TFormBaseImageViewer::LinkClicked);
    connect(m_viewer, &TNqImgViewer::LinkDoubleClicked, this, &TFormBaseImageViewer::LinkDoubleClicked);
    // Loading has ended here, so DrawingChanged first clears the notice, and the next line shows
    // it if a flat drawing still isn't there. No allowance for background loading is needed any
    // more.
    connect(m_viewer, &TNqImgViewer::Loaded, this, [this] {
        DrawingChanged(false);
        m_notice->setVisible(!m_viewer->IsLoaded() && !m_viewer->GetCapabilities().testFlag(capThreeD));
        emit Loaded();
    });
    // Listens to toggled instead of triggered, because the hand also goes up when the other mouse
    // tool is pressed.
    connect(&m_tools->Hand(), &QAction::toggled, this, &TFormBaseImageViewer::ShowOverview);
}

void TFormBaseImageViewer::MakeMenu()
{
    auto* menu = new QMenu(this);
    m_copy = AddCommand(*menu, "Copy", GetNamedPicture("imgCopy"), "!!Kopieren", m_viewer,
                        &TNqImgViewer::CopyToClipboard, QKeySequence::Copy);
    m_copy->setShortcutContext(Qt::WidgetWithChildrenShortcut);
    m_printSection =
        AddCommand(*menu, "PrintSection", GetNamedPicture("imgPrinter"),
                   "!!Aktuellen Zeichnungsausschnitt drucken...", this, &TFormBaseImageViewer::PrintSection);
    // Not put into the menu here: AttachGearMenu adds it to whichever menu is attached, a host's
    // included.
    m_save =
        Named("SaveAsPicture", new QAction(GetNamedPicture("imgSmallSave"), "!!Als Bild speichern...", this));
    connect(m_save, &QAction::triggered, this, &TFormBaseImageViewer::SaveAsPicture);
    // Position 1 lies between copying and printing, so the order becomes copy, the tools' entries,
    // save, print.
    AttachGearMenu(*menu, 1);
}

void TFormBaseImageViewer::MakePanels()
{
    m_notice = new TEmptyNotice(m_viewer);
    m_notice->SetNotice(GetNamedPicture("ImgImage"), "!!Die Zeichnung kann nicht angezeigt werden",
                        "!!Sie fehlt, ist beschädigt oder hat ein unbekanntes Format.");
    m_notice->hide();

    m_overview = new QFrame(m_viewer);
    m_overview->setObjectName("Overview");
    m_overview->setFrameStyle(QFrame::Box);
    m_overview->setForegroundRole(QPalette::Dark);
    m_overview->hide();

    m_cornerBar = new TBar(TBarKind::Area, m_viewer);
    m_cornerBar->hide();
    m_note = AddCommand(*m_cornerBar, "Note", GetNamedPicture("imgNotiz"), "!!Notizen zur Zeichnung", this,
                        &TFormBaseImageViewer::NoteClicked);
    m_note->setVisible(false);
    m_viewer->installEventFilter(this);
}

void TFormBaseImageViewer::LoadDrawingFile(const QString& fileName, bool resetZoom)
{
    PrepareLoading(resetZoom);
    // The guard runs when the method is left, also by an exception, so a failed load still updates
    // notice and tools. An empty name means that no drawing is wanted, and then no notice appears.
    const auto follow = qScopeGuard([&] { DrawingChanged(!fileName.isEmpty()); });
    m_viewer->LoadFromFile(fileName);
}

void TFormBaseImageViewer::LoadDrawingStream(QIODevice* stream, bool resetZoom, const QString& fileType)
{
    PrepareLoading(resetZoom);
    const auto follow = qScopeGuard([&] { DrawingChanged(stream != nullptr); });
    // 3-D drawings reach their players through a temporary file.
    if (GetSession().dbs && GetDbs().IsConnected())
        m_viewer->SetCryptPassword(GetDbs().GetDataBase().GetStoredPassword());
    m_viewer->LoadFromStream(stream, fileType);
}

void TFormBaseImageViewer::PrepareLoading(bool resetZoom)
{
    if (resetZoom)
        m_viewer->SetZoom(100);
    if (!GetSession().config)
        return;
    // The settings are read again for each load, so a change in the configuration takes effect
    // with the next drawing. Without a configuration the viewer keeps what it has.
    m_viewer->SetImageFitMode(ParseImageFitMode(GetConfig().Read(keys::ImageFitMode)));
    m_viewer->SetLinkSource(ReadXvlLinkFieldSettings(GetConfig()));
    TMapStrToStr security;
    ReadXvlSecuritySettings(GetConfig(), security);
    for (const auto& [name, value] : security)
        m_viewer->SetGearProperty(name, value);
}

void TFormBaseImageViewer::DrawingChanged(bool isDrawingWanted)
{
    // A 3-D gear says itself what it lacks, and one that loads in the background may still succeed.
    const bool mayComeYet = m_viewer->GetCapabilities().testFlag(capThreeD) ||
                            (m_viewer->HasGear() && m_viewer->GetAsyncLoading());
    m_notice->setVisible(isDrawingWanted && !m_viewer->IsLoaded() && !mayComeYet);
    // The old key belongs to the previous drawing. Setting it also refreshes the tools for the new
    // one.
    m_tools->SetCurrentPart({});
    RefreshEntries();  // their keys work without the menu
    ShowOverview();
}

int TFormBaseImageViewer::GetZoom() const { return m_viewer->GetZoom(); }

void TFormBaseImageViewer::SetZoom(int zoom) { m_viewer->SetZoom(zoom); }

void TFormBaseImageViewer::SelectPart(const QString& key)
{
    SelectParts(key.isEmpty() ? QStringList() : QStringList(key));
}

void TFormBaseImageViewer::SelectParts(const QStringList& keys)
{
    m_viewer->SelectLinksByList(keys);
    // Comes after the selection, since it refreshes the tools from the viewer. An empty list
    // yields an empty key, which means no current part.
    m_tools->SetCurrentPart(keys.value(0));
}

void TFormBaseImageViewer::ShowDetailWindow(bool visible)
{
    m_viewer->ShowDetailWindow(visible);
    // This change doesn't come through the action, so its check mark has to be brought up to date
    // here.
    m_tools->Refresh();
}

void TFormBaseImageViewer::AllowFocusPartButton(bool allow) { m_tools->AllowFocusPart(allow); }

void TFormBaseImageViewer::SetExternalToolbar(QToolBar* toolbar, QAction* after)
{
    QToolBar* target = toolbar ? toolbar : m_bar;
    const QList<QAction*>& tools = m_tools->BarActions();
    // Is -1 when no action is given or it isn't in that bar. Tools already in the target then stay
    // where they are; otherwise they are appended.
    const qsizetype position = target->actions().indexOf(after);
    // Callers say it again whenever they refresh their bar, also while the slider is being dragged.
    if (target == m_toolbar && (position < 0 || target->actions().value(position + 1) == tools.first()))
        return;
    // The pointer becomes null when a host's bar is destroyed, and then there is nothing to
    // remove.
    for (QAction* tool : m_toolbar ? tools : QList<QAction*>())
        m_toolbar->removeAction(tool);
    // Searched again because removing the tools can shift the action. In a bar A, T1, T2, B with
    // the tools wanted behind B, B moves from 3 to 1; index 2 is then past the end, value gives
    // null, and the tools are appended.
    const qsizetype before = target->actions().indexOf(after) + 1;
    target->insertActions(position < 0 ? nullptr : target->actions().value(before), tools);
    m_toolbar = target;
    m_bar->setVisible(target == m_bar);
}

void TFormBaseImageViewer::AttachGearMenu(QMenu& menu, int position)
{
    // A position past the last entry gives null, which appends the actions.
    menu.insertActions(menu.actions().value(position), m_tools->MenuActions() + QList{m_save});
    // The unique connection keeps a menu that is attached twice from refreshing twice.
    connect(&menu, &QMenu::aboutToShow, this, &TFormBaseImageViewer::RefreshMenu, Qt::UniqueConnection);
    m_viewer->SetPopupMenu(menu);
}

void TFormBaseImageViewer::RefreshMenu()
{
    m_tools->Refresh();
    RefreshEntries();
}

void TFormBaseImageViewer::RefreshEntries()
{
    const bool mayExport = !GetSession().config || GetConfig().Read(keys::MayExportDrawings);
    for (QAction* action : {m_copy, m_save}) {
        action->setVisible(mayExport);
        action->setEnabled(m_viewer->IsLoaded());
    }
    // Nobody would receive the section without a listener, so the entry shows only while the
    // signal is connected.
    m_printSection->setVisible(
        isSignalConnected(QMetaMethod::fromSignal(&TFormBaseImageViewer::PrintSectionRequested)));
    m_printSection->setEnabled(m_viewer->GetVisibleArea().zoomed);
}

void TFormBaseImageViewer::PrintSection()
{
    const QImage section = m_viewer->RenderVisibleArea(exportedLongSide);
    if (section.isNull())
        throw NqException(TranslateText("!!Die Zeichnung ist leer oder beschädigt"));
    emit PrintSectionRequested(section);
}

void TFormBaseImageViewer::SaveAsPicture()
{
    if (!m_viewer->IsLoaded())  // it may have gone while the menu was open
        return;
    // The gear decides the format. The extension "png" gives the filter "PNG|*.png".
    const QString extension = m_viewer->Gear()->SavedImageExtension();
    const std::optional<QString> fileName =
        ShowSaveFileDialog({.filter = WideUpperCase(extension) + "|*." + extension,
                            .fileName = ReplaceInvalidFileNameChars(m_drawingName),
                            .defaultExtension = extension});
    if (!fileName)
        return;
    const auto waitCursor = CreateWaitCursor();
    m_viewer->SaveAsImage(*fileName, exportedLongSide);
}

void TFormBaseImageViewer::ShowNoteButton(bool show)
{
    m_note->setVisible(show);
    PlaceCornerButtons();
}

void TFormBaseImageViewer::AddPluginButton(const QIcon& picture, const QString& hint, int tag)
{
    // Without auto-repeat, a shortcut held down gives a single click.
    m_cornerBar->addAction(picture, hint, this, [this, tag] { emit PluginButtonClicked(tag); })
        ->setAutoRepeat(false);
    PlaceCornerButtons();
}

void TFormBaseImageViewer::HidePluginButtons()
{
    for (QAction* action : m_cornerBar->actions()) {
        // The note button is the form's own and stays; ShowNoteButton alone decides whether it
        // shows.
        if (action != m_note) {
            m_cornerBar->removeAction(action);
            action->deleteLater();  // its click may have led here
        }
    }
    PlaceCornerButtons();
}

void TFormBaseImageViewer::PlaceCornerButtons()
{
    // An empty bar would still cover a piece of the drawing, so it shows only with a visible
    // button.
    m_cornerBar->setVisible(std::ranges::any_of(m_cornerBar->actions(), &QAction::isVisible));
    m_cornerBar->setGeometry({QPoint(0, m_viewer->GetTopMargin()), m_cornerBar->sizeHint()});
}

void TFormBaseImageViewer::ShowOverview()
{
    const bool show = m_tools->Hand().isChecked() && m_viewer->IsLoaded() &&
                      !m_viewer->GetCapabilities().testFlag(capThreeD);
    // Closing first gives the new drawing a fresh window, and leaves none behind when the overview
    // is no longer wanted.
    m_viewer->ClosePanWindow();
    // The viewer is asked to open the window only if one is wanted, and the frame stays hidden if
    // it declines.
    m_overview->setVisible(show && m_viewer->ShowPanWindow(m_overview));
    PlacePanels();
}

void TFormBaseImageViewer::PlacePanels()
{
    m_notice->setGeometry(m_viewer->rect());
    PlaceCornerButtons();

    // At most a third of the viewer and 240 by 200 before scaling. For a viewer of 900 by 600 at
    // scale 1 the limit is 240 by 200; a drawing of 2000 by 500 shrinks to 240 by 60, and its
    // height is then raised to a third of the limit, 67.
    const QSize largest = (m_viewer->size() / 3).boundedTo({Scaled(240), Scaled(200)});
    const QSize drawing(m_viewer->GetImageWidth(), m_viewer->GetImageHeight());
    QRect overview({0, 0}, drawing.scaled(largest, Qt::KeepAspectRatio).expandedTo(largest / 3));
    overview.moveBottomRight(m_viewer->rect().bottomRight() -
                             QPoint(Scaled(24), Scaled(24)));  // clear of the bars
    m_overview->setGeometry(overview);
}

bool TFormBaseImageViewer::eventFilter(QObject* watched, QEvent* event)
{
    // Only looks on: the event still goes its usual way.
    if (watched == m_viewer && event->type() == QEvent::Resize)
        PlacePanels();
    return TArvForm::eventFilter(watched, event);
}
