#include "old_drivers/ntx_file.h"

#include "foundation/files/checked_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QtEndian>
#include <algorithm>
#include <numeric>

// The file is made of pages of 1,024 bytes; the first one is its header. A page begins with the number of its
// keys and the places of their entries in it. An entry is the offset of the page with smaller keys, the
// number of the record and the key. One entry more has only the offset of the page with greater keys.

namespace {

constexpr int pageLength = 1024;
constexpr quint16 indexVersion = 6;
constexpr quint16 olderIndexVersion = 3;
constexpr int expressionOffset = 22;
constexpr int longestExpression = 255;

class TIndexWriter
{
public:
    explicit TIndexWriter(const TSortedKeys& keys) : m_keys(keys), m_entryLength(keys.keyLength + 8)
    {
        m_keysInPage = (pageLength - 2) / (m_entryLength + 2) - 1;
        m_keysInPage -= m_keysInPage % 2;
    }

    QByteArray Write(const QString& expression);

private:
    // How many keys fit into a tree with so many levels below its root.
    size_t CapacityOf(int levels) const
    {
        return levels < 0 ? 0 : (CapacityOf(levels - 1) + 1) * size_t(m_keysInPage + 1) - 1;
    }
    quint32 WriteTree(size_t first, size_t count, int levels);  // the offset of its root
    void PutEntry(QByteArray& page, int position, quint32 smallerKeys, quint32 number) const;

    const TSortedKeys& m_keys;
    int m_entryLength;
    int m_keysInPage;
    QByteArray m_pages = QByteArray(pageLength, '\0');
};

void TIndexWriter::PutEntry(QByteArray& page, int position, quint32 smallerKeys, quint32 number) const
{
    const int offset = 2 + 2 * (m_keysInPage + 1) + position * m_entryLength;
    qToLittleEndian(smallerKeys, page.data() + offset);
    qToLittleEndian(number, page.data() + offset + 4);
    if (number > 0)
        std::ranges::copy(m_keys.KeyOf(number), page.begin() + offset + 8);
}

quint32 TIndexWriter::WriteTree(size_t first, size_t count, int levels)
{
    // The keys are shared out evenly, so that all pages but the root are at least half full.
    const size_t treeCount = levels == 0 ? count + 1 : count / (CapacityOf(levels - 1) + 1) + 1;
    QByteArray page(pageLength, '\0');
    qToLittleEndian(quint16(treeCount - 1), page.data());
    for (int position = 0; position <= m_keysInPage; ++position)
        qToLittleEndian(quint16(2 + 2 * (m_keysInPage + 1) + position * m_entryLength),
                        page.data() + 2 + 2 * position);
    size_t start = 0;
    for (size_t tree = 0; tree < treeCount; ++tree) {
        const size_t end = (count + 1) * (tree + 1) / treeCount - 1;  // of this tree; its key follows
        const quint32 smallerKeys = levels == 0 ? 0 : WriteTree(first + start, end - start, levels - 1);
        PutEntry(page, int(tree), smallerKeys, end < count ? m_keys.numbers[first + end] : 0);
        start = end + 1;
    }
    m_pages += page;
    return quint32(m_pages.size() - pageLength);
}

QByteArray TIndexWriter::Write(const QString& expression)
{
    int levels = 0;
    while (CapacityOf(levels) < m_keys.numbers.size())
        ++levels;
    const quint32 root = WriteTree(0, m_keys.numbers.size(), levels);
    qToLittleEndian(indexVersion, m_pages.data());
    qToLittleEndian(quint16(1), m_pages.data() + 2);
    qToLittleEndian(root, m_pages.data() + 4);
    qToLittleEndian(quint16(m_entryLength), m_pages.data() + 12);
    qToLittleEndian(quint16(m_keys.keyLength), m_pages.data() + 14);
    qToLittleEndian(quint16(m_keysInPage), m_pages.data() + 18);
    qToLittleEndian(quint16(m_keysInPage / 2), m_pages.data() + 20);
    std::ranges::copy(expression.toLatin1(), m_pages.begin() + expressionOffset);
    return m_pages;
}

}  // namespace

void TSortedKeys::Sort(quint32 recordCount)
{
    numbers.resize(recordCount);
    std::iota(numbers.begin(), numbers.end(), 1);
    std::ranges::stable_sort(numbers, {}, [this](quint32 number) { return KeyOf(number); });
}

QString ReadIndexExpression(const QString& path)
{
    QFile file(path);
    const QByteArray header = file.open(QFile::ReadOnly) ? file.read(pageLength) : QByteArray();
    const auto version = header.size() < pageLength ? quint16() : qFromLittleEndian<quint16>(header.data());
    if (version != indexVersion && version != olderIndexVersion)
        return {};
    const char* expression = header.data() + expressionOffset;
    return QString::fromLatin1(expression, qsizetype(qstrnlen(expression, longestExpression + 1)));
}

void WriteIndexFile(const QString& path, const QString& expression, const TSortedKeys& keys)
{
    if (keys.keyLength > longestIndexKey || expression.size() > longestExpression)
        throw NqException(WideFormat(TranslateText("!!Der Index %s ist zu lang."), {expression}));
    TTargetFile file(path);
    file.Write(TIndexWriter(keys).Write(expression));
    file.Commit();
}
