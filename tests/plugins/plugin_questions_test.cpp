/*
 * Puts the questions of TPluginLoader to two loaded test plug-ins and checks what reaches them and
 * what comes back. Index 0 is the narrow plug-in and index 1 the wide one, which keeps a log of
 * its calls under the parameter "calls". Reading the log empties it, so a test reads it once
 * before its question and again afterwards. The table in ArriveWithTheirArguments_data() holds the
 * questions with the log and answer they must give, and ArriveWithTheirArguments() runs them row
 * by row. The plug-ins are shared by the whole class, so parameters set in one test are not reset
 * for the next.
 */
#include "frame/plugin_panel.h"
#include "plugins/test_plugins.h"
#include "support/test_runner.h"

namespace {

// Seven different texts, so that exchanged fields show up in the log, where the part reads
// PUMP|A|00001|MOTOR|B|4711|C.
const TRelInfoPart part = {{{"PUMP", "A"}, "00001"}, {"MOTOR", "B"}, {"4711", "C"}};
const TItemInfoSubject chapter = {.kind = "D",
                                  .document = {{"DE", "C1", "1"}, "7", {"EN", "MANUAL", "2"}, "12", "x"}};

QString Say(bool answer) { return answer ? QString("yes") : "no"; }
// Writes a missing answer as "none", which keeps it apart from an empty one.
QString Say(const std::optional<QString>& answer) { return answer.value_or("none"); }

}  // namespace

class TPluginQuestionsTest : public QObject
{
    Q_OBJECT

    using TAsk = std::function<QString(TPluginLoader&)>;
    // Lives from initTestCase() to cleanupTestCase(). Its destructor calls ShutdownApi() first,
    // then destroys the loader and last the folder from which the plug-ins were loaded.
    std::unique_ptr<TTestPlugins> m_test;

private slots:
    void initTestCase()
    {
        m_test = std::make_unique<TTestPlugins>(QStringList{"Narrow", "Wide"});
        m_test->Start();
    }
    void cleanupTestCase() { m_test.reset(); }

    void ArriveWithTheirArguments_data();
    void ArriveWithTheirArguments();
    void SpeakToNarrowPlugins();
    void KeepValuesThatNobodyChanges();
    void CopyPictures();
    void HostThePageOfAPlugin();
    void ComeOnceForEachDrawing();
};

