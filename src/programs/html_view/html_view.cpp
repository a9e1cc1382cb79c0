// The library html_view: shows the pages of documents in Chromium.
#include "documents/html_view.h"

#include "programs/chromium.h"

#include <QAction>
#include <QApplication>
#include <QBuffer>
#include <QElapsedTimer>
#include <QOpenGLContext>
#include <QQuickWindow>
#include <QTimer>
#include <QVBoxLayout>
#include <QWebEngineHistory>
#include <QWebEngineLoadingInfo>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlSchemeHandler>
#include <QWebEngineView>
#include <QWheelEvent>

// Of Qt's own modules. A program that sets Qt::AA_ShareOpenGLContexts makes the context at its start, which
// takes a tenth of a second each time; Qt WebEngine can't do without it.
Q_GUI_EXPORT void qt_gl_set_global_share_context(QOpenGLContext* context);

namespace {

class TFiles : public QWebEngineUrlSchemeHandler
{
public:
    explicit TFiles(const THtmlViewCalls& calls) : m_calls(calls) {}

    void requestStarted(QWebEngineUrlRequestJob* job) override
    {
        const std::optional<QByteArray> bytes = m_calls.readFile(FromPageAddress(job->requestUrl()));
        if (!bytes)
            return job->fail(QWebEngineUrlRequestJob::UrlNotFound);
        auto* file = new QBuffer(job);
        file->setData(*bytes);
        job->reply(PageFileType(job->requestUrl(), *bytes), file);
    }

private:
    const THtmlViewCalls& m_calls;
};

// TNewWindow: stands for a window that a page opens. What would be shown there goes to the viewer.
class TNewWindow : public QWebEnginePage
{
public:
    TNewWindow(QWebEnginePage& opener, const THtmlViewCalls& calls)
        : QWebEnginePage(opener.profile(), &opener),
          m_calls(calls)
    {}

protected:
    bool acceptNavigationRequest(const QUrl& url, NavigationType, bool) override
    {
        m_calls.followLink(FromPageAddress(url), true);
        deleteLater();
        return false;
    }

private:
    const THtmlViewCalls& m_calls;
};

// TPage: hands its links and the forms that the user sends over to the viewer, but those within its frames.
// Scripts lead on by themselves.
class TPage : public QWebEnginePage
{
public:
    TPage(QWebEngineProfile* profile, const THtmlViewCalls& calls) : QWebEnginePage(profile), m_calls(calls)
    {
        settings()->setAttribute(QWebEngineSettings::JavascriptCanOpenWindows, false);  // without a click
        settings()->setAttribute(QWebEngineSettings::PluginsEnabled, false);
        settings()->setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
        settings()->setAttribute(QWebEngineSettings::FocusOnNavigationEnabled, false);
        settings()->setDefaultTextEncoding("windows-1252");
        m_refusal.setSingleShot(true);
        m_refusal.setInterval(500);
        connect(&m_refusal, &QTimer::timeout, this, &TPage::HandOver);
        connect(this, &QWebEnginePage::loadFinished, this, &TPage::HandOver);
        connect(this, &QWebEnginePage::loadStarted, this, [this] { m_hasInput = false; });
    }

    void NoteInput()  // of the user
    {
        m_lastInput.start();
        m_hasInput = true;
    }

protected:
    bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool isMainFrame) override
    {
        const bool isSentForm = type == NavigationTypeFormSubmitted && IsFile(url) && IsAfterInput();
        if ((type == NavigationTypeLinkClicked || isSentForm) && (isMainFrame || !CanFrameShow(url))) {
            if (IsFile(url) || IsAfterInput())
                HandOverLater(FromPageAddress(url));
            return false;
        }
        const bool isWithinPage = !isMainFrame && url.scheme() == "data";  // also a button that opens a PDF
        return IsFile(url) || isWithinPage;
    }

    QWebEnginePage* createWindow(WebWindowType) override { return new TNewWindow(*this, m_calls); }

    void javaScriptAlert(const QUrl&, const QString& text) override { Tell(text, false); }
    bool javaScriptConfirm(const QUrl&, const QString& text) override { return Tell(text, true); }
    bool javaScriptPrompt(const QUrl&, const QString&, const QString& suggested, QString* answer) override
    {
        *answer = suggested;
        return true;
    }
    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString&, int, const QString&) override
    {}

