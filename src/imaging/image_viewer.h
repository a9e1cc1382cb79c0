// TNqImgViewer: the host, which windows place where a drawing is shown. It makes a new gear for every
// drawing, of the class that the extension asks for, and hands it the settings of the one before.
#pragma once

#include "imaging/image_view.h"

#include <QMenu>

class QMimeData;

// Operations without a comment are those of TNqImageView; without a gear they do nothing.
class TNqImgViewer : public QWidget
{
    Q_OBJECT

public:
    explicit TNqImgViewer(QWidget* parent = nullptr);
    ~TNqImgViewer() override;

    // The drawing. A missing file and an empty stream leave the host without a gear.
    void LoadFromFile(const QString& fileName);
    bool LoadFromStream(QIODevice* stream, const QString& extension);  // false: it could not be read
    // Valid only until the next load, which frees the gear. Don't keep the pointer.
    TNqImageView* Gear() const { return m_gear; }
    bool HasGear() const { return m_gear != nullptr; }
    bool IsLoaded() const { return Ask(&TNqImageView::IsLoaded, false); }
    // Without a gear this is the name last asked for, such as that of a missing file; after a
    // stream it is empty.
    QString GetFileName() const { return Ask(&TNqImageView::GetFileName, m_fileName); }
    // 0 means that there is no gear. A gear that doesn't override this answers 1000.
    int GetImageWidth() const { return Ask(&TNqImageView::GetImageWidth, 0); }
    int GetImageHeight() const { return Ask(&TNqImageView::GetImageHeight, 0); }
    int GetBitsPerPixel() const { return Ask(&TNqImageView::GetBitsPerPixel, 0); }
    // Without a gear no file is written and nothing is reported. A gear's exception passes through
    // to the caller.
    void SaveAsImage(const QString& fileName, int maxSize)
    {
        Tell(&TNqImageView::SaveAsImage, fileName, maxSize);
    }
    void CopyToClipboard() { Tell(&TNqImageView::CopyToClipboard); }

    // The view
    int GetZoom() const { return Ask(&TNqImageView::GetZoom, m_zoom); }
    void SetZoom(int zoom);
    int GetMaxZoom() const { return Ask(&TNqImageView::GetMaxZoom, 6000); }
    double ZoomToRect(const QRect& inView) { return Ask(&TNqImageView::ZoomToRect, 100.0, inView); }
    void DrawRubberBand(QPoint first, QPoint second) { Tell(&TNqImageView::DrawRubberBand, first, second); }
    int ViewToImageX(int x) const { return Ask(&TNqImageView::ViewToImageX, 0, x); }
    int ViewToImageY(int y) const { return Ask(&TNqImageView::ViewToImageY, 0, y); }
    void ScrollToImagePoint(int x, int y) { Tell(&TNqImageView::ScrollToImagePoint, x, y); }
    TVisibleArea GetVisibleArea() const { return Ask(&TNqImageView::GetVisibleArea, TVisibleArea()); }
    QImage RenderVisibleArea(int longSide) const
    {
        return Ask(&TNqImageView::RenderVisibleArea, QImage(), longSide);
    }
    bool ShowPanWindow(QWidget* parent);  // false without a gear; it closes with the drawing
    void ClosePanWindow() { Tell(&TNqImageView::ClosePanWindow); }
    void UpdateView(bool repaint) { Tell(&TNqImageView::UpdateView, repaint); }
    void SetPaintEnabled(bool enabled)
    {
        Tell(&TNqImageView::SetPaintEnabled, enabled);
    }  // until the next drawing

    // Hotspots
    int AddLink(const TGearLink& link) { return Ask(&TNqImageView::AddLink, 0, link); }
    void ClearLinks() { Tell(&TNqImageView::ClearLinks); }
    // Not through Ask, which would take its result type from nullptr, and a pointer to a hotspot
    // doesn't convert to that. The hotspot belongs to the gear and is gone after ClearLinks or the
    // next load.
    const TGearLink* FindLinkByKey(const QString& key) const
    {
        return m_gear ? m_gear->FindLinkByKey(key) : nullptr;
    }
    int CountLinksWithKey(const QString& key) const { return Ask(&TNqImageView::CountLinksWithKey, 0, key); }
    void SelectLinksByKey(const QString& key) { Tell(&TNqImageView::SelectLinksByKey, key); }
    void SelectLinksByList(const QStringList& keys) { Tell(&TNqImageView::SelectLinksByList, keys); }
    // The gear's own hotspot, not a copy: copy it before running code that may clear the hotspots,
    // as contextMenuEvent does.
    const TGearLink* GetLinkAtCursor() const { return m_gear ? m_gear->GetLinkAtCursor() : nullptr; }
    void CenterLink(const TGearLink& link) { Tell(&TNqImageView::CenterLink, link); }
    void UpdateLinkHint() { Tell(&TNqImageView::UpdateLinkHint); }
    bool IsOverSelectedLink() const { return Ask(&TNqImageView::IsOverSelectedLink, false); }

