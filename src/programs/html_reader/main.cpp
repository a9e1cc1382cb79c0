// html_reader: shows HTML pages to Chromium, and gives them back as PDF documents. The pages run no scripts,
// and get nothing but the files that the program that started this one hands over.
#include "documents/html_messages.h"
#include "programs/chromium.h"
#include "programs/process_limits.h"

#include <QApplication>
#include <QBuffer>
#include <QPageLayout>
#include <QSocketNotifier>
#include <QWebEngineLoadingInfo>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlSchemeHandler>
#include <QWebEngineView>
#include <optional>
#include <unistd.h>

namespace {

constexpr rlim_t mostMemory = 2'000'000'000;
constexpr double pointsPerPixel = 0.75;
constexpr QSizeF usualSheet(780, 1000);
constexpr double mostGrowth = 4;  // of a sheet, for a wide page

// TPipe: the messages from and to the program that started this one.
class TPipe
{
public:
    TPipe() : m_output(dup(STDOUT_FILENO)) { dup2(STDERR_FILENO, STDOUT_FILENO); }  // others may write there

    template <typename... TValues>
    void Send(const TValues&... values) const
    {
        QByteArray message;
        QDataStream stream(&message, QIODevice::WriteOnly);
        ((stream << values), ...);
        const auto length = THtmlMessageLength(message.size());
        message.prepend(reinterpret_cast<const char*>(&length), sizeof length);
        for (qsizetype done = 0; done < message.size();) {
            const ssize_t count = write(m_output, message.constData() + done, size_t(message.size() - done));
            if (count <= 0)
                _exit(0);
            done += count;
        }
    }

    static QByteArray Receive()
    {
        THtmlMessageLength length = 0;
        Read(reinterpret_cast<char*>(&length), sizeof length);
        QByteArray message(length, Qt::Uninitialized);
        Read(message.data(), length);
        return message;
    }

private:
    // Nobody needs this program any more when its input ends.
    static void Read(char* bytes, size_t size)
    {
        while (size > 0) {
            const ssize_t count = read(STDIN_FILENO, bytes, size);
            if (count <= 0)
                _exit(0);
            bytes += count;
            size -= size_t(count);
        }
    }

    int m_output;
};

// TFiles: answers a page's requests for files.
class TFiles : public QWebEngineUrlSchemeHandler
{
public:
    explicit TFiles(const TPipe& pipe) : m_pipe(pipe) {}

    void SetOpen(bool isOpen) { m_isOpen = isOpen; }  // while the other program listens

    void requestStarted(QWebEngineUrlRequestJob* job) override
    {
        if (!m_isOpen)
            return job->fail(QWebEngineUrlRequestJob::RequestDenied);
        m_pipe.Send(FromPageAddress(job->requestUrl()));
        bool exists = false;
        auto* file = new QBuffer(job);
        QDataStream stream(TPipe::Receive());
        stream >> exists >> file->buffer();
        if (!exists)
            return job->fail(QWebEngineUrlRequestJob::UrlNotFound);
        job->reply(PageFileType(job->requestUrl(), file->data()), file);
    }

private:
    const TPipe& m_pipe;
    bool m_isOpen = false;
};

// TPage: goes nowhere by itself. Where a page only leads to others, TReader follows.
class TPage : public QWebEnginePage
{
public:
    using QWebEnginePage::QWebEnginePage;

protected:
    bool acceptNavigationRequest(const QUrl&, NavigationType type, bool isMainFrame) override
    {
        return !isMainFrame || type == NavigationTypeTyped;
    }
};

class TReader : public QObject
{
public:
    TReader() : m_files(m_pipe), m_page(&m_profile), m_requests(STDIN_FILENO, QSocketNotifier::Read)
    {
        m_profile.installUrlSchemeHandler(pageScheme, &m_files);
        m_profile.setUrlRequestInterceptor(&m_noNetwork);
        QWebEngineSettings& settings = *m_page.settings();
        settings.setAttribute(QWebEngineSettings::JavascriptEnabled, false);
        settings.setAttribute(QWebEngineSettings::PluginsEnabled, false);
        settings.setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
        settings.setAttribute(QWebEngineSettings::ShowScrollBars, false);  // paper has none
        settings.setDefaultTextEncoding("windows-1252");
        m_view.setPage(&m_page);
        connect(&m_requests, &QSocketNotifier::activated, this, &TReader::Begin);
        connect(&m_page, &QWebEnginePage::loadingChanged, this, &TReader::FollowLoading);
        m_requests.setEnabled(false);
        Load(QUrl("about:blank"));  // so that the first request needn't wait for Chromium's processes
    }

private:
    void Begin()
    {
        m_requests.setEnabled(false);
        QDataStream request(TPipe::Receive());
        quint32 milliseconds = 0;
        QUrl address;
        request >> milliseconds >> address >> m_sheet;
        LimitTime(milliseconds);
        m_view.resize((m_sheet.isEmpty() ? usualSheet : m_sheet).toSize());
        m_view.show();
        m_files.SetOpen(true);
        m_redirections = 0;
        Load(address);
    }

