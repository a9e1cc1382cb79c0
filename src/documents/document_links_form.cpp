/*
 * Shows the documents linked to a part as a tree and opens the selected one. LoadLinks fills the
 * tree through AddLinkLevel, which stores a TDokuKnotenObject in each item; the icons, the button
 * and GoTo all work from that. The form serves as a dialog or embedded in another widget, and
 * isWindow() tells the two apart. ShowDocumentLinks uses it without showing it, to open a document
 * directly when there is just one. The display filter has to be set before LoadLinks, which reads
 * the links with it.
 */
#include "documents/document_links_form.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/document_links.h"
#include "documents/document_files.h"
#include "documents/external_documents.h"
#include "documents/single_document_window.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QBoxLayout>
#include <QPushButton>

// The pointer isn't tested: an item must have got its Data, as AddLinkLevel sees to right after
// adding it.
static const TDokuKnotenObject& LinkOf(TNqGridItem& item) { return *item.DataAs<TDokuKnotenObject>(); }

TFormStdLinksToDoku::TFormStdLinksToDoku(TNqForm* owner, TDocumentPageAccess pages)
    : TArvForm(owner),
      m_pages(std::move(pages)),
      m_tree(new TNqStringGrid),
      m_goTo(new QPushButton),
      m_cancel(new QPushButton("!!Abbrechen"))
{
    SetCaption("!!Gehe zu Dokumentation...");
    HelpContext = 5004;
    m_tree->setObjectName("TreeView");
    m_tree->setFrameShape(QFrame::NoFrame);
    m_tree->SetMultiSelect(false);
    m_tree->SetColumns({{.stretches = true}});
    m_tree->OnStyleNeeded = [](TNqGridItem& item, int, TNqCellStyle& style) {
        style.icons += GetNamedPicture(LinkOf(item).HasDocument() ? QString("ImgDoku") : "imgFolderOpen");
    };
    m_goTo->setObjectName("ButtonOK");
    m_goTo->setDefault(true);
    connect(m_tree, &TNqStringGrid::SelectionChanged, this, &TFormStdLinksToDoku::UpdateButton);
    connect(m_tree, &TNqStringGrid::CellActivated, this, [this] {
        // A disabled button ignores click(), so its state has to fit the activated item first.
        UpdateButton();
        m_goTo->click();
    });
    connect(m_goTo, &QPushButton::clicked, this, [this] {
        // The result is set before the document opens. The new window takes the focus, and event()
        // would otherwise take that for a cancellation.
        SetModalResult(ModalOk);
        GoTo();
    });
    m_cancel->setObjectName("ButtonAbbruch");
    connect(m_cancel, &QPushButton::clicked, this, [this] { SetModalResult(ModalCancel); });

    auto* buttons = new QHBoxLayout;
    buttons->setContentsMargins(Scaled(16), Scaled(16), Scaled(16), Scaled(16));
    buttons->setSpacing(Scaled(8));
    buttons->addStretch();
    buttons->addWidget(m_cancel);
    buttons->addWidget(m_goTo);
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(m_tree);
    layout->addLayout(buttons);
    setFocusProxy(m_tree);
    resize(Scaled(480), Scaled(400));
}

void TFormStdLinksToDoku::RefreshTexts()
{
    // Embedded, the form has nothing to cancel, and its button names the action instead of
    // confirming a dialog.
    m_cancel->setVisible(isWindow());
    m_goTo->setText(TranslateText(isWindow() ? QString("!!OK") : "!!Gehe zu"));
}

bool TFormStdLinksToDoku::event(QEvent* event)
{
    // The dialog gives up when the user turns to another window. ModalNone means that nothing was
    // chosen yet, so a result already set stays; an embedded form isn't affected.
    if (event->type() == QEvent::WindowDeactivate && isWindow() && ModalResult() == ModalNone)
        SetModalResult(ModalCancel);
    return TArvForm::event(event);
}

