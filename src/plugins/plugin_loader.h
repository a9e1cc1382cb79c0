// TPluginLoader: the plug-in manager of a program that has plug-ins. It loads their libraries from the
// program's folder, and each question of TAPIPluginManager becomes a call of the functions that they offer.
// What they may offer, and how several answers combine, is told in plugins/api/arv_plugin.h.
#pragma once

#include "foundation/containers/string_maps.h"
#include "foundation/files/paths.h"
#include "frame/arv_form.h"
#include "frame/plugin_manager.h"
#include "plugins/plugin.h"

#include <QPointer>

enum class TPluginError : quint8
{
    None = 0,
    CannotBeUnloaded = 1,
    MissingExport = 2,
    WrongExtension = 9,
    NoneLoaded = 11,
    LoadFailed = 12,
    AlreadyActive = 13
};

enum class TPluginFile : quint8
{
    Missing,
    Found,
    Loaded
};

// An error inside a plug-in reaches the caller as an NqException where the user has asked for something, and
// where the answer goes into an order or onto paper. Elsewhere the user is told, and the answer is that of a
// plug-in without the function.
//
// Implemented in a file a duty: plugin_loader.cpp, plugin_questions.cpp, plugin_orders.cpp, plugin_pages.cpp.
class TPluginLoader : public TAPIPluginManager
{
public:
    explicit TPluginLoader(
        const QString& folder = GetProgramDir());  // std::logic_error: there is one already
    ~TPluginLoader() override;

    std::function<void()> OnBeforeLoading;
    std::function<void()> OnAfterLoading;
    std::function<bool(const QString& fileName)> OnBeforeLoad;  // false leaves the file out
    std::function<void(const QString& fileName)> OnAfterLoad;

    QString GetExtension() const { return m_extension; }
    void SetExtension(const QString& extension);  // 1 to 3 characters
    QString GetVersion() const { return m_mode == 0 ? QString() : QString("1.0"); }
    int GetMode() const { return m_mode; }  // 0: inactive, which is how it begins
    TPluginError LastError() const { return m_lastError; }

    // Starts the API library first: plug-ins may call it as soon as they are loaded.
    void StartApi(TArvForm& mainWindow) override;
    void ShutdownApi() override;
    TArvForm* MainWindow() const { return m_mainWindow; }

    bool LoadPlugins(TArvForm& mainWindow, int mode = 1);
    TPlugin* LoadPlugin(const QString& fileName, bool canBeUnloaded = true);  // tells the user why it fails
    TPluginFile CheckPluginFile(const QString& fileName) const;
    void UnloadPlugin(const QString& fileName);  // the others get new numbers
    void UnloadAll();
    void CheckPluginVersions(const QString& programVersion);  // tells whose plug-in needs a newer program
    QFunctionPointer GetPluginProc(TPlugin& plugin, const char* name);
    const TPlugin& GetPlugin(int index) const;  // one without functions for a wrong index
    int PluginCount() override { return int(m_plugins.size()); }
    bool IsAnyAnswering() override { return TPlugin::IsAnyAnswering(); }

    // Called by plug-ins. The texts are in the encoding of the plug-in that was loaded last, whose item it
    // is.
    void AddMenuItem(const char* menuCaption, const char* caption, TPluginCommand command);

    // What the windows ask
    void RegisterPluginRelatedInfoPages() override;
    bool HasStartScreenEntry() override;
    bool DeclinesStartScreen() override;
    bool RequestsProgramEnd() override;
    bool StartPlugins() override;
    void NotifyWindow(const QString& name, QWidget& window) override;
    void NotifyDatabaseChanged() override;
    void NotifyCatalogueReady() override;
    void NotifyFilterChanged() override;
    void NotifyClosing() override;
    void RunCommand(int plugin, TPluginCommand command) override;
    TPluginCommandState UpdateMenuItemState(TPluginCommand command) override;
    std::optional<TPluginToolButton> GetToolButton(int plugin, int button) override;
    bool HasStartAssemblyEntry() override;
    std::optional<TStartAssembly> GetStartAssembly(const TStartAssembly& configured) override;
    QString GetLastPluginText() override;
    bool BroadcastTexts(const QString& assembly, const QString& version) override;
    QString GetPluginParam(int plugin, const QString& name) override;
    bool SetPluginParam(int plugin, const QString& name, const QString& value) override;
    QString QueryPluginText(const QString& key, int plugin) override;