private:
    static bool IsFile(const QUrl& url) { return url.scheme() == QLatin1String(pageScheme); }

    static bool CanFrameShow(const QUrl& url)
    {
        const QMimeType type = QMimeDatabase().mimeTypeForFile(url.path(), QMimeDatabase::MatchExtension);
        return IsFile(url) && (type.inherits("text/plain") || type.name().startsWith("image/"));
    }

    // Other programs open an address only then, else a page could have the user's own browser send something.
    bool IsAfterInput() const { return m_lastInput.isValid() && !m_lastInput.hasExpired(1000); }

    // Chromium tells later that it has given up the link. That would pass for the end of the next page.
    void HandOverLater(const QUrl& link)
    {
        m_link = link;
        m_isLinkByUser = m_hasInput;
        m_refusal.start();
    }

    void HandOver()
    {
        m_refusal.stop();
        if (m_link.isEmpty())
            return;
        m_lastInput.invalidate();  // the next page can't use it
        m_calls.followLink(std::exchange(m_link, {}), m_isLinkByUser);
    }

    // A page says nothing by itself, and not one thing after the other.
    bool Tell(const QString& text, bool isQuestion)
    {
        constexpr int pause = 1000;  // milliseconds
        if (isLoading() || (m_lastTold.isValid() && !m_lastTold.hasExpired(pause)))
            return false;
        const bool isAfterInput = IsAfterInput();
        const bool answer = m_calls.tell(text, isQuestion);
        m_lastTold.start();
        if (isAfterInput)
            NoteInput();  // the answer belongs to it
        return answer;
    }

    const THtmlViewCalls& m_calls;
    QElapsedTimer m_lastInput;
    bool m_hasInput = false;  // since the page was loaded
    QElapsedTimer m_lastTold;
    QUrl m_link;  // to be handed over
    bool m_isLinkByUser = false;
    QTimer m_refusal;  // in case that Chromium tells nothing
};

class TView : public THtmlView
{
public:
    explicit TView(const THtmlViewCalls& calls) : m_calls(calls), m_files(m_calls)
    {
        m_profile.installUrlSchemeHandler(pageScheme, &m_files);
        m_profile.setUrlRequestInterceptor(&m_noNetwork);
        m_profile.scripts()->insert(PageScript(ReadPageScript("back.js"), QWebEngineScript::DocumentCreation,
                                               QWebEngineScript::MainWorld));
        m_profile.scripts()->insert(PageScript(ReadPageScript("signs.js") + ReadPageScript("view.js"),
                                               QWebEngineScript::DocumentReady,
                                               QWebEngineScript::ApplicationWorld));
        m_page = new TPage(&m_profile, m_calls);
        m_view = new QWebEngineView(this);
        m_view->setPage(m_page);
        m_view->setContextMenuPolicy(Qt::NoContextMenu);
        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(m_view);
        setFocusProxy(m_view);
        m_retry.setInterval(300);
        connect(&m_retry, &QTimer::timeout, this, &TView::LoadAgain);
        connect(m_page, &QWebEnginePage::loadingChanged, this, &TView::FollowLoading);
        connect(m_page, &QWebEnginePage::urlChanged, this, [this](const QUrl& page) {
            if (std::exchange(m_isLoading, m_isLoading && !m_isLoaded))
                return;
            m_calls.goneTo(FromPageAddress(page));
            m_calls.stepTaken();
        });
        connect(m_page->action(QWebEnginePage::Back), &QAction::enabledChanged, this, m_calls.stepTaken);
        connect(m_page, &QWebEnginePage::printRequested, this, m_calls.print);
        connect(m_page, &QWebEnginePage::renderProcessTerminated, this, &TView::Recover);
    }

    ~TView() override
    {
        delete m_view;
        delete m_page;  // before its profile
    }

    void Load(const QUrl& page) override
    {
        m_isLoading = true;
        m_isLoaded = false;
        m_wanted = page;
        m_page->load(page);
        m_retry.start();
    }
    bool IsLoading() const override { return m_isLoading; }
    bool IsLoaded() const override { return m_isLoaded; }

    int Step() const override { return m_firstStep + m_page->history()->currentItemIndex(); }
    bool HasStep(int step) const override
    {
        return step >= m_firstStep && step < m_firstStep + m_page->history()->count();
    }
    void GoToStep(int step) override
    {
        const QWebEngineHistoryItem item = m_page->history()->itemAt(step - m_firstStep);
        m_isLoading = item.url() != m_page->url();  // else only frames change
        m_wanted = item.url().adjusted(QUrl::RemoveFragment);
        m_isLoaded = m_wanted == m_page->url().adjusted(QUrl::RemoveFragment);
        m_page->history()->goToItem(item);
    }
    void ForgetSteps() override
    {
        m_firstStep += m_page->history()->count();
        m_page->history()->clear();
    }

