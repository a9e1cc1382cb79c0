/*
 * Holds what gears have in common: the hotspots with their selection, the hint panel, the
 * temporary file and the notice for a missing viewer. Input over the drawing goes to the paint
 * control and is seen here first, by the event filter, which stores the pointer's position,
 * refreshes hint and cursor, and then emits signals. Hint and cursor depend on that stored
 * position and on the gear's GetLinkAtCursor, so whatever changes the hotspots has to refresh or
 * hide the hint too. Drawings from a stream are written to a file and take the gear's ordinary way
 * of loading.
 */
#include "imaging/image_view.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/crypt.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "foundation/text/urls.h"
#include "imaging/link_hint.h"
#include "interface/style/desktop.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QMouseEvent>

namespace {

// Shared by all gears. While it is empty, LoadFromStream refuses drawings that have a password.
TNqImageView::TMakeDocumentUrl makeDocumentUrl;

}  // namespace

TNqImageView::TNqImageView(QWidget* parent)
    : TNqVirtualScrollBox(parent),
      m_hintPanel(new TLinkHintPanel(this))
{}

TNqImageView::~TNqImageView()
{
    // The control may still get events while the children are deleted.
    if (m_paintControl)
        m_paintControl->removeEventFilter(this);
    DeleteTempFile();
}

void TNqImageView::DeleteTempFile()
{
    if (!m_tempFileName.isEmpty())
        DeleteFileAndForget(m_tempFileName);
}

void TNqImageView::SetDocumentServer(TMakeDocumentUrl makeUrl) { makeDocumentUrl = std::move(makeUrl); }

// True means that the drawing was handed to LoadFromFile, not that the gear could read it.
bool TNqImageView::LoadFromStream(QIODevice& stream, const QString& extension)
{
    const bool isProtected = !m_cryptPassword.isEmpty();
    // Checked before anything is touched: a refused stream leaves the previous temporary file in
    // place.
    if (stream.size() == 0 || (isProtected && !makeDocumentUrl))
        return false;
    stream.seek(0);
    const QByteArray bytes = stream.readAll();
    // A gear has one temporary file at a time. The old one must go before its name is overwritten,
    // or nothing would delete it.
    DeleteTempFile();
    m_tempFileName = MakeTempFileName(ReplaceInvalidFileNameChars(extension));
    WriteTextToFile(m_tempFileName, isProtected ? EncryptWithPassword(bytes, m_cryptPassword) : bytes);
    LoadFromFile(isProtected ? makeDocumentUrl(m_tempFileName, m_cryptPassword) : m_tempFileName);
    return true;
}

void TNqImageView::UpdateView(bool repaint)
{
    if (repaint)
        update();
}

int TNqImageView::AddLink(const TGearLink& link)
{
    // A deque doesn't move its elements when it grows at the end, so pointers to earlier hotspots
    // stay valid.
    m_links.push_back(link);
    update();
    return GetLinkCount() - 1;
}

void TNqImageView::ClearLinks()
{
    m_links.clear();
    // The panel would otherwise go on showing the hint of a hotspot that is gone.
    HideLinkHint();
    update();
}

const TGearLink* TNqImageView::FindLinkByKey(const QString& key) const
{
    const auto found = std::ranges::find(m_links, key, &TGearLink::key);
    return found == m_links.end() ? nullptr : &*found;
}

int TNqImageView::CountLinksWithKey(const QString& key) const
{
    return int(std::ranges::count(m_links, key, &TGearLink::key));
}

// The qualified call goes to the base's version even if a gear overrides SelectLinksByList.
// Hotspots that share the key are all selected.
void TNqImageView::SelectLinksByKey(const QString& key) { TNqImageView::SelectLinksByList({key}); }

void TNqImageView::SelectLinksByList(const QStringList& keys)
{
    for (TGearLink& link : m_links)
        link.selected = keys.contains(link.key);
    update();
}

// Keys without a hotspot don't count. With A selected and B not, the list {A, X} matches and {A,
// B} doesn't; without hotspots any list matches.
bool TNqImageView::SelectionMatchesList(const QStringList& keys) const
{
    return std::ranges::all_of(
        m_links, [&](const TGearLink& link) { return link.selected == keys.contains(link.key); });
}

void TNqImageView::ReportClick(const TGearLink* link, bool isDouble)
{
    const TGearLink copy = link ? *link : TGearLink();
    // A receiver may run an event loop in which this gear is deleted. The guarded pointer is then
    // null, and no member may be used.
    const QPointer<TNqImageView> self(this);
    if (isDouble)
        emit LinkDoubleClicked(link ? &copy : nullptr);
    else
        emit LinkClicked(link ? &copy : nullptr);
    if (self)
        UpdateLinkHint();  // the hotspot may be marked now, or gone
}

