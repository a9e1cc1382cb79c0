/*
 * Finds the plug-in libraries in a folder, loads and initialises them, and takes them down again.
 * StartApi leads through LoadPlugins, which sets the mode, to LoadPluginFiles, which calls
 * LoadPlugin for each file; one that throws is reported, and the loop goes on. While m_mode is 0,
 * LoadPlugin, UnloadPlugin and GetPluginProc do nothing. A plug-in's number is its place in
 * m_plugins, so what was remembered by number is dropped when plug-ins are unloaded.
 */
#include "plugins/plugin_loader.h"

#include "foundation/files/cut_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/related_info_registry.h"
#include "plugins/api_bridge.h"
#include "plugins/plugin_callbacks.h"

static TPluginLoader* currentManager = nullptr;

template <typename TFunction>
static TFunction* As(QFunctionPointer function)
{
    return reinterpret_cast<TFunction*>(function);
}

// Does the work and returns the text of its failure; nothing when it has succeeded
static std::optional<QString> FailureOf(const std::function<void()>& work)
{
    try {
        work();
        return {};
    } catch (...) {
        // An exception without a text becomes an empty string, so that the caller can still tell
        // it from success, which is nullopt.
        return TextOfCaughtException().value_or(QString());
    }
}

TPluginLoader* CurrentPluginManager() { return currentManager; }

TArvForm* PluginManagerOwnerForm() { return currentManager ? currentManager->MainWindow() : nullptr; }

TPluginLoader::TPluginLoader(const QString& folder) : m_folder(folder)
{
    // The throw leaves currentManager on the first loader: no destructor runs for an object whose
    // constructor has thrown, so nothing resets the pointer.
    if (currentManager)
        throw std::logic_error("Es darf nur einen Pluginmanager geben");
    currentManager = this;
}

TPluginLoader::~TPluginLoader()
{
    // Comes before the pointer is cleared, so that CurrentPluginManager still answers while the
    // plug-ins end.
    UnloadAll();
    currentManager = nullptr;
}

void TPluginLoader::SetExtension(const QString& extension)
{
    if (extension == m_extension)
        return;
    if (extension.isEmpty() || extension.size() > 3)
        throw std::invalid_argument("Extension must be between 1 and 3 characters");
    m_extension = extension;
}

void TPluginLoader::StartApi(TArvForm& mainWindow)
{
    m_mainWindow = &mainWindow;
    StartApiLibrary(mainWindow);
    LoadPlugins(mainWindow);
    if (PluginCount() == 0)
        return;
    CheckPluginVersions(GetFileVersion({}));
}

void TPluginLoader::ShutdownApi()
{
    // The plug-ins go first, because they may call the API library for as long as they are loaded.
    UnloadAll();
    EndApiLibrary();
    m_mainWindow = nullptr;
}

bool TPluginLoader::LoadPlugins(TArvForm& mainWindow, int mode)
{
    // A second call is refused until UnloadAll has set the mode back to 0.
    if (m_mode != 0) {
        m_lastError = TPluginError::AlreadyActive;
        return false;
    }
    m_mainWindow = &mainWindow;
    // A mode outside 0 to 2 becomes 1, so 5 and -1 both give 1. A 0 is kept, and LoadPlugin then
    // returns at once for each file.
    m_mode = mode >= 0 && mode <= 2 ? mode : 1;
    m_lastError = TPluginError::None;
    LoadPluginFiles();
    return true;
}

void TPluginLoader::LoadPluginFiles()
{
    if (OnBeforeLoading)
        OnBeforeLoading();
    for (const QString& name : ListFolder(m_folder, "ArvPlug*." + m_extension)) {
        if (OnBeforeLoad && !OnBeforeLoad(name))
            continue;
        const std::optional<QString> failure = FailureOf([&] {
            LoadPlugin(name);
            if (OnAfterLoad)
                OnAfterLoad(name);
        });
        if (failure)  // the others load
            TellLoadFailure(name, *failure);
    }
    if (OnAfterLoading)
        OnAfterLoading();
}

void TPluginLoader::TellLoadFailure(const QString& fileName, const QString& failure)
{
    // Without a failure text the message would end in two empty lines; trimmed() takes them off.
    m_failures.Tell(("Error loading Plug-in \"" + fileName + "\"\r\n\r\n" + failure).trimmed());
}

