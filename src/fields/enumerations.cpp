/*
 * Loads enumerations from the catalogue and keeps them in memory, with captions in each language
 * and decoded pictures. LoadEnum gathers the rows by token, then reads the icon of each token that
 * shows one and adds the entry. While an update database is active, rows and captions are fetched
 * through the database's own lookups; otherwise a single joined select brings both.
 * ReadEnumCaptions makes the same choice for lists that need captions only, and sorts the result.
 */
#include "fields/enumerations.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "fields/picture_files.h"

#include <map>

namespace {

struct TStoredToken
{
    QString showIcon;
    TArvMultiSprache texts;
};

using TStoredTokens = std::map<QString, TStoredToken>;

// Serves both as the key for LoadTexts and as the S_FELD condition of the join, so the two ways of
// reading find the same captions.
QString CaptionField() { return JoinTableField(ENUM, ENUM::E_TEXT); }

TStoredTokens ReadTokensWithUpdate(TArvDbs& database, const QString& enumName)
{
    TStoredTokens tokens;
    // Each row costs a further lookup for its texts, unlike ReadTokensAtOnce, where the join
    // delivers them.
    for (const TArvRecord& row : database.ReadRecords(ENUM, {{ENUM::E_NAME, enumName}})) {
        tokens[row.GetValue(ENUM::E_TOKEN)] = {
            row.GetValue(ENUM::E_SHOWICON), database.LoadTexts(CaptionField(), row.GetValue(ENUM::E_TEXT))};
    }
    return tokens;
}

TStoredTokens ReadTokensAtOnce(TArvDbs& database, const QString& enumName)
{
    TStoredTokens tokens;
    for (const TArvRecord& row : ReadEnumRows(database, enumName, {})) {
        // A token has a row for each language of its caption, and they all meet in one map
        // element: two languages give two rows but one token.
        TStoredToken& token = tokens[row.GetValue(ENUM::E_TOKEN)];
        token.showIcon = row.GetValue(ENUM::E_SHOWICON);
        // The left join gives a token without captions a single row with no language. The token is
        // kept, with no texts.
        if (const QString language = row.GetValue(SPRACHE::S_SPRACH); !language.isEmpty())
            token.texts.SetText(language, row.GetValue(SPRACHE::S_BENENN));
    }
    return tokens;
}

TEnumShowMode ShowModeOf(const QString& stored)
{
    // Whatever is neither "1" nor "2", an empty value included, means caption only.
    return stored == "1"   ? TEnumShowMode::Icon
           : stored == "2" ? TEnumShowMode::IconAndText
                           : TEnumShowMode::Text;
}

}  // namespace

const TEnumEntry* TEnumValue::FindEntry(const QString& token) const
{
    // The pointer leads into m_entries, so a later AddEntry may invalidate it. Enumerations held
    // by TEnums are const and no longer grow.
    return HasToken(token) ? &m_entries[size_t(IndexOfToken(token))] : nullptr;
}

TNqBitmap TEnumValue::PaintEntry(int index, bool thumbnail) const
{
    // This also catches the -1 that PaintToken passes on for an unknown token.
    if (index < 0 || index >= Count())
        return {};
    const TEnumEntry& entry = m_entries[size_t(index)];
    return thumbnail ? entry.thumbnail : entry.image;
}

qint64 TEnumValue::GetDataSize() const
{
    qint64 size = 0;
    for (const TEnumEntry& entry : m_entries)
        size += entry.GetDataSize();
    return size;
}

int TEnumValue::AddEntry(const QString& token, const TArvMultiSprache& texts, TEnumShowMode showMode,
                         const TNqBitmap& image)
{
    // The first entry of a token wins: texts, mode and picture of a repeated one are ignored, and
    // indexes handed out earlier stay valid.
    if (HasToken(token))
        return IndexOfToken(token);
    TNqBitmap hinted = image;
    hinted.texts = texts;
    // Only a picture that stands alone needs its caption as a hint. This must happen before the
    // thumbnail is made from the same copy.
    if (showMode != TEnumShowMode::Icon)
        hinted.texts.ClearTexts();
    m_entries.push_back({token, texts, showMode, hinted, MakeThumbnail(hinted)});
    // Counts after the entry has been appended, so the first one gets index 0.
    return m_indexes[token] = Count() - 1;
}

void TEnums::AddFieldLink(const QString& table, const QString& field, const QString& enumName)
{
    m_links[JoinTableField(table, field)] = enumName;
}

QString TEnums::GetEnumNameOfField(const QString& table, const QString& field) const
{
    return m_links.value(JoinTableField(table, field));
}

