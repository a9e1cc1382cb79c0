/*
 * Decides which columns an order has and moves values between the catalogue, the order's lines and
 * an export. The configured columns and their keys are two lists with one index, and most methods
 * walk them side by side, so neither may be filtered or sorted without the other. A new line takes
 * its texts from the catalogue in one question and stores them by key. An imported line is made
 * anew in the same way, and only its gaps are filled from the result. Exported values and exported
 * columns follow one rule, StaysAtHome.
 */
#include "orders/order_fields.h"

#include "configuration/built_in_tables.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "database/part_history.h"
#include "foundation/text/field_keys.h"
#include "frame/pages.h"
#include "interface/edits/typed_numbers.h"
#include "orders/orders_keys.h"
#include "sql/many_keys.h"

namespace {

// A line may hold these without a column for them. FieldsOfOrder counts them as known, or they
// would turn up as extra columns behind the configured ones.
const QStringList& LinesOwnKeys()
{
    static const QStringList keys = {quantityKey, materialKey,     materialVersionKey,
                                     currencyKey, priceCountryKey, listCurrencyKey};
    return keys;
}

// Turns a line's key back into a column. "MAT.X.V@en" gives the language "en", and ParseFieldKey
// takes the rest apart. A field that the catalogue no longer describes still becomes a column, but
// without a caption.
TStuecklistenFeld FieldOfKey(const TArvConfig& config, const QString& orderFieldKey, int width = 16)
{
    const TFieldKey key = ParseFieldKey(orderFieldKey.section(u'@', 0, 0));
    TStuecklistenFeld field = {.key = key.key, .width = width, .language = orderFieldKey.section(u'@', 1)};
    field.isUsageField = key.isFlagged;
    const auto description = config.GetDataBaseDescription();
    if (const TArvDataBaseField* described = description->FindFieldByKey(key.key)) {
        field.caption = described->captions;
        field.isMultiLanguage = described->isMultiLanguage;
    }
    return field;
}

// Says whether an export leaves a value out. The cases go from strong to weak: what is ordered
// goes out, then currency and country follow the price columns, and the rest follows the mark of
// its own column.
bool StaysAtHome(const TStuecklistenFelder& configured, const QString& key)
{
    const bool isWhatIsOrdered = key == quantityKey || key == materialKey || key == materialVersionKey;
    // Where no field at all is marked for the export, the marks aren't in use, and everything goes
    // out.
    if (isWhatIsOrdered || std::ranges::none_of(configured, &TStuecklistenFeld::isInExport))
        return false;
    // These go with the prices: an import would put them beside prices from another list.
    if (key == currencyKey || key == priceCountryKey)
        return std::ranges::none_of(configured, [](const TStuecklistenFeld& field) {
            return field.isInExport && field.GetTableName() == PREISE;
        });
    // An index of -1 means that the key is no configured column. Of these, only keys of PREISE
    // stay here.
    const int index = int(GetOrderFieldKeys(configured).indexOf(key));
    // A field that the catalogue has dropped may be all that names the part.
    return index < 0 ? key.section(u'.', 0, 0) == PREISE : !configured.GetItem(index).isInExport;
}

// The first text that both have decides: numbers stay the same in all languages.
bool AgreeOnPart(const TOrderLine& line, const TOrderLine& other)
{
    // A number that one of the lines lacks is passed over. With the same M_MATNR in both, the
    // lines agree even if their M_BESTNR differ, because the loop ends at the first pair.
    for (const QString& field : {MAT::M_MATNR, MAT::M_BESTNR, MAT::M_TEXTNR}) {
        const QString key = JoinTableField(MAT, field);
        const QString text = line.values.Get(key);
        const QString otherText = other.values.Get(key);
        if (!text.isEmpty() && !otherText.isEmpty())
            return text == otherText;
    }
    // Lines with nothing to compare agree, so WithMaterial takes the material of the position for
    // them.
    return true;
}

// The position's row of KATALOG. A given material replaces that of the position, which may then be missing.
std::optional<TArvRecord> RowWithMaterial(TArvDbs& dbs, const TPositionKey& position,
                                          const TMaterialKey& material)
{
    std::optional<TArvRecord> row = dbs.ReadRecord(KATALOG, PositionKey(position));
    if (material.number.isEmpty())
        return row;
    // The position is gone, but the material is known. The row made up here has each field of
    // KATALOG, empty, so that only the material set below speaks for it.
    if (!row) {
        row.emplace();
        const auto description = dbs.GetConfig().GetDataBaseDescription();
        for (const TArvDataBaseField& field : description->FindTable(KATALOG)->fields)
            row->SetValue(field.Name(), {});
    }
    row->SetValue(KATALOG::K_MATNR, material.number);
    row->SetValue(KATALOG::K_MVER, material.version);
    return row;
}

}  // namespace

