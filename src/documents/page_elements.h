// TPageElements: the elements of an HTML page while its tags are read one by one.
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
    bool isGone = false;                // it can't be shown again by what is in it
    QHash<QString, int> counters = {};  // that were set in it

    const TPageElement* lastChild = nullptr;
    int depth = 0;
};

class TPageElements
{
public:
    using TEnded = QList<TPageElement*>;  // from the inside out

    // Ends the element that has no end tag because the next one can't stand in it, and those in it.
    TEnded EndBefore(const QString& next);
    TPageElement& Begin(const QString& name, const QString& tag);
    TEnded End(const QString& name);  // the last one of that name, if there is one, and those in it
    TEnded EndAll() { return EndIn(&m_elements.front()); }

private:
    TEnded EndIn(TPageElement* outer);

    std::deque<TPageElement> m_elements{TPageElement()};  // the first one holds all others
    TPageElement* m_open = &m_elements.front();
};

bool IsEmptyElement(const QString& name);  // which has no end tag
bool IsHtmlBlock(const QString& name);     // or a part of a list or table
bool IsPartOfTable(const QString& name);
