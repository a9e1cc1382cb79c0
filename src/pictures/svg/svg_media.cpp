#include "pictures/svg/svg_media.h"

#include "pictures/svg/svg_tree.h"

#include <QRegularExpression>

namespace {

bool IsForScreens(const QString& media)
{
    static const QRegularExpression screen(
        R"(^(?:(?:only )?(?:screen|all)|not print|(?:screen and )?\(prefers-color-scheme: ?light\))$)");
    return std::ranges::any_of(media.split(u','),
                               [](const QString& one) { return one.simplified().contains(screen); });
}

QString WithRulesForScreens(const QString& css)
{
    static const QRegularExpression block(R"(@media([^{};]*+)(\{(?:[^{}]++|(?2))*+\}))");
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch& match : block.globalMatch(css)) {
        result += QStringView(css).sliced(end, match.capturedStart() - end);
        if (IsForScreens(match.captured(1)))
            result += match.capturedView(2).sliced(1).chopped(1);
        end = match.capturedEnd();
    }
    return result.append(QStringView(css).sliced(end));
}

}  // namespace

bool MayHaveMediaRules(const QByteArray& xml) { return xml.contains("@media"); }

void WriteMediaRules(TSvgTree& tree)
{
    for (TXmlNode* element : tree.Top().Descendants())
        if (element->name == "style")
            for (TXmlNode& css : element->children)
                css.text = WithRulesForScreens(css.text);
    tree.ForgetMeasures();
}