// Gives one key for each field, in the same order. Callers use an index into this list for the
// fields too.
QStringList GetOrderFieldKeys(const TStuecklistenFelder& fields)
{
    QStringList keys;
    for (const TStuecklistenFeld& field : fields) {
        const QString key = field.isUsageField ? QString(field.key + ".V") : field.key;
        // Looks only at the keys before this one. MAT.X in German, English and French gives
        // "MAT.X", "MAT.X@en" and "MAT.X@fr". A repeated field without languages gets the same key
        // again, so both columns share one value.
        keys += keys.contains(key) && field.isMultiLanguage ? QString(key + u'@' + field.language) : key;
    }
    return keys;
}

// The order of steps matters: first unknown and binary fields are left out, then an empty list
// gets its default, then the quantity is added, and only then is the list cut to what a line can
// store.
TStuecklistenFelder ReadOrderFields(const TArvConfig& config)
{
    const auto description = config.GetDataBaseDescription();
    TStuecklistenFelder fields;
    for (const TStuecklistenFeld& field : config.ReadStuecklistenFelder(keys::OrderFields))
        if (const TArvDataBaseField* described = description->FindFieldByKey(field.key);
            described && described->DataType() != TDataType::Binary)
            fields.Add(field);
    // Also reached when fields are configured but none of them is usable. Without this, an order
    // would show quantities and no parts.
    if (fields.Count() == 0) {
        fields.Add(FieldOfKey(config, JoinTableField(MAT, MAT::M_MATNR)));
        fields.Add(FieldOfKey(config, partNameKey, 40));
    }
    if (!GetOrderFieldKeys(fields).contains(quantityKey))
        fields.Add(FieldOfKey(config, quantityKey, 8));
    // A line can't store the last ones of a longer list, and would be refused.
    for (int i = fields.Count() - 1; i >= 0 && fields.Count() > int(BESTELL::B_FELD.size()); --i)
        if (fields.GetItem(i).key != quantityKey)
            fields.Delete(i);
    // The keys are built again because deletions have moved the indexes. The quantity is found
    // here, since it was added if missing and the loop above spares it. It is shown even where the
    // settings hide it.
    fields.GetItem(int(GetOrderFieldKeys(fields).indexOf(quantityKey))).isVisible = true;
    return fields;
}

QStringList GetRemarkKeys(const TArvConfig& config)
{
    const TStuecklistenFelder fields = ReadOrderFields(config);
    QStringList keys = GetOrderFieldKeys(fields);
    // Going backwards, a removal moves only keys that were already looked at, so keys[i] still
    // belongs to field i.
    for (int i = fields.Count() - 1; i >= 0; --i)
        if (!fields.GetItem(i).isEditable || fields.GetItem(i).GetTableName() == PREISE ||
            keys[i] == quantityKey)
            keys.removeAt(i);
    return keys;
}

