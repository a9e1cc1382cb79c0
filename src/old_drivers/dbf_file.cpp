/*
 * Creates, reads and changes a table's records as bytes and leaves the meaning of the fields to
 * the caller. The constructor checks the header and the fields first, since every offset rests on
 * their lengths. Reading goes through one block of records in memory, which each write of a record
 * drops. Appending writes the record before the count in the header, and Pack copies what is not
 * deleted into a new file.
 */
#include "old_drivers/dbf_file.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QDate>
#include <QtEndian>
#include <algorithm>
#include <sys/stat.h>

// The header has 32 bytes: the version, the date of the last change, the number of records (at 4), its own
// length (8) and that of a record (10). Then come 32 bytes for each field and the byte 0D.

namespace {

constexpr int headLength = 32;
constexpr int fieldLength = 32;
constexpr char endOfFields = '\x0d';
constexpr char endOfFile = '\x1a';
constexpr char withoutMemos = '\x03';
constexpr char withMemos = '\x83';
constexpr int bytesInBlock = 256 * 1024;

template <typename TNumber>
TNumber NumberAt(QByteArrayView bytes, qsizetype offset)
{
    return qFromLittleEndian<TNumber>(bytes.data() + offset);
}

// The part of the header that changes with each write: from the date to the number of records.
QByteArray ChangingHead(quint32 recordCount)
{
    const QDate today = QDate::currentDate();
    QByteArray head(7, '\0');
    head[0] = char(today.year() - 1900);
    head[1] = char(today.month());
    head[2] = char(today.day());
    qToLittleEndian(recordCount, head.data() + 3);
    return head;
}

// The zeros that pad the name also end it, as Create lets through ten characters at most. A length
// of 300 (hex 012C) becomes the bytes 2C and 01.
QByteArray DescribeField(const TDbfField& field)
{
    QByteArray bytes = field.name.toLatin1().leftJustified(fieldLength, '\0');
    bytes[11] = field.type;
    bytes[16] = char(field.length & 0xff);
    bytes[17] = char(field.length >> 8);  // Clipper's long texts; other types have their decimals here
    return bytes;
}

bool IsMark(char byte) { return byte == ' ' || byte == '*'; }  // with which every record begins

bool IsFieldName(const QString& name)
{
    return !name.isEmpty() && std::ranges::all_of(name, [](QChar c) {
        return (c >= u'A' && c <= u'Z') || (c >= u'0' && c <= u'9') || c == u'_';
    });
}

[[noreturn]] void FailCreating(const QString& path, const QString& reason)
{
    throw NqException(TranslateText("!!Ungültige Tabelle") + ": " + path + " (" + reason + u')');
}

}  // namespace

void TDbfFile::Create(const QString& path, std::vector<TDbfField> fields)
{
    int recordLength = 1;
    QByteArray descriptions;
    for (const TDbfField& field : fields) {
        if (!IsFieldName(field.name) || field.name.size() > longestName)
            FailCreating(path, field.name);
        recordLength += field.length;
        descriptions += DescribeField(field);
    }
    const qsizetype headerLength = headLength + descriptions.size() + 1;
    // Both lengths must fit into 16 bits. With 2046 fields the header has 32 + 2046 * 32 + 1 =
    // 65505 bytes; with 2047 it would have 65537, which fails.
    if (fields.empty() || recordLength > 0xffff || headerLength > 0xffff)
        FailCreating(path,
                     QString::number(fields.size()) + " fields, " + QString::number(recordLength) + " bytes");

    const bool hasMemos = std::ranges::find(fields, 'M', &TDbfField::type) != fields.end();
    QByteArray head = (hasMemos ? withMemos : withoutMemos) + ChangingHead(0);
    head.resize(headLength, '\0');
    qToLittleEndian(quint16(headerLength), head.data() + 8);
    qToLittleEndian(quint16(recordLength), head.data() + 10);
    TTargetFile file(path);
    // The header's length counts the 0D but not the 1A, so the first record appended overwrites
    // the 1A.
    file.Write(head + descriptions + endOfFields + endOfFile);
    file.Commit();
}

QString TDbfFile::ChangeMark(const QString& path)
{
    struct stat status = {};
    if (stat(QFile::encodeName(ToDiskPath(path)).constData(), &status) != 0)
        return {};
    return QString("%1 %2 %3 %4")
        .arg(status.st_ino)
        .arg(status.st_size)
        .arg(status.st_mtim.tv_sec)
        .arg(status.st_mtim.tv_nsec);
}

