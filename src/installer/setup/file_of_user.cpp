#include "installer/setup/file_of_user.h"

#include "foundation/files/file_tools.h"
#include "installer/setup/file_copy.h"

#include <unistd.h>

TFileOfUser::TFileOfUser(const QString& path) : m_path(path)
{
    if (path.isEmpty() || !SafeFileExists(path))
        return;
    const QString name = path + ".~alt";
    // A killed installation may have left the user's file under this name, and its own in the place.
    if (!SafeFileExists(name) &&
        link(QFile::encodeName(path).constData(), QFile::encodeName(name).constData()) != 0)
        CopyInstalledFile(path, name);  // this disk knows no second names
    m_secondName = name;
}

TFileOfUser::~TFileOfUser()
{
    if (!m_secondName.isEmpty() && HaveSameBytes(m_secondName, m_path))
        QFile::remove(m_secondName);
}

QString TFileOfUser::MoveToBackup(const TInstCfgList& parameters)
{
    if (m_secondName.isEmpty() || HaveSameBytes(m_secondName, m_path))
        return {};
    return ::MoveToBackup(parameters, std::exchange(m_secondName, {}), m_path);
}
