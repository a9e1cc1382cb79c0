#include "interface/style/html_limits.h"

#include <QRegularExpression>
#include <QStringList>
#include <cmath>

namespace {

constexpr double mostSteps = 1e8;  // two or three seconds
constexpr double stepsOfParagraph = 300, stepsOfCharacter = 10, stepsOfCell = 1000;

}  // namespace

// Qt looks through all open elements at each tag, and through all items of a list at each of them. What
// stands in a table is laid out anew for every table around it, twice as often with each.
bool CanLayOutHtml(const QString& html)
{
    static const QRegularExpression tagName(R"(<!--.*?(?:-->|\z)|<(/?)([a-z][a-z0-9]*)[^<>]*+|\z)",
                                            QRegularExpression::CaseInsensitiveOption |
                                                QRegularExpression::DotMatchesEverythingOption);
    // The first have no end tag; the others may go without, and Qt then ends them in time.
    static const QStringList uncounted = {"br", "hr", "img", "input", "link", "meta", "col",   "area",
                                          "p",  "tr", "td",  "th",    "dt",   "dd",   "option"};
    QStringList open;
    qsizetype tables = 0;
    qsizetype end = 0;
    double steps = 0;
    for (const QRegularExpressionMatch& tag : tagName.globalMatch(html)) {
        const QString name = tag.captured(2).toLower();
        const double layouts = std::exp2(double(tables));
        const bool isCell = tag.capturedLength(1) == 0 && (name == "td" || name == "th");
        steps += 2 * double(open.size()) + layouts * layouts +
                 layouts * (stepsOfParagraph + stepsOfCharacter * double(tag.capturedStart() - end) +
                            (isCell ? stepsOfCell : 0));
        if (steps > mostSteps)
            return false;
        end = tag.capturedEnd();
        if (name.isEmpty() || uncounted.contains(name))
            continue;
        if (tag.capturedLength(1) == 0) {
            open += name;
            tables += name == "table";
        } else if (const qsizetype start = open.lastIndexOf(name); start >= 0 && name != "li") {
            tables -= open.sliced(start).count("table");
            open.resize(start);
        }
    }
    return true;
}

bool CanLayOutText(const QString& text)
{
    return stepsOfParagraph * double(text.count(u'\n')) + stepsOfCharacter * double(text.size()) <= mostSteps;
}
