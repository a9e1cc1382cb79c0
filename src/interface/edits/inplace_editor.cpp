/*
 * Each editor here puts a cell's value into a control and hands the user's new one to the take
 * function it was made with. MakeControl comes first: it creates and fills the control, which
 * belongs to the given parent. UsesKey and TakeValue then read it through a plain pointer, so they
 * need it alive. The check box has no control and goes straight to TakeValue. An unchanged value
 * isn't handed on, except by the check box and by an empty number cell where that means 0. What
 * take returns becomes the result of TakeValue, so a refusal keeps the user in the cell.
 */
#include "interface/edits/inplace_editor.h"

#include "foundation/text/numbers.h"
#include "interface/edits/choice_box.h"
#include "interface/edits/multi_language_edit.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/message_dialogs.h"

#include <QKeyEvent>
#include <QLineEdit>

namespace {

// The arrows move the caret as long as there is text on that side, or a selection to leave.
bool MovesCaret(const QLineEdit& edit, const QKeyEvent& key)
{
    // The position where the key has nowhere left to go. In a text of 3 characters, Right at
    // position 2 still moves the caret, while at 3 the key is left to the grid; Left is left to it
    // at 0.
    const int end = key.key() == Qt::Key_Left ? 0 : int(edit.text().size());
    const bool isSideways = key.key() == Qt::Key_Left || key.key() == Qt::Key_Right;
    return isSideways && (edit.hasSelectedText() || edit.cursorPosition() != end);
}

class TTextEditor : public TNqTreeInplaceEditor
{
public:
    TTextEditor(const QString& text, const std::function<bool(const QString&)>& take, int maximumLength)
        : m_text(text),
          m_take(take),
          m_maximumLength(maximumLength)
    {}

    QWidget* MakeControl(QWidget* parent) override
    {
        m_edit = new QLineEdit(parent);
        new TValueClicks(*m_edit);
        // The limit is set before the text, so a longer value is shown cut.
        m_edit->setMaxLength(m_maximumLength);
        TellWhenFull(*m_edit);
        m_edit->setText(m_text);
        return m_edit;
    }

    // setText clears the modified flag, so only the user's own edits count. A value that was shown
    // cut isn't stored that way just because the cell was visited.
    bool TakeValue() override { return !m_edit->isModified() || m_take(m_edit->text()); }
    bool UsesKey(const QKeyEvent& key) const override { return MovesCaret(*m_edit, key); }

private:
    QString m_text;
    std::function<bool(const QString&)> m_take;
    int m_maximumLength;
    QLineEdit* m_edit = nullptr;
};

// The wheel scrolls the grid and never changes a value by the way.
class TNumberEdit : public TNqFloatSpinEdit
{
public:
    using TNqFloatSpinEdit::lineEdit;
    using TNqFloatSpinEdit::TNqFloatSpinEdit;

    // Goes into FormatDecimals as the lower number of decimals, with decimals() as the upper one.
    int leastDecimals = 0;
    TUnitCheck isUnit;

    QString textFromValue(double value) const override
    {
        return FormatDecimals(value, leastDecimals, decimals(), locale());
    }

protected:
    QValidator::State validate(QString& text, int& caret) const override
    {
        // The check runs on a copy without the unit, so the text keeps the unit as the user typed
        // it.
        QString number = WithoutUnits(text, isUnit);
        return TNqFloatSpinEdit::validate(number, caret);
    }
    double valueFromText(const QString& text) const override
    {
        // Drops the same units as validate, or a text that was accepted there could not be read as
        // a number here.
        return TNqFloatSpinEdit::valueFromText(WithoutUnits(text, isUnit));
    }
    void TellRefusal() override {}  // the editor does
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }
    void mousePressEvent(QMouseEvent* event) override
    {
        // Qt sends a press before a double click. If the grid got that press, because it opened
        // the cell, this stays false and the double click selects the whole number.
        m_wasPressed = true;
        TNqFloatSpinEdit::mousePressEvent(event);
    }
    // When the first click has opened the cell, the arrows were not there yet: the second means the number.
    void mouseDoubleClickEvent(QMouseEvent* event) override
    {
        m_wasPressed ? TNqFloatSpinEdit::mouseDoubleClickEvent(event) : selectAll();
    }

private:
    bool m_wasPressed = false;
};

