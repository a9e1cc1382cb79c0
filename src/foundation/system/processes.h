// Starting other programs. What cannot be started is told by an NqException.
#pragma once

#include <QStringList>
#include <chrono>
#include <functional>
#include <optional>

void StartProcess(const QString& program, const QStringList& arguments = {},
                  const QString& workingFolder = {});

// Waits for the program's end and lets messages through meanwhile. The result is its exit code, or -1 when it
// crashed. When Orvane is closed first, the result is -1 too, and the program goes on by itself.
int StartProcessAndWait(const QString& program, const QStringList& arguments = {},
                        const QString& workingFolder = {});

// Waits so long at most, and the user's input waits too. None when the program still runs then; it goes on.
// If it fails in the next half minute after all, as a slow machine may need, failedLate is called.
std::optional<int> StartProcessAndWaitFor(std::chrono::milliseconds time, const QString& program,
                                          const QStringList& arguments,
                                          const std::function<void()>& failedLate);
