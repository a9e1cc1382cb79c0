// TDialogLayout: how every dialog is arranged: a heading, its fields, and a row of buttons.
#pragma once

#include <QBoxLayout>

class QButtonGroup;
class QLabel;
class QPushButton;
class TNqForm;

// The form is as large as what it holds; with QLayout::SetDefaultConstraint the user can resize it.
class TDialogLayout : public QVBoxLayout
{
public:
    TDialogLayout(TNqForm& form, const QString& caption);  // of the window, and its heading

    QLabel& Heading() { return *m_heading; }
    QBoxLayout& Fields() { return *m_fields; }

    QPushButton* AddButton(const QString& caption, int result);  // ends the dialog with the result
    QPushButton* AddSideButton(const QString& caption);          // at the left; the dialog stays
    void AddSideNote(QLabel& note);                              // behind those
    void SetMainStep(QPushButton& button);                       // the default one, at the right
    QPushButton* AddOkAndCancel();                               // "OK"

private:
    QLabel* m_heading;
    QBoxLayout* m_fields;
    QBoxLayout* m_buttonRow;
    QButtonGroup* m_buttons;  // with the results as their numbers
    int m_sideCount = 0;
};
