// TCdSetCopy: installs from a set of discs. The volumes QBY.001, QBY.002 and so on are one zip archive, cut
// into pieces. Beside each lies "CdInfo.txt" with the number of its disc.
#pragma once

#include "installer/setup/install_work.h"

struct TArchiveEntry
{
    QString name;
    qint64 size = 0;
};

// The first disc also has the archive's directory, "QBY.ZFC". NqException when it can't be read.
std::vector<TArchiveEntry> ReadArchiveDirectory(const QString& folder);
bool IsDisc(const QString& volumeFile, int number);  // the volume is there, and its disc has this number
QString StartRootPath(const TArvConfig& config, const TInstCfgList& parameters);  // where the first disc is

class TCdSetCopy : public TInstallWork
{
    Q_OBJECT

public:
    TCdSetCopy(TInstCfgList& parameters, const TArvConfig& config);

    // The file of the volume, when the wrong disc is in the drive: the page lets the user choose it, and
    // suggests the one that was expected. Empty aborts, as it does without this function.
    std::function<QString(int number, const QString& expectedFile)> OnChooseVolume;

protected:
    TKind Kind() const override;
    void CopyFiles() override;
    QStringList ControlLibraries() const override;
    QString AbortedObject() const override { return m_lastVolume; }

private:
    void InstallEntry(struct archive* archive, const QString& name, qint64 size);
    QString FindVolume(int number);
    void JoinLargeFiles();

    QString m_lastVolume;  // that was accepted
    qint64 m_writtenSize = 0;
};