TDbfFile::TDbfFile(const QString& path) : m_file(path)
{
    const QByteArray head = m_file.Read(0, headLength);
    m_recordCount = NumberAt<quint32>(head, 4);
    m_headerLength = NumberAt<quint16>(head, 8);
    m_recordLength = NumberAt<quint16>(head, 10);
    if (head[0] != withoutMemos && head[0] != withMemos)
        FailDamaged("version " + QString::number(uchar(head[0])));
    // Must come before the division below: it fails unless the mark and the fields fill the record
    // exactly, which rules out a record length of 0.
    ReadFields();
    // The division drops a remainder: with records of 10 bytes, 31 bytes behind the header are 3
    // records and the final 1A.
    const qint64 stored = (m_file.Size() - m_headerLength) / m_recordLength;
    if (stored < m_recordCount)
        FailDamaged("less than " + QString::number(m_recordCount) + " records");
    // A program that dies while it appends has not yet counted its records.
    if (stored > m_recordCount && IsMark(m_file.Read(OffsetOf(m_recordCount + 1), 1)[0]))
        m_recordCount = quint32(stored);
}

void TDbfFile::ReadFields()
{
    const QByteArray header = m_file.Read(0, m_headerLength);
    int offset = 1;
    for (qsizetype place = headLength; place + fieldLength < header.size() && header[place] != endOfFields;
         place += fieldLength) {
        const QByteArrayView description = QByteArrayView(header).sliced(place, fieldLength);
        TDbfField& field = m_fields.emplace_back();
        field.name = QString::fromLatin1(description.first(qstrnlen(description.data(), 11))).toUpper();
        field.type = description[11];
        // Byte 17 belongs to the length of texts only. A number 10 long with 2 decimals would
        // otherwise seem to have 2 * 256 + 10 = 522 bytes.
        field.length = field.type == 'C' ? NumberAt<quint16>(description, 16) : uchar(description[16]);
        field.offset = offset;
        offset += field.length;
        if (!IsFieldName(field.name) || !QByteArrayView("CDFLMN").contains(field.type))
            FailDamaged("field " + QString::number(m_fields.size()));
    }
    if (m_fields.empty() || offset != m_recordLength)
        FailDamaged("fields");
}

const TDbfField* TDbfFile::FindField(const QString& name) const
{
    const auto field = std::ranges::find(m_fields, name, &TDbfField::name);
    return field == m_fields.end() ? nullptr : &*field;
}

QByteArrayView TDbfFile::ReadRecord(quint32 number)
{
    if (number == 0 || number > m_recordCount)
        FailDamaged("record " + QString::number(number));
    // A jump reads just the one record, but going on to the next one then meets m_blockEnd and
    // fetches about 256 KB: with records of 100 bytes, 262144 / 100 + 1 = 2622 of them. As an
    // empty block ends at 1, a pass from record 1 starts with a large read.
    if (number < m_blockStart || number >= m_blockEnd) {
        // Reading on from the last block fetches many records at once.
        const quint32 atOnce = number == m_blockEnd ? quint32(bytesInBlock / m_recordLength + 1) : 1;
        const quint32 count = std::min(atOnce, m_recordCount - number + 1);
        m_block = m_file.Read(OffsetOf(number), qint64(count) * m_recordLength);
        m_blockStart = number;
        m_blockEnd = number + count;
    }
    const auto record =
        QByteArrayView(m_block).sliced(qsizetype(number - m_blockStart) * m_recordLength, m_recordLength);
    if (!IsMark(record[0]))
        FailDamaged("record " + QString::number(number));
    return record;
}

// The new record overwrites the old 1A and brings its own. If the program ends before the header
// is written, the constructor still finds the record by its mark.
void TDbfFile::AppendRecord(QByteArrayView record)
{
    WriteRecord(m_recordCount + 1, record.toByteArray() + endOfFile);
    ++m_recordCount;  // only now: the disk may be full
    m_file.Write(1, ChangingHead(m_recordCount));
}

// Writes just the bytes given, which need not be a whole record: AppendRecord adds the 1A this
// way, and DeleteRecord changes the mark alone and leaves the fields as they were.
void TDbfFile::WriteRecord(quint32 number, QByteArrayView record)
{
    // Equal bounds make the block empty, so that the next ReadRecord fetches from the file and not
    // the old bytes.
    m_blockStart = m_blockEnd = 1;
    m_file.Write(OffsetOf(number), record);
}

void TDbfFile::DeleteRecord(quint32 number) { WriteRecord(number, "*"); }

// The records behind a deleted one move up: when 2 of 3 is deleted, 3 becomes 2. Numbers and
// sorted keys taken before don't fit the new file.
void TDbfFile::Pack()
{
    TTargetFile file(m_file.Path());
    QByteArray header = m_file.Read(0, m_headerLength);
    file.Write(header);
    quint32 count = 0;
    for (quint32 number = 1; number <= m_recordCount; ++number) {
        const QByteArrayView record = ReadRecord(number);
        if (IsDeleted(record))
            continue;
        file.Write(record);
        ++count;
    }
    file.Write(QByteArrayView(&endOfFile, 1));
    // The copied header still has the old count, and the new one is known only now. The date
    // begins at byte 1.
    file.seek(1);
    file.Write(ChangingHead(count));
    file.Commit();
}
