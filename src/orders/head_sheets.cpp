/*
 * Builds the two sheets on which the head of an order is edited: its details and its addresses.
 * The sheets only read the order. A change leaves as the signal Edited, with the field, its former
 * value and its new one, and ShowOrder fills the fields again from the order. MakeEdit and
 * ShowField serve both sheets and share m_typing, which names the field being typed in, so that
 * showing the order doesn't disturb it. The address sheet has one set of fields for all kinds of
 * address, and the selected row decides which head fields they stand for.
 */
#include "orders/head_sheets.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "foundation/text/translation.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "orders/orders_keys.h"
#include "orders/scanned_text.h"

#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>

namespace {

// The layout belongs to the area that it is made for. The maximum width keeps the fields from
// stretching across a wide window.
QFormLayout* MakeRows(QWidget& area)
{
    auto* rows = new QFormLayout(&area);
    rows->setContentsMargins(Scaled(16), Scaled(16), Scaled(16), Scaled(16));
    rows->setVerticalSpacing(Scaled(4));
    area.setMaximumWidth(Scaled(720));
    return rows;
}

// The scroller takes over the area but has no parent itself, so the caller has to put it into a
// layout. The viewport gets the same ground, as it shows beside an area that has reached its
// maximum width.
QScrollArea* Scrolling(QWidget* area)
{
    auto* scroller = new QScrollArea;
    UseBareLook(*scroller);
    scroller->setWidget(area);
    SetGround(*scroller->viewport(), QPalette::Base);
    SetGround(*area, QPalette::Base);
    return scroller;
}

}  // namespace

// Takes a function instead of a name, because a field of the address sheet stands for another head
// field as soon as another kind is selected. It is asked anew at each event.
QLineEdit* THeadSheet::MakeEdit(const QString& name, const std::function<QString()>& field)
{
    auto* edit = new QLineEdit;
    edit->setObjectName(name);
    TellWhenFull(*edit);
    // textEdited comes from the user's typing only. The setText in ShowField doesn't send it, so
    // showing an order never counts as an edit.
    connect(edit, &QLineEdit::textEdited, this, [this, edit, field] {
        QString text = GetLineText(*edit);
        if (text.trimmed().isEmpty())  // a list of that name would look nameless
            text.clear();
        const QString name = field();
        // While typing goes on in one field, the former value is the text last sent from here, not
        // what the order holds.
        const QString before = m_typing.field == name ? m_typing.text : m_order.head.Get(name);
        // Set before the signal, since whoever receives it may show the order again, and ShowField
        // passes over the field named here. An edit without the focus isn't being typed in and
        // leaves none.
        m_typing = edit->window()->focusWidget() == edit ? TTyping{name, text} : TTyping();
        emit Edited(name, before, text);
    });
    // Typing has to be forgotten first, or ShowField would skip this very field and leave it
    // different from the order.
    connect(edit, &QLineEdit::editingFinished, this, [this, edit, field] {
        ForgetTyping();
        ShowField(*edit, field());
    });
    (new TScannedText(*edit))->OnScanned = [this, edit, field](const QString& text, const QString& former) {
        // Text that is no part is refused here and nothing changes. For a part, the field first
        // gets back what it held before the scan, so the code doesn't stay in the head, and then
        // the part is reported.
        if (!IsPart(text))
            return false;
        ForgetTyping();
        ChangeField(field(), former);
        ShowField(*edit, field());
        emit PartScanned(text);
        return true;
    };
    return edit;
}

// For changes that aren't typed, such as a choice from a list or a stored address. The former
// value comes straight from the order.
void THeadSheet::ChangeField(const QString& field, const QString& value)
{
    emit Edited(field, m_order.head.Get(field), value);
}

void THeadSheet::ShowField(QLineEdit& edit, const QString& field) const
{
    // The same text again would move the cursor of somebody who is typing.
    if (const QString value = m_order.head.Get(field);
        field != m_typing.field && edit.text().trimmed() != value.trimmed()) {
        edit.setText(value);
        edit.setCursorPosition(0);  // of one that is longer than its field
    }
    // The limit is checked at each call, because the same edit can stand for fields of different
    // lengths.
    const auto description = GetConfig().GetDataBaseDescription();
    if (const auto* described = description->FindField(BEST_H, field);
        described && edit.maxLength() != described->Length())
        edit.setMaxLength(described->Length());
}

