// From a chapter to its document, from the reader's place back to the chapter, and from one hit to the next.
#include "documents/documents_page.h"

#include "database/catalogue_database.h"
#include "database/catalogue_edition.h"
#include "documents/chapter_tree.h"
#include "documents/document_files.h"
#include "documents/document_viewer.h"
#include "documents/external_documents.h"
#include "foundation/files/paths.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/translation.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QApplication>
#include <QFileInfo>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QStackedWidget>
#include <QTimer>

namespace {

QDateTime TimeOf(const QString& fileName) { return QFileInfo(ToDiskPath(fileName)).lastModified(); }

}  // namespace

bool TFormStdDoku::Select(const std::function<bool()>& select)
{
    const QScopedValueRollback selecting(m_isSelecting, true);
    return select();
}

bool TFormStdDoku::SelectAndOpen(const std::function<bool()>& select)
{
    if (!Select(select))
        return false;
    OpenChapter();
    OpenOutside();
    return true;
}

// The document gets the focus: the next key is to turn its pages, and not to go to another chapter.
void TFormStdDoku::SelectDocumentChapter(const TDocumentKey& document)
{
    if (SelectAndOpen([&] { return m_tree->SelectDocumentChapter(document); }))
        FocusDocument();
}

void TFormStdDoku::FocusDocument()
{
    if (m_viewer && m_viewer->focusProxy()->isVisibleTo(this))
        m_viewer->setFocus();
}

// In a chapter without a document of its own, the position names one of the chapters below it.
void TFormStdDoku::GotoChapter(const TDocumentKey& chapter, const QString& position)
{
    const auto select = [&] {
        if (!m_tree->GotoChapter(chapter))
            return false;
        if (!position.isEmpty() && (chapter == m_root || !SelectedNodeData()->HasDocument()))
            m_tree->SelectChapter(chapter, position);
        return true;
    };
    if (!SelectAndOpen(select))
        return;
    if (SelectedNodeData() && SelectedNodeData()->Id() != TChapterId{chapter, position})
        GoToPosition(position);
    FocusDocument();
}

void TFormStdDoku::GoToPosition(const QString& position)
{
    if (m_viewer && !position.isEmpty())
        m_viewer->GoToTarget(position);
}

// The user may be on his way past documents that would each start their program.
void TFormStdDoku::ChapterSelected()
{
    if (TNqGridItem* item = m_tree->TreeView().GetSelectedItem())
        m_tree->ReloadItem(*item);  // the reader may get to those below it
    if (m_isSelecting)
        return;
    OpenChapter();
    m_selectionRests.start();
}

void TFormStdDoku::OpenChapter()
{
    ShowDocumentOfChapter();
    if (m_viewer) {
        m_viewer->GoToTarget(SelectedNodeData()->page);
        if (m_viewer)  // another chapter may have been opened while this one was loading
            m_followedPosition = m_viewer->CurrentPosition();
    }
}

void TFormStdDoku::ShowDocumentOfChapter()
{
    const TDokuKnotenObject* chapter = SelectedNodeData();
    if (!m_viewer || !chapter || chapter->document != m_document || chapter->isExternal) {
        CloseDocument();
        if (chapter && chapter->HasDocument())
            OpenDocument(*chapter);
    }
    ShowChapterStatus();
}

// Another computer may have brought the next edition to the server, and its documents don't lie there.
static QString WhyDocumentIsMissing(TArvDbs& dbs)
{
    return IsNewerEdition(GetCatalogueEdition(dbs), GetCatalogueEdition(dbs.GetConfig()))
               ? "\r\n" +
                     TranslateText("!!Vielleicht gehört sie zur neuen Ausgabe des Katalogs, die auf diesem "
                                   "Computer noch nicht installiert ist.")
               : QString();
}

// Leaves a viewer, or a notice that tells why there is none.
void TFormStdDoku::OpenDocument(const TDokuKnotenObject& chapter)
{
    m_document = chapter.document;
    m_fileName = GetDbs().GetDocumentFilePath(m_document);
    m_fileTime = TimeOf(m_fileName);
    if (!DocumentFileExists(m_fileName)) {
        ShowNotice("imgDokuNone", "!!Das Dokument kann nicht angezeigt werden",
                   DocumentNotFoundText(m_fileName.isEmpty() ? m_document.number : m_fileName) +
                       WhyDocumentIsMissing(GetDbs()));
        return;
    }
    const bool mayLeave = MayLeaveViewer(GetConfig(), m_fileName);
    if (!chapter.isExternal || !mayLeave)
        m_viewer = OnCreateViewer(*this, m_fileName);
    if (m_viewer) {
        connect(m_viewer, &TArvDokuForm::PlaceToKeep, this, [this] { m_host.KeepPlace(); });
        m_viewer->OnReturnToLink = [this](int link) {
            return m_host.ReturnToPlace([link](const std::any& place) {
                return std::any_cast<const TFormStdDokuHistory&>(place).place.link == link;
            });
        };
        m_viewer->LoadFile(m_fileName, m_document.language);
        m_documentArea->setCurrentIndex(m_documentArea->addWidget(m_viewer));
    } else if (mayLeave) {
        ShowNotice("ImgDoku", "!!Dieses Dokument öffnet sich in einem anderen Programm");
        m_openOutside->show();
    } else {
        ShowNotice(
            "imgDokuNone", "!!Das Dokument kann nicht angezeigt werden",
            "!!Dieses Dokument ist verschlüsselt und lässt sich nicht in einem anderen Programm öffnen");
    }
}

