/*
 * Turns marked texts into the words of a language by way of one source and one language code,
 * which the whole program shares. A text that begins with "!!" loses the mark, its key gives an
 * id, and the id with a language code gives the translation. An unknown key or a missing
 * translation ends in the key text itself. The source has to be set first, since a text keeps even
 * its mark without one.
 */
#include "foundation/text/translation.h"

#include "foundation/text/encodings.h"

namespace {

const TTextSource* textSource = nullptr;

QString& Language()
{
    static QString code = "DE";
    return code;
}

}  // namespace

TTextSource::~TTextSource()
{
    // A source that another has replaced meanwhile must not take the new one away.
    if (textSource == this)
        textSource = nullptr;
}

void SetTextSource(const TTextSource* source) { textSource = source; }

QString CurrentLanguage() { return Language(); }

void SetCurrentLanguage(const QString& code) { Language() = code; }

QLocale LocaleOfCurrentLanguage()
{
    const QString code = CurrentLanguage();
    // "DE" becomes "de", for instance.
    return QLocale(code == "US" ? QString("en_US") : code == "EN" ? "en_GB" : code.toLower());
}

QString TranslateText(const QString& text, const QString& languageCode)
{
    if (!textSource || !text.startsWith("!!"))
        return text;
    const QString keyText = text.mid(2);
    const int id = textSource->FindTextId(keyText);
    // An id of 0 counts as absent too.
    if (id <= 0)
        return keyText;
    const QString code = languageCode.isEmpty() ? CurrentLanguage() : languageCode;
    const QString translation = textSource->GetText(code, id);
    return translation == code + '?' || translation == code + "??" ? keyText : translation;
}

QString TranslateToAnsi(const QString& text)
{
    const QString translation = TranslateText(text);
    // The English text is not tested again.
    return IsCp1252Text(translation) ? translation : TranslateText(text, "EN");
}

QString JoinWideStringsAnsi(const QStringList& texts)
{
    QStringList translated;
    for (const QString& text : texts)
        translated += TranslateToAnsi(text);
    return translated.join(u'|');
}

QString StripTranslationMarker(const QString& text) { return text.startsWith("!!") ? text.mid(2) : text; }

int FindTextIdOfKey(const QString& keyText) { return textSource ? textSource->FindTextId(keyText) : -1; }

QString GetTextOfId(const QString& languageCode, int id)
{
    return textSource ? textSource->GetText(languageCode, id) : QString();
}
