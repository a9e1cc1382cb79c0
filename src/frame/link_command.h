// Link commands name something to show. They are texts with tabs between their fields; missing fields are
// empty.
//
//     D   document, position                        E   assembly, version, material, version, sheet
//     D2  document, version, position, language     M   material, version
//     K   chapter                                   I   drawing, version
//     K2  chapter, version                          S   node of the structure, version
//     K3  language, chapter, version, position      BP  assembly, version, assembly, version …
#pragma once

#include "database/places.h"

#include <QString>
#include <optional>

inline const QString linkChannelName = "ARVLINK";  // under which viewers listen for them

// A message to that channel is the number of the request, a tab and the command, in UTF-8.
enum class TLinkRequest
{
    Show = 0x4A15,
    Check = 0x4A16,
    ImportPriceFile = 0x4A3A  // that of the viewer's own command line, once more
};

// What another program does. The answer is whether the oldest running viewer can show it; none without one.
std::optional<bool> SendLinkCommand(TLinkRequest request, const QString& command);

QString LinkToPart(const TAssemblyKey& assembly, const TMaterialKey& material = {},
                   const QString& sheet = {});
QString LinkCommandOfOption(const QString& link);  // "4711,1,0815,2" of the command line is an "E"
