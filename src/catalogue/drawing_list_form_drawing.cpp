// TFormZeichnungStueckliste: its drawing, and the ties between hotspots and rows.
#include "catalogue/drawing_list_form.h"
#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/data_versions.h"
#include "imaging/drawing_viewer_form.h"
#include "imaging/image_viewer.h"
#include "interface/style/looks.h"

#include <QPushButton>

// Passes the owner's wishes on to the drawing viewer and ties hotspots to rows of the list. The
// tie is the hotspot's key, which the model translates both ways. A click or a menu in the drawing
// looks up the row and calls SelectRow; this ends in UpdateButtons, which calls
// SyncHotspotsToSelection to mark the hotspots of the selected rows. m_rowPickedInDrawing has to
// be set before SelectRow, because FollowSelection uses it up during that call to keep the drawing
// still.
TNqImgViewer& TFormZeichnungStueckliste::ImageViewer() const { return m_viewer->ImageViewer(); }

void TFormZeichnungStueckliste::LoadDrawingFile(const QString& fileName)
{
    m_viewer->LoadDrawingFile(fileName);
}

void TFormZeichnungStueckliste::LoadDrawingStream(QIODevice* stream, const QString& fileType,
                                                  const QString& name)
{
    m_viewer->SetDrawingName(name);
    m_viewer->LoadDrawingStream(stream, true, fileType);
}

void TFormZeichnungStueckliste::ShowLoadingPanel()
{
    // The label is in no layout, so it takes the viewer's size as it is now, and has to be raised
    // above the viewer's other children.
    m_loadingPanel->setGeometry(m_viewer->rect());
    m_loadingPanel->raise();
    m_loadingPanel->show();
}

void TFormZeichnungStueckliste::HideLoadingPanel() { m_loadingPanel->hide(); }

int TFormZeichnungStueckliste::GetZoom() const { return m_viewer->GetZoom(); }

void TFormZeichnungStueckliste::SetZoom(int zoom) { m_viewer->SetZoom(zoom); }

QPoint TFormZeichnungStueckliste::GetDrawingScroll() const
{
    // The position is the image point at the view's top left corner, in the same units that
    // SetDrawingScroll takes.
    return {ImageViewer().ViewToImageX(0), ImageViewer().ViewToImageY(0)};
}

void TFormZeichnungStueckliste::SetDrawingScroll(const QPoint& point)
{
    ImageViewer().ScrollToImagePoint(point.x(), point.y());
}

void TFormZeichnungStueckliste::ShowDetailWindow(bool visible) { m_viewer->ShowDetailWindow(visible); }

void TFormZeichnungStueckliste::SetExternalToolbar(QToolBar* toolbar, QAction* after)
{
    // Without a toolbar, after is ignored and the tools return behind the gap in the form's own
    // bar.
    m_viewer->SetExternalToolbar(toolbar ? toolbar : m_drawingBar, toolbar ? after : m_drawingBarGap);
}

void TFormZeichnungStueckliste::AttachDrawingMenu(QMenu& menu, int position)
{
    m_viewer->AttachGearMenu(menu, position);
}

void TFormZeichnungStueckliste::ShowDrawingNoteMark(bool show) { m_viewer->ShowNoteButton(show); }

void TFormZeichnungStueckliste::AddPluginButton(const QIcon& picture, const QString& hint, int tag)
{
    m_viewer->AddPluginButton(picture, hint, tag);
}

void TFormZeichnungStueckliste::HidePluginButtons() { m_viewer->HidePluginButtons(); }

