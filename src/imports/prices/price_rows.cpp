/*
 * Turns the cells of a price table into rows with a record of PREISE. The reader first translates
 * the column mapping into a list of steps, which BuildPriceRecord runs for each line of cells.
 * TPriceFileRows walks down the sheet in batches; its position, and whether prices have begun,
 * carry over from one call of Next to the following one, and HasRest looks below the place where
 * that walk has stopped. AddForEachPart later splits a row to which AssignParts has given several
 * parts.
 */
#include "imports/prices/price_rows.h"

#include "configuration/built_in_tables.h"
#include "configuration/countries_and_currencies.h"
#include "exchange/tables/table_reader.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/numbers.h"
#include "imports/imports_keys.h"
#include "imports/prices/price_codes.h"

#include <QRegularExpression>

static void SetPart(TPriceRow& row, const TMaterialKey& part)
{
    row.record.SetValue(PREISE::P_MATNR, part.number);
    row.record.SetValue(PREISE::P_MVER, part.version);
}

// The list of parts must not be empty: the first goes into the record itself, the others wait in
// otherParts until AddForEachPart makes rows of them.
void AssignParts(TPriceRow& row, const QList<TMaterialKey>& parts)
{
    SetPart(row, parts.front());
    row.otherParts = parts.sliced(1);
    row.match = TPriceMatch::Part;
}

void AddForEachPart(std::vector<TPriceRow>& rows, TPriceRow row)
{
    // Emptied before the row is stored, so that the copies below do not carry the list of other
    // parts along.
    const QList<TMaterialKey> others = std::exchange(row.otherParts, {});
    rows.push_back(std::move(row));
    for (const TMaterialKey& part : others) {
        rows.push_back(rows.back());
        SetPart(rows.back(), part);
    }
    // Only the last row of the group can stand for later versions, too. If a row without a version
    // fits versions A and B, two rows arise and the one for B gets the mark. A part whose version
    // is empty gets none.
    TPriceRow& last = rows.back();
    last.isForLaterVersions = !last.namesVersion && !last.record.GetValue(PREISE::P_MVER).isEmpty();
}

TPriceRowReader::TPriceRowReader(const TArvConfig& config, const TExcelUmsetzListe& mapping)
    : m_hasCountries(HasPriceCountries(config)),
      m_readsCountries(m_hasCountries && !config.Read(keys::PricesWithoutCountry)),
      m_columnCount(mapping.Count())
{
    // These fields exist in each record even if no column fills them, so that later code finds an
    // empty value.
    for (const QString& field : {PREISE::P_MATNR, PREISE::P_MVER, PREISE::P_WKZ, PREISE::P_PREIS})
        m_emptyRecord.SetValue(field, {});
    if (m_hasCountries)
        m_emptyRecord.SetValue(PREISE::P_IDKEY, {});
    for (int column = 0; column < m_columnCount; ++column) {
        const TExcelUmsetzFeld& meaning = mapping.GetColumn(column);
        for (int i = 0; i < meaning.TargetCount(); ++i) {
            const auto [table, field] = SplitTableField(meaning.GetTarget(i));
            if (table == PREISE)
                AddField(column, field);
        }
        for (const QString& systemField : meaning.SystemFelder)
            AddStep(column, systemField);
    }
    // Must follow the loop over the columns, which may have added further fields to the record.
    // The main price is left out here, so a dash in it stays as it is, while a dash in the other
    // price fields becomes empty.
    const auto description = config.GetDataBaseDescription();
    for (int i = 0; i < m_emptyRecord.FieldCount(); ++i) {
        const QString& field = m_emptyRecord.GetField(i).Name();
        const TArvDataBaseField* described = description->FindFieldByKey(JoinTableField(PREISE, field));
        if (field != PREISE::P_PREIS && described && described->DataType() == TDataType::Price)
            m_priceFields += field;
    }
}

