/*
 * Identifies which edition of a catalogue is installed, lies on a disc or is stored on a server,
 * and decides which of two is newer. An edition is one text of parts joined by hyphens, built from
 * the catalogue's file and the age of its rows; small functions cut it apart again, and any part
 * may be empty. Installing notes it in the project's configuration, and a second step copies it
 * into the database together with the catalogue's name. Later queries weigh the noted text against
 * the file itself, because discs are exchanged and files change in use. Marker files show
 * installations and updates that are not finished.
 */
#include "database/catalogue_edition.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "configuration/editions.h"
#include "database/database_keys.h"
#include "database/installed_tables.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/text/dates.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/text.h"
#include "sql/driver_registry.h"

#include <QFileInfo>
#include <QHash>
#include <QRegularExpression>
#include <algorithm>
#include <unistd.h>

namespace {

// In a database: the identifier and the name of its catalogue
const QString storedIdentifier = "INSTALL\\CATALOGUE";
const QString storedName = "INSTALL\\NAME";
// In the file of a catalogue: its mark from before the program wrote there
const QString storedMark = "INSTALL\\FILE";

// Takes the first file that matches, whatever its extension. Without a match the plain name is
// returned, so callers must still check that the file exists.
QFileInfo CatalogueFile(const QString& dataFolder)
{
    const QString folder = ToDiskPath(dataFolder);
    return QFileInfo(folder + u'/' + ListFolder(folder, "KATALOG.*").value(0, "KATALOG"));
}

QString TextOf(const QDateTime& time) { return time.toUTC().toString("yyyyMMddHHmmsszzz"); }

const QString dateFormat = "yyyyMMddHHmmss";

// Copies keep the date of their original.
QString MarkOf(const QFileInfo& file)
{
    return file.exists()
               ? QString::number(file.size()) + u'-' + file.lastModified().toUTC().toString(dateFormat)
               : QString();
}

// An edition is the mark of the catalogue's file as it came, what it held, its last change and its version:
// "size-date-checksum-change-version". KEYVALUE has room for no more. Older programs have written a longer
// checksum and no version, only the beginning of the change, which is the day of the newest part, or none, or
// no checksum either.
QString MarkOf(const QString& edition) { return edition.section(u'-', 0, 1); }
QString DateOf(const QString& edition) { return edition.section(u'-', 1, 1); }
QString ContentsOf(const QString& edition) { return edition.section(u'-', 2, 2); }
QString LastChangeOf(const QString& edition) { return edition.section(u'-', 3, 3); }
QString VersionOf(const QString& edition) { return edition.section(u'-', 4, 4); }  // year and number: "2701"

QDate DayOfFile(const QString& edition) { return QDateTime::fromString(DateOf(edition), dateFormat).date(); }

// The first four hex digits of a last change stand for a day; the digits after them count further
// days from there.
constexpr int lengthOfDay = 4;

// Empty contents still leave their hyphen, as in "size-date--change", so that the later parts keep
// their positions. Without a file there is no edition.
QString EditionOf(const QFileInfo& file, const QString& contents, const QString& age)
{
    if (!file.exists())
        return {};
    const QString edition = MarkOf(file) + u'-' + contents;
    return age.isEmpty() ? edition : edition + u'-' + age;
}

QString ReadContents(const QFileInfo& file) { return ChecksumOfFile(file.filePath()).left(11); }

// As far as both are known
int CompareBeginnings(const QString& a, const QString& b)
{
    // Only the shared length is compared: "1A2B" equals "1A2B0007", and an empty text equals
    // everything. Zero therefore means "no known difference", which makes this unfit for sorting.
    const qsizetype length = std::min(a.size(), b.size());
    return a.left(length).compare(b.left(length));
}

QString ReadStored(TArvDbs& server, const QString& key)
{
    return server.TableExists(KEYVALUE) ? server.ReadKeyValue(key) : QString();
}

// Empty when an older program has put the catalogue there.
QString ReadOnServer(TArvDbs& catalogue, const TConfigKey<QString>& key)
{
    // Local databases and unknown drivers give an empty text, which sends callers to the project's
    // configuration instead.
    const TDriverType* type = FindDriver(catalogue.GetConfig().GetDatabaseType());
    return type && !type->isLocal ? ReadStored(catalogue, key.key) : QString();
}

// Both parts are cut to the length of KV_VALUE. Otherwise a long name would never equal its own
// shortened copy read back from the database.
TCatalogueName NameOf(TArvDbs& catalogue)  // as it can be stored there
{
    const auto [name, identifier] = GetCatalogueName(catalogue.GetConfig());
    const auto cut = [&](const QString& text) {
        return catalogue.TruncateToFieldLength(text, KEYVALUE, KEYVALUE::KV_VALUE);
    };
    return {cut(name), cut(identifier)};
}

}  // namespace

