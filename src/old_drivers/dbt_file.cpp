#include "old_drivers/dbt_file.h"

#include "foundation/files/checked_files.h"

#include <QtEndian>
#include <algorithm>

namespace {

constexpr qint64 blockLength = 512;
constexpr char endOfMemo = '\x1a';
const QByteArray base64Mark = "\2Base64:";

QByteArray FirstBlock(quint32 nextBlock)
{
    QByteArray block(blockLength, '\0');
    qToLittleEndian(nextBlock, block.data());
    block[16] = '\x03';  // the version
    return block;
}

QByteArray ToStoredMemo(QByteArrayView memo)
{
    const bool isPlain = !memo.contains(endOfMemo) && !memo.startsWith(base64Mark);
    return isPlain ? memo.toByteArray() : base64Mark + memo.toByteArray().toBase64();
}

}  // namespace

void TDbtFile::Create(const QString& path)
{
    TTargetFile file(path);
    file.Write(FirstBlock(1));
    file.Commit();
}

QByteArray TDbtFile::Read(quint32 block)
{
    const QString place = "memo " + QString::number(block);
    QByteArray memo;
    qint64 offset = block * blockLength;
    if (block == 0 || offset >= m_file.Size())
        m_file.FailDamaged(place);
    for (qint64 length = blockLength; offset < m_file.Size();
         length = std::min(length * 2, qint64(1) << 24)) {
        const QByteArray part = m_file.Read(offset, std::min(length, m_file.Size() - offset));
        const qsizetype end = part.indexOf(endOfMemo);
        memo += end < 0 ? part : part.first(end);
        if (end >= 0)
            return memo.startsWith(base64Mark) ? QByteArray::fromBase64(memo.mid(base64Mark.size())) : memo;
        offset += part.size();
    }
    m_file.FailDamaged(place);
}

quint32 TDbtFile::Append(QByteArrayView memo)
{
    const QByteArray stored = ToStoredMemo(memo) + endOfMemo + endOfMemo;
    const auto blocksFor = [](qint64 length) { return quint32((length + blockLength - 1) / blockLength); };
    const quint32 block = std::max(1u, blocksFor(m_file.Size()));
    const quint32 count = blocksFor(stored.size());
    m_file.Write(block * blockLength, stored.leftJustified(count * blockLength, '\0'));
    m_file.Write(0, FirstBlock(block + count));
    return block;
}
