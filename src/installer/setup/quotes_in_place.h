// Quotes in the data folder of an installed catalogue, under the name of its file. Earlier programs have made
// them there while the catalogue was read from a server or a disc. Its next edition needs that place.
#pragma once

#include <QStringList>

class TInstCfgList;

// The settings files (*.ovo) beside the catalogue that lead to them. Empty when there are no such quotes.
QStringList ListSettingsOfQuotesInPlace(const TInstCfgList& parameters);

// Gives them a folder beside their settings, to which these lead from then on. Nobody may have the folder
// open. What fails is an NqException; the quotes are then found where they were.
void MoveQuotesAside(const TInstCfgList& parameters);
