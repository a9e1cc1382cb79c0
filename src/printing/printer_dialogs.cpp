/*
 * Shows the dialogs in which the user chooses a printer, its settings, and what to print.
 * TPrinterForm holds the printer list and a setup; TPrintForm adds the controls for the kind of
 * dialog, and TFormNqPrinterSetupFileDlg loads and saves the choice as a file. The controls of
 * TPrintForm write into m_values as they change, and Values returns them together with the
 * printer. ShowPrintDialog runs that form and keeps the last confirmed printer for the next call.
 * AskForPrintRequest builds on it and also asks for the name of a PDF file.
 */
#include "printing/printer_dialogs.h"

#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "interface/edits/float_spin_edit.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"
#include "printing/printer_setup_file.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QPageSize>
#include <QPushButton>
#include <QRadioButton>

namespace {

// A paper is named after its size: 2100 x 2970 becomes 210 x 297 mm and is shown as "A4". Other
// values go through the table, which all the remaining options share, so "auto" reads the same for
// trays and colours. A value that isn't in the table is shown as the queue names it.
QString CaptionOfChoice(const QString& option, const QString& value)
{
    static const QMap<QString, QString> captions = {
        {"one-sided", "!!Einseitig"},
        {"two-sided-long-edge", "!!Beidseitig, lange Kante"},
        {"two-sided-short-edge", "!!Beidseitig, kurze Kante"},
        {"auto", "!!Automatisch"},
        {"manual", "!!Einzelblatteinzug"},
        {"color", "!!Farbig"},
        {"monochrome", "!!Schwarzweiß"},
        {"3", "!!Entwurf"},
        {"4", "!!Normal"},
        {"5", "!!Fein"},
    };
    if (option == PrinterOption::Paper)
        return QPageSize(QSizeF(GetMediaSize(value)) / 10, QPageSize::Millimeter).name();
    return TranslateText(captions.value(value, value));
}

// A page of the range. It may stand there already as the user wants it: a click on it then means it, too.
class TPageEdit : public TNqFloatSpinEdit
{
public:
    explicit TPageEdit(QRadioButton* range) : m_range(range)
    {
        // textEdited comes only from typing, not from setValue, so filling in the field doesn't
        // select the range by itself.
        connect(lineEdit(), &QLineEdit::textEdited, range, [range] { range->setChecked(true); });
    }

protected:
    void focusInEvent(QFocusEvent* event) override
    {
        TNqFloatSpinEdit::focusInEvent(event);
        // Only a click counts. Moving through the dialog with the Tab key must leave "all pages"
        // selected.
        if (event->reason() == Qt::MouseFocusReason)
            m_range->setChecked(true);
    }

private:
    QRadioButton* m_range;
};

TNqFloatSpinEdit* MakeNumber(const QString& name, int value, int highest,
                             TNqFloatSpinEdit* number = new TNqFloatSpinEdit)
{
    number->setObjectName(name);
    // The range comes before the value, because a spin box forces a value into the range it has at
    // that time. With a highest page of 0 or less the range is 1 to 1.
    number->SetNumberRange({.minimum = 1, .maximum = double(std::max(1, highest))});
    number->setValue(value);
    number->setMinimumWidth(Scaled(88));
    return number;
}

QLayout* InRow(const QList<QWidget*>& controls)
{
    auto* row = new QHBoxLayout;
    for (QWidget* control : controls)
        row->addWidget(control);
    // The stretch takes up the spare width, so the controls stay together on the left.
    row->addStretch();
    return row;
}

}  // namespace

