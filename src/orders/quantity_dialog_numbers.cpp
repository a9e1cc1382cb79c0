// Which field a number belongs to that was typed, pasted or scanned without a look at the dialog
#include "orders/quantity_dialog.h"

#include "editing/edit_control.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "orders/scanned_text.h"
#include "orders/typed_parts.h"

#include <QLineEdit>
#include <QScopedValueRollback>

// From two cells of a spreadsheet
void TFormOrderQuantity::TakePastedQuantity(QLineEdit& number)
{
    const QString text = number.text().trimmed();
    const QStringList cells = text.split(u'\t', Qt::SkipEmptyParts);
    if (cells.size() != 2 || text.contains(u'\n') || !ParseQuantity(cells[1]))
        return;
    const auto type = [](QLineEdit& edit, const QString& cell) {
        edit.selectAll();
        edit.insert(cell.trimmed());
    };
    type(number, cells[0]);
    type(*m_quantity, cells[1]);
}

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
        row != m_editors.end() && row->NumberEdit() ? row->editor->GetValue().trimmed() : QString();
    if (number.isEmpty())
        return nullptr;
    const auto description = std::ranges::find(row, m_editors.end(), partNameKey,
                                               [](const TEditorRow& editor) { return editor.column.key; });
    const auto cursor = CreateWaitCursor();
    return description == m_editors.end() || m_scanned.IsKnown(number).value_or(true)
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
        return editor.NumberEdit() && (!isTyped || !editor.editor->GetValue().isEmpty());
    });
    return row == m_editors.end() ? nullptr : &*row;
}

// Digits that were typed before the next number was scanned are its quantity, as in the field of that.
bool TFormOrderQuantity::TakeQuantityBeforeNumber()
{
    const auto row = std::ranges::find_if(m_editors, [this](const TEditorRow& editor) {
        return editor.scanned && m_scanned.HasQuantityBefore(*editor.scanned);
    });
    if (row == m_editors.end())
        return false;
    m_quantity->setText(row->scanned->Before());
    row->editor->SetValue(row->scanned->Number());
    return true;
}

// People copy "3 x 4711" from a mail, and write it so themselves.
void TFormOrderQuantity::TakeQuantityBesideNumber()
{
    const TEditorRow* row = FindNumberRow(true);
    if (!row || !row->IsChanged() || m_quantity->isModified())
        return;
    const std::optional<TCountedNumber> counted = m_scanned.FindCounted(row->editor->GetValue());
    if (!counted)
        return;
    const QString quantity = FormatQuantity(FloatToTextWithDot(counted->quantity));
    const QString question = "!!Ist %s die Menge? Bei \"Nein\" gehört es zur Teilenummer.";
    if (!counted->isSure &&
        ShowMessageDialog(WideFormat(TranslateText(question), {quantity}), TPromptKind::Confirmation,
                          PromptYes | PromptNo, PromptYes) != ModalYes) {
        m_quantity->setModified(true);  // the user wants the one that stands there
        return;
    }
    m_quantity->setText(quantity);
    m_quantity->selectAll();
    row->editor->SetValue(counted->number);
}

// Behind a number that the catalogue doesn't know comes its description. Who scans the next one there, or in
// the price behind it, hasn't seen it, and has typed the quantity before it.
void TFormOrderQuantity::MoveNumberToQuantity()
{
    const auto row = FindFocusedRow();
    const bool isOther = row != m_editors.end() && !row->NumberEdit();
    const auto* line = FindNumberRow(true) && isOther ? qobject_cast<QLineEdit*>(focusWidget()) : nullptr;
    const QString typed = m_takesMany && line && line->isModified() ? line->text().trimmed() : QString();
    const qsizetype digits = m_scanned.FindInOtherField(typed);
    if (digits < 0)
        return;
    row->editor->SetValue(m_line.values.Get(row->column.key));
    m_quantity->end(false);
    if (digits > 0)  // else the quantity of this item stands there already
        m_quantity->selectAll();
    m_quantity->insert(typed);
    m_quantity->setFocus();
}

