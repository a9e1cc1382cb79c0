// html_reader: shows HTML pages to Chromium, and gives them back as PDF documents. The pages run no scripts,
// and get nothing but the files that the program that started this one hands over.
#include "programs/html_reader/page_links.h"
#include "programs/process_limits.h"

#include <QApplication>
#include <QBuffer>
#include <QFile>
#include <QMimeDatabase>
#include <QPageLayout>
#include <QSocketNotifier>
#include <QWebEngineLoadingInfo>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>
#include <QWebEngineUrlSchemeHandler>
#include <QWebEngineView>
#include <optional>
#include <unistd.h>

namespace {

constexpr rlim_t mostMemory = 2'000'000'000;
constexpr double pointsPerPixel = 0.75;
constexpr double usualWidth = 780;
constexpr double sheetShape = 2;  // the height of a sheet for the screen, in its widths
constexpr double widestPage = 3;  // in widths of the sheet that was asked for
const QString endOfPage = "end-of-page";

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
        job->reply(TypeOf(job->requestUrl().fileName(), file->data()), file);
    }

private:
    // No text in Windows-1252 with umlauts happens to be good UTF-8.
    static QByteArray TypeOf(const QString& name, const QByteArray& bytes)
    {
        const QString extension = name.section(u'.', -1).toLower();
        if (!extension.startsWith("htm") && extension != "css")
            return QMimeDatabase().mimeTypeForFileNameAndData(name, bytes).name().toLatin1();
        const QByteArray type = extension == "css" ? "text/css" : "text/html";
        return QByteArrayView(bytes).isValidUtf8() ? type + "; charset=utf-8" : type;
    }

    const TPipe& m_pipe;
    bool m_isOpen = false;
};

class TNoNetwork : public QWebEngineUrlRequestInterceptor
{
public:
    void interceptRequest(QWebEngineUrlRequestInfo& request) override
    {
        const QString scheme = request.requestUrl().scheme();
        request.block(scheme != QLatin1String(pageScheme) && scheme != QLatin1String("data"));
    }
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
        request >> milliseconds >> address >> m_width >> m_height;
        m_isTextWanted = m_width == 0;
        if (m_isTextWanted)
            m_width = usualWidth;
        LimitTime(milliseconds);
        m_view.resize(int(m_width), int(m_height > 0 ? m_height : m_width * 0.75));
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
            Answer({});
    }

    void Prepare()
    {
        const QString call =
            m_script + u'(' + QString::number(m_width) + ", " + QString::number(m_height > 0 ? 0 : 1) + u')';
        m_page.runJavaScript(call, QWebEngineScript::ApplicationWorld,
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
        if (!page["isSeen"].toBool())
            return Answer({});
        if (m_isTextWanted) {
            TBrowserPage textOnly;
            textOnly.text = page["text"].toString();
            return Answer(textOnly);
        }
        const double width = std::clamp(page["width"].toDouble(), m_width, m_width * widestPage);
        const double shape = m_height > 0 ? m_height / m_width : sheetShape;
        const QPageSize size(QSizeF(width, width * shape) * pointsPerPixel, QPageSize::Point, {},
                             QPageSize::ExactMatch);
        const auto takePdf = [this](const QByteArray& pdf) {
            TBrowserPage printed;
            printed.pdf = pdf;
            Answer(ReadLinks(printed, m_height > 0 ? QString() : endOfPage) ? printed : TBrowserPage());
        };
        m_page.printToPdf(takePdf, QPageLayout(size, QPageLayout::Portrait, {}));
    }

    void Answer(const TBrowserPage& page)
    {
        m_files.SetOpen(false);
        m_pipe.Send(QUrl(), page);
        LimitTime(0);
        m_requests.setEnabled(true);
    }

    static QString ReadScript()
    {
        QFile file(":/page.js");
        return file.open(QFile::ReadOnly) ? QString::fromUtf8(file.readAll()).trimmed() : QString();
    }

    const QString m_script = ReadScript();  // a function that prepares the page
    TPipe m_pipe;
    TFiles m_files;
    TNoNetwork m_noNetwork;
    QWebEngineProfile m_profile;  // without a name it leaves nothing on the disk
    TPage m_page;
    QWebEngineView m_view;
    QSocketNotifier m_requests;
    QUrl m_address;  // while it is loading
    int m_redirections = 0;
    double m_width = 0;
    double m_height = 0;
    bool m_isTextWanted = false;  // nothing else
};

}  // namespace

int main(int argc, char* argv[])
{
    LimitResource(RLIMIT_CORE, 0);
    LimitResource(RLIMIT_DATA, mostMemory);  // of each of its processes
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QTWEBENGINE_CHROMIUM_FLAGS", "--disable-gpu --host-resolver-rules=\"MAP * ~NOTFOUND\"");
    if (geteuid() == 0)  // Chromium would refuse to start
        qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
    QWebEngineUrlScheme scheme(pageScheme);
    scheme.setSyntax(QWebEngineUrlScheme::Syntax::Host);
    scheme.setFlags(QWebEngineUrlScheme::SecureScheme);
    QWebEngineUrlScheme::registerScheme(scheme);
    const QApplication application(argc, argv);
    const TReader reader;
    return QApplication::exec();
}
