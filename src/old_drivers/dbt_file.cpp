/*
 * Keeps memos in blocks of 512 bytes, of which number 0 is the header. Append puts each memo
 * behind all others and returns the block from which Read finds it again, up to its end mark.
 */
#include "old_drivers/dbt_file.h"

#include "foundation/files/checked_files.h"

#include <QtEndian>
#include <algorithm>

namespace {

constexpr qint64 blockLength = 512;
constexpr char endOfMemo = '\x1a';
const QByteArray doubleEnd = "\x1a\x1a";
const QByteArray base64Mark = "\2Base64:";

QByteArray FirstBlock(quint32 nextBlock)
{
    QByteArray block(blockLength, '\0');
    qToLittleEndian(nextBlock, block.data());
    block[16] = '\x03';  // the version
    return block;
}

// A memo that itself begins with the mark is encoded too, since Read would otherwise decode it.
// The bytes 41 1A become the mark and QRo=.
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

// Whether memos end with two bytes 1A. The last one shows it: behind it, the rest of its block is empty.
bool TDbtFile::HasDoubleEnds()
{
    // One byte more than a block, as the two ends may lie in different blocks: behind a memo of
    // 511 bytes, the second one begins a new block.
    const qint64 length = std::min(m_file.Size(), blockLength + 1);
    QByteArray last = m_file.Read(m_file.Size() - length, length);
    while (last.endsWith('\0') || last.endsWith(' '))
        last.chop(1);
    return last.endsWith(doubleEnd);
}

QByteArray TDbtFile::Read(quint32 block, bool isBlob)
{
    const QString place = "memo " + QString::number(block);
    const QByteArray endMark = isBlob && HasDoubleEnds() ? doubleEnd : QByteArray(1, endOfMemo);
    QByteArray memo;
    qint64 offset = block * blockLength;
    if (block == 0 || offset >= m_file.Size())
        m_file.FailDamaged(place);
    // Each step reads twice as much as the last, up to 16 MB, so that long memos need few reads.
    for (qint64 length = blockLength; offset < m_file.Size();
         length = std::min(length * 2, qint64(1) << 24)) {
        const qsizetype searched = std::max<qsizetype>(memo.size() - 1, 0);  // a mark may be cut in two
        memo += m_file.Read(offset, std::min(length, m_file.Size() - offset));
        const qsizetype end = memo.indexOf(endMark, searched);
        if (end >= 0) {
            memo.truncate(end);
            return memo.startsWith(base64Mark) ? QByteArray::fromBase64(memo.mid(base64Mark.size())) : memo;
        }
        offset = block * blockLength + memo.size();
    }
    m_file.FailDamaged(place);
}

quint32 TDbtFile::Append(QByteArrayView memo)
{
    const QByteArray stored = ToStoredMemo(memo) + doubleEnd;
    const auto blocksFor = [](qint64 length) { return quint32((length + blockLength - 1) / blockLength); };
    // The place follows from the file's size, not from the number in the first block. In a file of
    // 512 bytes, a memo of 600 takes blocks 1 and 2, and the header then names 3 as the next.
    const quint32 block = std::max(1u, blocksFor(m_file.Size()));
    const quint32 count = blocksFor(stored.size());
    m_file.Write(block * blockLength, stored.leftJustified(count * blockLength, '\0'));
    m_file.Write(0, FirstBlock(block + count));
    return block;
}