    void Load(const QUrl& address)
    {
        m_address = address;
        m_page.load(address);
    }

    // Also hears of where the page was not let to go.
    void FollowLoading(const QWebEngineLoadingInfo& loading)
    {
        const bool isLoaded = loading.status() == QWebEngineLoadingInfo::LoadSucceededStatus;
        if (m_address.isEmpty() || loading.url().path() != m_address.path() ||
            loading.status() == QWebEngineLoadingInfo::LoadStartedStatus)
            return;
        if (std::exchange(m_address, {}).scheme() == "about")
            m_requests.setEnabled(true);
        else if (isLoaded)
            Prepare();
        else
            Answer({}, {});
    }

    void Prepare()
    {
        m_page.runJavaScript(m_script, QWebEngineScript::ApplicationWorld,
                             [this](const QVariant& answer) { Print(answer.toMap()); });
    }

    // Below each other
    void ShowFrames(const QStringList& pages)
    {
        QString html;
        for (const QString& page : pages)
            html += "<iframe width='100%' frameborder='0' src='" + page.toHtmlEscaped() + "'></iframe>";
        m_address = m_page.url();
        m_page.setHtml(html, m_address);
    }

    // A page that is wider than the sheet gets a larger one of the same shape.
    void Print(const QVariantMap& page)
    {
        if (!page["next"].toString().isEmpty() && ++m_redirections < 5)
            return Load(m_page.url().resolved(QUrl(page["next"].toString())));
        if (!page["frames"].toList().isEmpty() && ++m_redirections < 5)
            return ShowFrames(page["frames"].toStringList());
        const QString text = page["text"].toString();
        if (m_sheet.isEmpty() || !page["isSeen"].toBool())
            return Answer(text, {});
        const double growth = std::clamp(page["width"].toDouble() / m_sheet.width(), 1.0, mostGrowth);
        const QPageSize size(m_sheet * growth * pointsPerPixel, QPageSize::Point, {}, QPageSize::ExactMatch);
        m_page.printToPdf([this, text](const QByteArray& pdf) { Answer(text, pdf); },
                          QPageLayout(size, QPageLayout::Portrait, {}));
    }

    void Answer(const QString& text, const QByteArray& pdf)
    {
        m_files.SetOpen(false);
        m_pipe.Send(QUrl(), text, pdf);
        LimitTime(0);
        m_requests.setEnabled(true);
    }

    const QString m_script = ReadPageScript("signs.js") + ReadPageScript("page.js");
    TPipe m_pipe;
    TFiles m_files;
    TNoNetwork m_noNetwork;
    QWebEngineProfile m_profile;  // without a name it leaves nothing on the disk
    TPage m_page;
    QWebEngineView m_view;
    QSocketNotifier m_requests;
    QUrl m_address;  // while it is loading
    int m_redirections = 0;
    QSizeF m_sheet;
};

}  // namespace

int main(int argc, char* argv[])
{
    LimitResource(RLIMIT_CORE, 0);
    LimitResource(RLIMIT_DATA, mostMemory);  // of each of its processes
    qputenv("QT_QPA_PLATFORM", "offscreen");
    PrepareChromium();
    const QApplication application(argc, argv);
    const TReader reader;
    return QApplication::exec();
}
