/*
 * Searches the shown parts list through a two-column grid, with field captions on the left and one
 * search term per visible field on the right. Prepare binds a list and fills the grid. The terms
 * live in the TItemInfo attached to each searchable row, where the editor callback and
 * SetTypedValue write them and Search collects them. Search hands one pattern per grid row to the
 * list and passes the outcome to SetFound, which makes either starting or continuing the default
 * step. Before Prepare and after Reset no list is bound, and Search returns at once.
 */
#include "catalogue/list_search_dialog.h"

#include "catalogue/cell_text_editor.h"
#include "catalogue/drawing_list_form.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "fields/inplace_choices.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/message_dialogs.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

#include <QPushButton>
#include <QShowEvent>

namespace {

constexpr int valueColumn = 1;
constexpr int mostRowsInView = 10;

struct TItemInfo  // of a row whose field can be searched
{
    TStuecklistenFeld field;
    TDataType type;
    QString value = {};  // a token where the cell shows a caption
};

// None for a field that is typed.
std::optional<TNqInplaceComboEdit> ChoicesOf(TArvDbs& dbs, const TItemInfo& info, const QString& language)
{
    if (info.type == TDataType::Boolean) {
        TNqInplaceBooleanEdit choices;
        choices.SetItems(language, true);
        choices.SetValue(info.value);
        return choices;
    }
    // Without enumeration support in the data, or without a name for the enumeration, the field
    // falls back to a plain text editor.
    if (info.type != TDataType::Enumeration || dbs.GetConfig().GetDataVersion() < firstWith::Enumerations)
        return {};
    const QString name = dbs.GetEnumNameOfField(info.field.key);
    if (name.isEmpty())
        return {};
    const QStringList tokens = dbs.GetEnumTokens(name);
    // Runs parallel to tokens: the cell shows the caption, while TItemInfo keeps the token at the
    // same index for the search.
    QStringList captions;
    for (const QString& token : tokens)
        captions += dbs.GetEnumText(name, token, language);
    TNqInplaceEnumEdit choices;
    choices.SetItems(tokens, captions);
    choices.SetValue(info.value);
    return choices;
}

bool IsTypedField(TNqGridItem& row)
{
    // Rows without TItemInfo count as not typed, so a row that passes this test can be given to
    // SetTypedValue.
    const TItemInfo* info = row.DataAs<TItemInfo>();
    return info && info->type != TDataType::Boolean && info->type != TDataType::Enumeration;
}

void SetTypedValue(TNqGridItem& row, const QString& value)
{
    // The data is dereferenced unchecked, so the row must have passed IsTypedField. One string
    // serves as both value and cell text because a typed field has no captions.
    row.DataAs<TItemInfo>()->value = value;
    row.SetText(valueColumn, value);
}

}  // namespace

TFormInfoPanel::TFormInfoPanel(TArvForm& owner) : TArvForm(&owner), m_grid(new TNqStringGrid)
{
    m_grid->setObjectName("GridSuche");
    m_grid->SetMultiSelect(false);
    m_grid->SetColumns({{.width = Scaled(160)}, {.stretches = true, .isEditable = true}});
    m_grid->OnEditorNeeded = [this](TNqGridItem& row, int) { return MakeEditor(row); };
    m_grid->OnStyleNeeded = [this](TNqGridItem& row, int column, TNqCellStyle& style) {
        const bool canSearch = row.DataAs<TItemInfo>();
        // The window background marks cells that take no term: the whole caption column, and the
        // value cell of a row without TItemInfo.
        if (column != valueColumn || !canSearch)
            style.background = palette().color(QPalette::Window);
        if (!canSearch)
            style.color = palette().color(QPalette::Disabled, QPalette::Text);
    };
    m_grid->LineColor = palette().color(QPalette::Mid);
    connect(m_grid, &TNqStringGrid::CellClicked, this, [this](const TNqGridSpot& spot) {
        if (spot.item)
            m_grid->EditCell(*spot.item, valueColumn);
    });

    auto* layout = new TDialogLayout(*this, "!!In Stückliste suchen...");
    layout->Fields().addWidget(new QLabel("!!Geben Sie Ihren Suchbegriff im entsprechenden Feld ein."));
    layout->Fields().addWidget(m_grid);
    layout->AddButton("!!Schließen", ModalCancel)->setObjectName("Btn_info_close");
    m_next = layout->AddSideButton("!!Weitersuchen");
    m_next->setAutoRepeat(true);  // each click counts
    m_start = layout->AddSideButton("!!Suche starten");
    layout->SetMainStep(*m_next);
    layout->SetMainStep(*m_start);
    m_next->setObjectName("BtnNext");
    m_start->setObjectName("BtnGoto");
    connect(m_start, &QPushButton::clicked, this, [this] { Search(false); });
    connect(m_next, &QPushButton::clicked, this, [this] { Search(true); });
    // Reset reaches both buttons through SetFound, so it has to come after they are created.
    Reset();
}

