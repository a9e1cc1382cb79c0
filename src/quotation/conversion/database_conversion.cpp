/*
 * Makes chosen tables anew for another data version. TTableRebuilding sets the version, exports
 * the rows to XML files in a folder of its own, imports them under the new description and
 * commits, all within one transaction. ConvertDatabase puts a settings update around this and
 * takes the data version back when the work throws or is stopped. ListTableChoices compares two
 * descriptions and tells which tables have to be converted and which are left to the user.
 */
#include "quotation/conversion/database_conversion.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/transfer/export_mark.h"
#include "database/transfer/table_conversion.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QFileInfo>
#include <QScopedValueRollback>
#include <QTemporaryDir>

namespace {

// The folder for the rows lies beside the configuration: after a commit that failed half-way, it may have
// their only copy.
QString ExportFolder(const TArvConfig& config)
{
    const QString folder = QFileInfo(ToNativePath(config.GetProjectFileName())).path();
    // QTemporaryDir replaces the XXXXXX by random characters, so two conversions within the same
    // minute still get different folders.
    return (CanWriteInDirectory(folder) ? folder : GetTempDirectory()) + "/XMLExport-" +
           FormatDateTime(QDateTime::currentDateTime(), "yyyymmdd-hhnn") + "-XXXXXX";
}

// TTableRebuilding: the work inside the transaction.
class TTableRebuilding
{
public:
    // Members are initialised in the order of their declaration, so m_folder and m_old have to
    // stay declared before m_exportMark, which uses both. The old version and description are read
    // here, before Run changes the configuration.
    TTableRebuilding(TArvDbs& dbs, const TDatabaseConversion& conversion)
        : m_dbs(dbs),
          m_conversion(conversion),
          m_folder(ExportFolder(dbs.GetConfig())),
          m_oldVersion(dbs.GetConfig().GetDataVersion()),
          m_old(*dbs.GetConfig().GetDataBaseDescription()),
          m_exportMark(std::in_place, m_old, m_folder.path())
    {}

    bool Run();

private:
    bool ExportTables();
    bool ImportTables();
    void ForgetTablesOfOldVersion();
    void Commit(TArvTransaction& transaction);
    void Tell(const QString& text) const
    {
        if (m_conversion.onStep)
            m_conversion.onStep(TranslateText(text));
    }

    TArvDbs& m_dbs;
    // Only a reference: the caller's conversion has to outlive this object.
    const TDatabaseConversion& m_conversion;
    QTemporaryDir m_folder;
    const int m_oldVersion;
    // A copy, since the configuration's own description changes while Run is at work.
    const TArvDataBaseDescription m_old;
    // Optional, so that Commit can end the mark earlier than this object ends.
    std::optional<TExportMark> m_exportMark;
    // By table name: the description with which a table was exported, and with which its file has
    // to be read again.
    std::map<QString, std::shared_ptr<const TArvDataBaseDescription>> m_descriptions;
    std::map<QString, int> m_rowCounts;  // of the exported tables
};

bool TTableRebuilding::Run()
{
    if (!m_folder.isValid())
        throw NqException(m_folder.errorString());
    TArvConfig& config = m_dbs.GetConfig();
    // Switched back on every way out of Run, also by an exception.
    const QScopedValueRollback keepStamps(m_dbs.ImportMode, true);
    TArvTransaction transaction(m_dbs, m_conversion.tables);
    // Comes before the steps below, as they take the description from the configuration and need
    // that of the target version.
    config.SetDataVersion(m_conversion.targetVersion);
    ForgetTablesOfOldVersion();
    // Without rows the export is skipped, and ImportTables finds neither a description nor a row
    // count. Returning before Commit leaves the transaction uncommitted.
    if ((m_conversion.keepsRows && !ExportTables()) || !ImportTables())
        return false;
    Commit(transaction);
    return true;
}

// Tables that only the old version has would pass for the user's own, since their fields are stored.
void TTableRebuilding::ForgetTablesOfOldVersion()
{
    TArvConfig& config = m_dbs.GetConfig();
    TArvDataBaseDescription description = *config.GetDataBaseDescription();
    const int count = description.tables.Count();
    // Backwards, because a deletion moves the later tables down. With three tables, deleting
    // number 1 turns number 2 into number 1, and that one has been looked at already.
    for (int i = count - 1; i >= 0; --i) {
        const TArvDataBaseTable& table = description.tables.GetItem(i);
        const TArvDataBaseTable* old = m_old.FindTable(table.Name());
        // A user's table now, but one of the program's own in the old version. Tables that were
        // the user's before stay.
        if (table.IsUserTable() && old && !old->IsUserTable())
            description.tables.Delete(i);
    }
    if (description.tables.Count() < count)
        config.WriteDataBaseDescription(description);
}

bool TTableRebuilding::ExportTables()
{
    Tell("!!Daten werden exportiert");
    const auto description = m_dbs.GetConfig().GetDataBaseDescription();
    for (const TArvDataBaseTable& table : description->tables) {
        const QString& name = table.Name();
        // The rows of WEBPOOL are left behind when the conversion crosses the version that brought
        // the key values. ImportTables then makes the table empty. If the old version has reached
        // that mark already, the rows are kept.
        const bool isForgotten = name == WEBPOOL && m_oldVersion < firstWith::KeyValues &&
                                 m_conversion.targetVersion >= firstWith::KeyValues;
        if (!m_conversion.tables.contains(name) || isForgotten)
            continue;
        Tell(table.GetCaption());
        m_descriptions[name] = DescriptionWithRoom(m_dbs, name);
        // The subscript creates the count with 0, and std::map never moves its entries, so the
        // pointer stays good while further tables are added.
        if (!ExportTableToXml(m_dbs, name, m_folder.path(),
                              {.rowCount = &m_rowCounts[name],
                               .description = m_descriptions[name],
                               .progress = m_conversion.progress,
                               .outlastsPowerCut = false}))
            return false;
    }
    return true;
}

// Tables without an export are made, and stay empty.
bool TTableRebuilding::ImportTables()
{
    Tell(m_conversion.keepsRows ? QString("!!Daten werden importiert") : "!!Datenbank wird erzeugt");
    // The adjustment to the version comes first, so that the caller's hook sees the record as the
    // target version wants it.
    const auto adjust = [this](const QString& table, TArvRecord& record) {
        AdjustImportedRecord(table, record, m_oldVersion, m_conversion.targetVersion);
        if (m_conversion.onImport)
            m_conversion.onImport(table, record);
    };
    const auto description = m_dbs.GetConfig().GetDataBaseDescription();
    for (const TArvDataBaseTable& table : description->tables) {
        const QString& name = table.Name();
        if (!m_conversion.tables.contains(name))
            continue;
        Tell(table.GetCaption());
        const auto exported = m_descriptions.find(name);
        if (!ImportTableFromXml(
                m_dbs, name, m_folder.path(),
                {.rowHook = adjust,
                 .description = exported == m_descriptions.end() ? description : exported->second,
                 .progress = m_conversion.progress,
                 .warnings = m_conversion.warnings}))
            return false;
        // Only exported tables have a count. One that was exported with 0 rows is checked too,
        // while a table made empty on purpose is not.
        if (const auto exportedRows = m_rowCounts.find(name); exportedRows != m_rowCounts.end())
            CheckNoRowIsLost(m_dbs, name, exportedRows->second);
    }
    // Runs once all chosen tables are filled, and only when rows were kept. If it returns false,
    // Run ends without a commit, as after a stopped import.
    return !m_conversion.keepsRows || ConvertDataBaseForVersion(m_dbs, m_oldVersion, m_conversion.progress);
}

void TTableRebuilding::Commit(TArvTransaction& transaction)
{
    m_exportMark.reset();  // from now on, the folder may have the only copy of the rows
    try {
        transaction.Commit();
    } catch (const NqException& error) {
        // Nothing was exported, so the folder has nothing to offer, and the error goes on
        // unchanged.
        if (!m_conversion.keepsRows)
            throw;
        // Otherwise QTemporaryDir would delete the folder together with this object, just as the
        // exception tells the user to look there.
        m_folder.setAutoRemove(false);
        throw NqException(TranslateText(error.Text()) + "\r\n\r\n" +
                          WideFormat(TranslateText("!!Falls in der Datenbank etwas fehlt: Alle Datensätze "
                                                   "liegen noch im Ordner %s."),
                                     {m_folder.path()}));
    }
}

}  // namespace

