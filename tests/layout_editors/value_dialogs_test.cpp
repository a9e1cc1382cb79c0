/*
 * Drives the value dialogs of the layout editor the way a user would and then compares the
 * property behind the dialog. A test sets up a property, passes a callback to EditAndConfirm that
 * works on the open dialog, and checks the value once the call is back. Where a second window
 * opens, or where confirming has to fail first, the answers are queued in a TScriptedWindows
 * before the step that opens the window. Lengths are stored in hundredths of a centimetre, so 12,5
 * typed as centimetres becomes 1250. Typed numbers use the decimal comma and rely on the German
 * default locale that cleanup restores.
 */
#include "frame/plugin_manager.h"
#include "interface/grid/string_grid.h"
#include "layout_editors/controls/font_dialog.h"
#include "layout_editors/controls/pen_width_combo.h"
#include "layout_editors/controls/turned_label.h"
#include "layout_editors/test_layouts.h"
#include "layout_editors/values/page_preview.h"
#include "layouts/drawing_object.h"
#include "layouts/layout_band.h"
#include "layouts/layout_devices.h"
#include "printing/printer_setup_file.h"

// Qt runs the private slots on one object in the order of their declaration, so what a test adds
// to m_session or changes in it is still there for the tests after it.
class TValueDialogsTest : public QObject
{
    Q_OBJECT

private slots:
    // Runs after each test function and after each data row. LeaveWhatIsConfirmedUntouched
    // switches the default locale to English, and texts such as "12,5" further down would be read
    // differently if that stayed.
    void cleanup() { QLocale::setDefault(QLocale::German); }

    void LeaveWhatIsConfirmedUntouched_data();
    void LeaveWhatIsConfirmedUntouched();
    void RefuseWhatIsNoNumber();
    void ShowThePageAroundAnObject();
    void EnableWhatTheAnchorLeavesOpen();
    void GiveNamedPageSizesTheirLengths();
    void SwitchSingleSidesOfAFrame();
    void StoreLengthsAndColours();
    void ApplyAFontWithinItsLimits();
    void ChooseAPictureByTheKindOfLayout();
    void ChooseAPictureOfAPlugin();
    void SetUpAPrinterOrLeaveItAlone();
    void TurnALabel();

private:
    // Shared by the tests that need a layout with a session behind it. A test that changes a
    // general setting here, such as the unit, has to set it back.
    TEditorSession m_session;
};

// Values that the dialogs can't show as they are: between two decimals, beyond the range, and unknown ones
static void FillOddly(TPrintConfigBase& layout)
{
    // 33.3 is 0.333 cm and lies between the 0.33 and 0.34 that two decimals can show; 99999 is
    // 999.99 cm. Confirming must not write the rounded or limited number back.
    layout.POffset.Offset = {33.3, -7.77, 12.345, 99999};
    auto& page = layout.Add<TPrintSection>().Add<TPrintPage>();
    page.AutoPageSize.To = 3;
    page.BroschuerenFuellseite.PagesFollows = 2;
    page.PageSize.PageSize.SetType(TPageSizeType::UserDefined);
    page.PageSize.PageSize.SetWidth(1234);
    auto& text = page.Add<TPrintDataTextObject>();
    text.Pos.Position.SetRect({10.1, 20.02, 333.33, 77.7});
    text.Align.SetMargins({1.11, 2000, 3, 4});
    text.Align.SetAlign(TPrintAlignment::Right);
    text.Frame.Frame.SetKind(TPrintFrameKind::AllSides);
    text.Frame.Frame.SetLineWidth(25);
    text.Font.Font = {.charSet = 238, .color = "clRed", .name = "Fehlt", .size = 11, .style = 5};
    text.Font.RowHeight = 1.23456;
    text.BackColor.Color = -16;
    text.FillChar.FillChar = "~";
    text.FillChar.Space = 777;
    text.Option.Value = 1;
    // The four texts get their content in different ways: from a field, from two fields joined by
    // a format with a line break, from a format without fields, and from texts kept per language.
    text.Text.Fields = {
        {TTextDataKind::DatabaseField, "MAT.M_TEXTNR", "XX", {true, THigherLevel::NearestOfType, 1, "Alt"}}};
    auto& second = page.Add<TPrintDataTextObject>();
    second.Text.Fields = {{TTextDataKind::Function, "Fehlt"}, {TTextDataKind::FixedText, "a"}};
    second.Text.Format = "%1\r\n%2";
    auto& third = page.Add<TPrintDataTextObject>();
    third.Text.Format = "Seite";
    auto& fourth = page.Add<TPrintDataTextObject>();
    fourth.Text.SetValueType(TPrintPropertyTextData::runLanguage);
    fourth.Text.Formats.SetText("XX", "nur hier");
    page.Add<TPrintStaticDrawingObject>();
}

