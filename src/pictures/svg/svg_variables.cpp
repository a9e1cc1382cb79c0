/*
 * Replaces "var()" by its value in the attributes and style sheets of a drawing. DeclareVariables
 * builds the table of one element on top of what it inherits; WriteVariables takes such tables
 * from the tree's styles and writes their values. Both rely on WithValues, for which an empty
 * value is a missing one.
 */
#include "pictures/svg/svg_variables.h"

#include "pictures/svg/svg_tree.h"

namespace {

const QString mark = "var(";

// What has neither a value nor a fallback becomes empty.
QString WithValues(QString text, const TSvgVariables& variables)
{
    static const QRegularExpression use(R"(\bvar(?=\(\s*--)(\((?:[^()]++|(?1))*+\)))");
    // Values and fallbacks name others, maybe in a circle or ever more of them.
    constexpr int deepest = 20;
    const qsizetype longest = 10 * text.size() + 1000;
    for (int depth = 0; depth < deepest && text.size() < longest && text.contains(mark); ++depth) {
        text = ReplaceMatches(text, use, [&](const QRegularExpressionMatch& match) {
            // In "(--face, rgb(1, 2, 3))", the name ends at the first comma, and the fallback is
            // the rest with its own commas.
            const QString inner = match.captured(1).sliced(1).chopped(1);
            const QString value = variables.value(inner.section(u',', 0, 0).trimmed());
            return value.isEmpty() ? inner.section(u',', 1).trimmed() : value;
        });
    }
    return text;
}

}  // namespace

void DeclareVariables(TSvgVariables& variables, const QHash<QString, QString>& properties)
{
    constexpr qsizetype mostLetters = 500;  // of a value that may be used thousands of times
    TSvgVariables declared;
    for (const auto& [name, value] : properties.asKeyValueRange())
        if (name.startsWith("--") && value != "inherit" && value != variables.value(name))
            declared[name] = value.size() > mostLetters ? QString() : value;
    if (declared.isEmpty())
        return;
    // The new values have to be in the table before one is filled in, since they may name each
    // other. Reading from a copy makes the order of the loop irrelevant. Values in a circle still
    // contain "var(" after the last round and become empty.
    variables.insert(declared);
    const TSvgVariables all = variables;
    for (const auto& [name, value] : declared.asKeyValueRange()) {
        const QString plain = WithValues(value, all);
        variables[name] = plain.contains(mark) || plain.size() > mostLetters ? QString() : plain;
    }
}

bool MayUseVariables(const QByteArray& xml)
{
    // It finds short texts much faster than QByteArray does.
    return std::string_view(xml.data(), size_t(xml.size())).find("var(") != std::string_view::npos;
}

void WriteVariables(TSvgTree& tree)
{
    const TSvgVariables usual = tree.StyleOf(tree.Top().children.front()).variables;
    for (TXmlNode* element : tree.Top().Descendants()) {
        const TSvgTextStyle& style = tree.StyleOf(*element);
        const QString rules = style.rules.join(u';');
        // Style sheets get the root's values, so an element with others needs its rules in its own
        // attribute, where the loop below fills them in. They come first, so that what the
        // attribute said before still wins.
        if (style.variables != usual && rules.contains(mark))
            element->SetAttribute("style", rules + u';' + element->GetAttribute("style"));
        for (TAttribute& attribute : element->attributes)
            attribute.value = WithValues(attribute.value, style.variables);
        if (element->name == "style")
            for (TXmlNode& css : element->children)
                css.text = WithValues(css.text, usual);
    }
    tree.ForgetMeasures();
}
