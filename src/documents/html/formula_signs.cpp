/*
 * Chooses the text to put before and behind one element of a formula from its name, its parent and
 * the sibling before it. One chain picks a root sign or brackets, a second one then adds what
 * separates the element from that sibling.
 */
#include "documents/html/formula_signs.h"

#include <QSet>

// "a+b", which belongs together in "(a+b)/4" only by its brackets
static bool IsCompound(const TPageElement& element)
{
    // An element with one child is as compound as that child; with more, only an mrow counts.
    const TPageElement* last = element.lastChild;
    return element.name == "mfrac" || (last && (last->previous ? element.name == "mrow" : IsCompound(*last)));
}

TFormulaSigns FormulaSignsOf(const TPageElement& element)
{
    static const QSet<QString> bases = {"msup", "msub", "msubsup", "mroot"};
    const QString& name = element.name;
    // Read without a test, so the root of a tree must not be given.
    const QString& around = element.parent->name;
    const bool isFirst = !element.previous;
    TFormulaSigns signs;
    if (name == "msqrt")
        signs = element.lastChild && (element.lastChild->previous || IsCompound(*element.lastChild))
                    ? TFormulaSigns{"√(", ")"}
                    : TFormulaSigns{"√", {}};
    else if (name == "mtable")
        signs = {"(", ")"};
    else if (around == "mroot" && !isFirst)
        signs = {"^(1/", ")"};
    else if (IsCompound(element) && (around == "mfrac" || (bases.contains(around) && isFirst)))
        signs = {"(", ")"};
    // Prepended, so that the slash stays outside the brackets: "/(" and ")" for a denominator a+b.
    if (around == "mfrac" && !isFirst)
        signs.before.prepend(u'/');
    else if (name == "mfrac" && !isFirst && element.previous->name == "mn")  // "2 3/4"
        signs.before.prepend(u' ');
    else if (name == "mtr" && !isFirst)
        signs.before = "; ";
    else if (name == "mtd" && !isFirst)
        signs.before = " ";
    return signs;
}
