/*
 * Checks that stored paths still lead to the right files after a home folder was copied elsewhere.
 * NoteHome is called under the former and then the present home, and InPresentHome translates
 * paths from one to the other.
 */
#include "foundation/files/moved_home.h"

#include "foundation/files/file_tools.h"
#include "support/test_runner.h"

#include <QScopeGuard>

class TMovedHomeTest : public QObject
{
    Q_OBJECT

private slots:
    void StoredPathsFollowACopiedHome()
    {
        const QTemporaryDir folder;
        // Resolves links in the temporary path, so that they cannot make equal folders look
        // different.
        const QDir homes(QFileInfo(folder.path()).canonicalFilePath());
        const QByteArray before = qgetenv("HOME");
        const auto takeBack = qScopeGuard([&] { qputenv("HOME", before); });
        for (const QString& home : QStringList{"hans", "firm/hans"}) {  // the former one is still there
            WriteTextToFile(homes.filePath(home + "/quotes/file"), {});
            qputenv("HOME", homes.filePath(home).toUtf8());
            NoteHome();
        }
        WriteTextToFile(homes.filePath("hans/old.csv"), {});
        // A path moves to the present home even if the file exists in neither. "old.csv" stays, as
        // it exists in the former home alone, and "hansen" merely begins like "hans".
        const std::pair<QString, QString> cases[] = {{"hans/quotes/file", "firm/hans/quotes/file"},
                                                     {"hans/deleted\t00001", "firm/hans/deleted\t00001"},
                                                     {"hans/old.csv", "hans/old.csv"},
                                                     {"firm/hans/quotes", "firm/hans/quotes"},
                                                     {"hansen/quotes", "hansen/quotes"}};
        for (const auto& [stored, present] : cases)
            QCOMPARE(InPresentHome(homes.filePath(stored)), homes.filePath(present));
        QCOMPARE(InPresentHome(QString()), QString());
    }
};

ORVANE_TEST(TMovedHomeTest)
#include "moved_home_test.moc"
