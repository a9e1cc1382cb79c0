/*
 * Starts the mail script as a child process, which shares a temporary folder with this object. Its
 * first line of output is the port; the mails it took are read from numbered JSON files in the
 * folder.
 */
#include "support/test_mail_server.h"

#include <QJsonDocument>

TTestMailServer::TTestMailServer(TMailEncryption encryption)
{
    const QStringList modes = {"plain", "starttls", "tls"};
    // The system's own Python: another one on the path lacks the package.
    m_process.start("/usr/bin/python3", {ORVANE_MAIL_SERVER, m_folder.path(), modes[int(encryption)]});
    // The wait also fails when the script ends early, so a broken start is reported with its error
    // output.
    while (!m_process.canReadLine())
        if (!m_process.waitForReadyRead(60'000))
            throw std::runtime_error("no mail server: " + m_process.readAllStandardError().toStdString());
    settings = {"127.0.0.1", m_process.readLine().trimmed().toInt(), encryption, "anna", "geheim ä€"};
    if (encryption != TMailEncryption::None)
        settings.trustedCertificates = m_folder.filePath("certificate.pem");
}

TTestMailServer::~TTestMailServer()
{
    m_process.closeWriteChannel();
    m_process.waitForFinished();
}

QList<QJsonObject> TTestMailServer::Mails() const
{
    QList<QJsonObject> mails;
    for (;;) {
        // Numbers start at 1 without gaps: after 1.json and 2.json, the missing 3.json ends the
        // list.
        QFile file(m_folder.filePath(QString("%1.json").arg(mails.size() + 1)));
        if (!file.open(QIODevice::ReadOnly))
            return mails;
        mails += QJsonDocument::fromJson(file.readAll()).object();
    }
}
