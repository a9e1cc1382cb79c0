/*
 * Keeps in the catalogue's settings which data and price updates are installed, and tells whether
 * an update from the source's list is one of them. Kind and number decide first. Where a row was
 * noted for that number, its date or its texts must agree as well, since a number can come again
 * for another update. WriteInstalledUpdates stores the numbers alone; the rows change through
 * NoteRowsOfInstalled and ForgetRowsOfInstalled.
 */
#include "updates/installed_updates.h"

#include "configuration/config.h"
#include "foundation/containers/string_lists.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "updates/update_files.h"
#include "updates/updates_keys.h"

#include <QRegularExpression>
#include <algorithm>

namespace {

QString WithoutZeros(const QString& number)
{
    // Makes "7" of "007" and "0" of "000", as one digit must remain. "0A" stays as it is, because
    // only digits may follow the zeros.
    static const QRegularExpression zeros("^0+(?=\\d+$)");
    return QString(number).remove(zeros);
}

// "P1", the date, the archive and the text, with tabs between them
QString StartOfRow(const QString& number, TUpdateKind kind)
{
    // The tab belongs to the start: without it, "P1" would also find the rows of "P12".
    return (kind == TUpdateKind::Prices ? u'P' : u'D') + WithoutZeros(number) + u'\t';
}

QString RowOf(const TArvUpdateItem& update)
{
    const QString date = update.hasDate ? DateToYYYYMMDD(update.Date.date()) : QString();
    // simplified() turns tabs and line breaks within the texts into spaces, so they can't be taken
    // for the borders of cells.
    return StartOfRow(update.Number, update.Kind) +
           QStringList({date, update.GetZipName().simplified(), update.Description.simplified()}).join(u'\t');
}

QStringList FindRows(QStringList rows, const QString& number, TUpdateKind kind)
{
    rows.removeIf([start = StartOfRow(number, kind)](const QString& row) { return !row.startsWith(start); });
    return rows;
}

// The maker may have tidied the texts and the names of the archives, or mended the date.
bool AreOfOneUpdate(const QString& row, const QString& other)
{
    // Cell 1 is the date, and the archive and the text follow. A renamed archive with the same
    // date is still the same update; it is another one if the date differs and the texts do too.
    // value() gives an empty text for a row that is too short.
    const QStringList cells = row.split(u'\t'), others = other.split(u'\t');
    return cells.value(1) == others.value(1) || cells.mid(2) == others.mid(2);
}

}  // namespace

bool IsSameNumber(const QString& number, const QString& other)
{
    return WithoutZeros(number) == WithoutZeros(other);
}

bool TInstalledUpdates::HasNumberOf(const TArvUpdateItem& update) const
{
    const auto isSame = [&](const QString& number) { return IsSameNumber(number, update.Number); };
    return (update.Kind == TUpdateKind::Data && std::ranges::any_of(data, isSame)) ||
           (update.Kind == TUpdateKind::Prices && std::ranges::any_of(prices, isSame));
}

// Without a noted row there is nothing to compare, so the number alone counts and the answer is
// no.
bool TInstalledUpdates::HasAnother(const TArvUpdateItem& update) const
{
    const QStringList known = FindRows(rows, update.Number, update.Kind);
    return HasNumberOf(update) && !known.isEmpty() &&
           std::ranges::none_of(
               known, [row = RowOf(update)](const QString& other) { return AreOfOneUpdate(row, other); });
}

TInstalledUpdates ReadInstalledUpdates(const TArvConfig& catalogue)
{
    TInstalledUpdates installed = {catalogue.Read(keys::InstalledUpdates),
                                   catalogue.Read(keys::InstalledPriceUpdates),
                                   catalogue.Read(keys::RowsOfInstalledUpdates)};
    // The first stored list has the numbers of both kinds. One entry is removed for each price
    // update: 1, 1, 2 with price update 1 leaves 1, 2 as data, where removeAll would lose data
    // update 1.
    for (const QString& number : std::as_const(installed.prices))
        installed.data.removeOne(number);
    return installed;
}

void WriteInstalledUpdates(TArvConfig& catalogue, TInstalledUpdates installed)
{
    QStringList all = installed.data + installed.prices;
    SortStringsNatural(all);
    SortStringsNatural(installed.prices);
    // Both lists are written in one batch, because reading subtracts the second from the first.
    TUpdateGuard batch(catalogue);
    catalogue.Write(keys::InstalledUpdates, all);
    catalogue.Write(keys::InstalledPriceUpdates, installed.prices);
    batch.Commit();
}

void NoteRowsOfInstalled(TArvConfig& catalogue, const TArvUpdates& updates)
{
    const TInstalledUpdates installed = ReadInstalledUpdates(catalogue);
    QStringList rows = installed.rows;
    // Looks in installed.rows, not in the growing list, so that several rows with the same number
    // are all noted if they come in one call.
    for (const TArvUpdateItem& update : updates.Items)
        if (installed.Contains(update) && FindRows(installed.rows, update.Number, update.Kind).isEmpty() &&
            IsShownInCatalogue(update, catalogue.GetCatalogIdentifier()))
            rows += RowOf(update);
    if (rows != installed.rows)
        catalogue.Write(keys::RowsOfInstalledUpdates, rows);
}

void ForgetRowsOfInstalled(TArvConfig& catalogue, const QString& number, TUpdateKind kind)
{
    QStringList rows = catalogue.Read(keys::RowsOfInstalledUpdates);
    for (const QString& row : FindRows(rows, number, kind))
        rows.removeAll(row);
    catalogue.Write(keys::RowsOfInstalledUpdates, rows);
}

// An entry is the ISO date, a space and the number. Without an entry for the number, the date
// returned is invalid.
QDate ReadDateOfPriceUpdate(const TArvConfig& catalogue, const QString& number)
{
    for (const QString& dated : catalogue.Read(keys::DatesOfPriceUpdates))
        if (IsSameNumber(TextAfterChar(dated, u' '), number))
            return QDate::fromString(TextBeforeChar(dated, u' '), Qt::ISODate);
    return {};
}

void NoteDateOfPriceUpdate(TArvConfig& catalogue, const QString& number, const QDate& date)
{
    QStringList dates = catalogue.Read(keys::DatesOfPriceUpdates);
    // Also removes an entry that spells the number with other leading zeros. With an invalid date
    // nothing is added, so the call just forgets the old one.
    dates.removeIf([&](const QString& dated) { return IsSameNumber(TextAfterChar(dated, u' '), number); });
    if (date.isValid())
        dates += date.toString(Qt::ISODate) + u' ' + number;
    catalogue.Write(keys::DatesOfPriceUpdates, dates);
}
