// TPageView: how TTextViewer shows one HTML or text document.
#pragma once

#include <QUrl>
#include <QWidget>
#include <optional>

class TDocumentFolder;
struct TPrintRequest;

// TViewPlace: what the reader sees. A hit lies further down in the view than an anchor.
struct TViewPlace
{
    int place = 0;
    double offset = 0;  // as the view counts it

    bool operator==(const TViewPlace&) const = default;
};

// A place is a number that grows towards the document's end. The beginning is 0.
class TPageView : public QWidget
{
    Q_OBJECT

public:
    // One that can't be shown is an NqException, and leaves the last.
    virtual void Open(const TDocumentFolder& document) = 0;
    virtual const TDocumentFolder& Document() const = 0;  // the last that was opened

    // A browser numbers what it has shown: pages, anchors that a link has led to, and other pages in frames.
    virtual int Step() const { return 0; }
    // Shows that again as it was. False when it isn't kept, and for 0; what can't be shown is an NqException.
    virtual bool ReturnTo(const TDocumentFolder& document, int step) = 0;

    virtual void Zoom(int steps) = 0;  // 0: to the normal size

    virtual int Place() const = 0;  // of the reader
    virtual std::optional<int> FindAnchor(const QString& name) const = 0;
    virtual void ScrollTo(int place) = 0;
    virtual TViewPlace PlaceInView() const = 0;
    virtual void ShowPlace(const TViewPlace& place) = 0;

    virtual QStringList MarkWord(const QString& word) = 0;  // each hit is "page,x,y"
    virtual void ShowHit(int index) = 0;

    virtual void Print(const TPrintRequest& request, const QString& title) = 0;

signals:
    void LinkClicked(const QUrl& link);
    void LedOn(const QUrl& link);  // the page does so by itself
    void StepTaken();              // or the user may be about to
    void PrintWanted();
};
