/*
 * Runs a database conversion behind a modal window that shows messages, a status line and a bar.
 * The first show queues Convert, which reopens the connection and lets ConvertOpenDatabase settle
 * what happens to the rows, pick the tables and hand the work to ConvertDatabase. The work runs in
 * the window's own thread, so Progress and AddMessage let messages through. Closing the window
 * meanwhile only sets a flag, which stops the work through the result of Progress. At the end the
 * window closes itself, or stays open to list the warnings.
 */
#include "quotation/conversion/conversion_window.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/transfer/table_conversion.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/translation.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/progress.h"
#include "interface/style/application.h"
#include "interface/style/looks.h"
#include "quotation/baskets/order_grid_form.h"
#include "quotation/conversion/database_conversion.h"
#include "quotation/conversion/table_selection.h"

#include <QCloseEvent>
#include <QListWidget>
#include <QScopedValueRollback>

bool RunConversionDialog(TArvForm& owner, const TConversionRequest& request)
{
    TKonvertDataBase window(owner, request);
    window.ShowModal();
    // The result of ShowModal says too little: after warnings the user leaves by a button that
    // gives ModalCancel, even when the conversion succeeded.
    return window.IsConverted();
}

TKonvertDataBase::TKonvertDataBase(TArvForm& owner, const TConversionRequest& request)
    : TArvForm(request.isOfQuotations ? MakeQuotationSession(owner) : owner.GetSession(), &owner),
      m_request(request),
      m_status(Named("Label1", new QLabel)),
      m_bar(Named("ProgressBar", new TNqProgressBar)),
      m_messages(Named("ListBox", new QListWidget))
{
    auto* layout = new TDialogLayout(*this, "!!Datenbank wird erstellt");
    layout->Fields().addStrut(Scaled(480));
    for (QWidget* field : QList<QWidget*>{m_messages, m_status, m_bar})
        layout->Fields().addWidget(field);
    m_messages->setFocusPolicy(Qt::NoFocus);
    m_end = Named("ButtonEnde", layout->AddButton("!!Abbruch", ModalCancel));
    KeepFromLateKeys(*m_end);
}

void TKonvertDataBase::showEvent(QShowEvent* event)
{
    TArvForm::showEvent(event);
    // std::exchange returns the old value, so the work starts once, however often the window is
    // shown again.
    if (!isWindow() || std::exchange(m_hasBegun, true))
        return;
    // Set before the queued call runs, so that a close in between already counts as a cancel.
    m_isRunning = true;
    QMetaObject::invokeMethod(this, &TKonvertDataBase::Convert, Qt::QueuedConnection);
}

void TKonvertDataBase::closeEvent(QCloseEvent* event)
{
    // Convert still uses the members of this window, so it may not close under the running work.
    // The close is refused and noted, and the next call of Progress returns false.
    if (m_isRunning) {
        m_isCancelled = true;
        event->ignore();
    } else {
        TArvForm::closeEvent(event);
    }
}

// Nobody else uses the connection meanwhile: it is a new one, of which no window has heard.
void TKonvertDataBase::Convert()
{
    TArvDbs& dbs = GetDbs();
    const bool wasConnected = dbs.IsConnected();
    {
        // Ends with this block, after the disconnect, so that the final SetConnected runs under
        // the former setting again.
        const QScopedValueRollback noConnectEvents(dbs.ConnectEventsEnabled, false);
        try {
            dbs.SetConnected(false);
            dbs.SetConnected(true);
            if (dbs.IsConnected())
                ConvertOpenDatabase();
            else
                AddMessage("!!Fehler oder Abbruch durch Benutzer");
        } catch (const std::exception& error) {
            // Handled here, so that the lines below still run. Without them m_isRunning would stay
            // set, and closeEvent would refuse every close.
            HandleApplicationException(error);
        }
        dbs.SetConnected(false);
    }
    dbs.SetConnected(wasConnected);
    m_isRunning = false;
    if (m_warnings.isEmpty())
        SetModalResult(m_isConverted ? ModalOk : ModalCancel);
    else
        ShowWarnings();
}

