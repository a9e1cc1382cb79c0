/*
 * Keeps the list of PDF panels and exchanges records with a reader's plug-in. Messages to the
 * captioned helper window and to the endpoint both end in WMCopyData, which handles requests and
 * stores everything else as the answer. SendRecord looks at that stored answer as soon as its send
 * returns, so the two methods share m_answer.
 */
#include "imaging/pdf_application.h"

#include "foundation/files/paths.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_prompts.h"
#include "imaging/pdf_panel.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QPointer>

namespace {

constexpr std::chrono::seconds sendTimeLimit(5);

// The W at the end marks the wide form: a wide answer is "ANTWORTW", a plain request "ANFRAGE".
QByteArray KindOf(bool isAnswer, bool isWideForm)
{
    return QByteArray(isAnswer ? "ANTWORT" : "ANFRAGE") + (isWideForm ? "W" : "");
}

bool IsOfKind(const TPdfRecord& record, bool isAnswer)
{
    const QByteArray kind = record.Text(TPdfRecord::Kind);
    return kind == KindOf(isAnswer, false) || kind == KindOf(isAnswer, true);
}

// Makes names comparable: a relative and an absolute name of the same file give the same text.
QString FullPath(const QString& fileName) { return QFileInfo(ToDiskPath(fileName)).absoluteFilePath(); }

}  // namespace

TNqPdfKommHelperWindow::TNqPdfKommHelperWindow(TNqAcrobatApp& owner) : TMessageEndpoint(Caption)
{
    OnMessage = std::bind_front(&TNqAcrobatApp::WMCopyData, &owner);
}

TNqAcrobatApp::TNqAcrobatApp(QObject* owner) : QObject(owner), m_commWindow(*this)
{
    m_endpoint.OnMessage = std::bind_front(&TNqAcrobatApp::WMCopyData, this);
}

TNqAcrobatApp& GetAcrobatApp()
{
    // Turns null when the application deletes the object, so a later call doesn't get a dangling
    // pointer.
    static QPointer<TNqAcrobatApp> instance;
    if (!instance)
        instance = new TNqAcrobatApp(QCoreApplication::instance());
    return *instance;
}

bool TNqAcrobatApp::Connect(bool ask)
{
    // Success is remembered: once connected, the window titles are not looked at again.
    m_connected = m_connected || !IsAcrobatReaderBlocking(ask);
    return m_connected;
}

bool TNqAcrobatApp::IsAcrobatReaderBlocking(bool ask) const
{
    const auto isReader = [](const QString& title) {
        return title.startsWith("Acrobat Reader", Qt::CaseInsensitive);
    };
    const auto triesAgain = [] {
        return TUserPrompts::Current().Ask("!!Acrobat Reader darf nicht parallel mit dem Ersatzteilkatalog "
                                           "laufen, bitte beenden Sie den Acrobat Reader.",
                                           TPromptKind::Warning, PromptOk | PromptCancel,
                                           PromptOk) == PromptOk;
    };
    // The titles are listed anew after each Ok, so the loop ends when the reader is gone or the
    // user cancels. Without a list nothing blocks.
    while (ListWindowTitles && std::ranges::any_of(ListWindowTitles(), isReader))
        if (!ask || !triesAgain())
            return true;
    return false;
}

void TNqAcrobatApp::AddPanel(TNqPdf& panel)
{
    m_panels << &panel;
    // When destroyed is emitted, the panel is already reduced to its QObject part. The pointer
    // serves only to find the entry and must not be used to call the panel.
    connect(&panel, &QObject::destroyed, this, [this, gone = &panel] { m_panels.removeOne(gone); });
}

void TNqAcrobatApp::CloseDocumentsNamed(const QString& fileName)
{
    if (!IsAvailable(true))
        return;
    for (TNqPdf* panel : std::as_const(m_panels))
        if (panel->IsValid() && FullPath(panel->GetFileName()) == FullPath(fileName))
            panel->CloseDocument();
}

bool TNqAcrobatApp::SendRecord(quint32 target, TPdfRecord& record, bool isWideForm, bool isAnswer)
{
    record.SetText(TPdfRecord::Kind, KindOf(isAnswer, isWideForm));
    record.SetSender(Address());
    if (!isAnswer)  // while we answer, a request of our own may be waiting
        m_answer = {};
    m_endpoint.Send(target, TPdfRecord::DataWord, record.Bytes(), sendTimeLimit);
    if (isAnswer)
        return true;
    // Without an answer of the right kind the caller's record stays as it was sent, with kind and
    // sender filled in.
    if (!IsOfKind(m_answer, true))
        return false;
    record = std::exchange(m_answer, {});
    return true;
}

void TNqAcrobatApp::WMCopyData(const TDataMessage& message)
{
    const auto record = TPdfRecord::FromBytes(message.data);
    if (message.word != TPdfRecord::DataWord || !record)
        return;
    if (IsOfKind(*record, false))
        HandleRequest(message.sender, *record, record->Text(TPdfRecord::Kind).endsWith('W'));
    else
        m_answer = *record;
}

// The request is a copy that becomes the answer, so its other fields go back unchanged. TESTARV
// gets its record back without a result, and an unknown function gets no answer.
void TNqAcrobatApp::HandleRequest(quint32 sender, TPdfRecord request, bool isWideForm)
{
    const QByteArray function = request.Text(TPdfRecord::Function);
    if (function == "STLINKCALLBACK") {
        if (RunLinkCallback(request))
            request.SetText(TPdfRecord::Result, "1");
    } else if (function != "TESTARV") {
        return;
    }
    SendRecord(sender, request, isWideForm, true);
}

bool TNqAcrobatApp::RunLinkCallback(const TPdfRecord& request) const
{
    bool hasFirst = false;
    bool hasSecond = false;
    const int first = request.Text(TPdfRecord::FirstParameter).toInt(&hasFirst);
    const int second = request.Text(TPdfRecord::SecondParameter).toInt(&hasSecond);
    try {
        // The order matters: the callback runs only if it is set and both parameters are whole
        // numbers. Otherwise the answer goes out without the result "1".
        return OnLinkCallback && hasFirst && hasSecond && OnLinkCallback(first, second);
    } catch (const std::runtime_error& error) {
        LogFailure("STLINKCALLBACK", error);  // the plug-in still waits for its answer
        return false;
    }
}