void TPluginQuestionsTest::ArriveWithTheirArguments_data()
{
    QTest::addColumn<TAsk>("ask");
    QTest::addColumn<QString>("calls");
    QTest::addColumn<QString>("answer");
    // The expected log is also the name of the row, so a failure names the call it is about.
    const auto row = [](const char* calls, const char* answer, const TAsk& ask) {
        QTest::newRow(calls) << ask << QString::fromUtf8(calls) << QString::fromUtf8(answer);
    };
    // Static, because the lambdas use it without a capture and run after this function has
    // returned.
    static TItemInfoSubject item = {"K", part, "Schraube"};
    // The log lists the path as +0+PUMP, the first texts of both entries, and then ++A, their
    // second texts, of which the one for "0" is empty.
    item.part.path = {{"0"}, {"PUMP", "A"}};
    static const TArvRecord record = MakeRecord({{"K_POS", "1"}, {"K_MENGE", "2"}});

    row("BroadcastTexts(PUMP, )", "yes", [](auto& p) { return Say(p.BroadcastTexts("PUMP", {})); });
    row("QueryItemInfoEx(K|PUMP|A|00001|MOTOR|B|4711|C|||||||||Schraube+0+PUMP++A)", "yes",
        [](auto& p) { return Say(p.QueryItemInfo(1, item)); });
    // A question without an answer returns an empty text, so that its row checks the log alone.
    // The leading 1 is the index of the plug-in and does not reach it.
    row("ShowItemInfoEx(3, 4, I|PLAN|1||||||||||||||)", "", [](auto& p) {
        p.ShowItemInfo(1, {3, 4}, {.kind = "I", .drawing = {"PLAN", "1"}});
        return QString();
    });
    row("GetItemMenuEntry(0, K|PUMP|A|00001|MOTOR|B|4711|C||||||Schraube, ?)", "answer",
        [](auto& p) { return Say(p.GetItemMenuEntry(1, 0, item)); });
    // The log ends with MANUAL, although chapter goes on with "2", "12" and "x".
    row("RunItemMenuEntry(1, 3, 4, D||||||||DE|C1|1|7|EN|MANUAL)", "", [](auto& p) {
        p.RunItemMenuEntry(1, 1, {3, 4}, chapter);
        return QString();
    });
    row("IsFieldVisible(KATALOG.K_POS)", "yes",
        [](auto& p) { return Say(p.IsFieldVisible("KATALOG.K_POS")); });
    // The row passes PUMP and A alone; the "0" with an empty text before them is added on the way
    // to the plug-in. The parameter has to be set before the question.
    row("GetAssemblyLinkHint(0, , PUMP, A, 1, KEY, B, ?)", "answer", [](auto& p) {
        p.SetPluginParam(1, "GetAssemblyLinkHint", "yes");
        return Say(p.GetAssemblyLinkHint({"PUMP", "A"}, "1", "KEY", "B"));
    });
    // One question makes two calls: the hint is asked for first, here with null as its last
    // argument, and then the link is resolved.
    row("GetAssemblyLinkHint(0, , PUMP, A, , KEY, B, null) ResolveAssemblyLink(0, , PUMP, A, , KEY, B, ?, ?, "
        "?)",
        "answer answer answer", [](auto& p) {
            p.SetPluginParam(1, "ResolveAssemblyLink", "yes");
            const auto target = p.ResolveAssemblyLink({"0"}, {"PUMP", "A"}, "KEY", "B");
            return target->assembly.number + ' ' + target->assembly.version + ' ' + target->sheet;
        });

    row("ConfirmOrderAction(17, 2)", "yes",
        [](auto& p) { return Say(p.ConfirmOrderAction("17", TOrderAction::Print)); });
    row("OrderButtonClick(17, me)", "", [](auto& p) {
        p.OrderButtonClick(1, "17", "me");
        return QString();
    });
    row("QueryOrderButtonState(200, yes)", "no",
        [](auto& p) { return Say(p.QueryOrderButtonState(200, true)); });
    row("GetOrderText(17, me, ?)", "answer", [](auto& p) { return p.GetOrderText(1, "17", "me"); });
    row("CheckOrderQuantity(3, yes, no)", "yes",
        [](auto& p) { return Say(p.CheckOrderQuantity("3", true, false)); });
    row("FilterOrderFieldText(a, b, c, value, value, 7)", "value",
        [](auto& p) { return p.FilterOrderFieldText("a", "b", "c", "value", 7); });
    // The arguments arrive in another order than they are given, with 7 in front and the field
    // before the value. The 40000 is not passed by the row; the same holds for the other rows that
    // log it.
    row("FilterOrderHeaderValue(7, section, field, value, 40000)", "value",
        [](auto& p) { return Say(p.FilterOrderHeaderValue(1, "section", "value", 7, "field")); });
    // The lines travel as one text joined by \r\n. On the way back the same kind of text is split
    // for newLines, shown here as new/lines, but left whole in newValue. A FreeRecord call has to
    // follow the edit.
    row("EditOrderFieldEx(a, b, c, one\r\ntwo, yes, no, value, ?, ?, +K_POS+1+K_MENGE+2, record) "
        "FreeRecord(sK_MENGE)",
        "new/lines new\r\nlines 7", [](auto& p) {
            // A copy, since the edit changes K_MENGE from 2 to 7 and later rows still expect the 2
            // in record.
            TArvRecord changed = record;
            TPluginOrderEdit edit = {.text1 = "a",
                                     .text2 = "b",
                                     .text3 = "c",
                                     .lines = {"one", "two"},
                                     .value = "value",
                                     .flag1 = true,
                                     .record = &changed};
            p.EditOrderField(edit);
            return edit.newLines.join('/') + ' ' + edit.newValue + ' ' + changed.GetValue("K_MENGE");
        });
    // Without a record its place in the log stays empty, and no FreeRecord follows.
    row("CheckOrderRecord(a, b, c, one, ?, no, yes, , record)", "new/lines", [](auto& p) {
        TPluginOrderEdit edit = {.text1 = "a", .text2 = "b", .text3 = "c", .lines = {"one"}, .flag2 = true};
        p.CheckOrderRecord(edit);
        return edit.newLines.join('/');
    });
    // Element 3 is the last of the four texts that the plug-in fills in.
    row("GetOrderFieldInfo(2, ?, ?, ?, ?, DE, 40000)", "answer",
        [](auto& p) { return p.GetOrderFieldInfo(1, 2, "DE")[3]; });
    row("GetOrderFieldValue(key, text, +K_POS+1+K_MENGE+2, , ?, 40000, yes)", "answer",
        [](auto& p) { return p.GetOrderFieldValue(1, "key", "text", record, {}, true); });
    row("GetOrderPanelField(2, panel, ?, ?, ?, ?, 40000)", "5 answer", [](auto& p) {
        const TPluginOrderPanelField field = p.GetOrderPanelField(1, 2, "panel");
        return QString::number(field.number2) + ' ' + field.text2;
    });

    row("PrintFieldAppliesTo(0, 5, 1, 2)", "yes", [](auto& p) {
        return Say(p.PrintFieldAppliesTo(1, 0, {5, true, 2}));
    });
    // Finding the fields takes three steps: the count, then whether field 0 applies to 5, then its
    // texts. value(0) gives an empty entry for an empty list, so a field that is not found fails
    // the comparison instead of stopping the program.
    row("GetPrintFieldCount() PrintFieldAppliesTo(0, 5, 0, 0) GetPrintFieldInfo(0, ?, ?, ?, ?, DE, 40000)",
        "answer", [](auto& p) { return p.FindPrintFields({5}, "DE").value(0).fieldCaption; });
    // The 2 is given before the 1 but arrives after it; two different numbers make a mix-up
    // visible.
    row("GetPrintFieldValue(TABLE, FIELD, 1, 2, KATALOG, +K_POS+1+K_MENGE+2, DE, ?, 40000)", "answer",
        [](auto& p) {
            return p.GetPrintFieldValue(1, {"TABLE", "FIELD", record, "KATALOG", 2, 1, "DE"});
        });

    row("NotifyUpdateStep(2, text)", "1",
        [](auto& p) { return QString::number(p.NotifyUpdateStep(1, 2, "text")); });
    row("QueryPluginText(HdrTo, ?)", "answer", [](auto& p) { return p.QueryPluginText("HdrTo", 1); });
    // Of the part, PUMP and the first texts of its path arrive, but neither the A nor 00001.
    row("SetRelatedInfoRequest(10, page|PUMP|+0+PUMP)", "", [](auto& p) {
        p.SetRelatedInfoRequest(1, 10, {{}, "page", item.part, {}, {}});
        return QString();
    });
    row("HasRecordFilter()", "no", [](auto& p) { return Say(p.HasRecordFilter()); });
    row("RecordPasses(KATALOG, +K_POS+1+K_MENGE+2)", "yes",
        [](auto& p) { return Say(p.RecordPasses("KATALOG", record)); });
    row("GetFilterConditions(?, 40000)", "answer", [](auto& p) { return p.GetFilterConditions().join('/'); });
}

