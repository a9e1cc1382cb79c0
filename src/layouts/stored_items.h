// TStoredItems: reads the numbers of a stored text such as "150,00;200,00;1". Their decimal mark is "," on
// every machine.
#pragma once

#include <QStringList>

class IArvConfigNat;

// A read leaves its target alone when the item is missing. The first item that is no number ends all reading.
class TStoredItems
{
public:
    explicit TStoredItems(const QString& text);

    int Count() const { return int(m_items.size()); }
    bool IsIntact() const { return m_isIntact; }

    void Read(double& number);
    void Read(int& number);
    QString ReadText();  // empty when it is missing

    template <typename TEnum>
    void ReadEnum(TEnum& value)
    {
        int number = int(value);
        Read(number);
        value = TEnum(number);
    }

private:
    bool HasNext() const { return m_isIntact && m_next < Count(); }

    QStringList m_items;
    int m_next = 0;
    bool m_isIntact = true;
};

QString StoredLength(double length);  // with two decimals

// Lists that are stored as a key an item: "No1", "No2" and so on. They are read whatever their names.
QString NumberedKey(const QString& listKey, int number);
QStringList ListedKeys(const IArvConfigNat& config, const QString& listKey);