// Puts the year before the number, so that versions compare correctly as text: "1/2027" and
// "01/2027" both become "2701", "10/2027" becomes "2710". A version of any other form is left out.
QString GetAgeOfEdition(const QString& lastChange, const QString& version)
{
    static const QRegularExpression numberAndYear("^0?(\\d{1,2})/20(\\d\\d)$");
    const QRegularExpressionMatch match = numberAndYear.match(version.trimmed());
    return match.hasMatch() ? lastChange + u'-' + match.captured(2) + PadLeft(match.captured(1), 2, u'0')
                            : lastChange;
}

// Reads the whole file for its checksum and notes the result in the project only; the overload for
// a database copies it there.
void NoteInstallation(TArvConfig& project, const QString& dataFolder, const QDateTime& time,
                      const QString& age)
{
    const QFileInfo file = CatalogueFile(dataFolder);
    project.Write(keys::CatalogueEdition, EditionOf(file, ReadContents(file), age));
    project.Write(keys::InstallationTime, TextOf(time));
}

// Checksums decide when both editions have one, so a copy with another date is still the same.
// Otherwise size and date must match exactly.
bool IsSameEdition(const QString& a, const QString& b)
{
    const bool areContentsKnown = !ContentsOf(a).isEmpty() && !ContentsOf(b).isEmpty();
    return areContentsKnown ? CompareBeginnings(ContentsOf(a), ContentsOf(b)) == 0 : MarkOf(a) == MarkOf(b);
}

static int CompareLastChanges(const QString& a, const QString& b)
{
    return CompareBeginnings(LastChangeOf(a), LastChangeOf(b));
}

// The date of a file counts only as far as its rows have none: that of a copy is later than theirs.
static QString ProvenDateOf(const QString& edition)
{
    return LastChangeOf(edition).isEmpty() ? DateOf(edition) : DateToYYYYMMDD(GetDateAsPacked(edition));
}

// Whoever copies a disc may give its files today's date. The rows keep theirs. They also tell when only the
// prices are new, which lie in another file.
bool IsNewerEdition(const QString& a, const QString& b)
{
    // Nothing counts as newer than an edition without a date.
    if (DateOf(b).isEmpty())
        return false;
    // The last change of the rows decides first, even between editions with the same file. An
    // edition that lacks it compares as equal here and falls through to the next test.
    if (const int order = CompareLastChanges(a, b); order != 0)
        return order > 0;
    // Version and then date count only if the editions differ. A known version order overrules the
    // dates.
    const int order = CompareBeginnings(VersionOf(a), VersionOf(b));
    return !IsSameEdition(a, b) && (order != 0 ? order > 0 : ProvenDateOf(a) > ProvenDateOf(b));
}

// Only a file with another date is read.
static bool HoldsEdition(const QFileInfo& file, const QString& edition)
{
    static QHash<QString, QString> checksums;  // by path and mark
    // A different size rules the edition out without reading the file.
    if (!edition.startsWith(QString::number(file.size()) + u'-'))
        return false;
    // The key contains size and date, so a changed file gets a new entry and is read again. The
    // entries last as long as the process.
    QString& checksum = checksums[file.filePath() + MarkOf(file)];
    if (checksum.isEmpty())
        checksum = ReadContents(file);
    return !ContentsOf(edition).isEmpty() && CompareBeginnings(checksum, ContentsOf(edition)) == 0;
}

// An equal mark is enough; the checksum is needed only when size or date differs.
bool HoldsEdition(const QString& dataFolder, const QString& edition)
{
    const QFileInfo file = CatalogueFile(dataFolder);
    return file.exists() && (MarkOf(file) == MarkOf(edition) || HoldsEdition(file, edition));
}

// Leaves the checksum out, which spares reading the file. IsSameEdition then falls back on size
// and date for the result.
QString GetEditionIn(const QString& dataFolder, const QString& age)
{
    return EditionOf(CatalogueFile(dataFolder), {}, age);
}

// With equal last changes, the file itself has the final say: if it already holds the edition
// under another date, the folder is not behind.
bool HoldsEarlierEdition(const QString& dataFolder, const QString& editionThere, const QString& edition)
{
    return IsNewerEdition(edition, editionThere) &&
           (CompareLastChanges(edition, editionThere) != 0 || !HoldsEdition(dataFolder, edition));
}

