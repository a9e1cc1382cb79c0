// Translation of the texts that a user sees. They are written in the code as German literals beginning with
// "!!"; the rest is the key of the text in the language libraries.
#pragma once

#include <QLocale>
#include <QStringList>

// TTextSource: where translations come from. The language libraries are the one that programs use.
class TTextSource
{
public:
    virtual ~TTextSource();                                    // the texts then stay as they are
    virtual int FindTextId(const QString& keyText) const = 0;  // -1 when absent
    // The text in the language, else in English, else the code followed by "?" or "??".
    virtual QString GetText(const QString& languageCode, int id) const = 0;
};

void SetTextSource(const TTextSource* source);  // not owned; none leaves all texts as they are

// The code of the interface language, "DE" at first. Only choosing the interface language changes it.
QString CurrentLanguage();
void SetCurrentLanguage(const QString& code);
QLocale LocaleOfCurrentLanguage();  // for names of months and days

// The text in the language (none: the current one), else in English, else the German key text. Without a text
// source, and for a text that does not begin with "!!", the text itself.
QString TranslateText(const QString& text, const QString& languageCode = {});
// The translation when Windows-1252 can hold it, else the English one: for files in that encoding.
QString TranslateToAnsi(const QString& text);
QString JoinWideStringsAnsi(const QStringList& texts);  // each translated so, with "|" between them
QString StripTranslationMarker(const QString& text);

// Plug-ins name texts by numbers instead of keys.
int FindTextIdOfKey(const QString& keyText);
QString GetTextOfId(const QString& languageCode, int id);
