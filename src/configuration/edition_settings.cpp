/*
 * Brings the settings of a catalogue's edition into the user's file without undoing the user's own
 * changes. Settings are read into flat maps, split into units and compared three ways: what the
 * user has, what was given before and what is given now. FollowEdition does so with the project,
 * FollowEarlierSettings with the user's file of an earlier edition, which must have been noted
 * first. Both rely on what the user's file records under "EDITION" and "EARLIER", and after a
 * change they check that the chosen prices exist.
 */
#include "configuration/edition_settings.h"

#include "configuration/config_file.h"
#include "configuration/config_keys.h"
#include "configuration/data_versions.h"
#include "configuration/merged_rows.h"
#include "configuration/node.h"
#include "configuration/prices.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"

#include <QMap>
#include <QRegularExpression>
#include <algorithm>

namespace {

using TSettings = QMap<QString, QString>;  // as they are stored; an attribute is "KEY@NAME"

const QString earlierKey = "EARLIER";  // beside "USER": editions from whose files this one was taken over

// An empty text, an empty list and none are the same.
QString ValueOf(const TSettings& settings, const QString& key)
{
    const QString value = settings.value(key);
    return value == "s" || value == "l" ? QString() : value;
}

bool AreSame(const TSettings& left, const TSettings& right)
{
    // Goes through the keys of both sides, so a key that only one of them has makes a difference,
    // unless its value is empty.
    return std::ranges::all_of(left.keys() + right.keys(),
                               [&](const QString& key) { return ValueOf(left, key) == ValueOf(right, key); });
}

struct TRow
{
    QString item;  // "ADRESS" or "Item", which its number follows
    QString name;
    TSettings values = {};