    void SetZoom(double zoom) override { m_view->setZoomFactor(zoom); }
    double ScrolledBy() const override { return m_page->scrollPosition().y() / m_view->zoomFactor(); }

    void Run(const QString& script, const std::function<void(const QVariant&)>& takeAnswer) override
    {
        m_page->runJavaScript(script, QWebEngineScript::ApplicationWorld, takeAnswer);
    }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override
    {
        if (event->type() == QEvent::MouseButtonRelease || event->type() == QEvent::KeyPress) {
            m_page->NoteInput();
            ForgetFirstSteps();
            m_calls.stepTaken();
        }
        if (event->type() == QEvent::Wheel) {
            const auto& wheel = static_cast<QWheelEvent&>(*event);
            if (wheel.modifiers().testFlag(Qt::ControlModifier) && wheel.angleDelta().y() != 0) {
                m_calls.zoom(wheel.angleDelta().y() > 0 ? 1 : -1);
                return true;
            }
        }
        return THtmlView::eventFilter(watched, event);
    }

private:
    // Chromium keeps fifty, and would then number them anew.
    void ForgetFirstSteps()
    {
        QWebEngineHistory& history = *m_page->history();
        if (history.currentItemIndex() < 40 || m_page->isLoading())
            return;
        m_firstStep += history.currentItemIndex();
        history.clear();
    }

    // While Chromium gives up a link, it may miss what it shall load in its place, until it is told to stop.
    void LoadAgain()
    {
        if (m_page->isLoading())
            return;
        m_page->triggerAction(QWebEnginePage::Stop);
        m_page->load(m_wanted);
    }

    void FollowLoading(const QWebEngineLoadingInfo& info)
    {
        if (info.status() == QWebEngineLoadingInfo::LoadStartedStatus)
            return m_retry.stop();
        if (!m_isLoading)
            return;
        // What has stopped may be the link that led here, and not the page.
        const bool isThere = m_page->url().adjusted(QUrl::RemoveFragment) == m_wanted;
        if (info.status() == QWebEngineLoadingInfo::LoadStoppedStatus && !isThere)
            return m_retry.start();
        m_isLoading = false;
        m_isLoaded = info.status() != QWebEngineLoadingInfo::LoadFailedStatus;
        if (m_view->focusProxy())
            m_view->focusProxy()->installEventFilter(this);
    }

    // A page that ends its process again and again stays white.
    void Recover()
    {
        constexpr int pause = 10'000;  // milliseconds
        const bool isFirst = !m_lastEnd.isValid() || m_lastEnd.hasExpired(pause);
        m_lastEnd.start();
        if (std::exchange(m_isLoaded, false) && isFirst)
            QMetaObject::invokeMethod(
                this, [this] { Load(m_page->url()); }, Qt::QueuedConnection);
        else
            m_isLoading = false;
    }

    static int NumberOfFirstStep()
    {
        static int number = 0;
        return number += 100'000;
    }

    static QWebEngineScript PageScript(const QString& source, QWebEngineScript::InjectionPoint start,
                                       QWebEngineScript::ScriptWorldId world)
    {
        QWebEngineScript script;
        script.setSourceCode(source);
        script.setInjectionPoint(start);
        script.setWorldId(world);
        script.setRunsOnSubFrames(true);
        return script;
    }

    const THtmlViewCalls m_calls;
    TFiles m_files;
    TNoNetwork m_noNetwork;
    QWebEngineProfile m_profile;  // without a name it leaves nothing on the disk
    TPage* m_page;
    QWebEngineView* m_view;
    QUrl m_wanted;
    QTimer m_retry;            // until loading has started
    bool m_isLoading = false;  // what the viewer has asked for
    bool m_isLoaded = false;
    int m_firstStep = NumberOfFirstStep();
    QElapsedTimer m_lastEnd;  // of the page's process
};

// Programs that the viewer starts don't get the variables.
void StartChromium()
{
    PrepareChromium();
    if (!QOpenGLContext::globalShareContext()) {
        auto* shared = new QOpenGLContext(QCoreApplication::instance());
        shared->create();
        qt_gl_set_global_share_context(shared);
    }
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    QWebEngineProfile::defaultProfile();
    qunsetenv(chromiumFlags);
    qunsetenv(chromiumWithoutSandbox);
}

}  // namespace

extern "C" Q_DECL_EXPORT THtmlView* MakeHtmlView(const THtmlViewCalls& calls)
{
    static const bool isStarted = (StartChromium(), true);
    Q_UNUSED(isStarted)
    return new TView(calls);
}

static_assert(std::is_same_v<decltype(MakeHtmlView), TMakeHtmlView>);