// The configuration is written after the tables. When the program ends in between, the conversion is offered
// again.
bool ConvertDatabase(TArvDbs& dbs, const TDatabaseConversion& conversion)
{
    TArvConfig& config = dbs.GetConfig();
    const int oldVersion = config.GetDataVersion();
    const TArvDataBaseDescription oldDescription = *config.GetDataBaseDescription();
    // From 120 down to 110, both the version and the old description are written back. From 110 up
    // to 120, the version alone is.
    const auto takeBack = [&] {
        config.SetDataVersion(oldVersion);
        if (conversion.targetVersion < oldVersion)  // it may have lost tables
            config.WriteDataBaseDescription(oldDescription);
    };
    // Declared outside the try block, so that it is still open when takeBack runs on either
    // failing path.
    TUpdateGuard settings(config);
    try {
        // The temporary object ends with this condition, so after a success the folder with the
        // exported rows is gone before the settings are committed.
        if (TTableRebuilding(dbs, conversion).Run()) {
            settings.Commit();
            return true;
        }
    } catch (...) {
        takeBack();
        throw;
    }
    takeBack();
    return false;
}

// The tables of the current description come first, in their order, then those that only the
// target has. Take A and B now, B and C in the target: A stays free and chosen, B is free if its
// structure is the same, and C is chosen without a choice for the user.
std::vector<TTableChoice> ListTableChoices(const TArvDataBaseDescription& current,
                                           const TArvDataBaseDescription& target, bool choosesChangedKinds)
{
    std::vector<TTableChoice> choices;
    for (const TArvDataBaseTable& table : current.tables) {
        // The reference holds until the next emplace_back, which may move the entries.
        TTableChoice& choice = choices.emplace_back(TTableChoice{table.Name(), table.GetCaption()});
        const TArvDataBaseTable* wanted = target.FindTable(table.Name());
        if (!wanted)
            continue;
        const bool isSameKind = wanted->isBuiltIn == table.isBuiltIn;
        choice.isFree = isSameKind && wanted->SameStructure(table);
        // A table of the same kind starts chosen, also when its structure is equal. If the kind
        // differs, isFree is false, so the caller's wish is final.
        choice.isChosen = isSameKind || choosesChangedKinds;
    }
    for (const TArvDataBaseTable& table : target.tables)
        if (!current.HasTable(table.Name()))
            choices.push_back({table.Name(), table.GetCaption(), false, true});
    return choices;
}
