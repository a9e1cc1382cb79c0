/*
 * Exports a quote or an order as HTML or text, mails it if the user wants that, and writes an
 * order file when a plug-in asks for one. RunQuoteExportDialog keeps the order of steps: check
 * template and mail, choose the file, let the caller close the document, export. If the export
 * fails, the closing is taken back, unless something may already have reached a recipient.
 * ExportType, MailedTo, MayHaveLeft and OnLateFailure carry the choices and results from one step
 * to the next.
 */
#include "quotation/exports/export_dialog.h"

#include "configuration/config.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/dates.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "interface/edits/radio_group.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"
#include "orders/order_texts.h"
#include "quotation/exports/html_export.h"
#include "quotation/exports/order_file.h"
#include "quotation/exports/text_export.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/users.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QFileInfo>

// An export without a mail has no recipient, and its message stays a single line.
static QString WithRecipient(const QString& text, const QString& recipient)
{
    return TranslateText(text) +
           (recipient.isEmpty() ? QString() : u'\n' + TranslateText("!!Empfänger") + ": " + recipient);
}

bool RunQuoteExportDialog(TArvForm& owner, const TOrder& order, const TClosing& closing)
{
    TFormExport dialog(owner);
    // HasTemplate needs the ExportType that closeEvent has stored. All these checks come before
    // the document is closed, so that leaving here has nothing to take back.
    if (dialog.ShowModal() != ModalOk || !dialog.HasTemplate(order) || !dialog.MayMail(order))
        return false;
    const QString fileName = dialog.ChooseFile(order);
    const bool isHtml = dialog.ExportType == TExportType::Html;
    const QStringList missingPictures =
        isHtml ? TFileExportQuoteHtml::ListMissingPictures(owner.GetQuotationConfig(), order.DocumentKind)
               : QStringList();
    // Without a file name nothing is closed, and the user is told below that the export was
    // cancelled.
    if (!fileName.isEmpty() && !closing.close(missingPictures))
        return false;
    // SendMail hands this on to the mail, so that a failure which shows only later can still take
    // the closing back.
    dialog.OnLateFailure = closing.takeBack;
    const bool isDone = !fileName.isEmpty() &&
                        (isHtml ? dialog.ExportHtml(order, fileName) : dialog.ExportText(order, fileName));
    // Once a file or mail may have arrived, the document stays closed, even though the export
    // counts as failed. A mail that reports an error but may have got through is such a case.
    if (!fileName.isEmpty() && !isDone && !dialog.MayHaveLeft)
        closing.takeBack();
    ShowInfoMessage(isDone ? WithRecipient("!!Export abgeschlossen!", dialog.MailedTo)
                           : "!!Export abgebrochen");
    return isDone;
}

TFormExport::TFormExport(TArvForm& owner)
    : TArvForm(&owner),
      m_types(new TRadioGroup("Rg_Export", "!!Speichern als ")),
      m_isMailed(Named("cb_Email", new QCheckBox("!!erzeuge E-Mail")))
{
    HelpContext = quotationHelpContext;
    auto* layout = new TDialogLayout(*this, "!!Export aus dem Angebotssytem");
    layout->Fields().addWidget(m_types);
    layout->Fields().addWidget(m_isMailed);
    layout->AddOkAndCancel();

    QStringList names;
    // The names are added in the order of the enum, so an index in the group is also the value of
    // the type. The cast in closeEvent relies on this.
    for (int type = 0; type < exportTypeCount; ++type)
        names += GetExportTypeName(TExportType(type));
    m_types->SetItems(names);
    for (int type = 0; type < exportTypeCount; ++type)
        m_types->SetItemEnabled(type, IsExportTypeAvailable(TExportType(type)));
    const int preferred = GetQuotationConfig().Read(keys::ExportType);
    // The stored number may be out of range, such as -1 or exportTypeCount, or stand for a type
    // that is not available here. The initial value of ExportType is then selected.
    const bool isAvailable =
        preferred >= 0 && preferred < exportTypeCount && IsExportTypeAvailable(TExportType(preferred));
    m_types->SetIndex(isAvailable ? preferred : int(ExportType));
}

void TFormExport::closeEvent(QCloseEvent* event)
{
    ExportType = TExportType(m_types->GetIndex());
    TArvForm::closeEvent(event);
}

bool TFormExport::HasTemplate(const TOrder& order) const
{
    const QString problem = TFileExportQuoteHtml::FindTemplateProblem(
        TFileExportQuoteHtml::GetTemplate(GetQuotationConfig(), order.DocumentKind));
    // A problem with the template stops only an HTML export; for text it is ignored.
    if (ExportType != TExportType::Html || problem.isEmpty())
        return true;
    ShowInfoMessage(problem);
    return false;
}

