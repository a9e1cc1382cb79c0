// TBrowserPages: has HTML pages shown by the program html_reader, which stays for the next page.
#pragma once

#include "documents/html_messages.h"

#include <QTimer>
#include <memory>
#include <optional>

class QProcess;
class TDocumentFolder;
class TProgressPrompt;

class TBrowserPages : public QObject
{
    Q_OBJECT

public:
    static TBrowserPages& Instance();  // made on first use; it goes with the application
    ~TBrowserPages() override;

    void Prepare();  // starts the program, which takes a second until it can show the first page

    // These wait for their answer. There is none when the program is missing, or when a page is too much for
    // it, or made of frames. A user who can't wait may cancel the first.
    std::optional<TBrowserPage> Show(const TDocumentFolder& document, QSizeF sheet);  // see html_messages.h
    std::optional<QString> ReadText(const TDocumentFolder& document);

private:
    explicit TBrowserPages(QObject* owner);

    bool Start();
    void Stop();
    void Send(const QByteArray& message);
    std::optional<QByteArray> WaitForMessage(const class QDeadlineTimer& deadline, TProgressPrompt* progress);
    std::optional<TBrowserPage> Ask(const TDocumentFolder& document, QSizeF sheet, TProgressPrompt* progress);

    std::unique_ptr<QProcess> m_reader;
    QTimer m_idle;  // a browser takes much memory
};