// Walks the tree depth first, the properties of a node before those of its children. The visitor
// gets the property itself and not a copy, so what a dialog changes stays in the layout for the
// rest of the walk.
static void ForEachDialog(const TPrintConfigBaseObject& node,
                          const std::function<void(TPrintProperty&)>& visit)
{
    for (int i = 0; i < node.GetPropertyCount(); ++i) {
        TPrintProperty& property = node.GetProperty(i);
        // The cast gives null for other kinds of property, so this is true just for
        // TPrintPropertyString and what derives from it. Those are left out even if their edit
        // style is Dialog.
        const bool hasOwn = dynamic_cast<TPrintPropertyString*>(&property);
        if (property.Visible && property.GetEditStyle() == TPrintEditStyle::Dialog && !hasOwn)
            visit(property);
    }
    for (const TPrintConfigBaseObject* child : node.Children())
        ForEachDialog(*child, visit);
}

// The rows change locale and unit together, so that both the decimal sign and the rounding differ:
// 33.3 is 0.333 cm in one row and about 0.1311 inch in the other.
void TValueDialogsTest::LeaveWhatIsConfirmedUntouched_data()
{
    QTest::addColumn<QLocale>("locale");
    QTest::addColumn<bool>("isInch");
    QTest::newRow("German, cm") << QLocale(QLocale::German) << false;
    QTest::newRow("English, inch") << QLocale(QLocale::English) << true;
}

void TValueDialogsTest::LeaveWhatIsConfirmedUntouched()
{
    QFETCH(QLocale, locale);
    QFETCH(bool, isInch);
    // Has to come before the dialogs are created, because Qt widgets take over the default locale
    // when they are constructed.
    QLocale::setDefault(locale);
    // A session of its own for each row: FillOddly adds sections and pages, which would otherwise
    // pile up from row to row and reach the later tests through m_session.
    TEditorSession session;
    session.catalogue.NichtAufzuloesendeTypen.AddElement({.Value = "Alt"});
    session.catalogue.StichWortSort.AddField({TTextDataKind::FixedText, "b"});
    session.partsList.Add<TPrintDataObjectStkListeViewerSection>();
    int count = 0;
    for (TPrintConfigBase* layout :
         std::initializer_list<TPrintConfigBase*>{&session.catalogue, &session.partsList, &session.order}) {
        // Set before the walk, since the dialogs show their lengths in the unit of the layout.
        layout->MassSystem.Value = isInch ? TMassSystem::Inch : TMassSystem::Centimetre;
        FillOddly(*layout);
        ForEachDialog(*layout, [&](TPrintProperty& property) {
            // The dialog edits the property in place, so the state to compare with must be cloned
            // first. A failing QVERIFY2 leaves just this lambda: the walk goes on with the next
            // property, and the count is not raised.
            const std::unique_ptr<TPrintProperty> before = property.Clone();
            QVERIFY2(EditAndConfirm(property), qPrintable(property.Key));
            QVERIFY2(property.Equals(*before), qPrintable(property.Key + ": " + property.GetDisplayText()));
            ++count;
        });
    }
    // If the walk found no dialogs, the comparisons above would pass without having checked
    // anything. The count runs over the three layouts together.
    QVERIFY(count > 100);
}

