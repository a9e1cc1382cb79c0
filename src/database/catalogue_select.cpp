/*
 * Adds the joins, columns and conditions that the catalogue's searches are put together from, and
 * runs none of them. StartFrom empties the select and sets its main table; the rest is then
 * appended to the lists of the base class. StartFrom also settles whether texts are matched by
 * their field, so it has to come before any text join. A join must use the same alias as the
 * columns and conditions that read it.
 */
#include "database/catalogue_select.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "foundation/text/patterns.h"

static const QString upperFunction = "upper";
// Texts may have accents, wide letters and other dashes than a keyboard gives.
static const QString plainFunction = "plain";

TPriceChoice GetCurrentPriceChoice(const TArvDbs& dbs)
{
    return {GetCurrentCurrency(dbs.GetConfig()), dbs.GetPriceCountry()};
}

// AddSearchFields takes an empty alias as the sign that a field gets no column.
QString TDovRelSqlSelect::TAliases::Of(const QString& table) const
{
    const QHash<QString, QString> aliases = {
        {KATALOG, katalog}, {MAT, material}, {INFO, "i"}, {ZUSATZ, "z"}, {PREISE, "p"}};
    return aliases.value(table);
}

void TDovRelSqlSelect::StartFrom(const QString& table, const TArvDbs* dbs)
{
    Clear();
    mainTable = table;
    // Without a database the text joins name the field, as for a catalogue that has S_FELD.
    m_textsNameTheirField = !dbs || dbs->GetConfig().GetDataVersion() >= firstWith::TextsByField;
}

TSqlCondition& TDovRelSqlSelect::AddJoin(TSqlJoinType type, const QString& source, const QString& table,
                                         const QString& alias, TFieldPairs fields)
{
    joins.push_back({type, table, alias, {}});
    // The returned reference points into the list of joins. Further conditions have to go in
    // before the next join is added, which may move the entries.
    TSqlJoin& join = joins.back();
    for (const auto& [ofSource, ofTable] : fields)
        join.on.AddFieldCondition({source, ofSource}, "=", {join.ReferenceName(), ofTable});
    return join.on;
}

void TDovRelSqlSelect::AddMaterialJoin(const QString& source, const QString& alias)
{
    AddJoin(TSqlJoinType::LeftOuter, source, MAT, alias,
            {{KATALOG::K_MATNR, MAT::M_MATNR}, {KATALOG::K_MVER, MAT::M_VER}});
}

void TDovRelSqlSelect::AddInfoJoin(const QString& source, const QString& alias)
{
    AddJoin(
        TSqlJoinType::LeftOuter, source, INFO, alias,
        {{KATALOG::K_VARI, INFO::I_VARI}, {KATALOG::K_VER, INFO::I_VER}, {KATALOG::K_LFDNR, INFO::I_LFDNR}});
}

void TDovRelSqlSelect::AddChildAssemblyJoin(const QString& source, const QString& alias)
{
    // A header row names itself in both pairs. A position with K_SACH "A1" and K_SVER "0" needs
    // the row that has "A1" and "0" on both sides; with the first two pairs alone, the positions
    // of that assembly would come too.
    AddJoin(TSqlJoinType::LeftOuter, source, KATALOG, alias,
            {{KATALOG::K_SACH, KATALOG::K_VARI},
             {KATALOG::K_SVER, KATALOG::K_VER},
             {KATALOG::K_SACH, KATALOG::K_SACH},
             {KATALOG::K_SVER, KATALOG::K_SVER}});
}

void TDovRelSqlSelect::AddAdditionalDataJoin(const QString& source, const QString& alias)
{
    // Joined by K_SACH and K_SVER, so the data are those of the part at the position, not of the
    // assembly that it lies in.
    AddJoin(TSqlJoinType::LeftOuter, source, ZUSATZ, alias,
            {{KATALOG::K_SACH, ZUSATZ::Z_VARI}, {KATALOG::K_SVER, ZUSATZ::Z_VER}});
}

