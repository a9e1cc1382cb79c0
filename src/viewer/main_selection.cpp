/*
 * Lets a plug-in or the viewer's own dialog pick the structure node to show. Choose reads the root
 * from the configuration and hands it to AskPlugin if a plug-in offers an entry for this,
 * otherwise to Ask. AskPlugin itself ends in Ask when the plug-in's answer can't be used. The
 * dialog is made at the first Ask and kept until Reset.
 */
#include "viewer/main_selection.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "interface/style/application.h"
#include "viewer/start_selection.h"
#include "viewer/viewer_keys.h"

bool HasPages(TArvDbs& dbs, const TStructureNode& node)
{
    const TArvRecords rows =
        dbs.ReadRecords(STRUKT, {{STRUKT::S_KNOTEN, node.number}, {STRUKT::S_VER, node.version}});
    // One row of kind K or D is enough; a node without rows has no pages.
    return std::ranges::any_of(rows, [](const TArvRecord& row) {
        const QString kind = row.GetValue(STRUKT::S_TYP);
        return kind == u"K" || kind == u"D";
    });
}

bool TMainSelection::Exists() const
{
    const TArvConfig& config = m_window.GetConfig();
    // Either key alone is enough, so a root with a number but no version counts, too.
    return !config.Read(keys::StructureRoot).isEmpty() || !config.Read(keys::StructureRootVersion).isEmpty();
}

std::optional<TStartAssembly> TMainSelection::Choose()
{
    const TArvConfig& config = m_window.GetConfig();
    const TStartAssembly root = {{config.Read(keys::StructureRoot), config.Read(keys::StructureRootVersion)}};
    const std::optional<TStartAssembly> choice =
        m_window.GetApiPluginManager().HasStartAssemblyEntry() ? AskPlugin(root) : Ask(root);
    // After a cancel, m_offersChoice keeps its former value.
    if (choice)
        m_offersChoice = choice->offersChoice;
    return choice;
}

// Without a device there is no catalogue, so where the plug-in fails, our own window takes its place.
std::optional<TStartAssembly> TMainSelection::AskPlugin(const TStartAssembly& root)
{
    try {
        const std::optional<TStartAssembly> choice = m_window.GetApiPluginManager().GetStartAssembly(root);
        // An empty choice is a cancel and goes back as such, without our dialog opening after it.
        if (!choice || HasPages(m_window.GetDbs(), choice->node))
            return choice;
        LogFailure("A plug-in has chosen the device \"" + choice->node.number + u' ' + choice->node.version +
                   "\", which has no pages");
    } catch (const NqException& failure) {
        HandleApplicationException(failure);
    }
    return Ask(root);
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
    // The pointer is cleared as well, so that the next Ask makes a new dialog.
    delete std::exchange(m_dialog, nullptr);
    m_offersChoice = true;
}
