/*
 * Looks up languages in one fixed table, by their code or by a Windows language identifier, and
 * makes display names from its rows. The searches run from the top, so the order of the rows
 * decides where several would fit. A search without a result ends in -1, the caller's default or
 * an empty text, not in an exception.
 */
#include "configuration/languages.h"

#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <algorithm>

const QList<TLanguage>& LanguageTable()
{
    // Built on the first call and kept from then on, so references into it stay valid. The codes
    // must be in capitals, because IndexOfLanguage converts only the code it is asked for.
    static const QList<TLanguage> table = {
        {"DE", "!!Deutsch", 0x07, 0, "Deutsch"},
        {"EN", "!!Englisch", 0x09, 0x08, "English"},
        {"FR", "!!Französisch", 0x0C, 0, "Français"},
        {"ES", "!!Spanisch", 0x0A, 0, "Español"},
        {"IT", "!!Italienisch", 0x10, 0, "Italiano"},
        {"PT", "!!Portugiesisch", 0x16, 0, "Português"},
        {"US", "!!Englisch (USA)", 0x09, 0, "English (USA)"},
        {"EL", "!!Griechisch", 0x08, 0, "Ellinika"},
        {"BG", "!!Bulgarisch", 0x02, 0, "Balgarski"},
        {"ZH", "!!Chinesisch", 0x04, 0, "Zhongwen"},
        {"DA", "!!Dänisch", 0x06, 0, "Dansk"},
        {"ET", "!!Estnisch", 0x25, 0, "Eesti"},
        {"FI", "!!Finnisch", 0x0B, 0, "Suomi"},
        {"IW", "!!Hebräisch", 0x0D, 0, "Iwrith"},
        {"JA", "!!Japanisch", 0x11, 0, "Nihongo"},
        {"KO", "!!Koreanisch", 0x12, 0, "Choson-o"},
        {"HR", "!!Kroatisch", 0x1A, 0, "Hrvatski"},
        {"LV", "!!Lettisch", 0x26, 0, "Latviešu"},
        {"LT", "!!Litauisch", 0x27, 0, "Lietuviu"},
        {"AR", "!!Arabisch", 0x01, 0, "Άrabĩ"},
        {"NL", "!!Niederländisch", 0x13, 0, "Nederlands"},
        {"NO", "!!Norwegisch", 0x14, 0, "Norsk"},
        {"PL", "!!Polnisch", 0x15, 0, "Polski"},
        {"RO", "!!Rumänisch", 0x18, 0, "Româna"},
        {"RU", "!!Russisch", 0x19, 0, "Russkij"},
        {"SV", "!!Schwedisch", 0x1D, 0, "Svenska"},
        {"SK", "!!Slowakisch", 0x1B, 0, "Slovenský"},
        {"SL", "!!Slowenisch", 0x24, 0, "Slovenščina"},
        {"CS", "!!Tschechisch", 0x05, 0, "Český"},
        {"TR", "!!Türkisch", 0x1F, 0, "Türkçe"},
        {"HU", "!!Ungarisch", 0x0E, 0, "Magyar"},
        {"SR", "!!Serbisch", 0x1A, 0, "Srpski"},
        {"PB", "!!Portugiesisch(BRA)", 0x16, 0, "Português(BRA)"},
    };
    return table;
}

int IndexOfLanguage(const QString& code)
{
    const QList<TLanguage>& table = LanguageTable();
    const auto found = std::find_if(table.begin(), table.end(), [&](const TLanguage& language) {
        return language.code == WideUpperCase(code);
    });
    return found == table.end() ? -1 : int(found - table.begin());
}

// An exact match of both bytes wins at once; a row with sub 0 is only remembered, as a better one
// may follow. 0x0809 gives "EN" through its sub 0x08, while 0x0409 passes that row and ends with
// "US".
QString LanguageCodeForLangId(quint16 langId, const QString& defaultCode)
{
    QString general;
    for (const TLanguage& language : LanguageTable()) {
        if (language.primary != (langId & 0xFF))
            continue;
        if (language.sub == langId >> 8)
            return language.code;
        // Only the first general row counts: for primary 0x16 that is "PT", although "PB" has the
        // same numbers.
        if (language.sub == 0 && general.isEmpty())
            general = language.code;
    }
    return general.isEmpty() ? defaultCode : general;
}

QString GetLanguageCaption(const QString& code, bool withCaption)
{
    const int index = IndexOfLanguage(code);
    if (index < 0)
        return {};
    const TLanguage& language = LanguageTable()[index];
    return withCaption ? TranslateText(language.caption) + " (" + language.nativeName + ')'
                       : language.nativeName;
}
