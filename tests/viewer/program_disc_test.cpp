#include "viewer/program_disc.h"

#include "foundation/files/paths.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QScopeGuard>

class TProgramDiscTest : public QObject
{
    Q_OBJECT

private slots:
    void AsksForTheDiscUntilItIsBack();
};

void TProgramDiscTest::AsksForTheDiscUntilItIsBack()
{
    const TMountedMedium program = {GetProgramDir(), true, 7};
    const TMountedMedium music = {"/media/music", true, 8};
    QList<TMountedMedium> media = {program, music};
    const auto realDrives = std::exchange(TCDEvents::ListMedia, [&] { return media; });
    const QScopeGuard restore([&] { TCDEvents::ListMedia = realDrives; });
    TScriptedWindows windows;
    TProgramDisc disc;
    disc.Watch(true);

    media = {program};
    QTest::qWait(1500);  // another disc is none of our business
    QCOMPARE(windows.TakeTexts(), QStringList());

    const auto insert = [&](const QList<TMountedMedium>& next) {
        windows.Answer([&media, next](QWidget& window) {
            media = next;
            window.close();
        });
    };
    insert({});
    insert({{program.drive, true, 9}});
    insert({program});
    media = {};
    QTest::qWait(1500);
    const QStringList texts = windows.TakeTexts();
    QCOMPARE(texts.size(), 3);
    QVERIFY(texts[0].contains("entfernt"));
}

ORVANE_TEST(TProgramDiscTest)
#include "program_disc_test.moc"
