/*
 * Shows and stores the settings of SQL Server, and asks for the choices in two of its lists when
 * they are needed. The constructor builds the controls, connects them and then calls LoadSettings;
 * SaveSettings reads them back. Dropping down a list runs a fill function through TLateList, so
 * that slow queries wait until somebody wants the answer. m_login and m_hasDatabases belong to the
 * server that is shown: ServerChanged resets both, FillDatabases sets them, and SaveSettings hands
 * the login to the database if it has brought a list.
 */
#include "dialogs/sql_server_dialog.h"

#include "drivers/server_lists.h"
#include "drivers/server_settings.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "interface/edits/float_spin_edit.h"
#include "sql/stored_login.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGuiApplication>
#include <QScopeGuard>
#include <QStandardItemModel>

namespace {

// Calls OnDropDown before the popup opens, so that the items it adds are already there. OnDropDown
// must be set by then, since an empty std::function throws when it is called.
class TLateList : public QComboBox
{
public:
    std::function<void()> OnDropDown;

    void showPopup() override
    {
        OnDropDown();
        QComboBox::showPopup();
    }
};

void SetItems(QComboBox& list, const QStringList& items)  // the text stays
{
    // Clearing an editable box also clears its text. Without the blocker, currentTextChanged would
    // reach ServerChanged while the server list is being filled, and the login would be lost.
    const QSignalBlocker blocker(list);
    const QString text = list.currentText();
    list.clear();
    list.addItems(items);
    // With the text "B" and the items A and B, this selects row 1. A text that isn't among them
    // gives -1, which empties the edit field, so the text is set once more below.
    list.setCurrentIndex(int(items.indexOf(text)));
    list.setEditText(text);
}

QStringList WaitFor(const std::function<QStringList()>& list)
{
    QGuiApplication::setOverrideCursor(Qt::WaitCursor);
    const auto restore = qScopeGuard(&QGuiApplication::restoreOverrideCursor);
    return list();
}

}  // namespace

TDialogADOMSSQLConfig::TDialogADOMSSQLConfig(TArvDbsNat& database, TNqForm* owner)
    : TServerConfigureForm(database, owner, "!!MS-SQL-Datenbank konfigurieren"),
      OnListServers([] { return LoadAvailableServers(); }),
      OnListDatabases(LoadAvailableDatabases),
      m_networkLibrary(new QComboBox)
{
    AddSection("!!Konfigurationsdaten");
    m_server = AddList("!!Server:", "cbxDataSource", [this] { FillServers(); });
    m_databaseName = AddList("!!Datenbank:", "cbxInitialCatalog", [this] { FillDatabases(); });
    AddLoginInfoButton(TSqlServerSettings::typeName);
    AddCodings(TNqPersistStringType::pstWideString);

    AddSection("!!Erweitert");
    m_networkLibrary->setObjectName("cbxNetworkLibrary");
    for (const TNetworkLibrary& library : NetworkLibraries())
        m_networkLibrary->addItem(TranslateText(library.caption), library.code);
    Rows().addRow("!!Netzbibliothek:", m_networkLibrary);
    m_usesAccount = AddCheckBox("!!NT-Sicherheit verwenden", "cbxUseNTSecurity");
    m_maxRows = AddMaxTransactionRows();

    for (QComboBox* list : {m_server, m_networkLibrary})
        connect(list, &QComboBox::currentTextChanged, this, &TDialogADOMSSQLConfig::ServerChanged);
    LoadSettings();
}

QComboBox* TDialogADOMSSQLConfig::AddList(const QString& caption, const QString& name,
                                          const std::function<void()>& fill)
{
    auto* list = new TLateList;
    list->setObjectName(name);
    list->setEditable(true);
    list->setInsertPolicy(QComboBox::NoInsert);
    list->OnDropDown = fill;
    Rows().addRow(caption, list);
    return list;
}

void TDialogADOMSSQLConfig::RefreshTexts()
{
    for (int i = 0; i < m_networkLibrary->count(); ++i)
        m_networkLibrary->setItemText(i, TranslateText(NetworkLibraries()[size_t(i)].caption));
}

