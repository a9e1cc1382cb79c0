// How html_view and html_reader use Chromium: for the files of a document, and nothing else.
#pragma once

#include "documents/page_address.h"

#include <QFile>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineUrlScheme>
#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

inline constexpr char chromiumFlags[] = "QTWEBENGINE_CHROMIUM_FLAGS";
inline constexpr char chromiumWithoutSandbox[] = "QTWEBENGINE_DISABLE_SANDBOX";

// Chromium shuts its processes in by a user namespace. It ends the program where it may not: for root, and
// where the kernel gives none.
inline bool CanShutIn()
{
    if (geteuid() == 0)
        return false;
    const pid_t child = fork();
    if (child == 0)
        _exit(unshare(CLONE_NEWUSER) == 0 ? 0 : 1);
    int status = 1;
    return child > 0 && waitpid(child, &status, 0) == child && status == 0;
}

// To be called before the first object of Qt WebEngine, which reads the variables.
inline void PrepareChromium()
{
    qputenv(chromiumFlags, "--disable-gpu --host-resolver-rules=\"MAP * ~NOTFOUND\" "
                           "--force-webrtc-ip-handling-policy=disable_non_proxied_udp");
    if (!CanShutIn())
        qputenv(chromiumWithoutSandbox, "1");
    QWebEngineUrlScheme scheme(pageScheme);
    scheme.setSyntax(QWebEngineUrlScheme::Syntax::Host);
    scheme.setFlags(QWebEngineUrlScheme::SecureScheme);
    QWebEngineUrlScheme::registerScheme(scheme);
}

class TNoNetwork : public QWebEngineUrlRequestInterceptor
{
public:
    void interceptRequest(QWebEngineUrlRequestInfo& request) override
    {
        static const QStringList allowed = {pageScheme, "data", "blob", "mailto"};  // the last isn't loaded
        request.block(!allowed.contains(request.requestUrl().scheme()));
    }
};

inline QString ReadPageScript(const QString& name)
{
    QFile file(":/" + name);
    return file.open(QFile::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}