void TValueDialogsTest::RefuseWhatIsNoNumber()
{
    TPrintPropertyFillChar leader;
    leader.Active = true;
    // The German locale reads "1,5" as a number, yet it is expected to be refused just like the
    // empty text and the lone minus sign.
    for (const QString& wrong : QStringList{"", "1,5", "-"}) {
        TScriptedWindows windows;
        // Queued before DoEdit, which comes back only after the dialog has been closed. The
        // callback first tries to confirm the wrong text, then corrects it and confirms again.
        windows.Answer([&](QWidget& dialog) {
            TypeNumber(dialog, "EditSpace", wrong);
            QTest::keyClick(&ControlOf<QDoubleSpinBox>(dialog, "EditSpace"), Qt::Key_Return);
            QVERIFY(dialog.isVisible());
            auto& error = ControlOf<QLabel>(dialog, "EditSpaceError");
            QVERIFY(error.isVisible() && error.text().contains("0"));
            // The message has to disappear as soon as the text is valid, before the next attempt
            // to confirm.
            TypeNumber(dialog, "EditSpace", "0,5");
            QVERIFY(!error.isVisible());
            QTest::keyClick(&ControlOf<QDoubleSpinBox>(dialog, "EditSpace"), Qt::Key_Return);
        });
        // Put back in each round, so that the 50 checked below can't be left over from the round
        // before. It comes from the 0,5 cm typed as the correction.
        leader.Space = 15;
        QVERIFY(leader.DoEdit({}));
        QCOMPARE(leader.Space, 50.0);
    }
}

void TValueDialogsTest::ShowThePageAroundAnObject()
{
    // Four different numbers show which of them end up as the front margins: the third and the
    // fourth.
    m_session.order.POffset.Offset = {1, 2, 3, 4};
    auto& page = m_session.order.Add<TPrintSection>().Add<TPrintPage>();
    // Landscape swaps the sides of the page, so 2100 by 2970 becomes 2970 by 2100.
    page.QuerDruck.Value = true;
    const TPreviewPage onPage = FindPreviewPage(&page.Add<TPrintDataTextObject>());
    QCOMPARE(onPage.size, QSize(2970, 2100));
    QCOMPARE(onPage.frontMargins, QPoint(3, 4));
    // For an object in a band, the band takes the place of the page: its size of 800 by 300
    // counts, while its position and the margins of the page do not.
    auto& band = AddAt<TPrintBand>(page, {100, 100, 800, 300});
    const TPreviewPage inBand = FindPreviewPage(&band.Add<TPrintDataTextObject>());
    QCOMPARE(inBand.size, QSize(800, 300));
    QCOMPARE(inBand.frontMargins, QPoint());
}

void TValueDialogsTest::EnableWhatTheAnchorLeavesOpen()
{
    TPrintPropertyPosition position;
    position.Position.allowsAutoHeight = true;
    EditAndConfirm(position, [](QWidget& dialog) {
        const auto isEnabled = [&](const QString& name) {
            return ControlOf<QDoubleSpinBox>(dialog, name).isEnabled();
        };
        // Anchored at the left, the object leaves just its width to be entered. Anchored at the
        // top, it is the other way round: the height is open and the width is locked.
        ChooseItem(dialog, "ComboBoxPos", int(TPrintAnchor::Left));
        QVERIFY(!isEnabled("EditX") && !isEnabled("EditY") && !isEnabled("EditHeight"));
        QVERIFY(isEnabled("EditWidth"));
        ChooseItem(dialog, "ComboBoxPos", int(TPrintAnchor::Top));
        QVERIFY(isEnabled("EditHeight") && !isEnabled("EditWidth"));
        QVERIFY(!ControlOf<QWidget>(dialog, "EditHeightMax").isVisible());
        // The field for the greatest height is hidden until automatic height is switched on, so
        // the click has to come before the typing. The 12,5 cm are stored as 1250.
        Click(dialog, "CheckBoxAutoHeight");
        TypeNumber(dialog, "EditHeightMax", "12,5");
    });
    QCOMPARE(position.Position.anchor, TPrintAnchor::Top);
    QVERIFY(position.Position.autoHeight);
    QCOMPARE(position.Position.maxHeight, 1250.0);
}