    // 3-D drawings
    TGearCapabilities GetCapabilities() const
    {
        return Ask(&TNqImageView::GetCapabilities, TGearCapabilities());
    }
    // False without a gear, since no capability is set then.
    bool UnloadsWhenHidden() const { return GetCapabilities().testFlag(capUnloadWhenHidden); }
    // 2 is also what a gear starts with.
    int GetTopMargin() const { return Ask(&TNqImageView::GetTopMargin, 2); }
    TDisplayMode GetDisplayMode() const { return Ask(&TNqImageView::GetDisplayMode, m_displayMode); }
    // The assignment inside the call stores the mode in any case, so one set without a gear
    // reaches the next drawing. ShowDetailWindow and SetCryptPassword work the same way.
    void SetDisplayMode(TDisplayMode mode) { Tell(&TNqImageView::SetDisplayMode, m_displayMode = mode); }
    bool IsPartVisible(const QString& key) const { return Ask(&TNqImageView::IsPartVisible, true, key); }
    void SetPartVisible(const QString& key, bool visible)
    {
        Tell(&TNqImageView::SetPartVisible, key, visible);
    }
    void FocusSelectedPart(bool focus) { Tell(&TNqImageView::FocusSelectedPart, focus); }
    bool HideSelectedParts() { return Ask(&TNqImageView::HideSelectedParts, false); }
    void ShowSelectedParts() { Tell(&TNqImageView::ShowSelectedParts); }
    void ShowAllParts() { Tell(&TNqImageView::ShowAllParts); }
    void ShowExtraFunctions() { Tell(&TNqImageView::ShowExtraFunctions); }
    void AnimationCommand(TAnimationCommand command) { Tell(&TNqImageView::AnimationCommand, command); }
    QStringList GetAnimationNames() const { return Ask(&TNqImageView::GetAnimationNames, QStringList()); }
    void SelectAnimation(int index) { Tell(&TNqImageView::SelectAnimation, index); }
    void ShowDetailWindow(bool visible)
    {
        Tell(&TNqImageView::ShowDetailWindow, m_detailWindowVisible = visible);
    }
    bool IsDetailWindowVisible() const
    {
        // The gear's answer comes first, because the user can close the window without the host
        // being told to. FreeGear relies on this to carry the true state over.
        return Ask(&TNqImageView::IsDetailWindowVisible, m_detailWindowVisible);
    }
    bool IsDetailWindowActive() const { return Ask(&TNqImageView::IsDetailWindowActive, false); }
    // May differ from what was set, as the gear keeps left and top at 0 or more and width and
    // height at 5 or more.
    QRect GetDetailWindowRect() const { return Ask(&TNqImageView::GetDetailWindowRect, m_detailWindowRect); }
    void SetDetailWindowRect(const QRect& rect);

    // Settings, for this drawing and those that follow
    const TGearOptions& Options() const { return m_gear ? m_gear->options : m_options; }
    void SetColorLink(const QColor& color) { SetOption(&TGearOptions::colorLink, color); }
    void SetLinkStyle(TLinkStyle style) { SetOption(&TGearOptions::linkStyle, style); }
    void SetDrawXOR(bool on) { SetOption(&TGearOptions::drawXOR, on); }
    void SetHintAlign(Qt::Alignment alignment) { SetOption(&TGearOptions::hintAlign, alignment); }
    void SetLinkSource(const TLinkSource& source) { SetOption(&TGearOptions::linkSource, source); }
    void SetImageFitMode(TImageFitMode mode) { SetOption(&TGearOptions::imageFitMode, mode); }
    TImageFitMode GetImageFitMode() const { return m_gear ? m_gear->options.imageFitMode : ifmAlways; }
    void SetMouseTool(TMouseTool tool) { SetOption(&TGearOptions::mouseTool, tool); }
    void SetOnLinkPaint(const TOnLinkPaint& paint) { SetOption(&TGearOptions::onLinkPaint, paint); }
    void SetOnHtmlImageNeeded(const THtmlRenderer::TPictureSource& pictures);
    // Answered by the host alone, whatever the gear has made of the colour.
    QColor GetBackColor() const { return m_backColor; }
    void SetBackColor(const QColor& color);
    bool GetAsyncLoading() const { return m_asyncLoading; }
    void SetAsyncLoading(bool on);  // a gear that can't load in the background switches it off
    const QString& GetCryptPassword() const { return m_cryptPassword; }
    void SetCryptPassword(const QString& password)
    {
        // A gear's LoadFromStream reads the password when it runs, so a new one has no effect on a
        // drawing already loaded that way.
        Tell(&TNqImageView::SetCryptPassword, m_cryptPassword = password);
    }

