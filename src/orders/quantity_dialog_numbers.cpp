// What is typed, pasted or scanned without a look at the dialog, and goes into other fields than it came
// into. item_reader.h tells what means what.
#include "orders/quantity_dialog.h"

#include "editing/edit_control.h"
#include "fields/price_edit.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "orders/scanned_text.h"
#include "orders/typed_choice.h"

#include <QLineEdit>
#include <QScopedValueRollback>

std::vector<TFormOrderQuantity::TEditorRow>::const_iterator TFormOrderQuantity::FindFocusedRow() const
{
    return std::ranges::find(m_editors, focusWidget(),
                             [](const TEditorRow& editor) { return editor.editor->Widget(); });
}

// The catalogue fills what stands between a number that it knows and the quantity. None elsewhere.
QWidget* TFormOrderQuantity::FieldBehindNumber() const
{
    const auto row = FindFocusedRow();
    const QString number =
        row != m_editors.end() && row->namesPart ? row->editor->GetValue().trimmed() : QString();
    if (number.isEmpty())
        return nullptr;
    const auto description = std::ranges::find(row, m_editors.end(), partNameKey,
                                               [](const TEditorRow& editor) { return editor.column.key; });
    const auto cursor = CreateWaitCursor();
    return description == m_editors.end() || m_reader.IsKnown(number).value_or(true)
               ? m_quantity
               : description->editor->Widget();
}

// Whoever types without looking presses Tab for each field, also for those that were passed over.
bool TFormOrderQuantity::StaysInQuantity()
{
    return focusWidget() == m_quantity && !m_quantity->isModified() && m_passedOver-- > 0;
}

const TFormOrderQuantity::TEditorRow* TFormOrderQuantity::FindNumberRow(bool isTyped) const
{
    const auto row = std::ranges::find_if(m_editors, [isTyped](const TEditorRow& editor) {
        return editor.namesPart && (!isTyped || !editor.editor->GetValue().isEmpty());
    });
    return row == m_editors.end() ? nullptr : &*row;
}

void TFormOrderQuantity::SetQuantity(double quantity)
{
    m_ownQuantity = FormatQuantity(quantity);
    m_quantity->setText(m_ownQuantity);
    m_quantity->selectAll();
}

// With "No", the user wants the quantity that stands in its field. With "Cancel", he goes back to the text.
int TFormOrderQuantity::AskIfDoubtful(const TTypedItem& item, const QString& question, TPromptButton preset,
                                      QWidget& source)
{
    if (item.isSure)
        return ModalYes;
    const int answer =
        ShowMessageDialog(WideFormat(TranslateText(question), {FormatQuantity(item.quantity)}),
                          TPromptKind::Confirmation, PromptYes | PromptNo | PromptCancel, preset);
    m_quantity->setModified(answer == ModalNo);
    if (answer == ModalCancel)
        source.setFocus();
    return answer;
}

// None when the user goes back to the number, or on to the quantity. Else whether the quantity was typed
// before a scanned one.
std::optional<bool> TFormOrderQuantity::ReadNumber()
{
    const TEditorRow* row = FindNumberRow(true);
    if (!row || !row->IsChanged() || m_quantity->isModified())
        return false;
    const TItemText typed = row->typed->Text();
    const TTypedItem item = m_reader.ReadNumber(typed);
    const bool isRow = typed.text.contains(u'\t');
    const QString question = isRow
                                 ? QString("!!Ist %s die Menge? Bei \"Nein\" geben Sie die Menge selbst ein.")
                                 : QString("!!Ist %s die Menge? Bei \"Nein\" gehört es zur Teilenummer.");
    // The number in a row may as well be a price whose currency the heading has.
    const int answer = AskIfDoubtful(item, question, isRow ? PromptNo : PromptYes, *row->line);
    if (answer == ModalCancel)
        return std::nullopt;
    if (answer == ModalNo && isRow) {
        TakeItem({.number = item.number});
        m_quantity->setFocus();
        m_quantity->selectAll();
        return std::nullopt;
    }
    return answer == ModalYes && TakeItem(item) && item.quantity > 0 && typed.scannedFrom > 0;
}

