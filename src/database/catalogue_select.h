// TDovRelSqlSelect: a select that knows how the catalogue's tables belong together. It builds the searches
// for parts, texts and document links; TArvDbs::OpenSelect runs them, on the main database only.
#pragma once

#include "configuration/parts_list_description.h"
#include "database/hierarchies.h"
#include "sql/sql_model.h"

class TArvDbs;

struct TPriceChoice
{
    QString currency;
    QString country;
};

TPriceChoice GetCurrentPriceChoice(const TArvDbs& dbs);

struct TPartSearch
{
    TStuecklistenFelder fields;  // those with texts name their language
    QStringList values;          // a pattern for each field; an empty one asks nothing, "''" asks for no text
    TPriceChoice prices = {};
};

// Texts are joined by S_FELD, which catalogues have from data version 2 on. The builders that are given the
// database do without it for older ones.
//
// Implemented in a file a duty: catalogue_select.cpp, catalogue_select_searches.cpp.
class TDovRelSqlSelect : public TSqlSelect
{
public:
    // Left joins. The source is a table of the select or its alias.
    void AddMaterialJoin(const QString& source, const QString& alias);
    void AddInfoJoin(const QString& source, const QString& alias);
    void AddChildAssemblyJoin(const QString& source, const QString& alias);  // the header of (K_SACH, K_SVER)
    void AddAdditionalDataJoin(const QString& source, const QString& alias);
    void AddPriceJoin(const TArvDbs& dbs, const QString& material, const QString& alias,
                      const TPriceChoice& prices);
    void AddTextJoin(const QString& table, const QString& source, const QString& alias, const QString& field,
                     const QString& language, bool upper = false);
    void AddDocumentLinkTextJoin(const QString& source, const QString& alias, const QString& field,
                                 const QString& language);
    void AddMaterialByTextJoin(const QString& texts, const QString& alias, const QString& field);
    void AddDocumentLinkUsageJoin(const QString& source,
                                  const QString& alias);  // the links that open its node

    // Each adds a column, which it returns, and a condition unless the value is empty. The column of a field
    // with texts is the text, through a join of its own.
    TSqlField AddPartsListField(const QString& alias, const TStuecklistenFeld& field);
    TSqlField AddPlainSearchField(TArvDbs& dbs, const QString& alias, const TStuecklistenFeld& field,
                                  const QString& value, bool skipStamp);
    TSqlField AddSearchFieldWithAlias(TArvDbs& dbs, const QString& alias, const TStuecklistenFeld& field,
                                      const QString& value);
    void AddSearchField(TArvDbs& dbs, const QString& alias, const TStuecklistenFeld& field,
                        const QString& value)
    {
        AddSearchFieldWithAlias(dbs, alias, field, value);
    }
    void AddTextValueField(const QString& textAlias, const QString& value);
    void AddEqualsCondition(const QString& table, const QString& field, const QString& value);
    static bool IsTextKindField(TArvDbs& dbs, const QString& table, const QString& field);  // has an upper()

    // All of the following begin anew, and those with a result return the field names of their columns.
    void AddTextConditions(const TStuecklistenFelder& fields, const QStringList& values,
                           const QString& language);

    // Positions with the fields of KATALOG, MAT, INFO, ZUSATZ and PREISE; other fields get no column.
    QStringList BuildPartsListSearchSelect(TArvDbs& dbs, const TPartSearch& search);
    // The same, beginning with the texts or the materials where those are searched; only then may headers
    // stay in.
    QStringList BuildPartSearchSelect(TArvDbs& dbs, const TPartSearch& search, bool excludeHeaders,
                                      const std::optional<TAssemblyKey>& onlyIn = {});
    // The keys of the materials that fit; false, and nothing is built, when nothing is asked of materials.
    bool BuildMaterialSearchSelect(TArvDbs& dbs, const TPartSearch& search);
    QStringList BuildAssemblyPartSearchSelect(TArvDbs& dbs, const TPartSearch& search,
                                              const TAssemblyKey& assembly);

    // The links whose node no other link opens; the second leaves out those of the top node.
    QStringList BuildUnreferencedDocumentLinkSelect(const TStuecklistenFelder& fields);
    QStringList BuildOrphanDocumentLinkSelect(const TStuecklistenFelder& fields);

protected:
    struct TAliases
    {
        QString katalog;
        QString material;

        QString Of(const QString& table) const;  // empty for one that positions are not joined with
    };

    void StartFrom(const QString& table, const TArvDbs* dbs = nullptr);
    void AddHeaderCondition(const QString& katalog, bool isHeader);
    void AddAssemblyCondition(const TAssemblyKey& assembly);
    void AddJoinsOfFields(const TArvDbs& dbs, const TStuecklistenFelder& fields, const TAliases& aliases,
                          const TPriceChoice& prices);

private:
    using TFieldPairs = std::initializer_list<std::pair<QString, QString>>;

    // Where the first field of each pair, in the source, equals the second. Returns the condition.
    TSqlCondition& AddJoin(TSqlJoinType type, const QString& source, const QString& table,
                           const QString& alias, TFieldPairs fields);
    static QStringList TokensShownAs(TArvDbs& dbs, const TStuecklistenFeld& field, const QString& pattern);
    void AddTextPattern(const TSqlField& text, const QString& value);
    void AddTextsOfField(const TStuecklistenFeld& field);
    QString StartFromMaterials(const TArvDbs& dbs, const TStuecklistenFeld& driver);  // returns their alias
    QStringList AddSearchFields(TArvDbs& dbs, const TPartSearch& search, const TAliases& aliases,
                                const TStuecklistenFeld* driver = nullptr);

    bool m_textsNameTheirField = true;
};
