/*
 * Checks mail addresses and turns a TMail into the bytes of a MIME message. ComposeMail writes the
 * headers first, then either a text part alone or a multipart body in which the text comes before
 * the attachments. Header addresses go through Checked, which throws for a wrong one and hands
 * back an ASCII domain. Contents go through Part, which writes them as base64.
 */
#include "exchange/mail.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QFileInfo>
#include <QMimeDatabase>
#include <QRegularExpression>
#include <QUrl>
#include <algorithm>

namespace {

// 76 characters of base64 hold 57 bytes, and are the most that MIME allows in a line.
constexpr int lineLength = 76;

QString Checked(const QString& address)
{
    if (!IsMailAddress(address))
        throw NqException(WideFormat(TranslateText("!!„%s“ ist keine E-Mail-Adresse."), {address}));
    return WithAsciiDomain(address);
}

// Encodes the text as words of whole characters, each short enough for a header line.
QByteArray EncodeHeaderText(const QString& text)
{
    // "=" is left out because a reader could take "=?...?=" in the text for an encoded word.
    static const QRegularExpression plain("^[ -<>-~]{0,68}$");
    if (text.contains(plain))
        return text.toLatin1();
    QByteArrayList words = {{}};
    for (const char32_t character : text.toUcs4()) {
        // A character has at most 4 bytes in UTF-8, so a word ends at 39 bytes at the latest: 52
        // in base64, 64 with its frame, 73 behind "Subject: ".
        if (words.last().size() > 35)
            words.emplace_back();
        words.last() += QString::fromUcs4(&character, 1).toUtf8();
    }
    for (QByteArray& word : words)
        word = "=?UTF-8?B?" + word.toBase64() + "?=";
    // Readers drop the break and the blank between two encoded words, so the text comes back
    // without gaps.
    return words.join("\r\n ");
}

// A part of a mail, or a whole mail that has no other parts.
QByteArray Part(const QByteArray& headers, const QByteArray& content)
{
    // The headers come without a final line break. The lines of the content end with one, so a
    // boundary can follow directly.
    QByteArray part = headers + "\r\nContent-Transfer-Encoding: base64\r\n\r\n";
    const QByteArray encoded = content.toBase64();
    for (qsizetype first = 0; first < encoded.size(); first += lineLength)
        part += encoded.mid(first, lineLength) + "\r\n";
    return part;
}

QByteArray TextPart(QString text)
{
    // Removing "\r" first keeps "\r\n" from becoming "\r\r\n".
    return Part("Content-Type: text/plain; charset=UTF-8",
                text.remove(u'\r').replace(u'\n', "\r\n").toUtf8());
}

QByteArray ReadAttachment(const QString& fileName)
{
    try {
        return TSourceFile(fileName).readAll();
    } catch (const NqException& error) {
        const QString text = TranslateText("!!Der Anhang %s kann nicht gelesen werden.");
        throw NqException(WideFormat(text, {fileName}) + "\n\n" + error.Text());
    }
}

QByteArray FilePart(const QString& fileName)
{
    const QByteArray content = ReadAttachment(fileName);
    const QString name = QFileInfo(ToDiskPath(fileName)).fileName();
    const QByteArray encoded = QUrl::toPercentEncoding(name);
    QByteArray type = QMimeDatabase().mimeTypeForFile(name, QMimeDatabase::MatchExtension).name().toLatin1();
    if (type.startsWith("text/") && content.startsWith("\xEF\xBB\xBF"))
        type += "; charset=UTF-8";
    // Percent-encoding leaves a simple name as it is: filename=plan.pdf. "Plan 2.pdf" needs the
    // extended form: filename*=UTF-8''Plan%202.pdf.
    return Part("Content-Type: " + type + "\r\nContent-Disposition: attachment;\r\n filename" +
                    (encoded.contains('%') ? "*=UTF-8''" : "=") + encoded,
                content);
}

}  // namespace

bool IsMailAddress(const QString& text)
{
    // "\z", unlike "$", refuses a line break at the end. A domain that toAce can't convert comes
    // back empty, and fails here too.
    static const QRegularExpression address(R"(\A\w[\w.+'=-]*@[A-Za-z\d][A-Za-z\d.-]*\z)");
    return WithAsciiDomain(text).contains(address);
}

// A name may have a comma, too: "Meier, Anna".
QString WithoutNames(const QString& addresses)
{
    // The name can't hold "@" or ";", so a match doesn't swallow a bare address in front of it.
    // The first group puts the separator back.
    static const QRegularExpression named("(^|[,;])[^<>;@]*<([^<>]*)>");
    return QString(addresses).replace(named, "\\1\\2").trimmed();
}

QString WithAsciiDomain(const QString& address)
{
    const qsizetype domain = address.lastIndexOf(u'@') + 1;
    const auto isAscii = [](QChar c) { return c.unicode() < 0x80; };
    if (std::all_of(address.begin() + domain, address.end(), isAscii))
        return address;
    return address.left(domain) + QString::fromLatin1(QUrl::toAce(address.mid(domain)));
}

QStringList GetRecipients(const TMail& mail)
{
    QStringList recipients;
    for (const QString& address : QString(mail.to).replace(u';', u',').split(u','))
        if (!address.trimmed().isEmpty())
            recipients += Checked(address.trimmed());
    if (recipients.isEmpty())
        throw NqException("!!Die E-Mail-Adresse des Empfängers fehlt.");
    return recipients;
}

QByteArray ComposeMail(const TMail& mail, const QDateTime& time)
{
    if (mail.from.isEmpty())
        throw NqException("!!Die E-Mail-Adresse des Absenders fehlt.");
    QStringList headers = {
        "From: " + Checked(mail.from),
        "To: " + GetRecipients(mail).join(",\r\n "),
        "Date: " + time.toString(Qt::RFC2822Date),
        "Message-ID: <" + NewGuidHex() + mail.from.mid(mail.from.indexOf(u'@')) + u'>',
        "MIME-Version: 1.0",
    };
    if (!mail.replyTo.isEmpty())
        headers += "Reply-To: " + Checked(mail.replyTo);
    // simplified() turns line breaks into blanks, so a subject can't begin a header of its own.
    QByteArray message = headers.join("\r\n").toLatin1() +
                         "\r\nSubject: " + EncodeHeaderText(mail.subject.simplified()) + "\r\n";
    if (mail.files.isEmpty())
        return message + TextPart(mail.text);

    // Base64 has no "-", so the boundary can't turn up inside the content of a part.
    const QByteArray boundary = "orvane-" + NewGuidHex().toLatin1();
    message += "Content-Type: multipart/mixed; boundary=" + boundary + "\r\n\r\n";
    message += "--" + boundary + "\r\n" + TextPart(mail.text);
    for (const QString& file : mail.files)
        message += "--" + boundary + "\r\n" + FilePart(file);
    return message + "--" + boundary + "--\r\n";
}