// Of several columns from PREISE, one is chosen to tell whether the price list has a price. Prices
// from other tables are collected one by one.
TCataloguePrices::TCataloguePrices(const TArvConfig& config)
{
    const auto description = config.GetDataBaseDescription();
    const QString usual = JoinTableField(PREISE, PREISE::P_PREIS);
    const TStuecklistenFelder fields = ReadOrderFields(config);
    const QStringList keys = GetOrderFieldKeys(fields);
    bool areListsTyped = false;
    for (int i = 0; i < fields.Count(); ++i) {
        const TStuecklistenFeld& field = fields.GetItem(i);
        const TArvDataBaseField* described = description->FindFieldByKey(field.key);
        const bool isPrice = described && described->DataType() == TDataType::Price;
        if (field.GetTableName() == PREISE) {
            areListsTyped |= field.isEditable;
            // P_PREIS wins wherever it stands, otherwise the first price column does. With another
            // price first and P_PREIS second, the first is taken and then replaced; a third one
            // changes nothing.
            if (keys[i] == usual || (isPrice && listed.isEmpty()))
                listed = keys[i];
        } else if (isPrice && !field.isEditable) {
            own += keys[i];
        }
    }
    // One editable column of PREISE is enough. What users have typed there must not be overwritten
    // from the catalogue, so no listed price is named.
    if (areListsTyped)
        listed.clear();
}

// The configured fields stay in front with their indexes unchanged. FillOtherColumns relies on
// this to find where the older ones begin.
TStuecklistenFelder FieldsOfOrder(const TArvConfig& config, const TOrderList& order)
{
    TStuecklistenFelder fields = ReadOrderFields(config);
    QStringList known = GetOrderFieldKeys(fields) + LinesOwnKeys();
    for (const TOrderLine& line : order.lines)
        for (const QString& key : line.values.Names())
            if (!known.contains(key)) {
                // Noted at once, so that the next line with this key doesn't add the column again.
                known += key;
                fields.Add(FieldOfKey(config, key));
            }
    return fields;
}

// The first column of PREISE with a fixed currency decides. An empty result means that
// WithExportedValues leaves the currencies as they are.
static QString FixedCurrencyOfLists(const TArvConfig& config, const TStuecklistenFelder& configured)
{
    const auto description = config.GetDataBaseDescription();
    for (const TStuecklistenFeld& field : configured)
        if (const QString currency = GetFixedPriceCurrency(description->GetPriceSettings(field.key), config);
            field.GetTableName() == PREISE && !currency.isEmpty())
            return currency;
    return {};
}

// Works on its own copy, so the caller's order keeps the values that are emptied here.
TOrderList WithExportedValues(const TArvConfig& config, TOrderList order)
{
    const TStuecklistenFelder configured = ReadOrderFields(config);
    for (TOrderLine& line : order.lines)
        for (const QString& key : line.values.Names())
            if (StaysAtHome(configured, key))
                line.values.Set(key, {});
    // Other programs take P_WKZ for the currency of the price, whatever list that is in.
    const QString fixed = FixedCurrencyOfLists(config, configured);
    // Comes after the removal, so a currency that stays here is already empty and is passed over.
    // With EUR fixed and a list in CHF, the line goes out with EUR as its currency and CHF under
    // listCurrencyKey, from where LineOf puts it back.
    for (TOrderLine& line : order.lines)
        if (const QString list = line.values.Get(currencyKey);
            !fixed.isEmpty() && !list.isEmpty() && list != fixed) {
            line.values.Set(currencyKey, fixed);
            line.values.Set(listCurrencyKey, list);
        }
    return order;
}

TStuecklistenFelder ExportedFieldsOf(const TArvConfig& config, const TOrderList& order)
{
    const TStuecklistenFelder configured = ReadOrderFields(config);
    TStuecklistenFelder fields = FieldsOfOrder(config, order);
    const QStringList keys = GetOrderFieldKeys(fields);
    for (int i = 0; i < fields.Count(); ++i) {
        TStuecklistenFeld& field = fields.GetItem(i);
        // A marked field is shown even if it is hidden here. An unmarked one needs to be visible
        // and to have values in the export, as when no field is marked at all.
        field.isVisible = field.isInExport || (field.isVisible && !StaysAtHome(configured, keys[i]));
    }
    return fields;
}

