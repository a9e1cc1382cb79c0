// TPageElements: the elements of an HTML page while its tags are read one by one.
#pragma once

#include <QStringList>
#include <deque>

// TPageElement: what a style sheet may ask of an element.
struct TPageElement
{
    QString name;  // in lower case, like those of the tags below
    QString tag;
    QString id;
    QStringList classes;
    TPageElement* parent = nullptr;
    const TPageElement* previous = nullptr;  // its sibling
    // What it means for those in it and behind it
    bool isStruckOut = false;
    bool isLine = false;  // it stands by itself, though it is no block
    bool areChildrenApart = false;
    QString ground;  // the colour below it; empty for that of the page
    QString textBehind;

    const TPageElement* lastChild = nullptr;
    int depth = 0;
};

class TPageElements
{
public:
    // Ends the element that has no end tag because the next one can't stand in it, and answers with its name.
    QString EndBefore(const QString& next);
    TPageElement& Begin(const QString& name, const QString& tag);
    const TPageElement* End(const QString& name);  // null when there is none of that name

private:
    std::deque<TPageElement> m_elements{TPageElement()};  // the first one holds all others
    TPageElement* m_open = &m_elements.front();
};

bool IsHtmlBlock(const QString& name);  // or a part of a list or table
bool IsPartOfTable(const QString& name);
