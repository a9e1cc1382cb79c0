// TNqImageView: the base of every gear. A gear shows one drawing, holds its hotspots, shows their hints and
// reports clicks. TNqImgViewer drives it without knowing the drawing's format.
#pragma once

#include "foundation/containers/string_maps.h"
#include "imaging/gear_types.h"
#include "imaging/virtual_scroll_box.h"

#include <QPointer>
#include <deque>

class QIODevice;
class TEmptyNotice;
class TLinkHintPanel;

// Gears for flat drawings derive from TFlatView, which zooms, pans and paints for them.
class TNqImageView : public TNqVirtualScrollBox
{
    Q_OBJECT

public:
    explicit TNqImageView(QWidget* parent = nullptr);
    ~TNqImageView() override;
    void FreeLater() { deleteLater(); }  // also from within its own signals

    // The drawing
    virtual void LoadFromFile(const QString& fileName) = 0;           // an empty name unloads it
    virtual bool LoadFromStreamDefault(QIODevice&) { return false; }  // in the gear's own way
    // Through a temporary file. With a password that file is enciphered, and is loaded from the document
    // server.
    virtual bool LoadFromStream(QIODevice& stream, const QString& extension);
    virtual QString GetFileName() const = 0;
    virtual bool IsLoaded() const = 0;
    virtual int GetImageWidth() const { return 1000; }
    virtual int GetImageHeight() const { return 1000; }
    virtual int GetBitsPerPixel() const { return 1; }
    virtual void ExportToFile(const QString& /*fileName*/) {}
    virtual void SaveAsImage(const QString& fileName, int maxSize) = 0;  // an NqException when it fails
    virtual QString SavedImageExtension() const { return "bmp"; }  // of the format that SaveAsImage writes
    virtual void CopyToClipboard() = 0;

    // The server stands on a higher floor, which hands in how it names a file that it is to decipher.
    using TMakeDocumentUrl = std::function<QString(const QString& fileName, const QString& password)>;
    static void SetDocumentServer(TMakeDocumentUrl makeUrl);

    // The view. Zoom is in percent.
    virtual int GetZoom() const { return 100; }
    virtual void SetZoom(int /*zoom*/) {}
    virtual int GetMaxZoom() const { return 6000; }
    virtual double ZoomToRect(const QRect& /*inView*/) { return 1; }
    virtual void DrawRubberBand(QPoint, QPoint) {}  // the same points again take it away
    virtual int ViewToImageX(int /*x*/) const { return 1; }
    virtual int ViewToImageY(int /*y*/) const { return 1; }
    virtual void ScrollToImagePoint(int /*x*/, int /*y*/) {}  // it comes to the top left corner
    virtual TVisibleArea GetVisibleArea() const { return {}; }
    virtual QImage RenderVisibleArea(int /*longSide*/) const { return {}; }  // on white, without hotspots
    virtual void ShowPanWindow(QWidget* parent) = 0;  // the overview; it fills the parent
    virtual void ClosePanWindow() = 0;
    virtual void UpdateView(bool repaint);
    void SetPaintEnabled(bool enabled) { setUpdatesEnabled(enabled); }
    bool IsPaintEnabled() const { return updatesEnabled(); }
    QWidget* GetPaintWindow() const { return m_paintControl; }

    // Hotspots. Keys are compared exactly. A hotspot stays where it is until ClearLinks.
    virtual int AddLink(const TGearLink& link);  // its index
    virtual void ClearLinks();
    int GetLinkCount() const { return int(m_links.size()); }
    TGearLink& GetLink(int index) { return m_links.at(size_t(index)); }
    const TGearLink& GetLink(int index) const { return m_links.at(size_t(index)); }
    const TGearLink* FindLinkByKey(const QString& key) const;  // the first
    int CountLinksWithKey(const QString& key) const;
    virtual void SelectLinksByKey(const QString& key);  // and no others
    virtual void SelectLinksByList(const QStringList& keys);
    bool SelectionMatchesList(const QStringList& keys) const;
    virtual const TGearLink* GetLinkAtCursor() const = 0;
    virtual void CenterLink(const TGearLink&) {}
    virtual void LoadLinks(THotSpotLinksArray& links) = 0;  // those that came with the drawing
    virtual void UpdateLinkHint();
    bool IsOverSelectedLink() const { return m_overSelectedLink; }  // and its hint is shown
    virtual void SetOverSelectedLink(bool over) { m_overSelectedLink = over; }