// Only behind a number that was typed just now: whoever edits a listed part means its description. False when
// the user goes back to that.
bool TFormOrderQuantity::ReadDescription()
{
    const TEditorRow* number = FindNumberRow(true);
    const auto row =
        std::ranges::find(m_editors, partNameKey, [](const TEditorRow& editor) { return editor.column.key; });
    if (!number || !number->IsChanged() || row == m_editors.end() || !row->IsChanged() ||
        m_quantity->isModified())
        return true;
    const TTypedItem item = TItemReader::ReadDescription(row->editor->GetValue().trimmed());
    const QString question = "!!Ist %s die Menge? Bei \"Nein\" bleibt es die Bezeichnung.";
    if (item.quantity == 0)
        return true;
    const int answer = AskIfDoubtful(item, question, PromptNo, *row->editor->Widget());
    if (answer != ModalYes)
        return answer == ModalNo;
    SetQuantity(item.quantity);
    row->editor->SetValue(row->valueAtFirst);
    if (focusWidget() == row->editor->Widget())
        m_quantity->setFocus();
    return true;
}

// That came into the field of the quantity, or into another one behind the number. The field gets its own
// value back. A dialog for a single part can't begin the next one, and names it when it closes.
std::optional<TTypedItem> TFormOrderQuantity::TakeStrayItem()
{
    TTypedItem item = TakeFromChoice();
    if (item.number.isEmpty())
        item = TakeFromQuantity();
    if (item.number.isEmpty())
        item = TakeFromLine();
    if (item.number.isEmpty())
        return std::nullopt;
    if (m_takesMany && FindNumberRow(false))
        return item;
    if (item.quantity > 0) {
        SetQuantity(item.quantity);
        m_quantity->setModified(true);
    }
    m_missing.insert(item.number, item.number);
    return std::nullopt;
}

// What people type by hand for a single part belongs to that.
bool TFormOrderQuantity::MayBeStray(const TItemText& typed) const { return m_takesMany || typed.IsScanned(); }

// What neither the list nor the catalogue knows is no item. Only the user can tell what it is.
TTypedItem TFormOrderQuantity::TakeFromChoice()
{
    TTypedItem item;
    for (const TEditorRow& row : m_editors) {
        const QString typed = row.choice ? row.choice->TakeOther().trimmed() : QString();
        if (!HasDigit(typed) || IsFew(typed))
            continue;
        if (item.number.isEmpty() && m_reader.IsKnown(typed).value_or(false))
            item = {.number = typed, .isNext = true};
        else
            m_missing.insert(typed, typed);
    }
    return item;
}

TTypedItem TFormOrderQuantity::TakeFromQuantity()
{
    const bool wasRefused = m_refused.second == m_quantity;  // with what was typed there
    const TItemText typed = m_typedQuantity->Text();
    if (!m_quantity->isModified() || wasRefused || !MayBeStray(typed))
        return {};
    const TTypedItem item = m_reader.ReadQuantity(typed);
    if (!item.number.isEmpty())
        m_quantity->setText(m_ownQuantity);
    return item;
}

TTypedItem TFormOrderQuantity::TakeFromLine()
{
    const auto row = FindFocusedRow();
    if (row == m_editors.end() || row->namesPart || !row->line || !row->line->isModified())
        return {};
    const TItemText typed = row->typed->Text();
    if (!MayBeStray(typed))
        return {};
    const TEditorRow* number = FindNumberRow(true);
    const bool isBehindNumber =
        m_takesMany && (row->column.key == partNameKey || qobject_cast<TNqPriceEdit*>(row->line));
    const TTypedItem item =
        isBehindNumber ? m_reader.ReadBehindNumber(typed, number ? number->editor->GetValue() : QString())
                       : m_reader.ReadOther(typed);
    if (item.number.isEmpty())
        return {};
    const bool hasValueBefore = !isBehindNumber && typed.scannedFrom > 0;
    row->editor->SetValue(hasValueBefore ? typed.text.left(typed.scannedFrom)
                                         : m_line.values.Get(row->column.key));
    return item;
}

