/*
 * Puts questions to one plug-in or to all of them, and runs their commands. Questions to all go
 * through the Ask helpers or through loops over m_plugins, which differ in whether the first or
 * the last answer counts. Commands go through RunOnce, which keeps a second one of the same name
 * from starting while the first still runs. It notes them in m_runningCommands and
 * m_waitingCommands, and the end of each command sets off the next waiting one of its name from
 * the event loop.
 */
#include "frame/pages.h"
#include "plugins/item_records.h"
#include "plugins/plugin_bitmap.h"
#include "plugins/plugin_loader.h"

#include <QApplication>
#include <QScopeGuard>
#include <QTimer>
#include <algorithm>

// Makes the part of a command that tells its subject. With it, RunOnce can tell the same command
// for another item, which may wait, from a mere repetition, which is dropped.
static QString SubjectText(const TItemInfoSubject& subject)
{
    const TShortItem texts = ToShortItem(subject);
    return QStringList(texts.begin(), texts.end()).join(u'\n');
}

bool TPluginLoader::HasStartScreenEntry()
{
    return std::ranges::any_of(m_plugins, [](const auto& plugin) {
        // Only looks whether the table has the entry, without calling it. The table to look in
        // depends on isWide.
        return plugin->isWide ? plugin->GetWideInterface().DeclinesStartScreen != nullptr
                              : plugin->GetAnsiInterface().DeclinesStartScreen != nullptr;
    });
}

bool TPluginLoader::DeclinesStartScreen() { return AskAny(IN_BOTH_TABLES(DeclinesStartScreen)); }
bool TPluginLoader::RequestsProgramEnd() { return AskAny(IN_BOTH_TABLES(RequestsProgramEnd)); }
bool TPluginLoader::StartPlugins()
{
    // Set before the plug-ins are called, so it already holds for whatever they call back during
    // their start.
    m_haveStarted = true;
    return AskAll(&ArvWideTable::StartPlugins);
}

void TPluginLoader::NotifyWindow(const QString& name, QWidget& window)
{
    AskEach(&ArvWideTable::NotifyWindow, name, &window);
}

void TPluginLoader::NotifyDatabaseChanged() { AskEach(&ArvWideTable::NotifyDatabaseChanged); }
void TPluginLoader::NotifyCatalogueReady() { AskEach(&ArvWideTable::NotifyCatalogueReady); }
void TPluginLoader::NotifyFilterChanged() { AskEach(&ArvWideTable::NotifyFilterChanged); }

// Shows failures at once: TellLater needs an event loop, which is about to end.
void TPluginLoader::NotifyClosing()
{
    // The try stands inside the loop, so that the failure of one plug-in doesn't keep the next
    // ones from being told.
    for (const auto& plugin : m_plugins)
        try {
            plugin->NotifyClosing();
        } catch (const NqException& failure) {
            m_failures.Tell(failure.Text());
        }
}

void TPluginLoader::RunOnce(const TUserCommand& command, const std::function<void()>& run)
{
    // Commands are held back by name, but dropped only if the whole command is equal. While "info
    // 2" runs for item A, a second call for A is dropped, a call for B waits, and another call for
    // B is dropped because one is waiting already.
    if (std::ranges::count(m_runningCommands, command.name, &TUserCommand::name) > 0) {
        if (!m_runningCommands.contains(command) &&
            std::ranges::count(m_waitingCommands, command, &TWaitingCommand::command) == 0)
            m_waitingCommands.push_back({command, run});
        return;
    }
    if (QWidget* window = QApplication::activeWindow())
        window->repaint();  // where its menu was
    // Must be noted before run(), since a plug-in may open a window or menu whose events lead back
    // here while it is still at work.
    m_runningCommands += command;
    const TRepetitionGuard onlyOnce;
    // Runs on an exception too; otherwise the name would stay in the list and block its command
    // from then on.
    const auto end = qScopeGuard([&] {
        m_runningCommands.removeOne(command);
        RunNextWaiting(command.name);
    });
    run();
}