// An update brings new documents under the names of old ones.
void TFormStdDoku::ReloadChangedDocument()
{
    if (m_fileName.isEmpty() || !GetDbs().IsConnected() ||
        (GetDbs().GetDocumentFilePath(m_document) == m_fileName && TimeOf(m_fileName) == m_fileTime))
        return;
    const std::optional<QString> position = m_viewer ? m_viewer->CurrentPosition() : std::nullopt;
    CloseDocument();
    OpenChapter();
    GoToPosition(position.value_or(QString()));
}

// One that still loads a page has to outlive that.
static void DeleteWhenLoaded(TArvDokuForm* viewer)
{
    if (!IsInLongWork())
        return delete viewer;
    viewer->hide();
    QTimer::singleShot(std::chrono::milliseconds(100), viewer, [viewer] { DeleteWhenLoaded(viewer); });
}

void TFormStdDoku::CloseDocument()
{
    if (TArvDokuForm* viewer = std::exchange(m_viewer, nullptr)) {
        if (viewer->isAncestorOf(window()->focusWidget()))
            m_tree->setFocus();
        if (viewer == m_printed)
            viewer->hide();
        else
            DeleteWhenLoaded(viewer);
    }
    m_selectionRests.stop();
    m_document = {};
    m_fileName.clear();
    m_hits.clear();
    m_tree->ClearHitMarks();
    UpdateHitBar();
    ShowNotice("imgDokuBig", "!!Kein Dokument geöffnet", "!!Wählen Sie links ein Kapitel.");
}

void TFormStdDoku::OpenOutside()
{
    m_selectionRests.stop();
    if (m_openOutside->isVisibleTo(this))
        OpenCatalogueDocumentExternally(GetConfig(), QString(m_fileName));
}

void TFormStdDoku::OpenOutsideAtRest()
{
    if (IsLettingMessagesThrough() || QApplication::activeModalWidget())
        m_selectionRests.start();
    else if (IsActive() && !m_selectionRests.isActive())
        OpenOutside();
}

void TFormStdDoku::ShowNotice(const QString& picture, const QString& why, const QString& whatHelps)
{
    m_notice->SetNotice(GetNamedPicture(picture), why, whatHelps);
    m_openOutside->hide();
}

// The chapter that begins last before the reader's place. Selecting it reads those below it, one of which may
// begin later still.
void TFormStdDoku::FollowViewer()
{
    const std::optional<QString> position = m_viewer ? m_viewer->CurrentPosition() : std::nullopt;
    if (!position || std::exchange(m_followedPosition, position) == position)
        return;
    const QScopedValueRollback selecting(m_isSelecting, true);
    while (TNqGridItem* selected = m_tree->TreeView().GetSelectedItem()) {
        TNqGridItem* best = selected;
        for (TNqGridItem* item : m_tree->TreeView().Items()) {
            const TDokuKnotenObject& chapter = TArvKapitelTreeView::ChapterOf(*item);
            if (chapter.document == m_document && !chapter.isExternal &&
                m_viewer->IsInRange(chapter.page, TArvKapitelTreeView::ChapterOf(*best).page, *position))
                best = item;
        }
        if (best == selected)
            break;
        m_tree->Select(*best);
    }
}

void TFormStdDoku::SearchInDocument(const QString& word)
{
    if (word.isEmpty() || !m_viewer)
        return;
    m_hits = m_viewer->Search(word);
    m_searchText = word;
    m_tree->ClearHitMarks();
    GoToHit(0);
}

void TFormStdDoku::GoToHit(int index)
{
    if (index >= 0 && index < m_hits.size()) {
        m_viewer->GoToHit(m_hits[m_hitIndex = index]);
        FollowViewer();
        m_tree->MarkHit();
    }
    UpdateHitBar();
}

void TFormStdDoku::UpdateHitBar()
{
    const QString word = " \"" + QString(m_searchText).replace(u'&', "&&") + u'"';
    m_previousHit->setText(TranslateText("!!Vorheriges Vorkommen von") + word);
    m_nextHit->setText(TranslateText("!!Nächstes Vorkommen von") + word);
    m_previousHit->setEnabled(m_hitIndex > 0);
    m_nextHit->setEnabled(m_hitIndex < m_hits.size() - 1);
    m_hitBar->setVisible(m_hits.size() > 1);
}
