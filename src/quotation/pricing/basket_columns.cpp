/*
 * Decides which columns a basket shows for quotes and for orders, and under which captions. A
 * column starts as a table, a field and a width; AddBasketFieldSettings turns it into a setting
 * with the help of the two database descriptions, and AddCaptions fills in captions that are still
 * empty. ReadBasketFields prefers the list stored in the catalogue, while PrintedBasketFields fits
 * the default columns to what a given order contains. FieldsOf(mode) gives the field names that
 * belong to a quote or to an order.
 */
#include "quotation/pricing/basket_columns.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/translation.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/item_calculation.h"
#include "quotation/records/quotation_tables.h"

// The order of the columns matters beyond the display: PrintedBasketFields goes through them and
// inserts its extra columns next to the quantity and the price.
const std::vector<TStuecklistenFeldRec>& DefaultQuoteBasketFields()
{
    static const std::vector<TStuecklistenFeldRec> columns = {{ORDERITEM, ORDERITEM::OI_ISQUOTE, 4, true},
                                                              {MAT, MAT::M_BESTNR, 12},
                                                              {MAT, MAT::M_TEXTNR, 20},
                                                              {ORDERITEM, ORDERITEM::OI_QQUANTU, 8, true},
                                                              {ORDERITEM, ORDERITEM::OI_QITEMPRICE, 12},
                                                              {ORDERITEM, ORDERITEM::OI_QPRICE, 12}};
    return columns;
}

const std::vector<TStuecklistenFeldRec>& DefaultOrderBasketFields()
{
    static const std::vector<TStuecklistenFeldRec> columns = {{ORDERITEM, ORDERITEM::OI_ISORDER, 4, true},
                                                              {MAT, MAT::M_BESTNR, 12},
                                                              {MAT, MAT::M_TEXTNR, 20},
                                                              {ORDERITEM, ORDERITEM::OI_OQUANTU, 8, true},
                                                              {ORDERITEM, ORDERITEM::OI_OPACKSIZE, 12},
                                                              {ORDERITEM, ORDERITEM::OI_OQUANT, 8},
                                                              {ORDERITEM, ORDERITEM::OI_OITEMPRICE, 12},
                                                              {ORDERITEM, ORDERITEM::OI_OPRICE, 12}};
    return columns;
}

void AddBasketFieldSettings(const TArvConfig& catalogue, const TArvConfig& quotation,
                            TStuecklistenFelder& fields, const std::vector<TStuecklistenFeldRec>& columns)
{
    const auto catalogueFields = catalogue.GetDataBaseDescription();
    const auto quotationFields = quotation.GetDataBaseDescription();
    for (const TStuecklistenFeldRec& column : columns) {
        // The catalogue's description comes first, so its captions and language setting win where
        // both databases have the field.
        const TArvDataBaseField* field = catalogueFields->FindField(column.table, column.field);
        if (!field)
            field = quotationFields->FindField(column.table, column.field);
        if (field)
            fields.Add({.key = JoinTableField(column.table, column.field),
                        .caption = field->captions,
                        .width = column.width,
                        .isStandardWidth = false,
                        .isMultiLanguage = field->isMultiLanguage,
                        .isEditable = column.isEditable});
    }
}

// All columns of a list are of the quote, or all of the order, and need not say so. Others keep the caption
// of their field.
static QString ShortCaptionOf(const QString& key, TOrderMode mode)
{
    // The names are those of the given mode. A field of the other mode, or one without an entry
    // here, gives an empty string, and AddCaptions then leaves the caption of the field.
    const TOrderItemFields& fields = FieldsOf(mode);
    const QHash<QString, QString> captions = {
        {fields.included, mode == TOrderMode::Quote ? u"Q"_qs : u"O"_qs},
        {fields.itemPrice, "!!Einzelpreis"},
        {fields.packagePrice, "!!Packungspreis"},
        {fields.itemTax, "!!Steuer %"},
        {fields.packSize, "!!Packungsgröße"},
        {fields.enteredQuantity, "!!Menge"},
        {fields.quantity, "!!Liefermenge"},
        {fields.packageCount, "!!Packungen"},
        {fields.discount, "!!Rabatt/Aufschlag"},
        {fields.limit, "!!Grenze"},
        {fields.price, "!!Preis"}};
    const TTableField name = SplitTableField(key);
    return name.table == ORDERITEM ? captions.value(name.field) : QString();
}

// A catalogue has no captions for the fields of the quotation database, and neither has one that is new.
static void AddCaptions(TStuecklistenFelder& fields, TOrderMode mode)
{
    TArvDataBaseDescription description;
    DeclareQuotationTables(description);
    SetQuotationFieldCaptions(description);
    for (TStuecklistenFeld& column : fields) {
        // A caption that is already there wins, such as one stored in the catalogue. Code that
        // wants the short captions must therefore empty the old ones first, as MakeFields does.
        if (!column.caption.IsEmpty())
            continue;
        if (const TArvDataBaseField* field = description.FindFieldByKey(column.key))
            column.caption = field->captions;
        // Replaces the caption just taken from the field, language by language, each text
        // translated for its own language and not for the current one.
        if (const QString caption = ShortCaptionOf(column.key, mode); !caption.isEmpty())
            for (const QString& language : TArvConfig::GetSelectableLanguages())
                column.caption.SetText(language, TranslateText(caption, language));
    }
}

