#include "interface/edits/date_edit.h"

#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/control_tools.h"
#include "interface/style/enter_key.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QRegularExpression>

namespace {

// Qt changes parts of the date by it nevertheless: "KW 3" the day, and so does the year of "March 2027".
bool IsMisread(const QString& text, bool isInYear)
{
    static const QRegularExpression threeParts(
        R"((\d+|\p{L}+)[^\d\p{L}]+(\d+|\p{L}+)[^\d\p{L}]+(\d+|\p{L}+))");
    static const QRegularExpression year(R"((?<!\d)(19|20)(1[3-9]|[2-9]\d)(?!\d))");  // no day and month
    static const QRegularExpression word(R"(\p{L}+)");
    for (const QRegularExpressionMatch& match : word.globalMatch(text))
        if (MonthOfName(match.captured()) == 0)
            return true;
    return text.contains(threeParts) || (text.contains(year) && !isInYear);
}

}  // namespace

TNqDateEdit::TNqDateEdit(QWidget* parent) : QDateTimeEdit(parent)
{
    setCalendarPopup(true);
    setDisplayFormat(LocalDateFormat(QLocale()));
    lineEdit()->installEventFilter(this);
}

bool TNqDateEdit::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == lineEdit() && event->type() == QEvent::MouseButtonRelease &&
        !lineEdit()->hasSelectedText())
        SelectClickedPart();
    return QDateTimeEdit::eventFilter(watched, event);
}

// What is typed next replaces it. Qt would put the digits beside those that are there, and refuse them. A
// click right behind the day means the day.
void TNqDateEdit::SelectClickedPart()
{
    const int position = lineEdit()->cursorPosition();
    const QString text = u' ' + lineEdit()->text() + u' ';
    if (text[position].isLetterOrNumber() && !text[position + 1].isLetterOrNumber())
        lineEdit()->setCursorPosition(position - 1);
    setSelectedSection(currentSection());
}

// Qt changes one part after the other, and holds each against the others that are still there: no 31 while
// the field shows a month of 30 days. A date that is typed whole is taken as a whole: "1.2.20" shows as 2020
// until "27" follows.
void TNqDateEdit::TakeTyped()
{
    if (const QDate typed = DateAsTyped(m_typed, displayFormat()); typed.isValid())
        setDate(typed);
}

bool TNqDateEdit::EndTyping()
{
    TakeTyped();
    const QString typed = std::exchange(m_typed, {});
    if (DateAsTyped(typed, displayFormat()).isValid() || !IsMisread(typed, m_numberSection == YearSection))
        return true;
    setDate(m_before);
    TellRefusal();
    return false;
}

void TNqDateEdit::TellRefusal()
{
    const QString example = locale().toString(QDate::currentDate(), displayFormat());
    TellBelow(*lineEdit(), WideFormat(TranslateText("!!Bitte geben Sie ein Datum ein, etwa %s."), {example}));
}

QString TNqDateEdit::State() const
{
    const QLineEdit& edit = *lineEdit();
    return edit.text() + u'|' + QString::number(edit.cursorPosition()) + u'|' + edit.selectedText();
}

void TNqDateEdit::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Shift)  // which "/" needs on some keyboards
        return;
    if (State() != m_state)
        m_typed.clear();
    const QChar letter = event->text().isEmpty() ? QChar() : event->text()[0];
    if (event->matches(QKeySequence::Paste)) {
        Paste(*event);
    } else if (letter.isPrint()) {
        Type(*event);
    } else if (event->key() == Qt::Key_Backspace) {
        m_typed.chop(1);
        QDateTimeEdit::keyPressEvent(event);
    } else if (EndTyping() || !IsEnter(event->key())) {  // else Enter would end the dialog
        QDateTimeEdit::keyPressEvent(event);
    }
    m_state = State();
}

void TNqDateEdit::Paste(QKeyEvent& event)
{
    const QDate before = date();
    if (const QDate pasted = DateAsTyped(QGuiApplication::clipboard()->text(), displayFormat());
        pasted.isValid()) {
        setDate(pasted);
        return;
    }
    QDateTimeEdit::keyPressEvent(&event);  // it may be a part of a date
    if (date() == before)
        TellRefusal();
}

void TNqDateEdit::Type(QKeyEvent& event)
{
    const bool isDigit = event.text()[0].isDigit();
    if (event.text()[0].isLetterOrNumber() && lineEdit()->selectedText() == lineEdit()->text()) {
        m_typed.clear();
        setSelectedSection(sectionAt(0));
    }
    if (m_typed.isEmpty())
        m_before = date();
    if (isDigit && (m_typed.isEmpty() || !m_typed.back().isDigit()))
        m_numberSection = currentSection();
    m_typed += event.text();
    // After "28", Qt goes on to the month by itself. The dot that is typed next would skip that.
    const Section typedBefore = std::exchange(m_typedSection, isDigit ? currentSection() : NoSection);
    if (isDigit || typedBefore == NoSection || typedBefore == currentSection())
        QDateTimeEdit::keyPressEvent(&event);
    TakeTyped();
}

bool TNqDateEdit::Leave()
{
    if (State() != m_state)
        m_typed.clear();
    return EndTyping();
}

// Qt goes to the next or last part of the date by Tab, and keyPressEvent never sees that key.
bool TNqDateEdit::event(QEvent* event)
{
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
    if (key == Qt::Key_Tab || key == Qt::Key_Backtab)
        Leave();
    return QDateTimeEdit::event(event);
}

void TNqDateEdit::focusInEvent(QFocusEvent* event)
{
    m_typed.clear();
    QDateTimeEdit::focusInEvent(event);
}

// A button that loses the focus again while it is pressed isn't clicked: "OK" would take the date before.
void TNqDateEdit::focusOutEvent(QFocusEvent* event)
{
    const bool isDate = Leave();
    QDateTimeEdit::focusOutEvent(event);
    if (!isDate && event->reason() == Qt::MouseFocusReason)
        QMetaObject::invokeMethod(
            this, [this] { setFocus(); }, Qt::QueuedConnection);
}
