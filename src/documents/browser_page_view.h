// TBrowserPageView: shows HTML pages in the browser of the library html_view.
#pragma once

#include "documents/html_view.h"
#include "documents/page_view.h"

#include <QElapsedTimer>

class QVBoxLayout;
class TProgressPrompt;

// A place is a distance from the beginning, in the pixels of the page.
class TBrowserPageView : public TPageView
{
    Q_OBJECT

public:
    TBrowserPageView();
    ~TBrowserPageView() override;

    void Open(const TDocumentFolder& document) override;
    const TDocumentFolder& Document() const override { return *m_document; }
    int Step() const override { return m_browser ? m_browser->Step() : 0; }
    bool ReturnTo(const TDocumentFolder& document, int step) override;
    void Zoom(int steps) override;
    int Place() const override;
    std::optional<int> FindAnchor(const QString& name) const override;
    void ScrollTo(int place) override;
    TViewPlace PlaceInView() const override;
    void ShowPlace(const TViewPlace& place) override;
    QStringList MarkWord(const QString& word) override;
    void ShowHit(int index) override;
    void Print(const TPrintRequest& request, const QString& title) override;

    QVariant Ask(const QString& script) const;  // of the page; waits for its answer

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void MakeBrowser();
    bool WaitForPage(TProgressPrompt& progress) const;  // false: the user has cancelled it
    void TakeAnchors(const QVariant& places) const;
    void UpdateZoom();
    bool IsAtReachedPlace() const;
    void SetPlace(const QVariant& asked, const QVariant& reached);

    QVBoxLayout* m_layout;
    std::unique_ptr<THtmlView> m_browser;
    std::unique_ptr<TDocumentFolder> m_document;
    mutable QVariantMap m_anchors;
    mutable QElapsedTimer m_anchorsAge;  // pictures and the window's size move them
    int m_zoomSteps = 0;
    // What was asked for counts, also near the end, where the view can't scroll so far.
    int m_askedPlace = 0;
    double m_reachedPlace = 0;
};
