/*
 * Tests the window with additional information on a part, a drawing or a chapter: which pages it
 * offers, what they list and when it closes. The helpers add document links, manuals and
 * properties to a test database, and a request then names the section, page and object to show.
 * Requests to leave the window are recorded by a host or by callbacks, so the tests can compare
 * what was asked and in which order. TPluginWithPage does the same for a page that a plugin
 * supplies.
 */
#include "documents/document_links_form.h"
#include "foundation/files/file_tools.h"
#include "frame/plugin_manager.h"
#include "frame/plugin_panel.h"
#include "information/test_window.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QAction>
#include <QClipboard>
#include <QGuiApplication>

namespace {

// The settings of the page with common information lie below this key: its visibility, the order
// of its groups in Sort and the titles of its properties.
const QString commonInfo = keys::PartRelatedInfo + "\\CommonInfo";

// Node "0" is the top level. A link with nodeBelow is a folder, whose contents are the links that
// have this name as their node.
void AddLink(TArvDbs& dbs, const TLinkedItem& item, const QString& node, const QString& number,
             const QString& text, const QString& document, const QString& nodeBelow = {})
{
    // The key fields depend on whether the item is a part alone or one in an assembly. The result
    // is used unchecked, so the item has to be one that can have links.
    TArvRecord link = MakeRecord(*DocumentLinksKey(item, 41));
    for (const TArvKeyField& field : TArvKey{{DOKULINK::D_SPRACH, "DE"},
                                             {DOKULINK::D_DSPRACH, "DE"},
                                             {DOKULINK::D_VSPRACH, "DE"},
                                             {DOKULINK::D_KNOTEN, node},
                                             {DOKULINK::D_LFDNR, number},
                                             {DOKULINK::D_TEXT, text},
                                             {DOKULINK::D_NR, document},
                                             {DOKULINK::D_SEITE, "7"},
                                             {DOKULINK::D_VKNOTEN, nodeBelow}})
        link.SetValue(field.name, field.value);
    dbs.InsertRecord(DOKULINK, link);
}

// Adds just the record; a test that opens the document has to write its file as well.
void AddManual(TArvDbs& dbs)
{
    dbs.InsertRecord(DOKU,
                     MakeRecord({{DOKU::D_SPRACH, "DE"}, {DOKU::D_NR, "BA"}, {DOKU::D_FILE, "ba.txt"}}));
}

// The owner is taken by value because the fields of the property are appended to it. An owner is
// either a material or a position in an assembly.
void AddProperty(TArvDbs& dbs, TArvKey owner, const QString& key, const QString& language,
                 const QString& text)
{
    owner.insert(owner.end(),
                 {{CUSTPROP::C_KEY, key}, {CUSTPROP::C_SPRACH, language}, {CUSTPROP::C_TEXT, text}});
    dbs.InsertRecord(CUSTPROP, MakeRecord(owner));
}

// Notes the calls in their order, since a plugin depends on being shown, hidden and destroyed in
// turn.
struct TPluginWithPage : TAPIPluginManager
{
    QStringList calls;
    TDLLPanel* panel = nullptr;

    QString TranslatePluginText(const QString& text, int) override
    {
        calls += "translate";
        return text.toUpper();
    }
    // The number of the instance differs from that of the page, so page 2 becomes 12 and a mix-up
    // of the two would show.
    std::optional<int> CreateRelatedInfoPage(int, int page) override { return page + 10; }
    void DestroyRelatedInfoPage(int, int instance) override
    {
        calls += "destroy " + QString::number(instance);
    }
    void SetRelatedInfoRequest(int, int, const TRelInfoData& request) override
    {
        calls += request.drawing.number;
    }
    bool RelatedInfoPageHasContent(int, int) override { return true; }
    // A null place means that the page is hidden, so panel is set only while the page is shown.
    void EmbedRelatedInfoPageForm(int, int, TDLLPanel* place) override
    {
        panel = place;
        calls += place ? QString("show") : "hide";
    }
};

}  // namespace

class TInformationWindowTest : public QObject
{
    Q_OBJECT

private slots:
    void OffersThePagesThatAreSwitchedOn();
    void FollowsARequestWhileItShows();
    void ListsFieldsAndProperties_data();
    void ListsFieldsAndProperties();
    void SavesTheSettingsOfEveryPage();
    void ListsLinksAndGoesToOne();
    void MakesWayForADocumentWindow();
    void OpensASingleDocumentAtOnce();
    void ListsDocumentsInADialog();
    void ShowsThePageOfAPlugin();
};

