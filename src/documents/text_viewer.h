// TTextViewer: the viewer of HTML and text documents, and of those that they link to.
#pragma once

#include "documents/document_folder.h"
#include "documents/document_viewer.h"
#include "documents/page_view.h"

class QStackedWidget;

// Named targets are the document's anchors; "@" and a number is a place of its view.
class TTextViewer : public TArvDokuForm
{
    Q_OBJECT

public:
    explicit TTextViewer(TNqForm* owner);

    void PrintOn(const TPrintRequest& request) override;
    void DoIdle(bool& done) override;

protected:
    bool ReadDocument() override;
    void ShowTarget(const QString& position) override;
    std::any PlaceInView() override;
    bool ShowPlace(const std::any& place) override;
    std::optional<QString> ReadersPosition() const override;
    int OrderOf(const QString& position) const override;
    QStringList MarkWord(const QString& word) override;
    void ShowHit(int index) override;

private:
    struct TPlace
    {
        TDocumentFolder document;
        TViewPlace place;
        int step = 0;  // of the view
    };

    void Choose(TPageView* view);
    void OpenFile(const TDocumentFolder& file, int step = 0);  // as it was at that step, if the view can
    TPlace CurrentPlace() const;
    void ReturnToDocument();
    void FollowLink(const QUrl& link, bool isByReader);

    QStackedWidget* m_views;
    TPageView* m_textView;
    TPageView* m_browserView;
    TPageView* m_view = nullptr;        // one of the two; it shows the document, or a file that it links to
    std::optional<TPlace> m_lastPlace;  // that was asked for
    QString m_word;
};
