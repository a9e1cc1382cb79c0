// TStyleSelector: tells whether a rule of a style sheet is about an element: "table.spare > tr + tr td".
#pragma once

#include "documents/html/page_elements.h"

#include <optional>

class TStyleSelector
{
public:
    static std::optional<TStyleSelector> Read(const QString& text);

    bool Fits(const TPageElement& element) const;
    int Rank() const { return m_rank; }
    // False where a part was left out that only the user or a newer browser could answer, such as ":hover".
    // The selector then fits more elements than it should.
    bool IsWhole() const { return m_isWhole; }
    // The id (with "#"), class (with ".") or name that an element must have; "*" for any. Behind it stands
    // the name of a generated element, which has none of these itself.
    QString Key() const;

private:
    struct TAttribute
    {
        QString name;
        QString relation;  // "=", "~=", "|=", "^=", "$=", "*="; empty when the attribute must only be there
        QString value;
        bool isAnyCase = false;
    };
    // ":nth-last-child(2n + 1)" and its like
    struct TOrder
    {
        int step = 0;
        int start = 1;
        bool isFromEnd = false;
        bool isOfName = false;  // counts only elements of the same name
    };
    // ":is(a, b)" and its like
    struct TChoice
    {
        enum TKind
        {
            Is,
            Not,
            Has,
            HasChild
        };
        TKind kind;
        QList<TStyleSelector> selectors;
    };
    struct TPart
    {
        QChar relation = u' ';  // to the part before; also '>' or '+'
        QString name = {};
        QStringList ids = {};
        QStringList classes = {};
        QList<TAttribute> attributes = {};
        QList<TOrder> orders = {};
        QList<TChoice> choices = {};
    };

    // False when it isn't known, or asks for something that only the user decides
    bool ReadPseudoClass(const QString& name, const QString& arguments);
    static std::optional<TOrder> ReadOrder(const QString& name, const QString& arguments);
    bool ReadChoice(const QString& name, QString arguments);

    static bool FitsOrder(const TOrder& order, const TPageElement& element);
    static bool FitsChoice(const TChoice& choice, const TPageElement& element);
    bool IsForGenerated() const;
    bool FitsWithin(const TPageElement& element, bool isDeep) const;
    static bool FitsPart(const TPart& part, const TPageElement& element);
    static bool FitsAttribute(const TAttribute& attribute, const QString& tag);

    QList<TPart> m_parts;
    int m_rank = 0;
    bool m_isWhole = true;
};