// Tells a number that was entered from one that was only shown, by two marks: m_isTyped for the
// keyboard, and a value other than m_shown for the small arrows.
class TNumberEditor : public TNqTreeInplaceEditor
{
public:
    TNumberEditor(double number, const std::function<bool(double)>& take, const TNumberRange& range,
                  const TUnitCheck& isUnit, const QString& refusal)
        : m_number(number),
          m_take(take),
          m_range(range),
          m_isUnit(isUnit),
          m_refusal(refusal)
    {}

    QWidget* MakeControl(QWidget* parent) override
    {
        m_edit = new TNumberEdit(parent);
        // This and isUnit must be set before setValue, which already formats the number through
        // textFromValue.
        m_edit->leastDecimals = m_range.decimals;
        m_edit->isUnit = m_isUnit;
        m_edit->SetNumberRange(m_range);
        m_edit->setAlignment(Qt::AlignRight);
        m_edit->setValue(m_number);
        // Read back from the control, since setValue rounds to its decimals and keeps to its
        // range. With 2 decimals, 2.346 becomes 2.35; compared with m_number, that would look like
        // a change.
        m_shown = m_edit->value();
        // textEdited comes from the user's typing and not from setValue. So 2.35 typed over a
        // shown 2.35 is handed on, even though the value equals m_shown.
        QObject::connect(m_edit->lineEdit(), &QLineEdit::textEdited, m_edit, [this] { m_isTyped = true; });
        return m_edit;
    }

    // The cell may be empty, or have more decimals than are shown: it stays so until the user enters a
    // number that is allowed.
    bool TakeValue() override
    {
        // Comes before the check of the input, so that an empty cell is taken as 0 whatever that
        // check says of it.
        if (m_range.emptyIsNone && m_edit->cleanText().isEmpty())
            return m_take(0);
        if (!m_edit->hasAcceptableInput()) {
            Refuse();
            return false;
        }
        // Takes over what is still only text in the line, so that value() below is the number the
        // user sees.
        m_edit->interpretText();
        return (!m_isTyped && m_edit->value() == m_shown) || m_take(m_edit->value());
    }

    // Up, Down and the page keys go to another row, as in a spreadsheet. Only the cell's small arrows count.
    bool UsesKey(const QKeyEvent& key) const override { return MovesCaret(*m_edit->lineEdit(), key); }

private:
    // Puts the first number back and forgets the typing. If the user then leaves without another
    // change, TakeValue finds nothing new and the cell keeps what it had.
    void Refuse()
    {
        ShowErrorMessage(m_refusal.isEmpty() ? m_edit->RangeText() : m_refusal);
        m_edit->setValue(m_shown);
        m_edit->selectAll();
        m_isTyped = false;
    }

    double m_number;
    std::function<bool(double)> m_take;
    TNumberRange m_range;
    TUnitCheck m_isUnit;
    QString m_refusal;
    TNumberEdit* m_edit = nullptr;
    double m_shown = 0;
    bool m_isTyped = false;
};

class TListEditor : public TNqTreeInplaceEditor
{
public:
    TListEditor(const QStringList& choices, int choice, const std::function<bool(int)>& take)
        : m_choices(choices),
          m_choice(choice),
          m_take(take)
    {}

    QWidget* MakeControl(QWidget* parent) override
    {
        m_box = new TChoiceBox(parent);
        // The grid has to set Leave before it calls MakeControl, as it is passed on to the box
        // here.
        m_box->OnClosed = Leave;
        m_box->setMinimumWidth(m_box->fontMetrics().averageCharWidth() * 10);  // also in a narrow column
        m_box->addItems(m_choices);
        // Follows addItems, since an index counts only once its item exists, and an empty box
        // selects its first item by itself when it is filled.
        m_box->setCurrentIndex(m_choice);
        return m_box;
    }

    // Whoever comes with the mouse wants to see the list; with the keyboard he may only be passing.
    void EditorChosen() override
    {
        if (isByMouse)
            m_box->showPopup();
    }

    bool TakeValue() override { return m_box->currentIndex() == m_choice || m_take(m_box->currentIndex()); }
    bool UsesKey(const QKeyEvent& key) const override
    {
        // The other keys stay with the box, where Up, Down and the page keys change the choice.
        // Left and Right have no use in it and lead to the next cell.
        return key.key() != Qt::Key_Left && key.key() != Qt::Key_Right;
    }

private:
    QStringList m_choices;
    int m_choice;
    std::function<bool(int)> m_take;
    TChoiceBox* m_box = nullptr;
};