void TDovRelSqlSelect::AddPriceJoin(const TArvDbs& dbs, const QString& material, const QString& alias,
                                    const TPriceChoice& prices)
{
    TSqlCondition& on = AddJoin(TSqlJoinType::LeftOuter, material, PREISE, alias,
                                {{MAT::M_MATNR, PREISE::P_MATNR}, {MAT::M_VER, PREISE::P_MVER}});
    // Currency and country belong to the join and not to where: a material without such a price
    // keeps its row, with empty price columns.
    on.AddValueCondition({alias, PREISE::P_WKZ}, "=", prices.currency);
    if (dbs.GetConfig().GetDataVersion() >= firstWith::PriceCountries)
        on.AddValueCondition({alias, PREISE::P_IDKEY}, "=", prices.country);
}

void TDovRelSqlSelect::AddTextJoin(const QString& table, const QString& source, const QString& alias,
                                   const QString& field, const QString& language, bool upper)
{
    const QString function = upper ? upperFunction : QString();
    // Language and field are conditions of the join, so a row without a text in this language is
    // not lost. The field keeps out a text with the same number that belongs to another field.
    TSqlCondition& on =
        AddJoin(TSqlJoinType::LeftOuter, source, SPRACHE, alias, {{field, SPRACHE::S_TEXTNR}});
    on.AddFunctionCondition(function, {alias, SPRACHE::S_SPRACH}, "=", language);
    if (m_textsNameTheirField)
        on.AddFunctionCondition(function, {alias, SPRACHE::S_FELD}, "=", JoinTableField(table, field));
}

void TDovRelSqlSelect::AddDocumentLinkTextJoin(const QString& source, const QString& alias,
                                               const QString& field, const QString& language)
{
    AddTextJoin(DOKULINK, source, alias, field, language);
}

void TDovRelSqlSelect::AddMaterialByTextJoin(const QString& texts, const QString& alias, const QString& field)
{
    AddJoin(TSqlJoinType::Left, texts, MAT, alias, {{SPRACHE::S_TEXTNR, field}});
}

void TDovRelSqlSelect::AddDocumentLinkUsageJoin(const QString& source, const QString& alias)
{
    AddJoin(TSqlJoinType::LeftOuter, source, DOKULINK, alias,
            {{DOKULINK::D_SPRACH, DOKULINK::D_VSPRACH},
             {DOKULINK::D_KNOTEN, DOKULINK::D_VKNOTEN},
             {DOKULINK::D_KNVER, DOKULINK::D_VKNVER}});
}

// The same rows as TArvDbs::FillPartsListValues finds for a position.
void TDovRelSqlSelect::AddJoinsOfFields(const TArvDbs& dbs, const TStuecklistenFelder& fields,
                                        const TAliases& aliases, const TPriceChoice& prices)
{
    // BuildAssemblyPartSearchSelect may have joined the materials under this alias already; a
    // second join would use the alias twice.
    const bool hasMaterial = std::ranges::count(joins, aliases.material, &TSqlJoin::alias) > 0;
    if (fields.HasTable(INFO))
        AddInfoJoin(aliases.katalog, aliases.Of(INFO));
    // Prices are found by the material's key, so they need this join even if no field of MAT is
    // wanted.
    if (!hasMaterial && (fields.HasTable(MAT) || fields.HasTable(PREISE)))
        AddMaterialJoin(aliases.katalog, aliases.material);
    if (fields.HasTable(PREISE))
        AddPriceJoin(dbs, aliases.material, aliases.Of(PREISE), prices);
    if (fields.HasTable(ZUSATZ))
        AddAdditionalDataJoin(aliases.katalog, aliases.Of(ZUSATZ));
}

TSqlField TDovRelSqlSelect::AddPartsListField(const QString& alias, const TStuecklistenFeld& field)
{
    TSqlField column = {alias, field.GetFieldName()};
    if (field.isMultiLanguage) {
        // The count of joins, taken before the new one is added, makes the alias unique: with two
        // joins there it is "s2", and the next text gets a higher number.
        column = {"s" + QString::number(joins.size()), SPRACHE::S_BENENN};
        AddTextJoin(field.GetTableName(), alias, column.table, field.GetFieldName(), field.language);
    }
    selectList += column;
    return column;
}

bool TDovRelSqlSelect::IsTextKindField(TArvDbs& dbs, const QString& table, const QString& field)
{
    const std::optional<TFieldInfo> info = dbs.GetFieldInfo(table, field);
    return !info || info->kind == TDataType::Text || info->kind == TDataType::Boolean;
}

