/*
 * Brings what plug-ins offer into the main window and answers their questions about it. Menu items
 * come in one at a time and stay; tool buttons are fetched from the plug-ins together and replaced
 * together. A click on either runs its command through the plug-in manager. States are asked for,
 * not announced: a menu item's when its menu opens, a button's when QueryPluginButtonStates is
 * called. RefreshPluginTexts translates both kinds anew from the captions kept as the plug-ins
 * gave them. GetAppParam keeps nothing and looks at the active page and the open forms at each
 * call.
 */
#include "viewer/plugin_commands.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/text/translation.h"
#include "viewer/main_window.h"
#include "viewer/start_selection.h"

#include <QMenu>
#include <QMenuBar>

namespace {

// Applying this twice changes nothing: "Extras" becomes "!!Extras" and then stays so.
QString ToKey(const QString& caption) { return caption.contains("!!") ? caption : "!!" + caption; }

// With or without the "&" before its shortcut letter, which also belongs to the keys of most menus.
bool IsCaptionOf(const QAction& menu, const QString& caption)
{
    // For "&Extras" the keys tried are "!!Extras" and "!!&Extras". The "&" is taken out of the
    // translations as well, so it doesn't matter which letter a language underlines.
    const QString plain = StripTranslationMarker(caption).remove(u'&');
    const QString shown = TranslateText(menu.text()).remove(u'&');  // it may still be a key
    return shown == TranslateText(ToKey(plain)).remove(u'&') ||
           shown == TranslateText(ToKey(u'&' + plain)).remove(u'&');
}

}  // namespace

// The caption is shown raw until Translate is called. The key is kept apart from the text because
// the text changes with the language, while FindOrAddMenu needs something fixed to compare.
TNqDllMenuItem::TNqDllMenuItem(QObject* parent, const QString& caption, int plugin, TPluginCommand command)
    : QAction(caption, parent),
      m_captionKey(ToKey(caption)),
      m_plugin(plugin),
      m_command(command)
{}

void TNqDllMenuItem::Update(TAPIPluginManager& plugins)
{
    const TPluginCommandState state = plugins.UpdateMenuItemState(m_command);
    setEnabled(state.isEnabled);
    setVisible(state.isVisible);
    // Checkable just while it is checked: Qt would toggle a checkable item on a click, and an
    // unchecked one would then show a mark that the plug-in never set.
    setCheckable(state.isChecked);
    setChecked(state.isChecked);
}

// A plug-in that knows no translation may have one of our own.
void TNqDllMenuItem::Translate(TAPIPluginManager& plugins)
{
    // Starts from the key, not from the text shown now, so it can be repeated after each change of
    // language.
    setText(TranslateText(plugins.TranslatePluginText(m_captionKey, m_plugin)));
}

// Finds the menu of a plug-in's item, or adds it in front of the help, which is the last menu.
QAction& TPluginCommands::FindOrAddMenu(const TPluginMenuItem& item)
{
    // Taken before anything is inserted, so its last entry is still the help menu below.
    const QList<QAction*> menus = m_menuBar.actions();
    for (QAction* menu : menus) {
        // A plug-in's own menu is compared by key, since its text may be a translation that only
        // the plug-in knows. Entries of the bar that open no menu are passed over.
        const auto* ofPlugin = dynamic_cast<TNqDllMenuItem*>(menu);
        if (menu->menu() && (ofPlugin ? ofPlugin->CaptionKey() == ToKey(item.menuCaption)
                                      : IsCaptionOf(*menu, item.menuCaption)))
            return *menu;
    }
    auto* menu = new TNqDllMenuItem(&m_window, item.menuCaption, item.plugin);
    menu->setMenu(new QMenu(&m_window));
    // With an empty menu bar there is nothing to stand in front of, and Qt appends the menu when
    // it gets a null pointer.
    m_menuBar.insertAction(menus.isEmpty() ? nullptr : menus.last(), menu);
    // The window owns the menu; this list is there so that RefreshPluginTexts reaches it.
    m_menuItems += menu;
    return *menu;
}

void TPluginCommands::AddPluginMenuItem(const TPluginMenuItem& item)
{
    // Never null: a menu that was found has been tested for it, and a new one has just got its
    // own.
    QMenu* menu = FindOrAddMenu(item).menu();
    auto* command = new TNqDllMenuItem(&m_window, item.caption, item.plugin, item.command);
    menu->addAction(command);
    if (item.command)
        QObject::connect(command, &QAction::triggered, command, [this, item] {
            // The item is captured by value, as the reference ends with this call while the click
            // comes later.
            m_window.GetApiPluginManager().RunCommand(item.plugin, item.command);
        });
    // Each item has its own connection, so items of several plug-ins can share a menu and each is
    // brought up to date before the menu appears.
    QObject::connect(menu, &QMenu::aboutToShow, command,
                     [this, command] { command->Update(m_window.GetApiPluginManager()); });
    m_menuItems += command;
    RefreshPluginTexts();
}

void TPluginCommands::RefreshPluginTexts()
{
    TAPIPluginManager& plugins = m_window.GetApiPluginManager();
    for (TNqDllMenuItem* item : m_menuItems)
        item->Translate(plugins);
    for (const TUserToolButtonType& button : m_toolButtons) {
        // Unlike a menu item, a button shows the plug-in's answer as it is, without a look into
        // our own translations.
        button.action->setText(plugins.TranslatePluginText(button.offer.caption, button.plugin));
        button.action->setToolTip(plugins.TranslatePluginText(button.offer.hint, button.plugin));
    }
}

