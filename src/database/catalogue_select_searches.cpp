/*
 * Puts whole searches together from the joins and conditions of catalogue_select.cpp. A search for
 * parts looks for a driver, the field of materials that it can begin with, and starts from the
 * texts or materials of that field. Without a driver, or within one assembly, it starts from the
 * positions. The driver is recognised by its address, so all steps must work on the same search
 * object. Where names are returned, they stand in the order of the columns.
 */
#include "configuration/built_in_tables.h"
#include "database/catalogue_select.h"
#include "database/document_links.h"

// What a search begins with: the first text of materials that is searched, else their first field that is.
static const TStuecklistenFeld* FindDriver(const TPartSearch& search)
{
    const TStuecklistenFeld* first = nullptr;
    for (int i = 0; i < search.fields.Count(); ++i) {
        const TStuecklistenFeld& field = search.fields.GetItem(i);
        // Where the list of values is shorter than that of the fields, value(i) gives an empty
        // text, so such a field is passed over.
        if (field.GetTableName() != MAT || search.values.value(i).isEmpty())
            continue;
        if (field.isMultiLanguage)
            return &field;
        if (!first)
            first = &field;
    }
    return first;
}

void TDovRelSqlSelect::AddTextsOfField(const TStuecklistenFeld& field)
{
    AddEqualsCondition(SPRACHE, SPRACHE::S_SPRACH, field.language);
    if (m_textsNameTheirField)
        AddEqualsCondition(SPRACHE, SPRACHE::S_FELD, field.key);
}

QStringList TDovRelSqlSelect::AddSearchFields(TArvDbs& dbs, const TPartSearch& search,
                                              const TAliases& aliases, const TStuecklistenFeld* driver)
{
    AddJoinsOfFields(dbs, search.fields, aliases, search.prices);
    QStringList names;
    for (int i = 0; i < search.fields.Count(); ++i) {
        const TStuecklistenFeld& field = search.fields.GetItem(i);
        // A plain driver is read from the main table itself, other fields of materials through the
        // join to the position.
        const QString alias = &field == driver && mainTable == MAT ? MAT : aliases.Of(field.GetTableName());
        if (alias.isEmpty())
            continue;
        // The texts of the driver are in the select already, so they need no further join.
        if (&field == driver && field.isMultiLanguage)
            AddTextValueField(SPRACHE, search.values.value(i));
        else
            AddSearchField(dbs, alias, field, search.values.value(i));
        names += field.GetFieldName();
    }
    return names;
}

QStringList TDovRelSqlSelect::BuildPartsListSearchSelect(TArvDbs& dbs, const TPartSearch& search)
{
    StartFrom(KATALOG, &dbs);
    AddHeaderCondition(KATALOG, false);
    return AddSearchFields(dbs, search, {KATALOG, "m"});
}

QString TDovRelSqlSelect::StartFromMaterials(const TArvDbs& dbs, const TStuecklistenFeld& driver)
{
    StartFrom(driver.isMultiLanguage ? SPRACHE : MAT, &dbs);
    if (!driver.isMultiLanguage)
        return MAT;
    AddTextsOfField(driver);
    AddMaterialByTextJoin(SPRACHE, "m", driver.GetFieldName());
    return "m";
}

bool TDovRelSqlSelect::BuildMaterialSearchSelect(TArvDbs& dbs, const TPartSearch& search)
{
    const TStuecklistenFeld* driver = FindDriver(search);
    // Returns before StartFrom, so the select stays as it was.
    if (!driver)
        return false;
    const QString material = StartFromMaterials(dbs, *driver);
    for (const QString& field : {MAT::M_MATNR, MAT::M_VER})
        selectList.AddField(material, field);
    for (int i = 0; i < search.fields.Count(); ++i) {
        const TStuecklistenFeld& field = search.fields.GetItem(i);
        if (&field == driver && field.isMultiLanguage)
            AddTextValueField(SPRACHE, search.values.value(i));
        else if (field.GetTableName() == MAT && !field.isMultiLanguage && !search.values.value(i).isEmpty())
            AddSearchField(dbs, material, field, search.values.value(i));
    }
    return true;
}