void TInformationWindowTest::OffersThePagesThatAreSwitchedOn()
{
    TTestWindow test;
    test.config.WriteAttributeBool(keys::PartRelatedInfo + keys::UsagePage, "Visible", false);
    test.Show({});
    QCOMPARE(test.window.GetCaption(), "!!Zusatzinformationen zu Schraube");
    QCOMPARE(TextsOf(test.Grid("Pages")), "!!Dokumentenlinks|!!Teilehistorie|!!Notiz");
    QCOMPARE(test.CurrentPage(), "!!Notiz");  // the others have nothing to tell
    test.window.close();

    test.config.WriteAttributeBool(commonInfo, "Visible", true);
    test.Show({});
    QCOMPARE(test.CurrentPage(), "!!Allgemeine Infos");
    QTest::keyClick(&test.Grid("Pages"), Qt::Key_Down);
    QCOMPARE(test.CurrentPage(), "!!Notiz");
    test.window.close();

    test.config.WriteAttributeBool(commonInfo, "Visible", false);
    test.config.WriteBool(keys::DocumentLinksPage, false);
    QVERIFY(!IsRelatedInfoPageVisible(test.config, keys::PartRelatedInfo, keys::DocumentLinksPage));
    QVERIFY(AnyRelatedInfoPageVisible(test.config, keys::PartRelatedInfo, true));
    // In host mode the note is gone, and the function answers false although the history page is
    // still listed below.
    test.config.SetHostMode(true);
    QVERIFY(!AnyRelatedInfoPageVisible(test.config, keys::PartRelatedInfo, true));
    test.Show(keys::HistoryPage);
    QCOMPARE(TextsOf(test.Grid("Pages")), "!!Teilehistorie");
    QCOMPARE(test.CurrentPage(), "!!Teilehistorie");
}

void TInformationWindowTest::FollowsARequestWhileItShows()
{
    TTestWindow test;
    test.Show({});
    // The window stays open while the request changes from a part to a chapter, so caption and
    // pages both have to be built anew. Of the pages, the note is the only one offered for the
    // chapter.
    test.window.SetRequest({keys::DocumentRelatedInfo, {}, {}, {}, {.chapterText = "Wartung"}});
    test.window.Refresh();
    QCOMPARE(test.window.GetCaption(), "!!Zusatzinformationen zu Wartung");
    QCOMPARE(TextsOf(test.Grid("Pages")), "!!Notiz");
}

void TInformationWindowTest::ListsFieldsAndProperties_data()
{
    QTest::addColumn<QStringList>("order");
    QTest::addColumn<QString>("seenFrom");  // by a part without a position
    QTest::addColumn<QString>("lines");
    // Without an order just the fields are listed; properties appear when the order names them.
    // BEARING has a position with 6 of the part, "0" has none and so no quantity. HERE belongs to
    // the position in PUMP and is missing in both.
    const QStringList both = {"PartsList", "CustomProperty"};
    QTest::newRow("default") << QStringList() << ""
                             << "K_MENGE,4";
    QTest::newRow("properties first") << QStringList{"CustomProperty", "PartsList"} << ""
                                      << "Farbe,rot|HERE,fest|K_MENGE,4";
    QTest::newRow("none") << QStringList{"None", "None"} << ""
                          << "";
    QTest::newRow("in the context") << both << "BEARING"
                                    << "K_MENGE,6|Farbe,rot";
    QTest::newRow("not in the context") << both << "0"
                                        << "Farbe,rot";
}

