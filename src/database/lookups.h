// Small questions to the catalogue that its view, the searches, the prints and the orders share.
#pragma once

#include "configuration/parts_list_description.h"
#include "database/drawing_key.h"
#include "database/katalog_rows.h"
#include "sql/query.h"

class TArvConfig;
class TArvDbs;

inline const QString wholeCatalogueCaption = "!!Gesamter Katalog";

// As trees show it. Without a caption of its own, the top is the whole catalogue, and others have their
// number.
QString GetAssemblyCaption(TArvDbs& dbs, const TAssemblyKey& assembly, const QString& language,
                           const TAssemblyKey& top = {catalogueRoot});
// The default text for the root, and for an assembly without a header.
QString GetNodeCaptionByKeys(TArvDbs& dbs, const TAssemblyKey& assembly, const QString& language,
                             const QString& defaultText,
                             const TStuecklistenDescription* description = nullptr);

// The rows of IMAGES in the order in which an assembly's sheets are counted.
TArvRecords ReadSheetsOfAssembly(TArvDbs& dbs, const TAssemblyKey& assembly, bool useFilter);
TDrawingKey DrawingOfSheet(const TArvRecord& sheet, const QString& language = {});

inline const QString usage3D = "3D";  // of a drawing

struct TPoolImageInfo
{
    enum TVariant
    {
        SpatialInLanguage = 1,
        Spatial = 2,  // for all languages
        FlatInLanguage = 4,
        Flat = 8
    };

    int variants = 0;  // that the drawing has; none below data version 3.6
    QString usage;     // these are of the variant that fits best
    QString language;
    QString imageType;
};

// The language and the usage of the key are wishes.
TPoolImageInfo GetPoolImageInfo(TArvDbs& dbs, const TDrawingKey& wanted);

// A free name in the folder, or in the temporary one. The extension "?" stands for the drawing's own.
QString GetDrawingFileName(TArvDbs& dbs, const TDrawingKey& drawing, const QString& extension,
                           const QString& folder);
inline QString GetDrawingFileNameSimple(TArvDbs& dbs, const TDrawingKey& drawing, const QString& extension,
                                        const QString& folder)
{
    return GetDrawingFileName(dbs, {drawing.number, drawing.version}, extension, folder);
}

TStuecklistenFelder BuildPartsListFieldsOfTable(const QString& table,
                                                const TArvConfig& config);                   // but for blobs
bool IsTextFieldKind(const TArvConfig& config, const QString& table, const QString& field);  // of any length

// The table's share of a row whose columns are the fields.
TArvRecord ReadQueryRowIntoRecord(const TArvDbsQuery& query, const QString& table,
                                  const TStuecklistenFelder& fields);
void FilterRecordsIfActive(TArvDbs& dbs, const QString& table, TArvRecords& records);
int NextOrderLineNumber(TArvDbs& dbs, const QString& orderId, const QString& user);