    bool QueryItemInfo(int plugin, const TItemInfoSubject& subject) override;
    QIcon GetItemInfoIcon(int plugin, const TItemInfoSubject& subject) override;
    void ShowItemInfo(int plugin, const QPoint& onScreen, const TItemInfoSubject& subject) override;
    std::optional<QString> GetItemMenuEntry(int plugin, int entry, const TItemInfoSubject& subject) override;
    void RunItemMenuEntry(int plugin, int entry, const QPoint& onScreen,
                          const TItemInfoSubject& subject) override;
    bool IsFieldVisible(const QString& tableField) override;
    bool QueryAllPluginsFlag() override;
    bool MayPrintDocuments() override;
    std::optional<QString> GetAssemblyLinkHint(const TAssemblyKey& assembly, const QString& sheetName,
                                               const QString& key, const QString& keyVersion) override;
    std::optional<TAssemblySheet> ResolveAssemblyLink(const TAssemblyKey& root, const TAssemblyKey& shown,
                                                      const QString& key, const QString& keyVersion) override;

    bool QueryOrderButtonState(int buttonCode, bool state) override;
    bool ConfirmOrderAction(const QString& orderId, TOrderAction action) override;
    void NotifyOrderWindow(QWidget& window) override;
    std::optional<QString> GetOrderButtonCaption(int plugin) override;
    int GetOrderButtonKind(int plugin) override;
    void OrderButtonClick(int plugin, const QString& orderId, const QString& user) override;
    QString GetOrderText(int plugin, const QString& orderId, const QString& user) override;
    bool QueryOrderFlag(const QString& orderId, const QString& user) override;
    bool CheckOrderQuantity(const QString& text, bool flag1, bool flag2) override;
    QString FilterOrderValue(const QString& text1, const QString& text2, const QString& text3,
                             const QString& value) override;
    QString FilterOrderFieldText(const QString& text1, const QString& text2, const QString& text3,
                                 const QString& value, int number) override;
    std::optional<QString> FilterOrderHeaderValue(int plugin, const QString& section, const QString& value,
                                                  int number, const QString& field) override;
    bool HasOrderFieldEditor() override;
    bool EditOrderField(TPluginOrderEdit& edit) override;
    bool HasOrderRecordCheck() override;
    bool CheckOrderRecord(TPluginOrderEdit& edit) override;
    int GetOrderFieldCount(int plugin) override;
    std::array<QString, 4> GetOrderFieldInfo(int plugin, int field, const QString& language) override;
    QString GetOrderFieldValue(int plugin, const QString& key, const QString& text, const TArvRecord& a,
                               const TArvRecord& b, bool flag) override;
    int GetOrderPanelFieldCount(int plugin) override;
    TPluginOrderPanelField GetOrderPanelField(int plugin, int field, const QString& panel) override;

    int GetPrintFieldCount(int plugin) override;
    TPluginPrintField GetPrintFieldInfo(int plugin, int field, const QString& language) override;
    bool PrintFieldAppliesTo(int plugin, int field, const TPluginPrintFieldUse& use) override;
    bool ServesPrintField(int plugin, const QString& table, const QString& field) override;
    QString GetPrintFieldValue(int plugin, const TPluginPrintFieldRequest& request) override;

    int NotifyUpdateStep(int plugin, int step, const QString& text) override;
    bool BeforeUpdateImport(const QString& folder, QStringList& messages) override;
    bool AfterUpdateImport(const QString& folder, QStringList& messages) override;