// Returns true when the user has confirmed, with the chosen options in setup. They are edited in a
// copy, so Cancel discards them.
bool EditPrinterProperties(const QString& name, TDevMode& setup)
{
    // A queue that does not answer has no choices, so the dialog then shows just the name of the
    // printer.
    const TPrintQueue queue = DescribeQueue(name).value_or(TPrintQueue());
    // A setup made for another printer can't be used here. The defaults of this queue take its
    // place at once, and stay there after Cancel, too.
    if (!IsDevModeForPrinter(name, setup))
        setup = MakeDevMode(name, queue.defaults);
    TPrinterOptions options = GetDevModeOptions(setup);

    TNqForm form;
    auto* layout = new TDialogLayout(form, "!!Druckereinstellungen");
    auto* fields = new QFormLayout;
    layout->Fields().addLayout(fields);
    auto* printer = new QLabel(name);
    printer->setTextFormat(Qt::PlainText);
    fields->addRow("!!Drucker", printer);
    const QList<std::pair<QString, QString>> rows = {{PrinterOption::Paper, "!!Papier"},
                                                     {PrinterOption::Source, "!!Papierquelle"},
                                                     {PrinterOption::Sides, "!!Duplexdruck"},
                                                     {PrinterOption::Color, "!!Farbe"},
                                                     {PrinterOption::Quality, "!!Qualität"}};
    for (const auto& row : rows) {
        const QString& option = row.first;
        if (queue.choices.value(option).isEmpty())
            continue;
        auto* choices = Named(option, new QComboBox);
        choices->setMinimumWidth(Scaled(240));
        for (const QString& value : queue.choices.value(option))
            choices->addItem(CaptionOfChoice(option, value), value);
        choices->setPlaceholderText(TranslateText("!!Automatisch"));  // a queue names no default tray
        // A value that isn't among the choices gives index -1, which shows the placeholder. The
        // signal is connected only afterwards, so showing the value doesn't write to the options;
        // a row the user leaves alone keeps what it had.
        choices->setCurrentIndex(choices->findData(options.value(option)));
        // The lambda has its own copy of option, while options is shared by all rows and outlives
        // the form.
        QObject::connect(choices, &QComboBox::currentIndexChanged, &form, [&options, option, choices] {
            options[option] = choices->currentData().toString();
        });
        fields->addRow(row.second, choices);
    }
    layout->AddOkAndCancel();
    if (form.ShowModal() != ModalOk)
        return false;
    setup = MakeDevMode(name, options);
    return true;
}

// Kept while the program runs. It is empty until a dialog that was opened without a printer has
// been confirmed.
static TPrinterChoice lastChoice;

const TPrinterChoice& LastPrinterChoice() { return lastChoice; }

std::optional<TPrintDialogValues> ShowPrintDialog(TPrintDialogValues values, TPrintDialogKind kind,
                                                  int highestPage)
{
    // A caller that names a printer gets that one, and leaves the remembered choice untouched.
    const bool remembers = values.request.printer.name.isEmpty();
    if (remembers)
        values.request.printer = lastChoice;
    TPrintForm form(values, kind, highestPage);
    if (form.ShowModal() != ModalOk)
        return {};
    values = form.Values();
    // Choice gives an empty setup when the user has set nothing for this printer; the printer's
    // default fills it, so the caller and lastChoice don't get the bare one from the form.
    if (values.request.printer.setup.isEmpty())
        values.request.printer.setup = CreateDefaultDevMode(values.request.printer.name);
    if (remembers)
        lastChoice = values.request.printer;
    return values;
}

std::optional<TPrintRequest> AskForPrintRequest(const QString& title, int pageCount, bool mayGoToFile,
                                                int pageInView)
{
    // The upper limit of the page fields when the number of pages isn't known.
    constexpr int anyPage = 9999;
    std::optional<TPrintDialogValues> values =
        ShowPrintDialog({.request = {.firstPage = std::max(1, pageInView),
                                     .lastPage = std::max(1, pageInView > 0 ? pageInView : pageCount),
                                     .collate = true}},
                        mayGoToFile ? TPrintDialogKind::Document : TPrintDialogKind::PaperOnly,
                        pageCount > 0 ? pageCount : anyPage);
    if (!values)
        return {};
    // Pages that may not go to a file are confidential as a whole, so the print job must not put
    // them into a temporary file either.
    values->request.isConfidential = !mayGoToFile;
    if (values->printToFile) {
        const std::optional<QString> file =
            ShowSaveFileDialog({.title = "!!Speichern",
                                .filter = "PDF (*.pdf)|*.pdf",
                                .fileName = ReplaceInvalidFileNameChars(title) + ".pdf",
                                .defaultExtension = "pdf"});
        // Cancelling the file dialog cancels the printing, but the printer confirmed before it
        // stays remembered.
        if (!file)
            return {};
        values->request.outputFile = *file;
    }
    return values->request;
}

