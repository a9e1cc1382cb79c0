// TBrowserPages: has HTML pages printed and read by the program html_reader, which stays for the next page.
#pragma once

#include <QSizeF>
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

    // These wait for their answer. There is none when the program is missing, or when a page is too much for
    // it. A user who can't wait may cancel the first, which makes a PDF document of the page as he sees it.
    // The sheet is measured in the pixels of HTML.
    std::optional<QByteArray> Print(const TDocumentFolder& document, const QByteArray& page, QSizeF sheet);
    std::optional<QString> ReadText(const TDocumentFolder& document);

private:
    struct TAnswer
    {
        QString text;
        QByteArray pdf;
    };

    explicit TBrowserPages(QObject* owner);

    bool Start();
    void Stop();
    void Send(const QByteArray& message);
    std::optional<QByteArray> WaitForMessage(const class QDeadlineTimer& deadline, TProgressPrompt* progress);
    // An empty page stands for the document as it is stored.
    std::optional<TAnswer> Ask(const TDocumentFolder& document, const QByteArray& page, QSizeF sheet,
                               TProgressPrompt* progress);

    std::unique_ptr<QProcess> m_reader;
    QTimer m_idle;  // a browser takes much memory
};
