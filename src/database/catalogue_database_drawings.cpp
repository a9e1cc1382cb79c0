/*
 * Stores drawings and icons in the database, and writes them and the hotspots of drawings back to
 * files. A drawing is addressed by one TDrawingKey, which yields matching keys for POOL, where the
 * image is, and for LINKS, where its hotspots are. Both imports go through ImportFile, which fills
 * a row that already exists and does not add one. Reading an image consults LINKS too, since a
 * drawing with hotspots is handed out unturned.
 */
#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/text/translation.h"
#include "pictures/hotspot_files.h"
#include "pictures/picture_codecs.h"

bool HasPoolEntries(const TArvConfig& config) { return config.GetDataVersion() >= firstWith::PoolEntries; }

// Older data versions know a drawing only by number and version. Cutting the key to two fields
// relies on callers listing these two first.
static TArvKey ForDataVersion(TArvKey key, const TArvConfig& config)
{
    if (!HasPoolEntries(config))
        key.resize(2);
    return key;
}

TArvKey TDrawingKey::InPool(const TArvConfig& config) const
{
    return ForDataVersion({{POOL::P_IMAGES, number},
                           {POOL::P_VER, version},
                           {POOL::P_SPRACH, language},
                           {POOL::P_USAGE, usage}},
                          config);
}

// Leaves out language and usage in newer data versions too, so the key fits each variant of the
// drawing.
TArvKey TDrawingKey::InAllVariants() const { return {{POOL::P_IMAGES, number}, {POOL::P_VER, version}}; }

TArvKey TDrawingKey::InLinks(const TArvConfig& config) const
{
    return ForDataVersion({{LINKS::L_IMAGES, number},
                           {LINKS::L_VER, version},
                           {LINKS::L_SPRACH, language},
                           {LINKS::L_USAGE, usage}},
                          config);
}

// The row also gets the changes, and with them a new time stamp.
static bool ImportFile(TArvDbs& dbs, const QString& table, const TArvKey& key, const QString& field,
                       const QString& fileName, const TArvRecord& changes, QStringList* warnings)
{
    // Rows that belong to the update are refused before the transaction starts, so nothing has to
    // be undone.
    dbs.RefuseRowsOfUpdate(table, key);
    TArvTransaction transaction(dbs, {table});
    const bool hasRow = !dbs.OpenQuery(table, key).Eof();
    if (!hasRow && warnings)
        *warnings += TranslateText("!!Datensatz nicht gefunden!") + " " + key.front().value;
    // The file is loaded only into a row found above; a missing row ends in a warning and false.
    const bool isStored = hasRow && dbs.LoadBlobFromFile(table, key, field, fileName, warnings);
    // In import mode the row keeps its other values and its time stamp; only the blob is replaced.
    if (isStored && !dbs.ImportMode)
        dbs.UpdateRecord(table, key, changes);
    transaction.Commit();
    return isStored;
}

bool TArvDbs::ImportPoolImage(const TDrawingKey& drawing, const QString& fileName, QStringList* warnings)
{
    TArvRecord changes;
    const QString extension = ExtractExtNoDot(fileName);
    if (GetConfig().GetDataVersion() >= firstWith::ImageTypes)
        changes.SetValue(POOL::P_IMGTYPE, IsGearExtension(extension) ? extension : QString());
    return ImportFile(*this, POOL, drawing.InPool(GetConfig()), POOL::P_DATA, fileName, changes, warnings);
}

bool TArvDbs::ImportIcon(const QString& icon, const QString& fileName, QStringList* warnings)
{
    // An icon has no further fields to change, but outside import mode the empty record still goes
    // to UpdateRecord for the time stamp.
    return ImportFile(*this, ICONS, {{ICONS::I_ICON, icon}}, ICONS::I_DATA, fileName, {}, warnings);
}

bool TArvDbs::SavePoolImageToFile(const TDrawingKey& drawing, const QString& fileName, int* turnToUpright)
{
    // No file is written if the image is missing. If it was unturned, turnToUpright tells the
    // caller how to turn it for viewing.
    const std::optional<QByteArray> image = ReadPoolImage(drawing, turnToUpright);
    if (image)
        WriteTextToFile(fileName, *image);
    return image.has_value();
}

std::optional<QByteArray> TArvDbs::ReadPoolImage(const TDrawingKey& drawing, int* turnToUpright)
{
    const std::optional<QByteArray> image = ReadBlob(POOL, drawing.InPool(GetConfig()), POOL::P_DATA, true);
    const QByteArray asStored = WithoutTurning(image.value_or(QByteArray()));
    const bool isTurned = image && asStored != *image;
    // An image without turning, or one without hotspots, goes out just as it was stored. In these
    // cases turnToUpright is not written, so the caller must set it beforehand.
    if (!isTurned || !RecordExists(LINKS, drawing.InLinks(GetConfig())))
        return image;
    if (turnToUpright)
        *turnToUpright = FindTurnOfSideways(*image);
    return asStored;
}

bool TArvDbs::SaveIconToFile(const QString& icon, const QString& fileName)
{
    return SaveBlobToFile(ICONS, {{ICONS::I_ICON, icon}}, ICONS::I_DATA, fileName, true);
}

void TArvDbs::ExportLinks(const TDrawingKey& drawing, const QString& fileName)
{
    const std::optional<TArvRecord> pool = ReadRecord(POOL, drawing.InPool(GetConfig()));
    if (pool && IsGearExtension(pool->GetValue(POOL::P_IMGTYPE)))
        return;  // such a drawing holds its hotspots, and the side file has no room for their units
    THotSpotLinksArray links;
    // Only the first character of L_ART goes into the side file. A drawing without rows in LINKS
    // still gets a file, with an empty list.
    for (const TArvRecord& row : ReadRecords(LINKS, drawing.InLinks(GetConfig())))
        links.AddSenRow(row.GetValue(LINKS::L_TEXT), row.GetValue(LINKS::L_ART).left(1),
                        row.GetValue(LINKS::L_KOORD_L), row.GetValue(LINKS::L_KOORD_O),
                        row.GetValue(LINKS::L_KOORD_R), row.GetValue(LINKS::L_KOORD_U));
    WriteSenFile(fileName, links);
}

void TArvDbs::ExportImageLinks(const TDrawingKey& drawing, const QString& fileName)
{
    // Passes only number and version on; language and usage keep their defaults.
    ExportLinks({drawing.number, drawing.version}, fileName);
}
