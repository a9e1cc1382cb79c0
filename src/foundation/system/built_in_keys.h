// The keys and pass phrases that come with the programs, in the settings file "keys.json" beside them.
#pragma once

#include <QByteArray>
#include <QString>

struct TCipherKey
{
    QByteArray key;     // 16 bytes
    QByteArray vector;  // 8 bytes
};

struct TBuiltInKeys
{
    TCipherKey document;

    // Enciphered settings: the older scheme has salt and pass phrase, the newer one a key.
    QString valueSalt;
    QString valuePassPhrase;
    TCipherKey value;

    // Checksums of configuration sections.
    QString checksumText;
    QString checksumPassPhrase;
    TCipherKey checksum;
};

bool IsKeysFileWhole(const QString& path);
// NqException when the file is missing or damaged.
TBuiltInKeys GetBuiltInKeys();
void SetBuiltInKeysFile(const QString& path);  // another file; empty: the one beside the program again
