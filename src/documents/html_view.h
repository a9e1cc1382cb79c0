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
    std::function<void(const QUrl& link)> followLink;                     // the view stays where it is
    std::function<void(const QUrl& page)> goneTo;                         // by a script
    std::function<void()> canGoBackChanged;
    std::function<void(int steps)> zoom;  // by the mouse
    std::function<void()> print;
    std::function<bool(const QString& text, bool isQuestion)> tell;  // what a script says after a click
};

class THtmlView : public QWidget
{
public:
    virtual void Load(const QUrl& page) = 0;
    virtual bool IsLoading() const = 0;
    virtual bool IsLoaded() const = 0;  // false after a failure, until the next page

    // Within the page: to what its frames showed before, and from an anchor to the link that led there
    virtual bool CanGoBack() const = 0;
    virtual void GoBack() = 0;
    virtual void ForgetWayBack() = 0;

    virtual void SetZoom(double zoom) = 0;
    virtual double ScrolledBy() const = 0;  // in the pixels of the page

    // The answer comes later, and never when the page doesn't listen any more.
    virtual void Run(const QString& script, const std::function<void(const QVariant&)>& takeAnswer) = 0;
};

using TMakeHtmlView = THtmlView*(const THtmlViewCalls& calls);

inline constexpr char makeHtmlViewName[] = "MakeHtmlView";
