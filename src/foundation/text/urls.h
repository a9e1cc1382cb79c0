// URLs: escaping and comparing.
#pragma once

#include <QByteArray>
#include <QString>
#include <optional>

bool IsHttpUrl(const QString& text);  // "http:" or "https:"

// Escapes all bytes but English letters, digits and ". / : \ _".
QString UrlEncode(QByteArrayView bytes);
QString UrlEncodeChar(char byte);
QString UrlEncodeKeepPercent(QByteArrayView bytes);  // for what may be escaped already
QString UrlEncodeCharKeepPercent(char byte);
// The escaped bytes are Windows-1252 or UTF-8. An escape that the text's end cuts off is dropped; one that is
// not hexadecimal gives nothing.
std::optional<QString> UrlDecode(const QString& text, bool isUtf8);

// The same file, without regard to "file:///", letter case and escaping.
bool SameFileUrl(const QString& first, const QString& second);
// True when one contains the other, without regard to what follows "#" and to the kind of slash. So a
// link to "#chapter" stays in its document.
bool SameDocumentTarget(const QString& first, const QString& second);
