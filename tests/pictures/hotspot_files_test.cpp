/*
 * Checks the two file forms for a table of hotspots: the side file with fixed columns, and XML.
 * Rows turns a table into plain texts, so a test can compare all cells at once. The side file is
 * narrow and refuses what it can't hold, whereas XML has to bring back each cell as it was.
 * Reading a side file replaces the rows in the table, but reading XML adds to them.
 */
#include "pictures/hotspot_files.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "support/test_runner.h"

namespace {

QStringList Rows(const THotSpotLinksArray& links)
{
    QStringList rows;
    for (int row = 0; row < links.GetCount(); ++row) {
        QStringList cells;
        for (int column = 0; column < links.ColCount(); ++column)
            cells << links.GetCell(column, row);
        rows << cells.join(u'|');
    }
    return rows;
}

}  // namespace

class THotspotFilesTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsSideFileByColumns();
    void WritesSideFile();
    void RefusesWhatSideFileCannotHold_data();
    void RefusesWhatSideFileCannotHold();
    void ReadsXmlAtAnyDepth();
    void XmlKeepsEveryCell();
    void CopyKeepsVersionAndExtra();

private:
    QTemporaryDir m_folder;
    // Built from m_folder, so that member has to be declared first. The folder serves all tests of
    // the class, and a file stays there until a test removes or overwrites it.
    const QString m_sen = SenFileName(m_folder.filePath("pump.1.tif"));
    const QString m_xml = m_folder.filePath("pump.xml");
};

void THotspotFilesTest::ReadsSideFileByColumns()
{
    // The name is in capitals although m_sen comes from "pump.1.tif", so the search has to ignore
    // case. The columns are four numbers of five characters, one letter for the group, and then
    // the text.
    WriteTextToFile(m_folder.filePath("PUMP.1.SEN"), "  1000020030   00400g  {\xC4}1 \r\n\r\n1234567\nx");
    THotSpotLinksArray links;
    links.AddSenRow("old", "", "", "", "", "");
    ReadSenFile(m_sen, links);
    // Braces turn into round brackets and small letters into capitals, and blanks after a value go
    // while those before a number stay. Short lines fill what they reach: "1234567" gives 12345
    // and 67. An empty line still makes a row, and "old" is gone.
    QCOMPARE(Rows(links),
             QStringList({"(Ä)1|||G|  100|00200|30|00400", "|||||||", "||||12345|67||", "||||X|||"}));
    // The numbers are two corners, not a corner and a size. The last row has no rectangle, since X
    // is no number.
    QCOMPARE(links.GetRect(0), QRect(QPoint(100, 200), QPoint(30, 400)));
    QVERIFY(!links.GetRect(3));

    QVERIFY(QFile::remove(m_folder.filePath("PUMP.1.SEN")));
    // A missing side file isn't an error but empties the table.
    ReadSenFile(m_sen, links);
    QCOMPARE(links.GetCount(), 0);
}

void THotspotFilesTest::WritesSideFile()
{
    THotSpotLinksArray links;
    links.AddSenRow("12ä", "", "1", " 20", "99999", "");
    links.AddSenRow("A||1", "Gruppe", "-3", "0", "7", "8");
    QVERIFY(FitsSenFile(links));
    WriteSenFile(m_sen, links);
    // Numbers are filled up with zeros to five places, after the sign if there is one: -3 becomes
    // -0003. An empty number is written as zeros. Of "Gruppe" only the first letter fits, and no
    // group becomes a blank.
    QCOMPARE(TSourceFile(m_sen).readAll(), "00001000209999900000 12\xE4\r\n-0003000000000700008GA||1\r\n");
}

void THotspotFilesTest::RefusesWhatSideFileCannotHold_data()
{
    QTest::addColumn<QString>("key");
    QTest::addColumn<QString>("left");
    QTest::newRow("six digits") << "1"
                                << "100000";
    // The sign takes one of the five places, so -9999 is the lowest number that fits.
    QTest::newRow("five and a sign") << "1"
                                     << "-10000";
    QTest::newRow("no number") << "1"
                               << "1,5";
    QTest::newRow("two lines") << "1\n2"
                               << "1";
    QTest::newRow("outside the code page") << "Ж"
                                           << "1";
}

void THotspotFilesTest::RefusesWhatSideFileCannotHold()
{
    QFETCH(QString, key);
    QFETCH(QString, left);
    THotSpotLinksArray links;
    links.AddSenRow(key, "", left, "1", "1", "1");
    WriteTextToFile(m_sen, "old");
    QVERIFY(!FitsSenFile(links));
    // The refusal has to come before the old file is touched, as the next line shows.
    QVERIFY_THROWS_EXCEPTION(NqException, WriteSenFile(m_sen, links));
    QCOMPARE(TSourceFile(m_sen).readAll(), "old");
}

void THotspotFilesTest::ReadsXmlAtAnyDepth()
{
    WriteTextToFile(m_xml,
                    "<a><b><Hotspot><Text>x</Text><Text> 1<!--c--><i>2</i></Text><left>5</left>"
                    "<Hotspot><Top>7</Top></Hotspot></Hotspot></b><Hotspot><Art>g</Art></Hotspot></a>");
    THotSpotLinksArray links;
    links.AddSenRow("old", "", "", "", "", "");
    ReadHotspotXmlFile(m_xml, links);
    // The later Text wins, with its comment dropped and the inner element's text joined on. A
    // nested Hotspot makes a row of its own after the outer one. "left" in small letters isn't
    // recognised, and "g" isn't raised to a capital as in the side file.
    QCOMPARE(Rows(links), QStringList({"old|||||||", " 12|||||||", "|||||7||", "|||g||||"}));

    WriteTextToFile(m_xml, "<a><Hotspot>");
    QVERIFY_THROWS_EXCEPTION(NqException, ReadHotspotXmlFile(m_xml, links));
}

void THotspotFilesTest::XmlKeepsEveryCell()
{
    THotSpotLinksArray written;
    // Outer blanks, markup characters, a line break, a number of seven digits and an empty cell:
    // much of this wouldn't survive the side file.
    written.AddHotspotRow(" <Ж> ", "2", "a&b\nc", "G", "1200500", "-4", "", "9");
    WriteHotspotXmlFile(m_xml, written);
    THotSpotLinksArray read;
    ReadHotspotXmlFile(m_xml, read);
    QCOMPARE(Rows(read), Rows(written));
}

void THotspotFilesTest::CopyKeepsVersionAndExtra()
{
    TGearLink link{.textVer = "1", .extInfo = "mine"};
    link.CopyFrom({.key = "12", .textVer = "2", .extInfo = "theirs"});
    // Only the key is taken over; the version and the extra text stay those of the target.
    QCOMPARE(link.key + link.textVer + link.extInfo, "121mine");
}

ORVANE_TEST(THotspotFilesTest)
#include "hotspot_files_test.moc"