    bool operator==(const TRow& other) const { return name == other.name && AreSame(values, other.values); }
};

using TRows = std::vector<TRow>;

TSettings ReadSettings(const IArvConfigNat& tree, const QStringList& sections = editionSections)
{
    TSettings settings;
    for (const QString& section : sections) {
        const QString top = ChildKey(keys::UserSection, section);
        QStringList found = tree.KeyExists(top) ? QStringList(top) : QStringList();
        for (const QString& path : tree.ReadSubKeyPaths(top))
            found += ChildKey(top, path);
        for (const QString& key : std::as_const(found)) {
            // A key without a value of its own is entered with an empty text, so that
            // WriteSettings can tell it from one that doesn't exist.
            settings[key] = tree.FindRaw(key).value_or(QString());
            for (const TAttribute& attribute : tree.ReadAttributes(key))
                settings[key + u'@' + attribute.name] = attribute.value;
        }
    }
    return settings;
}

void WriteSettings(IArvConfigNat& tree, const TSettings& before, const TSettings& settings)
{
    for (const QString& key : before.keys())
        if (!settings.contains(key) && !key.contains(u'@'))
            tree.DeleteKey(key);
    for (const auto& [key, value] : settings.asKeyValueRange())
        if (key.contains(u'@'))
            tree.WriteAttribute(key.section(u'@', 0, 0), key.section(u'@', 1), value);
        else
            tree.WriteRaw(key, value);
}

QStringList ToList(const TSettings& settings)
{
    QStringList list;
    for (const auto& [key, value] : settings.asKeyValueRange())
        list += {key, value};
    return list;
}

TSettings FromList(const QStringList& list)
{
    TSettings settings;
    // The list alternates keys and values, as ToList makes it; a last key without a value is
    // dropped.
    for (qsizetype i = 0; i + 1 < list.size(); i += 2)
        settings[list[i]] = list[i + 1];
    return settings;
}

// An installation over earlier editions leaves copies of their projects.
QList<TSettings> ReadReplacedEditions(const QString& folder)
{
    QList<TSettings> editions;
    for (const QString& name : ListFolder(folder, "*.~wk")) {
        try {
            editions += ReadSettings(TArvConfigXMLFast(folder + u'/' + name));
        } catch (const NqException& error) {
            LogFailure(error);
        }
    }
    return editions;
}

// What is followed as a whole or not at all: a value, a list, an address, the state of the filters
QString UnitOf(const QString& key)
{
    // Both then change together; apart, the user's country could end up with the edition's
    // currency.
    if (key == keys::Currency.key)  // is chosen with its country
        return keys::PriceCountry.key;
    // "USER\Update\Download\X@Y" belongs to "USER\Update\Download", so that whole section is one
    // unit. For the filters two parts are enough, which joins whatever lies below them.
    const bool isOfFilters = key.section(u'\\', 1, 1) == "SNRFilter";
    return key.section(u'@', 0, 0).section(u'\\', 0, isOfFilters ? 1 : 2);
}

QMap<QString, TSettings> SplitIntoUnits(const TSettings& settings)
{
    QMap<QString, TSettings> units;
    for (const auto& [key, value] : settings.asKeyValueRange())
        units[UnitOf(key)][key] = value;
    return units;
}

bool IsTextList(const TSettings& unit, const QString& key) { return unit.value(key).startsWith(u'l'); }

// A country has a code. Another row is known by all that it says.
QString NameOf(const TSettings& row)
{
    // The map is sorted and empty values are skipped, so equal rows get equal names. Without
    // "@Land" a changed value gives another name, and the row then counts as a different one.
    QString all;
    for (const QString& key : row.keys())
        if (const QString value = ValueOf(row, key); !value.isEmpty())
            all += key + value;
    return row.value("@Land", all);
}

TRows ReadRows(const TSettings& unit, const QString& list)
{
    // From "\ADRESS12\Name" come "ADRESS", 12 and "\Name". The list's own value and its "@Count"
    // don't match.
    static const QRegularExpression rowPattern(R"(^\\([^\\@]*?)(\d+)(.*)$)");
    if (IsTextList(unit, list)) {
        TRows texts;
        for (const QString& text : SplitListItems(unit.value(list).mid(1)))
            texts.push_back({{}, text});
        return texts;
    }
    // Sorted by number, whereas the unit is sorted as text, with ADRESS10 before ADRESS2.
    QMap<int, TRow> rows;
    for (const auto& [key, value] : unit.asKeyValueRange()) {
        const QRegularExpressionMatch match = rowPattern.match(key.mid(list.size()));
        const int number = match.captured(2).toInt();
        // A count of 3 admits the rows 0 to 2; higher numbers are ignored, and without a count
        // there are no rows.
        if (!match.hasMatch() || number >= unit.value(list + "@Count").toInt())
            continue;
        rows[number].item = match.captured(1);
        rows[number].values[match.captured(3)] = value;
    }
    for (TRow& row : rows)
        row.name = NameOf(row.values);
    return {rows.begin(), rows.end()};
}

TSettings MakeUnit(const TRows& rows, const QString& list, bool isTextList)
{
    if (isTextList) {
        QStringList texts;
        for (const TRow& row : rows)
            texts += row.name;
        return {{list, u'l' + JoinListItems(texts)}};
    }
    TSettings unit = {{list, {}}, {list + "@Count", QString::number(rows.size())}};
    // Numbers anew from 0: when row 1 of three has gone, the old row 2 becomes 1 and the count is
    // 2.
    for (size_t i = 0; i < rows.size(); ++i)
        for (const auto& [key, value] : rows[i].values.asKeyValueRange())
            unit[ChildKey(list, rows[i].item) + QString::number(i) + key] = value;
    return unit;
}

enum class TSource
{
    Project,  // which may give rows that the user never got
    User
};

// From a project: its rows, then those that the user has added. From another file of the user's: his rows
// here, then those that he has added there.
TRows FollowRows(const TRows& own, TRows given, const TRows& now, TSource source)
{
    if (source == TSource::User) {  // his first address is that of new orders
        // A row that is still here as it was given takes the form it has there; one changed here
        // stays, even if it was changed there too.
        const auto keepChanged = [](const TRow& there, const TRow& before, const TRow& here) {
            return here == before ? there : here;
        };
        TRows rows = MergeRows(now, given, own, &TRow::name, keepChanged);
        const auto isIn = [](const TRows& others, const TRow& row) {
            return std::ranges::find(others, row.name, &TRow::name) != others.end();
        };
        // Where that was the maker's, which is another one now, the new one takes its place.
        if (!own.empty() && isIn(given, own.front()) && !isIn(now, own.front()))
            std::ranges::stable_partition(rows, [&](const TRow& row) { return isIn(now, row); });
        return rows;
    }
    // A given row that the user doesn't have is struck out, or the merge could take it for one
    // that he removed. With A and B given and only A here, just A counts as given.
    std::erase_if(
        given, [&](const TRow& row) { return std::ranges::find(own, row.name, &TRow::name) == own.end(); });
    return MergeRows(own, given, now, &TRow::name);
}

// The user's login and proxy are his, wherever the updates come from.
bool IsPersonal(const QString& key)
{
    static const QRegularExpression names("UserId|Password|Proxy|WithCert");
    return key.contains(names);
}

TSettings FollowUnit(const QString& key, const TSettings& own, const TSettings& given,
                     const TSettings& edition, TSource source)
{
    if (AreSame(given, edition))
        return own;
    const bool isTextList = IsTextList(edition, key);
    if (isTextList || given.contains(key + "@Count") || edition.contains(key + "@Count"))
        return MakeUnit(FollowRows(ReadRows(own, key), ReadRows(given, key), ReadRows(edition, key), source),
                        key, isTextList);
    // One changed value keeps the unit as it is. Given A and B, edition C and D, user A and X: the
    // result is A and X, not C and X. A changed login or proxy doesn't hold the rest back.
    const QStringList all = given.keys() + edition.keys();
    const auto isUnchanged = [&](const QString& name) {
        const QString value = ValueOf(own, name);
        return value == ValueOf(given, name) || value == ValueOf(edition, name);
    };
    if (!std::ranges::all_of(all, [&](const QString& name) { return isUnchanged(name) || IsPersonal(name); }))
        return own;
    // Starting from own keeps the personal entries that were changed. An unchanged name that the
    // edition no longer gives stays, with an empty value.
    TSettings followed = own;
    for (const QString& name : all)
        if (isUnchanged(name))
            followed[name] = edition.value(name);
    return followed;
}

TSettings FollowSettings(const TSettings& own, const TSettings& given, const TSettings& edition,
                         TSource source = TSource::Project)
{
    const QMap<QString, TSettings> ownUnits = SplitIntoUnits(own);
    const QMap<QString, TSettings> givenUnits = SplitIntoUnits(given);
    const QMap<QString, TSettings> editionUnits = SplitIntoUnits(edition);
    TSettings followed;
    // Units in both maps come up twice, with the same result. One that only given has is left out.
    for (const QString& key : ownUnits.keys() + editionUnits.keys())
        followed.insert(FollowUnit(key, ownUnits[key], givenUnits[key], editionUnits[key], source));
    return followed;
}

// Whether the catalogue has prices for the country and the currency that the user has chosen.
bool HasChosenPrices(const IArvConfigNat& project, const IArvConfigNat& userFile)
{
    const QString country = userFile.Read(keys::PriceCountry);
    const QString currency = userFile.Read(keys::Currency);
    const QStringList currencies = userFile.Read(keys::Currencies);
    // The version is compared in tenths, 4.7 as 47; rounding takes off what floating point may
    // leave.
    const bool hasCountries =
        RoundToNearest(project.Read(keys::DataVersion) * 10) >= firstWith::PriceCountries &&
        !project.Read(keys::PricesWithoutCountry);
    TLandCodeRecs lists;
    lists.LoadFromConfig(userFile, landCodesKey);
    if (!hasCountries || country.isEmpty() || lists.Count() == 0)
        return currency.isEmpty() || currencies.isEmpty() || currencies.contains(currency);
    // Country and currency must stand together in one entry; an empty list of countries sets no
    // limit.
    const QStringList countries = userFile.Read(keys::PriceCountries);
    for (int i = 0; i < lists.Count(); ++i)
        if (lists.GetItem(i)->land == country && lists.GetItem(i)->wkz == currency)
            return countries.isEmpty() || countries.contains(country);
    return false;
}

void ChooseKnownPrices(const IArvConfigNat& project, IArvConfigNat& userFile)
{
    if (HasChosenPrices(project, userFile))
        return;
    userFile.Write(keys::PriceCountry, project.Read(keys::PriceCountry));
    userFile.Write(keys::Currency, project.Read(keys::Currency));
}

TSettings ReadSettingsOfUser(const IArvConfigNat& userFile)
{
    // "Quotation" passes only between the user's files; FollowEdition reads editionSections and
    // doesn't touch it.
    QStringList sections = editionSections + QStringList("Quotation");
    sections.removeOne("Update\\Download");  // each edition has its own updates
    return ReadSettings(userFile, sections);
}

// What the user has chosen in an earlier edition, as if its project still gave what it did then. Settings as
// they were given are nobody's choice, nor are missing ones: he may have reset them there, or the file may be
// a new one on another computer. Then those that were known before count.
TSettings ReadChosenSettings(const IArvConfigNat& userFile, const TSettings& given, const TSettings& before)
{
    const TSettings givenNow = FromList(userFile.ReadStringList(givenKey));
    const QMap<QString, TSettings> givenUnits = SplitIntoUnits(given);
    const QMap<QString, TSettings> unitsBefore = SplitIntoUnits(before);
    // Turns back what that edition's own updates changed. Given 1 at first and 2 by now, a 2 in
    // the file becomes 1 again, which the loop below replaces by the value known before; a 3 stays
    // as the user's choice.
    QMap<QString, TSettings> units =
        SplitIntoUnits(FollowSettings(ReadSettingsOfUser(userFile), givenNow, given, TSource::User));
    for (const QString& key : units.keys() + unitsBefore.keys())
        if (AreSame(units.value(key), givenUnits.value(key)))
            units[key] = unitsBefore.value(key);
    TSettings chosen;
    for (const TSettings& unit : std::as_const(units))
        chosen.insert(unit);
    return chosen;
}

}  // namespace