void TPluginQuestionsTest::ArriveWithTheirArguments()
{
    QFETCH(const TAsk, ask);
    // Drops what earlier rows or tests have left in the log, also after a row that failed before
    // reading it.
    m_test->TakeCalls(1);
    // Has to come before the log is read, and ends the row on a wrong answer, so that the calls
    // are then not compared.
    QTEST(ask(m_test->loader), "answer");
    QTEST(m_test->TakeCalls(1), "calls");
}

void TPluginQuestionsTest::SpeakToNarrowPlugins()
{
    TPluginLoader& loader = m_test->loader;
    QCOMPARE(loader.GetLastPluginText(), "");  // the wide one has the last word
    // The narrow plug-in gives no log, so its answer repeats the item it was given. The Ö shows
    // that letters outside ASCII survive both ways.
    QCOMPARE(loader.GetItemMenuEntry(0, 0, {"K", part, "Öl"}), "K|PUMP|A|00001|MOTOR|B|4711|C||||||Öl|");
    loader.QueryItemInfo(0, chapter);
    // A caption of ARV_TEXT characters must come back uncut.
    QCOMPARE(loader.GetOrderButtonCaption(0), QString(ARV_TEXT, u'x'));
    QCOMPARE(loader.TranslatePluginText("Ma", 0), "Maß");
    QVERIFY(loader.HasStartScreenEntry() && loader.DeclinesStartScreen());
    QCOMPARE(loader.GetPluginParam(0, "calls"), "");
    // Two plug-ins are loaded, so 2 and -1 are no index of one and must count as having no fields.
    QCOMPARE(loader.GetOrderFieldCount(0) + loader.GetOrderFieldCount(2) + loader.GetOrderFieldCount(-1), 0);
}

