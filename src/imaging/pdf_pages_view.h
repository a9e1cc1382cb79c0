// TPdfPagesView: the pages of one PDF document below each other, all of the same width.
#pragma once

#include "imaging/pdf_messages.h"

#include <QAbstractScrollArea>
#include <QMap>
#include <optional>

class TPdfDocument;
struct TPaintedPage;

struct TPdfPlace
{
    int page = 0;
    QList<QRectF> areas;  // in points from the page's upper left corner; one for each line of text
};

// Pages count from 0. They are painted by another process, and only those in view and their neighbours are
// kept. Qt's own view keeps twenty, goes blank while it zooms, and loses the reader's place.
class TPdfPagesView : public QAbstractScrollArea
{
    Q_OBJECT

public:
    explicit TPdfPagesView(QWidget* parent = nullptr);

    TPdfDocument& Document() const { return *m_document; }  // to be opened once

    int CurrentPage() const { return m_currentPage; }
    // It stays at the top, whatever size the view gets, until the user scrolls. Or what is so many points
    // below its upper edge does.
    void ShowPage(int page, double top = 0);

    // A spot of a page that is to lie at a spot of the view, both in parts of their width and height
    struct TAnchor
    {
        int page = 0;
        QPointF onPage = {};
        QPointF inView = {};
    };
    struct TPlace
    {
        TAnchor anchor;
        int currentPage = 0;
    };
    TPlace Place() const { return {m_anchor, m_currentPage}; }
    void ShowPlace(const TPlace& place);

    int PicturesInMemory() const { return int(m_pictures.size()); }

    static constexpr double MinZoom = 0.25;
    static constexpr double MaxZoom = 6;
    double Zoom() const { return m_zoom; }  // at 1 the pages fill the width
    void SetZoom(double zoom);

    void SetMarks(const QList<TPdfPlace>& marks);
    void ShowMark(int index);  // in a colour of its own

signals:
    void Changed();                            // the current page or the zoom
    void LeavingByLink();                      // to another place of the document
    void LinkClicked(const QString& address);  // outside the document

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    void ReadPageSizes();
    void Arrange();
    int PageAt(int y) const;         // of the viewport
    QRect PageRect(int page) const;  // in the viewport
    TAnchor AnchorAt(const QPointF& point) const;
    void ZoomAround(double zoom, const QPointF& point);
    void SetCurrentPage(int page);
    std::optional<TPdfLink> LinkAt(const QPoint& point) const;
    void FollowLink(const TPdfLink& link);

    QSize PictureSize(int page) const;
    void RequestNextPicture();
    void TakePicture(int page, QSize size, const TPaintedPage& painted);
    void PaintMarks(QPainter& painter, int page) const;

    TPdfDocument* m_document;
    QList<QSizeF> m_pointSizes;
    QList<QRect> m_pageRects;  // on the whole strip
    double m_zoom = 1;
    TAnchor m_anchor;
    int m_currentPage = 0;
    bool m_isArranging = false;
    QPoint m_dragPoint;
    std::optional<QPoint> m_pressPoint;

    struct TPicture
    {
        QSize size;  // that was asked for; a page that can't be painted has no image, but a notice
        QImage image;
        QList<TPdfLink> links;
    };
    QMap<int, TPicture> m_pictures;
    bool m_isRendering = false;

    QList<TPdfPlace> m_marks;
    int m_currentMark = -1;
};
