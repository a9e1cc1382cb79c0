// The files of documents. In a catalogue with a password they are enciphered, and deciphered in memory only.
#pragma once

#include <QString>

class TArvConfig;

QString GetDocumentPassword(const TArvConfig& config);  // empty: the documents are plain

// The path is that of TArvDbs::GetDocumentFilePath. A missing or damaged file is an NqException.
QByteArray ReadDocumentBytes(const QString& fileName, const QString& password);

enum class TDocumentKind : quint8
{
    Pdf,
    Html,
    Text,
    Picture,
    Other  // for another program, as every web address is
};

TDocumentKind GetDocumentKind(const QString& fileName);  // by its name
bool DocumentFileExists(const QString& fileName);        // a web address always does
// Old pages escape the letters of Windows-1252 ("%F6" is "ö"), newer ones those of UTF-8, as it is needed.
QString WithUtf8Escapes(const QString& address);
QString DocumentNotFoundText(const QString& fileName);
QString DocumentDamagedText(const QString& fileName);
QString DocumentProtectedText(const QString& fileName);
QString DocumentForBrowserText(const QString& fileName);
QString DocumentTooLargeText(const QString& fileName);