void TFormInfoPanel::Reset()
{
    m_list = nullptr;
    m_grid->SetRowCount(0);
    SetFound(false);
}

// Keeps just the address of the list, so the list must stay alive until Reset or the next Prepare.
// An unknown assembly level leaves the grid empty.
void TFormInfoPanel::Prepare(const TAssemblyKey& assembly, TFormZeichnungStueckliste& list)
{
    Reset();
    m_list = &list;
    const auto description = GetConfig().GetStuecklistenDescription();
    if (const auto* level = description->GetLevel(GetDbs().GetAssemblyLevel(assembly))) {
        // A copy, because the plugins' refusals are applied to it and must not alter the shared
        // description.
        TStuecklistenFelder fields = level->fields;
        if (HasApiPluginManager())
            GetApiPluginManager().HideRefusedFields(fields);
        FillSearchGrid(fields);
    }
}

void TFormInfoPanel::FillSearchGrid(const TStuecklistenFelder& fields)
{
    const auto description = GetConfig().GetDataBaseDescription();
    for (const TStuecklistenFeld& field : fields) {
        if (!field.isVisible)
            continue;
        TNqGridItem& row = m_grid->AddItem({GetConfig().GetFieldCaption(field)});
        const TArvDataBaseField* described =
            description->FindField(field.GetTableName(), field.GetFieldName());
        const TDataType type = described ? described->DataType() : TDataType::Text;
        // Price and picture fields keep their row but get no TItemInfo. Search puts an empty
        // pattern in their place, so pattern indexes and row indexes stay equal. A field that the
        // database does not describe is searched as text.
        if (type != TDataType::Price && type != TDataType::Pictures)
            row.Data = TItemInfo{field, type};
    }
    // Four rows give four row heights, 25 rows give ten and then scroll. With no rows the product
    // is 0.
    m_grid->setFixedHeight(std::min(m_grid->RowCount(), mostRowsInView) * m_grid->sizeHintForRow(0));
}

TInplaceEditor TFormInfoPanel::MakeEditor(TNqGridItem& row)
{
    TItemInfo* info = row.DataAs<TItemInfo>();
    if (!info)
        return {};
    const auto choices = ChoicesOf(GetDbs(), *info, GetDatabaseLanguage());
    // The callback outlives this call, so choices is captured by value; row and info are plain
    // references into the grid and must last as long as the editor.
    const auto take = [this, &row, info, choices](const QString& value) {
        info->value = value;
        row.SetText(valueColumn, choices ? choices->TextOf(value) : value);
        // A changed term makes the last hit meaningless, so the next step is a fresh start.
        SetFound(false);
        return true;
    };
    if (choices)
        return choices->MakeEditor(take);
    auto editor = std::make_unique<TNqElTreeInplaceAdvancedEdit>(info->value, take);
    editor->OnEnterKey = [this] { Search(m_next->isEnabled()); };
    editor->OnEscapeKey = [this] { close(); };
    return editor;
}

