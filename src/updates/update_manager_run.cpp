#include "configuration/config.h"
#include "exchange/archive.h"
#include "foundation/containers/string_lists.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "imports/prices/legacy_price_import.h"
#include "imports/prices/price_import.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/progress.h"
#include "interface/forms/waiting.h"
#include "updates/update_manager.h"
#include "updates/updates_keys.h"

#include <QPlainTextEdit>
#include <QPushButton>
#include <QScopeGuard>

using namespace std::chrono_literals;

namespace {

constexpr int knowledgeStep = 3;      // of the plug-ins
constexpr int progressInterval = 50;  // milliseconds
const QString line(54, u'*');

}  // namespace

void TFormupdateManager::btnStartUpdClick()
{
    if (m_isRunning)
        return;
    const TFileLock lock(m_importFolder, 0ms);
    if (!MayUseImportFolder(lock))
        return;
    m_isRunning = true;
    m_isCancelled = false;
    m_break->show();
    EnableControls();
    const auto end = qScopeGuard([this] {
        m_isRunning = false;
        m_break->hide();
        m_progress->hide();
        EnableControls();
    });
    m_messages->clear();
    SaveSwitches();
    if ((m_updates.HasKind("D") || m_updates.HasKind("P")) && !IsOnlyKnowledgeChosen())
        RunUpdates();
    if (m_updates.HasKind(knowledgeUpdate))
        SyncKnowledge();
}

void TFormupdateManager::BtnBreakClick()
{
    m_isCancelled = true;
    m_client.Cancel();
}

void TFormupdateManager::SyncKnowledge()
{
    AddMessage("!!Der Wissensabgleich wird gestartet");
    CallPluginUpdateHook(knowledgeStep);
    AddMessage("!!Aktualisierung abgeschlossen");
}

bool TFormupdateManager::CheckChoice(const QList<TArvUpdateItem>& chosen)
{
    const auto refuse = [this](const QString& message, const QString& box) {
        SetStatus(message);
        AddMessage(message);
        AddMessage("!!Abbruch!");
        ShowInfoMessage(box);
        return false;
    };
    QStringList numbers;
    for (const TArvUpdateItem& update : chosen)
        numbers += update.Number;
    if (GetConfig().Read(keys::AllUpdatesInOrder) && !CheckUpdateOrder(GetConfig(), m_updates, numbers)) {
        const QString text = chosen.isEmpty()
                                 ? BuildNoUpdateMessage(m_updates)
                                 : QString("!!Falsche Reihenfolge oder keine Aktualisierung gewählt!");
        return refuse(text, text);
    }
    return !chosen.isEmpty() ||
           refuse("!!Keine Aktualisierung gewählt!", "!!Bitte wählen Sie eine Aktualisierung aus");
}

void TFormupdateManager::RunUpdates()
{
    const QList<TArvUpdateItem> chosen = ChosenUpdates();
    if (!CheckChoice(chosen))
        return;
    AddMessage("!!Aktualisierung gestartet!");
    m_failure.clear();
    try {
        InstallUpdates(chosen);
    } catch (const NqException& error) {
        AddMessage(error.Text());
        m_failure = TranslateText(error.Text());
        m_isCancelled = true;
    }
    AddMessage(" ");
    AddMessage(line);
    AddMessage(m_isCancelled ? QString("!!Abbruch!") : QString("!!Import beendet!"));
    AddMessage(line);
    AddMessage(" ");
    if (m_failure.isEmpty())
        SetStatus(m_isCancelled ? QString("!!Abbruch!") : QString("!!OK"));
    else  // its message may have scrolled out of view
        SetStatus(m_failure.section(u'\n', 0, 0).trimmed());
    WriteLog();
}

// Each step looks whether the one before it was cancelled, or has failed.
void TFormupdateManager::InstallUpdates(const QList<TArvUpdateItem>& chosen)
{
    const QList<TChosenUpdate> plan = PlanUpdates(chosen, m_importFolder);
    Download(plan);
    if (!m_isCancelled)
        MakeUpdateFolders(plan);
    if (!m_isCancelled)
        UnzipUpdates(plan);
    const auto tellPlugins = [&](auto hook) {
        QStringList messages;
        for (const TChosenUpdate& update : plan)
            if (TAPIPluginManager* plugins = FindApiPluginManager(); plugins && !m_isCancelled)
                (plugins->*hook)(update.folder, messages);
        for (const QString& message : messages)
            AddMessage(message);
    };
    tellPlugins(&TAPIPluginManager::BeforeUpdateImport);
    if (!m_isCancelled)
        ImportUpdates(plan);
    tellPlugins(&TAPIPluginManager::AfterUpdateImport);
}

void TFormupdateManager::Download(const QList<TChosenUpdate>& plan)
{
    BindClient();
    QStringList archives;
    for (const TChosenUpdate& update : plan)
        if (!archives.contains(update.archive))
            archives += update.archive;
    for (const QString& archive : archives)
        m_client.AddJob(archive);
    m_client.OnFileDone = [&](int index) {
        const QString name = archives.value(index);
        AddMessage(WideFormat(TranslateText("!!Download %s %s"),
                              {ShortenEnd(m_importFolder + u'/' + name, 20), name}));
        SetStatus("!!Download erfolgreich");
    };
    m_client.Execute();
    m_client.OnFileDone = {};
    for (const QString& archive : archives)
        if (!m_isCancelled && !SafeFileExists(m_importFolder + u'/' + archive)) {
            AddMessage(WideFormat(TranslateText("!!Datei %s nicht auf dem Server gefunden"), {archive}));
            m_isCancelled = true;
        }
}

