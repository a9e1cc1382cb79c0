// TFormInstOptDBAll: the page on which the installer's user chooses the type of a catalogue's database.
#pragma once

#include "dialogs/database_type_page.h"

// In a wizard (SetReadOnly), the nearest TTamselWizardOptForm among its owners hears whether the chosen type
// can be used.
class TFormInstOptDBAll : public TFormOptDBAll
{
    Q_OBJECT

public:
    TFormInstOptDBAll(const TArvSession& session, TNqForm* owner);

    // The database must be on a server. Set this before LoadSettings, which then leaves the choice of a type
    // to the user.
    bool LocalTypesForbidden = false;

    void LoadSettings() override;
    void SelectUsable();  // the configured type, else the first one

private:
    void TellWizard();
};
