/*
 * Serves documents over HTTP to programs on the same computer, deciphered in memory on the way.
 * Serve enters a file in m_files and returns its address; a request for that address makes
 * AnswerTo look it up, read it and send it. The sockets live in m_thread while Serve and
 * FlushServedDocuments are called from outside, so m_files is touched only under m_lock.
 * GetDocumentServer creates the one server at its first call.
 */
#include "documents/document_server.h"

#include "documents/document_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/urls.h"

#include <QCoreApplication>
#include <QMimeDatabase>
#include <QRandomGenerator>
#include <QTcpServer>
#include <QTcpSocket>
#include <QUrl>

namespace {

constexpr int firstPort = 3000;
constexpr int lastPort = 4000;
constexpr qsizetype longestRequest = 64 * 1024;

QString MakeSecretWord()
{
    // Four numbers of 32 bits are 16 bytes, hence 32 hex digits. The word is part of each key in
    // m_files, so a request without it finds nothing.
    std::array<quint32, 4> numbers = {};
    QRandomGenerator::system()->fillRange(numbers.data(), qsizetype(numbers.size()));
    return QString::fromLatin1(
        QByteArray(reinterpret_cast<const char*>(numbers.data()), sizeof(numbers)).toHex());
}

QByteArray MakeAnswer(const QByteArray& status, const QByteArray& type, const QByteArray& content)
{
    return "HTTP/1.1 " + status + "\r\nContent-Type: " + type +
           "\r\nContent-Length: " + QByteArray::number(content.size()) +
           "\r\nCache-Control: no-store\r\nConnection: close\r\n\r\n" + content;
}

}  // namespace

TFormArvDokuHttpServer::TFormArvDokuHttpServer() : m_secretWord(MakeSecretWord())
{
    m_thread.start();
    // An object that lives in m_thread makes invokeMethod run Listen there. The call blocks until
    // Listen is done, so m_port is set before anyone can ask for BaseUrl.
    auto* starter = new QObject;
    starter->moveToThread(&m_thread);
    QMetaObject::invokeMethod(
        starter, [this] { Listen(); }, Qt::BlockingQueuedConnection);
    starter->deleteLater();
}

TFormArvDokuHttpServer::~TFormArvDokuHttpServer()
{
    m_thread.quit();
    m_thread.wait();
}

// In the server's thread, as all that its sockets call.
void TFormArvDokuHttpServer::Listen()
{
    auto* server = new QTcpServer;
    connect(&m_thread, &QThread::finished, server, &QObject::deleteLater);
    // Takes the first free port: if 3000 and 3001 are in use, 3002.
    for (int port = firstPort; port <= lastPort && !server->isListening(); ++port)
        if (server->listen(QHostAddress::LocalHost, quint16(port)))
            m_port = port;
    connect(server, &QTcpServer::newConnection, server, [this, server] {
        while (QTcpSocket* socket = server->nextPendingConnection()) {
            connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
            connect(socket, &QTcpSocket::readyRead, socket, [this, socket] {
                // A request may come in pieces. peek() leaves them in the socket, so after 300
                // bytes without the blank line the next call sees these again with the rest. At
                // longestRequest the waiting ends, and what is there gets an answer.
                const QByteArray request = socket->peek(longestRequest);
                if (!request.contains("\r\n\r\n") && request.size() < longestRequest)
                    return;
                socket->readAll();
                socket->write(AnswerTo(request));
                // Closes only after the answer has been written. Each connection thus serves one
                // request, as the header "Connection: close" says.
                socket->disconnectFromHost();
            });
        }
    });
}

QByteArray TFormArvDokuHttpServer::AnswerTo(const QByteArray& request) const
{
    const QList<QByteArray> words = request.left(request.indexOf('\r')).split(' ');
    const bool wantsContent = words[0] == "GET";
    TServedFile file;
    {
        // The entry is copied and the lock released before the file is read, so a slow disk
        // doesn't hold up Serve.
        const QMutexLocker lock(&m_lock);
        file = m_files.value(QUrl::fromPercentEncoding(words.value(1)));
    }
    if ((!wantsContent && words[0] != "HEAD") || file.fileName.isEmpty())
        return MakeAnswer("404 Not Found", "text/plain", {});
    try {
        const QByteArray type =
            QMimeDatabase().mimeTypeForFile(file.fileName, QMimeDatabase::MatchExtension).name().toLatin1();
        const QByteArray answer = MakeAnswer("200 OK", type, ReadDocumentBytes(file.fileName, file.password));
        // HEAD gets the same header, with the length of the real content, and is cut after the
        // blank line; the 4 stands for its "\r\n\r\n".
        return wantsContent ? answer : answer.left(answer.indexOf("\r\n\r\n") + 4);
    } catch (const NqException&) {
        return MakeAnswer("404 Not Found", "text/plain", {});
    }
}

QString TFormArvDokuHttpServer::BaseUrl() const
{
    return "http://localhost:" + GetPort() + u'/' + m_secretWord + u'/';
}

QString TFormArvDokuHttpServer::Serve(const QString& fileName, const QString& password)
{
    const QString path = BackslashesToSlashes(fileName);
    const QMutexLocker lock(&m_lock);
    // The key holds the plain path, as AnswerTo decodes the request before it looks: C:\Doc\a.pdf
    // is kept under the word and C:/Doc/a.pdf. Serving a file again replaces its password.
    m_files.insert(u'/' + m_secretWord + u'/' + path, {fileName, password});
    return BaseUrl() + UrlEncode(path.toUtf8());
}

void TFormArvDokuHttpServer::FlushServedDocuments()
{
    const QMutexLocker lock(&m_lock);
    // Addresses handed out before now get a 404 until Serve enters their files again.
    m_files.clear();
}

TFormArvDokuHttpServer& GetDocumentServer()
{
    static TFormArvDokuHttpServer* server = nullptr;
    if (!server) {
        server = new TFormArvDokuHttpServer;
        qAddPostRoutine([] { delete std::exchange(server, nullptr); });  // its sockets need the application
    }
    return *server;
}

QString LocalDocumentServerUrl() { return GetDocumentServer().BaseUrl(); }

QString MakeDocumentUrl(const QString& fileName, const QString& password)
{
    return GetDocumentServer().Serve(fileName, password);
}