void TNqImageView::SetPaintControl(QWidget* control)
{
    m_paintControl = control;
    // Without tracking, moves would arrive only while a button is held, and hints wouldn't follow
    // the pointer.
    control->setMouseTracking(true);
    control->setAcceptDrops(true);
    control->installEventFilter(this);
}

bool TNqImageView::eventFilter(QObject* watched, QEvent* event)
{
    if (watched != m_paintControl)
        return false;
    const QEvent::Type type = event->type();
    if (type == QEvent::Leave || type == QEvent::Hide) {
        // Without a position UpdateLinkHint doesn't ask for a hotspot; it hides the hint and
        // resets the cursor.
        m_pointer.reset();
        UpdateLinkHint();
    } else if (type == QEvent::MouseMove || type == QEvent::MouseButtonPress ||
               type == QEvent::MouseButtonRelease || type == QEvent::MouseButtonDblClick ||
               type == QEvent::Wheel) {
        // Mouse and wheel events both derive from QSinglePointEvent. Their position is relative to
        // the paint control, whereas m_pointer is in the gear's coordinates.
        m_pointer = m_paintControl->mapTo(this, static_cast<QSinglePointEvent*>(event)->position().toPoint());
        UpdateLinkHint();
        // A wheel event is no QMouseEvent, so the cast below would be wrong for it.
        if (type != QEvent::Wheel)
            emit MouseUsed(static_cast<QMouseEvent*>(event));
    } else if (type == QEvent::DragEnter || type == QEvent::DragMove || type == QEvent::Drop) {
        emit Dragged(static_cast<QDropEvent*>(event));
        // True keeps an accepted drag from the control. Mouse events reach it in any case, through
        // the false at the end.
        return event->isAccepted();
    }
    return false;
}

void TNqImageView::UpdateLinkHint()
{
    if (!m_paintControl)
        return;
    const TGearLink* link = m_pointer ? GetLinkAtCursor() : nullptr;
    if (link && !link->hint.isEmpty()) {
        m_hintPanel->ShowHint(*link, options, *m_pointer);
        SetOverSelectedLink(link->selected);
    } else {
        HideLinkHint();
    }
    // The hand depends on the hotspot alone: one without a hint gets it too.
    if (link)
        m_paintControl->setCursor(Qt::PointingHandCursor);
    else
        m_paintControl->unsetCursor();
}

void TNqImageView::HideLinkHint()
{
    m_hintPanel->hide();
    SetOverSelectedLink(false);
}

std::optional<QString> TNqImageView::GetProperty(const QString& name) const
{
    return m_properties.TryGetValue(name);
}

void TNqImageView::SetProperty(const QString& name, const QString& value)
{
    if (value.isEmpty())
        m_properties.Remove(name);
    else
        m_properties.SetValue(name, value);
}

void TNqImageView::ShowViewerMissingNotice(const QString& componentName, const QString& downloadUrl,
                                           const QString& linkText)
{
    if (!m_noticePanel) {
        m_noticePanel = new TEmptyNotice(this);
        m_noticePanel->SetNotice(
            GetNamedPicture(m_capabilities & capThreeD ? QString("Img3DView") : "ImgImage"),
            "!!Die Zeichnung kann nicht angezeigt werden");
        SetGround(*m_noticePanel, QPalette::Base);
        m_noticePanel->setToolTip(downloadUrl);
        // resizeEvent only follows later changes of size, so the first one is set here.
        m_noticePanel->setGeometry(rect());
        QLabel& advice = m_noticePanel->WhatHelpsLabel();
        advice.setObjectName("NoticePanel");
        advice.setTextFormat(Qt::RichText);
        advice.setText(BuildViewerMissingHtml(componentName, downloadUrl, linkText));
        connect(&advice, &QLabel::linkActivated, this, [](const QString& target) {
            // Other kinds of target do nothing when clicked.
            if (IsHttpUrl(target))
                ShellExecuteFile(target);
        });
    }
    m_noticePanel->show();
}

void TNqImageView::resizeEvent(QResizeEvent* event)
{
    TNqVirtualScrollBox::resizeEvent(event);
    if (m_noticePanel)
        m_noticePanel->setGeometry(rect());
}

// The component's name is translated before it is escaped, as the lookup needs the plain text.
// Escaping keeps a quote in the address from ending the href attribute.
QString BuildViewerMissingHtml(const QString& componentName, const QString& downloadUrl,
                               const QString& linkText)
{
    QString text = WideFormat(TranslateText("!!Zum Anzeigen der Zeichnung installieren<br>Sie bitte den %s."),
                              {TranslateText(componentName).toHtmlEscaped()});
    if (!downloadUrl.isEmpty()) {
        text += WideFormat(
            "<br>%s <a href=\"%s\">%s</a>",
            {TranslateText("!!Download unter"), downloadUrl.toHtmlEscaped(), linkText.toHtmlEscaped()});
    }
    return "<html><p align=\"center\">" + text + "</p></html>";
}
