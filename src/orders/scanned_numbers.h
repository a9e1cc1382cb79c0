// TScannedNumbers: tells which texts in the fields of an item are the numbers of parts. A scanner types them
// wherever the focus is, also behind a quantity.
#pragma once

#include <QString>
#include <optional>

class TArvDbs;
class TScannedText;

struct TCountedNumber
{
    QString number;
    double quantity;
    bool isSure;  // digits alone may be a version, or belong to the number
};

class TScannedNumbers
{
public:
    explicit TScannedNumbers(TArvDbs& dbs) : m_dbs(dbs) {}

    // Whether the catalogue has such a part. None while the server doesn't answer: what is typed then stays
    // in its field, and only storing the item fails.
    std::optional<bool> IsKnown(const QString& typed, bool mayHaveFillingZeros = true) const;

    // Each returns how many digits of a quantity were typed before the number, or -1 without one.
    qsizetype FindIn(const QString& typed) const;  // 1 in "541300070"
    qsizetype FindInQuantity(const QString& typed) const;
    qsizetype FindInOtherField(const QString& typed) const;  // such as a description

    bool HasQuantityBefore(const TScannedText& number) const;
    // In "3 x 4711" and "4711 3 pcs". None when the catalogue knows the whole text, or doesn't know the rest.
    std::optional<TCountedNumber> FindCounted(const QString& typed) const;
    // In the field of the quantity, which may have refused another text before
    bool LooksLikePart(const QString& typed, bool wasRefused) const;

private:
    TArvDbs& m_dbs;
};
