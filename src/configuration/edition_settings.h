// The settings that a catalogue's edition gives its users: addresses for orders, price lists, where the
// updates are. They stand in the user's file, where he may change them.
#pragma once

#include <QStringList>

class IArvConfigNat;

inline const QStringList editionSections = {  // below "USER"
    "DeleteLocal", "Bestellung", "BestellAdressen", "Update\\Download", "ShowItemsOnImage",
    "SNRFilter",   "Preis"};
inline const QString givenKey = "EDITION";  // beside "USER": what the last edition had given

// What the user hasn't changed becomes as in the new edition. The user's file tells what the last one had
// given. An edition that has no such settings leaves all as it is.
void FollowEdition(const IArvConfigNat& project, IArvConfigNat& userFile);

// False for a damaged file, which is named in the log. Each question for one of its settings would open a
// window.
bool CanBeParsed(const QString& file);
// The user's file has just been taken over from that of an earlier edition.
void NoteEarlierSettings(IArvConfigNat& userFile, const QString& fileOfEarlier);
// The user's file had begun without that one, which has come to this computer since.
void NoteLateSettings(IArvConfigNat& userFile, const QString& fileOfEarlier);
// He may have gone on there after a look at this edition. What he has changed there since, and not here,
// becomes the same here.
void FollowEarlierSettings(const IArvConfigNat& project, IArvConfigNat& userFile);
