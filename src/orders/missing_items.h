// Numbers that were typed or scanned and aren't in the order list, each with what to say of it
#pragma once

#include <QMultiMap>
#include <QString>

class TItemReader;

using TMissingItems = QMultiMap<QString, QString>;

// What questions have taken since the last call: nobody may have looked.
void AddLostItems(const TItemReader& reader, TMissingItems& missing);
void TellMissingItems(const TItemReader& reader, TMissingItems missing = {});  // and lost ones
