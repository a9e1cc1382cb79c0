/*
 * Checks how MayBeAway tells a path that may come back, such as one on a drive that is not
 * connected, from one that was deleted. A small home folder is built with an empty folder, a link
 * without a target and a write-protected folder, and a list of paths is tried on it.
 */
#include "foundation/files/missing_data.h"

#include "foundation/files/file_tools.h"
#include "support/ordinary_rights.h"
#include "support/test_runner.h"

#include <QScopeGuard>

class TMissingDataTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { KeepOrdinaryRights(); }

    void TellsWhatIsAwayFromWhatIsDeleted()
    {
        const QTemporaryDir folder;
        const QDir home(folder.path());
        for (const QString& name : QStringList{"home/Documents", "home/mounted", "system"})
            QVERIFY(home.mkpath(name));
        WriteTextToFile(home.filePath("home/Documents/Settings/file"), {});
        WriteTextToFile(home.filePath("home/.hidden/file"), {});
        QVERIFY(QFile::link(home.filePath("elsewhere"), home.filePath("home/link")));
        const auto protect = [&](bool isProtected) {
            QFile::setPermissions(home.filePath("system"),
                                  QFile::ReadOwner | QFile::ExeOwner |
                                      (isProtected ? QFile::Permissions() : QFile::WriteOwner));
        };
        WriteTextToFile(home.filePath("system/file"), {});
        protect(true);
        // Files in a protected folder cannot be deleted, so the guard must lift the protection
        // before the temporary folder is removed. Being declared later, it runs first.
        const auto removable = qScopeGuard([&] { protect(false); });

        // "home/Renamed" is missing from a folder in use, so it counts as deleted.
        const std::pair<QString, bool> cases[] = {
            {"home/Documents/Settings/file", false}, {"home/Documents/Deleted/file", false},
            {"home/Renamed/Settings/file", false},   {"home/.hidden/deleted", false},
            {"home/mounted/Settings/file", true},    {"home/link/Settings/file", true},
            {"system/stick/Settings/file", true}};
        for (const auto& [path, isAway] : cases)
            QVERIFY2(MayBeAway(home.filePath(path)) == isAway, qPrintable(path));
    }
};

ORVANE_TEST(TMissingDataTest)
#include "missing_data_test.moc"
