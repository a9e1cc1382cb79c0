#include "imports/prices/price_files.h"

#include "database/catalogue_database.h"
#include "exchange/archive.h"
#include "foundation/files/paths.h"
#include "foundation/text/text.h"
#include "imports/imports_keys.h"
#include "imports/prices/price_import.h"
#include "imports/prices/price_importer.h"

#include <QFileInfo>
#include <algorithm>

static QString NameOfPriceFile(const TArvConfig& config)
{
    const QString list = config.Read(keys::PriceFileName);
    const QString name =
        config.Read(keys::PriceFileIsPacked) ? ExtractFileNameWithoutExt(list, true) + ".zip" : list;
    return config.Read(keys::PriceFileHasLanguage) ? config.GetViewerLanguage() + u'_' + name : name;
}

QString PriceFileIn(const TArvConfig& config, const QString& place)
{
    if (place.isEmpty())
        return NameOfPriceFile(config);
    const bool isFile = !QFileInfo(place).suffix().isEmpty();
    return isFile ? place : ExcludeTrailingSlash(place) + u'/' + NameOfPriceFile(config);
}

// It has the name that the catalogue expects; with "*", any file of an archive is one.
static bool IsPriceFile(const TArvConfig& config, const TArchiveEntry& entry)
{
    const QString expected = config.Read(keys::PriceFileName);
    const QString name = entry.name.section(u'/', -1);
    return entry.kind == TArchiveEntry::File &&
           (expected.contains(u'*') ? !name.startsWith(u'.')  // such as those of a Mac
                                    : WideCompareText(name, expected) == 0);
}

// Of two prices of a part, that of the later file counts. So a correction, which has less than half of the
// prices, follows the whole lists, whatever its name and date are. Files without prices are left out.
static QStringList WithCorrectionsLast(TArvDbs& catalogue, const QStringList& files)
{
    QList<int> counts;
    for (const QString& file : files)
        counts += TFormImportPreise::CountPrices(catalogue, file);
    const int most = std::ranges::max(counts);
    QStringList lists, corrections;
    for (qsizetype i = 0; i < files.size(); ++i)
        if (counts[i] > 0)
            (2 * counts[i] < most ? corrections : lists) += files[i];
    return lists + corrections;
}

QStringList UnpackPriceFile(TArvDbs& catalogue, const QString& archive, const QString& folder,
                            const TUnpackProgress& onProgress)
{
    bool isStopped = false;
    const auto unpack = [&](const std::function<bool(const TArchiveEntry&)>& isWanted) {
        constexpr qint64 maximumSize = qint64(1) << 30;  // many times the longest price list
        return UnpackArchive(
            archive, folder, isWanted,
            [&](const TArchiveEntry& entry, qint64 done) {
                isStopped = onProgress && !onProgress(entry, done);
                return !isStopped;
            },
            maximumSize);
    };
    QStringList tables;
    const QStringList files = unpack([&](const TArchiveEntry& entry) {
        if (entry.kind == TArchiveEntry::File && IsLikePriceList(entry.name))
            tables += entry.name;
        return IsPriceFile(catalogue.GetConfig(), entry);
    });
    if (!files.isEmpty() || tables.isEmpty() || isStopped)
        return files;
    // The maker may name the lists that he sends by their months or countries, and add a letter.
    const QStringList lists = unpack([&](const TArchiveEntry& entry) { return tables.contains(entry.name); });
    return lists.size() > 1 ? WithCorrectionsLast(catalogue, lists) : lists;
}
