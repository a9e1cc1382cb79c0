/*
 * Shows the users of one type above the addresses of the selected one, as a page of the settings
 * or as a modal dialog. A selection in the upper grid passes the user's id to the lower one. The
 * type and the first user have to be set before the dialog is shown, since showing it reads the
 * rows; the id of an added user is fetched after it has closed.
 */
#include "quotation/addresses/addresses_form.h"

#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "orders/addresses.h"
#include "quotation/addresses/address_grid.h"
#include "quotation/addresses/user_grid.h"

#include <QLabel>

QString EditAddresses(TArvForm& owner, TUserType type, const QString& user)
{
    TFormAddresses form(owner);
    form.SetUserType(type);
    form.SetFirstUser(user);
    form.ShowModal();
    return form.GetAddedUserId();
}

TFormAddresses::TFormAddresses(TArvForm& owner)
    : TTamselOptForm(&owner),
      m_users(new TFormUserGrid(*this)),
      m_addresses(new TFormAddressGrid(*this)),
      m_unusedNotice(
          Named("lblUnused", new QLabel("!!Bestellungen gehen hier an die Empfänger, die der Katalog "
                                        "mitbringt. Andere Lieferanten stehen nicht zur Wahl."))),
      m_buttons(new QWidget)
{
    SetCaption("!!Adressenverwaltung");
    auto* grids = new TSplitter(Qt::Vertical);
    grids->setChildrenCollapsible(false);
    grids->addWidget(m_users);
    grids->addWidget(m_addresses);
    grids->setSizes({Scaled(300), Scaled(200)});

    auto* buttons = new QHBoxLayout(m_buttons);
    buttons->setContentsMargins(0, Scaled(16), 0, 0);
    buttons->addStretch();
    buttons->addWidget(MakeButton("btnClose", "!!Schließen", this, &QWidget::close));
    m_unusedNotice->setWordWrap(true);
    m_unusedNotice->hide();
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(m_unusedNotice);
    layout->addWidget(grids, 1);
    layout->addWidget(m_buttons);
    connect(m_users, &TFormUserGrid::OnSelectionChanged, this, &TFormAddresses::UserSelected);
    resize(Scaled(800), Scaled(520));
}

void TFormAddresses::SetUserType(TUserType type)
{
    m_users->SetUserType(type);
    m_unusedNotice->setVisible(type == TUserType::Supplier && HasRecipientsOfCatalogue(GetConfig()));
}

QString TFormAddresses::GetAddedUserId() const { return m_users->GetAddedUserId(); }

void TFormAddresses::LoadSettings()
{
    // The users are read first, because their selection decides whose addresses the second grid is
    // to show.
    m_users->Refresh();
    UserSelected();
    m_addresses->Refresh();
}

void TFormAddresses::UserSelected() { m_addresses->SetUser(m_users->GetSelectedUserId()); }

void TFormAddresses::showEvent(QShowEvent* event)
{
    m_buttons->setVisible(isWindow());
    // As a page of the settings it gets neither these margins nor the close button, and
    // LoadSettings is not called from here.
    if (isWindow()) {
        const int margin = Scaled(16);
        layout()->setContentsMargins(margin, margin, margin, margin);
        LoadSettings();
        // Comes after LoadSettings, so that the users have been refreshed when one of them is
        // selected.
        if (!m_firstUser.isEmpty())
            m_users->SelectUser(m_firstUser);
    }
    TTamselOptForm::showEvent(event);
    if (isWindow())
        FocusNextControl(*this, true);  // "new", which is what the dialog is mostly opened for
}
