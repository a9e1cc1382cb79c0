// TDataTypePicture: shows a list of keys as the pictures that the table ICONS holds for them.
#pragma once

#include "fields/stored_type.h"

#include <QHash>

// TPictureElements: the icons that have been read, by their names.
class TPictureElements
{
public:
    int Count() const { return int(m_elements.size()); }
    bool Contains(const QString& name) const { return m_elements.contains(name); }
    qint64 GetDataSize() const { return m_dataSize; }                 // without the thumbnails
    TNqBitmap LoadBitmap(const QString& name, bool thumbnail) const;  // no image for another name

    void StoreBitmap(const TNqBitmap& bitmap);  // replaces the one of its name
    void DeleteByName(const QString& name);
    void Clear() { *this = {}; }

private:
    struct TPictureElement
    {
        TNqBitmap picture;
        TNqBitmap thumbnail;
    };

    QHash<QString, TPictureElement> m_elements;
    qint64 m_dataSize = 0;
};

// Each key is looked up once, also one that has no icon. Inline texts are always wrapped.
class TDataTypePicture : public TDataTypeStored
{
public:
    void ClearCache() { m_cache.Clear(); }
    void DeleteFromCache(const QString& key) { m_cache.DeleteByName(key); }

    TNqBitmap GetPicture(const QString& key, TPaintOptions options) const;  // with its hints
    bool SaveIconToFile(const QString& key, const QString& fileName) const;

    TNqBitmap PaintValue(const TFieldValue& value, TPaintOptions options) const override;  // of one key
    TNqBitmaps PaintValues(const TFieldValue& value, bool thumbnail) const override;       // one a key
    QString GetCellText(const TFieldValue& value, const QString& language, bool wrap) const override;
    QString GetInlineText(const TFieldValue& value, const QString& language, bool wrap) const override;
    QString GetExportText(const TFieldValue& value, const QString& language, bool wrap,
                          TExportFiles& files) const override;
    QString GetPrintText(const TFieldValue& value, const QString& language) const override;
    QSize Measure(const QFont& font, const TFieldValue& value, const QString& language,
                  bool thumbnail) const override;

private:
    mutable TPictureElements m_cache;
};
