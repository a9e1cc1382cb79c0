// TTestMailServer: a real mail server on this machine, for as long as the object lives. mail_server.py tells
// what it takes and what it refuses.
#pragma once

#include "exchange/mail_server.h"

#include <QJsonObject>
#include <QProcess>
#include <QTemporaryDir>

class TTestMailServer
{
public:
    explicit TTestMailServer(TMailEncryption encryption = TMailEncryption::None);
    ~TTestMailServer();

    TMailServer settings;  // with which it takes mail
    // Each with "from", "to", "headers", "text", and "files": their bytes in hexadecimal by their names
    QList<QJsonObject> Mails() const;

private:
    QTemporaryDir m_folder;
    QProcess m_process;
};
