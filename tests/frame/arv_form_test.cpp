/*
 * Exercises forms linked by ownership: what a form lacks, such as the configuration, a help topic
 * or a status bar, it gets from the forms above it. The cases build small trees of forms, act on
 * an inner one and look at what reaches the outer one. Around that stand cases for the status bar,
 * plug-in panels, process priority, the update reminder and saved error details. One
 * configuration, opened before the first case, is shared, so values written by one case are still
 * there for later ones.
 */
#include "frame/arv_form.h"

#include "configuration/config.h"
#include "database/display_filter.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/registry.h"
#include "frame/data_forms.h"
#include "frame/error_details.h"
#include "frame/plugin_panel.h"
#include "frame/status_bar.h"
#include "frame/update_reminder.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>
#include <sched.h>

class TArvFormTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    // Declared behind the folder so that it is destroyed first, while the folder holding its file
    // still exists.
    TArvConfig m_config;

private slots:
    void initTestCase() { QVERIFY(m_config.OpenProjectFile(m_folder.filePath("ARV.NQK"))); }

    void SharedObjectsComeFromTheOwnersWhereverAFormIsShown()
    {
        TArvConfig other;
        TArvForm main({.config = &m_config}, nullptr);
        TArvForm page({.config = &other}, &main);
        TArvForm ofPage(&page);
        TNqForm between(&main);
        TArvForm nested(&between);
        // Embedding changes where the form is shown, not who owns it: it still reads m_config
        // through the plain form, not the page's other configuration.
        nested.EmbedInto(&page);
        QCOMPARE(&nested.GetConfig(), &m_config);
        QCOMPARE(&ofPage.GetConfig(), &other);
        QCOMPARE(ofPage.GetDatabaseLanguage(), "DE");  // the main form's: the other one is not even open

        TArvForm alone;
        // With no owner to supply them, shared objects are reported as a logic error, while the
        // yes-or-no questions below simply answer false.
        QVERIFY_THROWS_EXCEPTION(std::logic_error, alone.GetConfig());
        QVERIFY_THROWS_EXCEPTION(std::logic_error, nested.GetQuotationDbs());
        QVERIFY(!alone.HasApiPluginManager() && !nested.IsQuotationSystem());
    }

    void F1AsksForTheNearestTopicOrForNone()
    {
        struct THelping : TArvForm
        {
            void ShowHelp(int context) override { asked += context; }
            QList<int> asked;
        } main;
        TArvForm dialog(&main);
        TArvForm part(&dialog);
        part.EmbedInto(&dialog);
        // With 0 neither form has a topic and the main form is asked all the same; with 7 the
        // embedded part finds its dialog's topic.
        for (const int context : {0, 7}) {
            dialog.HelpContext = context;
            QTest::keyClick(&part, Qt::Key_F1);
        }
        QCOMPARE(main.asked, QList<int>({0, 7}));
    }

    void FormsMayBeDeletedWhileAllAreVisited()
    {
        TArvForm main;
        auto* first = new TArvForm(&main);
        auto* second = new TArvForm(&main);
        new TArvForm(first);
        auto* last = new TArvForm(new TNqForm(&main));
        // Kept as void pointers because the first form is gone when the list is compared; only
        // addresses are looked at.
        QList<void*> visited;
        main.ForEachForm([&](TArvForm& form) {
            visited += &form;
            if (&form == first) {
                // Deletes a form not yet reached as well as the one being visited, with its child.
                // The walk must still go on to the last one, which hangs below a form of the
                // plainer type.
                delete second;
                delete first;
            }
        });
        QVERIFY(visited == QList<void*>({&main, first, last}));
    }

    void TheFilterStateNamesItsValues()
    {
        TArvFilter filter;
        filter.Enabled = true;
        const auto add = [&](const QString& name, TFilterKind kind, const QString& value, bool isActive) {
            TArvFilterTyp part;
            part.Name = name;
            part.Art = kind;
            part.Values = {value};
            part.Active = isActive;
            filter.AddFilter(part);
        };
        add("Serial number", TFilterKind::Text, "205500", true);
        add("Built", TFilterKind::Date, "20260105", true);
        add("Spares only", TFilterKind::Boolean, "1", true);
        // An inactive part is left out of the hint, and the boolean one above shows its name
        // alone.
        add("Plant", TFilterKind::Number, "7", false);
        TArvForm form({.config = &m_config}, nullptr);
        QLabel state;
        QVERIFY(form.ShowFilterState(&filter, &state));
        QCOMPARE(state.toolTip(), "Serial number: 205500\nBuilt: 05.01.2026\nSpares only");
    }

    void StatusTextsGoToTheNearestStatusBar()
    {
        TArvForm main;
        auto* page = new TArvForm(&main);
        auto* bar = new TStatusBar;
        // The control panel takes index 0, so the first panel that can hold text is 1.
        bar->AddControlPanel(new QWidget);
        bar->AddTextPanel();
        bar->AddTextPanel();
        (new QVBoxLayout(&main))->addWidget(bar);
        page->ShowStatusText("first free");
        page->ShowStatusText("named", false, 2);
        QCOMPARE(bar->PanelText(1) + u'|' + bar->PanelText(2), "first free|named");
        // No panel has index 7: the text is dropped and the two others stay as they are.
        main.DefaultStatusPanel = 7;
        page->ShowStatusText("nowhere");
        QCOMPARE(bar->PanelText(1) + u'|' + bar->PanelText(2), "first free|named");
    }

    void ALongStatusTextHasTwoLinesAndAHint()
    {
        QWidget window;
        auto* bar = new TStatusBar;
        bar->AddTextPanel(Qt::AlignHCenter, true);
        (new QVBoxLayout(&window))->addWidget(bar);
        window.resize(300, 300);
        window.show();
        const QString text = "Eine neue Bestellliste beginnt mit dieser Adresse. ";
        bar->SetPanelText(0, text);
        const auto* label = bar->findChild<QLabel*>();
        // The label gets the height for its wrapped text only once the layout has run, so this is
        // awaited before the bar's height serves as the measure below.
        QTRY_VERIFY(label->height() >= label->heightForWidth(label->width()));
        QCOMPARE(label->text(), text);
        const int height = bar->height();
        bar->SetPanelText(0, text.repeated(6));
        QVERIFY(label->text().endsWith(u'…'));
        QCOMPARE(label->text().count(u'\n'), 1);
        QVERIFY(label->toolTip().contains(text.repeated(5)));
        QCOMPARE(bar->PanelText(0), text.repeated(6));
        // Lets pending layout events run, so that a bar growing late or widening the window would
        // show.
        QTest::qWait(50);
        QCOMPARE(bar->size(), QSize(bar->width(), height));
        QCOMPARE(window.width(), 300);
        window.resize(3000, 300);
        QTRY_COMPARE(label->text(), text.repeated(6));
    }

    void APluginWindowTakesThePlaceOfItsPanelAmongTheTabStops()
    {
        TArvForm form;
        auto* before = new QLineEdit;
        auto* panel = new TDLLPanel;
        auto* after = new QLineEdit;
        auto* layout = new QVBoxLayout(&form);
        for (QWidget* control : QList<QWidget*>{before, panel, after})
            layout->addWidget(control);
        auto* window = new QWidget;
        auto* inside = new QLineEdit(window);
        panel->Host(window);
        form.show();

        QCOMPARE(form.FindNextTabControl(before, true), inside);
        QCOMPARE(form.FindNextTabControl(after, false), inside);
        QCOMPARE(form.FindNextTabControl(after, true), nullptr);

        // The plug-in knows the panel only as a QWidget, and asks it by name.
        const auto nextOutside = [&](bool forward, bool fromFocus) {
            // Stays null if the name or an argument type matches no callable method, so a failed
            // call cannot pass for an answer.
            QWidget* next = nullptr;
            QMetaObject::invokeMethod(window->parentWidget(), "NextTabStopOutside",
                                      Q_RETURN_ARG(QWidget*, next), Q_ARG(bool, forward),
                                      Q_ARG(bool, fromFocus));
            return next;
        };
        before->setFocus();
        QCOMPARE(nextOutside(true, true), after);
        // Backwards and without the focus as the start, the answer is again the field behind the
        // panel, not the one before it.
        QCOMPARE(nextOutside(false, false), after);
        panel->OnPluginQuery = [](bool& flag) { flag = !flag; };
        bool answer = true;
        QMetaObject::invokeMethod(window->parentWidget(), "Query", Q_RETURN_ARG(bool, answer),
                                  Q_ARG(bool, true));
        QVERIFY(!answer);
    }

    void ANestedPageMarksItsDialogAndAFailedSaveEndsItsBatch()
    {
        struct TFailingPage : TTamselOptForm
        {
            using TTamselOptForm::TTamselOptForm;
            void WriteSettings() override { throw NqException("no"); }
        };
        TTamselOptForm dialog({.config = &m_config}, nullptr);
        TFailingPage page(&dialog);
        page.SetModified(true);
        QVERIFY(dialog.IsModified());

        // A batch left open by the exception would hold back the value written next, so a second
        // configuration reads the file itself.
        QVERIFY_THROWS_EXCEPTION(NqException, page.Save());
        m_config.WriteString("After", "written");
        TArvConfig reader;
        QVERIFY(reader.OpenProjectFile(m_config.GetProjectFileName()));
        QCOMPARE(reader.ReadString("After"), "written");
    }

    void ABackgroundRunGivesThePriorityBack()
    {
        if (sched_getscheduler(0) != SCHED_OTHER)
            QSKIP("The tests run in the background themselves");
        TArvForm form;
        form.LowerPriorityAndMinimize(TProcessPriority::Background);
        // The second call must not take the already lowered priority for the one to give back.
        form.LowerPriorityAndMinimize(TProcessPriority::Background);
        QCOMPARE(sched_getscheduler(0), SCHED_BATCH);
        form.RestorePriorityAndWindow();
        QCOMPARE(sched_getscheduler(0), SCHED_OTHER);
    }

    void TheReminderIsDue_data()
    {
        QTest::addColumn<QString>("lastUpdate");
        QTest::addColumn<int>("unit");
        QTest::addColumn<QDate>("due");
        // Uses the last moment of the day, so that a date slipping into the next day would move
        // the due date.
        const auto seconds = [](QDate day) { return QString::number(day.endOfDay().toSecsSinceEpoch()); };
        // Unit 2 adds a month and stops at its end, 31 January giving 28 February; unit 1 adds
        // seven days and unit 0 a single one.
        QTest::newRow("a short month") << seconds({2026, 1, 31}) << 2 << QDate(2026, 2, 28);
        QTest::newRow("beyond 32 bits") << seconds({2040, 5, 1}) << 1 << QDate(2040, 5, 8);
        // Text that is no number counts as an update made today.
        QTest::newRow("unreadable") << "abc" << 0 << QDate::currentDate().addDays(1);
    }

    void TheReminderIsDue()
    {
        QFETCH(QString, lastUpdate);
        QFETCH(int, unit);
        QFETCH(QDate, due);
        WriteRegistryWideString(TRegistryRoot::CurrentUser, "SOFTWARE\\Tellmar\\Viewer\\Update", "Lastupdate",
                                lastUpdate);
        TNqDateSlice reminder;
        // Before Configure nothing is due, whatever the registry says.
        QVERIFY(!reminder.IsDue(due));
        m_config.WriteBool("Update\\DateSlice\\Enabled", true);
        m_config.WriteInteger("Update\\DateSlice\\BaseRange", unit);
        reminder.Configure(m_config, "Update");
        QVERIFY(!reminder.IsDue(due.addDays(-1)));
        QVERIFY(reminder.IsDue(due));
    }

    void ErrorDetailsAreSavedWithAllTheirLetters()
    {
        TNqErrorCascade cascade;
        cascade.AddError("Ошибка", {"line 1"});
        const QString log = m_folder.filePath("errors.log");
        // The answers are queued in the order the windows open: the message, the details, then the
        // file dialog behind the save button. They have to be ready before ReportWithDetails is
        // called.
        TScriptedWindows windows;
        windows.Answer([](QWidget& box) { QTest::keyClick(&box, Qt::Key_Return); });
        windows.Answer([](QWidget& details) {
            details.findChild<QPushButton*>("btnSave")->click();
            details.close();
        });
        windows.Choose(log);
        ReportWithDetails(cascade, "failed");
        QVERIFY(TUnicodeFileReader(log).ReadLine().endsWith(" Ошибка line 1  "));
    }
};

ORVANE_TEST(TArvFormTest)
#include "arv_form_test.moc"