    // Settings that only the next drawing gets
    void SetColorLinkMarkiert(const QColor& color) { m_options.colorLinkMarkiert = color; }
    void SetLinkStyleMarkiert(TLinkStyle style) { m_options.linkStyleMarkiert = style; }
    void SetGearProperty(const QString& name, const QString& value);  // an empty value removes it

    // Null before SetPopupMenu and again once the menu has been destroyed.
    QMenu* GetPopupMenu() const { return m_popupMenu; }
    void SetPopupMenu(QMenu& menu);  // the keys of its entries work while the drawing has the focus
    void BeginDragFromGear(std::unique_ptr<QMimeData> dragged);  // returns when it is dropped

signals:
    void LinkClicked(const TGearLink* link);  // none: the bare drawing
    void LinkDoubleClicked(const TGearLink* link);
    void MenuOpening(const TGearLink* link);  // by the mouse; none: over the bare drawing
    // Comes from the gear. SetZoom doesn't emit it by itself, and without a gear it never comes.
    void ZoomChanged(int zoom);
    void Loaded();
    void DetailWindowClosed();
    void MouseUsed(QMouseEvent* event);  // these two in the coordinates of the gear's paint window
    void Dragged(QDropEvent* event);

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;
    // No layout holds the gear, so it is resized here to fill the host.
    void resizeEvent(QResizeEvent* event) override;

private:
    // Calls an operation of the gear if there is one. The operation is named as a member of
    // TNqImageView, but a virtual one still runs the gear's override. A result is dropped; use Ask
    // where it matters.
    template <typename TOperation, typename... TArguments>
    void Tell(TOperation operation, const TArguments&... arguments)
    {
        if (m_gear)
            (m_gear->*operation)(arguments...);
    }

    // The result type is that of withoutGear, not that of the operation, so the fallback must have
    // the exact type wanted. ZoomToRect passes 100.0 for that reason: with 100 the type would be
    // int, and a factor of 1.5 would come back as 1. It is const, yet may call operations that
    // change the gear, since only the pointer is const here.
    template <typename TOperation, typename TResult, typename... TArguments>
    TResult Ask(TOperation operation, const TResult& withoutGear, const TArguments&... arguments) const
    {
        return m_gear ? (m_gear->*operation)(arguments...) : withoutGear;
    }

    // TValue is deduced from both arguments, and the two must agree exactly. A lambda, for
    // instance, has to be turned into the option's type before the call.
    template <typename TValue>
    void SetOption(TValue TGearOptions::*option, const TValue& value)
    {
        // The host's copy is what the next gear receives, the gear's copy is what is in use now.
        // Options changed directly in the gear aren't read back and end with it.
        m_options.*option = value;
        if (m_gear)
            m_gear->options.*option = value;
        UpdateView(true);
    }

    // Call it only after FreeGear: it overwrites m_gear without letting go of a gear that is still
    // there.
    void AttachGear(const QString& extension);
    // Needs a gear, as it uses m_gear unchecked, and must run before the drawing is loaded.
    void ApplySettingsToGear();
    // Does nothing without a gear, so loads and the destructor may call it at any time.
    void FreeGear();

    // Null when nothing is shown, and already null while FreeGear takes the old gear down.
    TNqImageView* m_gear = nullptr;
    QString m_fileName;
    // The menu belongs to the caller. If it is destroyed first, this becomes null and context menu
    // events are ignored.
    QPointer<QMenu> m_popupMenu;

    TGearOptions m_options;
    // In percent. While a gear exists its own zoom counts; FreeGear copies it here.
    int m_zoom = 100;
    QColor m_backColor = Qt::white;
    TDisplayMode m_displayMode;
    bool m_detailWindowVisible = false;
    // Empty at first. A gear raises the zero width and height to 5, which gives the rectangle it
    // starts with anyway.
    QRect m_detailWindowRect;
    bool m_asyncLoading = false;
    QString m_cryptPassword;
    // Holds no empty values, since SetGearProperty removes the entry instead.
    TMapStrToStr m_properties;
};
