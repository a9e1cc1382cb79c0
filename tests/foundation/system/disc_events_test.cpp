/*
 * Checks the signals for media that come and go, the look-up of the medium for a path, and the
 * registry value that TCDOptions changes for a while. The media come from TCDEvents::ListMedia, a
 * function shared by the whole process; tests put their own lists there and restore the real one
 * when they end.
 */
#include "foundation/system/disc_events.h"

#include "foundation/system/registry.h"
#include "support/test_runner.h"

#include <QScopeGuard>
#include <QSignalSpy>

class TDiscEventsTest : public QObject
{
    Q_OBJECT

private slots:
    void TellsWhatComesAndGoes();
    void KnowsTheMedium();
    void GivesTheUsersChoiceBack();
};

static const TMountedMedium systemDisk = {"/", false, 1};
static const TMountedMedium programDisc = {"/media/disc", true, 0xA1B2C3};

void TDiscEventsTest::TellsWhatComesAndGoes()
{
    // Must be replaced before the objects are made, so that they start out knowing the disc and
    // its absence counts as a removal.
    const auto realDrives = std::exchange(TCDEvents::ListMedia, [] {
        return QList{systemDisk, programDisc};
    });
    const QScopeGuard restore([&] { TCDEvents::ListMedia = realDrives; });
    TCDEvents events;
    TCDEvents silent;
    silent.NotifyMode = TNotifyMode::nmScan;
    QSignalSpy removed(&events, &TCDEvents::AfterRemove);
    QSignalSpy arrived(&events, &TCDEvents::AfterArrival);
    QSignalSpy untold(&silent, &TCDEvents::AfterRemove);
    TCDEvents::ListMedia = [] { return QList{systemDisk}; };
    // Signals need the event loop, which QTRY_COMPARE keeps running while it waits.
    QTRY_COMPARE(removed.size(), 1);
    QCOMPARE(removed[0][0], programDisc.drive);
    TCDEvents::ListMedia = [] { return QList{systemDisk, programDisc}; };
    QTRY_COMPARE(arrived.size(), 1);
    QCOMPARE(removed.size(), 1);
    QCOMPARE(untold.size(), 0);
}

void TDiscEventsTest::KnowsTheMedium()
{
    const auto realDrives = std::exchange(TCDEvents::ListMedia, [] {
        return QList{systemDisk, programDisc};
    });
    const QScopeGuard restore([&] { TCDEvents::ListMedia = realDrives; });
    // The number is written as seven hex digits, filled up with zeros.
    QCOMPARE(TCDEvents::GetVolumeIdOfPath("/media/disc/arv"), "0A1B2C3");
    // Shares its first letters with the disc's folder but doesn't lie in it, so the system disk
    // answers.
    QCOMPARE(TCDEvents::GetVolumeIdOfPath("/media/discs"), "0000001");
    QVERIFY(TCDEvents::IsDriveEmpty("/media/other"));
    QCOMPARE(TCDEvents::ListCDDrives(), QStringList{"/media/disc"});
}

void TDiscEventsTest::GivesTheUsersChoiceBack()
{
    const QString key = "Software\\Microsoft\\Windows\\CurrentVersion\\Policies\\Explorer";
    const auto stored = [&] {
        return ReadRegistryDword(TRegistryRoot::CurrentUser, key, "NoDriveTypeAutoRun");
    };
    {
        TCDOptions options;
        QVERIFY(options.GetAutoRun());
        options.SetAutoRun(false);
    }
    // There was no value before, so the destructor has to remove it, not write a default.
    QVERIFY(!stored());
    WriteRegistryDword(TRegistryRoot::CurrentUser, key, "NoDriveTypeAutoRun", 0x95);
    {
        TCDOptions options;
        options.SetAutoRun(false);
        // Just the bit 0x20 is added and the user's other bits stay: 0x95 | 0x20 = 0xB5.
        QCOMPARE(stored(), 0xB5u);
    }
    QCOMPARE(stored(), 0x95u);
}

ORVANE_TEST(TDiscEventsTest)
#include "disc_events_test.moc"
