// TFormAddresses: the users of one type, and the addresses of the selected one below them. It is a page of
// the settings, and a dialog when it is shown alone.
#pragma once

#include "frame/data_forms.h"
#include "frame/tab_key.h"
#include "quotation/records/users.h"

class TFormAddressGrid;
class TFormUserGrid;

// In the dialog, which begins with the user of this id. The result is whoever was added last; empty for
// nobody.
QString EditAddresses(TArvForm& owner, TUserType type, const QString& user);

class TFormAddresses : public TTamselOptForm
{
    Q_OBJECT

public:
    explicit TFormAddresses(TArvForm& owner);

    void SetUserType(TUserType type);
    void SetFirstUser(const QString& id) { m_firstUser = id; }
    QString GetAddedUserId() const;
    void LoadSettings() override;

protected:
    bool focusNextPrevChild(bool next) override  // the settings go on to their list of pages
    {
        return isWindow() ? FocusNextControl(*this, next) : TTamselOptForm::focusNextPrevChild(next);
    }
    void showEvent(QShowEvent* event) override;

private:
    void UserSelected();

    TFormUserGrid* m_users;
    TFormAddressGrid* m_addresses;
    QLabel* m_unusedNotice;  // for suppliers who get no orders
    QWidget* m_buttons;
    QString m_firstUser;
};