void TFormupdateManager::MakeUpdateFolders(const QList<TChosenUpdate>& plan)
{
    for (const TChosenUpdate& update : plan) {
        QString text = "!!Inhalt von Verzeichnis %s wurde gelöscht";
        if (QFileInfo(update.folder).isDir())
            ClearUpdateFolder(update.folder);
        else
            text = QDir().mkpath(update.folder) ? QString("!!Verzeichnis %s angelegt")
                                                : QString("!!Verzeichnis %s konnte nicht angelegt werden");
        AddMessage(WideFormat(TranslateText(text), {update.folder}));
    }
}

void TFormupdateManager::UnzipUpdates(const QList<TChosenUpdate>& plan)
{
    const auto cursor = CreateWaitCursor();
    AddMessage("!!Dateien werden entpackt");
    SetStatus("!!Dateien werden entpackt");
    for (const TChosenUpdate& update : plan) {
        const QString archive = m_importFolder + u'/' + update.archive;
        UnpackArchive(archive, update.folder, {}, [this](const TArchiveEntry& entry, qint64 done) {
            return ShowWorkProgress(done, entry.size);
        });
        if (m_isCancelled)
            return;
        AddMessage(WideFormat(TranslateText("!!Archiv %s entpackt!"), {archive}));
    }
    SetStatus("!!Dateien wurden entpackt");
}

bool TFormupdateManager::ShowWorkProgress(qint64 position, qint64 maximum)
{
    if (m_sinceProgress.isValid() && m_sinceProgress.elapsed() < progressInterval)
        return !m_isCancelled;
    m_progress->setVisible(position > 0);
    m_progress->SetMax(100);
    m_progress->SetPosition(maximum > 0 ? int(100 * position / maximum) : 0);
    LetMessagesThrough();
    m_sinceProgress.start();
    return !m_isCancelled;
}

void TFormupdateManager::ImportUpdates(const QList<TChosenUpdate>& plan)
{
    QList<TChosenUpdate> data;
    QList<TChosenUpdate> prices;
    for (const TChosenUpdate& update : plan)
        if (update.kind == "D" || update.kind == "P")
            (update.kind == "D" ? data : prices) += update;

    const auto cursor = CreateWaitCursor();
    TUpdateImports imports(GetConfig(), GetDbs());
    imports.OnMessage = [this](const QString& text) { AddMessage(text); };
    imports.OnProgress = [this](int position, int maximum) { return ShowWorkProgress(position, maximum); };
    imports.OnInstalled = [this](const TChosenUpdate&) {
        m_result.hasImported = true;
        ApplyDoneMarks();
    };
    const auto takeResult = qScopeGuard([&] { m_result.hasNewStructure |= imports.StructureChanged; });
    if (!data.isEmpty() && !imports.ImportDataUpdates(data))
        m_isCancelled = true;
    if (!prices.isEmpty() && !m_isCancelled)
        ImportPriceUpdates(prices);
}

void TFormupdateManager::ImportPriceUpdates(const QList<TChosenUpdate>& updates)
{
    TArvConfig& config = GetConfig();
    if (!config.Read(keys::WithPrices)) {
        m_failure = TranslateText("!!Preisoption nicht freigeschaltet");
        return AddMessage(m_failure);
    }
    for (const TChosenUpdate& update : updates) {
        const bool isImported = ImportPriceUpdate(update);
        AddMessage(isImported ? QString("!!Preisupdate erfolgreich") : QString("!!Fehler beim Preisupdate"));
        if (isImported)
            MarkUpdateDone(config, update.number);
        m_result.hasImported = true;
        config.Write(keys::UpdateIsNew, false);
        ApplyDoneMarks();
    }
}

bool TFormupdateManager::ImportPriceUpdate(const TChosenUpdate& update)
{
    const TArvConfig& config = GetConfig();
    const QString file = FirstMatchingFile(update.folder, "*.*");
    QStringList findings;
    bool isImported = false;
    try {
        if (file.isEmpty())
            findings += NoPricesFoundText();
        else
            isImported = RunPriceImport(*this, {file},
                                        {.logFileName = m_importFolder + "/price.log",
                                         .fillPriceWithText = config.Read(keys::TextForZeroPrice),
                                         .oldPriceFormat = config.Read(keys::PricesWithoutCountry)},
                                        &findings);
    } catch (const NqException& error) {
        findings += TranslateText(error.Text());
    }
    for (const QString& finding : findings)
        AddMessage(finding);
    if (!isImported && m_failure.isEmpty())
        m_failure = findings.isEmpty() ? TranslateText("!!Fehler beim Preisupdate") : findings.first();
    return isImported;
}

void TFormupdateManager::WriteLog() const
{
    const QString text = m_messages->toPlainText().replace(u'\n', "\r\n") + "\r\n";
    try {
        WriteTextToFile(m_importFolder + "/update.log", "\xEF\xBB\xBF" + text.toUtf8());
    } catch (const NqException& error) {  // the messages are in the window too
        LogFailure(error);
    }
}
