// TNqFilterPanel: one display filter in the filter dialog: its switch, its name and the editor of its values.
// The editor is its focus proxy, unless it takes a value by being left.
#pragma once

#include "frame/arv_form.h"

class QBoxLayout;
class QComboBox;
class QLineEdit;
class QToolButton;
class TNqEnumSelect;
struct TArvFilterTyp;

class TNqFilterPanel : public QWidget
{
    Q_OBJECT

public:
    // The panel changes the filter with that index, which must outlive the panel.
    TNqFilterPanel(TArvForm& form, TArvFilter& filters, int filterIndex, const QString& filterName);

    // Before the dialog closes: who has entered a value, and then left the switch alone, wants it to filter.
    void UseNewValue();

signals:
    void OnValueChange();  // the views should follow now, and not only when the dialog closes

protected:
    bool eventFilter(QObject* editor, QEvent* event) override;

private:
    TArvFilterTyp& Filter() const;
    void ToggleFilter();
    void SwitchOn();  // unless it has no value
    void ShowState();

    void AddFilterEditor(QBoxLayout& row);
    void AddButtonEdit(QBoxLayout& row);
    void AddFixedList(QBoxLayout& row);
    void AddEditableList(QBoxLayout& row);
    void AddEnumSelector(QBoxLayout& row);

    void EditValues(QLineEdit& edit);
    void FillEditableList();
    bool TakeTypedValue();  // false when the user gives up a wrong date
    void TakeToken();
    void SetValue(const QString& stored);  // the only one; none when it is empty

    TArvForm& m_form;
    TArvFilter& m_filters;
    const int m_filterIndex;
    bool m_hasNewValue = false;  // since the switch was used
    QToolButton* m_switch;
    QLabel* m_name;
    QLabel* m_state;
    QComboBox* m_editableList = nullptr;
    QString m_takenText;  // of that list: leaving it unchanged changes nothing
    TNqEnumSelect* m_tokens = nullptr;
};
