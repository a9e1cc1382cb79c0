// What goes wrong inside a plug-in, and who hears of it.
#pragma once

#include <QStringList>
#include <optional>

// What the exception that is being caught says. Plug-ins may throw anything, and it may lie in a library that
// is going to be unloaded, so only the text is kept. None for one that ends what was going on in silence.
std::optional<QString> TextOfCaughtException();

// TPluginFailures: tells the user, and doesn't repeat itself. A plug-in that fails while a window paints or
// reads its rows would fail again with each of them.
class TPluginFailures
{
public:
    void Tell(const QString& text);
    // When the program is at rest. Of each plug-in the first failure; the others are only logged.
    void TellLater(const QString& plugin, const QString& text);

private:
    QStringList m_told;  // texts, and names of plug-ins
};
