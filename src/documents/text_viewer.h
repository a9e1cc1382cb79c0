// TTextViewer: the viewer of HTML and text documents, and of those that they link to.
#pragma once

#include "documents/document_folder.h"
#include "documents/document_viewer.h"

class QStackedWidget;
class TPageView;

// Named targets are the document's anchors; "@" and a number is a place of its view.
class TTextViewer : public TArvDokuForm
{
    Q_OBJECT

public:
    explicit TTextViewer(TNqForm* owner);

    void PrintOn(const TPrintRequest& request) override;

protected:
    bool ReadDocument() override;
    void ShowTarget(const QString& position) override;
    void ForgetWayBack() override;
    std::optional<QString> ReadersPosition() const override;
    int OrderOf(const QString& position) const override;
    QStringList MarkWord(const QString& word) override;
    void ShowHit(int index) override;

private:
    struct TPlace
    {
        TDocumentFolder document;
        int place = 0;
    };

    void Choose(TPageView* view);
    void OpenFile(const TDocumentFolder& file);
    void OpenDocument();
    void ReturnToDocument();
    void FollowLink(const QUrl& link);
    void GoBack();
    void UpdateBack();

    QStackedWidget* m_views;
    TPageView* m_textView;
    TPageView* m_browserView;
    TPageView* m_view = nullptr;  // one of the two; it shows the document, or a file that it links to
    QList<TPlace> m_trail;        // where links and forms led to other pages
    QString m_word;
};
