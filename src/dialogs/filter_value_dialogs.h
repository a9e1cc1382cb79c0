// TFormEdFilter: edits the list of a display filter's values. TfEditFilterDate: asks for a date that was
// typed wrongly.
#pragma once

#include "database/filter_type.h"
#include "frame/arv_form.h"
#include "interface/forms/dialog_form.h"

class QLineEdit;
class TNqDateEdit;
class TNqStringGrid;

// Blanks and words may stand around the number: FilterValueToStored takes only its digits. Several numbers
// are refused, with a hint.
void AcceptOneNumber(QLineEdit& edit);
void TellOneNumber(QLineEdit& edit);  // that the edit takes nothing else

class TFormEdFilter : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormEdFilter(TArvForm* owner);

    QString FileFilter = "!!Alle Dateien(*.*)|*.*";
    QString Folder;  // where files with values are looked for; afterwards, where one was found

    // The values are in their stored form; the current one is as the user saw it.
    void SetValues(const QString& currentText, const QStringList& values, TFilterKind kind);
    const QStringList& GetValues() const { return m_values; }
    QString GetDisplayText() const;

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void AddValue();
    void ChangeValue();
    void DeleteValue();
    void DeleteAll();
    void LoadFile();
    void TakeTyped();
    void FocusEditor();

    QString EnteredValue() const;
    void Enter(const QString& value);     // none: an empty text, or today
    void ShowValues(qsizetype selected);  // -1 is none

    TFilterKind m_kind = TFilterKind::Text;
    QStringList m_values;
    QString m_shown;  // what the editor was filled with
    TNqStringGrid* m_list;
    QLineEdit* m_text;
    TNqDateEdit* m_date;
    QList<QPushButton*> m_buttonsForEntries;
};

class TfEditFilterDate : public TDialogForm
{
    Q_OBJECT

public:
    TfEditFilterDate();

    QString DateText() const;  // dd.mm.yyyy

private:
    TNqDateEdit* m_date;
};
