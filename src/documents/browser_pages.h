// TBrowserPages: has HTML pages shown by the program html_reader, which stays for the next page.
#pragma once

#include "documents/html_messages.h"

#include <QTimer>
#include <memory>
#include <optional>

class QProcess;
class TDocumentFolder;

class TBrowserPages : public QObject
{
    Q_OBJECT

public:
    static TBrowserPages& Instance();  // made on first use; it goes with the application
    ~TBrowserPages() override;

    static QString Program;  // a machine may lack it, or the library that it needs

    void Prepare();  // starts the program, which takes a second until it can show the first page

    // Waits for the page. The sheets are measured in the pixels of HTML; a height of 0 is for the screen.
    // None when there is no program, or when a page is too much for it, or made of frames.
    std::optional<TBrowserPage> Show(const TDocumentFolder& document, QSizeF sheet);

private:
    explicit TBrowserPages(QObject* owner);

    bool Start();
    void Stop();
    void Send(const QByteArray& message);
    std::optional<QByteArray> WaitForMessage(const class QDeadlineTimer& deadline);

    std::unique_ptr<QProcess> m_reader;
    QTimer m_idle;  // a browser takes much memory
};
