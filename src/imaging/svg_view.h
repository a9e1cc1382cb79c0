// TNqSvg: the view of an SVG drawing. It loads the picture and its objects, and keeps the two in step.
#pragma once

#include "imaging/flat_view.h"
#include "pictures/svg/svg_events.h"
#include "pictures/svg/svg_picture.h"

class QMenu;

// The viewport counts in pixels of the drawing. Document units are those of the root's width and height, so
// millimetres for "210mm". View box units are counted from the corner of the view box.
//
// Implemented in a file a duty: svg_view.cpp, svg_view_events.cpp.
class TNqSvg : public TFlatView
{
    Q_OBJECT

public:
    explicit TNqSvg(QWidget* parent = nullptr);
    ~TNqSvg() override;

    // A file or an http address. What cannot be read leaves the view empty, and LoadError says why. Streams
    // never touch the disk, and can name no files.
    void LoadFromFile(const QString& fileName) override;
    bool LoadFromStreamDefault(QIODevice& stream) override;
    bool LoadFromStream(QIODevice& stream, const QString&) override { return LoadFromStreamDefault(stream); }
    void SetAsyncLoading(bool on) override { m_asyncLoading = on; }  // Loaded is sent either way
    QString GetFileName() const override { return m_fileName; }
    const QString& LoadError() const { return m_drawing.error; }
    bool IsViewerInstalled() const { return true; }  // the painter is part of the program

    // Changes to the objects don't reach the picture that is shown.
    const std::optional<TSvgSvgElement>& GetRootElement() const { return m_drawing.root; }
    bool UseTextElements() const { return m_drawing.useTextElements; }  // else callouts are "tspan" elements
    // A hotspot for each text, around its characters, in thousandths of the text's own units.
    void LoadTextLinks(THotSpotLinksArray& links) const;

    int GetImageWidth() const override { return qRound(m_drawing.documentSize.width()); }
    int GetImageHeight() const override { return qRound(m_drawing.documentSize.height()); }
    int GetMaxZoom() const override { return 4000; }
    int GetZoomPercent() const { return GetZoom(); }
    void SetZoomPercent(int percent) { SetZoom(percent); }

    struct TFitMetrics
    {
        double unitsPerPixel = 0;
        QPointF margin = {};  // beside the fitted drawing, in document units
    };
    TFitMetrics GetFitMetrics() const;
    QPointF ViewToDocument(const QPointF& inView) const;
    QPointF ViewToViewBox(const QPointF& inView) const;
    void CenterOnDocumentPoint(const QPointF& point);
    void CenterOnViewBoxPoint(const QPointF& point);

    QImage CopyViewToBitmap(int longSide) const;  // the whole drawing; null without one
    void ShowContextMenu();

signals:
    // The target is the text under the mouse, else the root.
    void SvgClick(const TMouseEvent& event);
    void SvgDblClick(const TMouseEvent& event);
    void SvgMouseOver(const TMouseEvent& event);
    void SvgMouseOut(const TMouseEvent& event);
    void SvgMouseDown(const TMouseEvent& event);
    void SvgMouseUp(const TMouseEvent& event);
    void SvgMouseMove(const TMouseEvent& event);
    void SvgZoom(const TUIEvent& event);
    void SvgScroll(const TUIEvent& event);

protected:
    // A text that is displayed, and so may be a callout.
    struct TText
    {
        TSvgTextContentElement element;
        QString key;  // its words, with one blank between them
        QRectF bounds;
        QTransform toViewport;
        bool isPlaced;  // by "use"
    };

    const std::vector<TText>& Texts() const;  // in the order of the drawing, those placed by "use" last
    const std::optional<TSvgPicture>& Picture() const { return m_drawing.picture; }
    double UnitsPerDrawingPixel() const;

    bool event(QEvent* event) override;
    void ViewportChanged() override;

private:
    struct TDrawing
    {
        std::optional<TSvgPicture> picture = {};
        std::optional<TSvgSvgElement> root = {};  // may be missing beside a picture: then it has no texts
        QSizeF documentSize = {0, 0};
        bool useTextElements = true;
        QString error = {};
    };

    static TDrawing Read(const QByteArray& bytes, const QString& folder);
    void Load(const QByteArray& bytes, const QString& folder);
    void ReleaseViewer();
    void DocumentLoaded(TDrawing drawing);
    QTransform ViewBoxToDrawing() const;

    void Listen(bool on);
    QPointF Translation() const;
    void SendMouseEvents(const QMouseEvent& event);
    void SetElementUnderMouse(const TSvgElement::TFound& element, const QMouseEvent* cause);
    void Send(const QString& type, const TSvgElement& target, const QMouseEvent* cause, int clicks = 0);
    void HandleSvgMouseEvent(const TMouseEvent& event);
    void OnSvgDomEvent(const TUIEvent& event);

    QMenu* m_menu;  // stays: it may still be handling a click when it closes
    QString m_fileName;
    TDrawing m_drawing;
    int m_loadNumber = 0;  // what comes late from an earlier load is dropped
    mutable std::optional<std::vector<TText>> m_texts;
    std::shared_ptr<TEventListener> m_listener = std::make_shared<TEventListener>();
    TSvgElement::TFound m_elementUnderMouse;
    std::optional<QPoint> m_pressedAt;
    bool m_isReporting = false;  // the root is told of the viewport, and not the other way round
};
