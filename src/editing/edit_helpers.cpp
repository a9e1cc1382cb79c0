/*
 * Saves one record inside a transaction and turns the outcome into dialogs, and supplies the
 * questions and small lookups that edit windows need around a save. Control goes from
 * SaveDataSetWithErrorReport to SaveDataSet, which collects warnings in a list and lets errors
 * travel as exceptions, so that the outer function does all the reporting. The other functions
 * keep no state and work from their arguments, the configuration or the database.
 */
#include "editing/edit_helpers.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/records/editable_record.h"
#include "editing/edit_fields.h"
#include "editing/editing_keys.h"
#include "foundation/system/errors.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/error_details.h"
#include "interface/forms/message_dialogs.h"

namespace {

// Any failure leaves by an exception before Commit is reached, so the transaction ends
// uncommitted.
void SaveDataSet(TArvDbs& dbs, TArvDatenSatz& dataSet, bool insert, const std::function<void()>& merge,
                 QStringList& warnings)
{
    TArvTransaction transaction(dbs, {dataSet.GetTableName()});
    // The merge runs inside the transaction and before the write, so that whatever it puts into
    // the record is stored by the same insert or update.
    if (merge)
        merge();
    // An update with an unchanged key first looks for its row, which somebody may have deleted
    // meanwhile. With a changed key that lookup is skipped.
    if (insert)
        dataSet.InsertIntoDataBase(dbs, &warnings);
    else if (dataSet.KeyChanged() || dataSet.ExistsInDataBase(dbs))
        dataSet.UpdateInDataBase(dbs, &warnings);
    else
        throw NqException(TranslateText("!!Datensatz wurde in der Zwischenzeit gelöscht."));
    transaction.Commit();
}

QString TranslateLines(QStringList lines)
{
    for (QString& line : lines)
        line = TranslateText(line);
    return lines.join("\r\n");
}

}  // namespace

bool SaveDataSetWithErrorReport(TArvDbs& dbs, TArvDatenSatz& dataSet, bool insert,
                                const std::function<void()>& merge)
{
    QStringList warnings;
    TNqErrorCascade cascade;
    TArvDatenSatz before;  // the record takes itself for saved before the last commit, which may yet fail
    before.AssignFrom(dataSet);
    try {
        SaveDataSet(dbs, dataSet, insert, merge, warnings);
    } catch (const std::exception& error) {
        // The qualified name picks the base class's AssignFrom, because the copy is a plain
        // TArvDatenSatz and holds nothing of a derived class.
        dataSet.TArvDatenSatz::AssignFrom(before);
        cascade.AddError(TranslateText("!!Exception:") + u' ' +
                         TranslateText(QString::fromUtf8(error.what())));
        // Warnings gathered before the failure are shown below the error, since they may explain
        // it.
        cascade.AddTextLines(warnings);
        ReportWithDetails(cascade, "!!Ihre Eingaben sind noch nicht gespeichert.", &error);
        return false;
    }
    // Here the commit has succeeded, so warnings are shown but the result stays true.
    if (!warnings.isEmpty()) {
        cascade.AddTextLines(warnings);
        ReportWithDetails(cascade, "!!Warnungen beim Speichern.", nullptr, TPromptKind::Warning);
    }
    return true;
}

int GetEditSelectLimit(const TArvConfig& config) { return config.Read(keys::EditSelectLimit); }

void CopyFieldValuesToRecord(const TEditFelder& columns, const TArvDbsQuery& query, TArvRecord& record)
{
    record.Clear();
    // Values are matched by position: the query must select its fields in the order of the
    // columns.
    for (int i = 0; i < columns.Count(); ++i)
        record.SetValue(columns.GetField(i).GetFieldName(), query.ReadQueryFieldByIndex(i));
}

std::optional<TAssemblyOfMaterial> FindFirstAssemblyOfMaterial(TArvDbs& dbs, const TMaterialKey& material)
{
    // Only a row with 00000 in K_LFDNR counts; a material that has just other rows gives no
    // result.
    const std::optional<TArvRecord> header = dbs.ReadRecord(KATALOG, {{KATALOG::K_MATNR, material.number},
                                                                      {KATALOG::K_MVER, material.version},
                                                                      {KATALOG::K_LFDNR, "00000"}});
    if (!header)
        return std::nullopt;
    return TAssemblyOfMaterial{header->GetValue(KATALOG::K_EBENE), header->GetValue(KATALOG::K_VER),
                               header->GetValue(KATALOG::K_VARI)};
}

void ShowUsageAbortedMessage()
{
    ShowMessageDialog(TranslateLines({"!!Das Laden des Verwendungsnachweises wurde vom Benutzer abgebrochen.",
                                      "!!Die berechneten Mengen sind möglicherweise nicht korrekt."}),
                      TPromptKind::Warning, PromptOk);
}

bool ConfirmDeleteWithUsedRecords()
{
    const QString question =
        TranslateLines({"!!Sie haben auch Datensätze ausgewählt, die noch woanders verwendet werden.",
                        "!!Diese werden nicht gelöscht.", "!!Wollen Sie das Löschen fortsetzen ?"});
    // Closing the dialog in any way other than Yes counts as a refusal.
    return ShowMessageDialog(question, TPromptKind::Warning, PromptYes | PromptNo, PromptNo) == ModalYes;
}

void ShowRecordStillUsed()
{
    ShowInfoMessage("!!Der Datensatz kann nicht gelöscht werden, da er noch woanders verwendet wird.");
}

int ConfirmSaveWithTooLongFields(const QStringList& captions)
{
    const QString question = TranslateLines(
        {"!!Folgende Felder sind zu lang und werden beim Speichern gekürzt:", captions.join("\r\n"), "",
         "!!Wollen Sie trotzdem speichern?"});
    return ShowMessageDialog(question, TPromptKind::Warning, PromptYes | PromptNo | PromptCancel, PromptNo);
}

bool RequireDataVersion(const TArvDbs& dbs, const QString& version, QString& message)
{
    message.clear();
    if (!dbs.GetConfig().Storage().HasFiles())
        return false;
    // The configuration holds the version in tenths, so "3.6" is compared as 36. Rounding absorbs
    // a product that falls just beside the whole number, and a text that is no number counts as 0.
    if (dbs.GetConfig().GetDataVersion() >= qRound(TryTextToFloatWithDot(version).value_or(0) * 10))
        return true;
    message = WideFormat(TranslateText("!!Funktionalität erst ab Datenbankversion %s möglich!"), {version});
    return false;
}

QString FitNameWithSuffix(const QString& name, const QString& suffix, int maxLength)
{
    // With a limit of 8, "ABCDEFGH" and "_01" give "ABCDE_01". A suffix longer than the limit
    // loses its beginning and displaces the name entirely.
    return suffix.size() > maxLength ? suffix.right(maxLength)
                                     : QString(name.left(maxLength - suffix.size()) + suffix);
}
