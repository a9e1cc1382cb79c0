#include "updates/update_run.h"

#include "configuration/config.h"
#include "database/last_prices.h"
#include "exchange/archive.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "imports/prices/legacy_price_import.h"
#include "imports/prices/price_import.h"
#include "imports/prices/price_importer.h"
#include "interface/forms/waiting.h"
#include "updates/attached_updates.h"
#include "updates/update_database.h"
#include "updates/update_files.h"
#include "updates/updates_keys.h"
#include "updates/web_client.h"

#include <QScopeGuard>
#include <algorithm>

namespace {

const QString line(54, u'*');

// Error codes of the transfer client
constexpr int fileMissing = 2;
constexpr int pageMissing = 404;

QList<TChosenUpdate> OfKind(const QList<TChosenUpdate>& plan, TUpdateKind kind)
{
    QList<TChosenUpdate> updates;
    for (const TChosenUpdate& update : plan)
        if (update.kind == kind)
            updates += update;
    const bool areDated =
        std::ranges::all_of(updates, [](const TChosenUpdate& update) { return update.date.isValid(); });
    if (kind == TUpdateKind::Prices && areDated)  // their numbers may begin anew
        std::ranges::stable_sort(updates, {}, &TChosenUpdate::date);
    return updates;
}

// What is installed counts, also while the server is away: who shows the catalogue attaches it later.
std::unique_ptr<TArvConfig> AttachNewParts(TArvConfig& catalogue, TArvDbs& dbs)
{
    try {
        return AttachUpdates(catalogue, dbs);
    } catch (const TConnectionCut& error) {
        LogFailure("The new parts are not attached for their prices", error);
        return {};
    }
}

}  // namespace

TUpdateRun::TUpdateRun(TArvConfig& catalogue, TArvDbs& dbs, TNqWebClient& client, const QString& importFolder)
    : m_config(catalogue),
      m_dbs(dbs),
      m_client(client),
      m_importFolder(importFolder),
      m_lastUpdates(ReadLastUpdates(dbs))
{}

void TUpdateRun::Cancel()
{
    m_isCancelled = true;
    m_client.Cancel();
}

TUpdateRunResult TUpdateRun::Install(const QList<TArvUpdateItem>& chosen)
{
    AddMessage("!!Aktualisierung gestartet!");
    ShowStatus("!!Aktualisierung gestartet!");
    try {
        if (!RunSteps(PlanUpdates(chosen, m_importFolder)))
            m_result.end = TUpdateRunResult::Cancelled;
    } catch (const NqException& error) {
        AddMessage(error.Text());
        NoteFailure(error.Text());
        m_result.end = TUpdateRunResult::Failed;
    }
    TellEnd();
    WriteLog();
    return m_result;
}

bool TUpdateRun::RunSteps(QList<TChosenUpdate> plan)
{
    if (!Download(plan))
        return false;
    MakeUpdateFolders(plan);
    if (!UnzipUpdates(plan))
        return false;
    TellPlugins(plan, &TAPIPluginManager::BeforeUpdateImport);
    if (ReadLastUpdates(m_dbs) != m_lastUpdates)  // by now these may be the older ones
        RefuseUpdatesAfterOthers();
    if (!ImportDataUpdates(OfKind(plan, TUpdateKind::Data)))
        return false;
    // The prices may be those of parts that have just come, and plug-ins look for the parts, too.
    const auto withNewParts =
        m_dbs.IsUpdateDataBaseActive() ? std::unique_ptr<TArvConfig>() : AttachNewParts(m_config, m_dbs);
    const auto detach = qScopeGuard([&] {
        if (withNewParts)
            m_dbs.AttachUpdateDataBase(nullptr);
    });
    if (!ImportPriceUpdates(OfKind(plan, TUpdateKind::Prices)))
        return false;
    if (m_config.Read(keys::WithPrices))
        TellUnreadPrices(plan);
    try {
        TellPlugins(plan, &TAPIPluginManager::AfterUpdateImport);
    } catch (const NqException& error) {  // what is installed stays
        AddMessage(error.Text());
        NoteFailure(
            "!!Die Aktualisierung ist installiert. Der letzte Schritt eines Plug-ins ist fehlgeschlagen.");
    }
    return true;
}

