// TPageElements: the elements of an HTML page while its tags are read one by one. They are read twice,
// because a style sheet may ask what stands behind or in an element.
#pragma once

#include <QHash>
#include <QStringList>
#include <deque>

// The elements ":before" and ":after" stand first and last in others, and only a style sheet knows them.
constexpr QChar generatedMark = u':';

// TPageElement: what a style sheet may ask of an element.
struct TPageElement
{
    QString name;  // in lower case, like those of the tags below
    QString tag;
    QString id = {};
    QStringList classes = {};
    TPageElement* parent = nullptr;
    const TPageElement* previous = nullptr;  // its sibling
    // What it means for those in it and behind it
    bool isStruckOut = false;
    bool isLine = false;  // it stands by itself, though it is no block
    bool areChildrenApart = false;
    QString ground = {};  // the colour below it; empty for that of the page
    QString textBehind = {};
    QString beginning = {};             // as it is written for Qt; empty for a block
    QString textAbove = {};             // of a table: what stands in it, but in none of its cells
    bool isGone = false;                // it can't be shown again by what is in it
    QHash<QString, int> counters = {};  // that were set in it

    const TPageElement* lastChild = nullptr;
    int place = 1;  // among its siblings
    int depth = 0;
};

class TPageElements
{
public:
    using TEnded = QList<TPageElement*>;  // from the inside out

    void Read(const QString& name, const QString& tag);
    void ReadText(const QString& text);
    void ReadEnd(const QString& name);

    // Ends the element that has no end tag because the next one can't stand in it, and those in it.
    TEnded EndBefore(const QString& next);
    // The next one, for the second time
    TPageElement& BeginAgain() { return Open(m_elements.at(++m_again)); }
    TEnded End(const QString& name);  // the last one of that name, if there is one, and those in it
    TEnded EndAll() { return EndIn(&m_elements.front()); }

    // "<b>" is begun anew behind the end of what was around it, because its own end is yet to come.
    static QList<const TPageElement*> ToRenew(const TEnded& ended);

    const TPageElement& Innermost() const { return *m_open; }
    TPageElement* TableAround() const;  // null in a cell
    QString TextAboveNext() const { return m_elements.at(m_again + 1).textAbove; }

private:
    TPageElement& Open(TPageElement& element);
    TEnded EndIn(TPageElement* outer);

    std::deque<TPageElement> m_elements{TPageElement()};  // the first one holds all others
    TPageElement* m_open = &m_elements.front();
    size_t m_again = 0;  // the last one that was begun again
};

bool IsEmptyElement(const QString& name);  // which has no end tag
bool IsHtmlBlock(const QString& name);     // or a part of a list or table
bool IsPartOfTable(const QString& name);
