// TFormSelectTables: lets the user choose the tables that are converted.
#pragma once

#include "frame/arv_form.h"

class QListWidget;
class QPushButton;

struct TTableSelectionOptions
{
    QString caption = {};  // the dialog's heading
    int targetVersion = 0;
    bool isChosen = true;             // at first, as far as the user decides
    bool choosesChangedKinds = true;  // see ListTableChoices
};

class TFormSelectTables : public TArvForm
{
    Q_OBJECT

public:
    TFormSelectTables(TArvForm& owner, const TTableSelectionOptions& options);

    QStringList GetSelectedTables() const;
    void SetAllChecked(bool isChecked);  // of those that the user decides about

private:
    void UpdateButtons();

    QListWidget* m_tables;
    QPushButton* m_ok;
};

std::optional<QStringList> SelectTables(TArvForm& owner, const TTableSelectionOptions& options);
