// Hexadecimal texts: bytes as pairs of upper-case digits.
#pragma once

#include <QByteArray>
#include <QIODevice>
#include <QString>
#include <optional>

std::optional<char> HexPairToByte(QChar high, QChar low);
int HexTextToInt(const QString& text);  // a "$" may stand in front; 0 when it is no hexadecimal number

QString StrToHex(QByteArrayView bytes);
// A wrong pair gives a zero byte, a text of odd length nothing at all.
QByteArray HexToStr(const QString& text);

// Streams are read and written from their beginning. Writing ignores a single last digit and keeps the bytes
// behind; false, and nothing written, when a pair is not hexadecimal.
bool HexTextToStream(const QString& text, QIODevice& stream);
QString StreamToHexText(QIODevice& stream);

QString NewGuidHex();  // 32 digits
