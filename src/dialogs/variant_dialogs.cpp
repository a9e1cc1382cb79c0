/*
 * Offers two lists of configuration variants. TFormDlgSelectKonfig, a modal dialog, works on whole
 * variants: it adds and deletes them, and returns the chosen name. TFormSelectKonfig, a panel, is
 * about the single key NqKKey: it lists the variants that hold that key, after a first row for the
 * standard configuration, and uses the dialog to choose further ones. Such a choice waits in
 * m_pendingNames until the configuration has the key for it. Both rebuild their list from the
 * configuration after a change and then select a row again, which also updates the buttons.
 */
#include "dialogs/variant_dialogs.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "foundation/text/translation.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

#include <QPushButton>
#include <QRegularExpression>

namespace {

QString KeyOfVariant(const QString& name) { return ChildKey(keys::VariantsSection, name); }

// Until it is a name that a key can have; empty when the user gives up.
QString AskForNewName()
{
    static const QRegularExpression rule(QRegularExpression::anchoredPattern("[A-Za-z][A-Za-z0-9_.-]*"));
    // The name lives across the rounds, so a refused one is offered again for correction. "a b" is
    // refused for its blank, "1a" for its first character, and "a.1" is accepted.
    for (QString name;;) {
        name = ShowInputDialog("!!Konfiguration", "!!Geben Sie den Namen der neuen Konfiguration ein:", name)
                   .value_or(QString());
        if (name.isEmpty() || rule.match(name).hasMatch())
            return name;
        if (name[0].isDigit())
            ShowErrorMessage("!!Der Name muss mit einem der Zeichen \"a..z, A..Z\" beginnen");
        else
            ShowErrorMessage("!!Die angegebene Bezeichnung ist nicht erlaubt. Es sind nur die Zeichen "
                             "\"a..z, A..Z, 0..9\", sowie \"_\" und \"-\" erlaubt");
    }
}

bool ConfirmDeleting(const QString& warning = {})
{
    const QString question = warning + TranslateText("!!Möchten Sie die Konfiguration wirklich löschen?");
    return ShowMessageDialog(question, TPromptKind::Confirmation, PromptYes | PromptNo, PromptNo) == ModalYes;
}

QString WarningAboutWholeVariant()
{
    const QStringList areas = {"!!Import",
                               "!!Export",
                               "!!Grundeinstellungen",
                               "!!Sprachen",
                               "!!Stückliste",
                               "!!Anzeige 3D",
                               "!!Zusatzinformationen",
                               "!!Notizen",
                               "!!Filter",
                               "!!Preise",
                               "!!Suche",
                               "!!Bestellsystem",
                               "!!Installation",
                               "!!Viewer"};
    QString text =
        TranslateText(
            "!!Die Konfiguration wird vollständig gelöscht! Dies kann sich an folgenden Stellen auswirken:") +
        "\r\n\r\n";
    for (const QString& area : areas)
        text += "\t- " + TranslateText(area) + "\r\n";
    return text + "\r\n\r\n";
}

TNqStringGrid* MakeList()
{
    auto* list = new TNqStringGrid;
    list->setObjectName("ListBox");
    list->SetMultiSelect(false);
    list->setMinimumSize(Scaled(280), Scaled(6 * Measure::Row));
    return list;
}

// The list, and beside it the two buttons that change it. The result is the second one.
template <typename TForm>
QPushButton* AddListAndButtons(QBoxLayout& layout, TNqStringGrid& list, TForm& form, void (TForm::*add)(),
                               void (TForm::*remove)())
{
    // The caller keeps this button, because deleting depends on the selection, while adding is
    // possible at any time.
    QPushButton* deleting = MakeButton("ButtonDelete", "!!Löschen...", &form, remove);
    auto* buttons = new QVBoxLayout;
    buttons->addWidget(MakeButton("ButtonNew", "!!Neu...", &form, add));
    buttons->addWidget(deleting);
    buttons->addStretch();
    auto* sides = new QHBoxLayout;
    sides->addWidget(&list, 1);
    sides->addLayout(buttons);
    layout.addLayout(sides);
    return deleting;
}

void ShowNames(TNqStringGrid& list, const QStringList& names)
{
    list.SetRowCount(0);
    for (const QString& name : names)
        list.AddItem({name});
}

}  // namespace

TFormDlgSelectKonfig::TFormDlgSelectKonfig(TArvForm* owner) : TArvForm(owner), m_list(MakeList())
{
    auto* layout = new TDialogLayout(*this, "!!Wählen Sie die gewünschte Konfiguration");
    layout->Heading().setText("!!Konfiguration wählen");
    m_delete = AddListAndButtons(layout->Fields(), *m_list, *this, &TFormDlgSelectKonfig::ButtonNewClick,
                                 &TFormDlgSelectKonfig::ButtonDeleteClick);
    m_ok = layout->AddOkAndCancel();
    m_ok->setObjectName("ButtonOK");
    connect(m_list, &TNqStringGrid::SelectionChanged, this, &TFormDlgSelectKonfig::UpdateButtons);
    // Activating a row works like pressing OK. QPushButton::click does nothing on a disabled
    // button, so an empty selection can't get through this way.
    connect(m_list, &TNqStringGrid::CellActivated, m_ok, &QPushButton::click);
    // Needs m_ok and m_delete, which UpdateButtons uses, so it can't come earlier.
    RefreshList(0);
    m_list->setFocus();
}

QString TFormDlgSelectKonfig::SelectConfigurationName(TArvForm& owner)
{
    TFormDlgSelectKonfig dialog(&owner);
    return dialog.ShowModal() == ModalOk ? dialog.GetSelectedName() : QString();
}

