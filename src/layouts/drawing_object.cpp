/*
 * Places a drawing on the page, or a notice where it cannot be shown. Print draws the frame, has
 * the shared loader prepare the file for the area inside, fits the picture with PlacePicture and
 * passes its corners to the engine. The static variant finds its file in PrepareData, from a
 * variable, the main drawing, a plugin field or a stored name, and announces its size to the page.
 * CopyPicturesTo copies stored pictures into a folder and redirects the layout to the copies.
 */
#include "layouts/drawing_object.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "layouts/data_object.h"
#include "layouts/layout_page.h"
#include "layouts/stored_colors.h"
#include "printing/print_document.h"
#include "printing/print_frame.h"

namespace {

// Spare is the room left over beside the picture. With start 10 and spare 30, the result is 10 for
// Start, 40 for End and 25 for the centre.
double AlignedStart(TMixedStringAlign align, double start, double spare)
{
    return start + (align == TMixedStringAlign::Start ? 0
                    : align == TMixedStringAlign::End ? spare
                                                      : spare / 2);
}

QString BareFileName(const QString& path) { return QFileInfo(ToNativePath(path)).fileName(); }

QString CopyInto(const QString& folder, const QString& fileName)
{
    // A missing source gives an empty name, which the callers store in place of the old one.
    if (!SafeFileExists(fileName))
        return {};
    const QString copy = QDir(ToNativePath(folder)).filePath(BareFileName(fileName));
    CopyFileIfChanged(fileName, copy);
    return copy;
}

}  // namespace

TPrintDrawingObject::TPrintDrawingObject(TPrintConfigBaseObject* owner) : TPrintPageObject(owner)
{
    Scale.Value = true;  // not its default: stored layouts leave the key out for "no"
}

bool TPrintDrawingObject::Print()
{
    if (!IsPrintedOnCurrentPage())
        return true;
    PreparePrintPosition();
    const QString fileName = GetFileName();
    // Without a file not even the frame is drawn, and the position is not committed.
    if (fileName.isEmpty())
        return false;

    // DrawFrame both draws and returns the inner rectangle. It has to come before the picture,
    // which an opaque background would otherwise cover.
    const QRectF area = Align.Inner(DrawFrame());
    if (!SafeFileExists(fileName)) {
        WriteNotice(Data().NoticeOfMissingPicture(fileName), area, TMixedStringAlign::Start);
        return false;
    }
    const TPreparedDrawing drawing = Data().GetPrintGearSingleton().PrepareDrawingForPrint(
        fileName, GetTurn(), GetCropSpec(), area.size());
    // An empty name means that no picture could be made of an existing file. The framed notice
    // then takes its place, and the object still counts as printed.
    if (drawing.fileName.isEmpty()) {
        TPrintFrame frame;
        frame.SetKind(TPrintFrameKind::AllSides);
        DrawPrintFrame(frame, area, Engine(), Qt::white, true);
        WriteNotice(WideFormat(TranslateText("!!Die Zeichnung %s kann nicht gedruckt werden."),
                               {Data().NameForUser(fileName)}),
                    area, TMixedStringAlign::Centre);
    } else {
        // The document crosses out the place of a picture that it cannot read.
        const QRectF place = drawing.size.isEmpty() ? area : PlacePicture(drawing.size, area);
        Engine().AddPicture(RoundToNearest(place.left()), RoundToNearest(place.top()),
                            RoundToNearest(place.right()), RoundToNearest(place.bottom()), drawing.fileName);
    }
    CommitPrintPosition();
    return true;
}

int TPrintDrawingObject::GetDrawingSize(const QString& fileName) const
{
    return Data().GetPrintGearSingleton().GetDrawingSize(fileName);
}

void TPrintDrawingObject::AnnounceDrawing(const QString& fileName) const
{
    // An object that lies on no page has nobody to tell and skips the measuring.
    if (auto* page = FindAncestorOfClass<TPrintPage>())
        page->RaiseDrawingSize(GetDrawingSize(fileName));
}

