// TNqAcrobatApp: the one object of the program that knows the open PDF documents, and talks to the plug-in of
// a PDF reader.
#pragma once

#include "foundation/system/message_endpoint.h"
#include "imaging/pdf_record.h"

class TNqAcrobatApp;
class TNqPdf;

// TNqPdfKommHelperWindow: what the plug-in finds by its caption and sends its requests to.
class TNqPdfKommHelperWindow : public TMessageEndpoint
{
public:
    static constexpr char Caption[] = "OrvanePdfLink";

    explicit TNqPdfKommHelperWindow(TNqAcrobatApp& owner);
};

class TNqAcrobatApp : public QObject
{
    Q_OBJECT

public:
    explicit TNqAcrobatApp(QObject* owner = nullptr);

    // With "ask", the user is told what is in the way and may clear it.
    bool IsAvailable(bool ask) { return Connect(ask); }
    bool Connect(bool ask);
    bool IsAcrobatReaderBlocking(bool ask) const;
    // The titles of other programs' windows. None of them disturbs Qt Pdf, so our program sets no list.
    std::function<QStringList()> ListWindowTitles;

    void AddPanel(TNqPdf& panel);                       // until it is deleted
    void CloseDocumentsNamed(const QString& fileName);  // that very file, not its namesakes elsewhere

    quint32 Address() const { return m_endpoint.Address(); }
    // A request succeeds when it is answered in time; the answer then replaces the record.
    bool SendRecord(quint32 target, TPdfRecord& record, bool isWideForm, bool isAnswer);
    void WMCopyData(const TDataMessage& message);

    std::function<bool(int first, int second)> OnLinkCallback;  // true: handled

signals:
    void OnArvLinkCommando(const QString& command);  // the main window queues it

private:
    void HandleRequest(quint32 sender, TPdfRecord request, bool isWideForm);
    bool RunLinkCallback(const TPdfRecord& request) const;

    bool m_connected = false;
    QList<TNqPdf*> m_panels;
    TPdfRecord m_answer;
    TMessageEndpoint m_endpoint;
    TNqPdfKommHelperWindow m_commWindow;
};

TNqAcrobatApp& GetAcrobatApp();  // made on first use; it goes with the application
