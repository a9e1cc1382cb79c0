/*
 * Looks into local SQLite catalogues to tell what they hold, whether they are damaged and when
 * they last changed. Each look unlocks the file with its password, connects to the address that
 * this gives, asks its questions and closes again. Failures of the database are logged and turned
 * into a plain answer, so callers get false or an empty result instead of an exception.
 * ReadCatalogue does this for the functions that read data, which pass it their queries as a
 * lambda.
 */
#include "drivers/catalogue_file.h"

#include "configuration/built_in_tables.h"
#include "drivers/enciphered_file.h"
#include "drivers/local_engine.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/text.h"

#include <QFileInfo>

// Quotes are told from a catalogue by what is missing: the file has tables, but no KATALOG among
// them.
bool HoldsQuotes(const QString& path)
{
    const QFileInfo file(path);
    if (file.fileName().compare(catalogueFileName, Qt::CaseInsensitive) != 0 || file.size() == 0)
        return false;
    try {
        const auto unlocked = TEncipheredFile::Unlock(path, {});
        if (!unlocked)
            return false;
        TSqlConnection connection("QSQLITE");
        connection.Open(unlocked->Address());
        QStringList tables;
        for (const QStringList& row : connection.ReadRows("select name from sqlite_master"))
            tables += row[0];
        // A database without any table is neither, so it doesn't count as quotes.
        return !tables.isEmpty() && !tables.contains(KATALOG, Qt::CaseInsensitive);
    } catch (const NqException& error) {
        LogFailure(error);
        return false;
    }
}

// A copy that was broken off may have its full size, with zeros for all that was still to come. Unused pages
// may be zeros too, and perhaps the last one of a picture.
static bool EndsTooEarly(const QString& path, TSqlConnection& connection)
{
    const auto read = [&](const QString& pragma) {
        return connection.ReadRows("pragma " + pragma).at(0).at(0).toLongLong();
    };
    const qint64 pageSize = read("page_size");
    // With 3 unused pages, up to 4 zero pages at the end are normal, and only a fifth makes the
    // file count as broken off. The loop below therefore goes one page further than this number.
    const qint64 mostZeroPages = read("freelist_count") + 1;
    const QByteArray zeros(pageSize, 0);
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        return false;
    // Goes backwards from the end and stops at the first page that isn't all zeros, so a whole
    // file costs little reading. A file with fewer pages than that ends in a failed seek, and so
    // in false.
    for (qint64 page = 1; page <= mostZeroPages + 1; ++page)
        if (!file.seek(file.size() - page * pageSize) || file.read(pageSize) != zeros)
            return false;
    return true;
}

// SQLite also reports lost space and the like, which hides no row.
static bool HasUnreadablePages(TSqlConnection& connection)
{
    const auto report = connection.ReadRows("pragma quick_check");
    // Only these two messages count as damage; any other line of the report is passed over.
    return std::ranges::any_of(report, [](const QStringList& row) {
        return row[0].contains("btreeInitPage") || row[0].contains("overflow list length");
    });
}

bool IsDamagedCatalogue(const QString& path, const QString& password, TDamageSearch search)
{
    if (QFileInfo(path).size() == 0)  // a missing one would be made
        return false;
    try {
        const auto unlocked = TEncipheredFile::Unlock(path, password);
        if (!unlocked)
            return false;
        TSqlConnection connection("QSQLITE");
        connection.Open(unlocked->Address());
        // SQLite doesn't read a file just because it is opened. This query makes it do so, so that
        // a broken header or a file that is no database shows at the latest here.
        connection.ReadRows("select count(*) from sqlite_master");
        return search == TDamageSearch::AllPages ? HasUnreadablePages(connection)
                                                 : EndsTooEarly(path, connection);
    } catch (const NqException& error) {  // on a disc, a whole one may fail to open, too
        LogFailure(error);
        // Other errors, such as a file that can't be opened, say nothing about its content.
        return error.Text().contains("malformed") || error.Text().contains("not a database");
    }
}

// Gives nothing when the file is missing or damaged, or has another password.
template <typename TRead>
static std::invoke_result_t<TRead, TSqlConnection&> ReadCatalogue(const QString& path,
                                                                  const QString& password, TRead read)
{
    if (QFileInfo(path).size() == 0)
        return {};
    try {
        const auto unlocked = TEncipheredFile::Unlock(path, password);
        if (!unlocked)
            return {};
        // Declared after unlocked, so that it is destroyed first and the connection closes while
        // the unlocked file still exists.
        TSqlConnection connection("QSQLITE");
        connection.Open(unlocked->Address());
        return read(connection);
    } catch (const NqException& error) {
        LogFailure(error);
        return {};
    }
}

QStringList ReadDocumentPlaces(const QString& catalogueFile, const QString& password)
{
    // The condition also drops rows where the place is NULL, since a comparison with NULL is not
    // true in SQL.
    return ReadCatalogue(catalogueFile, password, [](TSqlConnection& connection) {
        QStringList places;
        for (const QStringList& row :
             connection.ReadRows("select distinct " + DOKU::D_FILE + " from " + DOKU + " where " +
                                 DOKU::D_FILE + " <> '' order by " + DOKU::D_FILE))
            places += row[0];
        return places;
    });
}

// Data before version 2.5 have none.
static bool HasStamps(TSqlConnection& connection, const QString& table)
{
    const QString columns = "pragma_table_info('" + table + "')";
    // A table that doesn't exist has no columns here either, so ReadNewestStamp skips it instead
    // of failing.
    return !connection.ReadRows("select name from " + columns + " where lower(name) = 't_stamp'").empty();
}

static QString ReadNewestStamp(const QString& path, const QString& password, const QStringList& tables)
{
    return ReadCatalogue(path, password, [&](TSqlConnection& connection) {
        QString newest;
        for (const QString& table : tables) {
            if (!HasStamps(connection, table))
                continue;
            // Stamps are compared as texts, which fits their order in time only while all have the
            // same length. Hence the condition; a longer or shorter one could win wrongly.
            for (const QStringList& row :
                 connection.ReadRows("select max(t_stamp) from " + table + " where length(t_stamp) = 8"))
                newest = std::max(newest, row[0]);
        }
        return newest;
    });
}

// The drawings themselves are left out: SQLite would read them all to find the stamps behind them.
QString ReadLastChange(const QString& catalogueFile, const QString& password, const QString& priceFile)
{
    // The first four of the eight digits are the day.
    const QString ofParts = ReadNewestStamp(catalogueFile, password, {KATALOG, MAT}).left(4);
    if (ofParts.isEmpty())
        return {};
    // An empty result is less than any stamp, so a missing price file doesn't hide the changes in
    // the catalogue.
    const QString ofOthers = std::max(ReadNewestStamp(catalogueFile, password, {SPRACHE, IMAGES, DOKU}),
                                      ReadNewestStamp(priceFile, {}, {PREISE}));
    // With parts from day 2A10 and a newest text from 2A13, the difference is 3 and the result
    // 2A10003. If the others are older, the difference is negative and becomes 0; above 4095 it
    // stays at fff, so that three digits suffice.
    const int daysLater = HexTextToInt(ofOthers.left(4)) - HexTextToInt(ofParts);
    return ofParts + WideFormat("%.3x", {std::clamp(daysLater, 0, 0xFFF)});
}
