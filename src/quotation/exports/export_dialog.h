// TFormExport: exports a closed quote or order into files, and mails them if the user wants that.
#pragma once

#include "dialogs/email.h"
#include "frame/arv_form.h"
#include "quotation/exports/file_exporter.h"
#include "quotation/records/order.h"

#include <functional>

class QCheckBox;
class TFileExportQuoteBase;
class TRadioGroup;

struct TClosing
{
    std::function<bool(const QStringList& missingPictures)> close;  // false when the user doesn't want that
    std::function<void()> takeBack;  // may be called once more, after the dialog
};

// Exports the quote or the order, as DocumentKind says, once the user has chosen a file that can be made, or
// a mail that has a way and a recipient, and it has been closed. That is taken back when nothing has left the
// house. True when the files were written, and mailed if the user wanted that.
bool RunQuoteExportDialog(TArvForm& owner, const TOrder& order, const TClosing& closing);

class TFormExport : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormExport(TArvForm& owner);

    TExportType ExportType = TExportType::Text;  // the chosen one
    QString MailedTo;                            // by the export
    bool MayHaveLeft = false;                    // the document, though the export has failed
    std::function<void()> OnLateFailure;         // see TNqEmail

    bool HasTemplate(const TOrder& order) const;  // or needs none; tells the user otherwise
    bool MayMail(const TOrder& order);            // or isn't to; tells the user otherwise
    // Asks for the name, unless the file is mailed. Empty when the user has cancelled, or chosen another
    // kind.
    QString ChooseFile(const TOrder& order) const;
    bool ExportText(const TOrder& order, const QString& fileName);  // false: the user was told why
    bool ExportHtml(const TOrder& order, const QString& fileName);

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    bool Export(TFileExportQuoteBase& exporter, const TOrder& order);
    void WriteEgoFile(TFileExportQuoteBase& exporter, const TOrder& order, QStringList& files);
    QString AskPluginsForFile(const QString& proposed, const TOrder& order,
                              const QStringList& otherFiles) const;
    TNqEmail AddressMail(const TOrder& order);
    bool SendMail(TFileExportQuoteBase& exporter, const TOrder& order, const QStringList& files);

    TRadioGroup* m_types;
    QCheckBox* m_isMailed;
};
