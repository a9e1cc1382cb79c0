// Finds the settings dialog of a database's engine.
#pragma once

#include "dialogs/configure_form.h"

class TArvDbs;

using TMakeConfigForm = std::function<std::unique_ptr<TConfigureForm>(TArvDbsNat& database, TNqForm* owner)>;

// For engines that only some programs have. Replaces one that the type already has.
void RegisterConfigForm(const QString& databaseType, const TMakeConfigForm& make);
// Filled with the settings; none for an engine without a dialog.
std::unique_ptr<TConfigureForm> CreateConfigForm(TArvDbsNat& database, TNqForm* owner);
void ShowConfigForm(TArvDbsNat& database, TNqForm* owner);

// Shows how far it is, and tells how it went. False when the database can't be opened; an NqException when it
// can't be made.
bool CreateNewDatabase(TArvDbs& database, int dataVersion);
