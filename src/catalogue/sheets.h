// TImageDataList: the drawing sheets of one assembly, each a TImageData.
#pragma once

#include "database/drawing_key.h"
#include "database/places.h"

#include <QHash>
#include <optional>

class TArvDbs;

struct TImageData
{
    QString ImageId;
    QString ImageVersion;
    QString SheetName;  // by which rows of the parts list name it
    int Variants = 0;   // of TPoolImageInfo

    bool Has3DAnd2D() const;
};

struct TSheetFile
{
    TDrawingKey drawing;  // with the language and the usage that the pool has
    QString type;         // an extension
};

// The variant that comes nearest to what is wanted
TSheetFile ResolveSheetFile(TArvDbs& dbs, const TImageData& sheet, bool wants3D, const QString& language);

// Where a row of the parts list is drawn
struct TRowPlace
{
    QString hotspotKey;
    std::optional<QString> sheetName = {};  // none where the level has no such column; empty: on all sheets
};

struct TFoundSheets
{
    int best = 0;  // the current one, unless only others show the row: then the last of them
    QList<int> all = {};
};

class TImageDataList
{
public:
    // In the natural order of their names: sheet 10 comes after sheet 9.
    void LoadSheets(TArvDbs& dbs, const TAssemblyKey& assembly, const QString& language, bool useFilter);
    void Clear();

    int Count() const { return int(m_sheets.size()); }
    bool IsValidSheet(int index) const { return index >= 0 && index < Count(); }
    int ClampSheetIndex(int index) const { return std::max(0, std::min(index, Count() - 1)); }
    const TImageData* Find(int index) const { return IsValidSheet(index) ? &m_sheets[index] : nullptr; }
    std::optional<int> IndexOf(const QString& sheetName) const;
    auto begin() const { return m_sheets.begin(); }
    auto end() const { return m_sheets.end(); }

    TFoundSheets FindSheetsWithKey(TArvDbs& dbs, int current, const TRowPlace& row) const;

    enum class TRowState : quint8
    {
        OnSheet,
        Pale,      // not on this sheet
        Elsewhere  // pale, and left out of the list when only the parts of the drawing are wanted
    };
    TRowState StateOfRow(int current, const TRowPlace& row, bool hasHotspot) const;

    QString Caption(int current) const;  // "Blatt 2 von 5", translated; empty without sheets

private:
    QList<int> SheetsWithHotspot(TArvDbs& dbs, const QString& key) const;

    QList<TImageData> m_sheets;
    mutable QHash<QString, QList<int>> m_sheetsOfHotspots;  // each change of the window asks for them again
};