int ShowPrinterSetupFileDialog(const QString& fileName)
{
    TFormNqPrinterSetupFileDlg form;
    form.LoadFromFile(fileName);
    // Saving isn't done here: the form writes the file itself while it closes.
    return form.ShowModal();
}

TPrinterForm::TPrinterForm(const QString& caption)
    : m_fields(new QFormLayout),
      m_printers(Named("cb_Printers", new QComboBox))
{
    auto* layout = new TDialogLayout(*this, caption);
    layout->Fields().addLayout(m_fields);
    m_printers->addItems(ListInstalledPrinters());
    m_printers->setMinimumWidth(Scaled(260));
    // The printer is read at the click, so the settings are those of the printer selected then.
    // They go straight into m_setup.
    QPushButton* settings = MakeButton("ButtonEinstellungen", "!!Einstellungen...", this,
                                       [this] { EditPrinterProperties(m_printers->currentText(), m_setup); });
    if (!HasPrinter()) {
        m_printers->setPlaceholderText(TranslateText("!!Es ist kein Drucker eingerichtet."));
        m_printers->setEnabled(false);
        settings->setEnabled(false);
    }
    auto* row = new QHBoxLayout;
    row->addWidget(m_printers, 1);
    row->addWidget(settings);
    m_fields->addRow("!!Drucker", row);
    m_ok = Named("OKBtn", layout->AddOkAndCancel());
    // Without a printer there is nothing to confirm here. TPrintForm sets this anew for the kinds
    // that can do without one.
    m_ok->setEnabled(HasPrinter());
}

void TPrinterForm::SelectPrinter(const QString& name)
{
    // The comparison ignores case but needs the whole name. An unknown printer gives way to the
    // default one, and if that isn't listed either, to the first; an empty list stays without a
    // selection.
    const int index = m_printers->findText(name, Qt::MatchFixedString);
    m_printers->setCurrentIndex(index >= 0 ? index
                                           : std::max(0, m_printers->findText(GetDefaultPrinterName())));
}

TPrinterChoice TPrinterForm::Choice() const
{
    const QString name = m_printers->currentText();
    // m_setup may still belong to a printer that was selected earlier. It is passed on only if it
    // fits the current one; otherwise the setup is empty.
    return {name, IsDevModeForPrinter(name, m_setup) ? m_setup : TDevMode()};
}

void TPrinterForm::SetChoice(const TPrinterChoice& choice)
{
    SelectPrinter(choice.name);
    m_setup = choice.setup;
}

bool TPrinterForm::HasPrinter() const { return m_printers->count() > 0; }

TPrintForm::TPrintForm(const TPrintDialogValues& values, TPrintDialogKind kind, int highestPage)
    : TPrinterForm("!!Drucken"),
      m_values(values)
{
    SetChoice(values.request.printer);
    m_ok->setText(kind == TPrintDialogKind::ListPreview ? QString("!!Vorschau") : "!!Drucken");
    // A document can go into a PDF file and a preview needs no paper, so both work without a
    // printer. The other kinds need one.
    m_ok->setEnabled(HasPrinter() || kind == TPrintDialogKind::Document ||
                     kind == TPrintDialogKind::ListPreview);
    if (!HasPrinter())
        m_ok->setFocus();  // else "Abbrechen" would get it, and with it the Enter key
    if (kind == TPrintDialogKind::Document)
        AddFile();
    if (kind == TPrintDialogKind::Document || kind == TPrintDialogKind::PaperOnly)
        AddRange(highestPage);
    else
        AddOrientation();
    // Printing from the preview asks for them.
    if (kind != TPrintDialogKind::ListPreview)
        AddCopies();
}

TPrintDialogValues TPrintForm::Values() const
{
    // Text that is still being typed becomes a value here. That runs the handlers which write into
    // m_values, so it must happen before the copy is made.
    for (TNqFloatSpinEdit* number : findChildren<TNqFloatSpinEdit*>())
        number->interpretText();
    TPrintDialogValues values = m_values;
    values.request.printer = Choice();
    return values;
}