bool TFormExport::MayMail(const TOrder& order)
{
    if (!m_isMailed->isChecked())
        return true;
    // This mail serves the checks alone. SendMail addresses another one after the document has
    // been closed.
    TNqEmail mail = AddressMail(order);
    if (!mail.Prepare())
        return false;
    const bool isQuote = order.DocumentKind == TOrderMode::Quote;
    const QDateTime closed = order.GetTime(isQuote ? ORDERTAB::O_QFTIME : ORDERTAB::O_OFTIME);
    // Without a valid time the document has not been closed before, so there is no earlier mail to
    // warn of.
    if (!closed.isValid())
        return true;
    const QString question = WideFormat(TranslateText("!!Das Angebot oder die Bestellung wurde am %s "
                                                      "abgeschlossen und vielleicht schon gesendet. "
                                                      "Trotzdem senden?"),
                                        {FormatDateTime(closed)});
    // No is the default, so that a hasty Enter does not send the document twice.
    return ShowMessageDialog(WithRecipient(question, mail.HdrTo), TPromptKind::Warning, PromptYes | PromptNo,
                             PromptNo) == ModalYes;
}

bool TFormExport::ExportText(const TOrder& order, const QString& fileName)
{
    TFileExportQuoteTxt exporter(GetConfig(), GetQuotationDbs());
    exporter.FileName = fileName;
    return Export(exporter, order);
}

bool TFormExport::ExportHtml(const TOrder& order, const QString& fileName)
{
    TFileExportQuoteHtml exporter(GetConfig(), GetQuotationDbs());
    exporter.FileName = fileName;
    exporter.OrderData.Reader = this;
    return Export(exporter, order);
}

QString TFormExport::ChooseFile(const TOrder& order) const
{
    const bool isHtml = ExportType == TExportType::Html;
    const QString extension = isHtml ? QString("htm") : "txt";
    const bool isMailed = m_isMailed->isChecked();
    const QString name = MakeExportName(order, ExportType, isMailed) + u'.' + extension;
    // A mailed file needs no place chosen by the user, since Export deletes it after sending.
    if (isMailed)
        return GetTempDirectory() + "/OrderTemp/" + name;
    const QString folder = QFileInfo(ToNativePath(GetQuotationConfig().GetProjectFileName())).path();
    const QString chosen = ShowSaveFileDialog({.filter = isHtml ? QString("!!HTML-Dateien (*.htm*)|*.htm*")
                                                                : "!!Textdateien (*.txt)|*.txt",
                                               .fileName = folder + u'/' + name,
                                               .defaultExtension = extension})
                               .value_or(QString());
    // The comparison ignores case: for HTML, offer.HTM is accepted, while offer.txt brings the
    // message and an empty name. The caller treats that like a cancelled choice.
    if (chosen.isEmpty() || ExtractExtNoDot(chosen).toLower() == extension)
        return chosen;
    ShowInfoMessage("!!Falsche Dateierweiterung");
    return {};
}

bool TFormExport::Export(TFileExportQuoteBase& exporter, const TOrder& order)
{
    // Holds the name as it was asked for. The exporter may change FileName while it works, and the
    // new name is then added, so that both are mailed and cleaned up.
    QStringList files = {exporter.FileName};
    exporter.OrderData.Mode = order.DocumentKind;
    bool isDone = false;
    try {
        exporter.Load(order.GetId());
        isDone = exporter.Export();
        if (!files.contains(exporter.FileName))
            files += exporter.FileName;
        // Only after a successful export, and inside the try block: an order file that cannot be
        // written makes the whole export fail.
        if (isDone)
            WriteEgoFile(exporter, order, files);
    } catch (const NqException& error) {
        // The error becomes one more message, so that the details below show it and the clean-up
        // at the end still runs.
        exporter.AddMessage(error.Text());
        isDone = false;
    }
    if (!isDone && !exporter.Messages.isEmpty()) {
        QStringList lines = {TranslateText("!!Fehlerdetails")};
        for (const QString& message : std::as_const(exporter.Messages))
            lines += TranslateText(message);
        ShowInfoMessage(lines.join(u'\n'));
    }
    // Without a mail the files are the result and stay where the user wanted them.
    if (!m_isMailed->isChecked())
        return isDone;
    const QStringList created = exporter.GetCreatedFiles();
    files += created;
    // A failed export is not sent, but its files are still deleted below.
    isDone = isDone && SendMail(exporter, order, files);
    const QString temporaryFolder = QFileInfo(exporter.FileName).path();
    // Deletes what the exporter created and whatever lies in the folder of the export. An order
    // file that a plug-in has put into another folder stays, as its reader may still need it.
    for (const QString& file : std::as_const(files))  // a plug-in may keep the order file elsewhere
        if (created.contains(file) || QFileInfo(file).path() == temporaryFolder)
            ForceDeleteFile(file, true);
    return isDone;
}

// A file that is missing or cannot be opened counts as having no other text, and so does one with
// exactly the same bytes.
static bool HasOtherText(const QString& fileName, const QByteArray& text)
{
    QFile file(fileName);
    return file.open(QIODevice::ReadOnly) && file.readAll() != text;
}

