/*
 * Connects the document with the windows in which the user views and prints it. ShowPreview runs a
 * modal form that draws from this document, and its print request leads to PrintDocument, which
 * goes on to the special printers or to the print dialog. The preview stays open after printing,
 * so the user can print again.
 */
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "printing/preview_form.h"
#include "printing/print_document.h"
#include "printing/printer_dialogs.h"

void TNqVPEngine::ShowPreview(bool takeMainWindowPlace, const std::function<void()>& onPrinted) const
{
    TFormNqArvPreview form(m_title, TNqForm::MainForm());
    ConnectDevice(form.Device());
    form.SetInchRulers(m_hasInchRulers);
    QObject::connect(&form, &TFormNqArvPreview::PrintRequest, &form, [&] {
        // The handler runs inside Qt's signal delivery, through which an exception must not
        // escape. A failure is therefore shown here and the preview stays usable. When
        // PrintDocument returns false, onPrinted is not called.
        try {
            form.ShowStatusText({});
            if (!PrintDocument())
                return;
            form.ShowStatusText(TranslateText("!!Druck fertig erstellt"));
            if (onPrinted)
                onPrinted();
        } catch (const NqException& error) {
            ShowErrorMessage(error.Text());
        }
    });
    if (const TNqForm* mainForm = TNqForm::MainForm(); mainForm && takeMainWindowPlace) {
        form.setGeometry(mainForm->geometry());
        // A maximized main window gives a maximized preview, but a minimized one must not hide it.
        form.setWindowState(mainForm->windowState() & ~Qt::WindowMinimized);
    }
    form.ShowModal();
}

bool TNqVPEngine::PrintDocument() const
{
    const int answer = HasPagePrinters() ? ShowMessageDialog("!!Es wurden für den Ausdruck spezielle Drucker "
                                                             "definiert. Soll mit diesen gedruckt werden?",
                                                             TPromptKind::Confirmation,
                                                             PromptYes | PromptNo | PromptCancel, PromptYes)
                                         : ModalNo;
    return answer == ModalYes ? PrintWithPagePrinters() : PrintWithDialog();
}

bool TNqVPEngine::PrintWithDialog() const
{
    const std::optional<TPrintRequest> request = AskForPrintRequest(m_title, GetPageCount());
    return request && PrintPages(*request);
}

bool TNqVPEngine::EditPrinterSetupFile(const QString& fileName)
{
    return ShowPrinterSetupFileDialog(fileName) == ModalOk;
}
