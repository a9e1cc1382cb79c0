// What goes wrong inside a plug-in, and who hears of it.
#pragma once

#include <QStringList>
#include <optional>

// The text of the exception that is being caught. Plug-ins may throw anything, also objects of a library that
// is going to be unloaded, so only the text is kept. None for an exception that silently ends the current
// action.
std::optional<QString> TextOfCaughtException();
// The exception that is being caught, as a plug-in can show it: with its text in the user's language
[[noreturn]] void ThrowToPlugin();

// TPluginFailures: tells the user about failures of plug-ins, each once. A plug-in that fails while a window
// paints or reads its rows would fail again with each of them.
class TPluginFailures
{
public:
    void Tell(const QString& text);
    void Log(const QString& text);
    // Waits until the program is at rest. Tells the first failure of each plug-in; the others are only
    // logged.
    void TellLater(const QString& plugin, const QString& text);

private:
    QStringList m_told;  // texts, and names of plug-ins
};