void TPluginLoader::RunNextWaiting(const QString& name)
{
    const auto next = std::ranges::find(m_waitingCommands, name,
                                        [](const TWaitingCommand& waiting) { return waiting.command.name; });
    if (next == m_waitingCommands.end())
        return;
    // The entry is copied because it is erased below, before the timer fires. The loader is looked
    // up only when the timer fires, as it may be gone by then.
    const auto run = [waiting = *next] {
        TPluginLoader* loader = CurrentPluginManager();
        if (!loader)
            return;
        // Goes through RunOnce again: if a command of this name has started in the meantime, this
        // one is held back once more.
        loader->RunOnce(waiting.command, waiting.run);
        if (auto* host = dynamic_cast<TPageHost*>(loader->MainWindow()))
            host->RefreshNoteMarks();  // the row has been drawn without the answer
    };
    m_waitingCommands.erase(next);
    // The timer lets the command that is just ending return to the event loop first, so waiting
    // commands don't pile up on its stack.
    QTimer::singleShot(0, qApp, run);
}

void TPluginLoader::RunCommand(int plugin, TPluginCommand command)
{
    // The address of the function serves as the name, so a menu item and a button with the same
    // function count as one command. There is no subject, hence a repetition is dropped and never
    // waits, and the lambda can hold references.
    RunOnce({QString::number(quintptr(command))}, [&] { GetPlugin(plugin).Run(command); });
}

TPluginCommandState TPluginLoader::UpdateMenuItemState(TPluginCommand command)
{
    // These are the values if no plug-in changes them. The plug-ins get the same three variables
    // one after the other, so a later one can overrule an earlier one.
    ArvBool isEnabled = ToArvBool(true);
    ArvBool isVisible = ToArvBool(true);
    ArvBool isChecked = ToArvBool(false);
    AskEach(&ArvWideTable::UpdateMenuItemState, command, &isEnabled, &isVisible, &isChecked);
    return {isEnabled != 0, isVisible != 0, isChecked != 0};
}

std::optional<TPluginToolButton> TPluginLoader::GetToolButton(int plugin, int button)
{
    TPluginAnswer caption(ARV_TEXT);
    TPluginAnswer hint(ARV_TEXT);
    TPluginToolButton answer;
    const ArvBitmap* picture = nullptr;
    int glyphs = 1;
    ArvButtonState state = nullptr;
    // There is no button if the plug-in says no or doesn't answer. Buttons count from 0, so button
    // + 1 is the number of buttons that this one implies, and that is held against the limit.
    if (!GetPlugin(plugin)
             .Ask(&ArvWideTable::GetToolButton, button, caption, hint, &answer.click, &picture, &glyphs,
                  &state)
             .value_or(0) ||
        !GetPlugin(plugin).IsWithin(mostCommands, button + 1, "GetToolButton"))
        return {};
    answer.caption = caption.Text();
    answer.hint = hint.Text();
    if (picture)
        answer.icon = CopyGlyphsToIcon(*picture, glyphs);
    // The function is called later, whenever the button's look is updated, so it keeps copies of
    // the numbers but needs this loader to be still there. The variables start with the present
    // look: what the plug-in leaves alone stays as it was.
    if (state)
        answer.updateState = [this, plugin, state, button](TPluginCommandState& look) {
            ArvBool isEnabled = ToArvBool(look.isEnabled);
            ArvBool isVisible = ToArvBool(look.isVisible);
            GetPlugin(plugin).Attempt([&] { state(button, &isEnabled, &isVisible); });
            look.isEnabled = isEnabled != 0;
            look.isVisible = isVisible != 0;
        };
    return answer;
}

bool TPluginLoader::HasStartAssemblyEntry()
{
    return std::ranges::any_of(
        m_plugins, [](const auto& plugin) { return plugin->Has(&ArvWideTable::GetStartAssembly); });
}

