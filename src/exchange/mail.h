// TMail: an e-mail, and its bytes as they travel.
#pragma once

#include <QDateTime>
#include <QStringList>

struct TMail
{
    QString from;
    QString to;  // several with "," or ";" between them
    QString subject;
    QString text;
    QStringList files = {};  // to attach
    QString replyTo = {};
};

// True for a bare address without a name, which has nothing that could end a line or pass for a command-line
// option.
bool IsMailAddress(const QString& text);
// Mail programs copy an address as "Anna Meier <anna@example.com>". Several stay several.
QString WithoutNames(const QString& addresses);
QString WithAsciiDomain(const QString& address);  // "info@müller.example", as servers know it
QStringList GetRecipients(const TMail& mail);     // an NqException when there is none, or one is no address

// An NqException for a wrong address, and for a file that can't be read.
QByteArray ComposeMail(const TMail& mail, const QDateTime& time = QDateTime::currentDateTime());