// Gives what lies within the frame.
QRectF TPrintDrawingObject::DrawFrame() const
{
    const QRectF rect = GetOutputRect();
    const TPrintFrame frame = GetFrame();
    DrawPrintFrame(frame, rect, Engine(), ColorFromStored(BackColor.Color), BackColor.Transparent);
    // The sides may hold widths even when no frame is drawn, so they are taken off only for a
    // visible one.
    if (frame.kind == TPrintFrameKind::None)
        return rect;
    const auto& [left, top, right, bottom] = frame.sides;
    return rect.adjusted(left.width, top.width, -right.width, -bottom.width);
}

QRectF TPrintDrawingObject::PlacePicture(const QSizeF& pixels, const QRectF& area) const
{
    // Without scaling, one pixel takes one unit of the area. A picture of 400 by 200 in an area of
    // 1000 by 1000 stays as it is, or becomes 1000 by 500 with Scale. One of 4000 by 2000 is
    // shrunk to 1000 by 500 in either case.
    const bool isTooLarge = pixels.width() > area.width() || pixels.height() > area.height();
    const QSizeF size =
        isTooLarge || GetScale() ? pixels.scaled(area.size(), Qt::KeepAspectRatio).toSize() : pixels;
    return {QPointF(AlignedStart(Align.GetHorzAlign(), area.left(), area.width() - size.width()),
                    AlignedStart(Align.GetVertAlign(), area.top(), area.height() - size.height())),
            size};
}

void TPrintDrawingObject::WriteNotice(const QString& text, const QRectF& rect, TMixedStringAlign align) const
{
    TNqVPEngine& document = Engine();
    // Clears what an earlier text may have set in the engine, so this has to precede the font and
    // alignment.
    document.ResetTextAttributes();
    document.SetFontName(GetPrintFontName());
    document.SetLineAlignment(align);
    const QRect box = rect.toRect();
    // The far edges are computed because right() and bottom() of a QRect lie one unit short of
    // them.
    document.WritePlainText(box.x(), box.y(), box.x() + box.width(), box.y() + box.height(), text, align,
                            align);
}

TPrintStaticDrawingObject::TPrintStaticDrawingObject(TPrintConfigBaseObject* owner)
    : TPrintDrawingObject(owner)
{
    FileName.Filter = "!!Bilder (*.tif, *.tiff, *.bmp, *.jpg, *.jpeg)|*.tif;*.tiff;*.bmp;*.jpg;*.jpeg;";
}

void TPrintStaticDrawingObject::PrepareData()
{
    // The name is kept in a member, so the size announced next belongs to the very file that was
    // resolved.
    m_resolvedFile = ResolveFile();
    AnnounceDrawing(m_resolvedFile);
}

bool TPrintStaticDrawingObject::Print()
{
    TPrintDrawingObject::Print();
    // The result of the base class is dropped, so a picture that is missing or not set still
    // counts as printed.
    return true;
}

QString TPrintStaticDrawingObject::ResolveFile() const
{
    switch (FileName.SourceTyp) {
    case TGraphicSource::Variable:
        return Data().GetVariable(FileName.FileName);
    case TGraphicSource::MainDrawing:
        return Data().GetMainAssemblyDrawingFile();
    case TGraphicSource::Plugin: {
        const TTableField name = SplitTableField(FileName.FileName);
        return Data().GetPluginFieldValue(name.table, name.field);
    }
    case TGraphicSource::File:
        if (FileName.IsLanguageNeutral())
            return FileName.FileName;
        // UserLanguage counts from 1: a value of 2 takes the second print language, at index 1. A
        // number outside the list gives an empty language code instead of a failure.
        return FileName.Files.GetText(Data().GetPrintLanguages().value(FileName.UserLanguage - 1));
    }
    return {};
}

void TPrintStaticDrawingObject::CopyPicturesTo(const QString& folder)
{
    TPrintDrawingObject::CopyPicturesTo(folder);
    // For the other sources FileName does not name a stored picture but, for instance, a variable
    // or plugin field, so it must not be replaced by a path.
    if (FileName.SourceTyp != TGraphicSource::File)
        return;
    if (FileName.IsLanguageNeutral()) {
        FileName.FileName = CopyInto(folder, FileName.FileName);
        return;
    }
    // Each language has its own picture, so each entry is copied and redirected separately.
    for (const QString& language : FileName.Files.GetLanguages())
        FileName.Files.SetText(language, CopyInto(folder, FileName.Files.GetText(language)));
}