TOrderDetailsSheet::TOrderDetailsSheet(TArvForm& owner, const TOrderList& order)
    : THeadSheet(owner, order),
      m_kind(new QComboBox)
{
    auto* area = new QWidget;
    QFormLayout* rows = MakeRows(*area);
    // The field's name is also the name of the edit. ShowOrder and Subject find the field by it.
    const auto addRow = [&](const QString& caption, const QString& field) {
        m_edits += MakeEdit(field, [field] { return field; });
        connect(m_edits.last(), &QLineEdit::returnPressed, this, &TOrderDetailsSheet::Entered);
        rows->addRow(caption, m_edits.last());
    };
    addRow("!!Datum", BEST_H::B_DATUM);
    new TValueClicks(*m_edits.last());
    // The date edit is captured now, because m_edits.last() is another one after the next row.
    connect(m_edits.last(), &QLineEdit::editingFinished, this, [this, date = m_edits.last()] {
        if (date->isModified() && m_order.HasPastDate())
            ShowStatusText(TranslateText("!!Ein vergangenes Datum wird durch das heutige ersetzt, wenn die "
                                         "Bestellliste hinausgeht."));
        // Otherwise leaving the field later, without a new change, would show the hint again.
        date->setModified(false);
    });
    addRow("!!Betreff", BEST_H::B_BETREFF);
    rows->addRow("!!Art", m_kind);
    addRow("!!Versandart", BEST_H::B_VERSAND);
    addRow("!!Bemerkung", BEST_H::B_BEMERK);

    m_kind->setObjectName(BEST_H::B_ART);
    // The texts stay empty until RefreshTexts sets them in the current language. The data is what
    // goes into the order, and it isn't translated.
    m_kind->addItem(QString(), QString("Bestellung"));
    m_kind->addItem(QString(), orderKindInquiry);
    // activated comes only when the user chooses. ShowOrder can set the index without sending an
    // edit.
    connect(m_kind, &QComboBox::activated, this,
            [this] { ChangeField(BEST_H::B_ART, m_kind->currentData().toString()); });
    MakeTightLayout<QVBoxLayout>(this)->addWidget(Scrolling(area));
}

void TOrderDetailsSheet::RefreshTexts()
{
    m_kind->setItemText(0, TranslateText("!!Bestellung"));
    m_kind->setItemText(1, TranslateText("!!Anfrage"));
}

void TOrderDetailsSheet::ShowOrder()
{
    for (QLineEdit* edit : m_edits)
        ShowField(*edit, edit->objectName());
    // Relies on the order of the items: false selects 0, the order, and true selects 1, the
    // inquiry.
    m_kind->setCurrentIndex(m_order.IsInquiry());
}

QLineEdit& TOrderDetailsSheet::Subject() const { return *findChild<QLineEdit*>(BEST_H::B_BETREFF); }

TOrderAddressSheet::TOrderAddressSheet(TArvForm& owner, const TOrderList& order)
    : THeadSheet(owner, order),
      m_kinds(new TNqStringGrid),
      m_take(new QPushButton("!!Übernehmen aus…")),
      m_store(new QPushButton("!!Speichern")),
      m_stored(new QMenu(this))
{
    m_kinds->setObjectName("AddressKinds");
    m_kinds->UseTreeLook();
    m_kinds->SetMultiSelect(false);
    m_kinds->setFrameShape(QFrame::NoFrame);
    m_kinds->setFixedWidth(Scaled(Measure::TreeWidth));
    // The row number is the value of TAddressKind, so the rows have to keep the order of that
    // enumeration. With two rows only recipient and sender are offered.
    m_kinds->OnTextNeeded = [](TNqGridItem& row, int) {
        return TranslateText(GetBestAdressCaption(TAddressKind(row.Index())));
    };
    // Older catalogues have no room for the other two.
    m_kinds->SetRowCount(GetConfig().GetDataVersion() >= firstWith::InvoiceAddresses ? 4 : 2);
    // Done before the connections below, so ShowOrder isn't called while the fields don't exist
    // yet.
    m_kinds->SelectRow(0);
    connect(m_kinds, &TNqStringGrid::SelectionChanged, this, &TOrderAddressSheet::ShowOrder);
    connect(m_kinds->selectionModel(), &QItemSelectionModel::currentRowChanged, this,
            &TOrderAddressSheet::ShowOrder);  // at once: the next key belongs to the other address

    m_take->setObjectName("btnTakeAddress");
    m_take->setToolTip("!!Eine der gespeicherten Adressen einsetzen");
    m_take->setMenu(m_stored);
    // The menu is filled each time it opens, as its addresses depend on the selected kind and on
    // what has been stored since.
    connect(m_stored, &QMenu::aboutToShow, this, &TOrderAddressSheet::OfferStored);
    m_store->setObjectName("btnStoreAddress");
    m_store->setToolTip("!!Neue Bestelllisten mit dieser Adresse beginnen");
    connect(m_store, &QPushButton::clicked, this, &TOrderAddressSheet::Store);

    auto* layout = MakeTightLayout<QHBoxLayout>(this);
    layout->addWidget(m_kinds);
    layout->addWidget(MakeHairline(Qt::Vertical));
    QScrollArea* fields = Scrolling(MakeFields());
    // Kept out of ShowOrder, which also runs after storing or taking an address and would then
    // scroll the fields away from the user.
    connect(m_kinds->selectionModel(), &QItemSelectionModel::currentRowChanged, fields,
            [fields] { fields->verticalScrollBar()->setValue(0); });  // another address begins at the top
    layout->addWidget(fields, 1);
}