// Who types a quantity there hasn't seen it either. A number alone describes no part, except for a name such
// as that of a bearing.
void TFormOrderQuantity::TakeQuantityFromDescription()
{
    constexpr double shortestName = 100;
    const auto row =
        std::ranges::find(m_editors, partNameKey, [](const TEditorRow& editor) { return editor.column.key; });
    if (row == m_editors.end() || !row->IsChanged() || m_quantity->isModified() || !FindNumberRow(true))
        return;
    const QString typed = row->editor->GetValue().trimmed();
    const std::optional<double> quantity = ParseQuantity(typed);
    if (!quantity || m_scanned.LooksLikePart(typed, false))
        return;
    const QString question = "!!Ist %s die Menge? Bei \"Nein\" bleibt es die Bezeichnung.";
    if (*quantity >= shortestName &&
        ShowMessageDialog(WideFormat(TranslateText(question), {typed}), TPromptKind::Confirmation,
                          PromptYes | PromptNo, PromptNo) != ModalYes) {
        m_quantity->setModified(true);  // the user wants the one that stands there
        return;
    }
    m_quantity->setText(typed);
    row->editor->SetValue(row->valueAtFirst);
    if (focusWidget() == row->editor->Widget())
        m_quantity->setFocus();
}

// A scanner that ends each number with Tab leaves the quantities to us: the next number stands in the field
// of the quantity, behind so many digits that were typed there.
bool TFormOrderQuantity::MayHaveNextNumber() const
{
    const bool wasRefused = m_refused.second == m_quantity;  // with what was typed there
    return m_takesMany && !wasRefused && FindNumberRow(false);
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
    m_quantity->setText(FormatQuantity(line.values.Get(quantityKey)));
    (m_editors.empty() ? m_quantity : m_editors.front().editor->Widget())->setFocus();
    return true;
}

bool TFormOrderQuantity::IsInSeries() const
{
    return m_beginsNext || std::ranges::any_of(m_editors, [](const TEditorRow& editor) {
               return editor.scanned && !editor.scanned->Number().isEmpty();
           });
}

// Before the first number, the quantity is its own. Behind one, it is that one's.
bool TFormOrderQuantity::TakeNextNumber(qsizetype digits)
{
    const QString typed = m_quantity->text().trimmed();
    const TEditorRow* last = FindNumberRow(true);
    m_quantity->setText(digits > 0 ? typed.left(digits) : FormatQuantity(m_line.values.Get(quantityKey)));
    const QString number = typed.mid(digits);
    if (last && !BeginNext()) {
        m_missing.insert(number, number);
        return false;
    }
    (last ? last : FindNumberRow(false))->editor->SetValue(number);
    return true;
}

// Of a scanner that ends each number with Enter
bool TFormOrderQuantity::TakeNumberBeforeEnter()
{
    TakeQuantityBeforeNumber();
    MoveNumberToQuantity();
    const qsizetype digits =
        MayHaveNextNumber() ? m_scanned.FindInQuantity(m_quantity->text().trimmed()) : -1;
    return digits < 0 || TakeNextNumber(digits);
}

// A number that the catalogue doesn't know, if it was scanned: the next one comes at once, and replaces it.
void TFormOrderQuantity::RefuseQuantity()
{
    ShowError(QuestionAboutQuantity(), m_quantity);
    if (const QString number = m_scannedQuantity->Number(); m_takesMany && !number.isEmpty()) {
        m_missing.insert(number, number);
        m_refused = {};
    }
}

// Whoever types another number over a refused one has seen that. A scanner replaces it unseen.
void TFormOrderQuantity::ForgetTypedOver()
{
    const QString refused = std::exchange(m_refusedNumber, {});
    const TEditorRow* row = FindNumberRow(true);
    if (row && row->NumberEdit()->isModified() && row->scanned->Number().isEmpty())
        m_missing.remove(refused);
}

bool TFormOrderQuantity::focusNextPrevChild(bool next)
{
    const bool hasTypedQuantity = next && TakeQuantityBeforeNumber();
    if (next) {
        TakeQuantityBesideNumber();
        MoveNumberToQuantity();
        TakeQuantityFromDescription();
    }
    if (next && focusWidget() == m_quantity && LooksLikePart()) {
        const qsizetype digits = MayHaveNextNumber() ? m_scanned.FindIn(m_quantity->text().trimmed()) : -1;
        const bool hasOwnQuantity = digits > 0 && !FindNumberRow(true);  // the next number comes behind it
        if (digits < 0)
            RefuseQuantity();
        else if (TakeNextNumber(digits))
            m_quantity->setFocus();
        if (hasOwnQuantity)
            m_quantity->end(false);
        else
            m_quantity->selectAll();
        return true;
    }
    if (next && StaysInQuantity())
        return true;
    QWidget* behind = next ? FieldBehindNumber() : nullptr;
    if (!behind)
        return TArvForm::focusNextPrevChild(next);
    m_passedOver = behind == m_quantity ? m_editors.end() - FindFocusedRow() - 1 : 0;
    behind->setFocus(Qt::TabFocusReason);
    if (hasTypedQuantity)
        m_quantity->end(false);  // the next number comes behind it
    return true;
}
