// TCDEvents: tells when a disc or another medium comes or goes, and which one it is.
#pragma once

#include <QStringList>
#include <QTimer>
#include <functional>
#include <optional>

// TCDOptions: whether the desktop starts a disc's program by itself. The user's choice comes back in the end.
class TCDOptions
{
public:
    TCDOptions() : m_original(GetAutoRun()) {}
    ~TCDOptions();
    TCDOptions(const TCDOptions&) = delete;
    TCDOptions& operator=(const TCDOptions&) = delete;

    bool GetAutoRun() const;
    void SetAutoRun(bool isOn);  // changes nothing where the registry has no such setting
    void Restore() { SetAutoRun(m_original); }

    bool Reset = true;

private:
    bool m_original;
};

enum class TNotifyMode : quint8
{
    nmNone,
    nmEvent,
    nmScan
};

struct TMountedMedium
{
    QString drive;  // the folder that it is mounted on
    bool isDisc = false;
    quint32 serialNumber = 0;

    bool operator==(const TMountedMedium&) const = default;
};

class TCDEvents : public QObject
{
    Q_OBJECT

public:
    explicit TCDEvents(QObject* parent = nullptr);

    TCDOptions Options;
    TNotifyMode NotifyMode = TNotifyMode::nmEvent;  // no other tells anything
    bool Enabled() const { return m_timer.isActive(); }
    void SetEnabled(bool isEnabled);

    // The medium's number as hexadecimal digits; "-1" for a drive without a medium.
    static QString GetVolumeId(const QString& drive);
    static QString GetVolumeIdOfPath(const QString& path) { return GetVolumeId(DriveOfPath(path)); }
    static bool IsDriveEmpty(const QString& drive) { return GetVolumeId(drive) == "-1"; }
    static QString DriveOfPath(const QString& path);
    static QStringList ListCDDrives();

    static std::function<QList<TMountedMedium>()> ListMedia;  // tests have drives of their own

signals:
    void AfterArrival(const QString& drive);
    void AfterRemove(const QString& drive);

private:
    void Compare();

    QTimer m_timer;
    QList<TMountedMedium> m_media;
};