bool CanBeParsed(const QString& file)
{
    QString error;
    const bool isSound = TNqKConnector::Parse(TSourceFile(file).readAll(), error).has_value();
    if (!isSound)
        LogFailure(error + u' ' + file);
    return isSound;
}

void FollowEdition(const IArvConfigNat& project, IArvConfigNat& userFile)
{
    const TSettings edition = ReadSettings(project);
    const TSettings given = FromList(userFile.ReadStringList(givenKey));
    // The record under givenKey stays too, so an edition without settings doesn't wipe out what
    // the last one gave.
    if (edition.isEmpty() || given == edition)
        return;
    TUpdateGuard update(userFile);
    const TSettings before = ReadSettings(userFile);
    // Each pass starts from the result of the one before. With copies that gave 1 and then 2, an
    // edition that gives 3 and a user's 2, the first pass changes nothing and the second makes it
    // 3. Without a copy the settings stay, but the edition is still recorded.
    TSettings settings = before;
    // Older programs have not written down what an edition gave.
    for (const TSettings& earlier :
         given.isEmpty() ? ReadReplacedEditions(project.FolderOfKey({})) : QList{given})
        settings = FollowSettings(settings, earlier, edition);
    WriteSettings(userFile, before, settings);
    userFile.WriteStringList(givenKey, ToList(edition));
    // Must follow WriteSettings: the lists of countries and currencies are read from the user's
    // file, which has the new ones by now.
    ChooseKnownPrices(project, userFile);
    update.Commit();
}