TStuecklistenFelder ReadStoredBasketFields(const TArvConfig& catalogue, TOrderMode mode)
{
    TStuecklistenFelder fields = catalogue.ReadStuecklistenFelder(keys::KeysOf(mode).basketFields);
    AddCaptions(fields, mode);
    return fields;
}

static const std::vector<TStuecklistenFeldRec>& DefaultFields(TOrderMode mode)
{
    return mode == TOrderMode::Quote ? DefaultQuoteBasketFields() : DefaultOrderBasketFields();
}

static TStuecklistenFelder MakeFields(const TArvConfig& catalogue, const TArvConfig& quotation,
                                      TOrderMode mode, const std::vector<TStuecklistenFeldRec>& columns)
{
    TStuecklistenFelder fields;
    AddBasketFieldSettings(catalogue, quotation, fields, columns);
    // AddBasketFieldSettings has filled in the long captions of the fields. Without emptying them,
    // AddCaptions would pass over these columns and their short captions would never appear.
    // Columns of other tables keep what their database says.
    for (TStuecklistenFeld& field : fields)
        if (field.GetTableName() == ORDERITEM)
            field.caption = {};
    AddCaptions(fields, mode);
    return fields;
}

TStuecklistenFelder ReadBasketFields(const TArvConfig& catalogue, const TArvConfig& quotation,
                                     TOrderMode mode)
{
    // A stored list is taken as a whole: the default columns are not mixed in, even if it has just
    // one column.
    const TStuecklistenFelder stored = ReadStoredBasketFields(catalogue, mode);
    return stored.Count() > 0 ? stored : MakeFields(catalogue, quotation, mode, DefaultFields(mode));
}

TStuecklistenFelder PrintedBasketFields(const TArvConfig& catalogue, const TArvConfig& quotation,
                                        TOrderMode mode, const TOrder& order)
{
    // Items that are not included have no say in which columns appear. One included item with a
    // discount, a pack size above 1 or a changed quantity is enough to bring in the column for the
    // whole document.
    const TOrderItemFields& names = FieldsOf(mode);
    bool hasDiscount = false;
    bool hasPackages = false;
    bool hasWholePackages = false;
    for (int i = 0; i < order.Basket.Count(); ++i) {
        const TBasketItemCalcData& item = order.Basket.GetItem(i).Calc(mode);
        hasDiscount |= item.IsIncluded() && item.HasDiscount(order.GetCalculationRules(mode));
        hasPackages |= item.IsIncluded() && item.GetPackSize() > 1;
        hasWholePackages |= item.IsIncluded() && item.GetQuantity() != item.GetEnteredQuantity();
    }
    std::vector<TStuecklistenFeldRec> columns;
    for (const TStuecklistenFeldRec& column : DefaultFields(mode)) {
        // Pushed before the price itself, so that the discount stands between the item price and
        // the price it leads to.
        if (column.field == names.price && hasDiscount)
            columns.push_back({ORDERITEM, names.discount, 8});
        const bool isOfPackages = column.field == names.packSize || column.field == names.quantity;
        // The column that says whether an item is included is left out. Pack size and delivered
        // quantity go too, unless some included item comes in packs of more than one. An order
        // with a discount but no packs thus ends with entered quantity, item price, discount and
        // price.
        if (column.field != names.included && (hasPackages || !isOfPackages))
            columns.push_back(column);
        // The default columns of an order already have the delivered quantity, so adding it there
        // would show it twice. A quote gets it right after the entered one, and just when the two
        // differ: with 7 entered and 10 delivered, both are shown.
        if (column.field == names.enteredQuantity && mode == TOrderMode::Quote && hasWholePackages)
            columns.push_back({ORDERITEM, names.quantity, 8});
    }
    return MakeFields(catalogue, quotation, mode, columns);
}

TStuecklistenFelder ReadCatalogueColumns(const TArvConfig& catalogue, const TArvConfig& quotation)
{
    // Columns of orders come first, then those that only quotes have. With the default columns on
    // both sides, the two fields of MAT remain, each once, since the columns of ORDERITEM are
    // dropped below.
    TStuecklistenFelder all = ReadBasketFields(catalogue, quotation, TOrderMode::Order);
    all.AddMissing(ReadBasketFields(catalogue, quotation, TOrderMode::Quote));
    TStuecklistenFelder fields;
    for (const TStuecklistenFeld& field : all)
        if (field.GetTableName() != ORDERITEM)
            fields.Add(field);
    return fields;
}