// The shares add up to 13 fields, as many as AddressFields has, and they are used in its order.
// The row for postcode, town and country takes the indexes 5, 6 and 7 and divides its width 2:5:4.
// A row that is added or moved here has to match that array.
QWidget* TOrderAddressSheet::MakeFields()
{
    auto* area = new QWidget;
    QFormLayout* rows = MakeRows(*area);
    // The caption of each row, and the shares of its width that its fields get
    const QList<std::pair<QString, QList<int>>> captions = {{"!!Kundennummer", {1}},
                                                            {"!!Firma", {1}},
                                                            {"!!Name", {1}},
                                                            {"!!Kontakt / Abteilung", {1}},
                                                            {"!!Straße", {1}},
                                                            {"!!PLZ / Ort / Land", {2, 5, 4}},
                                                            {"!!Telefon / Fax", {1, 1}},
                                                            {"!!E-Mail", {1}},
                                                            {"!!URL", {1}},
                                                            {"!!Adress-ID", {1}}};
    for (const auto& [caption, shares] : captions) {
        auto* row = new QHBoxLayout;
        row->setSpacing(Scaled(4));
        for (const int share : shares) {
            // Taken before the edit is added, so the first one gets 0. The lambda keeps the index
            // and asks for the kind only when it runs.
            const auto index = size_t(m_edits.size());
            m_edits +=
                MakeEdit(AddressFields()[index].name, [this, index] { return HeadFieldOf(Kind(), index); });
            row->addWidget(m_edits.last(), share);
        }
        rows->addRow(caption, row);
    }
    auto* buttons = new QVBoxLayout;
    buttons->setContentsMargins(0, Scaled(16), Scaled(16), 0);
    buttons->setSpacing(Scaled(4));
    buttons->addWidget(m_take);
    buttons->addWidget(m_store);
    buttons->addStretch();
    auto* sheet = new QWidget;
    auto* layout = MakeTightLayout<QHBoxLayout>(sheet, styleSpacing);
    layout->addWidget(area, 1);
    layout->addLayout(buttons);
    // Takes the width that is left once the rows have reached their maximum, so the buttons stay
    // beside them.
    layout->addStretch();
    return sheet;
}

// Selects the kind and puts the focus where work goes on: the first empty field that can be
// edited, else the button for stored addresses, else the list. The selection comes first, as the
// texts and the read-only state of the fields follow from it.
void TOrderAddressSheet::LeadTo(TAddressKind kind)
{
    m_kinds->SelectRow(int(kind));
    const auto empty = std::ranges::find_if(
        m_edits, [](const QLineEdit* edit) { return !edit->isReadOnly() && edit->text().isEmpty(); });
    QWidget* other = m_take->isEnabled() ? static_cast<QWidget*>(m_take) : m_kinds;
    (empty == m_edits.end() ? other : *empty)->setFocus();
}

// Without a selected row the result is the recipient, not an invalid kind.
TAddressKind TOrderAddressSheet::Kind() const { return TAddressKind(std::max(m_kinds->GetSelectedRow(), 0)); }

