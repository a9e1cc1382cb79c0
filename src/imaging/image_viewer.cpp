/*
 * Shows each drawing in a gear of its own. A load first frees the old gear, whose zoom, display
 * mode and detail window are read back into the host, then creates the next one, gives it the
 * stored settings and only then lets it load. The gear's signals are connected to the host's
 * signals of the same names, so windows connect to the host once and don't notice the exchange.
 * The host's members thus carry the settings from one gear to the next.
 */
#include "imaging/image_viewer.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/text/urls.h"
#include "imaging/gear_classes.h"

#include <QContextMenuEvent>
#include <QDrag>
#include <QMimeData>

TNqImgViewer::TNqImgViewer(QWidget* parent) : QWidget(parent)
{
    setBackgroundRole(QPalette::Base);
    setAutoFillBackground(true);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

TNqImgViewer::~TNqImgViewer() { FreeGear(); }

void TNqImgViewer::LoadFromFile(const QString& fileName)
{
    // Kept even if no gear follows; GetFileName then answers with it.
    m_fileName = fileName;
    FreeGear();
    if (!SafeFileExists(m_fileName) && !IsHttpUrl(m_fileName))
        return;
    AttachGear(ExtractExtNoDot(m_fileName));
    m_gear->LoadFromFile(m_fileName);
}

bool TNqImgViewer::LoadFromStream(QIODevice* stream, const QString& extension)
{
    m_fileName.clear();
    FreeGear();
    // Nothing to show counts as success; false is left to a gear that can't read its stream.
    if (!stream || stream->size() == 0)
        return true;
    AttachGear(extension);
    return m_gear->LoadFromStreamDefault(*stream);
}

void TNqImgViewer::AttachGear(const QString& extension)
{
    m_gear = GetGearClassForExtension(extension).create(this);
    m_gear->setGeometry(rect());
    m_gear->lower();  // windows may lay panels over the drawing
    m_gear->show();
    setFocusProxy(m_gear);  // and with it the focus, if it is here
    // Done before the signals are connected, so a ZoomChanged caused by handing over the zoom
    // doesn't reach the windows.
    ApplySettingsToGear();
    connect(m_gear, &TNqImageView::LinkClicked, this, &TNqImgViewer::LinkClicked);
    connect(m_gear, &TNqImageView::LinkDoubleClicked, this, &TNqImgViewer::LinkDoubleClicked);
    connect(m_gear, &TNqImageView::ZoomChanged, this, &TNqImgViewer::ZoomChanged);
    connect(m_gear, &TNqImageView::Loaded, this, &TNqImgViewer::Loaded);
    connect(m_gear, &TNqImageView::DetailWindowClosed, this, &TNqImgViewer::DetailWindowClosed);
    connect(m_gear, &TNqImageView::MouseUsed, this, &TNqImgViewer::MouseUsed);
    connect(m_gear, &TNqImageView::Dragged, this, &TNqImgViewer::Dragged);
}

void TNqImgViewer::ApplySettingsToGear()
{
    m_gear->SetDisplayMode(m_displayMode);
    m_gear->SetZoom(m_zoom);
    m_gear->options = m_options;
    SetDetailWindowRect(m_detailWindowRect);
    m_gear->SetBackColor(m_backColor);
    m_gear->ShowDetailWindow(m_detailWindowVisible);
    SetAsyncLoading(m_asyncLoading);
    m_gear->SetCryptPassword(m_cryptPassword);
    for (const auto& [name, value] : m_properties)
        m_gear->SetProperty(name, value);
}

// The call may come from one of the gear's own signals, so the gear lives on until they have returned.
void TNqImgViewer::FreeGear()
{
    if (!m_gear)
        return;
    // These getters ask the gear, so they must run while m_gear is still set; afterwards they
    // would only return the host's own values.
    m_zoom = GetZoom();
    m_displayMode = GetDisplayMode();
    // A gear without a detail window would replace the remembered rectangle with its meaningless 5
    // by 5 one.
    if (GetCapabilities() & capDetailWindow) {
        m_detailWindowVisible = IsDetailWindowVisible();
        m_detailWindowRect = GetDetailWindowRect();
    }
    // Cleared first, so that anything the calls below set off finds the host without a gear.
    TNqImageView* gear = std::exchange(m_gear, nullptr);
    gear->disconnect(this);
    // Must precede setFocus, which would otherwise pass the focus straight back to the old gear.
    setFocusProxy(nullptr);
    if (gear->hasFocus())
        setFocus();  // kept for the next gear
    gear->hide();
    gear->ClosePanWindow();
    gear->ShowDetailWindow(false);
    // The object lives on until the event loop deletes it, but its drawing is unloaded now.
    gear->LoadFromFile({});
    gear->FreeLater();
}

void TNqImgViewer::SetZoom(int zoom)
{
    m_zoom = zoom;
    Tell(&TNqImageView::SetZoom, zoom);
}

bool TNqImgViewer::ShowPanWindow(QWidget* parent)
{
    Tell(&TNqImageView::ShowPanWindow, parent);
    return HasGear();
}

void TNqImgViewer::SetDetailWindowRect(const QRect& rect)
{
    m_detailWindowRect = rect;
    // A gear limits each value by itself. For left -20, top 10, width 3 and height 200 it holds 0,
    // 10, 5 and 200, while the host keeps the rectangle as given.
    Tell(&TNqImageView::SetDetailWindowTop, rect.top());
    Tell(&TNqImageView::SetDetailWindowLeft, rect.left());
    Tell(&TNqImageView::SetDetailWindowHeight, rect.height());
    Tell(&TNqImageView::SetDetailWindowWidth, rect.width());
}

void TNqImgViewer::SetOnHtmlImageNeeded(const THtmlRenderer::TPictureSource& pictures)
{
    SetOption(&TGearOptions::onHtmlImageNeeded, pictures);
}

void TNqImgViewer::SetBackColor(const QColor& color)
{
    m_backColor = color;
    Tell(&TNqImageView::SetBackColor, color);
    UpdateView(true);
}

void TNqImgViewer::SetAsyncLoading(bool on)
{
    Tell(&TNqImageView::SetAsyncLoading, on);
    // The gear's answer is stored, not the wish: if a gear ignores true, false is kept here and
    // handed to the gears after it.
    m_asyncLoading = Ask(&TNqImageView::GetAsyncLoading, on);
}

void TNqImgViewer::SetGearProperty(const QString& name, const QString& value)
{
    if (value.isEmpty())
        m_properties.Remove(name);
    else
        m_properties.SetValue(name, value);
}

void TNqImgViewer::SetPopupMenu(QMenu& menu)
{
    // actions() returns a list of its own, so entries can be removed during the loop. Left in
    // place, the keys of an earlier menu would go on working.
    for (QAction* entry : actions())
        removeAction(entry);
    addActions(menu.actions());
    m_popupMenu = &menu;
}

void TNqImgViewer::BeginDragFromGear(std::unique_ptr<QMimeData> dragged)
{
    auto* drag = new QDrag(this);
    // The drag takes ownership of the data, hence the release.
    drag->setMimeData(dragged.release());
    drag->exec();
}

void TNqImgViewer::contextMenuEvent(QContextMenuEvent* event)
{
    // An ignored event goes on to the parent widget.
    if (!m_popupMenu)
        return event->ignore();
    // A menu opened by key has no hotspot under it: the pointer may be anywhere.
    if (event->reason() == QContextMenuEvent::Mouse) {
        const TGearLink* link = GetLinkAtCursor();
        const TGearLink copy = link ? *link : TGearLink();  // a receiver may clear the hotspots
        emit MenuOpening(link ? &copy : nullptr);
    }
    m_popupMenu->popup(event->globalPos());
}

void TNqImgViewer::resizeEvent(QResizeEvent*)
{
    if (m_gear)
        m_gear->setGeometry(rect());
}
