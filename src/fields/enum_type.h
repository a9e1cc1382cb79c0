// TDataTypeEnum: shows the token of an enumeration as its caption, its picture or both.
#pragma once

#include "configuration/data_versions.h"
#include "fields/enumerations.h"
#include "fields/stored_type.h"

// A token that its field's enumeration lacks is shown as it is stored. Cell and inline texts are always
// wrapped. Each enumeration is read once, so changes show after ClearCache.
class TDataTypeEnum : public TDataTypeStored
{
public:
    bool IsActive() const
    {
        return DataVersion() >= firstWith::Enumerations;
    }  // older catalogues have no enumerations
    void ClearCache() { m_cache.Clear(); }

    QString GetEnumName(const QString& table, const QString& field) const;          // empty when it has none
    std::shared_ptr<const TEnumValue> GetEnumValue(const QString& enumName) const;  // none when unreadable
    QByteArray ReadIconData(const QString& enumName, const QString& token) const;
    bool SaveIconToFile(const QString& enumName, const QString& token, const QString& fileName) const;

    TNqBitmap PaintValue(const TFieldValue& value, TPaintOptions options) const override;
    TNqBitmaps PaintValues(const TFieldValue& value, bool thumbnail) const override;  // one at most
    QString GetCellText(const TFieldValue& value, const QString& language, bool wrap) const override;
    QString GetInlineText(const TFieldValue& value, const QString& language, bool wrap) const override;
    QString GetExportText(const TFieldValue& value, const QString& language, bool wrap,
                          TExportFiles& files) const override;
    QString GetPrintText(const TFieldValue& value, const QString& language) const override;
    QSize Measure(const QFont& font, const TFieldValue& value, const QString& language,
                  bool thumbnail) const override;

private:
    std::shared_ptr<const TEnumValue> EnumOf(const TFieldValue& value) const;
    std::shared_ptr<const TEnumEntry> FindEnumEntry(const TFieldValue& value) const;

    mutable TEnums m_cache;
};