void TPriceRowReader::AddStep(int column, const QString& systemField)
{
    if (systemField == SystemField::Action)
        m_steps.push_back({column, TUse::Action, -1});
    else if (systemField == SystemField::OrderNumber)
        m_steps.push_back({column, TUse::OrderNumber, -1});
    else if (systemField == SystemField::Material)
        AddField(column, PREISE::P_MATNR);
    else if (systemField == SystemField::MaterialVersion)
        AddField(column, PREISE::P_MVER);
    else if (systemField == SystemField::Currency)
        AddField(column, PREISE::P_WKZ);
    else if (systemField == SystemField::Price)
        AddField(column, PREISE::P_PREIS);
    else if (systemField == SystemField::Country && m_readsCountries)
        AddField(column, PREISE::P_IDKEY);
}

void TPriceRowReader::AddField(int column, const QString& field)
{
    if (!m_emptyRecord.HasField(field))
        m_emptyRecord.SetValue(field, {});
    // The step keeps the position of the field and not its name, so the fields of the empty record
    // must keep their order from here on.
    m_steps.push_back({column, TUse::Field, m_emptyRecord.IndexOfField(field)});
}

// Removes characters such as the soft hyphen or the zero-width space, which would make equal texts
// differ.
QString WithoutUnseenLetters(QString cell)
{
    return cell.removeIf([](QChar letter) { return letter.category() == QChar::Other_Format; });
}

// In text files of Polish programs, the sign of their currency looks like a letter with a footnote.
static QString WithPolishSign(QString cell) { return cell.replace("z³", "zł"); }

// The cells must reach up to the last mapped column, as they are accessed without a check. Steps
// run in their stored order: if two columns fill the same field, the later one overwrites the
// earlier, even with an empty cell.
TPriceRow TPriceRowReader::BuildPriceRecord(const QStringList& cells) const
{
    TPriceRow row = {.record = m_emptyRecord};
    for (const auto& [column, use, field] : m_steps) {
        const QString& cell = cells[column];
        if (use == TUse::Field) {
            TArvField& filled = row.record.GetField(field);
            const bool namesPart = filled.Name() == PREISE::P_MATNR || filled.Name() == PREISE::P_MVER;
            // The catalogue may have unseen letters, too.
            filled.value = namesPart ? cell : WithPolishSign(WithoutUnseenLetters(cell));
            if (IsDash(filled.value) && m_priceFields.contains(filled.Name()))
                filled.value.clear();
        } else if (use == TUse::Action)
            row.action = ParseImportAction(cell);
        else
            row.orderNumber = cell;
    }
    return row;
}

// "EUR 12", but not "Preis 2027"
static bool BeginsWithAmount(const QString& price)
{
    static const QRegularExpression beginning(R"(^(\D*)\d)");
    const QRegularExpressionMatch found = beginning.match(price);
    // All that stands before the first digit. It is empty for "12,50", and "€" has no letter, so
    // both pass without a look at the currencies; "Preis" is a word that must first prove to be a
    // currency.
    const QString sign = found.captured(1).trimmed();
    const bool isWord = std::ranges::any_of(sign, [](QChar c) { return c.isLetter(); });
    return found.hasMatch() && (!isWord || JudgeCurrencySign(sign, {}) != TCurrencySign::None);
}

bool IsLikeTitles(const TPriceRow& row, bool hasCurrencyOfCatalogue)
{
    const bool hasPart =
        row.match != TPriceMatch::Nothing || HasDigit(row.orderNumber + row.record.GetValue(PREISE::P_MATNR));
    const bool hasCurrency = hasCurrencyOfCatalogue || IsKnownCurrency(row.record.GetValue(PREISE::P_WKZ));
    // At least two of the three signs make a row of prices. "4711", "EUR", "on request" has two
    // and is none of the titles; "Artikel 2", "Währung", "Preis 2027" has only the digit in the
    // part and counts as titles.
    return hasPart + hasCurrency + BeginsWithAmount(row.record.GetValue(PREISE::P_PREIS)) < 2;
}

