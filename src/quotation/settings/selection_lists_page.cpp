/*
 * Edits a working copy of the lookup lists, m_lists, one list at a time. The index in the combo
 * box is the index in m_lists, and List turns it into the list on which the grid callbacks and the
 * buttons work. The grid asks for its texts and editors by row, so its row count has to follow the
 * number of values. Changes stay in memory until WriteSettings merges them with what is stored by
 * then.
 */
#include "quotation/settings/selection_lists_page.h"

#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"
#include "quotation/quotation_keys.h"
#include "quotation/settings/table_tools.h"

#include <QComboBox>

static constexpr int keyColumn = 0;  // hidden for lists without keys
static constexpr int textColumn = 1;

TfrmListEditConfig::TfrmListEditConfig(TArvForm& owner)
    : TTamselOptForm(&owner),
      m_choice(Named("cbxListTypes", new QComboBox)),
      m_grid(Named("gridValues", new TNqStringGrid)),
      m_new(MakeButton("btnNew", "!!Neu", this, &TfrmListEditConfig::AddValue)),
      m_delete(MakeButton("btnDelete", "!!Löschen", this, &TfrmListEditConfig::DeleteValue))
{
    SetCaption("!!Auswahllisten");
    m_grid->SetMultiSelect(false);
    m_grid->OnTextNeeded = [this](TNqGridItem& item, int column) { return TextOfCell(item.Index(), column); };
    m_grid->OnEditorNeeded = [this](TNqGridItem& item, int column) { return EditorOf(item.Index(), column); };
    connect(m_grid, &TNqStringGrid::SelectionChanged, this, &TfrmListEditConfig::UpdateButtons);
    connect(m_choice, &QComboBox::currentIndexChanged, this, &TfrmListEditConfig::ShowList);

    auto* choice = MakeTightLayout<QHBoxLayout>(nullptr, Scaled(8));
    auto* caption = new QLabel("!!Auswahllisten:");
    caption->setBuddy(m_choice);
    choice->addWidget(caption);
    choice->addWidget(m_choice, 1);
    auto* buttons = MakeTightLayout<QHBoxLayout>(nullptr, Scaled(8));
    buttons->addWidget(m_new);
    buttons->addWidget(m_delete);
    buttons->addStretch();
    auto* layout = MakeTightLayout<QVBoxLayout>(this, Scaled(12));
    layout->addLayout(choice);
    layout->addWidget(m_grid, 1);
    layout->addLayout(buttons);
}

void TfrmListEditConfig::LoadSettings()
{
    m_lists = ReadLookupFields(GetConfig(), GetQuotationConfig());
    m_loaded = m_lists;
    // Clearing and filling the box change its index and so call ShowList, which reads m_lists. The
    // lists must therefore be in place before.
    m_choice->clear();
    for (int i = 0; i < m_lists.Count(); ++i)
        m_choice->addItem(m_lists.GetItem(i).Caption);
    RefreshTexts();
}

void TfrmListEditConfig::WriteSettings()
{
    if (m_lists == m_loaded)
        return;
    TUpdateGuard update(GetQuotationConfig());
    TLookupFields lists = m_lists;
    // The stored lists are read again, as they may have changed since LoadSettings. The merge
    // works on a copy, so the rows in the grid stay as they are.
    lists.MergeStored(m_loaded, ReadLookupFields(GetConfig(), GetQuotationConfig()));
    lists.SaveToConfig(GetQuotationConfig(), keys::LookupFields);
    update.Commit();
}

void TfrmListEditConfig::RefreshTexts()
{
    // Keeps what stands before the first colon of the translated caption: "Text: more" becomes
    // "Text".
    for (int i = 0; i < m_lists.Count(); ++i)
        m_choice->setItemText(i, TranslateText(m_lists.GetItem(i).Caption).section(u':', 0, 0).trimmed());
    // A new item text doesn't change the index, so the grid has to be rebuilt by this call.
    ShowList();
}

// Null without a choice. The callbacks for cells and buttons don't check for that: they need a row
// or an enabled button, and so a list.
TLookupField* TfrmListEditConfig::List()
{
    const int chosen = m_choice->currentIndex();
    return chosen < 0 ? nullptr : &m_lists.GetItem(chosen);
}

void TfrmListEditConfig::ShowList()
{
    const TLookupField* list = List();
    // The old rows go first, or the grid could ask the new list, which may be shorter, for a row
    // that it doesn't have.
    m_grid->SetRowCount(0);
    // The order must match keyColumn and textColumn. A list without keys hides the first column
    // but keeps it, so the numbers hold for both kinds.
    m_grid->SetColumns({{.caption = "!!Schlüssel",
                         .width = Scaled(120),
                         .isVisible = list && list->IsRef,
                         .isEditable = true},
                        {.caption = "!!Text", .stretches = true, .isEditable = true}});
    m_grid->SetRowCount(list ? list->Count() : 0);
    m_grid->SelectNearestRow(0);
    UpdateButtons();
}

void TfrmListEditConfig::UpdateButtons()
{
    m_new->setEnabled(List());
    m_delete->setEnabled(m_grid->GetSelectedRow() >= 0);
}

QString TfrmListEditConfig::TextOfCell(int row, int column)
{
    return column == keyColumn ? List()->GetValueName(row)
                               : List()->GetValueText(row).GetTextOrOther(GetConfig().GetViewerLanguage());
}

TInplaceEditor TfrmListEditConfig::EditorOf(int row, int column)
{
    if (column == keyColumn)
        return MakeTextEditor(List()->GetValueName(row),
                              [this, row](const QString& key) { return TakeKey(row, key); });
    return MakeTextsEditor(GetConfig(), List()->GetValueText(row),
                           [this, row](const TArvMultiSprache& text) { List()->SetValueText(row, text); });
}

bool TfrmListEditConfig::TakeKey(int row, const QString& key)
{
    const int present = List()->IndexOfValue(key);
    // A key that is typed again in its own row is no duplicate. False tells the editor that the
    // key wasn't taken.
    if (present >= 0 && present != row) {
        ShowInfoMessage("!!Schlüssel ist bereits vorhanden");
        return false;
    }
    List()->SetValueName(row, key);
    return true;
}

// A value that still lacks its key is the new one.
void TfrmListEditConfig::AddValue()
{
    TLookupField& list = *List();
    // In a list with keys, a second click on the button finds the row that is still without one
    // and adds no other. Lists without keys get a new row each time.
    int row = list.IsRef ? list.IndexOfValue({}) : -1;
    if (row < 0) {
        row = list.Count();
        list.AddValue({}, {});
        m_grid->SetRowCount(list.Count());
    }
    // DeleteValue goes by the selected row, so the callback relies on the new row being selected.
    m_grid->EditNewRow(m_grid->Row(row), list.IsRef ? keyColumn : textColumn, [this] { DeleteValue(); });
}

void TfrmListEditConfig::DeleteValue()
{
    // Must be read before the row count shrinks, which can move the selection.
    const int row = m_grid->GetSelectedRow();
    List()->Delete(row);
    m_grid->SetRowCount(List()->Count());
    m_grid->GoOnBesideDeleted(row);
}
