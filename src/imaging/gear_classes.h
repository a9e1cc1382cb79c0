// Which gear shows which kind of drawing, and what is done with drawing files outside a view.
#pragma once

#include "imaging/image_view.h"

#include <memory>

struct TGearClass
{
    std::function<TNqImageView*(QWidget* parent)> create;
    bool needsVisibleHost = false;  // it loads nothing while its window is hidden

    // A class may lack each of the following.
    // Writes the drawing as a picture of at most the size, and leaves the size that it took.
    std::function<void(const QString& source, const QString& target, QSize& size)> convertForPrint = {};
    // A temporary copy from which the hotspots are to be read, or the file itself.
    std::function<QString(const QString& fileName)> prepareFile = {};
    // Has another program read the hotspots; false when that did not take the request.
    std::function<bool(const QString& fileName, THotSpotLinksArray& links, const TLinkSource& linkSource,
                       const TMapStrToStr& properties)>
        readWithMaker = {};
};

// Extensions count with or without their dot, in any letter case. Those that no class claims are
// TNqGearDll's.
TGearClass GetGearClassForExtension(const QString& extension);
// In place of the built-in class, which a class without "create" brings back.
void RegisterGearClass(const QString& extension, const TGearClass& gearClass);

// A small window that says what is going on and hides a gear at work. The gear goes with it.
std::unique_ptr<QWidget> CreateConversionForm(const QString& caption, bool show, const TGearClass& gearClass,
                                              TNqImageView*& gear);

// The hotspots in the drawing, or in its side file. Without either, the table stays as it is.
void ReadDrawingHotspots(const QString& fileName, THotSpotLinksArray& links,
                         const TLinkSource& linkSource = {}, bool useMaker = false,
                         const TMapStrToStr& properties = {});
// Lets the import of drawings read the hotspots inside SVG and 3-D drawings. The program calls it at its
// start.
void RegisterDrawingViews();
// For SVG and 3-D drawings, which the print can't place as they are. For others nothing is written.
void ConvertDrawingForPrint(const QString& sourceFile, const QString& targetFile, QSize& size);