void TFormStdLinksToDoku::LoadLinks(const TRelInfoPart& part)
{
    const auto waitCursor = CreateWaitCursor();
    m_tree->SetRowCount(0);
    QList<TLinkedItem> items = LinkedItemsOf({part.position.assembly, part.material}, part.item);
    // unique() drops only equal neighbours and returns the leftover tail, which erase() removes:
    // A, A, B becomes A, B. Without this, the same links would be listed twice.
    items.erase(std::ranges::unique(items).begin(), items.end());  // a material without a position
    for (const TLinkedItem& item : items)
        AddLinkLevel(nullptr, item, {{GetDocumentLanguage(), topDocumentNode}});
    for (TNqGridItem* item : m_tree->Items())
        if (item->ChildCount() > 0)
            m_tree->Expand(*item);
    if (m_tree->RowCount() > 0)
        m_tree->SelectRow(0);
    // Needed for an empty tree too, where no row gets selected and the button has to be disabled.
    UpdateButton();
}

// Adds the links of the last node in nodesFromTop below parent and calls itself for each node that
// a link opens. The list is the path to this node, not all nodes seen so far, so a node may well
// appear in several branches.
void TFormStdLinksToDoku::AddLinkLevel(TNqGridItem* parent, const TLinkedItem& item,
                                       QList<TDocumentKey> nodesFromTop)
{
    const TDocumentKey node = nodesFromTop.last();
    TArvRecords rows = GetDbs().ReadDocumentLinks(node, item, m_usesFilter);
    rows.Sort({DOKULINK::D_LFDNR});
    for (const TArvRecord& row : rows) {
        const auto link = TDokuKnotenObject::OfLink(row, GetConfig().GetDataVersion());
        TNqGridItem& added =
            m_tree->AddItem({GetDocumentTitle(GetDbs(), row, GetDocumentLanguage())}, parent);
        added.Data = link;
        // If A links to B and B back to A, the path at B is top, A, B. The link to A is still
        // shown there, but not followed, which ends the recursion.
        if (link.OpensNode() && !nodesFromTop.contains(link.nodeBelow))
            AddLinkLevel(&added, item, nodesFromTop + QList{link.nodeBelow});
    }
}

// Goes by the link alone and doesn't look whether the document exists; UpdateButton asks the
// database for that.
QList<TNqGridItem*> TFormStdLinksToDoku::OpenableItems() const
{
    QList<TNqGridItem*> items = m_tree->Items();
    items.removeIf([](TNqGridItem* item) { return !LinkOf(*item).HasDocument(); });
    return items;
}

void TFormStdLinksToDoku::UpdateButton()
{
    TNqGridItem* item = m_tree->GetSelectedItem();
    const TDocumentKey document = item ? LinkOf(*item).document : TDocumentKey();
    m_goTo->setEnabled(!document.number.isEmpty() && GetDbs().DocumentExists(document));
}

void TFormStdLinksToDoku::GoToFirstOpenable()
{
    // value(0) gives a null pointer for an empty list, where first() would fail.
    m_tree->SelectItem(OpenableItems().value(0));
    GoTo();
}

void TFormStdLinksToDoku::GoTo()
{
    TNqGridItem* item = m_tree->GetSelectedItem();
    // An item may be a mere folder, and GoTo can be called without the button, so its disabled
    // state isn't enough.
    if (!item || !LinkOf(*item).HasDocument())
        return;
    const TDokuKnotenObject link = LinkOf(*item);
    const TDocumentKey& document = link.document;
    const QString file = GetDbs().GetDocumentFilePath(document);
    if (file.isEmpty())
        throw NqException(DocumentNotFoundText(document.number));
    // Another program would make nothing of an enciphered document.
    if (link.isExternal && MayLeaveViewer(GetConfig(), file))
        OpenCatalogueDocumentExternally(GetConfig(), file);
    else if (m_pages.OnCanShowDocument && m_pages.OnShowDocument && m_pages.OnCanShowDocument(document))
        m_pages.OnShowDocument(document, link.page);
    else if (OnShowSingle)
        OnShowSingle(file, document.language, link.page, item->GetText());
    else
        ShowDocumentSingle(*this, file, document.language, link.page, item->GetText());
}

bool ShowDocumentLinks(TArvForm& owner, const TRelInfoPart& part, const TDocumentPageAccess& pages)
{
    TFormStdLinksToDoku links(&owner, pages);
    links.SetUseDisplayFilter(owner.GetDbs().IsFilterActive());
    links.LoadLinks(part);
    // Counts links with a document, not rows: a folder with one document below it makes two rows,
    // but opens at once.
    if (links.CountOpenable() != 1)
        return false;
    links.GoToFirstOpenable();
    return true;
}
