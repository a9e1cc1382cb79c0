// TItemReader: reads what people type, paste or scan for an item of an order. They look at their paper, so a
// text may stand in another field than it belongs to, and a scanner types wherever the focus is.
//
//   field         text                                   means
//   number        4711, 47 11, 4711 A, 00004711          that part, as typed_parts.h finds it
//                 4110-0030 Cover                        the same, if that is the catalogue's name for it
//                 4110-0030 EUR 42,00                    the same: a price is no quantity
//                 3 x 4711, 4711x3, 4711 3 pcs           three of it
//                 a row with 4110-0030 and 3 behind it   the same, copied from a parts list or a spreadsheet
//                 3 4711, and 3 x 99-123 if unknown      the same, if the user says so
//                 a row with 3 before it, 3.00 or 3 5    the same
//                 3, and a number scanned behind it      three of it
//                 3 alone, if no part has that number    three of the line marked on the page, if the user
//                                                        says so
//   quantity      3, 3 pcs, 1.000                        so many
//                 4110-0030, and 4711 if scanned         the next item
//                 341300070                              three, and 41300070 as the next item
//                 4711 by hand, 1000000                  so many, if the user says so
//                 99-123 if scanned, but unknown         an error
//   description,  41300070, and whatever is scanned      the next item
//   price         4711 behind "3" as the number          three of it
//   any other     41300070                               the next item
//                 99-123                                 a value, such as a serial number
//   drop-down     41300070, unless an entry begins so    the next item
//                 99-123                                 nothing, and it is named in the end
//   description   3 behind a number                      so many
//                 608 behind a number                    the same, if the user says so
#pragma once

#include <QHash>
#include <QStringList>
#include <optional>

class TArvDbs;

inline constexpr double tooMany = 1000;  // as a quantity beside a number: it may be another part's

bool IsFew(const QString& typed);  // a quantity, and hardly a part's number

struct TItemText
{
    QString text = {};           // without blanks around it
    qsizetype scannedFrom = -1;  // where the number begins in it that a scanner has typed; -1 without one

    bool IsScanned() const { return scannedFrom >= 0; }
};

struct TTypedItem
{
    QString number = {};  // of a part; empty when the text has none
    double quantity = 0;  // 0 when the text has none
    bool isSure = true;   // else only the user knows whether that is the quantity
    bool isNext = false;  // the number begins another item, and the quantity is that of the one before
};

class TItemReader
{
public:
    TItemReader(TArvDbs& dbs, const QString& language) : m_dbs(dbs), m_language(language) {}

    // Whether the catalogue has such a part. None while the server doesn't answer: what is typed then stays
    // in its field, and only storing the item fails.
    std::optional<bool> IsKnown(const QString& number, bool mayHaveFillingZeros = true) const;

    TTypedItem ReadNumber(const TItemText& typed) const;
    TTypedItem ReadQuantity(const TItemText& typed) const;
    TTypedItem ReadBehindNumber(const TItemText& typed, const QString& number) const;
    TTypedItem ReadOther(const TItemText& typed) const;
    static TTypedItem ReadDescription(const QString& typed);

private:
    QString FindNumberBesideName(const QString& typed) const;
    QString FindNumberIn(const QStringList& words) const;  // that may have its name and price beside it
    TTypedItem ReadRow(const QString& row) const;
    std::optional<TTypedItem> FindCounted(const QStringList& words) const;
    std::optional<TTypedItem> FindNext(const TItemText& typed) const;

    TArvDbs& m_dbs;
    QString m_language;
    // What IsKnown has found: Tab and Enter ask again, and a server may be slow.
    mutable QHash<std::pair<QString, bool>, bool> m_known;
};
