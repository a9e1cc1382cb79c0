/*
 * Keeps a list of keys with titles in several languages, stored as one child key per entry.
 * Loading replaces the list in memory and saving replaces the stored children, so neither merges.
 */
#include "configuration/property_categories.h"

#include "configuration/key_tree.h"

QString TNoteCategory::GetTitle(const QString& language) const
{
    const QString text = title.GetTextOrOther(language);
    return text.isEmpty() ? key : text;
}

void TNoteCategoryList::LoadFromConfig(const IArvConfigNat& config, const QString& key)
{
    m_categories.clear();
    for (const QString& name : config.ReadSubKeyNames(key)) {
        const QString child = ChildKey(key, name);
        m_categories.push_back(
            {config.ReadString(ChildKey(child, "Key")), config.ReadMultiSprache(ChildKey(child, "Title"))});
    }
}

void TNoteCategoryList::SaveToConfig(IArvConfigNat& config, const QString& key) const
{
    config.ClearSubKeys(key);
    int number = 0;
    for (const TNoteCategory& category : m_categories) {
        // The children are numbered anew from Category0, so the names that LoadFromConfig found
        // aren't kept, only their order.
        const QString child = ChildKey(key, "Category" + QString::number(number++));
        config.WriteString(ChildKey(child, "Key"), category.key);
        config.WriteMultiSprache(ChildKey(child, "Title"), category.title);
    }
}

QStringList TNoteCategoryList::GetKeys() const
{
    QStringList keys;
    for (const TNoteCategory& category : m_categories)
        keys += category.key;
    return keys;
}

const TNoteCategory* TNoteCategoryList::Find(const QString& key) const
{
    // The first of equal keys counts. The pointer leads into the vector, so loading again makes it
    // invalid.
    const auto found = std::ranges::find(m_categories, key, &TNoteCategory::key);
    return found == m_categories.end() ? nullptr : &*found;
}
