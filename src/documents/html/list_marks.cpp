/*
 * Keeps a stack of the open lists and decides for each item whether its mark must be written as
 * text. BeginItem counts in the innermost list, so each BeginList needs its EndList.
 */
#include "documents/html/list_marks.h"

#include "documents/html/generated_text.h"
#include "documents/html/html_tag.h"
#include "documents/html/style_declarations.h"

#include <QHash>

void TListMarks::BeginList(const QString& tag, const QString& name, const QString& style)
{
    static const QHash<QString, QString> types = {
        {"a", "lower-alpha"}, {"A", "upper-alpha"}, {"i", "lower-roman"}, {"I", "upper-roman"}};
    // The attribute counts for "ol" only, and its case matters. A type in the style overrules it.
    const QString usual = name == "ol" ? types.value(AttributeOf(tag, "type"), "decimal") : "disc";
    const QString own = ValueIn(style, "list-style-type");
    bool isNumber = false;
    const int start = AttributeOf(tag, "start").toInt(&isNumber);
    m_lists += {.type = own.isEmpty() ? usual : own,
                .next = isNumber ? start : 1,
                .isWritten = (isNumber && start != 1) || own == "decimal-leading-zero"};
}

void TListMarks::EndList()
{
    if (!m_lists.isEmpty())
        m_lists.removeLast();
}

QString TListMarks::BeginItem(const QString& tag, const QString& style)
{
    if (m_lists.isEmpty())
        return {};
    TList& list = m_lists.last();
    bool isNumber = false;
    // If 4 is next, value="4" changes nothing, but value="7" sets the count to 7, and the marks
    // are written from this item on.
    if (const int number = AttributeOf(tag, "value").toInt(&isNumber); isNumber && number != list.next) {
        list.next = number;
        list.isWritten = true;
    }
    const QString display = ValueIn(style, "display");
    const QString own = ValueIn(style, "list-style-type");
    const bool isMarked = display.isEmpty() || display == "list-item";
    const QString type = !isMarked ? "none" : own.isEmpty() ? list.type : own;
    const QString mark = ItemMark(list.next++, type);
    if (!list.isWritten && type == list.type)
        return {};
    // Empty but not null: the item has no mark, and Qt shall not draw one either.
    return mark.isEmpty() ? "" : mark + "&nbsp;";
}
