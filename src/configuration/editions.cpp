/*
 * Catalogues are matched here by name and identifier: dates are cut out of both before they are
 * compared, and versions out of the names. ListDataOfOtherEditions walks through the folders of
 * settings and the identifiers' folders in them, keeps those that match and lets ReadEditionData
 * take the times from their marks. FindUserFileOfOtherEdition follows that order and takes the
 * first file it meets. TimeOfEdition works out the time for one folder, so that installing an old
 * edition again doesn't put it in front. Installation times are compared as texts throughout.
 */
#include "configuration/editions.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "configuration/settings_folders.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/paths.h"
#include "foundation/text/encodings.h"

#include <QFileInfo>
#include <QLocale>
#include <QRegularExpression>
#include <algorithm>
#include <functional>

namespace {

// The longer ones come first, since "January" begins with "Jan".
QStringList NamesOfMonthsAndSeasons()
{
    // All are in lower case, because WithoutEdition looks up lower-case words here. A name that
    // several languages share is in the list more than once, which does no harm to a search or a
    // pattern.
    QStringList names = {"spring",    "summer",    "autumn",    "fall",   "winter", "frühjahr",
                         "fruehjahr", "frühling",  "sommer",    "herbst", "hiver",  "été",
                         "automne",   "printemps", "primavera", "verano", "otoño",  "invierno",
                         "estate",    "autunno",   "inverno",   "mrz"};
    for (const auto language : {QLocale::English, QLocale::German, QLocale::French, QLocale::Italian,
                                QLocale::Spanish, QLocale::Dutch, QLocale::Polish})
        for (int month = 1; month <= 12; ++month)
            names += QLocale(language).standaloneMonthName(month).toLower();
    for (int month = 1; month <= 12; ++month)
        names += QLocale(QLocale::English).standaloneMonthName(month, QLocale::ShortFormat).toLower();
    std::ranges::sort(names, std::greater(), &QString::size);
    return names;
}

// Any other number may be that of a machine.
QString WithoutEdition(const QString& name)
{
    // In turn: a keyword with its number ("Version 3.2", "Nr. 5"), "v2" or "Q3", a number before
    // its keyword ("2nd edition"), a year from 2020 to 2099 with up to two parts of a date on
    // either side ("03/2027"), a short date ("12.03.27") and a pair such as "27/1". The year may
    // also follow a small letter or an underscore directly, as in "Pumps2027". "Pump 300" and
    // "1998" match nothing and stay.
    static const QRegularExpression edition(
        R"(\b(version|ausgabe|auflage|edition|édition|ed|issue|release|revision|révision|rev|stand|nr|no)\b)"
        R"(\W*\d[\w.]*)"
        R"(|\b[vq]\d[\d.]*\b)"
        R"(|\b\d\w*\W*(half|halbjahr|quarter|quartal|semester|semestre|trimestre|auflage|ausgabe|edition|)"
        R"(édition|issue|release|version)\b)"
        R"(|(\b|(?<=[\p{Ll}\p{Lo}_]))(\d{1,2}[./-]){0,2}20[2-9]\d([./-]\d{1,4}){0,2}(\b|(?=[\p{Lo}_])))"
        R"(|\b\d{1,2}[./-]\d{1,2}[./-]\d{2}\b|\b[2-9]\d/\d\b)",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    static const QStringList dates = NamesOfMonthsAndSeasons();
    static const QRegularExpression gap("[\\W_]+", QRegularExpression::UseUnicodePropertiesOption);
    // The pattern needs the dots and slashes, so it runs before the name is split. "Spare Parts -
    // March 2027" loses "2027", then "march" as a whole word, and gives "spare parts".
    QStringList words = QString(name).remove(edition).toLower().split(gap, Qt::SkipEmptyParts);
    words.removeIf([](const QString& word) { return dates.contains(word); });
    return words.join(u' ');
}

// True for "Pumps 2027": installed again, that is the same edition, whereas "Pumps" may be the next one.
bool NamesItsEdition(const QString& name)
{
    const auto countDigits = [](const QString& text) {
        return std::ranges::count_if(text, [](QChar c) { return c.isDigit(); });
    };
    // "Pump 300 2027" has 7 digits and keeps 3, so it names its edition. "Pumps March" loses a
    // word but no digit, and doesn't: a month comes again each year.
    return countDigits(name) > countDigits(WithoutEdition(name));
}

bool HasOwnIdentifier(const TCatalogueName& catalogue)
{
    // The default identifier is shared by all who chose none, so it proves nothing about a common
    // origin.
    return !catalogue.identifier.isEmpty() && catalogue.identifier != keys::CatalogIdentifier.defaultValue;
}

// "TK0127" and "TK0727" are, and so are "PUMPA" and "PUMPB".
bool AreIdentifiersAlike(const QString& one, const QString& other)
{
    // The look-ahead lets a month go only when no letter follows: "TKMar27" becomes "tk", but
    // "Marine" stays whole.
    static const QRegularExpression dates(
        QString(R"([\d\W_]|(%1)(?![^\d\W_]))").arg(NamesOfMonthsAndSeasons().join(u'|')),
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    const QString first = QString(one).remove(dates).toLower();
    const QString second = QString(other).remove(dates).toLower();
    const auto [end, otherEnd] = std::ranges::mismatch(first, second);
    // The common beginning may lack one character of the shorter text, but has to be at least one
    // long. "pumpa" and "pumpb" share 4 of 5 and pass; "a" and "b" share none and fail.
    // Identifiers of digits alone both become empty and count as equal.
    return first == second ||
           end - first.begin() >= std::max<qsizetype>(std::min(first.size(), second.size()) - 1, 1);
}

}  // namespace

TCatalogueName GetCatalogueName(const TArvConfig& project)
{
    return {project.ReadMultiSprache(keys::InstallationName).GetTextOrOther("DE"),
            project.GetCatalogIdentifier()};
}

bool AreEditionsOfOne(const TCatalogueName& one, const TCatalogueName& other)
{
    // When either side has no identifier of its own, the names alone decide.
    const bool areIdentified = HasOwnIdentifier(one) && HasOwnIdentifier(other);
    if (areIdentified && one.identifier == other.identifier)
        return true;
    return WithoutEdition(one.name) == WithoutEdition(other.name) &&
           (!areIdentified || AreIdentifiersAlike(one.identifier, other.identifier));
}

// The marks in the folders of updates tell when it was installed (docs/formats.md).
TEditionData ReadEditionData(const QString& folder)
{
    QStringList places = {folder};
    for (const QString& name : ListFolder(folder, "Updates*", QDir::Dirs))
        places += folder + u'/' + name;
    // Each start notes itself beside the tables: a safety copy of the folder hasn't been used since.
    TEditionData data = {.folder = folder, .date = QFileInfo(folder + "/ARV1/CATALOGUE.mark").lastModified()};
    for (const QString& place : std::as_const(places))
        if (const QFileInfo mark(place + "/CATALOGUE.mark"); mark.isReadable()) {
            // The second line holds the edition, a slash and a last part; the third holds the
            // time. Without a third line, that last part serves as the time. Missing lines give
            // empty texts.
            const QStringList lines = Utf8ToWide(TSourceFile(mark.filePath()).readAll()).split(u'\n');
            const QString installation = lines.value(1);
            const QString time = lines.value(2, installation.section(u'/', -1));
            // Edition and time come from the same mark, the one with the latest time. A mark
            // without a time never gets in here, but its date still counts below.
            if (time > data.installationTime) {
                data.installationTime = time;
                data.edition = installation.section(u'/', 0, -2);
            }
            data.date = std::max(data.date, mark.lastModified());
        }
    return data;
}

QString TimeOfEdition(const QString& folder, const QString& edition, const QString& lastInstallation)
{
    const TEditionData data = ReadEditionData(folder);
    // The folder's parent is the folder of settings, which bears the catalogue's name: for "Pumps
    // 2027/TK0127" that is "Pumps 2027".
    const bool isSame = (!edition.isEmpty() && data.edition == edition) ||
                        NamesItsEdition(QFileInfo(QFileInfo(folder).path()).fileName());
    // An empty time would be the smallest text and win, hence the check before the minimum.
    return isSame && !data.installationTime.isEmpty() ? std::min(data.installationTime, lastInstallation)
                                                      : lastInstallation;
}

QList<TEditionData> ListDataOfOtherEditions(const QString& settingsFolder, const QString& identifier)
{
    const QFileInfo own(settingsFolder);
    const auto listFolders = [](const QString& folder) {
        return ListFolder(folder, "*", QDir::Dirs | QDir::NoDotAndDotDot);
    };
    QStringList places = {own.path()};
    for (const QString& settings : ListSettingsFolders())
        places += QFileInfo(settings).path();
    // Otherwise a place with several folders of settings would be searched, and its editions
    // listed, once for each of them.
    places.removeDuplicates();
    QList<TEditionData> editions;
    for (const QString& place : std::as_const(places))
        for (const QString& name : listFolders(place)) {
            const QString settings = place + u'/' + name;
            // A folder with the own name is passed over in each place, not just beside the own
            // one.
            for (const QString& other : name == own.fileName() ? QStringList() : listFolders(settings))
                if (AreEditionsOfOne({own.fileName(), identifier}, {name, other}))
                    editions += ReadEditionData(settings + u'/' + other);
        }
    // The last use tells less: he may have looked at an old edition again, or at a disc.
    std::ranges::stable_sort(editions, std::greater(), [](const TEditionData& data) {
        // An empty time is less than all others, so editions without one come last, among
        // themselves by date. Equal ones stay in the order in which they were found.
        return std::pair(data.installationTime, data.date);
    });
    return editions;
}

QString FindUserFileOfOtherEdition(const QString& settingsFolder, const QString& identifier)
{
    // The file lies one level above the identifier's folder. An edition without it is passed over
    // for the next older one.
    for (const TEditionData& edition : ListDataOfOtherEditions(settingsFolder, identifier))
        if (const QString file = FindFileIgnoringCase(QFileInfo(edition.folder).path() + userFileName);
            !file.isEmpty())
            return file;
    return {};
}
