/*
 * Holds what the document viewers share: a bar of tools, the view of the derived class, and a
 * notice that takes the view's place when reading fails. LoadFile only notes the file; the first
 * call that needs the contents goes through DisplayDocument, which lets the derived class read
 * them once. Followed links form a chain of places, each pointing to the one before it, and
 * ReturnToLink walks back along it. Links that leave the document go to the browser, the mail
 * program or a window of their own.
 */
#include "documents/document_viewer.h"

#include "database/catalogue_database.h"
#include "documents/document_files.h"
#include "documents/external_documents.h"
#include "documents/pdf_viewer.h"
#include "documents/picture_viewer.h"
#include "documents/single_document_window.h"
#include "documents/text_viewer.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/urls.h"
#include "frame/plugin_manager.h"
#include "interface/forms/form_building.h"
#include "interface/forms/waiting.h"
#include "interface/style/desktop.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "printing/printer_dialogs.h"

#include <QPushButton>
#include <QVBoxLayout>

TArvDokuForm* ChooseDocumentViewer(TArvForm& owner, const QString& fileName)
{
    switch (GetDocumentKind(fileName)) {
    case TDocumentKind::Pdf:
        return new TFormPdfReaderHttp(&owner);
    case TDocumentKind::Html:
    case TDocumentKind::Text:
        return new TTextViewer(&owner);
    case TDocumentKind::Picture:
        return new TPictureViewer(&owner);
    case TDocumentKind::Other:
        break;
    }
    return nullptr;
}

QPushButton* AddOpenButton(TEmptyNotice& notice)
{
    QPushButton* button = MakeButton("ButtonOpenOutside", "!!Öffnen");
    auto* layout = static_cast<QVBoxLayout*>(notice.layout());
    // Goes in ahead of the layout's last item: with four items the button gets index 3, and the
    // old last one stays at the end.
    layout->insertWidget(layout->count() - 1, button, 0, Qt::AlignHCenter);
    return button;
}

// m_openOutside is made from m_notice, so m_notice must stay declared before it in the class.
TArvDokuForm::TArvDokuForm(TNqForm* owner)
    : TArvForm(owner),
      m_layout(MakeTightLayout<QVBoxLayout>(this)),
      m_bar(new TBar(TBarKind::Area)),
      m_notice(new TEmptyNotice),
      m_openOutside(AddOpenButton(*m_notice))
{
    connect(m_openOutside, &QPushButton::clicked, this,
            [this] { OpenCatalogueDocumentExternally(GetConfig(), QString(m_fileName)); });
    SetGround(*this, QPalette::Base);
    m_layout->addWidget(m_bar);
    m_layout->addWidget(MakeHairline());
    m_layout->addWidget(m_notice, 1);
    m_notice->hide();
}

// A derived class must call this before anything is displayed, because DisplayDocument uses m_view
// without asking whether it is there.
void TArvDokuForm::SetView(QWidget* view)
{
    m_view = view;
    m_layout->addWidget(view, 1);
    setFocusProxy(view);
}

QAction* TArvDokuForm::AddTool(const QString& name, const QString& picture, const QString& caption,
                               const QKeySequence& shortcut, const std::function<void()>& run)
{
    return AddCommand(*m_bar, name, GetNamedPicture(picture), caption, this, run, shortcut);
}

void TArvDokuForm::AddBackToLink()
{
    m_backToLink = AddTool("LinkBack", "imgBackToLink", "!!Zurück zum Verweis", Qt::Key_Backspace,
                           [this] { ReturnToLink(); });
    m_backToLink->setEnabled(false);
    m_bar->addSeparator();
}

void TArvDokuForm::AddZoomTools(const std::function<void(int steps)>& zoom, const QString& captionOfNoZoom)
{
    AddTool("ZoomOut", "imgZoomMinus", "!!Verkleinern", QKeySequence::ZoomOut, [zoom] { zoom(-1); });
    AddTool("ZoomIn", "imgZoomPlus", "!!Vergrößern", QKeySequence::ZoomIn, [zoom] { zoom(1); });
    AddTool("ZoomFit", "ImgOriginalSize", captionOfNoZoom, Qt::CTRL | Qt::Key_0, [zoom] { zoom(0); });
}

// A missing file leaves an empty name, at which DisplayDocument returns at once. Resetting
// m_isRead is what allows another reading.
bool TArvDokuForm::LoadFile(const QString& fileName, const QString& language)
{
    m_language = language;
    m_fileName = DocumentFileExists(fileName) ? fileName : QString();
    m_password = GetDocumentPassword(GetConfig());
    m_isRead = m_isShown = false;
    m_hits.clear();
    return !m_fileName.isEmpty();
}

void TArvDokuForm::DisplayDocument()
{
    // The mark is set before reading, so a document that failed is not tried again until LoadFile
    // clears it. An empty name leaves the mark alone.
    if (m_fileName.isEmpty() || std::exchange(m_isRead, true))
        return;
    const auto waitCursor = CreateWaitCursor();
    // Stands for a ReadDocument that returns false; an NqException brings a reason of its own.
    QString reason = DocumentDamagedText(m_fileName);
    try {
        m_isShown = ReadDocument();
    } catch (const NqException& error) {
        reason = error.Text();
    }
    if (!m_isShown)
        m_notice->SetNotice(GetNamedPicture("imgDokuNone"), "!!Das Dokument kann nicht angezeigt werden",
                            reason);
    m_openOutside->setVisible(MayLeaveViewer(GetConfig(), m_fileName));  // another program may do better
    m_notice->setVisible(!m_isShown);
    m_view->setVisible(m_isShown);
    m_bar->setEnabled(m_isShown);
}

