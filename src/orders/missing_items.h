// Numbers that were typed or scanned and aren't in the order list, each with what to say of it
#pragma once

#include <QMultiMap>
#include <QString>

class TItemReader;

using TMissingItems = QMultiMap<QString, QString>;

// What questions have taken since the last call: nobody may have looked. For parts that were picked, only
// quantities are typed.
void AddLostItems(const TItemReader& reader, TMissingItems& missing, bool haveNumbers = true);
void TellMissingItems(const TItemReader& reader, TMissingItems missing = {},
                      bool haveNumbers = true);  // and lost ones
