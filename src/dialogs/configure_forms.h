// Finds the settings dialog of a database's engine.
#pragma once

#include "dialogs/configure_form.h"

using TMakeConfigForm = std::function<std::unique_ptr<TConfigureForm>(TArvDbsNat& database, TNqForm* owner)>;

// For engines that only some programs have. Replaces one that the type already has.
void RegisterConfigForm(const QString& databaseType, const TMakeConfigForm& make);
// Filled with the settings; none for an engine without a dialog.
std::unique_ptr<TConfigureForm> CreateConfigForm(TArvDbsNat& database, TNqForm* owner);
void ShowConfigForm(TArvDbsNat& database, TNqForm* owner);

void ReportNewDatabase(const QStringList& warnings);  // it was made, perhaps with these
