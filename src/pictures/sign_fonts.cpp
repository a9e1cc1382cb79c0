#include "pictures/sign_fonts.h"

#include <QHash>

namespace {

constexpr int unicodeBase = 0xF000;  // Unicode texts may have the letters from here on

// From the letter that begins a range. HTML documents have the same in signs.js.
using TSigns = QList<std::pair<ushort, QString>>;

const QHash<QString, TSigns> fonts = {
    {"symbol",
     {{0x20,
       " !∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼"},
      {0xA1, "ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑"}}},
    {"wingdings",  // arrows, marks, bullets, and numbers in circles
     {{0x20, " "},
      {0x45, "☜☞☝☟"},
      {0x6C, "●❍■□"},
      {0x71, "❑❒⬧⧫◆❖⬥⌧"},
      {0x80, "⓪①②③④⑤⑥⑦⑧⑨⑩⓿❶❷❸❹❺❻❼❽❾❿"},
      {0x9E, "·•"},
      {0xA7, "▪◻"},
      {0xD8, "➢"},
      {0xDF, "←→↑↓↖↗↙↘"},
      {0xE8, "➔"},
      {0xEF, "⇦⇨⇧⇩⬄⇳"},
      {0xFB, "✗✓☒☑"}}}};

TSigns SignsOf(const QString& families)
{
    return fonts.value(families.section(u',', 0, 0).remove(u'"').remove(u'\'').trimmed().toLower());
}

}  // namespace

bool IsSignFont(const QString& families) { return !SignsOf(families).isEmpty(); }

QString WithSignsOfFont(QString text, const QString& families)
{
    const TSigns signs = SignsOf(families);
    for (QChar& letter : text) {
        const int code = letter.unicode() >= unicodeBase ? letter.unicode() - unicodeBase : letter.unicode();
        for (const auto& [first, range] : signs) {
            if (code >= first && code < first + range.size())
                letter = range[code - first];
        }
    }
    return text;
}
