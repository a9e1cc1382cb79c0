/*
 * Checks the exchange with the separate maker program that reads the hotspots out of a drawing. A
 * TMakerRequest is turned into bytes and back without any process, while TFormSenCreaterCom starts
 * the program at MAKER_PROGRAM and sends it real requests. The last test gives it a program that
 * cannot serve and then reads the same drawing within this process. initTestCase writes the
 * drawing first, as the later tests look for its one text, 12.
 */
#include "imaging/hotspot_maker.h"

#include "foundation/files/file_tools.h"
#include "foundation/system/process_endpoint.h"
#include "imaging/gear_classes.h"
#include "pictures/hotspot_files.h"
#include "support/test_runner.h"

using namespace std::chrono_literals;

class THotspotMakerTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void TheRequestHasFixedFields();
    void AMakerServesThirtyRequests();
    void WithoutAMakerAHiddenGearReads();

private:
    QTemporaryDir m_folder;
    // Built from m_folder, so it must be declared after it: members are initialised in the order
    // of declaration.
    const QString m_drawing = m_folder.filePath("Gehäuse 1.svg");
};

void THotspotMakerTest::initTestCase()
{
    WriteTextToFile(m_drawing, R"(<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90">
                                  <text x="20" y="50">12</text></svg>)");
}

void THotspotMakerTest::TheRequestHasFixedFields()
{
    TMakerRequest request = {{"S", "K", "R", 2, 3}, QString(1000, u'F'), "O", {}};
    request.properties.SetValue("a", "");
    request.properties.SetValue("b", "c");
    const QByteArray bytes = request.ToBytes().value();
    QByteArray starts;
    // A text takes 2002 bytes, room for 1001 UTF-16 units, and a number takes four with the low
    // byte first: 6006 + 4 = 6010, 6010 + 4 = 6014, 6014 + 2002 = 8016.
    for (const int offset : {0, 2002, 4004, 6006, 6010, 6014, 8016, 10'018})
        starts += bytes[offset];
    QCOMPARE(starts, "SKR\2\3FOs");
    const TMakerRequest read = TMakerRequest::FromBytes(bytes).value();
    QCOMPARE(read.properties.TryGetValue("b"), "c");
    QCOMPARE(read.ToBytes(), bytes);

    // With 1001 characters the name no longer fits its field, and the request is refused instead
    // of cut short.
    request.fileName += u'F';
    QVERIFY(!request.ToBytes());
    QVERIFY(!TMakerRequest::FromBytes(bytes.chopped(1)));
    QVERIFY(!TMakerRequest::FromBytes(QByteArray(bytes.size(), 'x')));
}

void THotspotMakerTest::AMakerServesThirtyRequests()
{
    TFormSenCreaterCom maker(MAKER_PROGRAM);
    QString output;
    QVERIFY(!maker.RequestHotspotFile(m_folder.filePath("missing.svg"), output, {}, {}));
    const QString first = maker.MakerName();
    QVERIFY(output.isEmpty() && !first.isEmpty());
    // The failed request above does not count towards the thirty: the maker keeps its name for 30
    // drawings, and the 31st is served by a new one.
    for (int request = 1; request <= 31; ++request) {
        QVERIFY(maker.RequestHotspotFile(m_drawing, output, {}, {}));
        QCOMPARE(maker.MakerName() == first, request <= 30);
    }
    QCOMPARE(SendToOldestListener(first, {}, 1s), TDelivery::NobodyListens);
    THotSpotLinksArray links;
    ReadHotspotXmlFile(output, links);
    QCOMPARE(links.GetColumn(THotSpotLinksArray::Text), {"12"});
    // Positions are thousandths of the drawing's units: (25, 47) lies just right of the text's
    // start at x = 20 and above its baseline at y = 50.
    QVERIFY(links.GetRect(0)->contains(25'000, 47'000));
}

void THotspotMakerTest::WithoutAMakerAHiddenGearReads()
{
    QString output;
    QVERIFY(!TFormSenCreaterCom("/bin/false").RequestHotspotFile(m_drawing, output, {}, {}));
    THotSpotLinksArray links;
    ReadDrawingHotspots(m_drawing, links, {}, true);  // none lies beside the tests
    QCOMPARE(links.GetColumn(THotSpotLinksArray::Text), {"12"});
}

ORVANE_TEST(THotspotMakerTest)
#include "hotspot_maker_test.moc"
