// The dialogs for single values of a layout's nodes. Each "Edit" is true when the user has confirmed.
#pragma once

#include "layout_editors/property_dialog.h"
#include "layouts/page_values.h"

// Geometry
TPropertyDialogPtr MakePositionDialog(TPrintPropertyPosition& position);
TPropertyDialogPtr MakeMarginsDialog(TPrintPropertyOffset& margins);
TPropertyDialogPtr MakeAlignmentDialog(TPrintPropertyAlign& align);
TPropertyDialogPtr MakeFrameDialog(TPrintPropertyFrame& frame);

// The pointer returned by the Make function is a temporary. It lives until Edit has returned, and
// the dialog is destroyed before the caller sees the result; the other Edit functions work in the
// same way.
inline bool EditPrintPosition(TPrintPropertyPosition& position)
{
    return MakePositionDialog(position)->Edit();
}
inline bool EditPrintOffset(TPrintPropertyOffset& margins) { return MakeMarginsDialog(margins)->Edit(); }
inline bool EditPrintAlign(TPrintPropertyAlign& align) { return MakeAlignmentDialog(align)->Edit(); }
inline bool EditPrintFrame(TPrintPropertyFrame& frame) { return MakeFrameDialog(frame)->Edit(); }

// Texts
TPropertyDialogPtr MakeFontDialog(TPrintPropertyFont& font);
TPropertyDialogPtr MakeColorDialog(TPrintPropertyColor& color);
TPropertyDialogPtr MakeLeaderDialog(TPrintPropertyFillChar& leader);
TPropertyDialogPtr MakeRotationDialog(TPrintPropertyFlagOption& rotation);

inline bool EditPrintFont(TPrintPropertyFont& font) { return MakeFontDialog(font)->Edit(); }
// Colour and transparency are edited together, so a caller has to look at both after a true
// result.
inline bool EditPrintColor(TPrintPropertyColor& color) { return MakeColorDialog(color)->Edit(); }
// True says only that the dialog was confirmed. The leader may have been switched off in it, so
// Active still has to be read.
inline bool EditPrintFillChar(TPrintPropertyFillChar& leader) { return MakeLeaderDialog(leader)->Edit(); }
// Can be true with Value unchanged, since confirming without a selected rotation keeps the old
// one.
inline bool EditPrintFlagOption(TPrintPropertyFlagOption& rotation)
{
    return MakeRotationDialog(rotation)->Edit();
}

// Pages and printers
TPropertyDialogPtr MakePageSizeDialog(TPrintPropertyPageSize& size);
TPropertyDialogPtr MakeDrawingSizesDialog(TPrintPropertyAutoPageSize& sizes);
TPropertyDialogPtr MakeBrochureDialog(TPrintPropertyBroschuerendruck& brochure);
TPropertyDialogPtr MakePageCounterDialog(TPrintPropertyPageCounter& counter);
// Confirming this dialog opens a second one for the printer's settings, and cancelling that one
// refuses the confirmation. Name and settings are therefore stored together or not at all.
TPropertyDialogPtr MakePrinterSetupDialog(TPrintPropertySetup& setup);

inline bool EditPrintPageSize(TPrintPropertyPageSize& size) { return MakePageSizeDialog(size)->Edit(); }
inline bool EditAutoPageSize(TPrintPropertyAutoPageSize& sizes)
{
    return MakeDrawingSizesDialog(sizes)->Edit();
}
inline bool EditBroschuerendruck(TPrintPropertyBroschuerendruck& brochure)
{
    return MakeBrochureDialog(brochure)->Edit();
}
inline bool EditPrintPageCounter(TPrintPropertyPageCounter& counter)
{
    return MakePageCounterDialog(counter)->Edit();
}
inline bool EditPrintSetup(TPrintPropertySetup& setup) { return MakePrinterSetupDialog(setup)->Edit(); }

// Pictures
TPropertyDialogPtr MakePictureSourceDialog(TPrintPropertyGraphic& picture);
// Throws std::logic_error when the picture has no owner or its owner has no root, so call it only
// for a picture that is already part of a layout.
inline bool EditPrintGraphic(TPrintPropertyGraphic& picture)
{
    return MakePictureSourceDialog(picture)->Edit();
}
