// The languages that a catalogue can have.
#pragma once

#include <QList>
#include <QString>

struct TLanguage
{
    QString code;
    QString caption;  // a "!!" text
    int primary;      // the low byte of the Windows language identifiers
    int sub;          // the high byte; 0: any
    QString nativeName;
};

const QList<TLanguage>& LanguageTable();
int IndexOfLanguage(const QString& code);  // in any letter case; -1 when absent

// The language of a Windows language identifier, else the default.
QString LanguageCodeForLangId(quint16 langId, const QString& defaultCode);

// "English", or with the caption "Englisch (English)"; empty for an unknown code.
QString GetLanguageCaption(const QString& code, bool withCaption);