// False when the item before it can't be stored.
bool TFormOrderQuantity::TakeItem(const TTypedItem& item)
{
    if (item.quantity > 0)
        SetQuantity(item.quantity);
    const TEditorRow* row = FindNumberRow(true);
    if (row && item.isNext && !BeginNext()) {
        m_missing.insert(item.number, item.number);
        return false;
    }
    row = row ? row : FindNumberRow(false);
    if (row->editor->GetValue().trimmed() != item.number)
        row->editor->SetValue(item.number);
    return true;
}

// False when this item can't be stored as it is.
bool TFormOrderQuantity::BeginNext()
{
    const QScopedValueRollback beginning(m_beginsNext, true);
    const TOrderLine line = m_line;
    if (std::ranges::any_of(m_editors, &TEditorRow::IsChanged) && !Accept())
        return false;
    m_line = line;
    m_refused = {};
    for (const TEditorRow& row : m_editors)
        row.editor->SetValue(line.values.Get(row.column.key));
    SetQuantity(line.Quantity());
    (m_editors.empty() ? m_quantity : m_editors.front().editor->Widget())->setFocus();
    return true;
}

bool TFormOrderQuantity::IsInSeries() const
{
    return m_beginsNext || std::ranges::any_of(m_editors, [](const TEditorRow& editor) {
               return editor.namesPart && editor.typed->Text().IsScanned();
           });
}

// A number that the catalogue doesn't know, if it was scanned: the next one comes at once, and replaces it.
void TFormOrderQuantity::RefuseQuantity()
{
    ShowError(QuestionAboutQuantity(), m_quantity);
    if (const TItemText typed = m_typedQuantity->Text(); m_takesMany && typed.IsScanned()) {
        const QString number = typed.text.mid(typed.scannedFrom);
        m_missing.insert(number, number);
        m_refused = {};
    }
}

// Whoever types another number over a refused one has seen that. A scanner replaces it unseen.
void TFormOrderQuantity::ForgetTypedOver()
{
    const QString refused = std::exchange(m_refusedNumber, {});
    const TEditorRow* row = FindNumberRow(true);
    if (row && row->line->isModified() && !row->typed->Text().IsScanned())
        m_missing.remove(refused);
}

bool TFormOrderQuantity::focusNextPrevChild(bool next)
{
    if (!next)
        return TArvForm::focusNextPrevChild(next);
    const std::optional<bool> read = ReadNumber();
    if (!read)
        return true;
    bool hasTypedQuantity = *read;
    if (const std::optional<TTypedItem> stray = TakeStrayItem()) {
        hasTypedQuantity = stray->quantity > 0 && !FindNumberRow(true);
        if (!TakeItem(*stray)) {
            m_quantity->selectAll();
            return true;
        }
        FindNumberRow(true)->line->setFocus();
    }
    if (!ReadDescription())
        return true;
    if (focusWidget() == m_quantity) {
        if (!IsPlausibleQuantity()) {
            RefuseQuantity();
            m_quantity->selectAll();
            return true;
        }
        m_ownQuantity = m_quantity->text();
    }
    if (StaysInQuantity())
        return true;
    QWidget* behind = FieldBehindNumber();
    if (!behind)
        return TArvForm::focusNextPrevChild(next);
    m_passedOver = behind == m_quantity ? m_editors.end() - FindFocusedRow() - 1 : 0;
    behind->setFocus(Qt::TabFocusReason);
    m_quantity->selectAll();
    if (hasTypedQuantity)
        m_quantity->end(false);  // the next number comes behind it
    return true;
}
