/*
 * Decides for each command of the assembly view whether it is hidden, greyed or usable. The answer
 * depends on the given situation alone and changes nothing, so it can be asked for again after any
 * change. Each entry of the map puts two questions to the lambda: is the command offered here, and
 * does it make sense now. A new command needs an entry of its own.
 */
#include "catalogue/assembly_commands.h"

QMap<TAssemblyCommand, TCommandState> GetCommandStates(const TAssemblySituation& now)
{
    using enum TAssemblyCommand;
    const auto state = [&](bool isVisible, bool isEnabled = true) {
        if (!isVisible)
            return TCommandState::Hidden;
        // While no assembly is shown, every visible command is greyed, also those that pass no
        // condition.
        return isEnabled && now.isShown ? TCommandState::Enabled : TCommandState::Disabled;
    };
    const TAssemblyFeatures& offers = now.offers;
    const bool hasSheets = now.sheetCount > 0;
    const bool showsSheet = hasSheets && !now.isPreview;
    const bool hasSelection = now.selectedCount > 0;
    const bool hasSeveral = now.selectedCount > 1;
    // False just for a 3D drawing that lacks capFocusPart; without capThreeD the drawing counts as
    // able. A part on another sheet needs neither.
    const bool gearFocuses = now.capabilities.testFlag(capFocusPart) || !now.capabilities.testFlag(capThreeD);
    const bool canFocus = now.isRowOnOtherSheet || (now.isRowOnThisSheet && gearFocuses);
    // On the last of three sheets, sheet is 2: SheetForward tests 2 < 2 and is greyed, while
    // SheetBack is usable. In the preview both are greyed but stay visible. RowInfo, RowNotes and
    // RowUsage vanish when several rows are selected and are greyed when none is.
    return {
        {ShowTree, state(offers.tree)},
        {Root, state(true, !now.isRoot)},
        {LevelUp, state(true, !now.isRoot)},
        {ModuleBack, state(offers.moduleSteps, now.canStepBack)},
        {ModuleForward, state(offers.moduleSteps, now.canStepForward)},
        {Documents, state(now.hasDocuments)},
        {RelatedInfo, state(offers.partInfo || (offers.drawingInfo && showsSheet))},
        {AssemblyInfo, state(offers.partInfo)},
        {SheetInfo, state(offers.drawingInfo && showsSheet)},
        {Filter, state(offers.filter)},

        {SheetBack, state(hasSheets, showsSheet && now.sheet > 0)},
        {SheetForward, state(hasSheets, showsSheet && now.sheet < now.sheetCount - 1)},
        {Preview, state(hasSheets && offers.preview, now.sheetCount > 1)},
        {Show3D, state(now.has3DAnd2D)},
        {ItemsOnImage, state(hasSheets && offers.itemsOnImage, showsSheet)},
        {ListBelow, state(hasSheets)},
        {ListRight, state(hasSheets)},

        {Search, state(offers.search)},
        {OrderRows, state(offers.ordering, now.canOrderSelection)},
        {FocusPart, state(true, now.selectedCount == 1 && canFocus)},
        {PrintList, state(offers.printing)},
        {RowInfo, state(offers.partInfo && !hasSeveral, hasSelection)},
        {RowNotes, state(offers.partNotes && !hasSeveral, hasSelection)},
        {RowUsage, state(offers.usage && !hasSeveral, hasSelection)},
        {RowHistory, state(now.hasHistory && !hasSeveral)},
        {CopyCell, state(true, hasSelection)},
        {CopyRows, state(true, hasSelection)},
        {CopyColumn, state(true)},
        {CopyAll, state(true)},

        {OrderHotspot, state(offers.ordering, now.canOrderSelection)},
        {DrawingInfo, state(offers.drawingInfo, hasSheets)},
        {DrawingNotes, state(offers.drawingNotes, hasSheets)},
        {PrintDrawing, state(offers.printing, hasSheets)},
        {PrintSection, state(offers.printing, showsSheet && now.isZoomed)},
        {CopyDrawing, state(offers.copyingDrawings, showsSheet)},
    };
}
