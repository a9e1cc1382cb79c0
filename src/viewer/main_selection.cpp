#include "viewer/main_selection.h"

#include "configuration/config.h"
#include "foundation/system/errors.h"
#include "interface/style/application.h"
#include "viewer/start_selection.h"
#include "viewer/viewer_keys.h"

bool TMainSelection::Exists() const
{
    const TArvConfig& config = m_window.GetConfig();
    return !config.Read(keys::StructureRoot).isEmpty() || !config.Read(keys::StructureRootVersion).isEmpty();
}

std::optional<TStartAssembly> TMainSelection::Choose()
{
    const TArvConfig& config = m_window.GetConfig();
    const TStartAssembly root = {{config.Read(keys::StructureRoot), config.Read(keys::StructureRootVersion)}};
    const std::optional<TStartAssembly> choice =
        m_window.GetApiPluginManager().HasStartAssemblyEntry() ? AskPlugin(root) : Ask(root);
    if (choice)
        m_offersChoice = choice->offersChoice;
    return choice;
}

// Without a device there is no catalogue, so where the plug-in fails, our own window takes its place.
std::optional<TStartAssembly> TMainSelection::AskPlugin(const TStartAssembly& root)
{
    try {
        return m_window.GetApiPluginManager().GetStartAssembly(root);
    } catch (const NqException& failure) {
        HandleApplicationException(failure);
        return Ask(root);
    }
}

std::optional<TStartAssembly> TMainSelection::Ask(const TStartAssembly& root)
{
    if (!m_dialog)
        m_dialog = new TFormDlgEinstieg(&m_window);
    m_dialog->Load(root.node);
    const bool offersChoice = !m_dialog->IsAutoSelect();
    if (!m_dialog->Choose())
        return std::nullopt;
    return TStartAssembly{{m_dialog->GetSelectedNode(), m_dialog->GetSelectedVersion()}, offersChoice};
}

void TMainSelection::Reset()
{
    delete std::exchange(m_dialog, nullptr);
    m_offersChoice = true;
}
