#include "plugins/plugin.h"

#include "database/catalogue_database.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/translation.h"
#include "frame/arv_form.h"
#include "interface/style/application.h"
#include "plugins/plugin_callbacks.h"
#include "plugins/plugin_loader.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QHash>
#include <QThread>
#include <dlfcn.h>
#include <link.h>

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
    if (m_library.isLoaded() && !staysInMemory)
        m_library.unload();
}

// Libraries that come with a plug-in, such as other modules of Qt, may enter functions of their own in those
// of the viewer, where they stay.
static void KeepLibrariesOf(void* plugin)
{
    link_map* own = nullptr;
    if (dlinfo(plugin, RTLD_DI_LINKMAP, &own) != 0)
        return;
    for (const link_map* library = own->l_next; library; library = library->l_next)
        if (void* kept = dlopen(library->l_name, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE))
            dlclose(kept);
}

// When a static object of the library throws, the system keeps the library in memory half built, and would
// take it as good the next time. QLibrary would stay locked, so it comes second. The system's own loader does
// stay locked: the next other thread that loads something waits for ever, and only a new start helps.
bool TPlugin::Load()
{
    static QHash<QString, QString> halfBuilt;           // with what was thrown
    void* (*volatile open)(const char*, int) = dlopen;  // which is said to throw nothing
    const QString path = m_library.fileName();
    LetNumbersHavePoints();
    if (!halfBuilt.contains(path))
        try {
            void* library = open(QFile::encodeName(path).constData(), RTLD_NOW);
            const bool isLoaded = m_library.load();
            if (library) {
                KeepLibrariesOf(library);
                dlclose(library);
            }
            return isLoaded;
        } catch (...) {
            const QString advice = TranslateText(
                "!!Das Programm kann jetzt jederzeit stehen bleiben. Bitte entfernen Sie diese Datei, und "
                "starten Sie das Programm neu.");
            halfBuilt[path] = (TextOfCaughtException().value_or(QString()) + "\r\n\r\n" + advice).trimmed();
        }
    throw NqException(halfBuilt[path]);
}

void TPlugin::NotifyClosing()
{
    m_hasEnded = true;
    ArvWideTable lent = {};  // what it may still call, until the process has ended
    lent.size = m_wide.size;
    LendCallbacks(lent);
    lent.NotifyDatabaseChanged = m_wide.NotifyDatabaseChanged;
    const ArvWideTable offered = std::exchange(m_wide, lent);
    m_ansi = {};
    const TForeignCall call;
    Run([&] { CallPlugin(offered.NotifyClosing); });
}

bool TPlugin::IsWithin(int most, int count, const char* function) const
{
    if (count > most)
        Attempt([&] {
            throw std::runtime_error(std::string(function) + " offers more than " + std::to_string(most));
        });
    return count <= most;
}

bool TPlugin::IsInWindowsThread(const QString& function)
{
    const bool isThere = QThread::currentThread() == qApp->thread();
    if (!isThere)
        LogFailure("A plug-in calls " + function + " in a thread of its own. That is left out");
    return isThere;
}

bool TPlugin::CatchesErrors()
{
    const int loop = QThread::currentThread()->loopLevel();
    return loop == 0 || (m_isAnyAnswering && loop == m_loopOfAnswer) ||
           (TNqApplication::IsHandlingEvent() && !IsInLongWork());
}

bool TPlugin::MayChangeWindows(const QString& function)
{
    if (!IsInWindowsThread(function))
        return false;
    if (m_asked)
        m_asked->m_failures.Log("The plug-in \"" + m_asked->name + "\" calls " + function +
                                " before it has answered the viewer. That is left out");
    return !m_asked;
}

bool TPlugin::IsViewerBusy(const QString& function)
{
    if (IsInLongWork())
        LogFailure("A plug-in calls " + function + " during other work. That is left out");
    return IsInLongWork();
}

bool TPlugin::MayCloseDatabase(const QString& function)
{
    if (m_isAnyAwaited)
        LogFailure("A plug-in calls " + function + " before it has answered the viewer. That is left out");
    return !m_isAnyAwaited && !IsViewerBusy(function);
}

QString TPlugin::DescribeCaughtException() const
{
    const std::optional<QString> reason = TextOfCaughtException();
    const QString text = TranslateText("!!Fehler im Plug-in „%s“").replace("%s", name);
    return reason ? (text + "\r\n\r\n" + *reason).trimmed() : QString();
}

void TPlugin::KeepFailure(const NqException& failure) const { m_failures.TellLater(name, failure.Text()); }
