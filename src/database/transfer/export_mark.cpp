#include "database/transfer/export_mark.h"

#include "database/transfer/table_files.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/special_folders.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"

#include <QUuid>

using namespace std::chrono_literals;

namespace {

// Nobody else can read an export, so nobody else has to find it.
QString MarksFolder() { return GetSpecialFolderPath(TSpecialFolder::ApplicationData) + "/orvane/exports"; }

}  // namespace

// The first line is the folder, and each that follows is a table.
TExportMark::TExportMark(const TArvDataBaseDescription& description, const QString& exportFolder)
    : m_fileName(MarksFolder() + u'/' + QUuid::createUuid().toString(QUuid::WithoutBraces) + ".mark")
{
    QStringList lines = {QDir(exportFolder).absolutePath()};
    for (const TArvDataBaseTable& table : description.tables)
        lines += table.Name();
    try {
        m_lock.emplace(m_fileName, 1s);
        WriteTextToFile(m_fileName, lines.join(u'\n').toUtf8());
    } catch (const NqException& error) {
        LogFailure(error);  // the export itself may work
    }
}

TExportMark::~TExportMark() { QFile::remove(m_fileName); }

void DeleteForgottenExports()
{
    for (const QString& name : ListFolder(MarksFolder(), "*.mark")) {
        const QString fileName = MarksFolder() + u'/' + name;
        const TFileLock lock(fileName, 0ms);
        if (!lock.IsLocked())
            continue;  // the export is still going on
        try {
            QStringList tables = QString::fromUtf8(TSourceFile(fileName).readAll()).split(u'\n');
            const QString folder = tables.takeFirst();
            DeleteTableFiles(tables, folder);
            QDir().rmdir(folder);
            QFile::remove(fileName);
        } catch (const NqException& error) {
            LogFailure(error);
        }
    }
}
