// TPageView: how TTextViewer shows one HTML or text document.
#pragma once

#include <QUrl>
#include <QWidget>
#include <optional>

class TDocumentFolder;
struct TPrintRequest;

// A place is a number that grows towards the document's end. The beginning is 0.
class TPageView : public QWidget
{
    Q_OBJECT

public:
    // One that can't be shown is an NqException, and leaves the last.
    virtual void Open(const TDocumentFolder& document) = 0;
    virtual const TDocumentFolder& Document() const = 0;  // the last that was opened

    // Within the document
    virtual bool CanGoBack() const { return false; }
    virtual void GoBack() {}
    virtual void ForgetWayBack() {}

    virtual void Zoom(int steps) = 0;  // 0: to the normal size

    virtual int Place() const = 0;  // of the reader
    virtual std::optional<int> FindAnchor(const QString& name) const = 0;
    virtual void ScrollTo(int place) = 0;

    virtual QStringList MarkWord(const QString& word) = 0;  // each hit is "page,x,y"
    virtual void ShowHit(int index) = 0;

    virtual void Print(const TPrintRequest& request, const QString& title) = 0;

signals:
    void LinkClicked(const QUrl& link);
    void CanGoBackChanged();
    void PrintWanted();
};
