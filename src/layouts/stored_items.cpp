/*
 * Reads the items of a stored text one after the other, and builds the keys of stored lists. Each
 * read moves on by one item, so callers must read in the stored order.
 */
#include "layouts/stored_items.h"

#include "configuration/key_tree.h"
#include "foundation/containers/string_lists.h"

#include <cmath>

TStoredItems::TStoredItems(const QString& text) : m_items(SplitString(text, ";")) {}

void TStoredItems::Read(double& number)
{
    if (!HasNext())
        return;
    QString item = ReadText();
    bool isNumber = !item.contains(u'.');
    const double value = isNumber ? item.replace(u',', u'.').toDouble(&isNumber) : 0;
    m_isIntact = isNumber && std::isfinite(value);
    if (m_isIntact)
        number = value;
}

void TStoredItems::Read(int& number)
{
    if (!HasNext())
        return;
    const QString item = ReadText();
    const int value = item.toInt(&m_isIntact);
    if (m_isIntact)
        number = value;
}

QString TStoredItems::ReadText() { return HasNext() ? m_items[m_next++] : QString(); }

QString StoredLength(double length) { return QString::number(length, 'f', 2).replace(u'.', u','); }

QString NumberedKey(const QString& listKey, int number)
{
    return ChildKey(listKey, "No" + QString::number(number));
}

QStringList ListedKeys(const IArvConfigNat& config, const QString& listKey)
{
    QStringList keys = config.ReadSubKeyNames(listKey);
    for (QString& key : keys)
        key = ChildKey(listKey, key);
    return keys;
}