void TEnums::AddEnum(const QString& name, TEnumValue enumeration)
{
    // Replacing an enumeration does not disturb those who still hold the former one, as their
    // shared pointer keeps it alive.
    m_enums[name] = std::make_shared<const TEnumValue>(std::move(enumeration));
}

qint64 TEnums::GetDataSize() const
{
    // Only pictures are counted, so enumerations of mere captions add nothing towards the cache
    // limit.
    qint64 size = 0;
    for (const auto& enumeration : m_enums)
        size += enumeration->GetDataSize();
    return size;
}

TArvRecords ReadEnumRows(TArvDbs& database, const QString& enumName, const QString& language)
{
    TSqlSelect select;
    select.mainTable = ENUM;
    select.selectList.AddField(ENUM, ENUM::E_TOKEN);
    select.selectList.AddField(SPRACHE, SPRACHE::S_BENENN);
    select.where.AddValueCondition({ENUM, ENUM::E_NAME}, "=", enumName);

    TSqlJoin captions = {TSqlJoinType::Left, SPRACHE, {}, {}};
    captions.on.AddFieldCondition({SPRACHE, SPRACHE::S_TEXTNR}, "=", {ENUM, ENUM::E_TEXT});
    // Text numbers are matched together with the field they belong to, so that an equal number
    // under another field brings in no foreign caption.
    captions.on.AddValueCondition({SPRACHE, SPRACHE::S_FELD}, "=", CaptionField());
    if (language.isEmpty()) {
        select.selectList.AddField(SPRACHE, SPRACHE::S_SPRACH);
        select.selectList.AddField(ENUM, ENUM::E_SHOWICON);
    } else {
        // The language belongs to the join and not to the where clause, which would drop each
        // token that lacks a caption in it. This way the token stays, with an empty caption.
        captions.on.AddValueCondition({SPRACHE, SPRACHE::S_SPRACH}, "=", language);
    }
    select.joins.push_back(captions);

    TArvRecords rows;
    for (TArvDbsQuery query = database.OpenSelect(select); !query.Eof(); query.Next())
        rows.Add(query.ReadQueryRecord());
    return rows;
}

TArvRecords ReadEnumRowsFromLists(TArvDbs& database, const QString& enumName, const QString& language)
{
    TArvRecords rows;
    for (const QString& token : database.GetEnumTokens(enumName)) {
        TArvRecord row;
        row.SetValue(ENUM::E_TOKEN, token);
        // The rows carry the same two fields as those of ReadEnumRows for a given language, so
        // callers need not know which way was taken.
        row.SetValue(SPRACHE::S_BENENN, database.GetEnumText(enumName, token, language));
        rows.Add(row);
    }
    return rows;
}

TArvRecords ReadEnumCaptions(TArvDbs& database, const QString& enumName, const QString& language)
{
    TArvRecords rows = database.IsUpdateDataBaseActive() ? ReadEnumRowsFromLists(database, enumName, language)
                                                         : ReadEnumRows(database, enumName, language);
    // The token decides between equal captions, so their order does not depend on how the rows
    // were read.
    rows.SortByKinds({{SPRACHE::S_BENENN, TSortKind::Natural}, {ENUM::E_TOKEN, TSortKind::Natural}});
    return rows;
}

QByteArray ReadEnumIconData(TArvDbs& database, const QString& enumName, const QString& token)
{
    const TArvKey key = {{ENUM::E_NAME, enumName}, {ENUM::E_TOKEN, token}};
    // A missing icon becomes an empty array, so callers cannot tell it from an empty one.
    return database.ReadBlob(ENUM, key, ENUM::E_ICONDATA, true).value_or(QByteArray());
}

TEnumValue LoadEnum(TArvDbs& database, const QString& enumName)
{
    const TStoredTokens tokens = database.IsUpdateDataBaseActive() ? ReadTokensWithUpdate(database, enumName)
                                                                   : ReadTokensAtOnce(database, enumName);
    TEnumValue enumeration;
    // The map is ordered by token, so the entries' indexes follow that order and not the order of
    // the rows.
    for (const auto& [token, stored] : tokens) {
        const TEnumShowMode showMode = ShowModeOf(stored.showIcon);
        // Tokens in Text mode skip the icon, which saves a database read for each of them.
        const TNqBitmap image = showMode == TEnumShowMode::Text
                                    ? TNqBitmap()
                                    : LoadPictureBytes(ReadEnumIconData(database, enumName, token));
        enumeration.AddEntry(token, stored.texts, showMode, image);
    }
    return enumeration;
}
