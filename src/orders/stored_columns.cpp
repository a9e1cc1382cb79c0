/*
 * Maps the values of an order's lines, which have keys, to the numbered B_FELD columns of BESTELL.
 * The order's head stores which key each column has, as one text joined with "|" and spread over
 * spare address fields; an order without that text takes the configured keys. Reading and writing
 * go by the position in m_columns, so its order must match the stored rows. MakeRoomFor has to run
 * before Write for lines with new keys, since Write passes over values that have no column.
 */
#include "orders/stored_columns.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/system/errors.h"
#include "orders/order_fields.h"

namespace {

constexpr qsizetype columnCount = 20;

// The fields of BEST_H that the first two addresses leave free, in every data version
QStringList FieldsForNames()
{
    // The constructor joins the pieces in the same order in which WriteNames cuts them, so a key
    // may be split between two fields.
    QStringList fields;
    for (const auto* address : {&BEST_H::B_EMPF, &BEST_H::B_ABS})
        for (size_t i = AddressFields().size(); i < address->size(); ++i)
            fields += address->at(i);
    return fields;
}

NqException TooManyFields()
{
    return NqException("!!Eine Bestellliste kann nicht mehr als 20 Felder haben.");
}

}  // namespace

TStoredColumns::TStoredColumns(const TArvConfig& config, const TArvRecord& head)
{
    for (const QString& field : FieldsForNames())
        m_storedNames += head.GetValue(field);
    // m_storedNames stays empty when the configuration supplies the keys, so that the next
    // MakeRoomFor writes them to the head.
    m_columns =
        (m_storedNames.isEmpty() ? GetOrderFieldKeys(ReadOrderFields(config)) : m_storedNames.split(u'|'))
            .mid(0, columnCount);
}

// The last column has it without a name: earlier programs would show what has one.
bool TStoredColumns::HasRoomForCountry() const { return m_columns.size() < columnCount; }

TOrderValues TStoredColumns::ValuesIn(const TArvRecord& row) const
{
    TOrderValues values;
    for (qsizetype i = 0; i < m_columns.size(); ++i)
        values.Set(m_columns[i], row.GetValue(BESTELL::B_FELD[size_t(i)]));
    if (HasRoomForCountry())
        values.Set(priceCountryKey, row.GetValue(BESTELL::B_FELD.back()));
    return values;
}

void TStoredColumns::Write(const TOrderValues& values, TArvRecord& row) const
{
    for (qsizetype i = 0; i < m_columns.size(); ++i)
        row.SetValue(BESTELL::B_FELD[size_t(i)], values.Get(m_columns[i]));
    if (HasRoomForCountry())
        row.SetValue(BESTELL::B_FELD.back(), values.Get(priceCountryKey));
}

// Needs all 20 columns to be named, as it indexes m_columns up to columnCount. A column counts as
// unused only if it is empty in every row; otherwise old values would appear under the new key.
qsizetype TStoredColumns::FindUnused(const QStringList& wanted, const TArvRecords& rows) const
{
    for (qsizetype i = 0; i < columnCount; ++i)
        if (!wanted.contains(m_columns[i]) && std::ranges::all_of(rows, [i](const TArvRecord& row) {
                return row.GetValue(BESTELL::B_FELD[size_t(i)]).isEmpty();
            }))
            return i;
    return -1;
}

static void EmptyColumn(qsizetype column, TArvDbs& dbs, const TArvKey& order)
{
    TArvRecord without;
    without.SetValue(BESTELL::B_FELD[size_t(column)], {});
    dbs.UpdateRecord(BESTELL, order, without);
}

void TStoredColumns::MakeRoomFor(const QList<TOrderLine>& lines, TArvDbs& dbs, const TArvKey& order)
{
    QStringList wanted;
    for (const TOrderLine& line : lines)
        wanted += line.values.Names();
    wanted.removeDuplicates();
    wanted.removeAll(priceCountryKey);
    const QStringList configured = GetOrderFieldKeys(ReadOrderFields(dbs.GetConfig()));
    const auto isNeeded = [&](const QString& key) {
        return configured.contains(key) ||
               (key != materialKey && key != materialVersionKey && key != currencyKey);
    };
    // Needed keys choose first. The others get what is left, and one that finds no column is
    // passed over without an error.
    std::ranges::stable_partition(wanted, isNeeded);

    const bool hadRoomForCountry = HasRoomForCountry();
    for (const QString& key : wanted) {
        if (m_columns.contains(key))
            continue;
        if (m_columns.size() < columnCount)
            m_columns += key;
        else if (const qsizetype unused = FindUnused(wanted, dbs.ReadRecords(BESTELL, order)); unused >= 0)
            m_columns[unused] = key;
        else if (isNeeded(key)) {
            const auto spare = std::ranges::find_if_not(m_columns, isNeeded);
            if (spare == m_columns.end())
                throw TooManyFields();
            // The old values must go before the column gets its new name, or they would be read as
            // values of that key.
            EmptyColumn(spare - m_columns.begin(), dbs, order);
            *spare = key;
        }
    }
    // With 19 names, the last column held the country. A 20th name takes that column over, so the
    // countries in it are removed.
    if (hadRoomForCountry && !HasRoomForCountry())
        EmptyColumn(columnCount - 1, dbs, order);
    if (const QString names = m_columns.join(u'|'); names != m_storedNames) {
        WriteNames(names, dbs, order);
        m_storedNames = names;
    }
}

void TStoredColumns::WriteNames(QString names, TArvDbs& dbs, const TArvKey& order)
{
    TArvRecord head;
    for (const QString& field : FieldsForNames()) {
        const QString piece = dbs.TruncateToFieldLength(names, BEST_H, field);
        head.SetValue(field, piece);
        names.remove(0, piece.size());
    }
    // Checked before the update, so that a list of names that is cut short never reaches the head.
    if (!names.isEmpty())
        throw TooManyFields();
    dbs.UpdateRecord(BEST_H, order, head);
}
