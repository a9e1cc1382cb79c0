// Numbers that were typed or scanned and aren't in the order list, each with what to say of it
#pragma once

#include <QMultiMap>
#include <QString>

class TItemReader;

using TMissingItems = QMultiMap<QString, QString>;

// Adds what was typed over questions since the last call, and went nowhere. The user has typed part numbers
// and quantities, or only quantities, for parts that he had picked.
void AddLostItems(const TItemReader& reader, TMissingItems& missing, bool haveNumbers = true);
// Names these, and what AddLostItems finds.
void TellMissingItems(const TItemReader& reader, TMissingItems missing = {}, bool haveNumbers = true);