std::optional<TStartAssembly> TPluginLoader::GetStartAssembly(const TStartAssembly& configured)
{
    for (const auto& plugin : m_plugins) {
        TPluginAnswer node(ARV_SHORT_TEXT);
        TPluginAnswer version(ARV_SHORT_TEXT);
        ArvBool offersChoice = ToArvBool(configured.offersChoice);
        // The optional tells whether the plug-in has answered, its value whether that was a yes.
        // The first answer decides, even a no: then the later plug-ins aren't asked and the result
        // is empty.
        if (const std::optional<ArvBool> answer = plugin->AskOrThrow(
                &ArvWideTable::GetStartAssembly, configured.node.number, configured.node.version,
                &offersChoice, node, node.Size(), version, version.Size()))
            return *answer ? std::optional(TStartAssembly{{node.Text(), version.Text()}, offersChoice != 0})
                           : std::nullopt;
    }
    return {};
}

QString TPluginLoader::GetLastPluginText()
{
    QString text;
    for (const auto& plugin : m_plugins) {
        TPluginAnswer answer(ARV_SHORT_TEXT);
        // Doesn't stop at the first answer: each one replaces the text before it, so the last
        // plug-in that answers wins.
        if (plugin->Ask(IN_BOTH_TABLES(GetLastPluginText), answer))
            text = answer.Text();
    }
    return text;
}

bool TPluginLoader::BroadcastTexts(const QString& assembly, const QString& version)
{
    return AskLast(true, IN_BOTH_TABLES(BroadcastTexts), assembly, version);
}

QString TPluginLoader::GetPluginParam(int plugin, const QString& name)
{
    TPluginAnswer value(ARV_LONG_TEXT);
    GetPlugin(plugin).Ask(&ArvWideTable::GetPluginParam, name, value);
    return value.Text();
}

bool TPluginLoader::SetPluginParam(int plugin, const QString& name, const QString& value)
{
    return GetPlugin(plugin).Ask(&ArvWideTable::SetPluginParam, name, value).value_or(0) != 0;
}

QString TPluginLoader::QueryPluginText(const QString& key, int plugin)
{
    TPluginAnswer value(ARV_TEXT, {}, TPluginAnswer::Utf8);
    GetPlugin(plugin).AskOrThrow(&ArvWideTable::QueryPluginText, key, value);
    return value.Text();
}

bool TPluginLoader::QueryItemInfo(int index, const TItemInfoSubject& subject)
{
    const TPlugin& plugin = GetPlugin(index);
    // The Ex function takes precedence. If it says no, that stands, and the older function isn't
    // tried.
    return (plugin.Has(&ArvWideTable::QueryItemInfoEx) ? plugin.Ask(&ArvWideTable::QueryItemInfoEx, subject)
                                                       : plugin.Ask(IN_BOTH_TABLES(QueryItemInfo), subject))
               .value_or(0) != 0;
}

void TPluginLoader::ShowItemInfo(int index, const QPoint& onScreen, const TItemInfoSubject& subject)
{
    // The lambda copies its values, because the command may wait and run long after the caller's
    // references have ended. The index in the name lets information of another plug-in count as a
    // different command.
    RunOnce({"info " + QString::number(index), SubjectText(subject)}, [=, this] {
        const TPlugin& plugin = GetPlugin(index);
        if (!plugin.Command(&ArvWideTable::ShowItemInfoEx, onScreen.x(), onScreen.y(), subject))
            plugin.Command(IN_BOTH_TABLES(ShowItemInfo), onScreen.x(), onScreen.y(), subject);
    });
}

QIcon TPluginLoader::GetItemInfoIcon(int index, const TItemInfoSubject& subject)
{
    const TPlugin& plugin = GetPlugin(index);
    const ArvBitmap* picture =
        (plugin.Has(&ArvWideTable::GetItemInfoIconEx) ? plugin.Ask(&ArvWideTable::GetItemInfoIconEx, subject)
                                                      : plugin.Ask(IN_BOTH_TABLES(GetItemInfoIcon), subject))
            .value_or(nullptr);
    // The picture is copied into the icon, so the icon doesn't depend on the plug-in's bitmap.
    return picture ? QIcon(CopyBitmapToPicture(*picture)) : QIcon();
}