    // 3-D drawings
    TGearCapabilities GetCapabilities() const { return m_capabilities; }
    int GetTopMargin() const { return m_topMargin; }  // what panels over the drawing must leave free
    TDisplayMode GetDisplayMode() const { return m_displayMode; }
    virtual void SetDisplayMode(TDisplayMode mode) { m_displayMode = mode; }
    virtual bool IsPartVisible(const QString& /*key*/) const { return true; }
    virtual void SetPartVisible(const QString& /*key*/, bool /*visible*/) {}
    virtual void FocusSelectedPart(bool /*focus*/) {}
    virtual bool HideSelectedParts() { return false; }
    virtual void ShowSelectedParts() {}
    virtual void ShowAllParts() {}
    virtual void ShowExtraFunctions() {}
    virtual void AnimationCommand(TAnimationCommand) {}
    virtual QStringList GetAnimationNames() const { return {}; }
    virtual void SelectAnimation(int /*index*/) {}
    virtual void ShowDetailWindow(bool visible) = 0;
    virtual bool IsDetailWindowVisible() const = 0;
    virtual bool IsDetailWindowActive() const { return false; }
    QRect GetDetailWindowRect() const { return m_detailWindowRect; }
    void SetDetailWindowLeft(int left) { m_detailWindowRect.moveLeft(std::max(0, left)); }
    void SetDetailWindowTop(int top) { m_detailWindowRect.moveTop(std::max(0, top)); }
    void SetDetailWindowWidth(int width) { m_detailWindowRect.setWidth(std::max(5, width)); }
    void SetDetailWindowHeight(int height) { m_detailWindowRect.setHeight(std::max(5, height)); }

    // Settings
    TGearOptions options;
    QColor GetBackColor() const { return m_backColor; }
    virtual void SetBackColor(const QColor& color) { m_backColor = color; }  // white: the palette's ground
    bool GetAsyncLoading() const { return m_asyncLoading; }
    virtual void SetAsyncLoading(bool) {}  // a gear that can load in the background stores it
    const QString& GetCryptPassword() const { return m_cryptPassword; }
    virtual void SetCryptPassword(const QString& password) { m_cryptPassword = password; }
    virtual std::optional<QString> GetProperty(const QString& name) const;
    virtual void SetProperty(const QString& name, const QString& value);  // an empty value removes it
    void AssignProperties(const TMapStrToStr& properties) { m_properties = properties; }

    // In place of the drawing. The component's name is a "!!" text; without an address there is no link.
    void ShowViewerMissingNotice(const QString& componentName, const QString& downloadUrl,
                                 const QString& linkText);

signals:
    // A receiver may clear the hotspots or replace the gear: the hotspot is a copy, and none means that the
    // click hit the bare drawing. Gears report through ReportClick.
    void LinkClicked(const TGearLink* link);
    void LinkDoubleClicked(const TGearLink* link);
    void ZoomChanged(int zoom);
    void Loaded();              // by gears that load in the background, or find the drawing unreadable later
    void DetailWindowClosed();  // by the user
    // Over the drawing, before it uses them. A receiver that accepts a drag gets what is dropped.
    void MouseUsed(QMouseEvent* event);
    void Dragged(QDropEvent* event);

protected:
    // The widget that gets the mouse over the drawing. From now on hints follow the pointer.
    void SetPaintControl(QWidget* control);
    std::optional<QPoint> Pointer() const { return m_pointer; }  // in the gear; none when it is elsewhere
    void ReportClick(const TGearLink* link, bool isDouble);
    void HideLinkHint();

    bool eventFilter(QObject* watched, QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

    TGearCapabilities m_capabilities;
    int m_topMargin = 2;
    bool m_asyncLoading = false;
    bool m_detailWindowVisible = false;  // what was asked for last

private:
    void DeleteTempFile();

    std::deque<TGearLink> m_links;
    TLinkHintPanel* m_hintPanel;
    TEmptyNotice* m_noticePanel = nullptr;
    QPointer<QWidget> m_paintControl;
    std::optional<QPoint> m_pointer;
    bool m_overSelectedLink = false;
    TDisplayMode m_displayMode;
    QRect m_detailWindowRect = {0, 0, 5, 5};
    QColor m_backColor = Qt::white;
    QString m_cryptPassword;
    TMapStrToStr m_properties;
    QString m_tempFileName;
};

QString BuildViewerMissingHtml(const QString& componentName, const QString& downloadUrl,
                               const QString& linkText);