bool TUpdateRun::Download(const QList<TChosenUpdate>& plan)
{
    m_client.Items.clear();
    m_client.TargetFolder = m_importFolder;
    QStringList archives;  // the copies
    for (const TChosenUpdate& update : plan) {
        if (archives.contains(update.ArchiveFile()))
            continue;
        archives += update.ArchiveFile();
        m_client.AddJob(update.archive, archives.last());
    }
    QString failure;  // other than that a file is missing
    m_client.OnError = [&](int code, const QString& message) {
        const QString file = archives.size() > 1 ? LastPartOfUrl(m_client.Url()) + ": " : QString();
        const QString text = file + TransferErrorText(code, message);
        if (code == fileMissing || code == pageMissing)
            AddMessage(text);
        else if (failure.isEmpty())
            failure = text;
    };
    m_client.OnFileDone = [&](int index) {
        const QString name = archives.value(index);
        AddMessage(WideFormat(TranslateText("!!Download %s %s"),
                              {ShortenEnd(m_importFolder + u'/' + name, 20), name}));
        ShowStatus("!!Download erfolgreich");
    };
    m_client.OnCancelClick = [this] { Cancel(); };
    const auto release =
        qScopeGuard([this] { m_client.OnError = {}, m_client.OnFileDone = {}, m_client.OnCancelClick = {}; });
    m_client.Execute();
    if (m_isCancelled)
        return false;
    if (!failure.isEmpty())
        throw NqException(failure);
    QStringList missing;
    for (const QString& archive : archives)
        if (!SafeFileExists(m_importFolder + u'/' + archive))
            missing += WideFormat(TranslateText("!!Datei %s nicht auf dem Server gefunden"), {archive});
    if (!missing.isEmpty())
        throw NqException(missing.join(u' '));
    return true;
}

void TUpdateRun::MakeUpdateFolders(const QList<TChosenUpdate>& plan)
{
    for (const TChosenUpdate& update : plan) {
        QString text = "!!Inhalt von Verzeichnis %s wurde gelöscht";
        if (QFileInfo(update.folder).isDir())
            EmptyUpdateFolder(update.folder);
        else
            text = QDir().mkpath(update.folder) ? QString("!!Verzeichnis %s angelegt")
                                                : QString("!!Verzeichnis %s konnte nicht angelegt werden");
        AddMessage(WideFormat(TranslateText(text), {update.folder}));
    }
}

// Whoever packs a folder gets it into the archive, too. What a Mac adds has hidden names.
static QString FolderWithFiles(const QString& folder, QStringList files)
{
    files.removeIf([](const QString& file) { return file.section(u'/', -1).startsWith(u'.'); });
    const QString name = files.value(0).mid(folder.size() + 1).section(u'/', 0, 0);
    const QString inner = folder + u'/' + name;
    const bool isPacked =
        !files.isEmpty() && name != fullTextFolder &&
        std::ranges::all_of(files, [&](const QString& file) { return file.startsWith(inner + u'/'); });
    return isPacked ? FolderWithFiles(inner, files) : folder;
}

bool TUpdateRun::UnzipUpdates(QList<TChosenUpdate>& plan)
{
    const auto cursor = CreateWaitCursor();
    AddMessage("!!Dateien werden entpackt");
    ShowStatus("!!Dateien werden entpackt");
    QList<TChosenUpdate> unpacked;
    bool areDataDamaged = false;
    for (const TChosenUpdate& update : std::as_const(plan)) {
        if (areDataDamaged && update.kind == TUpdateKind::Data) {
            AddMessage(WideFormat(TranslateText("!!Die Aktualisierung %s ist nicht installiert, weil sie auf "
                                                "einer beschädigten aufbaut."),
                                  {update.number}));
            continue;
        }
        try {
            unpacked += Unzip(update);
            if (m_isCancelled)
                return false;
        } catch (const NqException& error) {
            areDataDamaged |= update.kind == TUpdateKind::Data;
            AddMessage(error.Text());
            NoteFailure(error.Text());
            m_unreadable += update.number;
        }
    }
    if (unpacked.isEmpty())  // nothing is left to install
        m_result.end = TUpdateRunResult::Failed;
    plan = unpacked;
    ShowStatus("!!Dateien wurden entpackt");
    return true;
}

