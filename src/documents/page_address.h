// The files of HTML pages, as a browser gets them. They have addresses of their own kind, so that it looks
// for none by itself.
#pragma once

#include <QMimeDatabase>
#include <QStringConverter>
#include <QUrl>

inline constexpr char pageScheme[] = "manual";
inline constexpr char wayBackAddress[] = "viewer:back";  // where a page's own "Back" button leads

// For a page that is opened now. A browser keeps the style sheets, scripts and pictures of earlier pages, and
// takes them for what has the same address: so each page has its files below a number of its own.
inline QUrl MakePageAddress(const QString& fileName, const QString& query = {})
{
    static int number = 0;
    QUrl address = QUrl::fromLocalFile(fileName);
    address.setScheme(pageScheme);
    address.setHost("files");
    address.setPath(u'/' + QString::number(++number) + address.path());
    address.setQuery(query);
    return address;
}

// Other addresses stay as they are.
inline QUrl FromPageAddress(QUrl address)
{
    if (address.scheme() == QLatin1String(pageScheme)) {
        address.setHost({});
        address.setScheme("file");
        address.setPath(u'/' + address.path(QUrl::FullyEncoded).section(u'/', 2), QUrl::StrictMode);
    }
    return address;
}

inline bool IsStyleSheet(const QString& fileName) { return fileName.endsWith(".css", Qt::CaseInsensitive); }

inline bool IsPageFile(const QString& fileName)
{
    return IsStyleSheet(fileName) || fileName.section(u'.', -1).startsWith("htm", Qt::CaseInsensitive);
}

// By the page or the style sheet itself
inline bool IsEncodingNamed(const QByteArray& bytes)
{
    return QStringConverter::encodingForData(bytes) ||
           bytes.first(std::min<qsizetype>(bytes.size(), 1024)).toLower().contains("charset");
}

// All files that name no encoding come in UTF-8. A page in a frame would else be read as the page around it.
inline QByteArray PageFileType(const QUrl& address, const QByteArray& bytes)
{
    const QString name = address.fileName();
    if (!IsPageFile(name))
        return QMimeDatabase().mimeTypeForFileNameAndData(name, bytes).name().toLatin1();
    const QByteArray type = IsStyleSheet(name) ? "text/css" : "text/html";
    return QByteArrayView(bytes).isValidUtf8() ? type + "; charset=utf-8" : type;
}
