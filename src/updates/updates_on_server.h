// The rows of an update that is written into a catalogue on a server reach everybody, its files only the
// computer that has installed it. So the server tells which updates it holds. All other computers install
// them for their files alone: their rows may be older by now than what lies there.
#pragma once

class QString;
class TArvConfig;
class TArvDbs;

void NoteUpdateOnServer(TArvDbs& catalogue, const QString& number, bool hasFiles);
bool IsUpdateOnServer(TArvDbs& catalogue, const QString& number);  // never in a local catalogue

void NoteFilesHere(const TArvConfig& catalogue, const QString& number);  // beside the documents
// Tells the user once which updates he should install here, too, and offers them again.
void TellOfMissingFiles(TArvDbs& catalogue);