TChosenUpdate TUpdateRun::Unzip(TChosenUpdate update)
{
    const QString archive = m_importFolder + u'/' + update.ArchiveFile();
    if (IsWebPage(archive))
        throw NqException(DescribeWebPage(update.ArchiveFile()));
    if (IsLikePriceList(update.archive))
        throw NqException(WideFormat(TranslateText("!!%s ist keine ZIP-Datei."), {update.ArchiveFile()}));
    const QStringList files =
        UnpackArchive(archive, update.folder, {},
                      [this](const TArchiveEntry& entry, qint64 done) { return Report(done, entry.size); });
    if (m_isCancelled)
        return update;
    const QString folder = FolderWithFiles(update.folder, files);
    if (update.kind == TUpdateKind::Prices || !ListFiles(folder, "*.xml").isEmpty())
        update.folder = folder;  // and not a folder that documents lie in
    AddMessage(WideFormat(TranslateText("!!Archiv %s entpackt!"), {archive}));
    return update;
}

void TUpdateRun::TellPlugins(const QList<TChosenUpdate>& plan, TPluginHook hook)
{
    QStringList messages;
    for (const TChosenUpdate& update : plan)
        if (Plugins)
            (Plugins->*hook)(update.folder, messages);
    for (const QString& message : messages)
        AddMessage(message);
}

bool TUpdateRun::ImportDataUpdates(const QList<TChosenUpdate>& updates)
{
    if (updates.isEmpty())
        return true;
    const auto cursor = CreateWaitCursor();
    TUpdateImports imports(m_config, m_dbs);
    imports.OnMessage = [this](const QString& text) {
        AddMessage(text);
        ShowStatus(text);
    };
    imports.OnWarning = [this](const QString& text) { Warn(text); };
    imports.OnProgress = [this](int position, int maximum) { return Report(position, maximum); };
    imports.OnInstalled = [this](const TChosenUpdate& update) { TellInstalled(update); };
    const auto takeResult = qScopeGuard([&] { m_result.hasNewStructure = imports.StructureChanged; });
    return imports.ImportDataUpdates(updates);
}

// Some makers pack the month's data and prices together. The list of updates may name such an archive twice.
void TUpdateRun::TellUnreadPrices(const QList<TChosenUpdate>& plan)
{
    const QList<TChosenUpdate> priceUpdates = OfKind(plan, TUpdateKind::Prices);
    for (const TChosenUpdate& update : OfKind(plan, TUpdateKind::Data)) {
        QStringList files = ListFolder(update.folder, "*.*");
        files.removeIf([&](const QString& file) {
            const bool isDocument = SafeFileExists(GetUpdateDocumentFolder(m_config) + u'/' + file);
            return isDocument || !IsLikePriceList(file) ||
                   TFormImportPreise::CountPrices(m_dbs, update.folder + u'/' + file) == 0;
        });
        const bool areListed = std::ranges::any_of(
            priceUpdates, [&](const TChosenUpdate& prices) { return prices.archive == update.archive; });
        if (files.isEmpty() || areListed)
            continue;
        Warn(WideFormat(TranslateText("!!Die Aktualisierung %s hat nur Daten gebracht. Die Preise in %s "
                                      "wurden nicht gelesen."),
                        {update.number, files.join(", ")}));
        AddMessage(m_warning);
    }
}

static QString DescribeEnd(const TChosenUpdate& update, bool isImported, TTakenPrices taken)
{
    if (!isImported)
        return "!!Fehler beim Preisupdate";
    if (taken != TTakenPrices::BehindLoaded)
        return "!!Preisupdate erfolgreich";
    return WideFormat(TranslateText("!!Die Aktualisierung %s bleibt verfügbar, weil fast alle Teile die von "
                                    "Hand geladenen Preise behalten."),
                      {update.number});
}

