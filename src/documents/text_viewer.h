// TTextViewer: the viewer of HTML and text documents, on white paper and in lines that the eye can follow.
#pragma once

#include "documents/document_viewer.h"

#include <QTextCursor>

class QTextBrowser;
class TConfinedText;

// Named targets are the document's anchors; "@" and a number is a character of its text.
class TTextViewer : public TArvDokuForm
{
    Q_OBJECT

public:
    explicit TTextViewer(TNqForm* owner);

    void PrintOn(const TPrintRequest& request) override;

protected:
    bool ReadDocument() override;
    void ShowTarget(const QString& position) override;
    std::optional<QString> ReadersPosition() const override;
    int OrderOf(const QString& position) const override;
    QStringList MarkWord(const QString& word) override;
    void ShowHit(int index) override;

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct TPlace
    {
        QString fileName;
        int character = 0;
    };

    QString Folder() const;
    void OpenFile(const QString& fileName);
    void ReturnToDocument();
    void FollowLink(const QUrl& link);
    void GoBack();
    void Zoom(int steps);
    void Arrange();
    void ScrollTo(int character, double partAbove = 0);
    void Scrolled();
    QStringList FindHits();
    void MarkHits(int current);

    QTextBrowser* m_browser;
    TConfinedText* m_text = nullptr;  // the document, or a file that it links to
    QAction* m_back = nullptr;
    QList<TPlace> m_trail;  // where links were followed
    int m_zoomSteps = 0;
    // The character that was asked for, or else the first in view, and the part of the view above it
    int m_character = 0;
    double m_partAbove = 0;
    bool m_isPlacing = false;
    QString m_word;
    QList<QTextCursor> m_hits;
};
