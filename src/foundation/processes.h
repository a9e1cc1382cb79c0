// Starting other programs. What cannot be started is told by an NqException.
#pragma once

#include <QStringList>

void StartProcess(const QString& program, const QStringList& arguments = {},
                  const QString& workingFolder = {});

// Waits for the program's end and lets messages through meanwhile. The result is its exit code, or -1 when it
// crashed. When Orvane is closed first, the result is -1 too, and the program goes on by itself.
int StartProcessAndWait(const QString& program, const QStringList& arguments = {},
                        const QString& workingFolder = {});
