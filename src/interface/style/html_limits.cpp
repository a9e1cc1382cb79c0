#include "interface/style/html_limits.h"

#include <QRegularExpression>
#include <QStringList>
#include <cmath>

// Qt looks through all open elements at each tag, and through all items of a list at each of them. What
// stands in a table is laid out anew for every table around it, twice as often with each.
bool CanLayOutHtml(const QString& html)
{
    constexpr double mostSteps = 1e8;  // two or three seconds
    constexpr double stepsOfParagraph = 300, stepsOfCharacter = 10;
    static const QRegularExpression tagName(R"(<!--.*?(?:-->|\z)|<(/?)([a-z][a-z0-9]*)|\z)",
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
        const double repetitions = std::exp2(double(tables)) - 1;
        steps += 2 * double(open.size()) + repetitions * repetitions +
                 repetitions * (stepsOfParagraph + stepsOfCharacter * double(tag.capturedStart() - end));
        if (steps > mostSteps)
            return false;
        end = tag.capturedEnd();
        const QString name = tag.captured(2).toLower();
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
