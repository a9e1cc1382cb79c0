#include "plugins/plugin.h"

#include <QFileInfo>

TPlugin::TPlugin(const QString& path) : name(QFileInfo(path).fileName()), m_library(path)
{
    m_wide.size = sizeof(m_wide);
    m_ansi.size = sizeof(m_ansi);
    // Else a missing function would end the program when it is called.
    m_library.setLoadHints(QLibrary::ResolveAllSymbolsHint);
}

TPlugin::~TPlugin()
{
    if (m_library.isLoaded())
        m_library.unload();
}

bool TPlugin::Load() { return m_library.load(); }