QString TFormDlgSelectKonfig::GetSelectedName() const
{
    const TNqGridItem* item = m_list->GetSelectedItem();
    return item ? item->GetText() : QString();
}

void TFormDlgSelectKonfig::RefreshList(int selected)
{
    ShowNames(*m_list, GetConfig().GetVariantNames());
    // std::clamp needs a lower bound that isn't above the upper one, which an empty list would
    // break. Otherwise -1 becomes row 0, and a number past the end becomes the last row.
    if (m_list->RowCount() > 0)
        m_list->SelectRow(std::clamp(selected, 0, m_list->RowCount() - 1));
    UpdateButtons();
}

void TFormDlgSelectKonfig::UpdateButtons()
{
    for (QPushButton* button : {m_ok, m_delete})
        button->setEnabled(!GetSelectedName().isEmpty());
}

void TFormDlgSelectKonfig::ButtonNewClick()
{
    const QString name = AskForNewName();
    if (name.isEmpty())
        return;
    const auto cursor = CreateWaitCursor();
    GetConfig().AddVariant(name);
    RefreshList(int(GetConfig().GetVariantNames().indexOf(name)));
}

void TFormDlgSelectKonfig::ButtonDeleteClick()
{
    const QString name = GetSelectedName();
    if (name.isEmpty() || !ConfirmDeleting(WarningAboutWholeVariant()))
        return;
    const auto cursor = CreateWaitCursor();
    GetConfig().DeleteVariant(name);
    // Goes to the row above the deleted one: from row 3 to 2, and from row 0 by way of -1 to 0
    // again.
    RefreshList(m_list->GetSelectedRow() - 1);
}

TFormSelectKonfig::TFormSelectKonfig(TArvForm* owner) : TArvForm(owner), m_list(MakeList())
{
    SetCaption("!!Wählen Sie die gewünschte Konfiguration");
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(new THeading("!!Konfiguration wählen", TTextKind::Headline));
    m_delete = AddListAndButtons(*layout, *m_list, *this, &TFormSelectKonfig::ButtonNewClick,
                                 &TFormSelectKonfig::ButtonDeleteClick);
    // Translates what is shown. GetText still gives the stored text, which SelectName compares and
    // GetSelectedName returns.
    m_list->OnTextNeeded = [](TNqGridItem& row, int) { return TranslateText(row.GetText()); };
    connect(m_list, &TNqStringGrid::SelectionChanged, this, &TFormSelectKonfig::UpdateButtons);
    UpdateButtons();
}

void TFormSelectKonfig::CheckKey() const
{
    if (NqKKey.isEmpty())
        throw std::logic_error("Error: TFormSelectKonfig variable NqKKey must not be empty");
}

void TFormSelectKonfig::RefreshList()
{
    CheckKey();
    // Read before ShowNames empties the grid, to select the same name again at the end.
    const QString selected = GetSelectedName();
    QStringList names = {"!![ Standardkonfiguration ]"};
    for (const QString& name : GetConfig().GetVariantNames()) {
        if (GetConfig().KeyExists(ChildKey(KeyOfVariant(name), NqKKey))) {
            names += name;
            // The variant now has its own copy, so it is no longer pending; left there, it would
            // be listed twice.
            m_pendingNames.removeAll(name);
        }
    }
    ShowNames(*m_list, names + m_pendingNames);
    SelectName(selected);
}

QString TFormSelectKonfig::GetSelectedName() const
{
    // Row 0, the standard configuration, gives an empty name, so its caption can't be taken for a
    // variant.
    return m_list->GetSelectedRow() > 0 ? m_list->GetSelectedItem()->GetText() : QString();
}

void TFormSelectKonfig::SelectName(const QString& name)
{
    // Searches upwards and stops at row 0, so an empty or unknown name selects the standard
    // configuration. Before the first RefreshList the list is empty, row is -1 and nothing is
    // selected.
    int row = m_list->RowCount() - 1;
    while (row > 0 && m_list->Row(row).GetText() != name)
        --row;
    if (row >= 0)
        m_list->SelectRow(row);
    UpdateButtons();
}

void TFormSelectKonfig::UpdateButtons() { m_delete->setEnabled(m_list->GetSelectedRow() > 0); }

void TFormSelectKonfig::ButtonNewClick()
{
    CheckKey();
    const QString name = TFormDlgSelectKonfig::SelectConfigurationName(*this);
    // A variant that already has the key is added as well, but RefreshList takes it out again.
    if (!name.isEmpty() && !m_pendingNames.contains(name))
        m_pendingNames += name;
    RefreshList();  // the dialog may have deleted some
    if (!name.isEmpty())
        SelectName(name);
}

void TFormSelectKonfig::ButtonDeleteClick()
{
    CheckKey();
    const QString name = GetSelectedName();
    if (name.isEmpty() || !ConfirmDeleting())
        return;
    const auto cursor = CreateWaitCursor();
    TUpdateGuard update(GetConfig());
    // Deletes this one key within the variant, not the whole variant as the dialog does with
    // DeleteVariant.
    GetConfig().DeleteKey(ChildKey(KeyOfVariant(name), NqKKey));
    GetConfig().PruneInvalidVariantKeys(KeyOfVariant(name));
    update.Commit();
    // A pending variant has no copy to delete, and leaves the list through this line. RefreshList
    // then no longer finds the name and selects the first row.
    m_pendingNames.removeAll(name);
    RefreshList();
}
