/*
 * Prints through a test print server and compares the jobs that arrive there, written as printer
 * and page texts, along with their options, titles and paper sizes. The document set up before
 * each test has three pages showing their own numbers, so the text of a job tells which pages it
 * holds and in what order. Dialogs are answered by TScriptedWindows, whose answers are laid out
 * before the call that opens the windows and are used up in that order. One server serves the
 * whole class; tests that stop it or leave jobs waiting start a new one.
 */
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "frame/status_bar.h"
#include "interface/forms/progress.h"
#include "printing/preview_form.h"
#include "printing/print_document.h"
#include "printing/print_job.h"
#include "printing/printed_pages.h"
#include "printing/printer_dialogs.h"
#include "printing/printer_setup_file.h"
#include "printing/simple_printer.h"
#include "support/full_disk.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_print_server.h"
#include "support/test_runner.h"

#include <QTcpServer>
#include <QTcpSocket>
#include <cups/cups.h>

namespace {

template <typename TControl = QAbstractButton>
TControl& Control(QWidget& window, const QString& name)
{
    // The result of the search is dereferenced at once, so the window must have a child of this
    // name and type.
    return *window.findChild<TControl*>(name);
}

// Closes a dialog as its OK button would. The cast is not checked, so the window has to be a
// TNqForm.
void Confirm(QWidget& window) { static_cast<TNqForm&>(window).SetModalResult(ModalOk); }

void Choose(QWidget& window, const QString& option, const QString& value)
{
    auto& choices = Control<QComboBox>(window, option);
    // Picks by the stored value, not by the text shown. A value that is not offered gives index -1
    // and leaves the box without a choice.
    choices.setCurrentIndex(choices.findData(value));
}

}  // namespace

class TPrintJobTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    // Optional, so that a test can end the server with reset() and begin a new one with emplace(),
    // which first destroys the old one.
    std::optional<TTestPrintServer> m_server;
    TNqVPEngine m_document;
    // The jobs of the last call of Printed(). Tests that look at options, titles or files have to
    // call it first.
    QList<TPrintedJob> m_jobs;

    // As "printer: text of each page", one a job.
    QStringList Printed()
    {
        m_jobs = m_server->TakeJobs();
        QStringList jobs;
        for (const TPrintedJob& job : std::as_const(m_jobs))
            jobs += job.printer + ": " + TPrintedPages(job.pdfFile).Texts().join(u' ');
        return jobs;
    }

