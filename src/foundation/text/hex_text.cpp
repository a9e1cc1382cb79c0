/*
 * Translates between bytes or numbers and hexadecimal text. Reading goes digit by digit through
 * HexDigit, and the callers differ in how they treat a wrong digit: zero, a zero byte or failure.
 */
#include "foundation/text/hex_text.h"

#include <QUuid>

namespace {

int HexDigit(QChar character)  // -1 for any other character
{
    // The position in the list is the digit's value; lower-case letters count as well.
    return int(QStringView(u"0123456789ABCDEF").indexOf(character.toUpper()));
}

}  // namespace

std::optional<char> HexPairToByte(QChar high, QChar low)
{
    const int highDigit = HexDigit(high);
    const int lowDigit = HexDigit(low);
    if (highDigit < 0 || lowDigit < 0)
        return std::nullopt;
    return char(highDigit * 16 + lowDigit);
}

int HexTextToInt(const QString& text)
{
    quint32 value = 0;
    for (const QChar character : QStringView(text).mid(text.startsWith(u'$') ? 1 : 0)) {
        const int digit = HexDigit(character);
        // Above 0x0FFFFFFF another digit would push the top one out of 32 bits. Eight digits still
        // fit, and "FFFFFFFF" comes back as -1.
        if (digit < 0 || value > 0x0FFFFFFF)
            return 0;
        value = value * 16 + quint32(digit);
    }
    return int(value);
}

QString StrToHex(QByteArrayView bytes) { return QString::fromLatin1(bytes.toByteArray().toHex().toUpper()); }

QByteArray HexToStr(const QString& text)
{
    QByteArray bytes;
    if (text.size() % 2 == 0)
        for (qsizetype i = 0; i < text.size(); i += 2)
            bytes += HexPairToByte(text[i], text[i + 1]).value_or(0);
    return bytes;
}

bool HexTextToStream(const QString& text, QIODevice& stream)
{
    // All pairs are collected before the stream is touched, so a wrong one leaves it unchanged.
    QByteArray bytes;
    for (qsizetype i = 0; i + 1 < text.size(); i += 2) {
        const std::optional<char> byte = HexPairToByte(text[i], text[i + 1]);
        if (!byte)
            return false;
        bytes += *byte;
    }
    return stream.seek(0) && stream.write(bytes) == bytes.size();
}

QString StreamToHexText(QIODevice& stream)
{
    stream.seek(0);
    return StrToHex(stream.readAll());
}

QString NewGuidHex() { return QUuid::createUuid().toString(QUuid::Id128).toUpper(); }
