// What both kinds of file do when others write them too.
#include "configuration/config_file.h"
#include "configuration/xml_file.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "support/child_process.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

#include <QTimer>

namespace {

// Puts the keys into a complete file. In the tests a text value has an s in front that is not part
// of it: "sold" is read back as "old".
QByteArray FileWith(const QByteArray& keys)
{
    return "<?xml version=\"1.0\"?><TELLMAR>" + keys + "</TELLMAR>";
}

// Replaces the text of a message by the state of the file's lock at that moment. It tries to take
// the lock itself, so a successful IsLocked means that nobody else held it and gives "free".
class TLockWatchingPrompts : public TScriptedPrompts
{
public:
    explicit TLockWatchingPrompts(const QString& fileName) : m_fileName(fileName) {}

    void Tell(const QString&, TPromptKind kind) override
    {
        TScriptedPrompts::Tell(TFileLock(m_fileName, {}).IsLocked() ? QString("free") : "locked", kind);
    }

private:
    QString m_fileName;
};

}  // namespace

class TKeyFileTest : public QObject
{
    Q_OBJECT

private slots:
    // Global data: Qt Test runs the test functions once for each row, so both kinds of file have
    // to behave alike.
    void initTestCase_data();
    void init() { WriteTextToFile(m_fileName, FileWith("<A>sold</A>")); }
    void UnknownEntitiesStandForNothing();
    void ChangesWaitForAnotherProgram();
    void ReadsGoOnAndTellOnlyLastingDamage();
    void TellsDamageAfterTheWindowIsPainted();
    void TellsDamageAfterReleasingTheLock();
    void ParsesOnlyWhatDiffers();

private:
    std::unique_ptr<TKeyFile> Open() const;
    void Damage(int secondsAgo) const;

    QTemporaryDir m_folder;
    const QString m_fileName = m_folder.filePath("Test.cfg");
};

void TKeyFileTest::initTestCase_data()
{
    QTest::addColumn<bool>("isFast");
    QTest::newRow("fast") << true;
    QTest::newRow("document") << false;
}

std::unique_ptr<TKeyFile> TKeyFileTest::Open() const
{
    QFETCH_GLOBAL(const bool, isFast);
    if (isFast)
        return std::make_unique<TArvConfigXMLFast>(m_fileName);
    return std::make_unique<TArvConfigXML>(m_fileName);
}

// Leaves a file that breaks off after "snew": the 10 bytes cut off are the closing root tag, and A
// was not closed to begin with. The age tells a file that is just being written from one that
// stays damaged.
void TKeyFileTest::Damage(int secondsAgo) const
{
    QFile file(m_fileName);
    // Unbuffered, so that the bytes are written before the time is set. A later flush would make
    // the file look new again.
    QVERIFY(file.open(QFile::WriteOnly | QFile::Unbuffered) &&
            file.write(FileWith("<A>snew").chopped(10)) > 0);
    QVERIFY(file.setFileTime(QDateTime::currentDateTime().addSecs(-secondsAgo), QFile::FileModificationTime));
}

void TKeyFileTest::UnknownEntitiesStandForNothing()
{
    // An unknown entity vanishes without taking its surroundings along: "1&x;2" becomes "12", and
    // of the three in the text just the ampersand remains.
    WriteTextToFile(m_fileName, FileWith("<A N=\"1&x;2\">sM8&nbsp; &euro;&amp; M10</A>"));
    QCOMPARE(Open()->ReadString("A"), "M8 & M10");
    QCOMPARE(Open()->ReadAttribute("A", "N"), "12");
}

void TKeyFileTest::ChangesWaitForAnotherProgram()
{
    const auto file = Open();
    // Emptied before the other process starts, so the write below meets an unfinished file
    // whichever of them is faster.
    QVERIFY(QFile::resize(m_fileName, 0));
    const pid_t other = StartProcess([&] {
        QThread::msleep(150);
        Damage(0);
        QThread::msleep(150);
        QFile rest(m_fileName);
        rest.open(QFile::Append);
        // Completes what Damage has cut off. The change to B has to wait for this and then go into
        // the new content; writing from memory would bring "old" back.
        rest.write("</A></TELLMAR>");
    });
    file->WriteString("B", "mine");
    QVERIFY(WaitForSuccess(other));
    QCOMPARE(Open()->ReadString("A") + Open()->ReadString("B"), "newmine");
}

void TKeyFileTest::ReadsGoOnAndTellOnlyLastingDamage()
{
    TScriptedPrompts prompts;
    const auto file = Open();
    // A fresh modification time means that someone may still be writing, so the last good value is
    // returned without a message.
    Damage(0);
    QCOMPARE(file->ReadString("A"), "old");
    QCOMPARE(prompts.TakeTexts(), QStringList());

    Damage(3600);
    // The file now looks an hour old, and the damage is told. It is read twice, with the second
    // pause over a second, but one message is enough.
    for (const int pause : {150, 1100}) {
        QThread::msleep(pause);
        QCOMPARE(file->ReadString("A"), "old");
    }
    QCOMPARE(prompts.TakeTexts().size(), 1);
    WriteTextToFile(m_fileName, FileWith("<A>snew</A>"));
    QTRY_COMPARE(file->ReadString("A"), "new");
}

void TKeyFileTest::TellsDamageAfterTheWindowIsPainted()
{
    TScriptedPrompts prompts;
    const auto file = Open();
    Damage(3600);
    QEventLoop program;
    QStringList toldWhilePainting;
    // Reads from inside the event loop, as a window does while it paints. The message has to be
    // held back there and comes with the events processed after the loop has ended.
    QTimer::singleShot(0, &program, [&] {
        file->ReadString("A");
        toldWhilePainting = prompts.TakeTexts();
        program.quit();
    });
    program.exec();
    QCoreApplication::processEvents();
    QCOMPARE(toldWhilePainting, QStringList());
    QCOMPARE(prompts.TakeTexts().size(), 1);
}

void TKeyFileTest::TellsDamageAfterReleasingTheLock()
{
    TLockWatchingPrompts prompts(m_fileName);
    const auto file = Open();
    TUpdateGuard update(*file);
    file->WriteString("A", "not written");
    Damage(3600);
    // The guard holds the change back until Commit, which finds the damaged file and throws. "not
    // written" is dropped, and the lock must be free before the message appears, or other programs
    // would wait until somebody answers it.
    QVERIFY_EXCEPTION_THROWN(update.Commit(), NqException);
    QCOMPARE(file->ReadString("A"), "old");
    QCOMPARE(prompts.TakeTexts(), QStringList("free"));
}

void TKeyFileTest::ParsesOnlyWhatDiffers()
{
    WriteTextToFile(m_fileName, FileWith("<A N=\"1\"/>"));
    const auto file = Open();
    const QString before = file->ReadAttribute("A", "N");
    WriteTextToFile(m_fileName, FileWith("<A N=\"1\"/>"));
    file->Reload();
    // Strings share their data when copied. A second parse would have made a new string with the
    // same text, so sharing proves that Reload left the parsed keys alone.
    QVERIFY(file->ReadAttribute("A", "N").isSharedWith(before));
}

ORVANE_TEST(TKeyFileTest)
#include "key_file_test.moc"
