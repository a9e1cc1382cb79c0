// TFormUserAddress: shows a user with one of his addresses, or the address of an order.
#pragma once

#include "frame/arv_form.h"
#include "orders/addresses.h"

class QLineEdit;
class TArvRecord;

class TFormUserAddress : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormUserAddress(TArvForm& owner);

    void SetUserRecord(const TArvRecord* user);  // none empties its edits
    void SetAddressRecord(const TArvRecord* place);
    void Clear() { SetBestAdress({}); }
    void SetBestAdress(const TArvBestAdress& address);
    TArvBestAdress GetBestAdress() const;  // with what was typed
    void SetReadOnly(bool isReadOnly);

private:
    TArvBestAdress m_address;
    std::vector<QLineEdit*> m_edits;  // as in the table of the source file
};
