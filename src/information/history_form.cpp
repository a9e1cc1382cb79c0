/*
 * Shows the chains of newer and older parts as two trees on tabs, either as a page with an order
 * button or as a dialog. ShowProvider settles the fields, then has the chains read into m_chains
 * and the trees filled from them. The rows keep pointers into those chains, and style, hint and
 * choice go through them, so a tree is emptied before its chains are replaced. The current tab and
 * its selection decide what ChosenParts returns and whether the button is enabled.
 */
#include "information/history_form.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "fields/vis_object.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/translation.h"
#include "information/history_page.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/grid/grid_hints.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QPushButton>
#include <QTabWidget>

namespace {

// Works for rows that AddItem has finished: it stores a pointer in Data, hence the two
// dereferences. The reference is good until the chains of that sheet are read again.
const THistoryItemData& DataOf(TNqGridItem& item) { return **item.DataAs<const THistoryItemData*>(); }

// A type other than M and R, the empty one included, gets the picture of a plain successor.
// MakeLegend relies on this for its first entry.
QIcon PictureOfSuccessor(const QString& type)
{
    return GetThemePicture(type == u"M"   ? QString("split")
                           : type == u"R" ? QString("document-swap")
                                          : "edit-redo");
}

// Of all rows, for the latest successors are bold
void ShowWholePrices(TNqStringGrid& tree)
{
    // Needs the rows in the tree already. Columns only grow: one of 80 with a cell of 95 becomes
    // 95, while a cell of 60 leaves it at 80.
    QList<TNqGridColumn> columns = tree.Columns();
    for (int i = 0; i < columns.size(); ++i)
        if (columns[i].kind == TNqFieldKind::Number)
            for (TNqGridItem* item : tree.Items())
                columns[i].width = std::max(columns[i].width, tree.CellWidth(*item, i));
    tree.SetColumns(columns);
}

// Leaves out rows without a history record, and those that mark a recursion and show a notice in
// place of a part.
bool IsOtherPart(const THistoryItemData& data) { return data.historyRow && !data.isRecursion; }

QLayout* MakeLegend()
{
    const QList<std::pair<QString, QString>> kinds = {
        {"", "!!neueres Teil"},
        {"M", "!!Teil wurde durch mehrere Teile ersetzt"},
        {"R", "!!Teil kann durch verschiedene Teile ersetzt werden"}};
    auto* legend = new QGridLayout;
    legend->setContentsMargins(Scaled(8), Scaled(8), Scaled(8), 0);
    legend->setVerticalSpacing(Scaled(4));
    legend->setColumnStretch(1, 1);
    int row = 0;
    for (const auto& [type, meaning] : kinds) {
        auto* picture = new QLabel;
        picture->setPixmap(PictureOfSuccessor(type).pixmap(Scaled(Measure::SmallIcon)));
        auto* text = new QLabel(meaning);
        SetTextKind(*text, TTextKind::Small);
        legend->addWidget(picture, row, 0);
        legend->addWidget(text, row++, 1);
    }
    return legend;
}

}  // namespace

TRelatedInfoHistoryForm::TRelatedInfoHistoryForm(TRelatedInfoHistory& provider)
    : TRelatedInfoBaseForm(provider),
      m_history(provider),
      m_trees{MakeTree(NewerSheet), MakeTree(OlderSheet)},
      m_sheets(new QTabWidget)
{
    m_sheets->setObjectName("pctMain");
    m_sheets->addTab(MakeNewerSheet(), "!!Neuere Teile");
    m_sheets->addTab(m_trees[OlderSheet], "!!Ältere Teile");
    if (provider.IsPage)
        ArrangeAsPage();
    else
        ArrangeAsDialog();
    m_order->setObjectName("btnOrder");
    // Connected last: the first addTab already changes the current tab, and UpdateOrderButton
    // needs m_order, which is null until one of the two arranging methods has run.
    connect(m_sheets, &QTabWidget::currentChanged, this, &TRelatedInfoHistoryForm::UpdateOrderButton);
}

TNqStringGrid* TRelatedInfoHistoryForm::MakeTree(TSheet sheet)
{
    auto* tree = new TNqStringGrid;
    tree->setObjectName(sheet == NewerSheet ? QString("treeNewerParts") : "treeOlderParts");
    tree->setFrameShape(QFrame::NoFrame);
    tree->OnStyleNeeded = [sheet](TNqGridItem& item, int column, TNqCellStyle& style) {
        const THistoryItemData& data = DataOf(item);
        style.font.setBold(sheet == NewerSheet && IsLatestSuccessor(data));
        // IsOtherPart also ensures that there is a history record before its type is read.
        if (column == 0 && IsOtherPart(data))
            style.icons += sheet == NewerSheet
                               ? PictureOfSuccessor(data.historyRow->GetValue(HISTORY::H_TYPE))
                               : GetThemePicture("edit-undo");
    };
    tree->Hints().OnCellHint = [this](const TNqGridSpot& spot) { return HintOf(*spot.item); };
    connect(tree, &TNqStringGrid::SelectionChanged, this, &TRelatedInfoHistoryForm::UpdateOrderButton);
    return tree;
}

