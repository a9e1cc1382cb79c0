// The dialogs in which the user chooses a printer: to print at once, or for a setup file.
#pragma once

#include "interface/forms/form.h"
#include "printing/print_request.h"

class QComboBox;
class QFormLayout;
class QPushButton;

// A setup of another printer is first replaced by this one's own. True when the user confirms.
bool EditPrinterProperties(const QString& name, TDevMode& setup);

enum class TPrintDialogKind
{
    Document,     // with a range of pages, and a file in place of the printer
    PaperOnly,    // the same without the file
    List,         // its pages are yet to be made: with their orientation
    ListPreview,  // the same, and it can do without a printer
};

struct TPrintDialogValues
{
    TPrintRequest request = {.collate = true};  // the dialog leaves its file name alone
    bool printToFile = false;
    int orientation = PageOrientation::Portrait;
};

// Without a printer's name it offers the printer and the settings that were last chosen so.
std::optional<TPrintDialogValues> ShowPrintDialog(TPrintDialogValues values, TPrintDialogKind kind,
                                                  int highestPage = 1);
const TPrinterChoice& LastPrinterChoice();  // none before the first one
// That dialog for a document, and the name of the file when it is to go into one. 0 pages: the paper decides.
// What may go into no file makes a confidential request. The range begins as the page in view, if there is
// one.
std::optional<TPrintRequest> AskForPrintRequest(const QString& title, int pageCount, bool mayGoToFile = true,
                                                int pageInView = 0);
int ShowPrinterSetupFileDialog(const QString& fileName);  // its modal result

// TPrinterForm: a dialog that begins with the printer and the way to its settings.
class TPrinterForm : public TNqForm
{
    Q_OBJECT

public:
    void SelectPrinter(const QString& name);  // the default one when it is not installed
    TPrinterChoice Choice() const;            // without a setup that belongs to another printer

protected:
    explicit TPrinterForm(const QString& caption);

    void SetChoice(const TPrinterChoice& choice);
    bool HasPrinter() const;

    QFormLayout* const m_fields;
    QComboBox* const m_printers;
    QPushButton* m_ok;

private:
    TDevMode m_setup;
};

class TPrintForm : public TPrinterForm
{
    Q_OBJECT

public:
    TPrintForm(const TPrintDialogValues& values, TPrintDialogKind kind, int highestPage);

    TPrintDialogValues Values() const;

private:
    void AddFile();
    void AddRange(int highestPage);
    void AddOrientation();
    void AddCopies();

    TPrintDialogValues m_values;
};

class TFormNqPrinterSetupFileDlg : public TPrinterForm
{
    Q_OBJECT

public:
    TFormNqPrinterSetupFileDlg();

    void LoadFromFile(const QString& fileName);  // which "OK" writes

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    QString m_fileName;
};
