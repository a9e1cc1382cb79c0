#include "plugins/plugin.h"

#include "foundation/text/translation.h"

#include <QFileInfo>

TPlugin::TPlugin(const QString& path, TPluginFailures& failures)
    : name(QFileInfo(path).fileName()),
      m_failures(failures),
      m_library(path)
{
    m_wide.size = sizeof(m_wide);
    m_ansi.size = sizeof(m_ansi);
    // Resolves all functions at once: one that is missing would else end the program when it is called.
    m_library.setLoadHints(QLibrary::ResolveAllSymbolsHint);
}

TPlugin::~TPlugin()
{
    if (m_library.isLoaded())
        m_library.unload();
}

bool TPlugin::Load() { return m_library.load(); }

QString TPlugin::DescribeCaughtException() const
{
    const std::optional<QString> reason = TextOfCaughtException();
    const QString text = TranslateText("!!Fehler im Plug-in „%s“").replace("%s", name);
    return reason ? (text + "\r\n\r\n" + *reason).trimmed() : QString();
}

void TPlugin::KeepFailure(const NqException& failure) const { m_failures.TellLater(name, failure.Text()); }