QStringList FindOrderPositions(TArvDbs& dbs, const QString& language, const TPositionKey& position,
                               const TStuecklistenFelder& fields, const TMaterialKey& material,
                               const TArvRecord* price)
{
    // Has to live until the call below returns, because that gets a pointer to the row. Without a
    // position and a material there is no row, and the pointer is null.
    const std::optional<TArvRecord> row = RowWithMaterial(dbs, position, material);
    return dbs.GetPartsListRowTexts(language, fields, {position, row ? &*row : nullptr, nullptr, price});
}

// Adds the columns that a line needs besides the configured ones, asks for all texts at once and
// stores them by key. The quantity is settled last.
TOrderLine MakeOrderLine(TArvDbs& dbs, const QString& language, const TBasketAddition& addition,
                         const TArvRecord* price)
{
    const TArvConfig& config = dbs.GetConfig();
    TStuecklistenFelder fields = ReadOrderFields(config);
    fields.Add({.key = materialKey});
    fields.Add({.key = materialVersionKey});
    const bool hasPrices = fields.HasTable(PREISE);
    if (hasPrices) {
        fields.Add({.key = currencyKey});
        fields.Add({.key = JoinTableField(PREISE, PREISE::P_IDKEY)});
    }
    QStringList keys = GetOrderFieldKeys(fields);
    // The last field is the P_IDKEY added just above, and its value is stored under
    // priceCountryKey. A field added behind it would take that key instead.
    if (hasPrices)
        keys.last() = priceCountryKey;
    const QStringList values =
        FindOrderPositions(dbs, language, addition.position, fields, addition.material, price);

    TOrderLine line = {.position = addition.position};
    for (int i = 0; i < keys.size(); ++i)
        line.values.Set(keys[i], values[i]);
    // A price list without a country is noted as such, so that a line with a currency has an entry
    // for both.
    if (!line.values.Get(currencyKey).isEmpty() && line.values.Get(priceCountryKey).isEmpty())
        line.values.Set(priceCountryKey, noPriceCountry);
    // Needs the values stored above, since Quantity reads the catalogue's number from them. A wish
    // above 0 wins; a wish of 0 with 4 in the catalogue gives 4, or 1 if the settings ask for one
    // piece. If both are 0, it is 1.
    const double asked = TextToFloatWithDot(addition.quantity);
    const double listed = config.Read(keys::OrdersOnePiece) ? 1 : line.Quantity();
    line.SetQuantity(asked > 0 ? asked : (listed > 0 ? listed : 1));
    return line;
}

void FillOtherColumns(TArvDbs& dbs, const QString& language, const TOrderList& order, TOrderLine& line)
{
    const TArvConfig& config = dbs.GetConfig();
    const TStuecklistenFelder all = FieldsOfOrder(config, order);
    const QStringList allKeys = GetOrderFieldKeys(all);
    TStuecklistenFelder others;
    QStringList keys;
    // Starts behind the configured columns, where FieldsOfOrder has put those that only the order
    // knows.
    for (int i = ReadOrderFields(config).Count(); i < all.Count(); ++i)
        if (const TStuecklistenFeld& field = all.GetItem(i);
            field.GetTableName() != PREISE && config.GetDataBaseDescription()->FindFieldByKey(field.key)) {
            others.Add(field);
            // The key comes from the whole list. If MAT.X is configured and the order also has
            // "MAT.X@en", a list of the others alone would call it "MAT.X", and its text would
            // land in the configured column.
            keys += allKeys[i];
        }
    if (keys.isEmpty())
        return;
    const QStringList values = FindOrderPositions(dbs, language, line.position, others, line.Material());
    for (int i = 0; i < keys.size(); ++i)
        line.values.Set(keys[i], values[i]);
}

