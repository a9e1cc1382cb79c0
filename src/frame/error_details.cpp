/*
 * Reports an error cascade in a message box and, when the user asks for more, in a dialog that can
 * save it as a log. ReportWithDetails hands its copy of the cascade to ShowErrorDetails, which
 * runs the form modally. The form formats the errors once, in its constructor, and both the memo
 * and the log are filled from those lines.
 */
#include "frame/error_details.h"

#include "configuration/config.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/message_dialogs.h"

#include <QPlainTextEdit>
#include <QPushButton>

void ReportWithDetails(const TNqErrorCascade& cascade, const QString& message,
                       const std::exception* exception, TPromptKind kind, const TErrorDetailsOptions& options)
{
    const TNqErrorCascade errors = cascade;  // the program goes on behind the box, and may clear the cascade
    QString text = TranslateText(message);
    // The exception's text is translated too, so it may be a "!!" text, and it is read as UTF-8.
    if (exception)
        text += "\r\n" + TranslateText(QString::fromUtf8(exception->what()));
    // Every result but ModalOk leads to the details, not just the No button with its new caption.
    if (TMessageForm(text, kind, PromptOk | PromptNo, PromptNo, {{PromptNo, "!!Details..."}}).ShowModal() !=
        ModalOk)
        ShowErrorDetails(errors, options);
}

void ShowErrorDetails(const TNqErrorCascade& cascade, const TErrorDetailsOptions& options)
{
    TFormNqErrorDetails(TNqForm::MainForm(), cascade, options).ShowModal();
}

TFormNqErrorDetails::TFormNqErrorDetails(TNqForm* owner, const TNqErrorCascade& cascade,
                                         TErrorDetailsOptions options)
    : TArvForm(owner),
      m_options(std::move(options))
{
    // The parameter has been moved from by now, so the caption has to come from m_options.
    auto* layout =
        new TDialogLayout(*this, m_options.caption.isEmpty() ? "!!Fehlerdetails" : m_options.caption);
    // With this constraint the layout sets a minimum size but no fixed one, so the resize at the
    // end can take effect.
    layout->setSizeConstraint(QLayout::SetDefaultConstraint);
    for (int i = 0; i < cascade.Count(); ++i)
        m_lines += cascade.GetError(i).FormatLine(CurrentLanguage());

    auto* memo = new QPlainTextEdit(m_lines.join(u'\n'));
    memo->setObjectName("Memo");
    memo->setReadOnly(true);
    layout->Fields().addWidget(memo);
    QPushButton* save = layout->AddSideButton("!!Speichern...");
    save->setObjectName("btnSave");
    connect(save, &QPushButton::clicked, this, &TFormNqErrorDetails::btnSaveClick);
    QPushButton* closeButton = layout->AddButton("!!Schließen", ModalCancel);
    closeButton->setObjectName("btnClose");
    layout->SetMainStep(*closeButton);
    closeButton->setFocus();
    resize(ScaleForDpi(720), ScaleForDpi(400));
}

void TFormNqErrorDetails::btnSaveClick()
{
    // Each text is a description and a pattern with a bar between them, and a translation has to
    // keep that bar. Joined by one more, they make four fields.
    const QString filter =
        TranslateText("!!Log-Datei (*.log)|*.log") + u'|' + TranslateText("!!Alle Dateien(*.*)|*.*");
    const std::optional<QString> fileName = ShowSaveFileDialog({.filter = filter,
                                                                .folder = m_options.folder,
                                                                .fileName = m_options.fileName,
                                                                .defaultExtension = "log"});
    if (!fileName)
        return;
    TUnicodeFileWriter log(*fileName, TArvConfig::IsUnicodeLogEnabled() ? TTextEncoding::Utf16LittleEndian
                                                                        : TTextEncoding::Utf8);
    for (const QString& line : m_lines)
        log.WriteLine(line);
    log.Close();
}
