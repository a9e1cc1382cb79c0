// TTextPageView: shows plain texts in lines that the eye can follow.
#pragma once

#include "documents/page_view.h"

#include <QTextCursor>

class QTextBrowser;
class QTextDocument;

// A place is a character of the text.
class TTextPageView : public TPageView
{
    Q_OBJECT

public:
    TTextPageView();
    ~TTextPageView() override;

    void Open(const TDocumentFolder& document) override;
    const TDocumentFolder& Document() const override { return *m_document; }
    bool ReturnTo(const TDocumentFolder& document, int step) override;
    void Zoom(int steps) override;
    int Place() const override { return m_character; }
    std::optional<int> FindAnchor(const QString& /*name*/) const override { return std::nullopt; }
    void ScrollTo(int place) override { ScrollTo(place, 0); }
    TViewPlace PlaceInView() const override { return {m_character, m_partAbove}; }
    void ShowPlace(const TViewPlace& place) override { ScrollTo(place.place, place.offset); }
    QStringList MarkWord(const QString& word) override;
    void ShowHit(int index) override;
    void Print(const TPrintRequest& request, const QString& title) override;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void Arrange();
    void ScrollTo(int character, double partAbove);
    void Scrolled();
    void MarkHits(int current);

    QTextBrowser* m_browser;
    QTextDocument* m_text;
    std::unique_ptr<TDocumentFolder> m_document;
    int m_zoomSteps = 0;
    // The character that was asked for, or else the first in view, and the part of the view above it
    int m_character = 0;
    double m_partAbove = 0;
    bool m_isPlacing = false;
    QList<QTextCursor> m_hits;
};
