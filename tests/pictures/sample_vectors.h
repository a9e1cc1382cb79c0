// Small vector drawings for the tests of this folder. All show a sheet of 200 x 100 units.
#pragma once

#include <QByteArrayList>

// The fields of a record, little-endian.
QByteArray Words(const QList<int>& values);
QByteArray Longs(const QList<qint64>& values);

QByteArray WmfRecord(int kind, const QByteArray& fields = {});
QByteArray MakeWmf(const QByteArray& records, bool isPlaceable = true);  // 100 units an inch
QByteArray EmfRecord(int kind, const QByteArray& fields = {});
QByteArray MakeEmf(const QByteArray& records);  // a unit a millimetre
// EMF+ records stand in comments between the others, and the first of them is a header.
QByteArray EmfPlusRecord(int kind, int flags, const QByteArray& fields = {});
QByteArray EmfPlusComment(const QByteArray& records);
QByteArray EmfPlusHeader(bool hasEmfTwins = false);
QByteArray Floats(const QList<float>& values);
// The groups are written in one run, parted by blanks; "_" stands for a blank in a value.
QByteArray MakeDxf(const QByteArray& entities, const QByteArray& blocks = {}, const QByteArray& tables = {});
QByteArray ToBinaryDxf(const QByteArray& text, bool hasShortCodes);
QByteArray MakeEps(const QByteArray& program);

// One picture in every format, each with most of what its reader knows. From the top left: a red square from
// 10, 10 to 40, 40; a blue line from 50, 20 to 90, 20; the upper half of a black circle around 120, 40 with a
// radius of 20; "12" with its middle near 170, 25; something green at 25, 70; and nothing at 60, 70.
QByteArray SampleWmf(bool isPlaceable = true);
QByteArray SampleEmf(const QByteArray& firstRecords = {});
QByteArray SampleEmfPlus();
QByteArray SampleDxf();
QByteArray SampleDxfCallouts(const QByteArray& textPlace = "12 142 22 80");  // on a sheet of 200 by 100
QByteArray SampleEps();
