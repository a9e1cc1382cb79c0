#include "interface/inplace_editor.h"

#include <QComboBox>
#include <QDoubleSpinBox>
#include <QKeyEvent>
#include <QLineEdit>

namespace {

// The arrows move the caret as long as there is text on that side, or a selection to leave.
bool MovesCaret(const QLineEdit& edit, const QKeyEvent& key)
{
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
        m_edit->setMaxLength(m_maximumLength);
        m_edit->setText(m_text);
        return m_edit;
    }

    bool TakeValue() override { return !m_edit->isModified() || m_take(m_edit->text()); }
    bool UsesKey(const QKeyEvent& key) const override { return MovesCaret(*m_edit, key); }

private:
    QString m_text;
    std::function<bool(const QString&)> m_take;
    int m_maximumLength;
    QLineEdit* m_edit = nullptr;
};

// The wheel scrolls the grid and never changes a value by the way.
class TNumberEdit : public QDoubleSpinBox
{
public:
    using QDoubleSpinBox::lineEdit;
    using QDoubleSpinBox::QDoubleSpinBox;

protected:
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }

    // Both marks are the decimal one: a typed 1.5 must never read as 15.
    QValidator::State validate(QString& text, int& caret) const override
    {
        text.replace(u'.', locale().decimalPoint()).replace(u',', locale().decimalPoint());
        return QDoubleSpinBox::validate(text, caret);
    }
};

class TNumberEditor : public TNqTreeInplaceEditor
{
public:
    TNumberEditor(double number, const std::function<bool(double)>& take, const TNumberRange& range)
        : m_number(number),
          m_take(take),
          m_range(range)
    {}

    QWidget* MakeControl(QWidget* parent) override
    {
        m_edit = new TNumberEdit(parent);
        m_edit->setDecimals(m_range.decimals);
        m_edit->setRange(m_range.minimum, m_range.maximum);
        m_edit->setSingleStep(m_range.step);
        m_edit->setAlignment(Qt::AlignRight);
        m_edit->setValue(m_number);
        m_shown = m_edit->value();
        return m_edit;
    }

    // The number may have more decimals than are shown: it stays as it is until the user enters another.
    bool TakeValue() override
    {
        m_edit->interpretText();
        return m_edit->value() == m_shown || m_take(m_edit->value());
    }

    bool UsesKey(const QKeyEvent& key) const override
    {
        const bool isSideways = key.key() == Qt::Key_Left || key.key() == Qt::Key_Right;
        return !isSideways || MovesCaret(*m_edit->lineEdit(), key);
    }

private:
    double m_number;
    std::function<bool(double)> m_take;
    TNumberRange m_range;
    TNumberEdit* m_edit = nullptr;
    double m_shown = 0;
};

// Tells when its list is closed: a choice needs no second click.
class TChoiceBox : public QComboBox
{
public:
    using QComboBox::QComboBox;
    std::function<void()> OnClosed;

    void hidePopup() override
    {
        const bool wasOpen = view()->isVisible();
        QComboBox::hidePopup();
        if (wasOpen)
            QMetaObject::invokeMethod(this, OnClosed, Qt::QueuedConnection);  // the choice is made after this
    }

protected:
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }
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
        m_box->OnClosed = Leave;
        m_box->addItems(m_choices);
        m_box->setCurrentIndex(m_choice);
        return m_box;
    }

    // Whoever comes with the mouse wants to see the list; with the keyboard he may only be passing.
    void EditorChosen() override
    {
        if (QGuiApplication::mouseButtons() != Qt::NoButton)
            m_box->showPopup();
    }

    bool TakeValue() override { return m_box->currentIndex() == m_choice || m_take(m_box->currentIndex()); }
    bool UsesKey(const QKeyEvent& key) const override
    {
        return key.key() != Qt::Key_Left && key.key() != Qt::Key_Right;
    }

private:
    QStringList m_choices;
    int m_choice;
    std::function<bool(int)> m_take;
    TChoiceBox* m_box = nullptr;
};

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

TInplaceEditor MakeTextEditor(const QString& text, const std::function<bool(const QString&)>& take,
                              int maximumLength)
{
    return std::make_unique<TTextEditor>(text, take, maximumLength);
}

TInplaceEditor MakeNumberEditor(double number, const std::function<bool(double)>& take,
                                const TNumberRange& range)
{
    return std::make_unique<TNumberEditor>(number, take, range);
}

TInplaceEditor MakeListEditor(const QStringList& choices, int choice, const std::function<bool(int)>& take)
{
    return std::make_unique<TListEditor>(choices, choice, take);
}

TInplaceEditor MakeCheckBoxEditor(bool isChecked, const std::function<bool(bool)>& take)
{
    return std::make_unique<TCheckBoxEditor>(isChecked, take);
}
