/*
 * Limits the choice of a database type to those that the installer allows, and reports each change
 * of the choice to the wizard around the page. LoadSettings clears the choice when local types are
 * forbidden, so SelectUsable comes after it.
 */
#include "installer/network/database_type_page.h"

#include "database/catalogue_database.h"
#include "sql/driver_registry.h"

#include <QAbstractButton>
#include <QButtonGroup>

TFormInstOptDBAll::TFormInstOptDBAll(const TArvSession& session, TNqForm* owner)
    : TFormOptDBAll(session, owner)
{
    connect(&Types(), &QButtonGroup::idToggled, this, &TFormInstOptDBAll::TellWizard);
}

void TFormInstOptDBAll::LoadSettings()
{
    TFormOptDBAll::LoadSettings();
    if (!LocalTypesForbidden)
        return;
    for (QAbstractButton* button : Types().buttons())
        if (TypeOf(button).isLocal)
            button->setEnabled(false);
    // An exclusive group doesn't let its checked button be unchecked.
    Types().setExclusive(false);  // else one of them stays chosen
    Types().checkedButton()->setChecked(false);
    Types().setExclusive(true);
}

void TFormInstOptDBAll::SelectUsable()
{
    QAbstractButton* chosen = nullptr;
    // The first usable button is taken, and gives way only to a usable one that is both configured
    // and native.
    for (QAbstractButton* button : Types().buttons())
        if (button->isEnabled() && !button->isHidden() &&
            (!chosen || (TypeOf(button).name == GetConfig().GetDatabaseType() &&
                         TArvDbs::IsNativeDatabaseType(TypeOf(button).name))))
            chosen = button;
    if (chosen)
        chosen->setChecked(true);
}

void TFormInstOptDBAll::TellWizard()
{
    if (!IsReadOnly())
        return;
    // Goes up the chain of owners and stops at the nearest wizard.
    for (TNqForm* owner = Owner(); owner; owner = owner->Owner())
        if (auto* wizard = qobject_cast<TTamselWizardOptForm*>(owner))
            return wizard->SetCanContinue(CanContinue());
}