// Writes the order file, if a plug-in that takes the order further names one. There is none for a quote, nor
// without an account.
void TFormExport::WriteEgoFile(TFileExportQuoteBase& exporter, const TOrder& order, QStringList& files)
{
    if (order.DocumentKind == TOrderMode::Quote || GetQuotationConfig().Read(keys::AccountCode).isEmpty())
        return;
    exporter.OrderData.Reader = nullptr;  // a program reads it
    const TOrderFile orderFile = MakeOrderFile(exporter, GetQuotationConfig());
    // The lines are separated by CR LF, and the last one ends with it too.
    const QByteArray text = WideToCp1252(orderFile.lines.join("\r\n") + "\r\n");
    const QString folder = QFileInfo(exporter.FileName).path() + u'/';
    // What lies there may still wait for the maker's program.
    const bool isTaken = HasOtherText(folder + orderFile.name, text);
    // Other text under the usual name is left alone, and the order file's own name is proposed
    // instead. If the same text lies there already, writing it again does no harm.
    const QString proposed = folder + (isTaken ? orderFile.ownName : orderFile.name);
    const QString fileName = AskPluginsForFile(proposed, order, files);
    if (fileName.isEmpty())
        return;
    WriteTextToFile(fileName, text);
    // Goes into the caller's list, so that the order file is mailed with the others and considered
    // in the clean-up.
    files += fileName;
    MayHaveLeft = QFileInfo(fileName).path() + u'/' != folder;  // a program may have read it there
}

// The name that the last plug-in gives the order file, each being told that of the one before. Empty when
// none wants the file. The other files of the export keep their names.
QString TFormExport::AskPluginsForFile(const QString& proposed, const TOrder& order,
                                       const QStringList& otherFiles) const
{
    QString fileName;
    TAPIPluginManager* plugins = FindApiPluginManager();
    for (int plugin = 0; plugins && plugin < plugins->PluginCount(); ++plugin) {
        // Say the first plug-in answers b.txt to the proposed a.txt, and the second is told b.txt
        // and answers nothing: the result is b.txt.
        const QString& present = fileName.isEmpty() ? proposed : fileName;
        const QString answer = ToDiskPath(plugins->GetOrderText(plugin, order.GetId(), present));
        // An answer that names another file of this export is ignored, since the order file would
        // overwrite it. The answer before it stays.
        if (!answer.isEmpty() && !otherFiles.contains(answer))
            fileName = answer;
    }
    return fileName;
}

TNqEmail TFormExport::AddressMail(const TOrder& order)
{
    const bool isQuote = order.DocumentKind == TOrderMode::Quote;
    TOrder document;
    // The head of the quote is restored in a copy, as the caller's order must stay as it is.
    document.CopyFrom(order);
    if (isQuote)
        document.RestoreHeadOfQuote();
    // A closed document keeps its addresses, but one that was mistyped or has changed reaches nobody.
    const auto addressOf = [&](const TArvBestAdress& address, const QString& user, const QString& place) {
        const QString present =
            GetUserAddressEmail(GetQuotationDbs(), document.GetFieldText(user), document.GetFieldText(place));
        // The user's present address wins. If it is blank or the mark for no address, the one kept
        // in the document is used.
        return present.trimmed().isEmpty() || present == noEmailAddress ? address.Email : present;
    };
    TNqEmail mail(*this);
    mail.HdrFrom = addressOf(document.SenderAddress, ORDERTAB::O_DEALERID, ORDERTAB::O_DEALADR);
    // A quote goes to the user at the delivery address, an order to the supplier. The sender is
    // found in the same way for both.
    mail.HdrTo = isQuote ? addressOf(document.DeliveryAddress, ORDERTAB::O_UID, ORDERTAB::O_DELIVID)
                         : addressOf(document.RecipientAddress, ORDERTAB::O_SUPPLID, ORDERTAB::O_SUPPLADR);
    mail.HdrBetreff = TranslateText(isQuote ? QString("!!Angebot automatisch erzeugt")
                                            : "!!Bestellung automatisch erzeugt");
    return mail;
}

bool TFormExport::SendMail(TFileExportQuoteBase& exporter, const TOrder& order, const QStringList& files)
{
    // Only a closed document is mailed. RunQuoteExportDialog has had it closed before the export;
    // if it is not final all the same, Export deletes the files and reports a failure.
    if (!order.IsQuoteFinal() && !order.IsOrderFinal())
        return false;
    // WriteEgoFile may have set the reader to null. It has to be set before the field list is
    // built, and the list before the summary that is made next.
    exporter.OrderData.Reader = this;  // also when its files are for programs
    exporter.OrderData.BuildFieldList(GetConfig());
    TNqEmail mail = AddressMail(order);
    mail.EmailText = exporter.BuildTextSummary();
    mail.EmailFiles = files;
    mail.OnLateFailure = OnLateFailure;
    // Set before sending, as RunQuoteExportDialog names the recipient in its last message.
    MailedTo = mail.HdrTo;
    const bool isSent = mail.Send();
    // Added to the earlier value, not put in its place: an order file that a plug-in took to
    // another folder still counts when the mail itself has not arrived.
    MayHaveLeft |= mail.MayHaveArrived();
    return isSent;
}
