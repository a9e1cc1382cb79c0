// One viewer for all links: a start with a link hands it to the viewer that runs already.
#pragma once

#include <QCoreApplication>
#include <QStringList>

// True when a running viewer, a TProcessListener of the message name, took over the program's arguments: this
// start ends. False when there is no link, no viewer or no answer: it goes on and carries out its link
// itself. When the debug option has the debug value, the link also goes to "Param.log" beside the program.
bool HandLinkToRunningViewer(const QString& messageName, const QString& linkOption,
                             const QString& debugOption, const QString& debugValue,
                             const QStringList& arguments = QCoreApplication::arguments());