void TValueDialogsTest::GiveNamedPageSizesTheirLengths()
{
    // Reads the texts as they are displayed, so the unit and the number of decimals are checked
    // along with the value.
    const auto lengths = [](const QWidget& dialog) {
        return QStringList{ControlOf<QDoubleSpinBox>(dialog, "EditWidth").text(),
                           ControlOf<QDoubleSpinBox>(dialog, "EditHeight").text()};
    };
    TPrintPropertyPageSize& size = m_session.order.PageSize;
    EditAndConfirm(size, [&](QWidget& dialog) {
        ChooseItem(dialog, "ComboTyp", int(TPageSizeType::A3));
        QCOMPARE(lengths(dialog), QStringList({"29,7 cm", "42 cm"}));
        // Changing to a size of one's own keeps the lengths of the size chosen before as a
        // starting point. The 30 cm typed then are stored as 3000.
        ChooseItem(dialog, "ComboTyp", int(TPageSizeType::UserDefined));
        QCOMPARE(lengths(dialog), QStringList({"29,7 cm", "42 cm"}));
        TypeNumber(dialog, "EditWidth", "30");
    });
    QCOMPARE(size.PageSize.GetWidth(), 3000.0);
    // The property follows the unit of the layout it belongs to. The stored lengths stay in
    // hundredths of a centimetre: 2100 / 254 is shown as 8,2677 inch.
    m_session.order.MassSystem.Value = TMassSystem::Inch;
    EditAndConfirm(size, [&](QWidget& dialog) {
        ChooseItem(dialog, "ComboTyp", int(TPageSizeType::A4));
        QCOMPARE(lengths(dialog), QStringList({"8,2677 inch", "11,6929 inch"}));
        // With a named size chosen, a typed width has no effect: the result stays at the 2100 of
        // A4 and does not become 3 * 254 = 762.
        TypeNumber(dialog, "EditWidth", "3");
    });
    QCOMPARE(size.PageSize.GetWidth(), 2100.0);
    m_session.order.MassSystem.Value = TMassSystem::Centimetre;
}

void TValueDialogsTest::SwitchSingleSidesOfAFrame()
{
    TPrintPropertyFrame frame;
    frame.Frame.SetKind(TPrintFrameKind::AllSides);
    frame.Frame.SetLineWidth(2);
    EditAndConfirm(frame, [](QWidget& dialog) {
        // The first click hits one side in the preview and switches it off, which turns the kind
        // from AllSides into UserDefined. The row selected in the list equals the value of the
        // enumerator.
        QTest::mouseClick(&ControlOf<QWidget>(dialog, "pbPreview"), Qt::LeftButton, {},
                          {Scaled(60), Scaled(18)});
        QCOMPARE(ControlOf<QListWidget>(dialog, "List").currentRow(), int(TPrintFrameKind::UserDefined));
        ChooseItem(dialog, "PenWidthCombo", 4);  // a line of 5
        // The width was changed before this click, so a side that is already on takes the new
        // width of 5 and is not switched off.
        QTest::mouseClick(&ControlOf<QWidget>(dialog, "pbPreview"), Qt::LeftButton, {},
                          {Scaled(113), Scaled(60)});
    });
    using TSide = TPrintFrame::TSide;
    // The side that was switched off keeps its width of 2, and the two sides that were not clicked
    // stay as they were.
    const std::array<TSide, 4> sides = {TSide{true, 2}, TSide{false, 2}, TSide{true, 5}, TSide{true, 2}};
    QCOMPARE(frame.Frame.kind, TPrintFrameKind::UserDefined);
    QVERIFY(frame.Frame.sides == sides);
}

