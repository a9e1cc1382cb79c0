// TNoteCategoryList: the titles that a catalogue gives to the keys of its parts' custom properties. In spite
// of its name it has nothing to do with notes.
#pragma once

#include "foundation/text/multi_language_text.h"

class IArvConfigNat;

struct TNoteCategory
{
    QString key;
    TArvMultiSprache title;

    QString GetTitle(const QString& language) const;  // the key where it has none
};

class TNoteCategoryList
{
public:
    void LoadFromConfig(const IArvConfigNat& config, const QString& key);  // a category for each child
    void SaveToConfig(IArvConfigNat& config, const QString& key) const;

    QStringList GetKeys() const;
    const TNoteCategory* Find(const QString& key) const;

private:
    std::vector<TNoteCategory> m_categories;
};