// A pattern fits what the user sees, which is the caption of an enumeration's token.
QStringList TDovRelSqlSelect::TokensShownAs(TArvDbs& dbs, const TStuecklistenFeld& field,
                                            const QString& pattern)
{
    const auto description = dbs.GetConfig().GetDataBaseDescription();
    const TArvDataBaseField* described = description->FindFieldByKey(field.key);
    // Without wildcards the value is compared with the stored token only, and captions are not
    // searched.
    if (!described || described->DataType() != TDataType::Enumeration || !HasWildcards(pattern))
        return {};
    QStringList tokens;
    const QString enumName = dbs.GetEnumNameOfField(field.key);
    for (const QString& token : dbs.GetEnumTokens(enumName))
        if (MatchesWildcard(dbs.GetEnumText(enumName, token, dbs.GetConfig().GetDatabaseLanguage()), pattern,
                            Qt::CaseInsensitive, true))
            tokens += token;
    return tokens;
}

TSqlField TDovRelSqlSelect::AddPlainSearchField(TArvDbs& dbs, const QString& alias,
                                                const TStuecklistenFeld& field, const QString& value,
                                                bool skipStamp)
{
    const TSqlField column = {alias, field.GetFieldName()};
    selectList += column;
    // The column is selected in any case. An empty value adds no condition, nor does a value for
    // the time stamp if skipStamp is set.
    if (!value.isEmpty() && !(skipStamp && column.field == KATALOG::T_STAMP)) {
        const bool isText = IsTextKindField(dbs, field.GetTableName(), column.field);
        // The alternatives get a condition of their own, so that their "or" stays within it. If
        // "Scr*" fits the captions of tokens 3 and 7, the column may be like "Scr*" or equal 3 or
        // 7, while the other conditions must still hold.
        TSqlCondition fits;
        fits.AddFunctionCondition(isText ? plainFunction : QString(), column, "like", value);
        for (const QString& token : TokensShownAs(dbs, field, value))
            fits.AddValueCondition(column, "=", token, TSqlConnector::Or);
        where.AddCondition(fits);
    }
    return column;
}

TSqlField TDovRelSqlSelect::AddSearchFieldWithAlias(TArvDbs& dbs, const QString& alias,
                                                    const TStuecklistenFeld& field, const QString& value)
{
    if (!field.isMultiLanguage)
        return AddPlainSearchField(dbs, alias, field, value, true);
    const TSqlField text = AddPartsListField(alias, field);
    AddTextPattern(text, value);
    return text;
}

void TDovRelSqlSelect::AddTextValueField(const QString& textAlias, const QString& value)
{
    selectList.AddField(textAlias, SPRACHE::S_BENENN);
    AddTextPattern(selectList.back(), value);
}

void TDovRelSqlSelect::AddTextPattern(const TSqlField& text, const QString& value)
{
    // Two quotes ask for rows without a text: it is empty, or null because a left join found none.
    // A lone "*" is compared without the plain function, and an empty value asks nothing.
    if (value == u"''") {
        TSqlCondition hasNoText;
        hasNoText.AddValueCondition(text, "=", {});
        hasNoText.AddIsNullCondition(text, TSqlConnector::Or);
        where.AddCondition(hasNoText);
    } else if (!value.isEmpty()) {
        where.AddFunctionCondition(value == u"*" ? QString() : plainFunction, text, "like", value);
    }
}

void TDovRelSqlSelect::AddEqualsCondition(const QString& table, const QString& field, const QString& value)
{
    where.AddValueCondition({table, field}, "=", value);
}

void TDovRelSqlSelect::AddHeaderCondition(const QString& katalog, bool isHeader)
{
    TSqlCondition header;
    header.AddFieldCondition({katalog, KATALOG::K_VARI}, "=", {katalog, KATALOG::K_SACH});
    header.AddFieldCondition({katalog, KATALOG::K_VER}, "=", {katalog, KATALOG::K_SVER});
    // The negation covers both pairs together. A row with "A1" in K_VARI and K_SACH, but "0" in
    // K_VER and "1" in K_SVER, is therefore a position and no header.
    header.isNot = !isHeader;
    where.AddCondition(header);
}

// Names the table itself and no alias, so KATALOG must be in the select under its own name.
void TDovRelSqlSelect::AddAssemblyCondition(const TAssemblyKey& assembly)
{
    AddEqualsCondition(KATALOG, KATALOG::K_VARI, assembly.number);
    AddEqualsCondition(KATALOG, KATALOG::K_VER, assembly.version);
}