// Up and Down go through the languages, and past the first or last one to the next row.
class TNqInplaceSprachEdit : public TNqTreeInplaceEditor
{
public:
    // Edits all languages of the value in one go: the user may change several of them before
    // TakeValue hands on the whole.
    TNqInplaceSprachEdit(const TArvMultiSprache& value,
                         const std::function<bool(const TArvMultiSprache&)>& take, const QString& language)
        : m_value(value),
          m_take(take),
          m_language(language)
    {}

    QWidget* MakeControl(QWidget* parent) override
    {
        m_edit = new TNqSprachEdit(TNqSprachEditorType::EditCtrl, parent);
        m_edit->setMinimumWidth(m_edit->fontMetrics().averageCharWidth() * 20);
        m_edit->AssignValue(m_value);
        new TValueClicks(Line());
        // AssignValue has already chosen a language of the value, and that one stays if the wanted
        // one is missing.
        if (m_value.HasLanguage(m_language))
            m_edit->SelectLanguage(m_language);
        return m_edit;
    }

    void EditorChosen() override { Line().selectAll(); }
    bool TakeValue() override { return m_edit->Value().IsEqual(m_value) || m_take(m_edit->Value()); }

    bool UsesKey(const QKeyEvent& key) const override
    {
        const QStringList languages = m_value.GetLanguages();
        // Compares with the language at the end the key moves towards. With DE, EN and FR, Down is
        // used at DE and EN, while at FR it goes to the next row; Up goes there from DE.
        if (key.key() == Qt::Key_Up || key.key() == Qt::Key_Down)
            return languages.value(key.key() == Qt::Key_Up ? 0 : languages.size() - 1) !=
                   m_edit->GetLanguageCode();
        return MovesCaret(Line(), key);
    }

private:
    // The cast needs a one-line control as the focus proxy. A type or a SetMultiLine call that
    // makes TNqSprachEdit use a TLinesEdit would break it, and so would a call before MakeControl.
    QLineEdit& Line() const { return *static_cast<QLineEdit*>(m_edit->focusProxy()); }

    TArvMultiSprache m_value;
    std::function<bool(const TArvMultiSprache&)> m_take;
    QString m_language;
    TNqSprachEdit* m_edit = nullptr;
};

// A click or key on the cell is the whole edit: without a control, TakeValue follows at once and
// hands on the opposite of the state given here.
class TCheckBoxEditor : public TNqTreeInplaceEditor
{
public:
    TCheckBoxEditor(bool isChecked, const std::function<bool(bool)>& take)
        : m_isChecked(isChecked),
          m_take(take)
    {}

    QWidget* MakeControl(QWidget*) override { return nullptr; }
    bool TakeValue() override { return m_take(!m_isChecked); }
    bool UsesKey(const QKeyEvent&) const override { return false; }

private:
    bool m_isChecked;
    std::function<bool(bool)> m_take;
};

}  // namespace

// The editors made here and below copy their arguments, so a caller may pass temporaries. What a
// take function captures by reference must outlive the editor, though.
TInplaceEditor MakeTextEditor(const QString& text, const std::function<bool(const QString&)>& take,
                              int maximumLength)
{
    return std::make_unique<TTextEditor>(text, take, maximumLength);
}

TInplaceEditor MakeNumberEditor(double number, const std::function<bool(double)>& take,
                                const TNumberRange& range, const TUnitCheck& isUnit, const QString& refusal)
{
    return std::make_unique<TNumberEditor>(number, take, range, isUnit, refusal);
}

TInplaceEditor MakeListEditor(const QStringList& choices, int choice, const std::function<bool(int)>& take)
{
    return std::make_unique<TListEditor>(choices, choice, take);
}

TInplaceEditor MakeCheckBoxEditor(bool isChecked, const std::function<bool(bool)>& take)
{
    return std::make_unique<TCheckBoxEditor>(isChecked, take);
}

TInplaceEditor MakeLanguageEditor(const TArvMultiSprache& value,
                                  const std::function<bool(const TArvMultiSprache&)>& take,
                                  const QString& language)
{
    return std::make_unique<TNqInplaceSprachEdit>(value, take, language);
}