QStringList TDovRelSqlSelect::BuildPartSearchSelect(TArvDbs& dbs, const TPartSearch& search,
                                                    bool excludeHeaders,
                                                    const std::optional<TAssemblyKey>& onlyIn)
{
    // excludeHeaders makes no difference here, as the search in one assembly leaves headers out in
    // any case.
    if (onlyIn)
        return BuildAssemblyPartSearchSelect(dbs, search, *onlyIn);
    const TStuecklistenFeld* driver = FindDriver(search);
    if (!driver)
        return BuildPartsListSearchSelect(dbs, search);

    // StartFromMaterials is an argument and so runs before the join is added, which matters
    // because it empties the select. The inner join drops materials that no position uses.
    AddJoin(TSqlJoinType::Inner, StartFromMaterials(dbs, *driver), KATALOG, "k",
            {{MAT::M_MATNR, KATALOG::K_MATNR}, {MAT::M_VER, KATALOG::K_MVER}});
    if (excludeHeaders)
        AddHeaderCondition("k", false);
    // "m" may be taken by the materials found from a text, so those joined to the positions are
    // "m1".
    return AddSearchFields(dbs, search, {"k", "m1"}, driver);
}

QStringList TDovRelSqlSelect::BuildAssemblyPartSearchSelect(TArvDbs& dbs, const TPartSearch& search,
                                                            const TAssemblyKey& assembly)
{
    const TStuecklistenFeld* driver = FindDriver(search);
    StartFrom(KATALOG, &dbs);
    if (driver)
        AddMaterialJoin(KATALOG, "m");
    if (driver && driver->isMultiLanguage) {
        // Joined without an alias, since AddTextsOfField and AddSearchFields refer to SPRACHE by
        // its table name.
        AddJoin(TSqlJoinType::LeftOuter, "m", SPRACHE, {}, {{driver->GetFieldName(), SPRACHE::S_TEXTNR}});
        AddTextsOfField(*driver);
    } else if (driver) {
        // The last join is still that of the materials. A position without a material cannot fit
        // the driver's pattern, so it may drop out here.
        joins.back().type = TSqlJoinType::Inner;
    }
    AddHeaderCondition(KATALOG, false);
    AddAssemblyCondition(assembly);
    return AddSearchFields(dbs, search, {KATALOG, "m"}, driver);
}

void TDovRelSqlSelect::AddTextConditions(const TStuecklistenFelder& fields, const QStringList& values,
                                         const QString& language)
{
    StartFrom(SPRACHE);
    AddEqualsCondition(SPRACHE, SPRACHE::S_SPRACH, language);
    // Each field pairs its key with its own pattern, and one pair that fits is enough.
    TSqlCondition alternatives;
    for (int i = 0; i < fields.Count(); ++i) {
        TSqlCondition text;
        text.AddValueCondition({SPRACHE, SPRACHE::S_FELD}, "=", fields.GetItem(i).key);
        text.AddFunctionCondition("upper", {SPRACHE, SPRACHE::S_BENENN}, "like", values.value(i));
        alternatives.AddCondition(text, TSqlConnector::Or);
    }
    // Without fields, all texts of the language are selected.
    if (fields.Count() > 0)
        where.AddCondition(alternatives);
}

QStringList TDovRelSqlSelect::BuildUnreferencedDocumentLinkSelect(const TStuecklistenFelder& fields)
{
    const TSqlField opener = {"dlverw", DOKULINK::D_VKNOTEN};
    StartFrom(DOKULINK);
    AddDocumentLinkUsageJoin(DOKULINK, opener.table);
    QStringList names;
    for (const TStuecklistenFeld& field : fields)
        names += AddPartsListField(DOKULINK, field).field;
    // Null in this column means that the join found no link. One that was found cannot have null
    // there, since the join compared this column as equal.
    selectList += opener;
    where.AddIsNullCondition(opener);
    for (const QString& field :
         {DOKULINK::D_SPRACH, DOKULINK::D_KNOTEN, DOKULINK::D_KNVER, DOKULINK::D_LFDNR})
        if (fields.FindByTableField(DOKULINK, field))
            orderBy.AddField(DOKULINK, field);
    return names << opener.field;
}

QStringList TDovRelSqlSelect::BuildOrphanDocumentLinkSelect(const TStuecklistenFelder& fields)
{
    // This begins anew, so the condition on the top node has to come after it.
    const QStringList names = BuildUnreferencedDocumentLinkSelect(fields);
    TSqlCondition top;
    top.AddValueCondition({DOKULINK, DOKULINK::D_KNOTEN}, "=", topDocumentNode);
    top.AddValueCondition({DOKULINK, DOKULINK::D_KNVER}, "=", {});
    // Negates both conditions together, so a node with the same name but another version stays in.
    top.ToggleNot();
    where.AddCondition(top);
    return names;
}