void TFormInfoPanel::showEvent(QShowEvent* event)
{
    TArvForm::showEvent(event);
    // A spontaneous show comes from the window system, as when a minimised window is restored; the
    // dialog then stays where the user put it.
    if (m_list && !event->spontaneous())  // in the middle it would hide the rows that it finds
        move(m_list->window()->mapToGlobal(QPoint(Scaled(8), Scaled(48))));
    m_grid->setFocus();
    const auto edit = [this] {
        if (m_grid->RowCount() > 0)
            m_grid->EditCell(m_grid->Row(0), valueColumn);
    };
    // Queued, so that the editor opens after this show event has been handled. The row count is
    // checked at that later moment.
    QMetaObject::invokeMethod(this, edit, Qt::QueuedConnection);
}

void TFormInfoPanel::Search(bool goesOn)
{
    // The term still in the open editor must reach TItemInfo before the patterns are collected; if
    // editing cannot be finished, no search starts.
    if (!m_list || !m_grid->FinishEditing())
        return;
    QStringList patterns;
    for (TNqGridItem* row : m_grid->Items())
        patterns += row->DataAs<TItemInfo>() ? row->DataAs<TItemInfo>()->value.trimmed() : QString();
    const bool isFound = goesOn ? m_list->FindNext(patterns) : m_list->FindFirst(patterns);
    SetFound(isFound);
    // Running past the last hit gives no message; only a fresh search that finds nothing does.
    if (!isFound && !goesOn)
        TellNothingFound(patterns);
    m_grid->setFocus();  // what is typed next replaces the term
}

// The dialog begins at the number of the item, where people also type a word of its description.
void TFormInfoPanel::TellNothingFound(const QStringList& patterns)
{
    const QString nothing = TranslateText("!!Suche nicht erfolgreich") + u'\n';
    // The joined text equals one of the patterns when a single field is filled: "", "123", ""
    // gives "123", found at index 1. With "12" and "3" it also gives "123", but no pattern equals
    // that, so no other field is suggested.
    const QString value = patterns.join(QString());
    const int typed = int(patterns.indexOf(value));  // -1 when several fields have one
    TNqGridItem* other = typed >= 0 && IsTypedField(m_grid->Row(typed)) ? FindFieldWith(value) : nullptr;
    if (!other) {
        ShowInfoMessage(nothing + TranslateText("!!Versuchen Sie es mit weniger Zeichen oder mit * als "
                                                "Platzhalter."));
        return;
    }
    const QString question =
        WideFormat(TranslateText("!!\"%s\" steht nicht unter \"%s\", aber unter \"%s\". Dort suchen?"),
                   {ShortenEnd(value, 40), m_grid->Row(typed).GetText(), other->GetText()});
    if (ShowMessageDialog(nothing + question, TPromptKind::Confirmation, PromptYes | PromptNo, PromptYes) !=
        ModalYes)
        return;
    // The term moves instead of being copied, or the repeated search would carry along the pattern
    // that has just failed.
    SetTypedValue(m_grid->Row(typed), {});
    SetTypedValue(*other, value);
    m_grid->SelectItem(other);
    Search(false);
}

TNqGridItem* TFormInfoPanel::FindFieldWith(const QString& value) const
{
    // Tries the term alone in one typed field after another, and the first field with a matching
    // row wins. With three rows and the term 123, the last try is "", "", "123".
    for (TNqGridItem* row : m_grid->Items()) {
        QStringList patterns(m_grid->RowCount());
        patterns[row->Index()] = value;
        if (IsTypedField(*row) && m_list->HasRowWith(patterns))
            return row;
    }
    return nullptr;
}

// Enter goes on from hit to hit, and begins anew after the last.
void TFormInfoPanel::SetFound(bool isFound)
{
    // The enabled state also serves as memory: the Enter key in the editor reads it to choose
    // between continuing and starting.
    m_next->setEnabled(isFound);
    m_next->setDefault(isFound);
    m_start->setDefault(!isFound);
}