bool TPluginLoader::HasExtension(const QString& fileName) const
{
    // The extension may stand anywhere in the name, in either case: with "so", "ArvPlugX.SO.1"
    // passes, because it contains ".so" once it is in lower case.
    return WideLowerCase(fileName).contains(u'.' + WideLowerCase(m_extension));
}

TPlugin* TPluginLoader::FindPlugin(const QString& fileName) const
{
    const auto found = std::ranges::find_if(
        m_plugins, [&](const auto& plugin) { return WideCompareText(plugin->name, fileName) == 0; });
    return found == m_plugins.end() ? nullptr : found->get();
}

TPluginFile TPluginLoader::CheckPluginFile(const QString& fileName) const
{
    if (m_mode == 0 || !HasExtension(fileName))
        return TPluginFile::Missing;
    if (FindPlugin(fileName))
        return TPluginFile::Loaded;
    return SafeFileExists(m_folder + '/' + fileName) ? TPluginFile::Found : TPluginFile::Missing;
}

TPlugin* TPluginLoader::LoadPlugin(const QString& fileName, bool canBeUnloaded)
{
    if (m_mode == 0)
        return nullptr;
    // Set before the check, because a file with a wrong extension comes back as Missing, and this
    // error is then the only sign of the reason. A file that is loaded already gives the existing
    // plug-in.
    m_lastError = HasExtension(fileName) ? TPluginError::None : TPluginError::WrongExtension;
    if (const TPluginFile file = CheckPluginFile(fileName); file != TPluginFile::Found)
        return file == TPluginFile::Loaded ? FindPlugin(fileName) : nullptr;

    // On Linux, touching a mapped page beyond the end of a truncated file raises SIGBUS, which no
    // catch block can hold, so this is tested before Load.
    if (IsCutOff(m_folder + '/' + fileName)) {
        LogFailure("The plug-in \"" + fileName + "\" is left out: its file is incomplete");
        m_lastError = TPluginError::LoadFailed;
        return nullptr;
    }
    auto loaded = std::make_unique<TPlugin>(m_folder + '/' + fileName, m_failures);
    if (!loaded->Load()) {
        LogFailure(loaded->ErrorText());
        m_lastError = TPluginError::LoadFailed;
        return nullptr;
    }
    // Asks the plug-in itself, because GetPluginProc answers null while m_plugins is empty, as it
    // is for the first plug-in.
    if (!loaded->Resolve("Init") && !loaded->Resolve("InitW")) {
        LogFailure("The plug-in \"" + fileName + "\" is left out: it exports neither InitW nor Init");
        return nullptr;
    }

    // It must be in the list before Initialise runs: GetPluginProc needs a list that is not empty,
    // and AddMenuItem takes the last place as the item's number.
    TPlugin& plugin = *m_plugins.emplace_back(std::move(loaded));
    plugin.canBeUnloaded = canBeUnloaded;
    // While this holds a list, AddMenuItem collects into it, so the items of a plug-in that fails
    // to initialise are not announced.
    m_newMenuItems.emplace();
    const std::optional<QString> failure = FailureOf([&] { Initialise(plugin); });
    const QList<TPluginMenuItem> menuItems = *std::exchange(m_newMenuItems, std::nullopt);
    if (failure) {  // half a table of functions is of no use
        m_plugins.pop_back();
        TellLoadFailure(fileName, *failure);
        return nullptr;
    }
    for (const TPluginMenuItem& item : menuItems)
        if (OnNewMenuItem)
            OnNewMenuItem(item);
    // The list owns the plug-in. The pointer survives the loading of others, as the vector moves
    // only the unique_ptr, but not the unloading of this one.
    return &plugin;
}

void TPluginLoader::Initialise(TPlugin& plugin)
{
    QWidget* const window = m_mainWindow;
    const auto setUtf8Mode = As<void(int)>(GetPluginProc(plugin, "SetUTF8Mode"));
    // Set before Init, because a plug-in may call AddMenuItem from inside it, and the texts are
    // decoded by this flag.
    m_utf8Mode = setUtf8Mode != nullptr;
    if (setUtf8Mode)
        setUtf8Mode(1);

    // A plug-in that exports both gets only InitW.
    if (const auto initW = As<void(ArvWindow, ArvWideTable*)>(GetPluginProc(plugin, "InitW"))) {
        plugin.isWide = true;
        LendCallbacks(plugin.GetWideInterface());
        initW(window, &plugin.GetWideInterface());
    } else {
        const auto init = As<void(ArvWindow, ArvAnsiTable*)>(GetPluginProc(plugin, "Init"));
        // Not null here: LoadPlugin has turned away a library with neither function, and InitW was
        // not found.
        init(window, &plugin.GetAnsiInterface());
    }

    const auto getMenuItem =
        As<ArvCommand(const char**, const char**, const char**)>(GetPluginProc(plugin, "GetMenuItem"));
    const char *menu = nullptr, *item = nullptr, *extra = nullptr;
    if (const ArvCommand command = getMenuItem ? getMenuItem(&menu, &item, &extra) : nullptr)
        AddMenuItem(menu, item, command);
}

