// TStyleSheet: all style sheets of an HTML page. It answers for one element at a time, because Qt throws away
// a whole sheet for one thing that it doesn't know, and would ask each rule about each element.
#pragma once

#include "documents/html/style_declarations.h"
#include "documents/html/style_selector.h"

#include <QHash>
#include <QSet>
#include <QUrl>
#include <functional>

class TStyleSheet
{
public:
    using TReadFile = std::function<QString(const QUrl&)>;

    TStyleSheet(const QUrl& page, TReadFile readFile);

    // The media are those that the sheet is for: "screen and (min-width: 600px)".
    void Add(const QString& css, const QString& media);
    void AddFile(const QString& link, const QString& media) { AddFile(link, media, m_page); }

    // For the element's attribute "style", with what that says already
    QString StyleOf(const TPageElement& element) const;

private:
    struct TRule
    {
        TStyleSelector selector;
        QList<TStyleDeclaration> declarations;
        int order;
    };

    void AddFile(const QString& link, const QString& media, const QUrl& from);
    void AddRules(QStringView css, const QUrl& file, int depth);
    void AddAtRule(const QString& head, QStringView body, const QUrl& file, int depth);
    void AddRule(const QString& selectors, QStringView body);

    QUrl m_page;
    TReadFile m_readFile;
    QSet<QUrl> m_files;
    QHash<QString, QList<TRule>> m_rules;  // by the keys of their selectors
    int m_count = 0;
};
