// What the bars and menus of TFormStdStueckListe offer, and when.
#pragma once

#include "imaging/gear_types.h"

#include <QMap>

enum class TAssemblyCommand : quint8
{
    // The heading line, and the menu of its information button
    ShowTree,
    Root,
    LevelUp,
    ModuleBack,
    ModuleForward,
    Documents,
    RelatedInfo,
    AssemblyInfo,
    SheetInfo,
    Filter,
    // Above the drawing and above the list
    SheetBack,
    SheetForward,
    Preview,
    Show3D,
    ItemsOnImage,
    ListBelow,
    ListRight,
    // The list's menu
    Search,
    OrderRows,
    FocusPart,
    PrintList,
    RowInfo,
    RowNotes,
    RowUsage,
    RowHistory,
    CopyCell,
    CopyRows,
    CopyColumn,
    CopyAll,
    // The drawing's menu
    OrderHotspot,
    DrawingInfo,
    DrawingNotes,
    PrintDrawing,
    PrintSection,
    CopyDrawing
};

// What the catalogue has switched on, and the program can do
struct TAssemblyFeatures
{
    bool tree = false;
    bool moduleSteps = false;
    bool preview = false;
    bool itemsOnImage = false;
    bool search = false;
    bool filter = false;
    bool ordering = false;
    bool printing = false;
    bool copyingDrawings = false;
    bool partInfo = false;
    bool drawingInfo = false;
    bool usage = false;
    bool partNotes = false;
    bool drawingNotes = false;
};

struct TAssemblySituation
{
    TAssemblyFeatures offers = {};

    bool isShown = true;  // an assembly is
    bool isRoot = false;
    bool canStepBack = false;
    bool canStepForward = false;
    bool hasDocuments = false;  // and no other button for them

    int sheetCount = 0;
    int sheet = 0;
    bool isPreview = false;
    bool has3DAnd2D = false;  // the sheet; in the overview, one of them
    TGearCapabilities capabilities = {};
    bool isZoomed = false;

    int selectedCount = 0;
    bool canOrderSelection = false;
    bool hasHistory = false;        // the selected part
    bool isRowOnThisSheet = false;  // the selected one has a hotspot there
    bool isRowOnOtherSheet = false;
};

enum class TCommandState : quint8
{
    Hidden,
    Disabled,
    Enabled
};

QMap<TAssemblyCommand, TCommandState> GetCommandStates(const TAssemblySituation& now);  // of all of them