void TPluginLoader::AddMenuItem(const char* menuCaption, const char* caption, TPluginCommand command)
{
    const auto text = [this](const char* bytes) {
        return m_utf8Mode ? Utf8ToWide(bytes) : Cp1252ToWide(bytes);
    };
    const TPluginMenuItem item = {text(menuCaption), text(caption), command, PluginCount() - 1};
    if (m_newMenuItems)
        *m_newMenuItems += item;
    else if (OnNewMenuItem)
        OnNewMenuItem(item);
}

QFunctionPointer TPluginLoader::GetPluginProc(TPlugin& plugin, const char* name)
{
    if (m_mode == 0)
        return nullptr;
    // A function that is found leaves m_lastError as it was.
    const QFunctionPointer function = m_plugins.empty() ? nullptr : plugin.Resolve(name);
    if (!function)
        m_lastError = m_plugins.empty() ? TPluginError::NoneLoaded : TPluginError::MissingExport;
    return function;
}

const TPlugin& TPluginLoader::GetPlugin(int index) const
{
    // Static, so that the reference stays good after the return. Callers can pass a number on
    // unchecked and get the answers of a plug-in without functions.
    static TPluginFailures noFailures;
    static const TPlugin none({}, noFailures);
    return index >= 0 && index < int(m_plugins.size()) ? *m_plugins[size_t(index)] : none;
}

void TPluginLoader::CheckPluginVersions(const QString& programVersion)
{
    for (const auto& plugin : m_plugins) {
        // CheckFullVersion gets the version with its dots, CheckVersion without them: 4.2.1
        // becomes 421. A plug-in that answers neither counts as satisfied.
        const std::optional<ArvBool> isSatisfied =
            plugin->Has(&ArvWideTable::CheckFullVersion)
                ? plugin->Ask(&ArvWideTable::CheckFullVersion, programVersion)
                : plugin->Ask(&ArvWideTable::CheckVersion, RemoveChar(programVersion, u'.'));
        if (!isSatisfied.value_or(1))
            m_failures.Tell(" Plug-in \"" + plugin->name + "\" need newer main program version");
    }
}

void TPluginLoader::UnloadPlugin(const QString& fileName)
{
    if (m_mode == 0)
        return;
    if (!HasExtension(fileName)) {
        m_lastError = TPluginError::WrongExtension;
        return;
    }
    if (m_plugins.empty()) {
        m_lastError = TPluginError::NoneLoaded;
        return;
    }
    const auto plugin =
        std::ranges::find_if(m_plugins, [&](const auto& loaded) { return loaded->name == fileName; });
    if (plugin == m_plugins.end())
        return;
    if (!(*plugin)->canBeUnloaded) {
        m_lastError = TPluginError::CannotBeUnloaded;
        return;
    }
    m_plugins.erase(plugin);
    // Those behind it have moved up: of 0, 1 and 2, the last becomes 1 when 1 is unloaded.
    ForgetNumbers();
}

// Once plug-ins have started, Qt may hold code of theirs until the program has ended, such as that of a
// timer.
void TPluginLoader::UnloadAll()
{
    for (const auto& plugin : m_plugins)
        plugin->staysInMemory = m_haveStarted;
    // The local list is destroyed at the end of the function, after the lines below, so the
    // plug-ins end when the mode is 0 and GetPluginProc gives out nothing more.
    const TPlugins ended = std::exchange(m_plugins, {});  // while they end, none can be asked
    ForgetNumbers();
    m_mode = 0;
    m_lastError = TPluginError::None;
}

void TPluginLoader::ForgetNumbers()
{
    // The map leads to plug-in numbers, which may now belong to others.
    m_printFields.reset();
    RemovePluginRelatedInfoPages();
}