void TInformationWindowTest::ListsFieldsAndProperties()
{
    QFETCH(QStringList, order);
    QFETCH(QString, seenFrom);
    TTestWindow test;
    TStuecklistenDescription description;
    description.levels.resize(1);
    description.levels[0].name = "Group";
    description.levels[0].fields.Add({.key = "MAT.M_MATNR"});
    // The number of the part isn't marked for this page and therefore never appears in the
    // expected lines.
    description.levels[0].fields.Add(
        {.key = "KATALOG.K_MENGE", .isStandardCaption = false, .isInRelatedInfo = true});
    test.config.WriteStuecklistenDescription(description);
    test.config.WriteAttributeBool(commonInfo, "Visible", true);
    test.config.WriteStringList(commonInfo + "\\Sort", order);
    TArvMultiSprache title;
    title.SetText("DE", "Farbe");
    test.config.WriteString(commonInfo + "\\CustomProperties\\First\\Key", "TINT");
    test.config.WriteMultiSprache(commonInfo + "\\CustomProperties\\First\\Title", title);
    // The same property exists in German, without a language and in English, and the German text
    // wins. HERE has no German text and no title, so its text without a language and its key are
    // shown.
    const TArvKey material = {{CUSTPROP::C_MATNR, "4711"}, {CUSTPROP::C_MVER, "A"}};
    AddProperty(test.dbs, material, "TINT", "DE", "rot");
    AddProperty(test.dbs, material, "TINT", "", "RAL 3000");
    AddProperty(test.dbs, material, "TINT", "EN", "red");
    AddProperty(test.dbs,
                {{CUSTPROP::C_KVARI, "PUMP"}, {CUSTPROP::C_KVER, "A"}, {CUSTPROP::C_KLFDNR, "00002"}}, "HERE",
                "", "fest");

    // Either the screw in its position in PUMP, or the bare material with the assembly from which
    // it is looked at.
    test.Show({}, seenFrom.isEmpty()
                      ? Screw()
                      : TRelInfoPart{.material = {"4711", "A"}, .contextAssembly = {seenFrom, "A"}});
    // Emptied first, so that text left by an earlier row can't pass for a copy. Tabs and line ends
    // are then replaced to make one line of it.
    QGuiApplication::clipboard()->clear();
    ControlOf<QAction>(test.window, "miCopyAll").trigger();
    QTEST(QGuiApplication::clipboard()
              ->text()
              .trimmed()
              .remove(u'\r')
              .replace(u'\t', u',')
              .replace(u'\n', u'|'),
          "lines");
}

void TInformationWindowTest::SavesTheSettingsOfEveryPage()
{
    TTestWindow test;
    for (int i = 0; i < RelatedInfoPageCount(); ++i) {
        const TRelatedInfoEntry& entry = GetRelatedInfoEntry(i);
        // Entries without a provider have no page that could save its settings here.
        if (!entry.makeProvider)
            continue;
        const auto provider = entry.makeProvider(test.form);
        provider->LoadVisibility(entry.baseKey);
        // The value that isn't the default comes first; saving the default afterwards has to
        // overwrite it and not just leave the setting out of account.
        for (const bool isVisible : {!entry.isVisibleByDefault, entry.isVisibleByDefault}) {
            provider->Visible = isVisible;
            provider->SaveVisibility(entry.baseKey);
            QVERIFY2(IsRelatedInfoEntryVisible(test.config, entry) == isVisible, qPrintable(entry.baseKey));
        }
    }
}

void TInformationWindowTest::ListsLinksAndGoesToOne()
{
    TTestWindow test;
    AddManual(test.dbs);
    const TLinkedItem position = {{"PUMP", "A"}, {"4711", "A"}};
    // Lost leads to a document that isn't in DOKU. Circle lies in the folder that it leads to, and
    // must end there instead of repeating forever. Folder has number 10 but comes before Lost with
    // 9, so the order isn't that of the numbers' values.
    AddLink(test.dbs, position, "0", "9", "Lost", "NONE");
    AddLink(test.dbs, position, "0", "10", "Folder", {}, "F");
    AddLink(test.dbs, position, "F", "1", "Circle", {}, "F");
    AddLink(test.dbs, {{}, {"4711", "A"}}, "0", "1", "Manual", "BA");
    test.Show(keys::DocumentLinksPage);
    TNqStringGrid& tree = test.Grid("TreeView");
    QCOMPARE(TextsOf(tree), "Folder|>Circle|Lost|Manual");

    // The first two presses may neither ask the host for anything nor close the window, which is
    // checked before the next press. The last one reaches Manual with its page 7, so Circle
    // doesn't count as a row once Return was pressed on its folder.
    for (const int row : {0, 1, 2}) {
        QVERIFY(test.host.asked.isEmpty() && test.window.isVisible());
        tree.SelectRow(row);
        QTest::keyClick(&tree, Qt::Key_Return);
        Settle();
    }
    QCOMPARE(test.host.asked, {"BA:7"});
    QVERIFY(!test.window.isVisible());
}

void TInformationWindowTest::MakesWayForADocumentWindow()
{
    TTestWindow test;
    // A host without a page for documents can't be asked to show one, so the document gets a
    // window of its own.
    test.host.hasDocumentPage = false;
    AddManual(test.dbs);
    WriteTextToFile(test.dbs.GetDocumentFilePath({"DE", "BA"}), "text");
    AddLink(test.dbs, {{}, {"4711", "A"}}, "0", "1", "Manual", "BA");
    test.Show(keys::DocumentLinksPage);
    Click(test.window, "ButtonOK");
    Settle();
    QVERIFY(!test.window.isVisible());
    // The caption is the text of the link and not the number of the document, BA.
    QCOMPARE(test.form.OwnedForms().last()->GetCaption(), "Manual");
    QVERIFY(test.form.OwnedForms().last()->isVisible());
}

