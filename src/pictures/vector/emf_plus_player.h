// TEmfPlusPlayer: paints the EMF+ records, which stand in the comments of an EMF file.
#pragma once

#include "pictures/vector/emf_plus_objects.h"

#include <map>

// Some files have every shape twice, for programs that know these records and for others. Those are left to
// the EMF records, on whose pictures stored hotspots lie.
class TEmfPlusPlayer
{
public:
    TEmfPlusPlayer(TVectorCanvas& canvas, const QTransform& deviceToPicture);

    // Without its head. False when it holds no such records; else the canvas may have another clip
    // afterwards.
    bool PlayComment(TMetafileRecord& comment);
    // The EMF records that follow count for nothing.
    bool IsInCharge() const { return m_isInCharge; }

private:
    enum class TKind : quint16;

    struct TState
    {
        QTransform ToPicture() const { return world * QTransform::fromScale(pageScale, pageScale) * device; }

        QTransform world;
        double pageScale = 1;
        QTransform device;
        QRegion clip;  // in pixels of the picture
    };

    template <typename T>
    const T* Object(quint32 number) const;
    QTransform ToPicture() const { return m_state.ToPicture(); }
    double DotsOf(TEmfPlusUnit unit) const;
    double PixelsOf(double length, TEmfPlusUnit unit) const;

    void Play(TKind kind, quint32 flags, TMetafileRecord& record);
    void PlaySetting(TKind kind, quint32 flags, TMetafileRecord& record);
    void PlayTransform(TKind kind, quint32 flags, TMetafileRecord& record);
    void PlayClip(TKind kind, quint32 flags, TMetafileRecord& record);
    void PlayShape(TKind kind, quint32 flags, TMetafileRecord& record);
    void PlayImage(TKind kind, quint32 flags, TMetafileRecord& record);
    void PlayText(quint32 flags, TMetafileRecord& record);
    void PlayGlyphs(quint32 flags, TMetafileRecord& record);

    void CollectObject(quint32 flags, TMetafileRecord& record);
    void Save(quint32 number);
    void Restore(quint32 number);
    void BeginContainer(const QTransform& place, quint32 number);
    QRegion ToRegion(const QPainterPath& path) const;
    QRegion RegionOf(const TEmfPlusRegion& region) const;
    QRegion ReadRegion(TMetafileRecord& nodes, int depth) const;
    QBrush BrushOf(quint32 flags, quint32 number) const;  // for a path in pixels of the picture
    double ScaleOf(const TEmfPlusFont& font) const;
    QPainterPath ReadShape(TKind kind, quint32 flags, TMetafileRecord& record) const;
    void Fill(const QPainterPath& path, const QBrush& brush);
    void FillRegion(quint32 flags, TMetafileRecord& record);

    TVectorCanvas& m_canvas;
    TState m_state;
    std::map<quint32, TState> m_saved;
    std::map<quint32, TEmfPlusObject> m_objects;
    QByteArray m_pieces;  // of an object that several records bring
    qint64 m_wholeSize = 0;
    double m_dotsPerInch = 96;
    bool m_isNeeded = false;  // there are shapes that no EMF record has
    bool m_isInCharge = false;
};