// The earlier of the file's day and the day in the last change. For "1A2B0007", the digits "1A2B"
// are filled up to the stamp "1A2B0000" and turned into a date.
QDate GetDateOfData(const QString& edition)
{
    const QDate ofFile = DayOfFile(edition);
    const QString ofParts = LastChangeOf(edition).left(lengthOfDay);
    return ofParts.isEmpty() ? ofFile : std::min(ofFile, HexStampToDateTime(ofParts + "0000").date());
}

// Adds the days behind the first four digits: "1A2B0007" lies seven days after the date of the
// data.
QDate GetDateOfLastChange(const QString& edition)
{
    return GetDateOfData(edition).addDays(HexTextToInt(LastChangeOf(edition).mid(lengthOfDay)));
}

// Never later than the file's own day, even if the rows name a later one.
QDate GetDateAsPacked(const QString& edition)
{
    return std::min(DayOfFile(edition), GetDateOfLastChange(edition));
}

// Turns the stored form back into the usual one: "2701" becomes "1/2027", the conversion to a
// number dropping the leading zero.
QString GetVersionOfEdition(const QString& edition)
{
    const QString version = VersionOf(edition);
    return version.isEmpty() ? version : QString::number(version.mid(2).toInt()) + "/20" + version.left(2);
}

// While this file exists, the installation counts as unfinished, and its modification time serves
// as the installation time.
QString GetUnfinishedInstallationFile(const QString& dataFolder)
{
    return ToDiskPath(dataFolder + "/INSTALLATION.mark");
}

QString GetUnfinishedUpdateFile(const QString& projectFolder)
{
    return ToDiskPath(projectFolder + "/UPDATE.mark");
}

// Another process may have got the number since, so its name counts, too.
static QByteArray MarkOfProcess(const QByteArray& number)
{
    // The mark reads "host number name". It is empty if no process has this number, as its entry
    // under /proc is then missing.
    QFile name("/proc/" + QString::fromLatin1(number) + "/comm");
    return name.open(QFile::ReadOnly)
               ? QSysInfo::machineHostName().toUtf8() + ' ' + number + ' ' + name.readAll().trimmed()
               : QByteArray();
}

QByteArray MarkOfThisProcess() { return MarkOfProcess(QByteArray::number(getpid())); }

// Takes the process number from the second word of the file and builds the mark anew. Only an
// exact match counts, so a finished process, a reused number under another name or a file from
// another host all mean that no update is running.
bool IsUpdateRunning(const QString& projectFolder)
{
    QFile file(GetUnfinishedUpdateFile(projectFolder));
    const QByteArray mark = file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    return !mark.isEmpty() && mark == MarkOfProcess(mark.split(' ').value(1));
}

// A medium has no installation time, but an "Installer" beside its project file.
bool IsMedium(const TArvConfig& project)
{
    return GetInstallationTime(project).isEmpty() &&
           SafeFileExists(ToDiskPath(QFileInfo(project.GetProjectFileName()).path() + "/Installer"));
}

// A catalogue on a disc is known by its files, because another disc may lie there by now. Those of an
// installation may change as they are used.
QString GetCatalogueEdition(const TArvConfig& project)
{
    const QString noted = project.Read(keys::CatalogueEdition);
    const QString folder = ToDiskPath(project.Read(keys::AdsTableDataFolder));
    // If the folder cannot be reached, the noted edition is all there is to go by.
    if (!QFileInfo::exists(folder))
        return noted;
    // Without a noted edition, a medium or a folder that cannot be written to counts as a disc.
    // With one, the folder's place relative to the project decides.
    const bool isOnDisc = noted.isEmpty() ? IsMedium(project) || !CanWriteInDirectory(folder)
                                          : !IsInside(QFileInfo(project.GetProjectFileName()).path(), folder);
    const bool isUnfinished = QFileInfo::exists(GetUnfinishedInstallationFile(folder));
    const QFileInfo file = CatalogueFile(folder);
    // An empty mark means that the file is not consulted, and the noted edition stands.
    const QString mark = isOnDisc || isUnfinished ? MarkOf(file) : QString();
    // During an unfinished installation only an equal mark confirms the noted edition; the
    // checksum is not tried.
    const bool isAsNoted =
        mark.isEmpty() || mark == MarkOf(noted) || (!isUnfinished && HoldsEdition(file, noted));
    // A file that does not fit gives its bare mark, without checksum, change or version.
    return isAsNoted ? noted : mark;
}