void TValueDialogsTest::StoreLengthsAndColours()
{
    TPrintPropertyColor color;
    EditAndConfirm(color, [](QWidget& dialog) {
        Click(dialog, "CheckBoxTrans");
        // Created while the dialog is already open, so its answer goes to the colour chooser that
        // the click on ColorBtn opens.
        TScriptedWindows windows;
        windows.Answer([](QWidget& chooser) {
            auto& colors = dynamic_cast<QColorDialog&>(chooser);
            colors.setCurrentColor(Qt::red);
            colors.accept();
        });
        Click(dialog, "ColorBtn");
    });
    QVERIFY(!color.Transparent);
    // The red part sits in the lowest byte of the stored number, so pure red is 0xFF and not
    // 0xFF0000.
    QCOMPARE(color.Color, 0xFF);
    // Transparent on and off again does not bring the red back: the colour becomes white,
    // 0xFFFFFF.
    EditAndConfirm(color, [](QWidget& dialog) {
        Click(dialog, "CheckBoxTrans");
        Click(dialog, "CheckBoxTrans");
    });
    QVERIFY(!color.Transparent);
    QCOMPARE(color.Color, 0xFFFFFF);

    // The font of the order is what the page gets back through the button for the standard font
    // below. Size 14 differs from the 9 of the page, so lb_size tells which of the two is shown.
    m_session.order.Font.Font.size = 14;
    auto& page = m_session.order.Add<TPrintSection>().Add<TPrintPage>();
    page.Font.Font = {.name = "Fehlt", .size = 9};
    EditAndConfirm(page.Font, [](QWidget& dialog) {
        TScriptedWindows windows;
        windows.Answer([](QWidget& chooser) {
            auto& fonts = ControlOf<QFontDialog>(chooser);
            // Starts from the font the chooser shows and changes just the underline, so this must
            // be the one difference that reaches the property.
            QFont font = fonts.currentFont();
            font.setUnderline(true);
            fonts.setCurrentFont(font);
            dynamic_cast<TNqForm&>(chooser).SetModalResult(ModalOk);
        });
        QCOMPARE(dialog.focusWidget()->objectName(), "EditZeilenAbstand");  // the first field
        Click(dialog, "ButtonFont");
    });
    QCOMPARE(page.Font.Font.name, "Fehlt");  // though the chooser showed another one
    QCOMPARE(page.Font.Font.style, TConfigFont::Underline);
    EditAndConfirm(page.Font, [](QWidget& dialog) {
        for (QPushButton* button : dialog.findChildren<QPushButton*>())
            if (button->text().contains("Standardschriftart"))
                button->click();
        QCOMPARE(ControlOf<QLabel>(dialog, "lb_size").text(), "14");
    });
    QVERIFY(page.Font.Equals(m_session.order.Font));
}

void TValueDialogsTest::ApplyAFontWithinItsLimits()
{
    TNqFontDialog fonts;
    fonts.MinFontSize = 6;
    fonts.MaxFontSize = 12;
    fonts.SetFont({.size = 8});
    QList<int> applied;
    fonts.OnApply = [&] { applied += fonts.GetFont().size; };
    TScriptedWindows windows;
    windows.Answer([](QWidget& dialog) {
        auto& chooser = ControlOf<QFontDialog>(dialog);
        // Both sizes are applied while the dialog is open. 10 lies within the limits and arrives
        // as it is, 72 is cut down to 12, and OnApply already reads the limited size from GetFont.
        for (const int size : {10, 72}) {
            QFont font = chooser.currentFont();
            font.setPointSize(size);
            chooser.setCurrentFont(font);
            Click(dialog, "ButtonApply");
        }
        // Cancelling makes Execute return false, although the two applied fonts were handed out
        // before.
        dynamic_cast<TNqForm&>(dialog).SetModalResult(ModalCancel);
    });
    QVERIFY(!fonts.Execute());
    QCOMPARE(applied, QList({10, 12}));
}

