// TBrowserPageView: shows HTML pages as browsers do.
#pragma once

#include "documents/html_messages.h"
#include "documents/page_view.h"

class TNqPdf;

// A place is a distance from the beginning, in points of all sheets.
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

private:
    int PlaceOf(int sheet, double top) const;

    TNqPdf* m_pdf;
    QList<QSizeF> m_sheets;
    QHash<QString, TPageAnchor> m_anchors;
    std::unique_ptr<TDocumentFolder> m_document;
};