static bool HasPriceAndCurrency(const TPriceRow& row)
{
    const QString currency = row.record.GetValue(PREISE::P_WKZ);
    return HasDigit(row.record.GetValue(PREISE::P_PREIS)) && !currency.isEmpty() && IsCurrency(currency) &&
           !IsLikeTitles(row);
}

bool TPriceRowReader::FindsPriceIn(const TSheetCells& sheet) const
{
    for (int row = 0; row < sheet.RowCount(); ++row) {
        QStringList cells;
        for (int column = 0; column < m_columnCount; ++column)
            cells += sheet.GetCell(column, row).trimmed();
        if (HasPriceAndCurrency(BuildPriceRecord(cells)))
            return true;
    }
    return false;
}

bool TPriceRowReader::ReadsColumn(int column) const
{
    return std::ranges::find(m_steps, column, &TStep::column) != m_steps.end();
}

// Searches from the end, because the last step for a field is the one whose value remains in the
// record. Returns -1 if no column fills it.
int TPriceRowReader::ColumnOf(const QString& field) const
{
    const int index = m_emptyRecord.IndexOfField(field);
    const auto last = std::find_if(m_steps.rbegin(), m_steps.rend(), [index](const TStep& step) {
        return step.use == TUse::Field && step.field == index;
    });
    return last == m_steps.rend() ? -1 : last->column;
}

// Versions and actions do not count as needed. With the number in column 0, the price in column 3
// and the action in column 5, the result is 4.
int TPriceRowReader::NeededColumnCount() const
{
    static const QStringList needed = {PREISE::P_MATNR, PREISE::P_WKZ, PREISE::P_PREIS, PREISE::P_IDKEY};
    int count = 0;
    for (const auto& [column, use, field] : m_steps)
        if (use == TUse::OrderNumber ||
            (use == TUse::Field && needed.contains(m_emptyRecord.GetField(field).Name())))
            count = std::max(count, column + 1);
    return count;
}

// Its caption may be in any language. The number of a part has a digit, or the catalogue knows it.
bool IsSum(const TPriceRow& row, bool havePricesCurrency)
{
    static const QString total =
        "((grand|sub)[ -]?)?total|sum|somme|totale|totalt|suma|summa|totaal|razem|celkem|yhteensä";
    // The caption must begin with one of the words and have no digit after it: "Summe netto" fits,
    // "Total 4711" does not. Without the Unicode option, the word boundary after the last letter
    // of "yhteensä" would not be found before a space.
    static const QRegularExpression sum("^((gesamt|end|zwischen)?summe|gesamt|" + total + ")\\b\\D*$",
                                        QRegularExpression::CaseInsensitiveOption |
                                            QRegularExpression::UseUnicodePropertiesOption);
    const QString part =
        row.orderNumber + row.record.GetValue(PREISE::P_MATNR) + row.record.GetValue(PREISE::P_MVER);
    // The second way to know a sum, without a caption: an amount that lacks the currency which the
    // other prices have, in a row whose part has no digit.
    const bool isPlainAmount = havePricesCurrency && row.record.GetValue(PREISE::P_WKZ).isEmpty() &&
                               HasDigit(row.record.GetValue(PREISE::P_PREIS));
    return row.match == TPriceMatch::Nothing && (part.contains(sum) || (isPlainAmount && !HasDigit(part)));
}

// A list from another database may lack the titles that the settings expect.
static bool BeginsWithPrice(const TNqExcel& file, const TPriceRowReader& reader)
{
    const auto rowAt = [&](int row) {
        QStringList cells;
        const bool isFilled = file.ReadRow(row, reader.ColumnCount(), cells);
        return isFilled ? reader.BuildPriceRecord(cells).record : TArvRecord();
    };
    // Titles would differ from the row below, such as "Währung" above "EUR". The same currency in
    // both rows therefore means that the prices start at once, and the first row must not be
    // skipped.
    const TArvRecord first = rowAt(0);
    const QString currency = first.GetValue(PREISE::P_WKZ);
    return HasDigit(first.GetValue(PREISE::P_PREIS)) && !currency.isEmpty() &&
           currency == rowAt(1).GetValue(PREISE::P_WKZ);
}

