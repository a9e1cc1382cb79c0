// TTestWebServer: a real web or FTP server on this machine, for as long as the object lives. web_server.py
// tells what it has beside the files of its folder.
#pragma once

#include <QProcess>
#include <QTemporaryDir>

class TTestWebServer
{
public:
    explicit TTestWebServer(const QString& mode = "http");  // the last argument of web_server.py
    ~TTestWebServer();

    QTemporaryDir folder;
    int port = 0;
    const QString user = "anna";
    const QString password = "geheim ä€";

private:
    QProcess m_process;
};