bool TUpdateRun::ImportPriceUpdates(const QList<TChosenUpdate>& updates)
{
    const auto cursor = CreateWaitCursor();
    if (!updates.isEmpty() && !m_config.Read(keys::WithPrices)) {
        AddMessage("!!Preisoption nicht freigeschaltet");
        NoteFailure("!!Preisoption nicht freigeschaltet");
        return true;
    }
    for (TChosenUpdate update : updates) {
        if (m_isCancelled)
            return false;
        update.keepsNewer = !ReplacesNewerPrices && update.date.isValid();
        const bool isBehindLoaded = update.date.isValid() && HasNewerLoadedPrices(m_dbs, update.date);
        const std::optional<int> loaded = CountLoadedPrices(m_dbs);
        const bool wereLoaded = m_config.Read(keys::PricesWereLoaded) || WerePricesLoaded(m_dbs);
        TPriceImportReport report;
        const bool isImported = ImportPriceUpdate(update, updates.size() == 1, report);
        m_result.hasImported = true;  // the next reminder can wait, even after a failure
        m_config.Write(keys::UpdateIsNew, false);
        if (!isImported && m_isCancelled)
            return false;
        AddMessage(DescribeEnd(update, isImported, report.taken));
        if (isImported) {
            const bool haveStayed = isBehindLoaded && !ReplacesNewerPrices;
            const bool areReplaced = loaded ? CountLoadedPrices(m_dbs) < loaded : wereLoaded && !haveStayed;
            if (areReplaced && isBehindLoaded && ReplacesNewerPrices)  // the user has just said so
                NoteRowsOfLoadedPrices(m_dbs);
            else
                m_result.hasReplacedLoadedPrices |= areReplaced;
            if (report.taken == TTakenPrices::BehindLoaded)
                continue;
            MarkUpdateDone(m_config, m_dbs, update);
            NoteListBehindLoaded(m_config, update.number, haveStayed);
            TellInstalled(update);
        }
    }
    return true;
}

// The files of an archive among which its price list is, without the hidden ones of a Mac. Others that lie in
// folders may be the documents of a data update.
static QStringList ListPriceFiles(const QString& folder)
{
    QStringList files = ListFolder(folder, "*.*");
    for (const QString& inner : ListFolder(folder, {}, QDir::Dirs))
        for (const QString& file : ListPriceFiles(folder + u'/' + inner))
            if (IsLikePriceList(file))
                files += inner + u'/' + file;
    return files;
}

// The first that looks like a list: an archive may also hold a letter, or what an office program has left.
static QString TakePriceList(QStringList& files)
{
    const auto list = std::ranges::find_if(files, IsLikePriceList);
    return files.isEmpty() ? QString() : files.takeAt(list == files.end() ? 0 : list - files.begin());
}

bool TUpdateRun::ImportPriceFile(const TChosenUpdate& update, const QString& file, TPriceImportReport& report)
{
    AddMessage(TranslateText("!!Laden") + " \"" + file + u'"');
    try {
        return ImportPrices(
            {update.folder + u'/' + file},
            {.logFileName = m_importFolder + "/price.log",
             .fillPriceWithText = m_config.Read(keys::TextForZeroPrice),
             .oldPriceFormat = m_config.Read(keys::PricesWithoutCountry),
             .origin = {.update = update.number, .date = update.date, .keepsNewer = update.keepsNewer}},
            &report);
    } catch (const NqException& error) {
        report.findings += TranslateText(error.Text());
        return false;
    }
}

bool TUpdateRun::ImportPriceUpdate(const TChosenUpdate& update, bool isOnlyOne, TPriceImportReport& report)
{
    QStringList files = ListPriceFiles(update.folder);
    QString file;
    const QStringList& findings = report.findings;
    bool isImported = false;
    do {
        file = TakePriceList(files);
        report = {};
        if (file.isEmpty())
            report.findings += NoPricesFoundText();
        else
            isImported = ImportPriceFile(update, file, report);
        for (const QString& finding : findings)
            AddMessage(finding);
    } while (!isImported && report.taken == TTakenPrices::NoneInFile && !files.isEmpty());
    if (isImported && !update.comesAgain)  // else the user has read it before
        WarnOfPrices(update, report);
    if (isImported && !files.isEmpty()) {  // an older list, or notes
        const QString text =
            WideFormat(TranslateText("!!Gelesen wurde nur %s, nicht %s."), {file, files.join(", ")});
        AddMessage(text);
        if (!update.comesAgain && std::ranges::any_of(files, IsLikePriceList))
            Warn(text);
    }
    if (!isImported && findings.isEmpty())  // the price import has a window where the user can cancel it
        m_isCancelled = true;
    else if (!isImported) {
        NoteFailure(isOnlyOne
                        ? findings.first()
                        : WideFormat(TranslateText("!!Die Aktualisierung %s ist nicht installiert. Bitte "
                                                   "lesen Sie das Protokoll."),
                                     {update.number}));
        m_unreadable += update.number;
    }
    return isImported;
}