// Gives nothing back and drops the texts it gets. Its use lies in the rows that dbs keeps
// meanwhile, so the caller holds a TKeepRows, as FillInFromCatalogue does.
void ReadLinesAhead(TArvDbs& dbs, const QString& language, const QList<TOrderLine>& lines,
                    const TStuecklistenFelder& others)
{
    std::vector<TArvKey> keys;
    for (const TOrderLine& line : lines)
        keys.push_back(PositionKey(line.position));
    ReadAhead(dbs, KATALOG, std::move(keys));
    std::vector<TArvRecord> rows;
    // A line without a row is left out, so rows may be shorter than lines. From here on, rows,
    // parts, materials and positions share one index.
    for (const TOrderLine& line : lines)
        if (const auto row = RowWithMaterial(dbs, line.position, line.Material()))
            rows.push_back(*row);
    std::vector<TMaterialKey> parts;
    std::ranges::transform(rows, std::back_inserter(parts), MaterialOfRow);
    parts = FindCurrentVersions(dbs, std::move(parts));
    // Must happen before the materials are read, or those of outdated versions would be fetched.
    for (size_t i = 0; i < rows.size(); ++i)
        rows[i].SetValue(KATALOG::K_MVER, parts[i].version);
    const auto materials = dbs.ReadMaterialsOfRows(rows);
    std::vector<TPartsListPosition> positions;
    // These pointers lead into rows and materials, so neither may grow or shrink before the texts
    // are read.
    for (size_t i = 0; i < rows.size(); ++i)
        positions.push_back({PositionOfRow(rows[i]), &rows[i], materials[i] ? &*materials[i] : nullptr});
    TStuecklistenFelder fields = ReadOrderFields(dbs.GetConfig());
    fields.AddMissing(others);
    dbs.GetPartsListTexts(language, fields, positions);
}

// Tries the line's own material, then that of its position, then its order number. If none fits,
// the line comes back without one, and callers have to check for that.
TOrderLine WithMaterial(TArvDbs& dbs, const QString& language, TOrderLine line)
{
    if (!line.IsFromCatalogue())
        return line;
    if (!line.Material().number.isEmpty()) {
        line.SetMaterial(FindCurrentVersions(dbs, {line.Material()}).front());
        return line;
    }
    const TOrderLine listed = MakeOrderLine(dbs, language, {.position = line.position});
    // The position counts only if the line's numbers don't contradict it, since another part may
    // be listed there by now.
    if (!listed.Material().number.isEmpty() && AgreeOnPart(line, listed)) {
        line.SetMaterial(listed.Material());
    } else if (const QString number = line.values.Get(orderNumberKey); !number.isEmpty()) {
        const TArvRecords parts = dbs.ReadRecords(MAT, {{MAT::M_BESTNR, number}});
        // With two rows for the number, nothing tells which one was meant, so the line stays
        // without a material.
        if (parts.Count() == 1)
            line.SetMaterial(
                {parts.GetRecord(0).GetValue(MAT::M_MATNR), parts.GetRecord(0).GetValue(MAT::M_VER)});
    }
    return line;
}

void FillInFromCatalogue(TArvDbs& dbs, const QString& language, TOrderList& order)
{
    const TArvConfig& config = dbs.GetConfig();
    const TStuecklistenFelder configured = ReadOrderFields(config);
    const QStringList configuredKeys = GetOrderFieldKeys(configured);
    // Users may have emptied what they can edit. Today's prices are offered when the order goes out.
    const auto comesFromCatalogue = [&](const QString& key) {
        const int index = int(configuredKeys.indexOf(key));
        return StaysAtHome(configured, key) || (index >= 0 && !configured.GetItem(index).isEditable &&
                                                configured.GetItem(index).GetTableName() != PREISE);
    };
    // Has to stay until the loop has ended: WithMaterial and MakeOrderLine ask there for the rows
    // that ReadLinesAhead has fetched.
    const TKeepRows keep(dbs);
    ReadLinesAhead(dbs, language, order.lines);
    for (TOrderLine& line : order.lines) {
        // Works on a copy of the line, of which only the material is used.
        const TMaterialKey material = WithMaterial(dbs, language, line).Material();
        if (material.number.isEmpty())
            continue;
        const TOrderLine whole =
            MakeOrderLine(dbs, language, {.position = line.position, .material = material});
        // What the file says wins. Only empty values are replaced, and only those that
        // comesFromCatalogue allows.
        for (const QString& key : whole.values.Names())
            if (line.values.Get(key).isEmpty() && comesFromCatalogue(key))
                line.values.Set(key, whole.values.Get(key));
    }
}

