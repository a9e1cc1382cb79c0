// TNqDateEdit: a date with a calendar. It takes dates as people write them, and tells what it takes for none.
#pragma once

#include <QDateTimeEdit>

class TNqDateEdit : public QDateTimeEdit
{
    Q_OBJECT

public:
    explicit TNqDateEdit(QWidget* parent = nullptr);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    void Paste(QKeyEvent& event);
    void Type(QKeyEvent& event);
    void TakeTyped();
    bool EndTyping();  // false: it was no date, so the one before is back
    bool Leave();
    void TellRefusal();
    void SelectClickedPart();
    QString State() const;

    QString m_state;                      // behind the last key: the mouse may have changed it since
    QString m_typed;                      // since another kind of key was pressed
    QDate m_before;                       // the date before that
    Section m_typedSection = NoSection;   // that the last digit went to
    Section m_numberSection = NoSection;  // where the last number began
};