std::optional<QString> TPluginLoader::GetItemMenuEntry(int plugin, int entry, const TItemInfoSubject& subject)
{
    TPluginAnswer caption(ARV_TEXT);
    const bool hasEntry =
        GetPlugin(plugin)
            .Ask(IN_BOTH_TABLES(GetItemMenuEntry), entry, TPluginMenuSubject{subject}, caption)
            .value_or(0) &&
        GetPlugin(plugin).IsWithin(mostCommands, entry + 1, "GetItemMenuEntry");
    // An entry with an empty caption is still an entry; only the empty optional means that there
    // is none.
    return hasEntry ? std::optional(caption.Text()) : std::nullopt;
}

void TPluginLoader::RunItemMenuEntry(int plugin, int entry, const QPoint& onScreen,
                                     const TItemInfoSubject& subject)
{
    // The space keeps the numbers apart: plug-in 1 with entry 12 gives "entry 1 12", plug-in 11
    // with entry 2 gives "entry 11 2".
    RunOnce({QString("entry %1 %2").arg(plugin).arg(entry), SubjectText(subject)}, [=, this] {
        GetPlugin(plugin).Command(IN_BOTH_TABLES(RunItemMenuEntry), entry, onScreen.x(), onScreen.y(),
                                  TPluginMenuSubject{subject});
    });
}

bool TPluginLoader::IsFieldVisible(const QString& tableField)
{
    return AskAll(&ArvWideTable::IsFieldVisible, tableField);
}

bool TPluginLoader::QueryAllPluginsFlag() { return AskAny(IN_BOTH_TABLES(QueryAllPluginsFlag)); }
bool TPluginLoader::MayPrintDocuments() { return AskAll(&ArvWideTable::MayPrintDocuments); }

std::optional<QString> TPluginLoader::GetAssemblyLinkHint(const TAssemblyKey& assembly,
                                                          const QString& sheetName, const QString& key,
                                                          const QString& keyVersion)
{
    for (const auto& plugin : m_plugins) {
        TPluginAnswer hint(ARV_LONG_TEXT);
        // The first two texts are the places where ResolveAssemblyLink passes the root assembly,
        // which isn't known here.
        if (plugin
                ->Ask(&ArvWideTable::GetAssemblyLinkHint, QString("0"), QString(), assembly.number,
                      assembly.version, sheetName, key, keyVersion, hint)
                .value_or(0))
            return hint.Text();
    }
    return {};
}

// Only a plug-in that knows the hotspot is asked where it leads.
std::optional<TAssemblySheet> TPluginLoader::ResolveAssemblyLink(const TAssemblyKey& root,
                                                                 const TAssemblyKey& shown,
                                                                 const QString& key,
                                                                 const QString& keyVersion)
{
    for (const auto& plugin : m_plugins) {
        // Both functions take the same seven arguments first and differ only in where their
        // answers go.
        const auto ask = [&](auto function, auto&&... answers) {
            return plugin
                       ->Ask(function, root.number, root.version, shown.number, shown.version, QString(), key,
                             keyVersion, answers...)
                       .value_or(0) != 0;
        };
        TPluginAnswer target(ARV_LONG_TEXT), version(ARV_LONG_TEXT), sheet(ARV_LONG_TEXT);
        // The order matters: each step is reached only after a yes to the one before. The hint's
        // text isn't wanted here, only the yes or no, hence the nullptr.
        if (plugin->Has(&ArvWideTable::ResolveAssemblyLink) &&
            ask(&ArvWideTable::GetAssemblyLinkHint, nullptr) &&
            ask(&ArvWideTable::ResolveAssemblyLink, target, version, sheet))
            return TAssemblySheet{{target.Text(), version.Text()}, sheet.Text()};
    }
    return {};
}
