// TBrowserPageView: shows HTML pages as browsers do.
#pragma once

#include "documents/html_messages.h"
#include "documents/page_view.h"

#include <QTimer>

class TNqPdf;

// A place is a distance from the beginning, in points of all sheets at normal size.
class TBrowserPageView : public TPageView
{
    Q_OBJECT

public:
    TBrowserPageView();
    ~TBrowserPageView() override;

    void Open(const TDocumentFolder& document) override;
    const TDocumentFolder& Document() const override { return *m_document; }
    void Zoom(int steps) override;
    int Place() const override;
    std::optional<int> FindAnchor(const QString& name) const override;
    void ScrollTo(int place) override;
    QStringList MarkWord(const QString& word) override;
    void ShowHit(int index) override;
    void Print(const TPrintRequest& request, const QString& title) override;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void Load(const TDocumentFolder& document, double normalWidth);
    void FitLinesToZoom();
    double Height() const;
    int PlaceOf(int sheet, double top) const;

    TNqPdf* m_pdf;
    std::unique_ptr<TDocumentFolder> m_document;
    QList<QSizeF> m_sheets;  // in points
    QHash<QString, TPageAnchor> m_anchors;
    double m_normalWidth = 0;   // of a sheet, in the pixels of HTML
    double m_normalHeight = 0;  // of all, in points
    int m_zoomSteps = 0;
    QTimer m_zooming;  // until the next step
    QString m_word;
};
