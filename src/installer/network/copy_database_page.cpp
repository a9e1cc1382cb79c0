/*
 * Moves the database by way of a folder of XML files while the installer shows this page.
 * StartWork creates m_move, which holds the configuration and database that the transfers and the
 * wizard work with. The server project is opened, the user chooses the server in a wizard, and
 * then the export and the import follow. Success and failure both end in Finish, which releases
 * m_move and tells the host where to go on.
 */
#include "installer/network/copy_database_page.h"

#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/network/network_wizard.h"
#include "installer/network/transfer_forms.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QBoxLayout>
#include <QScopedValueRollback>
#include <QTimer>

TCopyDbDLG::TCopyDbDLG(TArvForm& owner, TInstHost& host)
    : TInstBaseForm(owner, host, "!!Netzwerk"),
      m_transferPanel(Named("PanelDlg", new QWidget))
{
    SetHeadline("!!Kopieren");
    SetInfo("!!%s wird auf Ihrem System installiert.");
    m_message = Named("lb_Message", AddText());
    SetTextKind(*m_message, TTextKind::Headline);
    m_folder = Named("Lb_Pfade", AddText());
    m_database = Named("Lb_Database", AddText());
    MakeTightLayout<QVBoxLayout>(m_transferPanel);
    Content().addSpacing(Scaled(16));
    Content().addWidget(m_transferPanel);
    Content().addStretch();
}

TCopyDbDLG::~TCopyDbDLG() = default;

void TCopyDbDLG::Prepare()
{
    for (QLabel* label : {m_message, m_folder, m_database})
        label->clear();
    m_host.SetButtonState(TInstButtonState::OnlyAbortVisible);
}

void TCopyDbDLG::StartWork()
{
    // The work runs once, even if the page is started again.
    if (std::exchange(m_hasStarted, true))
        return;
    m_move = std::make_unique<TServerMove>(Parameters(), m_host.Run().serverLogin);
    m_isBusy = true;
    ExportDatabase();
}

void TCopyDbDLG::RequestAbort()
{
    // There is something to abort only while an export or import is running.
    if (m_transfer)
        m_transfer->RequestAbort();
}

// The session points into m_move, so it must not be used after Finish has released that.
TArvSession TCopyDbDLG::ServerSession()
{
    TArvSession session = GetSession();
    session.config = &m_move->config;
    session.dbs = &m_move->dbs;
    return session;
}

void TCopyDbDLG::ExportDatabase()
{
    const auto exportAll = [this](const QString& folder) {
        TExportDataBaseToXML transfer(ServerSession(), this);
        ShowTransfer(transfer, "!!Daten werden exportiert", "!!Export-Verzeichnis:");
        // The transfer lives only in this function. The rollback resets the pointer even after an
        // exception, so RequestAbort never meets a dead form.
        const QScopedValueRollback<TTransferForm*> running(m_transfer, &transfer);
        // A true from ExportToFolder means there are no row counts to hand on.
        return transfer.ExportToFolder(folder) ? std::nullopt : std::optional(transfer.RowCounts());
    };
    // The steps depend on each other, and the first that fails skips the rest. The import starts
    // from the event loop, once this function has returned.
    if (m_move->OpenServerProject() && ChooseServer() && m_move->Export(exportAll))
        QTimer::singleShot(0, this, &TCopyDbDLG::ImportDatabase);
    else
        Finish(false);
}

// Shows the wizard in place of the installer's window, not over it.
bool TCopyDbDLG::ChooseServer()
{
    QWidget* installer = window();
    installer->hide();
    // This text stands unless an exception brings its own.
    QString failure = "!!Fehler oder Abbruch durch Benutzer";
    bool isDone = false;
    try {
        isDone =
            ShowNetworkInstallWizard(ServerSession(), *this, m_move->ExportFolder, m_move->agreedCatalogue);
    } catch (const NqException& error) {
        failure = error.Text();
    }
    installer->show();
    return isDone || m_move->Fail({}, failure);
}

void TCopyDbDLG::ImportDatabase()
{
    const auto importAll = [this](const QString& folder, int dataVersion, const QStringList& keptTables) {
        TImportDataBaseFromXML transfer(ServerSession(), this);
        ShowTransfer(transfer, "!!Daten werden importiert", "!!Import-Verzeichnis:");
        const QScopedValueRollback<TTransferForm*> running(m_transfer, &transfer);
        // Here too the result is turned round: true from ImportFromFolder counts as failure.
        return !transfer.ImportFromFolder(folder, dataVersion, keptTables);
    };
    Finish(m_move->Import(importAll));
}

void TCopyDbDLG::ShowTransfer(TTransferForm& transfer, const QString& message, const QString& folderCaption)
{
    m_message->setText(TranslateText(message));
    m_folder->setText(TranslateText(folderCaption) + u' ' + m_move->ExportFolder);
    m_database->setText(TranslateText("!!Datenbanktyp") + u' ' + m_move->config.GetDatabaseType());
    transfer.EmbedProgress(m_transferPanel);
}

void TCopyDbDLG::Finish(bool isDone)
{
    // The way back needs m_move, so it comes before the reset.
    if (!isDone)
        m_move->ReturnToServer();
    m_isBusy = false;
    m_move.reset();
    // The result is stored before the host moves on, so that what follows can read it.
    m_host.Run().hasMoved = isDone;
    if (isDone)
        m_host.GoNext();
    else
        m_host.AppendFailurePages();
}
