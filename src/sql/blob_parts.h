// TBlobsInParts: an engine whose server may be at the end of a slow line, where a long blob takes minutes.
#pragma once

#include "sql/record.h"

#include <QHash>

struct TBlobPart
{
    QByteArray bytes;
    // Of the whole blob. Only the part from 0 has them; there is none when the size is 0.
    qint64 size = 0;
    QByteArray hash = {};  // SHA-256, in hex
};

// Between two parts others may change the blob, so whoever has put them together compares the hash.
class TBlobsInParts
{
public:
    virtual ~TBlobsInParts() = default;
    virtual TBlobPart ReadBlobPart(const QString& table, const TArvKey& key, const QString& field,
                                   qint64 start, int length) = 0;
    // The size of each, by its hash; equal ones count once.
    virtual QHash<QByteArray, qint64> ListBlobSizes(const QString& table, const QString& field) = 0;
};