    QString TranslatePluginText(const QString& text, int plugin) override;
    std::optional<int> CreateRelatedInfoPage(int plugin, int page) override;
    void DestroyRelatedInfoPage(int plugin, int instance) override;
    void LoadRelatedInfoPageVisibility(int plugin, int instance, const QString& key) override;
    void SaveRelatedInfoPageVisibility(int plugin, int instance, const QString& key) override;
    void SetRelatedInfoRequest(int plugin, int instance, const TRelInfoData& request) override;
    bool RelatedInfoPageHasContent(int plugin, int instance) override;
    void EmbedRelatedInfoPage(int plugin, int instance, TDLLPanel* panel) override;
    void EmbedRelatedInfoPageForm(int plugin, int instance, TDLLPanel* panel) override;

    bool HasRecordFilter() override;
    bool RecordPasses(const QString& table, const TArvRecord& record) override;
    QStringList GetFilterConditions() override;

private:
    using TPlugins = std::vector<std::unique_ptr<TPlugin>>;
    static constexpr int mostCommands = 100;  // in a menu or on the tool bar

    struct TUserCommand
    {
        QString name;
        QString subject = {};  // the part, drawing, chapter or order that it is for
        bool operator==(const TUserCommand&) const = default;
    };
    struct TWaitingCommand
    {
        TUserCommand command;
        std::function<void()> run;
    };

    // Whoever sees nothing happen clicks again, while the plug-in waits for its server. The same command for
    // something else follows when it has answered.
    void RunOnce(const TUserCommand& command, const std::function<void()>& run);
    void RunNextWaiting(const QString& name);
    int CountOf(int plugin, int (*ArvWideTable::*function)(), const char* name) const;  // of pages or fields

    void LoadPluginFiles();
    bool HasExtension(const QString& fileName) const;
    TPlugin* FindPlugin(const QString& fileName) const;
    void TellLoadFailure(const QString& fileName, const QString& failure);
    void Initialise(TPlugin& plugin);
    void ForgetNumbers();

    // How the answers of several plug-ins combine. Those without the function aren't asked.
    template <typename TFunction, typename... TArguments>
    void AskEach(TFunction function, const TArguments&... arguments) const
    {
        for (const auto& plugin : m_plugins)
            plugin->Ask(function, arguments...);
    }
    template <typename TFunction, typename... TArguments>
    bool AskAny(TFunction function, const TArguments&... arguments) const
    {
        bool result = false;
        for (const auto& plugin : m_plugins)
            result = plugin->Ask(function, arguments...).value_or(0) || result;
        return result;
    }
    template <typename TFunction, typename... TArguments>
    bool AskAll(TFunction function, const TArguments&... arguments) const
    {
        return std::ranges::all_of(m_plugins, [&](const auto& plugin) {
            return plugin->Ask(function, arguments...).value_or(1) != 0;
        });
    }
    template <typename TFunction, typename... TArguments>
    bool AskLast(bool neutral, TFunction function, const TArguments&... arguments) const
    {
        for (const auto& plugin : m_plugins)
            neutral = plugin->Ask(function, arguments...).value_or(neutral) != 0;
        return neutral;
    }
    bool ImportHook(ArvBool (*ArvWideTable::*function)(const char16_t*, char16_t*), const QString& folder,
                    QStringList& messages) const;

    const QString m_folder;
    QString m_extension = "so";
    int m_mode = 0;
    bool m_haveStarted = false;
    TPluginError m_lastError = TPluginError::None;
    QPointer<TArvForm> m_mainWindow;
    TPluginFailures m_failures;
    TPlugins m_plugins;
    QList<TUserCommand> m_runningCommands;
    std::vector<TWaitingCommand> m_waitingCommands;
    bool m_utf8Mode = false;
    std::optional<QList<TPluginMenuItem>> m_newMenuItems;  // of the plug-in that is being initialised
    std::optional<TMapStrToInt> m_printFields;             // field, tab, table: the plug-in that serves it
};

TPluginLoader* CurrentPluginManager();  // the program's only one, if it has one
TArvForm* PluginManagerOwnerForm();     // the main window, while the API is started
