#include "quotation/addresses/contacts.h"

#include "database/catalogue_database.h"
#include "exchange/tables/cell_lines.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "quotation/addresses/address_file.h"
#include "quotation/exports/file_exporter.h"

#include <QHash>
#include <QSet>

namespace {

const QString separator = "\t";

QStringList FieldsOf(const QString& table)
{
    QStringList names;
    for (const TTableField& field : AddressFileFields())
        if (field.table == table)
            names += field.field;
    return names;
}

// The values of a row as cells of the address file, which can hold neither separators nor line breaks
QStringList CellsOf(const TArvRecord& row, const QStringList& fields)
{
    QStringList cells;
    for (const QString& field : fields)
        cells += TrimRightWide(WithoutBreaks(row.GetValue(field), separator));
    return cells;
}

// The values are cut as the database cuts them, so that they are found again.
TArvRecord RowOf(TArvDbs& dbs, const QString& table, const QStringList& line)
{
    TArvRecord row;
    for (size_t i = 0; i < AddressFileFields().size(); ++i)
        if (const TTableField& field = AddressFileFields()[i]; field.table == table)
            row.SetValue(field.field,
                         dbs.TruncateToFieldLength(line.value(qsizetype(i)), table, field.field));
    return row;
}

// True when the cells say nothing else, but may say less.
bool IsCompletedBy(const QStringList& cells, const QStringList& others)
{
    return std::ranges::equal(cells, others, [](const QString& cell, const QString& other) {
        return cell.isEmpty() || cell == other;
    });
}

// Stores the address of a user, unless it is empty or he has it. It completes one that an earlier import has
// brought without some of the columns, but none of the same import: met holds the ids of what that has stored
// or found.
void AddAddress(TArvDbs& dbs, const QString& user, TArvRecord address, const QStringList& comparedFields,
                QSet<QString>& met)
{
    if (CellsOf(address, FieldsOf(ADDRESS)).join(QString()).isEmpty())
        return;
    const QStringList cells = CellsOf(address, comparedFields);
    const TArvRecords present = dbs.ReadRecords(ADDRESS, {{ADDRESS::A_UID, user}});
    const TArvRecord* incomplete = nullptr;
    for (const TArvRecord& other : present) {
        const QString id = other.GetValue(ADDRESS::A_ID);
        const QStringList otherCells = CellsOf(other, comparedFields);
        if (otherCells == cells) {
            met += id;
            return;
        }
        if (!incomplete && !met.contains(id) && IsCompletedBy(otherCells, cells))
            incomplete = &other;
    }
    const QString id = incomplete ? incomplete->GetValue(ADDRESS::A_ID) : NewGuidHex();
    met += id;
    if (incomplete) {
        TArvRecord row;
        for (const QString& field : comparedFields)
            row.SetValue(field, address.GetValue(field));
        dbs.UpdateRecord(ADDRESS, {{ADDRESS::A_ID, id}}, row);
        return;
    }
    address.SetValue(ADDRESS::A_ID, id);
    address.SetValue(ADDRESS::A_UID, user);
    dbs.InsertRecord(ADDRESS, address);
}

// An earlier import may have lacked a column. A company and a name belong together.
void CompleteUser(TArvDbs& dbs, const TArvRecord& user, const TArvRecord& ofLine)
{
    const QStringList names = {USERTAB::U_COMPANY, USERTAB::U_NAME};
    const bool hasName = !CellsOf(user, names).join(QString()).isEmpty();
    TArvRecord row;
    for (const QString& field : FieldsOf(USERTAB)) {
        const QString value = ofLine.GetValue(field);
        const bool isMissing = user.GetValue(field).isEmpty() && !(hasName && names.contains(field));
        if (isMissing && !value.isEmpty())
            row.SetValue(field, value);
    }
    if (row.FieldCount() > 0)
        dbs.UpdateRecord(USERTAB, {{USERTAB::U_ID, user.GetValue(USERTAB::U_ID)}}, row);
}

// Adds the address to the first user of the type with the key. When there is none, he is made of the line.
// True for a user who was there before the import, when it first meets him.
bool AddContact(TArvDbs& dbs, TUserType type, const QStringList& line, const TArvKey& userKey,
                const QStringList& comparedFields, QSet<QString>& met)
{
    // With the type in the key, the database would look through all users of the type.
    const TArvRecords known = dbs.ReadRecords(USERTAB, userKey);
    const int index = known.IndexOfValues({{USERTAB::U_TYPE, UserTypeToText(type)}});
    TArvRecord user = index < 0 ? RowOf(dbs, USERTAB, line) : known.GetRecord(index);
    if (index < 0) {
        user.SetValue(USERTAB::U_ID, NewGuidHex());
        user.SetValue(USERTAB::U_TYPE, UserTypeToText(type));
        dbs.InsertRecord(USERTAB, user);
    } else {
        CompleteUser(dbs, user, RowOf(dbs, USERTAB, line));
    }
    const QString id = user.GetValue(USERTAB::U_ID);
    const bool wasThere = index >= 0 && !met.contains(id);
    met += id;
    AddAddress(dbs, id, RowOf(dbs, ADDRESS, line), comparedFields, met);
    return wasThere;
}

// A user may have come without his number, from a file that lacked the column.
void CompleteNumber(TArvDbs& dbs, TUserType type, const QStringList& line, const QSet<QString>& met)
{
    const TArvKey numberKey = {{USERTAB::U_CUSTNO, line[NumberCell]}};
    // Only the numbers have an index.
    const TArvKey namesKey = {
        {USERTAB::U_CUSTNO, {}}, {USERTAB::U_COMPANY, line[CompanyCell]}, {USERTAB::U_NAME, line[NameCell]}};
    const TArvKey typeKey = {{USERTAB::U_TYPE, UserTypeToText(type)}};
    if (dbs.ReadRecords(USERTAB, numberKey).IndexOfValues(typeKey) >= 0)
        return;
    for (const TArvRecord& user : dbs.ReadRecords(USERTAB, namesKey)) {
        const QString id = user.GetValue(USERTAB::U_ID);
        if (user.GetValue(USERTAB::U_TYPE) == UserTypeToText(type) && !met.contains(id)) {
            TArvRecord row;
            row.SetValue(USERTAB::U_CUSTNO, line[NumberCell]);
            dbs.UpdateRecord(USERTAB, {{USERTAB::U_ID, id}}, row);
            return;
        }
    }
}

void AddSupplier(TArvDbs& dbs, const TArvBestAdress& address, const QString& deliveryId, QSet<QString>& met)
{
    QStringList line = {address.KndID, address.Name,    address.Name2,   address.Url,    {},
                        deliveryId,    address.Name2,   address.Contact, address.Street, address.Zip,
                        address.City,  address.Country, address.Phone,   address.Fax,    address.Email};
    NameByContact(line);
    QStringList comparedFields = FieldsOf(ADDRESS);
    comparedFields.removeOne(ADDRESS::A_ADRESSID);
    AddContact(dbs, TUserType::Supplier, line,
               {{USERTAB::U_COMPANY, address.Name},
                {USERTAB::U_NAME, line[NameCell]},
                {USERTAB::U_URL, address.Url}},
               comparedFields, met);
}

// Each commit waits for the disk, so many addresses share one. Between them, the user sees how far the import
// is and can cancel it; then it is false.
bool ImportInPortions(TArvDbs& dbs, int count, const std::function<void(int index)>& import)
{
    constexpr int portion = 100;
    int stored = 0;
    const auto describe = [&] {
        return WideFormat(TranslateText("!!%d von %d Adressen wurden übernommen. Ein weiterer Import ergänzt "
                                        "die übrigen."),
                          {stored, count});
    };
    try {
        const auto progress = TUserPrompts::Current().StartProgress("!!Import Adressen", true);
        while (stored < count && !progress->IsCancelled()) {
            bool hasWaited = false;
            const auto transaction = BeginWhenFree(dbs, {USERTAB, ADDRESS}, [&](const QString& text) {
                if (!std::exchange(hasWaited, true))
                    progress->SetMessage(text);
                return !progress->IsCancelled();
            });
            if (!transaction)
                break;
            if (hasWaited)
                progress->SetMessage({});
            const int end = std::min(stored + portion, count);
            for (int i = stored; i < end; ++i)
                import(i);
            transaction->Commit();
            stored = end;
            progress->SetProgress(stored, count);
        }
    } catch (const NqException& error) {
        throw NqException(TranslateText(error.Text()) + "\r\n" + describe());
    }
    if (stored < count)
        TUserPrompts::Current().Tell(describe(), TPromptKind::Information);
    return stored == count;
}

}  // namespace

