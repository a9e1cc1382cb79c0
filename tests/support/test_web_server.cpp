#include "support/test_web_server.h"

TTestWebServer::TTestWebServer(const QString& mode)
{
    // The system's own Python: another one on the path lacks the package.
    m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_process.start("/usr/bin/python3", {ORVANE_WEB_SERVER, folder.path(), mode});
    while (!m_process.canReadLine())
        if (!m_process.waitForReadyRead(60'000))
            throw std::runtime_error("no web server");
    port = m_process.readLine().trimmed().toInt();
}

TTestWebServer::~TTestWebServer()
{
    m_process.closeWriteChannel();
    m_process.waitForFinished();
}