void TValueDialogsTest::ChooseAPictureByTheKindOfLayout()
{
    // The return type is spelled out because a lambda would otherwise return a copy, and the
    // dialogs would then edit something that is not part of the layout.
    const auto add = [](TPrintConfigBase& layout) -> TPrintPropertyGraphic& {
        return layout.Add<TPrintSection>().Add<TPrintPage>().Add<TPrintStaticDrawingObject>().FileName;
    };
    TPrintPropertyGraphic& inOrder = add(m_session.order);
    // An order offers a single kind of picture, so confirming must replace this source by File.
    inOrder.SourceTyp = TGraphicSource::MainDrawing;
    EditAndConfirm(inOrder, [](QWidget& dialog) {
        QCOMPARE(ControlOf<QComboBox>(dialog, "ComboArt").count(), 1);
        QVERIFY(!ControlOf<QWidget>(dialog, "ComboUserLanguage1").isVisible());
        ControlOf<QLineEdit>(dialog, "Fne1").setText("/logo.png");
    });
    QCOMPARE(inOrder.SourceTyp, TGraphicSource::File);
    QCOMPARE(inOrder.FileName, "/logo.png");

    // What was entered for the one language goes on as the file for all, and back.
    TPrintPropertyGraphic& inCatalogue = add(m_session.catalogue);
    inCatalogue.UserLanguage = 1;
    inCatalogue.Files.SetText("DE", "/de.png");
    inCatalogue.Files.SetText("XX", "/xx.png");
    EditAndConfirm(inCatalogue, [](QWidget& dialog) {
        const auto choices = ControlOf<QWidget>(dialog, "ComboUserLanguage1").findChildren<QRadioButton*>();
        choices.first()->click();
        QCOMPARE(ControlOf<QLineEdit>(dialog, "Fne1").text(), "/de.png");
        ControlOf<QLineEdit>(dialog, "Fne1").setText("/neu.png");
        // The path has to be carried over at the moment of switching: "/neu.png", entered under
        // the first choice, is then found under DE, while XX keeps its own file. The index of the
        // choice is the number stored in UserLanguage.
        choices.at(2)->click();
    });
    QCOMPARE(inCatalogue.UserLanguage, 2);
    QCOMPARE(inCatalogue.Files.GetText("DE"), "/neu.png");
    QCOMPARE(inCatalogue.Files.GetText("XX"), "/xx.png");
}

void TValueDialogsTest::ChooseAPictureOfAPlugin()
{
    // Two plug-ins with one picture field each. They differ just in the second text, the number of
    // the plug-in, which becomes the end of the stored name, as in "STOCK.1". Declared before the
    // layout, so it outlives the layout that refers to it.
    struct TPlugins : TAPIPluginManager
    {
        int PluginCount() override { return 2; }
        int GetPrintFieldCount(int) override { return 1; }
        bool PrintFieldAppliesTo(int, int, const TPluginPrintFieldUse& use) override { return use.isPicture; }
        TPluginPrintField GetPrintFieldInfo(int plugin, int, const QString&) override
        {
            return {"STOCK", QString::number(plugin), "Lager", "Bild"};
        }
    } plugins;
    // A session object of this test's own, so the plug-ins don't show up in m_session. The layout
    // needs it before the dialog is opened.
    TArvSession session = m_session.form.GetSession();
    session.plugins = &plugins;
    TPrintConfigBestell layout;
    layout.SetSession(session);
    TPrintPropertyGraphic& picture =
        layout.Add<TPrintSection>().Add<TPrintPage>().Add<TPrintStaticDrawingObject>().FileName;
    EditAndConfirm(picture, [](QWidget& dialog) {
        ChooseItem(dialog, "ComboArt", 1);
        auto& fields = ControlOf<TNqStringGrid>(dialog, "TreeApiSelection");
        QCOMPARE(fields.RowCount(), 1);  // the two plug-ins share a group
        fields.SelectItem(&fields.Row(0).Child(1));
    });
    QCOMPARE(picture.FileName, "STOCK.1");
    EditAndConfirm(picture, [](QWidget& dialog) {
        // QTRY_COMPARE keeps the event loop running until the label is filled or the time is up.
        // Confirming without a new choice must keep the stored field.
        QTRY_COMPARE(ControlOf<QLabel>(dialog, "LabelApiFieldName").text(), "STOCK.1");
    });
    QCOMPARE(picture.FileName, "STOCK.1");
}

