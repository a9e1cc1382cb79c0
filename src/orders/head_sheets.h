// The sheets of the order page on which an order's head is edited: its details, and its addresses.
#pragma once

#include "frame/arv_form.h"
#include "orders/order_list.h"

class QComboBox;
class QLineEdit;
class QMenu;
class QPushButton;
class TNqStringGrid;

// The base of these sheets: it shows the page's order, and tells the page every key that changes a value. The
// text that the user has changed stays as it is while the cursor is in it, whatever other viewers store. A
// part that is scanned there is for the list, and the field gets its former text back.
class THeadSheet : public TArvForm
{
    Q_OBJECT

public:
    THeadSheet(TArvForm& owner, const TOrderList& order) : TArvForm(&owner), m_order(order) {}

    void ForgetTyping() { m_typing = {}; }  // the page goes to another order

    std::function<bool(const QString& number)> IsPart;

signals:
    void Edited(const QString& field, const QString& before, const QString& value);
    void PartScanned(const QString& number);

protected:
    QLineEdit* MakeEdit(const QString& name, const std::function<QString()>& field);
    void ShowField(QLineEdit& edit, const QString& field) const;
    void ChangeField(const QString& field, const QString& value);

    const TOrderList& m_order;

private:
    struct TTyping
    {
        QString field = {};  // none when the cursor isn't in a changed text
        QString text = {};
    };
    TTyping m_typing;
};

class TOrderDetailsSheet : public THeadSheet
{
    Q_OBJECT

public:
    TOrderDetailsSheet(TArvForm& owner, const TOrderList& order);

    void ShowOrder();
    QLineEdit& Subject() const;

signals:
    void Entered();  // Enter was pressed in a field

protected:
    void RefreshTexts() override;

private:
    QList<QLineEdit*> m_edits;  // named as their fields
    QComboBox* m_kind;
};

class TOrderAddressSheet : public THeadSheet
{
    Q_OBJECT

public:
    TOrderAddressSheet(TArvForm& owner, const TOrderList& order);

    void ShowOrder();
    TNqStringGrid& Kinds() const { return *m_kinds; }
    void LeadTo(TAddressKind kind);  // to the first of its fields that the user can fill in

protected:
    void RefreshTexts() override;

private:
    TAddressKind Kind() const;
    QWidget* MakeFields();
    void OfferStored();
    void Store();

    TNqStringGrid* m_kinds;
    QList<QLineEdit*> m_edits;  // as AddressFields has them
    QPushButton* m_take;
    QPushButton* m_store;
    QMenu* m_stored;
    TArvBestAdress m_lastStored;  // that was taken or stored, and may since have been changed
};
