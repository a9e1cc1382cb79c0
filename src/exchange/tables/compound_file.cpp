/*
 * Unpacks a container of named streams that is held whole in memory. The constructor checks the
 * head, builds the table that tells which sector follows which, lists the streams of the folder,
 * and reads the table of the small sectors last. This order is binding, since ReadChain follows
 * chains through the finished sector table. Stream then looks up a name and gathers the sectors of
 * its chain, either from the file or from the block that small streams share. Damage that is
 * noticed ends in a std::runtime_error.
 */
#include "exchange/tables/compound_file.h"

#include "foundation/text/encodings.h"

#include <QtEndian>
#include <algorithm>
#include <stdexcept>

namespace {

constexpr qsizetype headSize = 512;
constexpr quint32 lastSector = 0xFFFFFFFA;  // this and all above it stand for no sector
constexpr qsizetype smallSectorSize = 64;

// Refuses to read past the end, so callers can pass a place without comparing it with the size
// first.
template <typename T>
T NumberAt(QByteArrayView bytes, qsizetype place)
{
    if (place + qsizetype(sizeof(T)) > bytes.size())
        throw std::runtime_error("The compound file is too short");
    return qFromLittleEndian<T>(bytes.data() + place);
}

std::vector<quint32> NumbersIn(QByteArrayView bytes)
{
    // Bytes at the end that fill no whole number are dropped: 10 bytes give 2 numbers.
    std::vector<quint32> numbers(size_t(bytes.size()) / sizeof(quint32));
    qFromLittleEndian<quint32>(bytes.data(), qsizetype(numbers.size()), numbers.data());
    return numbers;
}

// Calls take for each sector of a chain. A chain that is longer than the number of sectors runs in a circle.
template <typename TTake>
void FollowChain(const std::vector<quint32>& next, quint32 first, qsizetype sectorCount, TTake take)
{
    qsizetype count = 0;
    for (quint32 sector = first; sector < lastSector; sector = next[sector]) {
        // The range is checked before take and before the step to next[sector], so neither gets a
        // number outside the table.
        if (sector >= next.size() || ++count > sectorCount)
            throw std::runtime_error("The compound file has a broken chain");
        take(sector);
    }
}

}  // namespace

bool TCompoundFile::HasItsMark(QByteArrayView bytes)
{
    return bytes.startsWith(QByteArrayView("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1", 8));
}

TCompoundFile::TCompoundFile(const QByteArray& bytes) : m_bytes(bytes)
{
    const quint16 shift = NumberAt<quint16>(m_bytes, 0x1E);
    if (!HasItsMark(m_bytes) || m_bytes.size() < headSize || (shift != 9 && shift != 12))
        throw std::runtime_error("This is no compound file");
    // A shift of 9 gives sectors of 512 bytes, 12 gives 4096.
    m_sectorSize = qsizetype(1) << shift;
    m_smallLimit = NumberAt<quint32>(m_bytes, 0x38);
    ReadSectorTable();
    ReadFolder();
    m_nextSmall = NumbersIn(ReadChain(NumberAt<quint32>(m_bytes, 0x3C)));
}

// The first sector lies behind the head of the file, which is as long as a sector.
QByteArrayView TCompoundFile::Sector(quint32 number) const
{
    // Widened before the addition, so that a large number can't wrap to a small place. With
    // sectors of 512 bytes, sector 0 begins at 512 and sector 2 at 1536.
    const qsizetype place = (qsizetype(number) + 1) * m_sectorSize;
    if (place >= m_bytes.size())
        throw std::runtime_error("The compound file is too short");
    // The last sector may be cut off by the end of the file and is then shorter.
    return QByteArrayView(m_bytes).sliced(place, std::min(m_sectorSize, m_bytes.size() - place));
}

