// What the library html_view offers: a browser for the pages of documents. It stands apart so that only HTML
// documents load it: what it stands on is large.
#pragma once

#include <QVariant>
#include <QWidget>
#include <functional>
#include <optional>

struct THtmlViewCalls
{
    std::function<std::optional<QByteArray>(const QUrl& file)> readFile;  // pages get nothing else
    std::function<void(const QUrl& link, bool isByUser)> followLink;      // the view stays where it is
    std::function<void(const QUrl& page)> goneTo;                         // by a script
    std::function<void()> stepTaken;                                      // or the user may be about to
    std::function<void(int steps)> zoom;                                  // by the mouse
    std::function<void()> print;
    std::function<bool(const QString& text, bool isQuestion)> tell;  // what a script says after a click
};

class THtmlView : public QWidget
{
public:
    virtual void Load(const QUrl& page) = 0;
    virtual bool IsLoading() const = 0;
    virtual bool IsLoaded() const = 0;  // false after a failure, until the next page

    // Each page is one, and so is an anchor that a link has led to, or another page in a frame. No other view
    // has the same numbers.
    virtual int Step() const = 0;
    virtual bool HasStep(int step) const = 0;  // the last ones are kept
    virtual void GoToStep(int step) = 0;       // loads it as it was
    virtual void ForgetSteps() = 0;            // the page that is shown gets a new number

    virtual void SetZoom(double zoom) = 0;
    virtual double ScrolledBy() const = 0;  // in the pixels of the page

    // The answer comes later, and never when the page doesn't listen any more.
    virtual void Run(const QString& script, const std::function<void(const QVariant&)>& takeAnswer) = 0;
};

using TMakeHtmlView = THtmlView*(const THtmlViewCalls& calls);

inline constexpr char makeHtmlViewName[] = "MakeHtmlView";
