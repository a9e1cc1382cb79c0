#include "updates/updates_on_server.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "foundation/containers/string_lists.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "updates/installed_updates.h"
#include "updates/update_database.h"
#include "updates/updates_keys.h"

namespace {

const QString updatesOnServer = "Update\\Data\\";  // begins the key of each; its value: whether it has files

// An installation over this one may have replaced the files.
QString MarkFor(const TArvConfig& catalogue, const QString& number)
{
    return GetInstallationTime(catalogue) + u'/' + number;
}

QString MarksFile(const TArvConfig& catalogue) { return GetDocumentFolder(catalogue) + "/.updates"; }

QStringList ReadMarks(const TArvConfig& catalogue)
{
    const QString file = MarksFile(catalogue);
    return SafeFileExists(file)
               ? QString::fromUtf8(TSourceFile(file).readAll()).split(u'\n', Qt::SkipEmptyParts)
               : QStringList();
}

QStringList FindMissing(TArvDbs& catalogue)
{
    QStringList missing;
    if (!catalogue.GetConfig().Read(keys::WithUpdates) || catalogue.IsLocal() ||
        HasSeparateUpdateDatabase(catalogue.GetConfig()) || !catalogue.TableExists(KEYVALUE))
        return missing;
    const QStringList marks = ReadMarks(catalogue.GetConfig());
    const QString last = catalogue.ReadKeyValue(keys::LastDataUpdate);
    for (const TArvRecord& row : catalogue.ReadAllRecords(KEYVALUE)) {
        const QString key = row.GetValue(KEYVALUE::KV_KEY);
        const QString number = key.mid(updatesOnServer.size());
        if (key.startsWith(updatesOnServer) && row.GetValue(KEYVALUE::KV_VALUE) == "1" &&
            !IsLowerNumber(last, number) && !marks.contains(MarkFor(catalogue.GetConfig(), number)))
            missing += number;
    }
    SortStringsNatural(missing);
    return missing;
}

}  // namespace

void NoteUpdateOnServer(TArvDbs& catalogue, const QString& number, bool hasFiles)
{
    catalogue.WriteKeyValue(updatesOnServer + number, BoolToText(hasFiles));
}

// An older update that was installed on purpose has replaced the rows of all newer ones.
bool IsUpdateOnServer(TArvDbs& catalogue, const QString& number)
{
    return !catalogue.IsLocal() && !HasSeparateUpdateDatabase(catalogue.GetConfig()) &&
           !catalogue.ReadKeyValue(updatesOnServer + number).isEmpty() &&
           !IsLowerNumber(catalogue.ReadKeyValue(keys::LastDataUpdate), number);
}

void NoteFilesHere(const TArvConfig& catalogue, const QString& number)
{
    if (HasSeparateUpdateDatabase(catalogue))
        return;
    try {
        QStringList marks = ReadMarks(catalogue);
        // Files of newer updates may have been replaced just now.
        marks.removeIf([&](const QString& mark) { return !IsLowerNumber(mark.section(u'/', -1), number); });
        marks += MarkFor(catalogue, number);
        WriteTextToFile(MarksFile(catalogue), marks.join(u'\n').toUtf8());
    } catch (const NqException& error) {  // the update is offered once more
        LogFailure(error);
    }
}

void TellOfMissingFiles(TArvDbs& catalogue)
{
    TArvConfig& config = catalogue.GetConfig();
    const QStringList missing = FindMissing(catalogue);
    if (missing == config.Read(keys::ToldMissingFiles))
        return;
    TUpdateGuard batch(config);
    config.Write(keys::ToldMissingFiles, missing);
    if (!missing.isEmpty()) {  // newer ones follow, as their files may replace older ones
        ForgetNewerUpdates(config, missing[0], false);
        TInstalledUpdates installed = ReadInstalledUpdates(config);
        installed.data.removeAll(missing[0]);
        WriteInstalledUpdates(config, installed);
    }
    batch.Commit();
    if (!missing.isEmpty())
        TUserPrompts::Current().Tell(
            WideFormat(TranslateText("!!Der Katalog auf dem Server ist aktualisiert worden, die Dokumente "
                                     "auf diesem Computer noch nicht. Bitte installieren Sie diese "
                                     "Aktualisierungen auch hier: %s"),
                       {missing.join(", ")}),
            TPromptKind::Information);
}