void TKonvertDataBase::ConvertOpenDatabase()
{
    TArvDbs& dbs = GetDbs();
    if (const TReplicationInfo replication = dbs.GetReplicationState();
        replication.publishes || replication.subscribes) {
        m_warnings += "!!Datenbank kann nicht erstellt werden, da eine Replikation aktiv ist";
        return;
    }
    // WithoutRows and KeepRows settle the question. AskForRows in a database without KATALOG asks
    // nothing and goes on without rows.
    bool keepsRows = m_request.mode == TConversionMode::KeepRows;
    if (m_request.mode == TConversionMode::AskForRows && dbs.TableExists(KATALOG)) {
        const int answer =
            ShowMessageDialog("!!Möchten Sie die Daten der Datenbank konvertieren?",
                              TPromptKind::Confirmation, PromptYes | PromptNo | PromptCancel, PromptYes);
        if (answer != ModalYes && answer != ModalNo)
            return;
        keepsRows = answer == ModalYes;
    }
    const std::optional<QStringList> tables = ChooseTables(keepsRows);
    if (!tables || m_isCancelled)
        return;
    if (m_request.beforeCreate)
        m_request.beforeCreate();
    m_isConverted = CreateWithRetry(GetConfig(), [&] {
        // Each attempt starts with an empty list, so that the warnings shown at the end belong to
        // the last one.
        m_warnings.clear();
        return ConvertDatabase(
            dbs, {.targetVersion = m_request.targetVersion,
                  .tables = *tables,
                  .keepsRows = keepsRows,
                  .onImport = m_request.onImport,
                  .onStep = [this](const QString& text) { AddMessage(text); },
                  .progress = [this](int position, int maximum,
                                     const QString& text) { return Progress(position, maximum, text); },
                  .warnings = &m_warnings});
    });
}

// Without rows, the user says which tables may lose theirs.
std::optional<QStringList> TKonvertDataBase::ChooseTables(bool keepsRows)
{
    const int version = m_request.targetVersion;
    if (keepsRows && m_request.letsUserChoose)
        return SelectTables(*this, {.caption = "!!Tabellen konvertieren", .targetVersion = version});
    if (!keepsRows && GetDbs().TableExists(KATALOG))
        return SelectTables(*this, {.caption = "!!Tabellen löschen",
                                    .targetVersion = version,
                                    .isChosen = false,
                                    .choosesChangedKinds = false});
    // Nobody is asked when rows are kept without a choice, or when there is no KATALOG. Every
    // listed table is then converted, whatever its isFree and isChosen say.
    QStringList tables;
    for (const TTableChoice& choice : ListTableChoices(*GetConfig().GetDataBaseDescription(),
                                                       GetConfig().BuildDataBaseDescription(version), true))
        tables += choice.name;
    return tables;
}

bool TKonvertDataBase::Progress(int position, int maximum, const QString& text)
{
    // A new QDeadlineTimer has already expired, so the first call draws at once. Later ones draw
    // at most every 100 ms: of calls at 0, 40 and 120 ms, the one at 40 is skipped. The last step
    // is drawn in any case, so that the bar ends full.
    if (m_pause.hasExpired() || position == maximum) {
        m_pause.setRemainingTime(100);  // milliseconds
        m_status->setText(text);
        m_bar->SetMax(std::max(maximum, 0));
        m_bar->SetPosition(position);
        LetMessagesThrough();
    }
    return !m_isCancelled;
}

void TKonvertDataBase::AddMessage(const QString& text)
{
    m_messages->addItem(TranslateText(text));
    // Making the newest row the current one scrolls the list down to it.
    m_messages->setCurrentRow(m_messages->count() - 1);
    LetMessagesThrough();
}

void TKonvertDataBase::ShowWarnings()
{
    // m_isRunning is false by now, so the button that cancelled the work before now closes the
    // window.
    m_status->hide();
    m_bar->hide();
    m_messages->clear();
    for (const QString& warning : std::as_const(m_warnings))
        m_messages->addItem(TranslateText(warning));
    m_end->setText(TranslateText("!!Schließen"));
    m_end->setDefault(true);
    ShowMessageDialog("!!Bei der Datenbankerstellung sind Warnungen/Fehler aufgetreten", TPromptKind::Warning,
                      PromptOk);
}