void TPrintForm::AddFile()
{
    auto* toFile = Named("cb_ToFile", new QCheckBox("!!In eine PDF-Datei drucken"));
    // Connected before the box is set: without a printer the box is checked below, and printToFile
    // must follow. It is then locked, as a file is the only way out.
    connect(toFile, &QCheckBox::toggled, this, [this](bool checked) { m_values.printToFile = checked; });
    toFile->setChecked(m_values.printToFile || !HasPrinter());
    toFile->setEnabled(HasPrinter());
    m_fields->addRow(new QLabel, toFile);
}

void TPrintForm::AddRange(int highestPage)
{
    auto* all = Named("rb_All", new QRadioButton("!!Alle"));
    auto* range = Named("rb_Range", new QRadioButton("!!Von Seite"));
    TNqFloatSpinEdit* first =
        MakeNumber("ed_First", m_values.request.firstPage, highestPage, new TPageEdit(range));
    TNqFloatSpinEdit* last =
        MakeNumber("ed_Last", m_values.request.lastPage, highestPage, new TPageEdit(range));
    m_fields->addRow("!!Seiten", InRow({all, range, first, new QLabel("!!bis"), last}));
    (m_values.request.allPages ? all : range)->setChecked(true);
    connect(all, &QRadioButton::toggled, this, [this](bool checked) { m_values.request.allPages = checked; });
    // The two fields push each other so that first never exceeds last: with 3 to 5, entering 8 as
    // first moves last to 8. The handlers call each other but come to rest, because setValue sends
    // no signal for an unchanged value.
    connect(first, &QDoubleSpinBox::valueChanged, this, [this, range, last](double page) {
        m_values.request.firstPage = int(page);
        last->setValue(std::max(page, last->value()));
        range->setChecked(true);
    });
    connect(last, &QDoubleSpinBox::valueChanged, this, [this, range, first](double page) {
        m_values.request.lastPage = int(page);
        first->setValue(std::min(page, first->value()));
        range->setChecked(true);
    });
}

void TPrintForm::AddOrientation()
{
    auto* portrait = Named("rb_Portrait", new QRadioButton("!!Hochformat"));
    auto* landscape = Named("rb_Landscape", new QRadioButton("!!Querformat"));
    m_fields->addRow("!!Papier", InRow({portrait, landscape}));
    (m_values.orientation == PageOrientation::Portrait ? portrait : landscape)->setChecked(true);
    // Watching one button is enough: the two exclude each other, so selecting landscape switches
    // portrait off.
    connect(portrait, &QRadioButton::toggled, this, [this](bool checked) {
        m_values.orientation = checked ? PageOrientation::Portrait : PageOrientation::Landscape;
    });
}

void TPrintForm::AddCopies()
{
    TNqFloatSpinEdit* copies = MakeNumber("ed_Copies", m_values.request.copies, 999);
    auto* collate = Named("cb_Collate", new QCheckBox("!!Exemplare sortieren"));
    collate->setChecked(m_values.request.collate);
    m_fields->addRow("!!Exemplare", InRow({copies, collate}));
    // The handlers are connected after the starting values are set, so only later changes are
    // written to m_values.
    connect(copies, &QDoubleSpinBox::valueChanged, this,
            [this](double count) { m_values.request.copies = int(count); });
    connect(collate, &QCheckBox::toggled, this, [this](bool checked) { m_values.request.collate = checked; });
}

TFormNqPrinterSetupFileDlg::TFormNqPrinterSetupFileDlg() : TPrinterForm("!!Drucker auswählen") {}

void TFormNqPrinterSetupFileDlg::LoadFromFile(const QString& fileName)
{
    m_fileName = fileName;
    // If no choice can be loaded, an empty one is set, and SelectPrinter then falls back to the
    // default printer.
    SetChoice(LoadPrinterSetupFile(fileName).value_or(TPrinterChoice()));
}

// Saves only when the dialog closes with OK. If saving fails, the message appears and the event is
// ignored, so the dialog stays open with the choice intact. The exception is caught here because
// it must not pass through Qt's event handling.
void TFormNqPrinterSetupFileDlg::closeEvent(QCloseEvent* event)
{
    try {
        if (ModalResult() == ModalOk)
            SavePrinterSetupFile(Choice(), m_fileName);
    } catch (const NqException& error) {
        ShowErrorMessage(error.Text());
        return event->ignore();
    }
    TPrinterForm::closeEvent(event);
}