void TPluginCommands::CreatePluginToolButtons()
{
    // Deletes the old actions, so pointers handed out by ToolButtonActions or PluginToolButton are
    // no longer valid after this.
    RemovePluginToolButtons();
    TAPIPluginManager& plugins = m_window.GetApiPluginManager();
    // The manager doesn't say how many buttons a plug-in has: the index counts up until no offer
    // comes back.
    for (int plugin = 0; plugin < plugins.PluginCount(); ++plugin)
        for (int index = 0; const auto offer = plugins.GetToolButton(plugin, index); ++index) {
            auto action = std::make_unique<QAction>(offer->icon, offer->caption);
            // Otherwise a shortcut that is held down would run the command again and again.
            action->setAutoRepeat(false);
            if (const TPluginCommand click = offer->click)
                QObject::connect(action.get(), &QAction::triggered, action.get(),
                                 [&plugins, plugin, click] { plugins.RunCommand(plugin, click); });
            m_toolButtons.push_back({*offer, plugin, std::move(action)});
        }
    RefreshPluginTexts();
}

const TUserToolButtonType* TPluginCommands::PluginToolButton(int index) const
{
    // Points into the vector, so it holds only until the buttons are created anew or removed.
    return index >= 0 && index < PluginToolButtonCount() ? &m_toolButtons[size_t(index)] : nullptr;
}

QList<QAction*> TPluginCommands::ToolButtonActions() const
{
    QList<QAction*> actions;
    for (const TUserToolButtonType& button : m_toolButtons)
        actions += button.action.get();
    return actions;
}

bool TPluginCommands::QueryPluginButtonStates()
{
    bool hasChanged = false;
    for (const TUserToolButtonType& button : m_toolButtons) {
        if (!button.offer.updateState)
            continue;
        const bool isVisible = button.action->isVisible();
        // Qt reports a hidden action as disabled. Without this, a button whose plug-in changes
        // only isVisible from false to true would come back greyed out; so a hidden one goes in as
        // {true, false}.
        TPluginCommandState state = {!isVisible || button.action->isEnabled(),
                                     isVisible};  // a hidden one is off
        button.offer.updateState(state);
        // Compared before setVisible below changes the action. The loop goes on after a first
        // change, since the other buttons need their states, too.
        hasChanged = hasChanged || state.isVisible != button.action->isVisible();
        button.action->setEnabled(state.isEnabled);
        button.action->setVisible(state.isVisible);
    }
    return hasChanged;
}

QString TPluginCommands::ActiveWindow() const
{
    TArvViewerForm* page = m_window.ActiveView();
    if (qobject_cast<TDocumentPage*>(page))
        return "DocuActive";
    if (qobject_cast<TCataloguePage*>(page))
        return "ArvActive";
    if (qobject_cast<TSearchPage*>(page))
        return "SearchActive";
    // Empty for a basket in the quotation system, for other pages and when there is no page.
    return qobject_cast<TFormBestell*>(page) && !m_window.IsQuotationSystem() ? QString("BasketActive") : "";
}

// The device that the user has chosen, if he had a choice
std::optional<QString> TPluginCommands::ActiveStructText() const
{
    // If several are open, the last one in the list counts.
    const TFormDlgEinstieg* selection = nullptr;
    for (TNqForm* form : m_window.OwnedForms())
        if (auto* found = qobject_cast<TFormDlgEinstieg*>(form))
            selection = found;
    if (!selection)
        return {};
    TArvDbs& dbs = m_window.GetDbs();
    const std::optional<TArvRecord> row =
        dbs.ReadRecord(STRUKT, {{STRUKT::S_VKNOTEN, selection->GetSelectedNode()},
                                {STRUKT::S_VVER, selection->GetSelectedVersion()}});
    // No open selection gives no value at all; a selection whose row isn't found gives an empty
    // text.
    return row ? dbs.GetTableFieldText(STRUKT, STRUKT::S_TEXT, m_window.GetDocumentLanguage(),
                                       row->GetValue(STRUKT::S_TEXT))
               : QString();
}

std::optional<QString> TPluginCommands::GetAppParam(const QString& name) const
{
    if (name == "ActiveWindow")
        return ActiveWindow();
    if (name == "ActiveStructText")
        return ActiveStructText();

    // The remaining parameters depend on the kind of page: a chapter's have no value while a
    // catalogue is shown, and the other way round.
    TArvViewerForm* page = m_window.ActiveView();
    if (const auto* documents = qobject_cast<TDocumentPage*>(page))
        if (const std::optional<TRelInfoDocument> chapter = documents->GetShownChapter())
            for (const auto& [parameter, value] : {std::pair("ActiveKapitelText", &chapter->chapterText),
                                                   {"ActiveKapSprache", &chapter->chapter.language},
                                                   {"ActiveKapNr", &chapter->chapter.number},
                                                   {"ActiveKapVer", &chapter->chapter.version},
                                                   {"ActiveKapLfdNr", &chapter->runningNumber}})
                if (name == QLatin1String(parameter))
                    return *value;
    if (const auto* catalogue = qobject_cast<TCataloguePage*>(page)) {
        if (name == "ActiveKatalogKVari")
            return catalogue->GetShownAssembly().number;
        if (name == "ActiveKatalogKVer")
            return catalogue->GetShownAssembly().version;
    }
    return {};
}
