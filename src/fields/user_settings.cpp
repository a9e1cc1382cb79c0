/*
 * Moves the arrangement of the viewer between memory and the configuration. Load decides for each
 * setting whether the user's section or the catalogue supplies it, while Save and Reset change
 * only the user's section. Column widths are kept for each catalogue under a numbered key, which
 * is found by comparing the stored names with that of the open catalogue. Both the catalogues and
 * their lists are counted by an attribute of the key above them.
 */
#include "fields/user_settings.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "fields/fields_keys.h"

namespace {

const QString countAttribute = "Count";
const QString nameAttribute = "Name";
const QString fieldsAttribute = "FieldNames";

// Load, Save and Reset all go through this table, so a new size needs only a line here. The number
// is the default that Load passes along.
const TConfigKey<int> sizeSettings[] = {{TArvUserSettings::PixelTree, 230},
                                        {TArvUserSettings::PixelChapters, 0},
                                        {TArvUserSettings::PercentImageLandscape, 80},
                                        {TArvUserSettings::PercentImagePortrait, 60}};

QString UserKey(const QString& setting) { return keys::UserViewSection + setting; }

QString ListsKey(const QString& path) { return ChildKey(path, "PartsListSettings"); }
QString ListKey(const QString& path, int number)
{
    return ChildKey(ListsKey(path), "Settings" + QString::number(number));
}

QString CataloguesKey() { return UserKey("\\CDKey"); }
QString CatalogueKey(int number) { return ChildKey(CataloguesKey(), "Key" + QString::number(number)); }

int CatalogueCount(const TArvConfig& config)
{
    // A damaged count must not send the search through keys that do not exist: with 3 keys
    // present, 1000 becomes 3 and -1 becomes 0.
    const int present = int(config.ReadSubKeyNames(CataloguesKey()).size());
    return std::clamp(config.ReadAttributeInt(CataloguesKey(), countAttribute), 0, present);
}

QString CatalogueName(const TArvConfig& config) { return config.ReadString(keys::CatalogIdentifier.key); }

// The number of catalogues when this one is not among them.
int NumberOfCatalogue(const TArvConfig& config)
{
    const int count = CatalogueCount(config);
    const QString name = CatalogueName(config);
    // Numbers start at 0 and the first match wins. With no match the loop ends at the count, which
    // is the number for a new entry.
    int number = 0;
    while (number < count && config.ReadAttribute(CatalogueKey(number), nameAttribute) != name)
        ++number;
    return number;
}

}  // namespace

void TPartsListSettings::Add(const TList& list)
{
    // Names stay unique, and a replaced list keeps its place and so its number when saved.
    const auto kept = std::ranges::find(m_lists, list.name, &TList::name);
    if (kept == m_lists.end())
        m_lists.push_back(list);
    else
        *kept = list;
}

void TPartsListSettings::LoadFromConfig(const TArvConfig& config, const QString& path)
{
    Clear();
    const int count = config.ReadAttributeInt(ListsKey(path), countAttribute);
    // Ends at the first gap, even if the count promises more. Of two stored lists with the same
    // name, the later one wins.
    for (int i = 0; i < count && config.KeyExists(ListKey(path, i)); ++i) {
        const QString key = ListKey(path, i);
        TList list = {
            config.ReadAttribute(key, nameAttribute), config.ReadAttribute(key, fieldsAttribute), {}};
        list.widths.FromText(";", config.ReadString(key));  // columns behind a damaged width keep theirs
        Add(list);
    }
}

void TPartsListSettings::SaveToConfig(TArvConfig& config, const QString& path) const
{
    TUpdateGuard update(config);
    // LoadFromConfig goes by this count, so keys with higher numbers are not read.
    config.WriteAttributeInt(ListsKey(path), countAttribute, int(m_lists.size()));
    for (int i = 0; const TList& list : m_lists) {
        const QString key = ListKey(path, i++);
        config.WriteAttribute(key, nameAttribute, list.name);
        config.WriteAttribute(key, fieldsAttribute, list.fields);
        config.WriteString(key, list.widths.ToText(";"));
    }
    update.Commit();
}

void TArvUserSettings::Clear()
{
    m_numbers.clear();
    m_partsLists.Clear();
}

void TArvUserSettings::Load(const TArvConfig& config, bool fromUser)
{
    // Decided setting by setting: a user who has saved only the width of the tree still gets the
    // rest from the catalogue.
    const auto sourceOf = [&](const QString& setting, const QString& keyOfCatalogue) {
        return fromUser && config.KeyExists(UserKey(setting)) ? UserKey(setting) : keyOfCatalogue;
    };
    Clear();
    for (const auto& [key, defaultValue] : sizeSettings)
        SetInt(key, config.ReadInteger(sourceOf(key, keys::CatalogueViewSection + key), defaultValue));
    // The catalogue must offer the tree; the user can hide it but not bring it in where it is not
    // offered.
    SetBool(ShowTree, config.Read(keys::TreeIsOffered) &&
                          config.ReadBool(sourceOf(ShowTree, keys::TreeIsOffered.key), true));
    SetBool(StuecklisteUnten, config.ReadBool(sourceOf(StuecklisteUnten, keys::PartsListBelow.key)));
    // Without the user's settings the lists stay empty, and the columns keep the widths they have.
    if (fromUser)
        m_partsLists.LoadFromConfig(config, CatalogueKey(NumberOfCatalogue(config)));
}

// What was never set is not written: the tree would come back without any width.
void TArvUserSettings::Save(TArvConfig& config) const
{
    // The guard stays open while GetUserKeyPath and SaveToConfig open their own inside it.
    TUpdateGuard update(config);
    for (const TConfigKey<int>& size : sizeSettings) {
        if (m_numbers.contains(size.key))
            config.WriteInteger(UserKey(size.key), GetInt(size.key));
    }
    for (const QString& key : {ShowTree, StuecklisteUnten}) {
        if (m_numbers.contains(key))
            config.WriteBool(UserKey(key), GetBool(key));
    }
    // Passing true enters the catalogue first if it is new, so that NumberOfCatalogue finds these
    // widths at the next Load.
    m_partsLists.SaveToConfig(config, GetUserKeyPath(config, true));
    update.Commit();
}

// The same section has what orders remember, such as the recipient that the user has chosen.
void TArvUserSettings::Reset(TArvConfig& config)
{
    Clear();
    TUpdateGuard update(config);
    for (const TConfigKey<int>& size : sizeSettings)
        config.DeleteKey(UserKey(size.key));
    // The last key holds the entries of the catalogues, and with them the columns of each one.
    for (const QString& key : {UserKey(ShowTree), UserKey(StuecklisteUnten), CataloguesKey()})
        config.DeleteKey(key);
    update.Commit();
}

QString TArvUserSettings::GetUserKeyPath(TArvConfig& config, bool create)
{
    const int number = NumberOfCatalogue(config);
    // The number equals the count only for a catalogue that is not entered yet: with 0 to 2 taken,
    // it becomes 3 and the count 4. Without create, the path is returned but nothing is written
    // there.
    if (create && number == CatalogueCount(config)) {
        TUpdateGuard update(config);
        config.WriteAttributeInt(CataloguesKey(), countAttribute, number + 1);
        config.WriteAttribute(CatalogueKey(number), nameAttribute, CatalogueName(config));
        update.Commit();
    }
    return CatalogueKey(number);
}
