// TFormUserAddress: shows a user with one of his addresses, or the address of an order.
#pragma once

#include "frame/arv_form.h"
#include "orders/addresses.h"

class QLineEdit;
class TArvRecord;

// The address of an order from a row of USERTAB and one of ADDRESS, each of which may be missing
TArvBestAdress MakeOrderAddress(TAddressKind kind, const TArvRecord* user, const TArvRecord* address);

class TFormUserAddress : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormUserAddress(TArvForm& owner);

    void SetUserRecord(const TArvRecord* user);  // none empties its edits
    void SetAddressRecord(const TArvRecord* address);
    void Clear();
    void SetBestAdress(const TArvBestAdress& address);
    TArvBestAdress GetBestAdress() const;  // with what was typed
    void SetReadOnly(bool isReadOnly);

private:
    TArvBestAdress m_address;
    std::vector<QLineEdit*> m_edits;  // as in the table of the source file
};
