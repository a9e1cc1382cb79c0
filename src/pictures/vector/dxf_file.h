// TDxfFile: a DXF file in its text form, taken apart. It is a run of groups, each a line with a code and a
// line with a value; code 0 starts an entity.
#pragma once

#include <QHash>
#include <QPointF>
#include <QString>
#include <span>
#include <vector>

struct TDxfGroup
{
    int code = 0;
    int codePage = 1252;
    QByteArrayView value;

    double Number() const;  // 0 for what is no finite number
    int Integer() const;
    QString Text() const;  // UTF-8, else of the code page
};

using TDxfGroups = std::span<const TDxfGroup>;

// A part begins with each group of the code, and the last ends with the groups.
std::vector<TDxfGroups> DxfPartsOf(TDxfGroups groups, int code);

struct TDxfEntity
{
    QByteArrayView type;
    TDxfGroups groups;

    // These read the first group with the code.
    const TDxfGroup* Find(int code) const;
    double Number(int code, double otherwise = 0) const;
    int Integer(int code, int otherwise = 0) const;
    QByteArray Name(int code) const;  // in upper case
    QPointF Point(int xCode) const { return {Number(xCode), Number(xCode + 10)}; }
    // These read all groups with the code.
    QList<double> Numbers(int code) const;
    QList<QPointF> Points(int xCode) const;
};

using TDxfEntities = std::span<const TDxfEntity>;

bool IsBinaryDxf(const QByteArray& bytes);
QByteArray BinaryDxfToText(const QByteArray& bytes);  // refuses a file that is cut off

// The entities point into the file's bytes, which must outlive this object.
class TDxfFile
{
public:
    explicit TDxfFile(const QByteArray& bytes);  // refuses a file that is cut off
    Q_DISABLE_COPY_MOVE(TDxfFile)

    TDxfEntities entities;
    // The keys are names in upper case.
    QHash<QByteArray, TDxfEntities> blocks;    // the first entity of each is its head
    QHash<QByteArray, QByteArray> blockNames;  // by the handles that newer entities know them by
    QHash<QByteArray, TDxfEntity> layers;
    QHash<QByteArray, TDxfEntity> lineTypes;
    QHash<QByteArray, TDxfEntity> dimensionStyles;
    double lineTypeScale = 1;

private:
    void ReadGroups(QByteArrayView bytes);
    void ReadSection(TDxfEntities section);
    void Arrange(TDxfEntities drawn);

    std::vector<TDxfGroup> m_groups;
    std::vector<TDxfEntity> m_entities;
    QHash<quint64, quint64> m_places;  // in the order of drawing, by the handles of what was moved there
};
