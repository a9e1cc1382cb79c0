// TStueckRow: one row of a parts list.
#pragma once

#include "database/places.h"

#include <QIcon>
#include <QStringList>

// The columns of a parts list. The first holds the icons, the last stands for the level's first field, and
// those between are never shown.
enum TStueckColumn
{
    ColumnIcons,
    ColumnNotes,
    ColumnSach,
    ColumnSVer,
    ColumnVari,
    ColumnVer,
    ColumnLfdNr,
    ColumnArt,
    ColumnMatNr,
    ColumnMVer,
    ColumnStatus,
    ColumnDocument,
    ColumnUpdate,
    ColumnDocumentKey,
    ColumnFirstField
};

// An icon at the left of a row.
struct TImagePosRec
{
    QString name;
    QIcon picture;
    int pluginIndex = -1;  // of the plug-in that gave it

    bool IsPartIcon() const;  // it tells a part from an assembly
};

// The colours come from the palette.
enum class TRowLook : quint8
{
    Plain,
    SearchHit,
    NotOnSheet
};

struct TStueckRow
{
    // From KATALOG
    TPositionKey position = {};
    TAssemblyKey subAssembly = {};  // K_SACH and K_SVER; also set for parts
    TMaterialKey material = {};
    QString art = {};

    QString status = {};  // M_STATUS
    bool isFromUpdate = false;
    bool isOrderable = false;

    // A value and a text for each field of the level. What is missing is empty.
    QStringList values = {};
    QStringList displayTexts = {};  // may be HTML

    // Found out later, when there is time
    bool areIconsDirty = false;
    QList<TImagePosRec> icons = {};
    bool hasNotes = false;
    bool hasDocument = false;
    QString documentKey = {};

    TRowLook look = TRowLook::Plain;
    bool isHidden = false;  // while the grid filters
    int clickedColumn = ColumnIcons;

    bool HasHistory() const { return status == u"H"; }
    bool IsSubAssembly() const { return art.isEmpty() && !subAssembly.number.isEmpty(); }
    void SetIcons(const QList<TImagePosRec>& newIcons) { icons = newIcons; }
    void ClearIcons() { icons.clear(); }

    // By the number of a column; one that the row lacks is empty. Only fields have display texts.
    QString GetCellText(int column) const;
    void SetCellText(int column, const QString& text);
    QString GetDisplayText(int column) const { return displayTexts.value(column - ColumnFirstField); }
    void SetDisplayText(int column, const QString& text);
};