void TArvDokuForm::GoToTarget(const QString& position)
{
    DisplayDocument();
    if (!m_isShown)
        return;
    ShowTarget(position.trimmed());
    // Comes after ShowTarget, so that a link recorded on the way to the target is dropped as well.
    ForgetLinks();
}

TReadersPlace TArvDokuForm::Place()
{
    std::any inView = m_isShown ? PlaceInView() : std::any();  // which may find that a link was followed
    return {std::move(inView), m_link, m_from};
}

// Only a failing ShowPlace gives false, and the links then stay as they were. A document that
// isn't shown, or a place without a view, still gets its links back.
bool TArvDokuForm::GoToPlace(const TReadersPlace& place)
{
    DisplayDocument();
    if (m_isShown && place.inView.has_value() && !ShowPlace(place.inView))
        return false;
    SetLink(place.link, place.from);
    return true;
}

void TArvDokuForm::ReturnToLink()
{
    // Sent before anything moves, so that a listener can still ask for the place that is being
    // left.
    emit PlaceToKeep();
    auto place = Place().from;
    if (!place || (OnReturnToLink && OnReturnToLink(place->link)))
        return;
    // A place that is gone is passed over for the one before it. After links 1 and 2, the first
    // try is the place where link 2 was followed, then the one where link 1 was.
    while (place && !GoToPlace(*place))
        place = place->from;
}

void TArvDokuForm::LinkFollowed(const std::any& from)
{
    // One counter serves all viewers, so a number never means two links within a run. It begins at
    // 1, which leaves 0 for "no link".
    static int lastLink = 0;
    // The old m_link and m_from are packed into the new place before SetLink overwrites them; this
    // is how the chain grows.
    SetLink(++lastLink, std::make_shared<const TReadersPlace>(TReadersPlace{from, m_link, m_from}));
}

void TArvDokuForm::ForgetLinks() { SetLink(0, nullptr); }

void TArvDokuForm::SetLink(int link, const std::shared_ptr<const TReadersPlace>& from)
{
    m_link = link;
    m_from = from;
    if (m_backToLink)
        m_backToLink->setEnabled(m_from != nullptr);
}

// Knows only places that are a QString, as the base's PlaceInView makes them; anything else is
// left unshown and still counts as found.
bool TArvDokuForm::ShowPlace(const std::any& place)
{
    if (const auto* position = std::any_cast<QString>(&place))
        ShowTarget(*position);
    return true;
}

std::optional<QString> TArvDokuForm::CurrentPosition() const
{
    return m_isShown ? ReadersPosition() : std::nullopt;
}

bool TArvDokuForm::IsInRange(const QString& from, const QString& to, const QString& position) const
{
    const int start = OrderOf(from);
    const int end = OrderOf(to);
    const int place = OrderOf(position);
    // From 5 to 8 holds pages 5, 6 and 7. From 5 to 3 holds everything from 5 on, and from 5 to 5
    // holds nothing.
    return place >= start && (place < end || end < start);
}

QStringList TArvDokuForm::Search(const QString& word)
{
    DisplayDocument();
    const auto waitCursor = CreateWaitCursor();
    return m_hits = m_isShown ? MarkWord(word) : QStringList();
}

void TArvDokuForm::GoToHit(const QString& hit)
{
    // A hit that is not in the list of the latest Search is ignored. Of equal hits, the first is
    // shown.
    if (m_hits.contains(hit))
        ShowHit(int(m_hits.indexOf(hit)));
}

bool TArvDokuForm::CanPrint() const
{
    return m_isShown && (!HasApiPluginManager() || GetApiPluginManager().MayPrintDocuments());
}

void TArvDokuForm::Print()
{
    if (!CanPrint())
        return;
    // A position that is a name becomes 0 here, as toInt gives for text that is no number.
    const int pageInView = PageCount() > 0 ? ReadersPosition().value_or(QString()).toInt() : 0;
    // A file would be a copy without the cipher.
    if (const auto request = AskForPrintRequest(PrintTitle(), PageCount(), m_password.isEmpty(), pageInView))
        PrintOn(*request);
}

// Only the last suffix goes: "a.b.pdf" is printed as "a.b".
QString TArvDokuForm::PrintTitle() const { return QFileInfo(ToNativePath(m_fileName)).completeBaseName(); }

// The documents of a catalogue share their pictures and styles.
TDocumentFolder TArvDokuForm::Document() const
{
    QStringList folders = {GetConfig().GetPdfPath()};
    // The folder of the update database stands ahead of the catalogue's own.
    if (const TArvDbsNat* updates = GetSession().dbs ? GetDbs().GetUpdateDataBase() : nullptr)
        folders.prepend(updates->GetConfig().GetPdfPath());
    return {m_fileName, folders, m_password, m_language};
}

void TArvDokuForm::FollowLinkOut(const TDocumentFolder& document, const QUrl& link)
{
    if (IsHttpUrl(link.toString())) {
        OpenDocumentExternally(link.toString(QUrl::FullyEncoded));
        return;
    }
    if (link.scheme() == "mailto") {
        if (!OpenWithShell(link.toString(QUrl::FullyEncoded)))
            throw NqException("!!Das E-Mail-Programm konnte nicht gestartet werden.");
        return;
    }
    const QString file = document.FileOf(link);
    // A file of another kind is opened only when it exists and can't run; one that can run is
    // passed over without a message. The fragment "page=12" becomes the position "12", while a
    // name stays as it is.
    if (GetDocumentKind(file) != TDocumentKind::Other || (!file.isEmpty() && !CanFileRun(file)))
        ShowDocumentSingle(*this, file, m_language, link.fragment().remove("page="),
                           QFileInfo(file).fileName());
    else if (const QString target = document.TargetOf(link); file.isEmpty() && !target.isEmpty())
        throw NqException(DocumentNotFoundText(target));
}