void TDialogADOMSSQLConfig::LoadSettings()
{
    const TSqlServerSettings settings = TSqlServerSettings::Load(Settings());
    ShowCoding(settings.persistStringType, !FixUtf8);
    const bool isUnicode = settings.persistStringType == TNqPersistStringType::pstWideString;
    for (QAbstractButton* coding : Codings().buttons())
        coding->setEnabled(!isUnicode || coding->isChecked());  // there is no way back
    m_networkLibrary->setCurrentIndex(m_networkLibrary->findData(settings.networkLibrary));
    m_usesAccount->setChecked(settings.useNTSecurity);
    m_server->setEditText(settings.dataSource);
    m_databaseName->setEditText(settings.initialCatalog);
    m_maxRows->setValue(settings.maxTransactionRows);
    // setEditText emits nothing if the text is the same as before, so the login and the database
    // list are reset here in any case.
    ServerChanged();
}

bool TDialogADOMSSQLConfig::SaveSettings()
{
    // Starts from the stored settings, so that a value without a control here survives saving.
    TSqlServerSettings settings = TSqlServerSettings::Load(Settings());
    settings.persistStringType = ChosenCoding();
    settings.dataSource = m_server->currentText().trimmed();
    settings.initialCatalog = m_databaseName->currentText().trimmed();
    if (m_networkLibrary->currentIndex() >= 0)  // one that we don't know stays
        settings.networkLibrary = m_networkLibrary->currentData().toString();
    settings.useNTSecurity = m_usesAccount->isChecked();
    settings.maxTransactionRows = m_maxRows->WholeNumber();
    return WhileClosed([&] {
        settings.Save(Settings());
        if (m_hasDatabases)  // the server has accepted it
            Database().SetLogin(m_login);
    });
}

// Another server is asked for its databases with a login of its own.
void TDialogADOMSSQLConfig::ServerChanged()
{
    const bool isOurs = m_server->currentText() == TSqlServerSettings::Load(Settings()).dataSource;
    m_login = isOurs ? Database().GetLogin() : TLogin();
    m_hasDatabases = false;
    SetItems(*m_databaseName, {});
}

void TDialogADOMSSQLConfig::FillServers()
{
    // An empty result leaves the count at 0, so the next drop-down asks again; a list with entries
    // is kept.
    if (m_server->count() == 0)
        SetItems(*m_server, WaitFor(OnListServers));
}

void TDialogADOMSSQLConfig::FillDatabases()
{
    const QString server = m_server->currentText().trimmed();
    // EnsureLogin comes last because it may open a dialog, which is pointless without a server or
    // with the list already there.
    if (server.isEmpty() || m_hasDatabases || !EnsureLogin())
        return;
    try {
        SetItems(*m_databaseName, WaitFor([&] { return OnListDatabases(server, m_login); }));
        m_hasDatabases = m_databaseName->count() > 0;
    } catch (const NqException& error) {
        // The notice is an item too, but m_hasDatabases is still false here, so the next drop-down
        // tries again. It is disabled, so that it can't be picked as a database name.
        SetItems(*m_databaseName, {TranslateText("!!<Datenbanken nicht bestimmbar>")});
        QStandardItem* notice = static_cast<QStandardItemModel*>(m_databaseName->model())->item(0);
        notice->setEnabled(false);
        notice->setToolTip(TranslateText(error.Text()));
    }
    if (!m_hasDatabases)
        m_login = {};  // the next attempt asks again
}

bool TDialogADOMSSQLConfig::EnsureLogin()
{
    if (m_usesAccount->isChecked()) {
        m_login = {};
        return true;
    }
    if (m_login.user.isEmpty()) {
        const QString type = TranslateText("!!Microsoft SQL-Server über ADO");
        // Cancelling gives an empty login, which the last line reports as false.
        m_login = LoginDialogServer(type, m_server->currentText(), "master", {}).value_or(TLogin());
    }
    return !m_login.user.isEmpty();
}