void TOrderAddressSheet::RefreshTexts() { m_kinds->Refresh(); }

void TOrderAddressSheet::ShowOrder()
{
    const TArvConfig& config = GetConfig();
    const bool isUsersOwn = Kind() != TAddressKind::Recipient || config.Read(keys::EditsRecipient);
    const bool isChosen = config.Read(keys::ChoosesRecipient);
    // Where users may not edit the recipient, they can still type one as long as new orders have
    // none.
    const bool isEditable = isUsersOwn || ReadAddressOfNewOrders(config, Kind()).IsEmpty();
    const TBestAdressRecords stored = ReadStoredAddresses(config, Kind());
    for (int i = 0; i < m_edits.size(); ++i) {
        ShowField(*m_edits[i], HeadFieldOf(Kind(), size_t(i)));
        m_edits[i]->setReadOnly(!isEditable);
        m_edits[i]->setFrame(isEditable);
    }
    // Locked fields can still be filled from the stored addresses if the user may choose among
    // them.
    m_take->setEnabled(stored.Count() > 0 && (isEditable || isChosen));
    // Where the catalogue offers recipients, any other one would pass for the catalogue's, and be locked.
    m_store->setVisible(isUsersOwn ||
                        (isChosen ? stored.FindSame(m_order.Address(Kind())) != nullptr : isEditable));
}

void TOrderAddressSheet::OfferStored()
{
    m_stored->clear();
    for (const TArvBestAdress& address : ReadStoredAddresses(GetConfig(), Kind())) {
        // A single & would mark a shortcut key in the menu. The address is captured as a copy,
        // because the list is gone when the action runs.
        m_stored->addAction(DescribeAddress(address).replace(u'&', "&&"), this, [this, address] {
            for (size_t i = 0; i < AddressFields().size(); ++i)
                ChangeField(HeadFieldOf(Kind(), i), address.*AddressFields()[i].value);
            // Remembered so that Store can offer to replace this address after the user has
            // corrected it.
            m_lastStored = address;
            if (Kind() == TAddressKind::Recipient && HasRecipientsOfCatalogue(GetConfig()) &&
                address != ReadAddressOfNewOrders(GetConfig(), Kind()))
                ShowStatusText(TranslateText("!!Neue Bestelllisten gehen erst nach \"Speichern\" auch an "
                                             "diesen Empfänger."));
            ShowOrder();
        });
    }
}

// An address that was stored with a mistake would otherwise be offered for ever, beside the corrected one.
void TOrderAddressSheet::Store()
{
    const TArvBestAdress address = m_order.Address(Kind());
    const TBestAdressRecords stored = ReadStoredAddresses(GetConfig(), Kind());
    TArvBestAdress replaced;
    // Asks only when a stored address was taken or saved before, is still listed, and the new one
    // matches none by names and town. After a corrected town it asks; after a corrected phone
    // number FindSame finds the entry and no question is needed.
    if (!address.IsEmpty() && stored.IndexOf(m_lastStored) >= 0 && !stored.FindSame(address)) {
        const QString question = TranslateText("!!Soll die neue Adresse diese gespeicherte ersetzen?");
        const int answer = TMessageForm(question + u'\n' + DescribeAddress(m_lastStored),
                                        TPromptKind::Confirmation, PromptYes | PromptNo | PromptCancel,
                                        PromptNo, {{PromptYes, "!!Ersetzen"}, {PromptNo, "!!Beide behalten"}})
                               .ShowModal();
        // "No" leaves replaced empty, so both addresses stay. Cancelling returns before anything
        // is stored.
        if (answer == ModalYes)
            replaced = m_lastStored;
        else if (answer != ModalNo)
            return;
    }
    StoreAddress(GetConfig(), address, replaced);
    // A further correction now refers to this address. An empty one isn't listed, so it leads to
    // no question next time.
    m_lastStored = address;
    ShowStatusText(TranslateText(
        address.IsEmpty() ? QString("!!Neue Bestelllisten beginnen ohne diese Adresse.")
                          : "!!Die Adresse wurde gespeichert. Neue Bestelllisten beginnen mit ihr."));
    // The stored list has changed, and with it perhaps whether the buttons can be used.
    ShowOrder();
}
