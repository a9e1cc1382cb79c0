// Builds the demo catalogue from the files in samples/, whose README tells what it holds.
#pragma once

#include <QString>

struct TDemoOptions
{
    bool forTests = false;        // with the broken corners, and the project files that only tests open
    bool resetsUserData = false;  // notes and orders that the folder has give way to those of the samples
    QString language = {};        // that a new user finds; German when it is empty
    bool isEnciphered = false;    // the tables and the documents; in a folder that has no plain catalogue
};

// Gives the name of the plain project file. An older demo catalogue in the folder is replaced; any other
// folder that is not empty is an NqException, as is all else that fails. Needs a QGuiApplication, and the
// built-in keys.
QString BuildDemoCatalogue(const QString& folder, const TDemoOptions& options = {});
