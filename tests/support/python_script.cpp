/*
 * Runs a script with python3; it must end by itself, with the code 0, within a minute.
 */
#include "support/python_script.h"

#include <QProcess>

bool RunPython(const QString& folder, const QString& script)
{
    QProcess python;
    python.setProcessChannelMode(QProcess::ForwardedChannels);
    python.setWorkingDirectory(folder);
    python.start("/usr/bin/python3", {"-c", script});
    return python.waitForFinished(60'000) && python.exitStatus() == QProcess::NormalExit &&
           python.exitCode() == 0;
}
