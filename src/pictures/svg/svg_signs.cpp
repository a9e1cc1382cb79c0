#include "pictures/svg/svg_signs.h"

#include "pictures/sign_fonts.h"
#include "pictures/svg/svg_tree.h"

bool MayHaveSignFonts(const QByteArray& xml) { return xml.contains("Symbol") || xml.contains("Wingdings"); }

void WriteSigns(TSvgTree& tree)
{
    QList<TXmlNode*> elements = {};
    for (TXmlNode* element : tree.Top().Descendants())
        if (IsSignFont(tree.StyleOf(*element).families))
            elements += element;
    for (TXmlNode* element : std::as_const(elements))
        for (TXmlNode& child : element->children)
            if (child.kind == TXmlNode::Text)
                child.text = WithSignsOfFont(child.text, tree.StyleOf(*element).families);
    for (TXmlNode* element : std::as_const(elements))
        element->SetAttribute(
            "style", WriteStyleProperty(element->GetAttribute("style"), "font-family", "sans-serif"));
    tree.ForgetMeasures();
}
