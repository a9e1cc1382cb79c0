// TMetafileRecord: reads the little-endian fields of a WMF or EMF record, or of another binary drawing, one
// after the other.
#pragma once

#include "pictures/vector/vector_canvas.h"

#include <QtEndian>

// Whatever reaches beyond its end refuses the drawing.
class TMetafileRecord
{
public:
    explicit TMetafileRecord(QByteArrayView bytes) : m_bytes(bytes) {}

    qint64 Left() const { return m_bytes.size() - m_place; }

    // Counted from the start of the record.
    QByteArrayView BytesAt(qint64 place, qint64 count) const
    {
        if (place < 0 || count < 0 || place + count > m_bytes.size())
            RefuseDrawing();
        return m_bytes.sliced(place, count);
    }

    QByteArrayView Bytes(qint64 count)
    {
        const QByteArrayView bytes = BytesAt(m_place, count);
        m_place += count;
        return bytes;
    }

    void Skip(qint64 count) { Bytes(count); }

    QByteArrayView TextToZero()  // without the zero
    {
        const qsizetype length = m_bytes.sliced(m_place).indexOf('\0');
        if (length < 0)
            RefuseDrawing();
        const QByteArrayView text = Bytes(length);
        Skip(1);
        return text;
    }

    template <typename T>
    T Read()
    {
        return qFromLittleEndian<T>(Bytes(sizeof(T)).data());
    }

    QColor Color()
    {
        const quint32 value = Read<quint32>();
        return QColor(value & 0xFF, value >> 8 & 0xFF, value >> 16 & 0xFF);
    }

    template <typename T>
    QPointF Point()
    {
        const double x = Read<T>();
        return {x, double(Read<T>())};
    }

    template <typename T>
    QRectF Rect()  // by two corners
    {
        const QPointF first = Point<T>();
        return {first, Point<T>()};
    }

    template <typename T>
    QRectF Box()  // by a corner and a size
    {
        const QPointF corner = Point<T>();
        const QPointF size = Point<T>();
        return {corner, QSizeF(size.x(), size.y())};
    }

    template <typename T>
    QPolygonF Points(qint64 count)
    {
        if (count > TVectorCanvas::mostPathElements)
            RefuseDrawing();
        QPolygonF points;
        while (points.size() < count)
            points << Point<T>();
        return points;
    }

    QTransform Transform()
    {
        const QPolygonF rows = Points<float>(3);
        return {rows[0].x(), rows[0].y(), rows[1].x(), rows[1].y(), rows[2].x(), rows[2].y()};
    }

    // First how many points each has, then all the points.
    template <typename TCount, typename T>
    QPainterPath Polygons(qint64 count, bool areClosed)
    {
        TMetafileRecord counts(Bytes(count * qint64(sizeof(TCount))));
        QPainterPath path;
        while (counts.Left() > 0 && path.elementCount() <= TVectorCanvas::mostPathElements) {
            path.addPolygon(Points<T>(counts.Read<TCount>()));
            if (areClosed)
                path.closeSubpath();
        }
        return path;
    }

private:
    QByteArrayView m_bytes;
    qint64 m_place = 0;
};
