// TFormArvDokuHttpServer: hands deciphered documents and drawings to viewers that load them by an address.
#pragma once

#include <QHash>
#include <QMutex>
#include <QThread>

// The server listens on this machine only, in a thread of its own, on the first free port from 3000 on. It
// knows the files for which Serve was called, and a random word in their addresses keeps other programs out.
class TFormArvDokuHttpServer : public QObject
{
    Q_OBJECT

public:
    TFormArvDokuHttpServer();
    ~TFormArvDokuHttpServer() override;

    QString GetPort() const { return QString::number(m_port); }  // "0" when none was free
    QString BaseUrl() const;
    QString Serve(const QString& fileName, const QString& password);  // its address
    void FlushServedDocuments();                                      // their addresses lead nowhere then

private:
    struct TServedFile
    {
        QString fileName;
        QString password;
    };

    void Listen();
    QByteArray AnswerTo(const QByteArray& request) const;

    const QString m_secretWord;
    QThread m_thread;
    int m_port = 0;
    mutable QMutex m_lock;                // of the files
    QHash<QString, TServedFile> m_files;  // by the path in their address, which is not escaped here
};

TFormArvDokuHttpServer& GetDocumentServer();  // started on first use; it ends with the program
QString LocalDocumentServerUrl();             // with which all its addresses begin
// Without a password, the file is served as it is.
QString MakeDocumentUrl(const QString& fileName, const QString& password);
