// TArvMultiSprache: one text in several languages, such as a caption or a file name.
#pragma once

#include "foundation/containers/string_maps.h"

#include <QStringList>
#include <functional>

// Language codes are kept in upper case; "de" and "DE" are the same language. Whatever changes texts reports
// to onChange, once for every language and once at the end.
class TArvMultiSprache
{
public:
    std::function<void()> onChange;  // belongs to the object: a copy does not take it over
    bool isFile = false;             // the texts are names of files or folders

    TArvMultiSprache() { m_texts.SetSorted(false); }
    TArvMultiSprache(const TArvMultiSprache& other) : isFile(other.isFile), m_texts(other.m_texts) {}
    TArvMultiSprache& operator=(const TArvMultiSprache& other);

    int Count() const { return m_texts.Count(); }
    QStringList GetLanguages() const;                       // in the order of adding
    QString GetText(const QString& language) const;         // empty when the language is absent
    QString GetTextOrOther(const QString& language) const;  // else of the first language that has one
    bool HasLanguage(const QString& language) const;

    void SetText(const QString& language, const QString& text);
    void Clear();
    void ClearTexts();                                // keeps the languages
    void SetLanguages(const QStringList& languages);  // these with empty texts, and no others
    void AddLanguages(const QStringList& languages);  // absent ones with empty texts; not reported

    void MergeFrom(const TArvMultiSprache& source);          // all texts of the source
    void UpdateFrom(const TArvMultiSprache& source);         // those in languages that are present here
    void MergeNonEmptyFrom(const TArvMultiSprache& source);  // those that are not empty

    bool IsEmpty() const;                                    // no text in any language
    bool IsEqual(const TArvMultiSprache& other) const;       // the same languages with the same texts
    bool IsEquivalent(const TArvMultiSprache& other) const;  // an absent language equals an empty text

private:
    void Changed() const;

    TMapStrToStr m_texts;
};
