/*
 * Checks how BuildLocalDocumentPath turns a document's address, whether a network path, drive
 * path, relative path or web address, into a path below a base folder. The table holds pure path
 * cases, where an empty result means refusal; the last test needs real folders, because a link can
 * only be followed on disk.
 */
#include "foundation/files/document_paths.h"

#include "support/test_runner.h"

class TDocumentPathsTest : public QObject
{
    Q_OBJECT

private slots:
    void BuildsPaths_data();
    void BuildsPaths();
    void FollowsNoLinkOut();
};

void TDocumentPathsTest::BuildsPaths_data()
{
    QTest::addColumn<QString>("document");
    QTest::addColumn<QString>("path");

    QTest::newRow("below the base") << "\\\\DATA\\docs\\Pump\\A.pdf"
                                    << "/data/Docs/Pump/A.pdf.xml";
    // "/data/DocsOld" begins with the letters of the base "/data/Docs" but is another folder, so
    // nothing is cut off and the whole path goes below the base.
    QTest::newRow("folder that begins the same") << "/data/DocsOld/a.pdf"
                                                 << "/data/Docs/data/DocsOld/a.pdf.xml";
    QTest::newRow("drive") << "D:\\Pump\\\\a.pdf"
                           << "/data/Docs/D/Pump/a.pdf.xml";
    QTest::newRow("relative") << "Pump\\a.pdf"
                              << "/data/Docs/Pump/a.pdf.xml";
    QTest::newRow("address") << "https://host/pump/a.pdf"
                             << "/data/Docs/pump/a.pdf.xml";
    QTest::newRow("out of the base") << "/data/Docs/../a.pdf"
                                     << "";
    QTest::newRow("address out of the base") << "http://host/../../a.pdf"
                                             << "";
    QTest::newRow("none") << ""
                          << "";
}

void TDocumentPathsTest::BuildsPaths()
{
    QFETCH(const QString, document);
    // The ending is appended in lower case and the old one stays: "A.pdf" becomes "A.pdf.xml".
    QTEST(BuildLocalDocumentPath(document, "/data/Docs/", ".XML", true), "path");
    // With false as the last argument, web addresses are refused.
    if (document.startsWith("http"))
        QCOMPARE(BuildLocalDocumentPath(document, "/data/Docs", ".XML", false), "");
}

void TDocumentPathsTest::FollowsNoLinkOut()
{
    const QTemporaryDir outside;
    const QTemporaryDir base;
    QVERIFY(QFile::link(outside.path(), base.filePath("link")));
    QCOMPARE(BuildLocalDocumentPath("link\\a.pdf", base.path(), "", false), "");
}

ORVANE_TEST(TDocumentPathsTest)
#include "document_paths_test.moc"