QWidget* TRelatedInfoHistoryForm::MakeNewerSheet()
{
    auto* sheet = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(sheet, styleSpacing);
    layout->addWidget(m_trees[NewerSheet]);
    layout->addLayout(MakeLegend());
    return sheet;
}

void TRelatedInfoHistoryForm::ArrangeAsPage()
{
    m_order = new QPushButton(GetNamedPicture("ImgShopBasket"), "!!Bestellen");
    m_order->setDefault(true);
    connect(m_order, &QPushButton::clicked, this, [this] { m_history.DoOrderParts(ChosenParts(), false); });
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(Scaled(16), 0, Scaled(16), Scaled(16));
    layout->addWidget(m_sheets);
    layout->addWidget(m_order, 0, Qt::AlignRight);
    // Set after the layout has made the button a child, since a widget without a parent would open
    // as a window of its own. This settles whether the button is there; UpdateOrderButton settles
    // whether it can be pressed.
    m_order->setVisible(!GetConfig().IsHostMode() && GetConfig().IsOrderActive() &&
                        m_history.CanOrderParts());
}

void TRelatedInfoHistoryForm::ArrangeAsDialog()
{
    auto* layout = new TDialogLayout(*this, "!!Historie");
    layout->setSizeConstraint(QLayout::SetDefaultConstraint);
    m_situation = new QLabel;
    m_situation->setObjectName("HistInfo");
    m_situation->setWordWrap(true);
    m_task = new QLabel;
    SetTextKind(*m_task, TTextKind::Caption);
    layout->Fields().addWidget(m_situation);
    layout->Fields().addWidget(m_task);
    layout->Fields().addWidget(m_sheets, 1);
    // This button takes the place of the page's order button, so UpdateOrderButton disables it too
    // while nothing choosable is selected.
    m_order = layout->AddOkAndCancel();
    m_sheets->setMinimumSize(Scaled(600), Scaled(320));
}

void TRelatedInfoHistoryForm::ShowProvider()
{
    m_fields = m_history.DetailFields;
    // Without configured fields the material number is the one column. MakeColumns relies on
    // having at least one, for it uses columns[0] unchecked.
    if (m_fields.Count() == 0)
        m_fields.Add({.key = JoinTableField(MAT, MAT::M_MATNR),
                      .caption = GetConfig().FillWithTranslations("!!Materialnummer"),
                      .width = 20});
    for (const TSheet sheet : {NewerSheet, OlderSheet})
        FillHistoryTree(sheet);
    const bool hasNewer = !m_chains[NewerSheet].next.empty();
    const TSheet first = hasNewer ? NewerSheet : OlderSheet;
    m_sheets->setCurrentIndex(first);
    setFocusProxy(m_trees[first]);
    // Called directly, because setCurrentIndex sends no signal when the tab was current before.
    UpdateOrderButton();
    // A page has neither of the two labels that are filled below; their pointers are null there.
    if (m_history.IsPage)
        return;
    m_situation->setText(DescribeSituation());
    // Who orders a position has its part before his eyes.
    m_situation->setVisible(m_history.Request().part.position.assembly.number.isEmpty());
    m_task->setText(TranslateText(hasNewer ? QString("!!Bitte wählen Sie die gewünschten Nachfolgerteile aus")
                                           : "!!Bitte wählen Sie die gewünschten Vorgängerteile aus"));
    setFocus();
}

// Needs the chains of both sheets. Newer parts take precedence: when there are some, the older
// ones are not mentioned.
QString TRelatedInfoHistoryForm::DescribeSituation() const
{
    if (!m_chains[NewerSheet].next.empty())
        return TranslateText("!!Das gesuchte Teil ist nicht im Katalog vorhanden. Es existierten aber "
                             "neue Materialnummern für das gesuchte Teil");
    const QString replaces =
        TranslateText("!!Das gesuchte Teil ist nicht im Katalog vorhanden. Es existierten aber "
                      "ältere Materialnummern für das gesuchte Teil");
    return IsOfferedForOlder(GetDbs(), m_chains[OlderSheet])
               ? replaces + u' ' +
                     TranslateText("!!Das neue ist bestellbar: „Bestellen“ beim älteren Teil bietet es an.")
               : replaces;
}

bool TRelatedInfoHistoryForm::IsPrice(const TStuecklistenFeld& field) const
{
    return GetVis().GetFieldTypeByKey(field.key) == TDataType::Price;
}