void TUpdateRun::WarnOfPrices(const TChosenUpdate& update, const TPriceImportReport& report)
{
    const QString finding = report.findings.value(1);  // behind the number of prices
    if (report.parts.kept > 0)
        m_olderLists +=
            WideFormat(TranslateText("!!%s (%s von %s)"), {update.number, QString::number(report.parts.kept),
                                                           QString::number(report.parts.listed)});
    const bool wereMostTaken = 2 * report.parts.kept <= report.parts.listed;
    if (wereMostTaken && !finding.isEmpty())
        Warn(finding);
}

void TUpdateRun::Warn(const QString& text)
{
    m_warning = text;
    ++m_warningCount;
}

void TUpdateRun::NoteFailure(const QString& text)
{
    if (m_result.failure.isEmpty())
        m_result.failure = TranslateText(text);
}

void TUpdateRun::TellInstalled(const TChosenUpdate& update)
{
    m_result.hasImported = true;
    AddMessage(WideFormat(TranslateText("!!Die Aktualisierung %s ist installiert."), {update.number}));
    m_hasNewData |= update.kind == TUpdateKind::Data;
    if (OnInstalled)
        OnInstalled();
}

void TUpdateRun::TellEnd()
{
    if (m_hasNewData && !m_dbs.IsLocal() && HasSeparateUpdateDatabase(m_config)) {
        Warn(TranslateText(
            "!!Die neuen Daten gelten nur auf diesem Computer. Bitte aktualisieren Sie auch die "
            "anderen, die denselben Server benutzen."));
        AddMessage(m_warning);
    }
    if (!m_olderLists.isEmpty()) {
        Warn(WideFormat(
            TranslateText("!!Teile behalten die Preise, die seit diesen Preislisten installiert oder von "
                          "Hand geladen wurden: %s."),
            {m_olderLists.join(", ")}));
        AddMessage(m_warning);
    }
    AddMessage(" ");
    AddMessage(line);
    AddMessage(m_result.end == TUpdateRunResult::Done ? QString("!!Import beendet!") : QString("!!Abbruch!"));
    AddMessage(line);
    AddMessage(" ");
    if (m_unreadable.size() > 1)
        ShowStatus(
            WideFormat(TranslateText("!!Diese Aktualisierungen sind nicht installiert: %s. Bitte lesen Sie "
                                     "das Protokoll."),
                       {m_unreadable.join(", ")}));
    else if (!m_result.failure.isEmpty())  // its message may have scrolled out of view
        ShowStatus(m_result.failure.section(u'\n', 0, 0).trimmed());
    else if (m_result.end != TUpdateRunResult::Done)
        ShowStatus("!!Abbruch!");
    else if (m_warningCount > 1)
        ShowStatus(WideFormat(TranslateText("!!Bitte lesen Sie das Protokoll. Es enthält %s Warnungen."),
                              {QString::number(m_warningCount)}));
    else
        ShowStatus(m_warning.isEmpty() ? QString("!!OK") : m_warning);
}

void TUpdateRun::AddMessage(const QString& text)
{
    m_log += TranslateText(text).simplified();
    if (OnMessage)
        OnMessage(m_log.last());
}

void TUpdateRun::ShowStatus(const QString& text) const
{
    if (OnStatus)
        OnStatus(TranslateText(text));
}

bool TUpdateRun::Report(qint64 position, qint64 maximum) const
{
    if (OnProgress)
        OnProgress(position, maximum);
    return !m_isCancelled;
}

void TUpdateRun::WriteLog() const
{
    try {
        WriteTextToFile(m_importFolder + "/update.log",
                        "\xEF\xBB\xBF" + (m_log.join("\r\n") + "\r\n").toUtf8());
    } catch (const NqException& error) {  // the messages are in the window too
        LogFailure(error);
    }
}
