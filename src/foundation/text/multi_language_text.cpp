/*
 * A list of language codes with a text for each is kept in one map, and the methods here read,
 * change, merge and compare such lists. Codes given by callers are put into upper case before they
 * reach the map, so lookups don't depend on letter case. Changes end in Changed, which calls the
 * owner's onChange; AddLanguages is the exception and stays silent.
 */
#include "foundation/text/multi_language_text.h"

#include "foundation/text/text.h"

#include <algorithm>

TArvMultiSprache& TArvMultiSprache::operator=(const TArvMultiSprache& other)
{
    isFile = other.isFile;
    m_texts = other.m_texts;
    // The listener of this object is told, as onChange isn't taken from the other one.
    Changed();
    return *this;
}

QStringList TArvMultiSprache::GetLanguages() const
{
    QStringList languages;
    for (const auto& [language, text] : m_texts)
        languages += language;
    return languages;
}

QString TArvMultiSprache::GetText(const QString& language) const
{
    // An absent language and an empty text look the same here; HasLanguage tells them apart.
    return m_texts.GetValueDefault(WideUpperCase(language), {});
}

QString TArvMultiSprache::GetTextOrOther(const QString& language) const
{
    if (const QString text = GetText(language); !text.isEmpty())
        return text;
    const auto other = std::ranges::find_if(m_texts, [](const auto& pair) { return !pair.second.isEmpty(); });
    return other == m_texts.end() ? QString() : other->second;
}

bool TArvMultiSprache::HasLanguage(const QString& language) const
{
    return m_texts.IndexOfKey(WideUpperCase(language)) >= 0;
}

void TArvMultiSprache::SetText(const QString& language, const QString& text)
{
    m_texts.SetValue(WideUpperCase(language), text);
    Changed();
}

void TArvMultiSprache::Clear()
{
    m_texts.Clear();
    Changed();
}

void TArvMultiSprache::ClearTexts()
{
    // GetLanguages returns a list of its own, so the map isn't walked while it is being written.
    // Writing to it directly gives one report instead of one for each language.
    for (const QString& language : GetLanguages())
        m_texts.SetValue(language, {});
    Changed();
}

void TArvMultiSprache::SetLanguages(const QStringList& languages)
{
    // Clear and SetText report too: two languages make four reports, and a listener sees the list
    // while it is still incomplete.
    Clear();
    for (const QString& language : languages)
        SetText(language, {});
    Changed();
}

void TArvMultiSprache::AddLanguages(const QStringList& languages)
{
    for (const QString& language : languages)
        if (!HasLanguage(language))
            m_texts.SetValue(WideUpperCase(language), {});
}

void TArvMultiSprache::MergeFrom(const TArvMultiSprache& source)
{
    // Empty texts of the source count as well and replace filled ones here; MergeNonEmptyFrom is
    // the one that keeps them.
    for (const auto& [language, text] : source.m_texts)
        SetText(language, text);
    Changed();
}

void TArvMultiSprache::UpdateFrom(const TArvMultiSprache& source)
{
    for (const auto& [language, text] : source.m_texts)
        if (HasLanguage(language))
            SetText(language, text);
    Changed();
}

void TArvMultiSprache::MergeNonEmptyFrom(const TArvMultiSprache& source)
{
    for (const auto& [language, text] : source.m_texts)
        if (!text.isEmpty())
            SetText(language, text);
    Changed();
}

bool TArvMultiSprache::IsEmpty() const
{
    // Also true when there are no languages at all.
    return std::all_of(m_texts.begin(), m_texts.end(),
                       [](const auto& pair) { return pair.second.isEmpty(); });
}

bool TArvMultiSprache::IsEqual(const TArvMultiSprache& other) const
{
    // With equal counts it is enough to look up our languages in the other object. Order and
    // isFile play no part.
    return Count() == other.Count() && std::all_of(m_texts.begin(), m_texts.end(), [&](const auto& pair) {
               return other.m_texts.TryGetValue(pair.first) == pair.second;
           });
}

bool TArvMultiSprache::IsEquivalent(const TArvMultiSprache& other) const
{
    // Works on copies, so neither object changes: DE "Tür" against DE "Tür" and EN "" becomes two
    // languages on both sides, and they are equal.
    TArvMultiSprache ours = *this;
    TArvMultiSprache theirs = other;
    ours.AddLanguages(other.GetLanguages());
    theirs.AddLanguages(GetLanguages());
    return ours.IsEqual(theirs);
}

void TArvMultiSprache::Changed() const
{
    if (onChange)
        onChange();
}
