// Enumerations: the tokens that a field may hold, each with its captions and perhaps a picture.
#pragma once

#include "pictures/bitmaps.h"
#include "sql/record.h"

#include <QHash>
#include <memory>

class TArvDbs;

enum class TEnumShowMode
{
    Text,
    Icon,
    IconAndText
};

struct TEnumEntry
{
    QString token;
    TArvMultiSprache texts;
    TEnumShowMode showMode = TEnumShowMode::Text;
    TNqBitmap image;  // its hint is the caption, where that is not shown beside it
    TNqBitmap thumbnail;

    bool HasImage() const { return image.HasImage(); }
    qint64 GetDataSize() const { return image.image.sizeInBytes() + thumbnail.image.sizeInBytes(); }
};

// TEnumValue: one enumeration. Tokens are compared exactly.
class TEnumValue
{
public:
    int Count() const { return int(m_entries.size()); }
    int IndexOfToken(const QString& token) const { return m_indexes.value(token, -1); }
    bool HasToken(const QString& token) const { return m_indexes.contains(token); }
    const TEnumEntry* FindEntry(const QString& token) const;
    TNqBitmap PaintEntry(int index, bool thumbnail) const;  // no image outside the list
    TNqBitmap PaintToken(const QString& token, bool thumbnail) const
    {
        return PaintEntry(IndexOfToken(token), thumbnail);
    }
    qint64 GetDataSize() const;  // of the pictures

    // The index of the token; one that is there already stays as it is.
    int AddEntry(const QString& token, const TArvMultiSprache& texts, TEnumShowMode showMode,
                 const TNqBitmap& image);

private:
    std::vector<TEnumEntry> m_entries;
    QHash<QString, int> m_indexes;
};

// TEnums: the enumerations that have been read, and which fields have them.
class TEnums
{
public:
    void AddFieldLink(const QString& table, const QString& field, const QString& enumName);
    QString GetEnumNameOfField(const QString& table, const QString& field) const;  // empty when unknown

    void AddEnum(const QString& name, TEnumValue enumeration);  // replaces the one of that name
    std::shared_ptr<const TEnumValue> FindEnum(const QString& name) const { return m_enums.value(name); }

    qint64 GetDataSize() const;
    void Clear() { *this = {}; }

private:
    QHash<QString, QString> m_links;  // by "TABLE.FIELD"
    QHash<QString, std::shared_ptr<const TEnumValue>> m_enums;
};

// Rows with E_TOKEN and its caption S_BENENN. The first reads the main database only; without a language, it
// gives a row for each, which also has S_SPRACH and E_SHOWICON.
TArvRecords ReadEnumRows(TArvDbs& database, const QString& enumName, const QString& language);
TArvRecords ReadEnumRowsFromLists(TArvDbs& database, const QString& enumName, const QString& language);
// With those of an update, and in the order in which people look for them.
TArvRecords ReadEnumCaptions(TArvDbs& database, const QString& enumName, const QString& language);

QByteArray ReadEnumIconData(TArvDbs& database, const QString& enumName, const QString& token);
TEnumValue LoadEnum(TArvDbs& database, const QString& enumName);
