#include "installer/setup/acrobat_programs.h"

#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/registry.h"
#include "foundation/text/text.h"
#include "installer/setup/file_copy.h"

#include <QFileInfo>

namespace {

const QString plugInFolder = "/Plug_ins/";
constexpr int levelLength = 8;  // of "/ActiveX" and of "/Acrobat"

QString ApplicationFolder() { return GetComServerFolder("AcroExch.App", "LocalServer32"); }

// The folder of the reader, above that of its control.
QString ReaderFolder()
{
    QString folder = GetComServerFolder("PDF.PdfCtrl.1", "InprocServer32");
    if (folder.isEmpty())
        folder = GetComServerFolder("PDF.PdfCtrl.5", "InprocServer32");
    return folder.chopped(std::min<qsizetype>(folder.size(), levelLength));
}

bool CopyPlugIn(const QString& source, const QString& programFolder)
{
    if (programFolder.isEmpty())
        return true;
    try {
        CopyIfNewer(source, programFolder + plugInFolder + QFileInfo(source).fileName());
        return true;
    } catch (const NqException& error) {
        LogFailure(error);
        return false;
    }
}

int MajorVersion(const QString& version)
{
    return !version.isEmpty() && version[0].isDigit() ? version[0].digitValue() : -1;
}

}  // namespace

QString ReadRegistrySz(TRegistryRoot root, const QString& path, const QString& name)
{
    return ReadRegistryStringDefault(root, path, name, {});
}

QString GetComServerPath(const QString& progId, const QString& serverKey)
{
    const QString classId = ReadRegistrySz(TRegistryRoot::ClassesRoot, progId + "\\CLSID", {});
    return classId.isEmpty()
               ? QString()
               : ReadRegistrySz(TRegistryRoot::ClassesRoot, "CLSID\\" + classId + u'\\' + serverKey, {});
}

QString GetComServerFolder(const QString& progId, const QString& serverKey)
{
    QString path = GetComServerPath(progId, serverKey);
    if (path.startsWith(u'"'))
        path.remove(0, 1);
    if (path.endsWith(u'"'))
        path.chop(1);
    return ExcludeTrailingSlash(ToNativePath(ExtractPathUpToDelimiter(path, "/\\")));
}

QString GetComServerFileName(const QString& progId, const QString& serverKey)
{
    QString path = GetComServerPath(progId, serverKey);
    if (path.size() > 1 && path.startsWith(u'"') && path.endsWith(u'"'))
        path = path.mid(1, path.size() - 2);
    return path.mid(ExtractPathUpToDelimiter(path, "/\\").size());
}

void CopyIfNewer(const QString& source, const QString& target)
{
    const QFileInfo from(ToDiskPath(source));
    const QFileInfo to(ToDiskPath(target));
    if (!from.exists() || !to.exists() || to.lastModified() < from.lastModified())
        CopyInstalledFile(source, to.filePath());
}

bool InstallAcrobatPlugIn(const QString& mediumFolder, const QString& fileName)
{
    const QString source = ToDiskPath(mediumFolder + u'/' + fileName);
    if (!SafeFileExists(source))
        return false;
    const QString reader = ReaderFolder();
    const QString suite = reader.chopped(std::min<qsizetype>(reader.size(), levelLength));
    bool isComplete = CopyPlugIn(source, ApplicationFolder());
    isComplete &= CopyPlugIn(source, reader);
    isComplete &= CopyPlugIn(source, suite.isEmpty() ? suite : suite + "/Reader");
    return isComplete;
}

bool InstallArvLinkPlugIn(const QString& mediumFolder)
{
    return InstallAcrobatPlugIn(mediumFolder, "arvLink.api");
}

QString GetAcrobatVersion()
{
    const QString folder = ApplicationFolder();
    const QString program = folder + u'/' + GetComServerFileName("AcroExch.App", "LocalServer32");
    return !folder.isEmpty() && SafeFileExists(program) ? GetFileVersion(program) : QString();
}

QString GetReaderVersion()
{
    const QString folder = ReaderFolder();
    const QString program = folder.isEmpty() ? QString() : FirstMatchingFile(folder, "Acro*.exe");
    return program.isEmpty() ? QString() : GetFileVersion(program);
}

int AcrobatMajorVersion() { return MajorVersion(GetAcrobatVersion()); }

int ReaderMajorVersion() { return MajorVersion(GetReaderVersion()); }
