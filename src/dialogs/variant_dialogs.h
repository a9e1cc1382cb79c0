// TFormDlgSelectKonfig: lets the user pick, make and delete the variants of the configuration.
// TFormSelectKonfig: a panel with the variants that hold their own copy of one key.
#pragma once

#include "frame/arv_form.h"

class QPushButton;
class TNqStringGrid;

class TFormDlgSelectKonfig : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormDlgSelectKonfig(TArvForm* owner);

    static QString SelectConfigurationName(TArvForm& owner);  // empty when the user cancels
    QString GetSelectedName() const;

private:
    void RefreshList(int selected);  // or the nearest row
    void UpdateButtons();
    void ButtonNewClick();
    void ButtonDeleteClick();

    TNqStringGrid* m_list;
    QPushButton* m_delete;
    QPushButton* m_ok;
};

class TFormSelectKonfig : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormSelectKonfig(TArvForm* owner);

    QString NqKKey;  // the owner sets it before anything else

    void RefreshList();
    QString GetSelectedName() const;  // empty for the standard configuration
    void SelectName(const QString& name);

private:
    void CheckKey() const;
    void UpdateButtons();
    void ButtonNewClick();
    void ButtonDeleteClick();

    QStringList m_pendingNames;  // added here, and without a copy of the key so far
    TNqStringGrid* m_list;
    QPushButton* m_delete;
};