void TInformationWindowTest::OpensASingleDocumentAtOnce()
{
    TTestSession test;
    AddManual(test.dbs);
    QString shown;
    const TDocumentPageAccess pages = {
        [](const TDocumentKey&) { return true; },
        [&](const TDocumentKey& document, const QString&) { shown += document.number; }};
    TRelInfoPart part = Screw();
    QVERIFY(!ShowDocumentLinks(test.form, part, pages));

    AddLink(test.dbs, {{}, {"4711", "A"}}, "0", "1", "Folder", {}, "F");
    AddLink(test.dbs, {{}, {"4711", "A"}}, "F", "1", "Manual", "BA");
    AddLink(test.dbs, {{"PUMP", "A"}, {"4711", "A"}}, "0", "1", "Here", "BA");
    // In PUMP there are two links to documents, Manual and Here, so none is opened at once. This
    // has the same result as having no link at all.
    QVERIFY(!ShowDocumentLinks(test.form, part, pages));
    // Without the assembly the link of the position drops out. A single document remains, and it
    // is found although it lies in a folder.
    part.position.assembly = {};
    QVERIFY(ShowDocumentLinks(test.form, part, pages));
    QCOMPARE(shown, "BA");
}

void TInformationWindowTest::ListsDocumentsInADialog()
{
    TTestSession test;
    AddManual(test.dbs);
    AddLink(test.dbs, {{}, {"4711", "A"}}, "0", "1", "Manual", "BA");
    // Filled in after links exists: the callback needs the dialog, but has to be passed to its
    // constructor.
    QWidget* dialog = nullptr;
    QString shown;
    TFormStdLinksToDoku links(&test.form, {[](const TDocumentKey&) { return true; },
                                           [&](const TDocumentKey& document, const QString&) {
                                               // The document may be shown only after the dialog is
                                               // hidden. The text "too early" makes the comparison
                                               // at the end fail otherwise.
                                               shown = dialog->isVisible() ? "too early" : document.number;
                                           }});
    dialog = &links;
    links.LoadLinks(Screw());
    TScriptedWindows windows;
    windows.Answer([](QWidget& window) { Click(window, "ButtonAbbruch"); });
    QCOMPARE(links.ShowModal(), int(ModalCancel));
    // Losing the focus has to end the dialog like its cancel button, without showing a document.
    windows.Answer([](QWidget& window) {
        QEvent deactivation(QEvent::WindowDeactivate);
        QCoreApplication::sendEvent(&window, &deactivation);
    });
    QCOMPARE(links.ShowModal(), int(ModalCancel));
    QCOMPARE(shown, "");
    windows.Answer([](QWidget& window) { Click(window, "ButtonOK"); });
    QCOMPARE(links.ShowModal(), int(ModalOk));
    QCOMPARE(shown, "BA");
}

void TInformationWindowTest::ShowsThePageOfAPlugin()
{
    TTestWindow test;
    TPluginWithPage plugins;
    // The session is copied, so the plugin manager is known only to this owner and the window made
    // for it. It is declared before both and outlives them.
    TArvSession session = test.form.GetSession();
    session.plugins = &plugins;
    TArvForm owner(session, nullptr);
    TFormRelatedInfo window(owner, test.host);
    // Registered before the request is set, since the request asks for it by "Stock", the last
    // part of its key.
    RegisterRelatedInfoPage({.sectionKey = keys::ImageRelatedInfo,
                             .baseKey = "Plugin\\RelatedInfo\\Stock",
                             .displayText = "stock",
                             .pluginIndex = 0,
                             .pageIndex = 2});
    window.SetRequest({keys::ImageRelatedInfo, "Stock", {}, {"Z1", "1"}, {}});
    window.show();
    QCOMPARE(TextsOf(ControlOf<TNqStringGrid>(window, "Pages")), "!!Notiz|STOCK");
    // The message comes from the panel that the plugin was given when its page was shown, so it
    // can't be sent before show(). The window closes in answer to it.
    emit plugins.panel->PluginMessage(16, 0);
    Settle();
    QVERIFY(!window.isVisible());
    // The request arrives before the title is translated and the page shown. On closing, the page
    // is hidden first and then destroyed as instance 2 + 10 = 12.
    QCOMPARE(plugins.calls.join(u','), "Z1,translate,show,hide,destroy 12");
}

ORVANE_TEST(TInformationWindowTest)
#include "information_window_test.moc"
