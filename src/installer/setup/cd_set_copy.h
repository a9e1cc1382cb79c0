// TCdSetCopy: installs from a set of discs. The volumes QBY.001, QBY.002 and so on are one zip archive, cut
// into pieces. Beside each lies "CdInfo.txt", whose first line names its disc: "CD2".
#pragma once

#include "exchange/archive.h"
#include "installer/setup/install_work.h"

// Where the first disc is: the installer may run from a copy of itself.
QString StartRootPath(const TInstCfgList& parameters, const TArvConfig& config);
bool IsDisc(const QString& volumeFile, int number);  // the volume is there, and its disc has this number
// The volume, or the one of its name on another medium: a desktop mounts each disc under its own label. Empty
// when several media have one: they are of different sets, and the user must choose.
QString FindDisc(const QString& volumeFile, int number);

struct TPackedFile
{
    QString name;  // its path in the archive
    qint64 size = 0;
};
// The archive's directory, "QBY.ZFC" on the first disc: one line for each file, with its size and name.
QList<TPackedFile> ReadArchiveDirectory(const QString& folder);

// A file that some file systems can't hold was cut before it was packed: "Data/KATALOG.adt" into
// "Data/KATALOG000.001" and so on.
struct TLargeFile
{
    QString name;
    QString parts;  // what their names have in common, in upper case
    bool HasPart(const QString& fileName) const;
};
QList<TLargeFile> ReadLargeFiles(const TArvConfig& config);
// When the packed catalogue was made. Invalid when it doesn't begin on the first disc.
QDateTime ReadDateOfCatalogue(const TInstCfgList& parameters, const TArvConfig& config);

class TCdSetCopy : public TInstallWork
{
    Q_OBJECT

public:
    using TInstallWork::TInstallWork;

    // Asked when the right disc isn't in the drive, with the file that was expected: the page lets the user
    // choose the volume. An empty name aborts the installation, as it does without this function.
    std::function<QString(int number, const QString& expectedFile)> OnChooseVolume;

protected:
    TKind Kind() const override;
    void CopyFiles() override;
    QStringList ControlLibraries() const override;
    QString AbortedObject() const override;

private:
    void CopyUninstaller();
    void Unpack(TArchiveReader& archive);
    void InstallEntry(TArchiveReader& archive);
    bool WriteEntry(TArchiveReader& archive, const TInstallTarget& place);
    QString FindVolume(int number);
    void JoinLargeFiles();
    bool HasAllParts(const TLargeFile& file);

    QString m_lastVolume;  // the last volume that was accepted
    QList<TPackedFile> m_directory;
    QList<TLargeFile> m_largeFiles;
    qint64 m_done = 0;  // in bytes, of all files
    qint64 m_total = 0;
};