static void NoteEarlierSettings(IArvConfigNat& userFile, const QString& fileOfEarlier,
                                const TSettings& chosen)
{
    const QString number = QString::number(userFile.ReadSubKeyNames(earlierKey).size());
    const QString key = ChildKey(earlierKey, "Edition" + number);
    // Relative to the user's file, so both can be moved together; FollowEarlierSettings resolves
    // it from the same folder.
    userFile.WriteString(ChildKey(key, "File"),
                         QDir(userFile.FolderOfKey({})).relativeFilePath(fileOfEarlier));
    // In a file just taken over this is still the earlier edition's, so the note has to be made
    // before FollowEdition replaces it.
    userFile.WriteStringList(ChildKey(key, "Given"), userFile.ReadStringList(givenKey));
    userFile.WriteStringList(ChildKey(key, "Chosen"), ToList(chosen));
}

void NoteEarlierSettings(IArvConfigNat& userFile, const QString& fileOfEarlier)
{
    NoteEarlierSettings(userFile, fileOfEarlier, ReadSettingsOfUser(userFile));
}

void NoteLateSettings(IArvConfigNat& userFile, const QString& fileOfEarlier)
{
    // What was given here stands for the choice as well, so a setting there that differs from it
    // counts as a change.
    if (!userFile.KeyExists(earlierKey))
        NoteEarlierSettings(userFile, fileOfEarlier, FromList(userFile.ReadStringList(givenKey)));
}

void FollowEarlierSettings(const IArvConfigNat& project, IArvConfigNat& userFile)
{
    for (const QString& name : userFile.ReadSubKeyNames(earlierKey)) {
        const QString key = ChildKey(earlierKey, name);
        const QString way = userFile.ReadString(ChildKey(key, "File"));
        const QString file = QDir::cleanPath(userFile.FolderOfKey({}) + u'/' + way);
        // The entry stays, so a file that is away or damaged now is tried again at the next call.
        if (!SafeFileExists(file) || !CanBeParsed(file))
            continue;
        const TSettings given = FromList(userFile.ReadStringList(ChildKey(key, "Given")));
        const TSettings before = FromList(userFile.ReadStringList(ChildKey(key, "Chosen")));
        const TSettings now = ReadChosenSettings(TArvConfigXMLFast(file), given, before);
        if (now == before)
            continue;
        TUpdateGuard update(userFile);
        // Read anew for each earlier edition, since the turn before may have changed the file.
        const TSettings own = ReadSettingsOfUser(userFile);
        // With 1 noted and 5 there now, a 1 here becomes 5 and a 3 stays 3.
        WriteSettings(userFile, own, FollowSettings(own, before, now, TSource::User));
        // Moves the mark on, so the same change isn't carried over again when the user later sets
        // it back here.
        userFile.WriteStringList(ChildKey(key, "Chosen"), ToList(now));
        ChooseKnownPrices(project, userFile);
        update.Commit();
    }
}