// The table lies in sectors of its own. The head names the first of them, the others are named in further
// sectors, each of which ends with the number of the next.
void TCompoundFile::ReadSectorTable()
{
    // The head has room for 109 numbers from here on: (512 - 76) / 4. Unused ones are still among
    // them until erase_if below.
    std::vector<quint32> places = NumbersIn(QByteArrayView(m_bytes).first(headSize).sliced(0x4C));
    const size_t mostSectors = size_t(m_bytes.size() / m_sectorSize);
    quint32 more = NumberAt<quint32>(m_bytes, 0x44);
    while (more < lastSector) {
        const std::vector<quint32> numbers = NumbersIn(Sector(more));
        // Sectors that name each other in a circle would let places grow forever; the limit ends
        // that. Two numbers are the least that leave one beside the link to the next sector.
        if (numbers.size() < 2 || places.size() > mostSectors + headSize)
            throw std::runtime_error("The compound file has a broken chain");
        places.insert(places.end(), numbers.begin(), numbers.end() - 1);
        more = numbers.back();
    }
    std::erase_if(places, [](quint32 sector) { return sector >= lastSector; });
    if (places.size() > mostSectors)
        throw std::runtime_error("The compound file names too many sectors");
    // The parts are joined in the order in which they are named, because the index in m_next is
    // the sector number. With 512 bytes each part covers 128 sectors, so the second one describes
    // 128 to 255.
    for (const quint32 place : places) {
        const std::vector<quint32> numbers = NumbersIn(Sector(place));
        m_next.insert(m_next.end(), numbers.begin(), numbers.end());
    }
}

void TCompoundFile::ReadFolder()
{
    constexpr qsizetype entrySize = 128;
    constexpr char stream = 2;
    constexpr char root = 5;
    const QByteArray folder = ReadChain(NumberAt<quint32>(m_bytes, 0x30));
    for (qsizetype place = 0; place + entrySize <= folder.size(); place += entrySize) {
        const QByteArrayView entry = QByteArrayView(folder).sliced(place, entrySize);
        // The stored size counts the two bytes of the closing zero: "Workbook" has 18, of which 16
        // are read. The clamp keeps a wrong size within the 64 bytes of the name.
        const qsizetype nameSize = std::clamp<qsizetype>(NumberAt<quint16>(entry, 0x40), 2, 64) - 2;
        const TStream found = {Utf16ToWide(entry.first(nameSize)), NumberAt<quint32>(entry, 0x74),
                               NumberAt<quint32>(entry, 0x78)};
        if (entry[0x42] == stream)
            m_streams.push_back(found);
        else if (entry[0x42] == root && m_smallStreams.isEmpty())
            m_smallStreams = ReadChain(found.firstSector);
    }
}

QByteArray TCompoundFile::ReadChain(quint32 first) const
{
    QByteArray result;
    const qsizetype sectorCount = m_bytes.size() / m_sectorSize + 1;
    FollowChain(m_next, first, sectorCount, [&](quint32 sector) { result += Sector(sector); });
    return result;
}

const TCompoundFile::TStream* TCompoundFile::FindStream(const QString& name) const
{
    const auto found = std::ranges::find(m_streams, name, &TStream::name);
    return found == m_streams.end() ? nullptr : &*found;
}

QByteArray TCompoundFile::Stream(const QString& name) const
{
    const TStream* stream = FindStream(name);
    if (!stream)
        return {};
    QByteArray result;
    // The size alone tells where the chain runs: from the limit on through sectors of the file,
    // below it through the small ones.
    if (stream->size >= m_smallLimit) {
        result = ReadChain(stream->firstSector);
    } else {
        const qsizetype sectorCount = m_smallStreams.size() / smallSectorSize + 1;
        FollowChain(m_nextSmall, stream->firstSector, sectorCount, [&](quint32 sector) {
            result += m_smallStreams.mid(qsizetype(sector) * smallSectorSize, smallSectorSize);
        });
    }
    // A chain yields whole sectors. A small stream of 100 bytes comes as two of 64, and the last
    // 28 bytes are cut off here.
    result.truncate(stream->size);
    return result;
}