void ReadTypedPrices(const TArvConfig& config, TOrderList& order)
{
    const auto description = config.GetDataBaseDescription();
    for (TOrderLine& line : order.lines)
        for (const QString& key : line.values.Names()) {
            const TArvDataBaseField* field = description->FindFieldByKey(key);
            // Group marks go before the check, and the decimal sign becomes a dot after it. A text
            // that is no valid price stays as it was typed.
            const QString price = WithoutGroupMarks(line.values.Get(key), {});
            if (field && field->DataType() == TDataType::Price && IsValidPriceText(price))
                line.values.Set(key, NormalizePriceText(price, "."));
        }
}

void TakePriceList(const TOrderValues& from, TOrderValues& to)
{
    // Empty values are copied too, so that no old country is left beside a new currency.
    for (const QString& key : {currencyKey, priceCountryKey})
        to.Set(key, from.Get(key));
}

void CopyPrices(const TOrderLine& from, TOrderLine& to)
{
    // Takes the keys of both lines. If only the target has a price, it is emptied, so that prices
    // of two lists don't mix.
    for (const QString& key : from.values.Names() + to.values.Names())
        if (key.startsWith(PREISE + u'.'))
            to.values.Set(key, from.values.Get(key));
}

bool IsAtItsPosition(TArvDbs& dbs, const TOrderLine& line)
{
    // Only the number is compared; another version is still the same part. A position that is gone
    // counts as no.
    const std::optional<TArvRecord> row = dbs.ReadRecord(KATALOG, PositionKey(line.position));
    return row && MaterialOfRow(*row).number == line.Material().number;
}

void TakePrice(TArvDbs& dbs, const TCataloguePrices& prices, const TOrderLine& now, TOrderLine& listed)
{
    // A price in MAT belongs to the part wherever it is listed. One from another table belongs to
    // the position, and counts only while the part is still there. An empty price leaves the old
    // one.
    for (const QString& key : prices.own)
        if (const QString price = now.values.Get(key);
            !price.isEmpty() && (key.startsWith(MAT + u'.') || IsAtItsPosition(dbs, now)))
            listed.values.Set(key, price);
    // The prices of a list are taken over together or not at all.
    if (!now.values.Get(prices.listed).isEmpty())
        CopyPrices(now, listed);
}

void TakeVersion(const TOrderLine& now, TOrderLine& listed)
{
    const QString shown = JoinTableField(MAT, MAT::M_VER);
    // A version column that is empty stays so, while the line's material is replaced in either
    // case.
    if (!listed.values.Get(shown).isEmpty())
        listed.values.Set(shown, now.values.Get(shown));
    listed.SetMaterial(now.Material());
}

bool NeedsValue(const TArvConfig& config, const TStuecklistenFeld& field)
{
    const auto description = config.GetDataBaseDescription();
    const TArvDataBaseField* described = description->FindFieldByKey(field.key);
    // A field that the catalogue doesn't describe has no value of its own, so it needs one if it
    // is mandatory.
    const bool hasOwnValue = described && (described->IsBoolean() ||
                                           (described->DataType() == TDataType::Price && !field.isEditable));
    return field.isMandatory && !hasOwnValue;
}

std::optional<TOrderCell> FindEmptyMandatoryField(const TArvConfig& config, const TOrderList& order)
{
    const TStuecklistenFelder fields = ReadOrderFields(config);
    const QStringList keys = GetOrderFieldKeys(fields);
    // Goes line by line and then by column, so the cell found is the first one in reading order.
    // An order without lines lacks nothing.
    for (int line = 0; line < order.lines.size(); ++line)
        for (int i = 0; i < fields.Count(); ++i) {
            // The quantity is needed even if it isn't marked as mandatory. Blanks alone count as
            // empty.
            if ((NeedsValue(config, fields.GetItem(i)) || keys[i] == quantityKey) &&
                order.lines[line].values.Get(keys[i]).trimmed().isEmpty())
                return TOrderCell{line, keys[i]};
        }
    return std::nullopt;
}