void ExportAddresses(TArvDbs& dbs, TUserType type, const QString& fileName)
{
    QHash<QString, QList<QStringList>> addresses;  // by the users' ids
    for (const TArvRecord& address : dbs.ReadAllRecords(ADDRESS))
        addresses[address.GetValue(ADDRESS::A_UID)] += CellsOf(address, FieldsOf(ADDRESS));
    QStringList lines;
    const QList<QStringList> none = {QStringList(FieldsOf(ADDRESS).size(), QString())};
    for (const TArvRecord& user : dbs.ReadRecords(USERTAB, {{USERTAB::U_TYPE, UserTypeToText(type)}}))
        for (const QStringList& address : addresses.value(user.GetValue(USERTAB::U_ID), none))
            lines += JoinCells(CellsOf(user, FieldsOf(USERTAB)) + address, separator);

    WriteLines(fileName, lines);
}

void ImportAddresses(TArvDbs& dbs, TUserType type, const QString& fileName)
{
    const QList<QStringList> lines = ReadAddressFile(fileName);
    QSet<QString> met;
    int known = 0;
    const bool isComplete = ImportInPortions(dbs, int(lines.size()), [&](int index) {
        const QStringList& line = lines[index];
        const QString& number = line[NumberCell];
        const TArvKey names = {{USERTAB::U_COMPANY, line[CompanyCell]}, {USERTAB::U_NAME, line[NameCell]}};
        if (!number.isEmpty() && !(line[CompanyCell] + line[NameCell]).isEmpty())
            CompleteNumber(dbs, type, line, met);
        if (AddContact(dbs, type, line, number.isEmpty() ? names : TArvKey{{USERTAB::U_CUSTNO, number}},
                       FieldsOf(ADDRESS), met))
            ++known;
    });
    if (!isComplete || known == 0)
        return;
    const QString text =
        TranslateText("!!Einträge, die es schon gab: %d. Nur was ihnen fehlte, wurde ergänzt.");
    TUserPrompts::Current().Tell(WideFormat(text, {known}), TPromptKind::Information);
}

void ImportSuppliers(TArvDbs& dbs, const TBestAdressRecords& addresses, const QString& deliveryId)
{
    QSet<QString> met;
    ImportInPortions(dbs, addresses.Count(),
                     [&](int index) { AddSupplier(dbs, *addresses.GetItem(index), deliveryId, met); });
}
