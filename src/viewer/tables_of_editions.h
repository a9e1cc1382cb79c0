// Where the lists and notes of the user's other editions of a catalogue are.
#pragma once

#include "database/catalogue_database.h"

#include <QTemporaryDir>
#include <functional>
#include <memory>
#include <optional>

QString TimeOfEdition(const TArvConfig& config);
QStringList ListTablesIn(const QString& userDataFolder);  // wherever the user has written them

// None when they can't be read
std::optional<bool> AskTables(TArvConfig& config, const QString& folder,
                              const std::function<bool(TArvDbs& tables)>& ask);
std::optional<bool> BelongToCatalogue(TArvConfig& config, const QString& folder);

struct TOtherTables
{
    QString folder = {};  // of the edition before; empty when there is none
    bool canBeRead = true;
    QStringList fromDiscs = {};    // used since the last installation
    QStringList fromEarlier = {};  // of editions that were installed before that one
    QString projectOnServer = {};  // in place of the folder, until that is a copy of the server's
    std::shared_ptr<QTemporaryDir> copyOfServer = {};
};

TOtherTables FindTablesOfOtherEditions(TArvConfig& config, bool alsoOnServers = true);

// The next edition may have the same name and settings, and another folder. Who writes beside the catalogue
// has his lists in that of the last one, which he has opened last.
QStringList ListTablesBeside(const TArvConfig& config);
TOtherTables FindTablesBeside(TArvConfig& config);
// What the user has written for earlier editions while he couldn't write in their places
QStringList ListTablesThatWait(TArvConfig& config);
// All these and the other installed editions', the last one first
QStringList ListTablesOfEarlierEditions(TArvConfig& config, bool alsoBeside = true);
bool HaveMovedToServer(const QString& tablesFolder);  // with their installation

// The folder of the tables that the user has written last; empty for a catalogue that nobody has installed.
QString FindEarlierTables(TArvConfig& config);
