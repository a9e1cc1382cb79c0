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

    // For a database on a server. It counts from the next LoadSettings on, which then chooses no type.
    bool LocalTypesForbidden = false;

    void LoadSettings() override;
    void SelectFirstUsable();

private:
    void TellWizard();
};