int TFormZeichnungStueckliste::AddHotspotFromLink(const TArvRecord& link, const QString& hint,
                                                  const QColor& color, TLinkStyle style,
                                                  const QColor& selectedColor, TLinkStyle selectedStyle)
{
    const auto point = [&link](const QString& x, const QString& y) {
        // A text that is no number becomes 0.
        return QPoint(link.GetValue(x).toInt(), link.GetValue(y).toInt());
    };
    // Older data gets empty texts for these two fields, which are not read from the record then.
    const bool hasExtras = GetConfig().GetDataVersion() >= firstWith::HotspotDetails;
    // QRect counts both corners as inside: a left of 10 and a right of 20 make a width of 11.
    return ImageViewer().AddLink({
        .rect = QRect(point(LINKS::L_KOORD_L, LINKS::L_KOORD_O), point(LINKS::L_KOORD_R, LINKS::L_KOORD_U)),
        .key = link.GetValue(LINKS::L_TEXT),
        .textVer = hasExtras ? link.GetValue(LINKS::L_TEXTVER) : "",
        .hint = hint,
        .art = link.GetValue(LINKS::L_ART),
        .extInfo = hasExtras ? link.GetValue(LINKS::L_EXTINFO) : "",
        .linkColor = color,
        .linkStyle = style,
        .selectedColor = selectedColor,
        .selectedStyle = selectedStyle,
    });
}

void TFormZeichnungStueckliste::ClearHotspots() { ImageViewer().ClearLinks(); }

int TFormZeichnungStueckliste::HotspotCountForKey(const QString& key) const
{
    return ImageViewer().CountLinksWithKey(key);
}

void TFormZeichnungStueckliste::PickHotspot(const TGearLink* link, bool isDouble)
{
    const int row = link ? m_model.IndexOfHotspotKey(link->key) : -1;
    // A click beside all hotspots gives no link and clears the selection through row -1. A hotspot
    // whose key has no row leaves the selection alone and is reported to the owner.
    if (!link || row >= 0) {
        // Picking the row that is already selected changes no selection, so nothing would use up
        // the mark and it would wrongly apply to a later change.
        m_rowPickedInDrawing = row != SelectedRow() ? row : -1;
        SelectRow(row);
        if (isDouble && SelectedRow() >= 0)
            emit RowActivated(link);
    } else if (isDouble) {
        emit HotspotDblClickedNoRow(*link);
    } else {
        emit HotspotClickedNoRow(*link);
        // SelectRow was not called here, so the buttons and marks are refreshed directly, after
        // the owner has answered the signal.
        UpdateButtons();
    }
}

// The menu is about what lies under the mouse, as that of the list is.
void TFormZeichnungStueckliste::PickForMenu(const TGearLink* link)
{
    // A hotspot of a selected row keeps the selection, so that the menu can apply to several rows.
    if (!link || m_model.HotspotKeysOf(SelectedRows()).contains(link->key))
        return;
    // A hotspot without a row gives -1, which clears the selection.
    m_rowPickedInDrawing = m_model.IndexOfHotspotKey(link->key);
    SelectRow(m_rowPickedInDrawing);
}

void TFormZeichnungStueckliste::SyncHotspotsToSelection()
{
    m_order.button->setEnabled(CanOrder());
    if (SelectedRow() >= 0)
        emit CurrentRowChanged();
    // The row from SelectedRow decides for the whole selection. If it belongs to another sheet,
    // the empty list takes the marks away.
    m_viewer->SelectParts(m_model.BelongsToCurrentSheet(SelectedRow()) ? m_model.HotspotKeysOf(SelectedRows())
                                                                       : QStringList());
}

void TFormZeichnungStueckliste::ShowSelectedRowInDrawing()
{
    const int row = SelectedRow();
    if (row < 0 || !m_model.BelongsToCurrentSheet(row))
        return;
    if (const TGearLink* link = ImageViewer().FindLinkByKey(m_model.GetRowHotspotKey(row)))
        ImageViewer().CenterLink(*link);
}

bool TFormZeichnungStueckliste::HasSelectedHotspotIn(const QRect& onScreen) const
{
    TNqImageView* gear = ImageViewer().Gear();
    if (!gear || m_isPreviewMode)
        return false;
    // Hotspots are kept in image coordinates, so the screen point goes through the paint window
    // into the image before the rectangles are compared.
    const auto inImage = [gear](const QPoint& point) {
        const QPoint inView = gear->GetPaintWindow()->mapFromGlobal(point);
        return QPoint(gear->ViewToImageX(inView.x()), gear->ViewToImageY(inView.y()));
    };
    const QRect area(inImage(onScreen.topLeft()), inImage(onScreen.bottomRight()));
    for (int i = 0; i < gear->GetLinkCount(); ++i)
        if (gear->GetLink(i).selected && gear->GetLink(i).rect.intersects(area))
            return true;
    return false;
}