private slots:
    void initTestCase() { m_server.emplace(); }
    void cleanupTestCase() { m_server.reset(); }

    void init()
    {
        m_document = {};
        // The slash is there for the job title, in which it must turn into an underscore.
        m_document.SetTitle("Pumpe 3/4");
        m_document.OpenDocument();
        for (int page = 1; page <= 3; ++page) {
            if (page > 1)
                m_document.PageBreak();
            m_document.WritePlainText(200, 200, 900, 300, QString::number(page));
        }
    }

    // Runs after each test, so every one of them, also those with failing or cancelled jobs, must
    // leave the directory for temporary files without a file.
    void cleanup() { QCOMPARE(QDir(GetWritableTempDir()).entryList(QDir::Files), QStringList()); }

    void PrintersAreKnownWithTheirPapers()
    {
        QVERIFY(ListInstalledPrinters().contains("Buero"));
        QCOMPARE(GetDefaultPrinterName(), "Werkstatt");
        // Names are found whatever their case, but the settings made for Buero are not accepted
        // for BUERO below.
        QVERIFY(IsPrinterInstalled("BUERO") && !IsPrinterInstalled("Keller"));
        QCOMPARE(GetPrinterDefaultPaper("Buero"), PaperCode::Letter);
        // A printer that is not installed is given A4.
        QCOMPARE(GetPrinterDefaultPaper("Keller"), PaperCode::A4);
        QCOMPARE(GetPrinterDriverAndPort("Buero").driver, "Test printer");
        QVERIFY(!IsDevModeForPrinter("BUERO", CreateDefaultDevMode("Buero")));
    }

    void RangesAndCopies_data()
    {
        QTest::addColumn<TPrintRequest>("request");
        QTest::addColumn<QStringList>("printed");
        const auto row = [](const char* name, const TPrintRequest& request, const QStringList& printed) {
            QTest::newRow(name) << request << printed;
        };
        const TDevMode duplex = MakeDevMode("Buero", {{PrinterOption::Sides, "two-sided-long-edge"}});
        // Collated copies come as whole sets, 1 2 3 1 2 3; without collating each page is repeated
        // before the next one, 1 1 2 2 3 3.
        row("collated", {.printer = {"buero"}, .copies = 2, .collate = true}, {"Buero: 1 2 3 1 2 3"});
        row("not collated", {.copies = 2}, {"Werkstatt: 1 1 2 2 3 3"});
        // A range is cut to the pages there are: 2 to 9 prints 2 and 3, and 0 to 1 prints page 1.
        row("beyond the end", {.allPages = false, .firstPage = 2, .lastPage = 9}, {"Werkstatt: 2 3"});
        row("before the start", {.allPages = false, .firstPage = 0, .lastPage = 1}, {"Werkstatt: 1"});
        // A range that ends before it starts prints nothing, yet PrintPages() still reports
        // success.
        row("no page", {.allPages = false, .firstPage = 3, .lastPage = 2}, {});
        // Three pages printed on both sides end in the middle of a sheet. In a single job the
        // second copy would begin on the back of page 3, so each copy is a job of its own.
        row("copies share no sheet", {.printer = {"Buero", duplex}, .copies = 2},
            {"Buero: 1 2 3", "Buero: 1 2 3"});
        // The default printer takes over, without the two-sided setting made for the missing one;
        // hence one job again, not two.
        row("printer is gone", {.printer = {"Keller", duplex}, .copies = 2}, {"Werkstatt: 1 1 2 2 3 3"});
    }

    void RangesAndCopies()
    {
        QFETCH(TPrintRequest, request);
        QVERIFY(m_document.PrintPages(request));
        QTEST(Printed(), "printed");
    }

    void EachPaperIsAskedForAndHasTheSizeOfThePreview()
    {
        m_document.SetPageFormat(2, {.orientation = PageOrientation::Landscape});
        m_document.SetPageFormat(3, {PaperCode::A3, PageOrientation::Landscape});
        QVERIFY(m_document.PrintDirect());
        // A job has one paper. Page 2 is merely turned and shares A4 with page 1, while the A3 of
        // page 3 needs a second job.
        QCOMPARE(Printed(), QStringList({"Werkstatt: 1 2", "Werkstatt: 3"}));
        QVERIFY2(m_jobs[0].options.contains("media=iso_a4"), qPrintable(m_jobs[0].options));
        QVERIFY2(m_jobs[1].options.contains("media=iso_a3"), qPrintable(m_jobs[1].options));
        QVERIFY(m_jobs[0].title.endsWith(" - Pumpe 3_4"));

        TFormNqArvPreview preview({});
        m_document.ConnectDevice(preview.Device());
        const QList<QSize> onPaper = {TPrintedPages(m_jobs[0].pdfFile).Millimetres(1),
                                      TPrintedPages(m_jobs[0].pdfFile).Millimetres(2),
                                      TPrintedPages(m_jobs[1].pdfFile).Millimetres(1)};
        for (const QSize& size : onPaper) {
            // ToDeviceX(10) is the number of pixels in ten tenths, thus in one millimetre, so the
            // division gives the page size in millimetres at whatever zoom the preview has.
            QCOMPARE((preview.GetPageSizePixels().toSizeF() / preview.Device().ToDeviceX(10)).toSize(), size);
            // Moves on, so that the next round compares the following page of the document, which
            // may be in another job.
            preview.findChild<QAction*>("btnNext")->trigger();
        }
    }

    void APaperThatThePrinterLacksIsReplaced()
    {
        // 1189 by 841 mm is larger than the A4 that the printer gets instead, and the 100 by 150
        // mm of page 2 is smaller.
        m_document.SetPageFormat(1, {PaperCode::Custom, PageOrientation::Landscape, 11890, 8410});
        m_document.SetPageFormat(2, {PaperCode::Custom, PageOrientation::Portrait, 1000, 1500});
        QVERIFY(m_document.PrintDirect());
        QCOMPARE(Printed().size(), 3);
        for (const TPrintedJob& job : std::as_const(m_jobs)) {
            QVERIFY2(job.options.contains("media=iso_a4"), qPrintable(job.options));
            // Only the page that is too large is shrunk to fit; the others keep their true size.
            // Comparing addresses picks out the first job and works because the loop refers to the
            // elements of m_jobs itself.
            QCOMPARE(job.options.contains("print-scaling=fit"), &job == &m_jobs.first());
        }
    }

    void SpecialPrintersGetTheirPages()
    {
        const QString file = m_folder.filePath("special.prs");
        SavePrinterSetupFile({"Buero", MakeDevMode("Buero", {{PrinterOption::Source, "manual"}})}, file);
        m_document.AddPagePrinter("Deckblatt", file);
        for (const int page : {1, 3}) {
            // The special printer belongs to a page, so each page has to be made the current one
            // first.
            m_document.SetCurrentPage(page);
            m_document.SetPagePrinter("Deckblatt");
        }
        TScriptedWindows windows;
        windows.Press(ModalYes);
        m_document.PrintDocument();
        // The jobs keep the order of the pages, so pages 1 and 3 are two jobs although they share
        // a printer.
        QCOMPARE(Printed(), QStringList({"Buero: 1", "Werkstatt: 2", "Buero: 3"}));
        QVERIFY(m_jobs[2].title.endsWith(" - 3"));
        QVERIFY2(m_jobs[0].options.contains("manual", Qt::CaseInsensitive), qPrintable(m_jobs[0].options));
    }

    void ACancelledJobPrintsNothing()
    {
        TNqPrinterBasicPrint device;
        m_document.ConnectDevice(device);
        // Called while a page is being drawn, which is the moment to press Cancel in the progress
        // window. That window is looked for among all top-level windows, as nothing else here
        // hands it out.
        device.OnRenderPage = [](int, QPainter&) {
            for (QWidget* window : QApplication::topLevelWidgets()) {
                if (qobject_cast<TNqFortDLG*>(window)) {
                    window->show();  // as after a second
                    Control(*window, "ButtonCancel").click();
                }
            }
        };
        QVERIFY(!device.Print({}, {}, {}));
        QCOMPARE(Printed(), QStringList());

        const QString file = m_folder.filePath("old.pdf");
        WriteTextToFile(file, "old");
        // Cancelling must leave an existing file as it was: the three letters of "old" are still
        // there.
        QVERIFY(!device.Print({}, {}, {.outputFile = file}));
        QCOMPARE(GetFileSize64(file), 3);
    }

    void FailuresAreTold()
    {
        QVERIFY_THROWS_EXCEPTION(NqException, m_document.PrintPages({.printer = {"Gesperrt"}}));
        // /dev/null is not a directory, so no file can be created below it.
        QVERIFY_THROWS_EXCEPTION(NqException, m_document.PrintPages({.outputFile = "/dev/null/x.pdf"}));
        // A range that begins after the last of the three pages is an error, unlike the range from
        // 3 to 2 in the table above.
        QVERIFY_THROWS_EXCEPTION(NqException, m_document.PrintPages({.allPages = false, .firstPage = 4}));
        // Pages 1 and 2 are still in order, but one page without a size must keep the whole
        // document from being printed.
        m_document.SetPageFormat(3, {PaperCode::Custom, PageOrientation::Portrait, 0, 0});
        QVERIFY_THROWS_EXCEPTION(NqException, m_document.PrintDirect());
        QCOMPARE(Printed(), QStringList());
    }

    void AFullDiskPrintsNothing()
    {
        const QString file = m_folder.filePath("kept.pdf");
        WriteTextToFile(file, "old");
        for (const rlim_t room : {100, 2000}) {
            // Limits the room until the end of the loop body, so the checks after the loop run
            // without it.
            const TFullDisk disk(room);
            QVERIFY_THROWS_EXCEPTION(NqException, m_document.PrintDirect());
            QVERIFY_THROWS_EXCEPTION(NqException, m_document.PrintPages({.outputFile = file}));
        }
        QCOMPARE(Printed(), QStringList());
        // A failed export must not touch the file that was there before.
        QCOMPARE(GetFileSize64(file), 3);
    }

    void AStoppedPrinterIsToldOnce()
    {
        // Jobs for the stopped printer stay in its queue, and a new server gets rid of them. As a
        // guard this also happens when a check fails and leaves the function early.
        const auto emptyQueues = qScopeGuard([this] { m_server.emplace(); });
        TScriptedPrompts prompts;
        // The job is accepted although the printer stands still, so the result is true and the
        // message is the only sign.
        QVERIFY(m_document.PrintPages({.printer = {"Pause"}}));
        QCOMPARE(prompts.TakeTexts().filter("Pause").size(), 1);

        const QString file = m_folder.filePath("paused.prs");
        SavePrinterSetupFile({"Pause"}, file);
        m_document.AddPagePrinter("Deckblatt", file);
        for (const int page : {1, 3}) {
            m_document.SetCurrentPage(page);
            m_document.SetPagePrinter("Deckblatt");
        }
        QVERIFY(m_document.PrintDirect());
        // Pages 1 and 3 go to the stopped printer as two jobs, since page 2 lies between them, but
        // the user is to be told once.
        QCOMPARE(prompts.TakeTexts().size(), 1);
    }

    void WithoutAPrintServerThereIsStillTheFile()
    {
        m_server.reset();
        // Brings the server back for the tests that follow, even if a check below fails.
        const auto restart = qScopeGuard([this] { m_server.emplace(); });
        // PrintDirect() has no dialog in which a file could be chosen, so without a server it can
        // only fail.
        QVERIFY_THROWS_EXCEPTION(NqException, m_document.PrintDirect());
        TScriptedWindows windows;
        // Confirms the print dialog as it comes up; the file name on the next line answers the
        // question that follows it.
        windows.Answer(Confirm);
        windows.Choose(m_folder.filePath("alone.pdf"));
        m_document.PrintDocument();
        QCOMPARE(TPrintedPages(m_folder.filePath("alone.pdf")).Count(), 3);
    }

    void ThePreviewTellsWhatIsAskedFor()
    {
        TFormNqArvPreview preview("Pumpe");
        QList<TPreviewOutput> asked;
        connect(&preview, &TFormNqArvPreview::PrintRequest, this,
                [&](TPreviewOutput output) { asked += output; });
        preview.show();
        QVERIFY(!Control(preview, "btnPDF").isVisible());
        // click() does nothing on a disabled button but works on a hidden one, so enabling it is
        // enough.
        Control(preview, "btnPDF").setEnabled(true);
        for (const char* button : {"btnPrint", "btnPDF"})
            Control(preview, QString::fromLatin1(button)).click();
        QCOMPARE(asked, QList({TPreviewOutput::Printer, TPreviewOutput::Pdf}));
    }

    void TheDialogRemembersPrinterAndSettings()
    {
        TScriptedWindows windows;
        // This answer runs for as long as the preview is open. Each press of btnPrint opens a
        // print dialog inside it and uses up the answers laid out below: the first press takes the
        // dialog and its settings, the second the dialog and the file name, the third closes the
        // dialog.
        windows.Answer([](QWidget& preview) {
            const auto* status = preview.findChild<TStatusBar*>();
            Control(preview, "btnPrint").click();
            Control(preview, "btnPrint").click();
            QCOMPARE(status->PanelText(2), "!!Druck fertig erstellt");
            Control(preview, "btnPrint").click();
            // Closing the dialog prints nothing, so the message about the job before must be gone.
            QCOMPARE(status->PanelText(2), "");
            preview.close();
        });
        windows.Answer([](QWidget& dialog) {
            Control<QComboBox>(dialog, "cb_Printers").setCurrentText("Buero");
            // Opens the settings while the dialog is still up, so the next answer is used before
            // the lines below go on.
            Control(dialog, "ButtonEinstellungen").click();
            Control<QDoubleSpinBox>(dialog, "ed_First").setValue(2);
            Control<QDoubleSpinBox>(dialog, "ed_Copies").setValue(2);
            Confirm(dialog);
        });
        windows.Answer([](QWidget& settings) {
            Choose(settings, PrinterOption::Paper, "iso_a3_297x420mm");
            Confirm(settings);
        });
        windows.Answer([](QWidget& dialog) {
            Control(dialog, "cb_ToFile").click();
            Confirm(dialog);
        });
        windows.Choose(m_folder.filePath("all.pdf"));
        windows.Answer(&QWidget::close);
        m_document.ShowPreview(true);
        // From page 2 on in two copies, collated: 2 3 2 3.
        QCOMPARE(Printed(), QStringList({"Buero: 2 3 2 3"}));
        TPrintedPages inFile(m_folder.filePath("all.pdf"));
        // The second dialog starts again with all three pages and one copy, but the A3 chosen for
        // the first job is still set, as the page size shows.
        QCOMPARE(inFile.Count(), 3);
        QCOMPARE(inFile.Millimetres(1), QSize(297, 420));
    }

    void ThePageInViewNeedsNoTyping()
    {
        TScriptedWindows windows;
        // A document of 800 pages with page 81 in view. A dialog that is not confirmed gives a
        // default request.
        const auto ask = [] { return AskForPrintRequest("manual", 800, true, 81).value_or(TPrintRequest()); };
        windows.Answer([](QWidget& dialog) { Confirm(dialog); });
        QVERIFY(ask().allPages);
        windows.Answer([](QWidget& dialog) {
            // The mouse click has to give the field the focus, which needs an active window.
            QVERIFY(QTest::qWaitForWindowActive(&dialog));
            // Clicking into the field is enough to switch from all pages to a range, and both ends
            // are already filled with 81. The click goes to the line edit inside the spin box.
            QTest::mouseClick(Control<QDoubleSpinBox>(dialog, "ed_First").findChild<QLineEdit*>(),
                              Qt::LeftButton);
            Confirm(dialog);
        });
        const TPrintRequest request = ask();
        QVERIFY(!request.allPages && request.firstPage == 81 && request.lastPage == 81);
    }

    void AFullDiskLeavesNoHalfFile()
    {
        TPrintJob job("drawing", {}, m_folder.filePath("drawing.pdf"), false);
        QPainter& page = job.StartPage({2100, 2970});
        // The drawing has to outgrow the room of 20,000 given below, or Finish() would succeed.
        for (int i = 0; i < 20'000; ++i)
            page.drawLine(i, i * 7 % 900, i * 3 % 1000, i);
        // Set after the drawing is done, so that the writing in Finish() is what runs out of room.
        const TFullDisk fullDisk(20'000);
        QVERIFY_EXCEPTION_THROWN(job.Finish(), NqException);
        // Here no file existed before, so none may be left behind, not even an unfinished one.
        QVERIFY(!QFileInfo::exists(m_folder.filePath("drawing.pdf")));
    }

    void ATableIsPrintedAsTheDialogSays()
    {
        TNqSimplePrinter printer;
        printer.SetColumnCount(1);
        TCustom2DStringArray table;
        table.AddRow({"Ventil"});
        TScriptedWindows windows;
        // The first dialog is closed without confirming. That this prints nothing is shown by the
        // count of one job after the second.
        windows.Answer([](QWidget& dialog) { dialog.close(); });
        printer.PrintTable(table, false);
        windows.Answer([](QWidget& dialog) {
            Control<QComboBox>(dialog, "cb_Printers").setCurrentText("Werkstatt");
            Control(dialog, "ButtonEinstellungen").click();
            // The orientation is chosen in the dialog itself and the sides in the settings it
            // opens; the job must have both.
            Control(dialog, "rb_Landscape").click();
            Confirm(dialog);
        });
        windows.Answer([](QWidget& settings) {
            Choose(settings, PrinterOption::Sides, "two-sided-short-edge");
            Confirm(settings);
        });
        printer.PrintTable(table, false);
        QCOMPARE(Printed().size(), 1);
        QVERIFY(m_jobs[0].options.contains("sides=two-sided-short-edge"));
        QCOMPARE(TPrintedPages(m_jobs[0].pdfFile).Millimetres(1), QSize(297, 210));
    }

    void TheSetupDialogDropsSettingsOfAnotherPrinter()
    {
        const QString file = m_folder.filePath("edited.prs");
        const TPrinterChoice stored = {"Buero", CreateDefaultDevMode("Buero")};
        SavePrinterSetupFile(stored, file);
        TScriptedWindows windows;
        windows.Answer(Confirm);
        QVERIFY(TNqVPEngine::EditPrinterSetupFile(file));
        // Confirming without a change must write back the same printer with the same settings.
        QVERIFY(LoadPrinterSetupFile(file) == stored);
        windows.Answer([](QWidget& dialog) {
            Control<QComboBox>(dialog, "cb_Printers").setCurrentText("Werkstatt");
            Confirm(dialog);
        });
        QVERIFY(TNqVPEngine::EditPrinterSetupFile(file));
        // The settings were made for Buero, so choosing Werkstatt leaves the name alone, without
        // any settings.
        QVERIFY(LoadPrinterSetupFile(file) == TPrinterChoice{"Werkstatt"});
    }

    // The last test, since no printer is known for some seconds afterwards.
    void AServerOutOfReachIsNotAskedAgainAtOnce()
    {
        QTcpServer server;
        server.setListenBacklogSize(0);
        // Nothing accepts connections here, so a single client fills the queue and later ones get
        // no answer.
        QVERIFY(server.listen(QHostAddress::LocalHost));
        QTcpSocket onlyClient;  // the kernel lets all others wait
        onlyClient.connectToHost(QHostAddress::LocalHost, server.serverPort());
        QVERIFY(onlyClient.waitForConnected());
        // Holds for all later CUPS calls of the process, which is a reason to keep this test at
        // the end.
        cupsSetServer(qPrintable("127.0.0.1:" + QString::number(server.serverPort())));
        QCOMPARE(ListInstalledPrinters(), QStringList());
        // Takes the waiting client off the queue. That makes room, so a new attempt by
        // GetDefaultPrinterName() would now get through and be seen by the last check.
        QVERIFY(server.waitForNewConnection(0));
        QCOMPARE(GetDefaultPrinterName(), "");
        // No connection has come in, so the second question was answered from the failure of the
        // first, without another wait.
        QVERIFY(!server.waitForNewConnection(0));
    }
};

ORVANE_TEST(TPrintJobTest)
#include "print_job_test.moc"
