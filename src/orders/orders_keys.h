// The settings of the order list.
#pragma once

#include "configuration/key_tree.h"

inline constexpr int ordersHelpContext = 5030;

namespace keys {

inline const QString OrderFields = "DATABASE\\Bestellfelder";
inline const TConfigKey<bool> EditsRecipient = {"DATABASE\\Bestellung\\EmpfAdmin"};
inline const TConfigKey<bool> ChoosesRecipient = {"DATABASE\\Bestellung\\EmpfMultiAdress"};

inline const QString AddressesOfNewOrders = "USER\\Bestellung";    // and GetBestAdressConfigKey
inline const QString StoredAddresses = "USER\\BestellAdressen\\";  // and GetBestAdressTypeName
// The one that the user has stored last, perhaps one of the catalogue's
inline const QString ChosenRecipient = "USER\\UserSettings\\Empfaenger";

inline const TConfigKey<int> LastDeletedOrder = {"USER\\UserSettings\\LastDeletedOrder"};
inline const TConfigKey<QString> OwnerOfOrders = {"USER\\UserSettings\\BestellUser"};  // a login
// Logins whose lists aren't the user's own, as he has said
inline const TConfigKey<QStringList> OthersWithOrders = {"USER\\UserSettings\\BestellUserAndere"};
// Several catalogues may share the user's settings: each entry is one's project or folder of lists, and a
// number.
inline const TConfigKey<QStringList> CurrentOrders = {"USER\\UserSettings\\Bestelllisten"};
inline const TConfigKey<QString> CurrentOrder = {"USER\\UserSettings\\Bestellliste"};  // of older programs
// Each entry is the folder of lists, and a number.
inline const TConfigKey<QStringList> OrdersUsedElsewhere = {"USER\\UserSettings\\OrdersUsedElsewhere"};
inline const TConfigKey<QStringList> OrdersInLaterEdition = {"USER\\UserSettings\\OrdersInLaterEdition"};
// The last ones that went out from here, each with the time when it was begun and with SentField
inline const TConfigKey<QStringList> SentOrders = {"USER\\UserSettings\\SentOrders"};
// The same of those whose SentField couldn't be stored yet
inline const TConfigKey<QStringList> UnstoredSendings = {"USER\\UserSettings\\UnstoredSendings"};
// The same of those that were seen on a server, whatever computer has sent them
inline const TConfigKey<QStringList> SeenSentOrders = {"USER\\UserSettings\\SeenSentOrders"};

}  // namespace keys