QString GetInstallationTime(const TArvConfig& project)
{
    const QFileInfo unfinished(GetUnfinishedInstallationFile(project.Read(keys::AdsTableDataFolder)));
    return unfinished.exists() ? TextOf(unfinished.lastModified()) : project.Read(keys::InstallationTime);
}

static QDateTime TimeIn(const QString& text)
{
    QDateTime time = QDateTime::fromString(text, "yyyyMMddHHmmsszzz");
    // The text was written in UTC but is parsed as local time. This changes the label, not the
    // digits; a conversion would shift the time.
    time.setTimeSpec(Qt::UTC);
    return time;
}

QDateTime GetDateOfInstallation(const TArvConfig& project) { return TimeIn(GetInstallationTime(project)); }

// Keeps the first mark only, and only for local databases, where writing changes the catalogue's
// own file. It has to run before other writes, or the mark would describe the changed file.
void KeepMarkOfFile(TArvDbs& catalogue)
{
    if (catalogue.IsLocal() && catalogue.ReadKeyValue(storedMark).isEmpty())
        catalogue.WriteKeyValue(storedMark,
                                MarkOf(CatalogueFile(catalogue.GetConfig().Read(keys::AdsTableDataFolder))));
}

// Copies edition and time from the project into the database and adds name and identifier, which
// ReadOtherCatalogue compares later.
void NoteInstallation(TArvDbs& catalogue)
{
    const TArvConfig& project = catalogue.GetConfig();
    catalogue.WriteKeyValue(keys::CatalogueEdition.key, GetCatalogueEdition(project));
    catalogue.WriteKeyValue(keys::InstallationTime.key, GetInstallationTime(project));
    const auto [name, identifier] = NameOf(catalogue);
    catalogue.WriteKeyValue(storedIdentifier, identifier);
    catalogue.WriteKeyValue(storedName, name);
}

// A server's stored edition comes first, then what the project knows.
QString GetCatalogueEdition(TArvDbs& catalogue)
{
    if (const QString stored = ReadOnServer(catalogue, keys::CatalogueEdition); !stored.isEmpty())
        return stored;
    const TArvConfig& project = catalogue.GetConfig();
    const QString edition = GetCatalogueEdition(project);
    // An edition that differs from the noted one is the bare mark of the file. As a local file may
    // have been written to since, the mark kept from before replaces it, if there is one.
    const bool isMarkOfFile =
        catalogue.IsLocal() && !edition.isEmpty() && edition != project.Read(keys::CatalogueEdition);
    const QString kept = isMarkOfFile ? ReadStored(catalogue, storedMark) : QString();
    return kept.isEmpty() ? edition : kept;
}

QString GetInstallationTime(TArvDbs& catalogue)
{
    const QString stored = ReadOnServer(catalogue, keys::InstallationTime);
    return stored.isEmpty() ? GetInstallationTime(catalogue.GetConfig()) : stored;
}

QDateTime GetDateOfInstallation(TArvDbs& catalogue) { return TimeIn(GetInstallationTime(catalogue)); }

QDate GetDateOfEdition(TArvDbs& catalogue) { return GetDateAsPacked(GetCatalogueEdition(catalogue)); }

// Gives the identifier of a different catalogue stored on the server. Empty means either that it
// is the same catalogue or that no identifier is stored.
QString ReadOtherCatalogue(TArvDbs& server)
{
    const TCatalogueName stored = {ReadStored(server, storedName), ReadStored(server, storedIdentifier)};
    const TCatalogueName own = NameOf(server);
    const bool isSame = stored.identifier == own.identifier || AreEditionsOfOne(stored, own);
    return isSame ? QString() : stored.identifier;
}

bool HoldsThisEdition(TArvDbs& server)
{
    const QString stored = ReadStored(server, keys::CatalogueEdition.key);
    // Asks the configuration, not the database; the overload for a database could return the
    // stored edition and compare it with itself.
    const QString own = GetCatalogueEdition(server.GetConfig());
    return !stored.isEmpty() && IsSameEdition(stored, own) && !IsNewerEdition(own, stored) &&
           ReadOtherCatalogue(server).isEmpty();
}

// Without a stored edition the answer is false, since an empty edition has no date to be newer by.
bool HoldsNewerEdition(TArvDbs& server)
{
    return IsNewerEdition(ReadStored(server, keys::CatalogueEdition.key),
                          GetCatalogueEdition(server.GetConfig()));
}
