// TVisObject: shows the value of any catalogue field as its type and its settings want it. Grids, forms and
// printing ask this object and know nothing about types themselves.
#pragma once

#include "fields/enum_type.h"
#include "fields/picture_type.h"

#include <QPixmap>

class TArvDataBaseDescription;
enum class TNqFieldKind;

// Until it has a configuration and a database, it gives no texts and no pictures. A field that is not
// described holds plain texts.
class TVisObject
{
public:
    TVisObject();
    ~TVisObject();

    void SetConfig(const TArvConfig* config);  // neither of them is owned
    void SetDatabase(TArvDbs* database);
    void Setup(const TArvConfig& config, TArvDbs& database);  // both, and Refresh
    void Refresh();  // when the description of the database, enumerations or icons may have changed
    bool IsReady() const { return m_config && m_database; }

    // None for a field that is not described.
    std::optional<TDataType> GetFieldType(const QString& table, const QString& field) const;
    std::optional<TDataType> GetFieldTypeByKey(const QString& key) const;  // "TABLE.FIELD"
    static TNqFieldKind GetColumnKind(std::optional<TDataType> type);

    // The value with the settings of its field, and the type that shows it.
    struct TTypedValue
    {
        const TDataTypePlain& type;
        TFieldValue value;
    };
    TTypedValue LoadTypeSettings(const QString& table, const QString& field, const QString& value,
                                 const TArvDataBaseDescription* description = nullptr) const;

    // Texts; TDataTypePlain tells them apart. A description that is given stands for the catalogue's.
    QString GetEditText(const QString& value) const;
    QString GetCellText(const QString& table, const QString& field, const QString& value,
                        const QString& language, const TArvDataBaseDescription* description = nullptr) const;
    QString FormatFieldValue(const QString& table, const QString& field, const QString& value,
                             const QString& language,
                             const TArvDataBaseDescription* description = nullptr) const
    {
        return GetCellText(table, field, value, language, description);
    }
    QString GetInlineText(const QString& table, const QString& field, const QString& value,
                          const QString& language, bool wrap,
                          const TArvDataBaseDescription* description = nullptr) const;
    QString GetPrintText(const QString& table, const QString& field, const QString& value,
                         const QString& language) const;  // the value while the object is not ready

    // Prices. For other fields, the first two are empty, none is on request, and the others give the value.
    QString FormatPriceValue(const QString& table, const QString& field, const QString& value) const;
    QString StripPriceValue(const QString& table, const QString& field, const QString& value) const;
    bool IsPriceOnRequest(const QString& table, const QString& field, const QString& value) const;
    // An amount with its own currency, which the user need not have chosen
    QString FormatPriceInCurrency(const QString& table, const QString& field, const QString& value,
                                  const QString& currency) const;
    // Where the field's settings leave the currency out.
    QString AppendCurrency(const QString& table, const QString& field, const QString& value) const;

    // Pictures. The value of a field that is neither yes/no nor an enumeration is the key of an icon.
    TNqBitmap PaintValue(const QString& table, const QString& field, const QString& value,
                         TPaintOptions options = {}) const;
    TNqBitmap PaintIcons(const QString& key, TPaintOptions options = {}) const;
    // For a source in HTML: what grids and hints are given to ask for their pictures.
    QPixmap GetValueBitmap(const QString& source, TPaintOptions options = {}) const;
    TNqBitmap PaintPrintReference(const QString& digits) const;  // those between the two "#"
    void DeletePictureFromCache(const QString& key) { m_picture.DeleteFromCache(key); }

    // Lists of icon keys: a picture for each, also for a key that has none. Enumerations give no list.
    TNqBitmaps PaintValueList(const QString& table, const QString& field, const QString& values,
                              bool thumbnail = false) const;
    TNqBitmaps PaintValueListByKey(const QString& key, const QString& values, bool thumbnail = false) const;
    TNqBitmap PaintValueImages(const QString& values, int gap, bool thumbnail,
                               const QColor& background) const;
    QString GetPictureCellText(const QString& values) const;
    // None unless the field shows its icons in an order of its own.
    std::optional<QStringList> GetPictureOrder(const QString& table, const QString& field) const;

    struct TImageHit
    {
        int index = -1;  // no picture lies there
        int left = 0;
        QString hint = {};
    };
    TImageHit GetImageAtPos(const QString& table, const QString& field, const QString& value, int x,
                            const QString& language, bool thumbnail = false) const;

private:
    TNqBitmap PaintSource(const QString& source, TPaintOptions options) const;
    const TDataTypePlain& TypeOf(TDataType type) const;

    const TArvConfig* m_config = nullptr;
    TArvDbs* m_database = nullptr;
    std::shared_ptr<const TArvDataBaseDescription> m_description;  // as it was at the last Refresh

    TDataTypePlain m_plain;
    TDataTypePrice m_price;
    TDataTypeBoolean m_boolean;
    TDataTypePicture m_picture;
    TDataTypeEnum m_enum;
};
