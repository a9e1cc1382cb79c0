// TUpdateFixture: the small catalogue with its own folder for updates, and the means to make some.
#pragma once

#include "database/transfer/table_xml.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "support/python_script.h"
#include "support/test_server.h"
#include "support/test_session.h"
#include "updates/update_imports.h"
#include "updates/updates_keys.h"

#include <QUuid>

// A file that can't be opened gives the text "missing", so that a failed comparison tells it apart
// from an empty file.
inline QByteArray ContentOf(const QString& fileName)
{
    QFile file(fileName);
    return file.open(QFile::ReadOnly) ? file.readAll() : "missing";
}

struct TUpdateFixture : TTestSession
{
    explicit TUpdateFixture(int dataVersion = 41) : TTestSession(dataVersion)
    {
        // A random identifier of 32 hex digits for each fixture, so that two catalogues don't look
        // like the same one by chance.
        config.Write(keys::CatalogIdentifier, QUuid::createUuid().toString(QUuid::Id128));
        config.Write(keys::WithUpdates, true);
        config.Write(keys::UserWantsUpdates, true);
        config.Write(keys::WithFullTextIndex, true);
        config.Write(keys::PdfPath, folder.filePath("Doku"));
        QDir().mkpath(folder.filePath("Doku"));
    }
    ~TUpdateFixture() { DeleteDirectoryTree(config.GetUserDataDir(), true); }

    // Into an empty database there
    void MoveTo(TTestServer& server)
    {
        server.AddDatabase(config);
        // The first Reconnect follows the changed settings to the server, the second one opens the
        // tables that were just created. A failed QVERIFY returns from this method alone, and the
        // calling test goes on.
        dbs.Reconnect();
        QVERIFY(dbs.CreateDataBase(41));
        dbs.Reconnect();
    }

    // The files of an update with these rows, which keep their time stamps.
    TChosenUpdate MakeUpdate(const QString& number, const std::function<void(TArvDbs& rows)>& fill) const
    {
        const QString path = folder.filePath("updates/" + number);
        TTestDatabase source;
        // The import mode must be set before the rows are written. Otherwise their stamps would be
        // replaced, and with them the "DEL" that marks a row as deleted.
        source.dbs.ImportMode = true;
        fill(source.dbs);
        for (const QString& table : {DOKU, KATALOG, MAT, STRUKT})
            if (!source.dbs.IsTableEmpty(table))
                ExportTableToXml(source.dbs, table, path);
        // An update without rows exports no table, but callers still write files into its folder.
        QDir().mkpath(path);
        return {.number = number, .folder = path};
    }

    // The number keeps its leading zeros as the key, while the shown position drops them: "00005"
    // becomes "5".
    static TArvRecord Position(const QString& number, const QString& material,
                               const QString& stamp = "12345678")
    {
        return MakeRecord({{KATALOG::K_VARI, "PUMP"},
                           {KATALOG::K_VER, "A"},
                           {KATALOG::K_LFDNR, number},
                           {KATALOG::K_POS, QString::number(number.toInt())},
                           {KATALOG::K_MATNR, material},
                           {KATALOG::K_MVER, "A"},
                           {KATALOG::T_STAMP, stamp}});
    }

    // Puts updates into the folder of a source: 9 adds a position to the pump, and 10 gives it another
    // material.
    void FillSource(const QString& source) const
    {
        QByteArray list = "Nr\tCD\tDatum\tText\tZip\tDa\n";
        for (const auto& [number, material] : {std::pair<QString, QString>("9", "4711"), {"10", "4713"}}) {
            const TChosenUpdate update = MakeUpdate(
                number, [&](TArvDbs& rows) { rows.InsertRecord(KATALOG, Position("00005", material)); });
            // Both updates write position 00005, so 10 replaces the 4711 of 9 by 4713. The columns
            // are parted by tabs and must follow the heading in the first line.
            list += number.toLatin1() + '\t' + config.GetCatalogIdentifier().toLatin1() +
                    (number == "9" ? "\t20070531" : "\t20081201") + "\tNeue Teile\t\tJ\n";
            QVERIFY(RunPython(source, QString("import shutil; shutil.make_archive('update_%1', 'zip', '%2')")
                                          .arg(number, update.folder)));
        }
        // The last line belongs to another catalogue identifier, so there is something in the list
        // that this catalogue must pass over.
        WriteTextToFile(source + "/update.txt", list + "99\tOTHER\t20070531\tNicht hier\t\tJ\n");
    }

    // The materials of the pump's positions, as a viewer that starts now shows them.
    QString Pump()
    {
        TArvConfig project;
        const QString file = GetUpdateProjectFile(config);
        // Without a database for updates, or when its project can't be opened, the parts list
        // comes from the catalogue alone.
        if (HasSeparateUpdateDatabase(config) && SafeFileExists(file) && project.OpenProjectFile(file))
            dbs.AttachUpdateDataBase(&project);
        const QString materials =
            ColumnOf(dbs.ReadPartsList({"PUMP", "A"}, false, false).rows, KATALOG::K_MATNR);
        // The project is a local variable, so it must be detached before the method ends.
        dbs.AttachUpdateDataBase(nullptr);
        return materials;
    }
    QString Installed() const { return config.Read(keys::InstalledUpdates).join(u' '); }
};