void TPluginQuestionsTest::KeepValuesThatNobodyChanges()
{
    // Nine characters a thousand times make 9000, with Greek letters that Latin-1 could not hold.
    const QString value = QString("Ελληνικά ").repeated(1000);
    QCOMPARE(m_test->loader.FilterOrderValue({}, {}, {}, value), value);
    QCOMPARE(m_test->loader.TranslatePluginText(value, 1), value);
}

void TPluginQuestionsTest::CopyPictures()
{
    const QImage icon = m_test->loader.GetItemInfoIcon(1, chapter).pixmap(16).toImage();
    QCOMPARE(icon.pixelColor(0, 0), QColor(Qt::red));
    // The lowest row must stay transparent, so the mask has to be copied along with the colours.
    QCOMPARE(icon.pixelColor(0, 15).alpha(), 0);
    QVERIFY(m_test->loader.GetItemInfoIcon(0, chapter).isNull());
    m_test->loader.SetPluginParam(1, "icon", "clear");
    QVERIFY(m_test->loader.GetItemInfoIcon(1, chapter).isNull());
}

void TPluginQuestionsTest::HostThePageOfAPlugin()
{
    TDLLPanel panel;
    panel.resize(300, 200);
    panel.show();
    m_test->loader.EmbedRelatedInfoPageForm(1, 10, &panel);
    const auto& page = ControlOf<QLabel>(panel);
    // Lets pending resize and layout events arrive, before which the page may not yet have the
    // size of the panel.
    QApplication::processEvents();
    QCOMPARE(page.size(), panel.size());
    QCOMPARE(panel.focusPolicy(), Qt::TabFocus);
    panel.layout()->addWidget(new QLineEdit);  // as a plug-in may do by itself
    // Embedding again makes the loader look at the controls anew. The label alone left the panel
    // as the tab stop; with a line edit in it the panel must give that up.
    m_test->loader.EmbedRelatedInfoPageForm(1, 10, &panel);
    QCOMPARE(panel.focusPolicy(), Qt::NoFocus);  // only its controls are tab stops
    // Passes no panel while the local one still exists, since the loader outlives it.
    m_test->loader.EmbedRelatedInfoPageForm(1, 10, nullptr);
}

void TPluginQuestionsTest::ComeOnceForEachDrawing()
{
    TPluginLoader& loader = m_test->loader;
    const auto click = [&](const QString& drawing) {
        loader.ShowItemInfo(1, {}, {.kind = "I", .drawing = {drawing, {}}});
    };
    loader.SetPluginParam(1, "waits", "ShowItemInfoEx");
    m_test->TakeCalls(1);
    // Runs when events are next processed, thus not before click("A") below has begun. The clicks
    // on A, B and B then meet a plug-in that was told to wait in ShowItemInfoEx. A second A and a
    // second B must not reach it.
    QTimer::singleShot(0, [&] {
        for (const QString& drawing : QStringList{"A", "B", "B"})
            click(drawing);
    });
    click("A");
    QString calls;
    const QRegularExpression emptyTexts("\\|{2,}");
    // The calls may come in over several tries and each reading empties the log, so they are added
    // up. TakeCalls() would trim the blank between them. Removing runs of two or more bars turns
    // I|A|||| into I|A and keeps the single bar.
    QTRY_COMPARE((calls += loader.GetPluginParam(1, "calls")).remove(emptyTexts),
                 "ShowItemInfoEx(0, 0, I|A) ShowItemInfoEx(0, 0, I|B) ");
}

ORVANE_TEST(TPluginQuestionsTest)
#include "plugin_questions_test.moc"
