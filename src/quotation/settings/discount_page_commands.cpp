// TFormConfigRabatt: its buttons and menus.
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "quotation/quotation_keys.h"
#include "quotation/settings/discount_page.h"
#include "quotation/settings/group_header.h"

#include <QCheckBox>

namespace {

const QString discountFiles = "!!Rabatt-Dateien(*.csv)|*.csv|Rabatt-Dateien(*.xml)|*.xml";
const QStringList extensions = {"csv", "xml"};

bool IsXmlName(const QString& fileName) { return ExtractExtNoDot(fileName).toLower() == extensions[1]; }

// Asks for a name until it is free. None when the user cancels or keeps the present one.
std::optional<QString> AskForName(const QString& caption, const QString& present,
                                  const std::function<bool(const QString& name)>& isTaken)
{
    std::optional<QString> name = present;
    while ((name = ShowInputDialog(caption, "!!Bezeichnung", *name))) {
        name = name->trimmed();
        if (name->isEmpty() || name == present)
            return std::nullopt;
        if (!isTaken(*name))
            return name;
        ShowErrorMessage("!!Der Name existiert schon");
    }
    return std::nullopt;
}

bool ConfirmDeleting(const QString& question, const QString& name)
{
    return ShowMessageDialog(TranslateText(question) + u'\n' + name, TPromptKind::Confirmation,
                             PromptYes | PromptNo, PromptNo) == ModalYes;
}

}  // namespace

std::optional<QString> TFormConfigRabatt::AskForCategory(const QString& present) const
{
    return AskForName("!!Bezeichnung für Material-Kategorie", present,
                      [this](const QString& name) { return m_table.IndexOfCategory(name) >= 0; });
}

std::optional<QString> TFormConfigRabatt::AskForGroup(const QString& present) const
{
    return AskForName("!!Bezeichnung für Discount-Gruppe", present,
                      [this](const QString& name) { return m_groupHeader->Captions().contains(name); });
}

void TFormConfigRabatt::AddCategory()
{
    if (const auto name = AskForCategory({})) {
        m_table.NewCategory(*name);
        ShowTable();
        m_grid->SelectRow(m_table.Count() - 1);
    }
}

void TFormConfigRabatt::RenameCategory()
{
    TRabattCategory& category = m_table.GetCategory(m_grid->GetSelectedRow());
    category.MatCategory = AskForCategory(category.MatCategory).value_or(category.MatCategory);
    m_grid->Refresh();
}

void TFormConfigRabatt::DeleteCategory()
{
    const int row = m_grid->GetSelectedRow();
    if (!ConfirmDeleting("!!Diese Materialkategorie mit allen ihren Rabatten löschen?",
                         m_table.GetCategory(row).MatCategory))
        return;
    m_table.Delete(row);
    ShowTable();
    m_grid->GoOnBesideDeleted(row);
}

void TFormConfigRabatt::AddGroup()
{
    if (const auto name = AskForGroup({})) {
        for (int i = 0; i < m_table.Count(); ++i)
            m_table.GetCategory(i).AddRate(*name, 0, 0);
        ShowTable();
        SelectGroup(int(m_groups.size()) - 1);
    }
}

void TFormConfigRabatt::RenameGroup()
{
    const int group = CurrentGroup();
    const QString oldName = m_groups.at(group);
    if (const auto name = AskForGroup(oldName)) {
        m_table.RenameGroup(group, *name);
        for (QString& present : m_storedGroups)
            if (present == oldName)
                present = *name;
        if (!m_isHost)
            WriteSettings();  // the customers follow at once: another group may soon get the old name
        ShowTable();
    }
}

void TFormConfigRabatt::DeleteGroup()
{
    const int group = CurrentGroup();
    if (!ConfirmDeleting("!!Diese Rabattgruppe mit ihren Rabatten in allen Kategorien löschen?",
                         m_groups.at(group)))
        return;
    m_table.DeleteGroup(m_groups.at(group));
    ShowTable();
    SelectGroup(std::max(group - 1, 0));
}

std::optional<TRabattsatzRecs> TFormConfigRabatt::ReadTable(const QString& fileName, bool replaces) const
{
    TRabattsatzRecs table = m_table;
    if (IsXmlName(fileName)) {
        TRabattsatzRecs stored;
        stored.LoadFromFile(fileName, keys::KeysOf(m_kind).discounts);
        if (stored.Count() == 0)
            return std::nullopt;
        if (replaces)
            return stored;
        table.Merge(stored);
        return table;
    }
    const bool isTable = table.ImportFromText(fileName, u'\t', m_isHost, replaces);
    return isTable && !table.GetGroupNames().isEmpty() ? std::optional(table) : std::nullopt;
}

void TFormConfigRabatt::LoadFile()
{
    const std::optional<QString> fileName = ShowFileDialog({.filter = discountFiles});
    if (!fileName)
        return;
    const int answer =
        ShowMessageDialog("!!Wollen Sie die vorhandenen Einträge löschen?", TPromptKind::Confirmation,
                          PromptYes | PromptNo | PromptCancel, PromptNo);
    if (answer == ModalCancel)
        return;
    try {
        const std::optional<TRabattsatzRecs> table = ReadTable(*fileName, answer == ModalYes);
        if (!table)
            throw NqException("!!Diese Datei enthält keine Rabatte für die Kategorien des Katalogs.");
        m_table = *table;
    } catch (const NqException& error) {
        ShowErrorMessage(error.Text());
        return;
    }
    m_usesLimits->setChecked(m_table.UseLimit);
    ShowTable();
}

void TFormConfigRabatt::SaveFile()
{
    int chosenFilter = 0;
    std::optional<QString> fileName = ShowSaveFileDialog({.filter = discountFiles}, &chosenFilter);
    if (!fileName)
        return;
    if (!extensions.contains(ExtractExtNoDot(*fileName).toLower())) {
        *fileName += u'.' + extensions.value(chosenFilter);
        if (SafeFileExists(*fileName) && ShowMessageDialog("!!Datei vorhanden", TPromptKind::Confirmation,
                                                           PromptOk | PromptCancel) != ModalOk)
            return;
    }
    const auto cursor = CreateWaitCursor();
    if (IsXmlName(*fileName))
        m_table.SaveToFile(*fileName, keys::KeysOf(m_kind).discounts);
    else
        m_table.ExportToText(*fileName, u'\t');
}