// Where no part has a price, there is no column for it.
QList<TNqGridColumn> TRelatedInfoHistoryForm::MakeColumns(const THistoryItemData& chains) const
{
    QList<TNqGridColumn> columns;
    for (const TStuecklistenFeld& field : m_fields)
        columns += TNqGridColumn{.caption = field.GetCaption(GetConfig().GetViewerLanguage()),
                                 .width = GetFontCharWidth(font()) * field.width,
                                 .kind = IsPrice(field) ? TNqFieldKind::Number : TNqFieldKind::Text,
                                 .isVisible = field.isVisible && (field.GetTableName() != PREISE ||
                                                                  HavePrices(GetDbs(), chains, field))};
    // With every field hidden the rows would have nothing to show, so the first column appears
    // after all.
    if (std::ranges::none_of(columns, &TNqGridColumn::isVisible))
        columns[0].isVisible = true;
    const auto visibleWidth = [](const TNqGridColumn& column) {
        return column.isVisible ? column.width : -1;
    };
    // Hidden columns count as -1 and cannot win against a visible one. The extra width of the
    // first column is added afterwards, so it has no say here: of 140 and 200 the second
    // stretches, although the first ends at 228 unscaled.
    std::ranges::max_element(columns, {}, visibleWidth)->stretches = true;
    columns[0].width += Scaled(88);  // for the branches and the picture
    return columns;
}

void TRelatedInfoHistoryForm::FillHistoryTree(TSheet sheet)
{
    const bool isNewer = sheet == NewerSheet;
    const TKeepRows keep(GetDbs());
    TNqStringGrid& tree = *m_trees[sheet];
    // The old rows go first, since they point into the chains that the next statement replaces.
    tree.SetRowCount(0);
    m_chains[sheet] = m_history.HasChains(isNewer)
                          ? ReadPartChains(GetDbs(), m_history.Request().part, isNewer)
                          : THistoryItemData();
    const bool hasChains = !m_chains[sheet].next.empty();
    m_sheets->setTabVisible(sheet, hasChains);
    if (!hasChains)
        return;
    tree.SetColumns(MakeColumns(m_chains[sheet]));
    // The requested part is itself the top row, with its chains below it.
    AddItem(tree, m_chains[sheet], nullptr);
    ShowWholePrices(tree);
    // Among newer parts the latest successors are suggested. Among older ones it depends on the
    // purpose: for a search the other parts, otherwise the top row, which is the requested part.
    const auto isSuggested = [&](TNqGridItem* item) {
        return isNewer                 ? IsLatestSuccessor(DataOf(*item))
               : m_history.IsForSearch ? IsOtherPart(DataOf(*item))
                                       : item->Parent() == nullptr;
    };
    QList<TNqGridItem*> selected = tree.Items();
    selected.removeIf([&](TNqGridItem* item) { return !isSuggested(item); });
    tree.SelectItem(selected.value(0));
    tree.SetSelected(selected, true);
}

// Calls itself for the successors in data.next, so the tree repeats the nesting of the chains. The
// address of data is stored in the row, so it must lie in m_chains and not in a temporary.
void TRelatedInfoHistoryForm::AddItem(TNqStringGrid& tree, const THistoryItemData& data, TNqGridItem* parent)
{
    QStringList texts;
    if (data.isRecursion)
        texts += TranslateText("!!Rekursion entdeckt");
    else
        for (const TStuecklistenFeld& field : m_fields) {
            const QString text = GetHistoryText(GetDbs(), data, field, GetDatabaseLanguage());
            texts += IsPrice(field)
                         ? GetVis().FormatPriceValue(field.GetTableName(), field.GetFieldName(), text)
                         : text;
        }
    TNqGridItem& item = tree.AddItem(texts, parent);
    item.Data = &data;
    for (const THistoryItemData& next : data.next)
        AddItem(tree, next, &item);
    if (!data.next.empty())
        tree.Expand(item);
}

T2DStringArray TRelatedInfoHistoryForm::HintOf(TNqGridItem& item) const
{
    T2DStringArray hint;
    // A recursion row has a text in its first column alone, so the condition in the loop head
    // leaves its hint empty.
    for (int i = 0; i < m_fields.Count() && !DataOf(item).isRecursion; ++i)
        if (const TStuecklistenFeld& field = m_fields.GetItem(i); field.isInFlyer) {
            const QString caption = field.GetCaption(GetConfig().GetViewerLanguage());
            hint.AddRow({caption.contains(u':') ? caption : caption + u':', item.GetText(i)});
        }
    return hint;
}

QList<const THistoryItemData*> TRelatedInfoHistoryForm::ChoosableSelection() const
{
    QList<const THistoryItemData*> chosen;
    // The comparison serves as the index: false is 0, the newer sheet, and true is 1, the older
    // one. For a search a part need not be orderable, it must only be another than the requested
    // one; otherwise isOrderable decides. Selected rows that fail this are passed over silently.
    for (TNqGridItem* item : m_trees[m_sheets->currentIndex() == OlderSheet]->SelectedItems())
        if (m_history.IsForSearch ? IsOtherPart(DataOf(*item)) : DataOf(*item).isOrderable)
            chosen += &DataOf(*item);
    return chosen;
}

void TRelatedInfoHistoryForm::UpdateOrderButton() { m_order->setEnabled(!ChoosableSelection().isEmpty()); }

// Evaluates the selection at the time of the call, so a caller gets what is selected on the
// current tab then, and nothing from the other tab.
TArvRecords TRelatedInfoHistoryForm::ChosenParts() const
{
    return CollectOrderParts(GetDbs(), m_history.Request().part, ChoosableSelection());
}
