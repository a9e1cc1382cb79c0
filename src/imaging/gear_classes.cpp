/*
 * Finds the gear for a drawing by its extension, together with the functions that prepare such a
 * file, convert it for print or have its hotspots read. A registered class goes before the
 * built-in ones, and reading and converting both use the same lookup. Hotspots of a file that no
 * gear shows come from its side file. For the others the maker is asked first if the caller wants
 * it, and otherwise a gear loads the drawing in a temporary window.
 */
#include "imaging/gear_classes.h"

#include "database/records/drawing_import.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/text/text.h"
#include "imaging/hotspot_maker.h"
#include "imaging/jt_gear.h"
#include "imaging/model_pictures.h"
#include "imaging/raster_view.h"
#include "imaging/svg_gear.h"
#include "imaging/xvl_gear.h"
#include "interface/forms/form.h"
#include "interface/forms/waiting.h"
#include "pictures/hotspot_files.h"
#include "pictures/svg/svg_export.h"
#include "pictures/svg/svg_files.h"

#include <QScopeGuard>

namespace {

template <typename TGear>
TNqImageView* Create(QWidget* parent)
{
    return new TGear(parent);
}

TGearClass SvgClass()
{
    // When there is no prepared copy, prepareFile gives back the name it got. ReadDrawingHotspots
    // relies on that to tell a copy, which it deletes, from the drawing itself.
    return {.create = Create<TNqSvgGear>,
            .convertForPrint =
                [](const QString& source, const QString& target, QSize& size) {
                    const auto waitCursor = CreateWaitCursor();
                    ConvertSvgToPng(source, target, size, true);
                },
            .prepareFile = [](const QString& name) { return PrepareSvgForDisplay(name).value_or(name); },
            .readWithMaker = CreateHotspotFileWithMaker};
}

TGearClass BuiltInClass(const QString& extension)
{
    if (IsSvgExtension(extension))
        return SvgClass();
    if (IsXvlExtension(extension))
        return {.create = Create<TNqXVLGearIE>,
                .needsVisibleHost = true,
                .convertForPrint = RenderXvlToPng,
                .readWithMaker = CreateHotspotFileWithMaker};
    if (IsJtExtension(extension))
        return {.create = Create<TNqJTGear>,
                .convertForPrint = RenderJtToPng,
                .readWithMaker = CreateHotspotFileWithMaker};
    // Without a converter or a maker, ConvertDrawingForPrint does nothing for these drawings, and
    // ReadDrawingHotspots goes straight to the gear.
    return {.create = Create<TNqGearDll>};
}

QHash<QString, TGearClass> registeredClasses;

QString ClassKey(const QString& extension)
{
    // One leading dot is cut, so ".svg", "svg" and "SVG" share the key "SVG".
    return WideUpperCase(extension.startsWith(u'.') ? extension.mid(1) : extension);
}

}  // namespace

TGearClass GetGearClassForExtension(const QString& extension)
{
    // An unknown key yields an empty class, so an extension that was never registered and one
    // registered without "create" both fall through to the built-in class.
    const TGearClass registered = registeredClasses.value(ClassKey(extension));
    return registered.create ? registered : BuiltInClass(extension);
}

void RegisterGearClass(const QString& extension, const TGearClass& gearClass)
{
    registeredClasses[ClassKey(extension)] = gearClass;
}

std::unique_ptr<QWidget> CreateConversionForm(const QString& caption, bool show, const TGearClass& gearClass,
                                              TNqImageView*& gear)
{
    // The gear starts without a parent and is then handed to the form. The caller may use the
    // pointer only as long as it keeps the returned window.
    gear = gearClass.create(nullptr);
    return CreateHostMessageForm(caption, show, gear);
}

void ReadDrawingHotspots(const QString& fileName, THotSpotLinksArray& links, const TLinkSource& linkSource,
                         bool useMaker, const TMapStrToStr& properties)
{
    const QString extension = ExtractExtNoDot(fileName);
    if (!IsGearExtension(extension)) {
        if (const QString sideFile = SenFileName(fileName); SafeFileExists(sideFile))
            ReadSenFile(sideFile, links);
        return;
    }
    const TGearClass gearClass = GetGearClassForExtension(extension);
    if (useMaker && gearClass.readWithMaker &&
        gearClass.readWithMaker(fileName, links, linkSource, properties))
        return;

    QString prepared = gearClass.prepareFile ? gearClass.prepareFile(fileName) : fileName;
    // Declared before the window, the guard runs after the window and its gear are gone, so the
    // copy is no longer in use by them when it is deleted.
    const auto deleteCopy = qScopeGuard([&] {
        if (prepared != fileName)
            DeleteFileAndForget(prepared);
    });
    TNqImageView* gear = nullptr;
    const auto window = CreateConversionForm("!!Laden...", gearClass.needsVisibleHost, gearClass, gear);
    // The link source and the properties are set before loading, so that the gear already has them
    // when it reads the drawing and its links.
    gear->options.linkSource = linkSource;
    gear->AssignProperties(properties);
    gear->LoadFromFile(prepared);
    gear->LoadLinks(links);
}

void RegisterDrawingViews()
{
    RegisterEmbeddedHotspotReader([](const QString& fileName, THotSpotLinksArray& links,
                                     const TLinkSource& source, const TMapStrToStr& properties) {
        ReadDrawingHotspots(fileName, links, source, true, properties);
    });
}

void ConvertDrawingForPrint(const QString& sourceFile, const QString& targetFile, QSize& size)
{
    const TGearClass gearClass = GetGearClassForExtension(ExtractExtNoDot(sourceFile));
    if (gearClass.convertForPrint && FileExistsNoWildcard(sourceFile))
        gearClass.convertForPrint(sourceFile, targetFile, size);
}