TPriceFileRows::TPriceFileRows(const TNqExcel& file, const TPriceRowReader& reader, bool hasHeader)
    : m_file(file),
      m_reader(reader),
      m_next(hasHeader && !BeginsWithPrice(file, reader) ? 1 : 0)
{
    QStringList errors = file.ReadErrors();
    // Cut numbers take the same form as the read errors, so that one loop handles both: column 2
    // and row 9, counted from 0, become "3:10" and are turned back below.
    for (int row : file.RowsWithCutNumber(reader.PriceColumn()))
        errors += QString::number(reader.PriceColumn() + 1) + u':' + QString::number(row + 1);
    for (const QString& error : std::as_const(errors)) {  // "column:row", from 1
        const int column = error.section(u':', 0, 0).toInt() - 1;
        const int row = error.section(u':', 1).toInt() - 1;
        // Errors in skipped titles or in columns that no step reads do not matter to the import.
        if (row < m_next || !m_reader.ReadsColumn(column))
            continue;
        m_readErrors += error;
        m_unreadable += row;
    }
}

// Returns at most 100 rows. An empty result means that the end of the sheet, or the gap below the
// prices, has been reached.
std::vector<TPriceRow> TPriceFileRows::Next()
{
    constexpr size_t count = 100;
    std::vector<TPriceRow> rows;
    QStringList cells;
    bool isBelowGap = false;
    while (rows.size() < count && m_next < m_file.GetRowCount()) {
        const bool isUnreadable = m_unreadable.contains(m_next);
        const bool isEmpty = !m_file.ReadRow(m_next, m_reader.ColumnCount(), cells) && !isUnreadable;
        // Before the first price, empty rows are only skipped, since a letterhead may precede the
        // table. Afterwards one ends it, and the position stays on that row, so that further calls
        // stop there again.
        if (isEmpty && m_hasBegun)
            break;
        ++m_next;
        // The first row below a gap is left out if it has no digit at all, as with "Nummer",
        // "Preis" under a letterhead. An unreadable row is no gap, even if its cells are empty.
        const bool areTitles = std::exchange(isBelowGap, isEmpty) && !HasDigit(cells.join(QString()));
        if (isEmpty || areTitles)
            continue;
        TPriceRow row = m_reader.BuildPriceRecord(cells);
        row.isUnreadable = isUnreadable;
        m_hasBegun = m_hasBegun ||
                     (!isUnreadable && (row.action == TImportAction::Delete || HasPriceAndCurrency(row)));
        // The position has already moved on, so it equals the row number counted from 1; the file
        // itself is asked with one less.
        row.number = m_next;
        for (const QString& field : m_reader.PriceFields())
            if (m_file.IsNumber(m_reader.ColumnOf(field), m_next - 1))
                row.numbers += field;
        row.isHidden = m_file.IsHidden(m_next - 1);
        rows.push_back(std::move(row));
    }
    return rows;
}

bool TPriceFileRows::HasRest() const
{
    QStringList cells;
    // Starts below the gap at which Next has stopped, so it must be called after the last batch. A
    // lone total there is no rest, but another row with a digit in its price is.
    for (int row = m_next + 1; row < m_file.GetRowCount(); ++row)
        if (m_file.ReadRow(row, m_reader.ColumnCount(), cells))
            if (const TPriceRow rest = m_reader.BuildPriceRecord(cells);
                HasDigit(rest.record.GetValue(PREISE::P_PREIS)) && !IsSum(rest, m_hasBegun))
                return true;
    return false;
}
