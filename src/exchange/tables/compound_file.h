// TCompoundFile: a file that holds streams by their names, as old office programs write it.
#pragma once

#include <QByteArray>
#include <QString>
#include <optional>
#include <vector>

class TCompoundFile
{
public:
    static bool HasItsMark(QByteArrayView bytes);  // the first eight bytes are enough

    // Takes the whole file. A damaged one throws a std::runtime_error here or in Stream.
    explicit TCompoundFile(const QByteArray& bytes);

    bool HasStream(const QString& name) const { return FindStream(name) != nullptr; }
    QByteArray Stream(const QString& name) const;  // empty when there is none

private:
    struct TStream
    {
        QString name;
        quint32 firstSector;
        quint32 size;
    };

    const TStream* FindStream(const QString& name) const;
    QByteArrayView Sector(quint32 number) const;
    QByteArray ReadChain(quint32 first) const;
    void ReadSectorTable();
    void ReadFolder();

    QByteArray m_bytes;
    qsizetype m_sectorSize = 0;
    std::vector<quint32> m_next;  // the sector that follows each
    std::vector<TStream> m_streams;
    QByteArray m_smallStreams;  // all streams below a certain size, which share sectors
    std::vector<quint32> m_nextSmall;
    quint32 m_smallLimit = 0;
};
