/*
 * Puts the plug-ins' buttons on the order page and takes their texts and attachments into it.
 * AddPluginButtons makes the buttons without captions and keeps them under the plug-in's number;
 * ShowPluginCaptions fills in the texts, and UpdatePluginButtons follows the state of the list. A
 * click first stores what is typed, if the plug-in wants a stored list, and then runs the plug-in.
 */
#include "foundation/files/paths.h"
#include "foundation/system/user_name.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "interface/forms/form_building.h"
#include "orders/order_page.h"

#include <QBoxLayout>
#include <QPushButton>
#include <QScopeGuard>

void TFormStdBestell::AddPluginButtons(QBoxLayout& row)
{
    TAPIPluginManager* plugins = FindApiPluginManager();
    // Without a plug-in manager the loop ends at once, and the page simply has no such buttons.
    for (int plugin = 0; plugins && plugin < plugins->PluginCount(); ++plugin) {
        if (!plugins->GetOrderButtonCaption(plugin))
            continue;
        m_pluginButtons[plugin] = MakeButton("btnPlugin" + QString::number(plugin), {}, this,
                                             [plugin, this] { PluginButtonClicked(plugin); });
        row.addWidget(m_pluginButtons[plugin]);
    }
}

// Asks again for the captions, which may follow the user's language by themselves.
void TFormStdBestell::ShowPluginCaptions()
{
    constexpr int room = 40;  // in letters: longer captions would cover the total, or widen the window
    for (const auto& [plugin, button] : m_pluginButtons.asKeyValueRange()) {
        TAPIPluginManager& plugins = GetApiPluginManager();
        const std::optional<QString> answer = plugins.GetOrderButtonCaption(plugin);
        if (!answer)
            continue;
        const QString caption = TranslateText(plugins.TranslatePluginText(*answer, plugin));
        // With 3 buttons each caption gets 40 / 3 = 13 letters; from 5 buttons on it stays at 8.
        // The tooltip keeps the whole text.
        button->setText(ShortenEnd(caption, std::max(room / int(m_pluginButtons.size()), 8)));
        button->setToolTip(caption);
    }
}

// Plug-ins of these two kinds need a list with an id: their button is off until there is one, and
// a click stores typed entries first.
bool TFormStdBestell::WantsStoredList(int plugin) const
{
    const int kind = GetApiPluginManager().GetOrderButtonKind(plugin);
    return kind == 1 || kind == 2;
}

void TFormStdBestell::UpdatePluginButtons()
{
    for (const auto& [plugin, button] : m_pluginButtons.asKeyValueRange())
        button->setEnabled(!m_order.id.isEmpty() || !WantsStoredList(plugin));
}

void TFormStdBestell::PluginButtonClicked(int plugin)
{
    if (WantsStoredList(plugin) && !TryToStoreTyped())
        return;
    QPushButton* button = m_pluginButtons[plugin];
    button->setDown(true);  // it may take long
    button->repaint();
    // Lets the button up again also when the plug-in call throws.
    const auto release = qScopeGuard([button] { button->setDown(false); });
    GetApiPluginManager().OrderButtonClick(plugin, m_order.id, GetCurrentUserName());
    m_changeMark.clear();  // the database notes only what others change
    FollowOtherViewers();
}

QStringList TFormStdBestell::PluginAttachments() const
{
    QStringList files;
    TAPIPluginManager* plugins = FindApiPluginManager();
    for (int plugin = 0; plugins && plugin < plugins->PluginCount(); ++plugin) {
        const QString file = plugins->GetOrderText(plugin, m_order.id, GetCurrentUserName());
        // Compared as disk paths, so that a file named by two plug-ins is attached once.
        if (!file.isEmpty() && !files.contains(ToDiskPath(file)))
            files += ToDiskPath(file);
    }
    return files;
}

// What plug-ins set in place of our own value: an address, or the name of a file
QString TFormStdBestell::PluginTextOr(const QString& key, const QString& ownText) const
{
    const QStringList texts =
        HasApiPluginManager() ? GetApiPluginManager().FindPluginTexts(key) : QStringList();
    return texts.isEmpty() ? ownText : texts.join(", ");
}