void TValueDialogsTest::SetUpAPrinterOrLeaveItAlone()
{
    auto& device = m_session.order.Add<TPrintDeviceList>().Add<TPrintPaperDevice>();
    // Occupies the name that the dialog for the second setup is made to refuse.
    device.Add<TPrintDevSetup>().Setup.SetupName = "Schacht 1";
    TPrintPropertySetup& setup = device.Add<TPrintDevSetup>().Setup;
    const auto edit = [&](int resultOfSettings) {
        TScriptedWindows windows;
        windows.Answer([&](QWidget& dialog) {
            auto& name = ControlOf<QLineEdit>(dialog, "ed_SetupName");
            QVERIFY(name.text().contains("Papier-Drucker1"));
            name.setText("Schacht 1");
            TScriptedWindows inner;
            // The click on OKBtn returns only when the message about the duplicate name is closed,
            // so the answer to it must be queued before.
            inner.Press(ModalOk);
            Click(dialog, "OKBtn");
            QVERIFY(dialog.isVisible());
            QVERIFY(inner.TakeTexts().first().contains("bereits vorhanden"));
            name.setText("Schacht 2");
            inner.Answer([=](QWidget& settings) {
                dynamic_cast<TNqForm&>(settings).SetModalResult(resultOfSettings);
            });
            Click(dialog, "OKBtn");
            // When the settings are cancelled the dialog may still be open, and DoEdit would then
            // wait for good.
            if (dialog.isVisible())
                dialog.close();
        });
        return setup.DoEdit({});
    };
    // The cancelled round comes first and leaves the name empty, so the second round meets the
    // same suggested name.
    QVERIFY(!edit(ModalCancel));
    QCOMPARE(setup.SetupName, "");
    QVERIFY(edit(ModalOk));
    QCOMPARE(setup.SetupName, "Schacht 2");
}

void TValueDialogsTest::TurnALabel()
{
    TNqLabel label("Text");
    // Angles are brought into the range from 0 up to 359: -90 becomes 270, and 720, two full
    // turns, becomes 0.
    label.SetAngle(-90);
    QCOMPARE(label.GetAngle(), 270);
    QVERIFY(!label.IsAutoSize());
    label.SetAngle(720);
    QCOMPARE(label.GetAngle(), 0);
    label.SetShadowStyle(TShadowStyle::RaisedShadow);
    TLabelEffects effects = label.GetEffects();
    // Changing one effect of a ready-made shadow style means that the style no longer applies, so
    // it is reported as Custom.
    effects.shadowColor = Qt::red;
    label.SetEffects(effects);
    QCOMPARE(label.GetShadowStyle(), TShadowStyle::Custom);

    // Upwards, the text is higher than wide, and stands at the side where its alignment wants it.
    label.resize(200, 200);
    // A shadow would be counted as ink below and enlarge the measured rectangle.
    label.SetShadowStyle(TShadowStyle::None);
    label.setAlignment(Qt::AlignRight | Qt::AlignBottom);
    label.SetAngle(90);
    const QImage image = label.grab().toImage();
    // Starts as a null rectangle, which |= ignores, and grows to enclose the pixels that differ
    // from the corner at (0, 0). That corner is background, as the text stands at the lower right.
    QRect ink;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (image.pixelColor(x, y) != image.pixelColor(0, 0))
                ink |= QRect(x, y, 1, 1);
    QVERIFY(ink.height() > ink.width());
    QVERIFY(ink.left() > image.width() / 2 && ink.top() > image.height() / 2);

    TPenWidthCombo widths;
    widths.AddWidth("7");
    // A text that is no number counts as a width of 1.
    widths.AddWidth("x");
    QCOMPARE(widths.PenWidthOf(0), 7);
    QCOMPARE(widths.PenWidthOf(1), 1);
}

// The moc output is included after this because a class with Q_OBJECT that is defined in a source
// file needs its meta code in the same translation unit.
ORVANE_TEST(TValueDialogsTest)
#include "value_dialogs_test.moc"
