/*
 * Opens the dialogs for texts, sorting, grouping, assembly rules and sheet matching, operates
 * their controls by name and checks what reaches the property. EditAndConfirm() covers the usual
 * path: it runs a function on the open dialog, presses OK and returns once the dialog has closed,
 * so values collected by reference are complete by then. A dialog opened from another one gets its
 * own scripted windows, created just before the click that opens it. Checks on controls stand
 * inside these functions, since the dialog is gone afterwards.
 */
#include "interface/grid/string_grid.h"
#include "layout_editors/layout_editors_keys.h"
#include "layout_editors/test_layouts.h"

class TTextDialogsTest : public QObject
{
    Q_OBJECT

private slots:
    void OfferWhatTheLayoutKnows();
    void StoreTheLanguageOfAField();
    void TakeValuesFromAssembliesAbove();
    void KeepANeutralTextInAllLanguages();
    void FormatSeveralFields();
    void SortByFields();
    void SortTheTableOfContentsByItself();
    void ShowAnExampleOfTheGrouping();
    void EditTheRulesForAssemblies();
    void MatchSheetsByAField();

private:
    // Each call adds a new section with a page and a text, so a test gets an untouched text
    // although the layouts are shared. The layout keeps the nodes; only a reference is handed out.
    TPrintPropertyTextData& AddText(TPrintConfigBase& layout)
    {
        return layout.Add<TPrintSection>().Add<TPrintPage>().Add<TPrintDataTextObject>().Text;
    }

    // Shared by the tests of this class, including the configuration, so what one test writes
    // there is still set in those after it.
    TEditorSession m_session;
};

// Goes by the item's data, because the position of a kind depends on the layout. A failing QVERIFY
// returns only from this function, not from the test.
static void ChooseKind(const QWidget& dialog, int kind)
{
    auto& kinds = ControlOf<QComboBox>(dialog, "ComboArtX");
    QVERIFY(kinds.findData(kind) >= 0);
    kinds.setCurrentIndex(kinds.findData(kind));
}

// The data of the entry, not its position: it stands at index 3 for the order, 4 for the parts
// list and 5 for the catalogue.
constexpr int formattedText = 4;

void TTextDialogsTest::OfferWhatTheLayoutKnows()
{
    // Reads the data of the entries in the order shown, so the comparisons below check the
    // sequence as well as the choice.
    const auto offered = [&](TPrintConfigBase& layout) {
        QList<int> kinds;
        EditAndConfirm(AddText(layout), [&](QWidget& dialog) {
            auto& box = ControlOf<QComboBox>(dialog, "ComboArtX");
            for (int i = 0; i < box.count(); ++i)
                kinds += box.itemData(i).toInt();
        });
        return kinds;
    };
    QCOMPARE(offered(m_session.order), QList<int>({3, 0, 1, formattedText}));
    QCOMPARE(offered(m_session.partsList), QList<int>({3, 0, 1, 2, formattedText}));
    QCOMPARE(offered(m_session.catalogue), QList<int>({3, 0, 5, 1, 2, formattedText}));
}

void TTextDialogsTest::StoreTheLanguageOfAField()
{
    TPrintPropertyTextData& text = AddText(m_session.catalogue);
    text.Fields = {{TTextDataKind::DatabaseField, "MAT.M_BESTNR"}};
    EditAndConfirm(text, [](QWidget& dialog) {
        auto& language = ShownControl<QComboBox>(dialog, "ComboSprache");
        // The language can be chosen only for some fields: not for MAT.M_BESTNR, but for
        // MAT.M_TEXTNR. The dialog has to notice this while the name is being typed.
        QVERIFY(!language.isEnabled());
        auto& field = ShownControl<QLineEdit>(dialog, "EditDataBase");
        field.selectAll();
        QTest::keyClicks(&field, "MAT.M_TEXTNR");
        QVERIFY(language.isEnabled());
        language.setCurrentIndex(1);
        // setCurrentIndex() does not emit activated(), which Qt reserves for a choice by the user,
        // so it is sent by hand.
        emit language.activated(1);
    });
    QCOMPARE(text.Fields.front().Name, "MAT.M_TEXTNR");
    // Index 1 is stored as \"2\". The second dialog has to turn that back into index 1.
    QCOMPARE(text.Fields.front().Language, "2");
    EditAndConfirm(text, [](QWidget& dialog) {
        QCOMPARE(ShownControl<QComboBox>(dialog, "ComboSprache").currentIndex(), 1);
    });
}

void TTextDialogsTest::TakeValuesFromAssembliesAbove()
{
    TPrintPropertyTextData& text = AddText(m_session.catalogue);
    text.Fields = {{TTextDataKind::DatabaseField, "MAT.M_BESTNR"}};
    EditAndConfirm(text, [](QWidget& dialog) {
        ShownControl<QCheckBox>(dialog, "CheckBoxAusRoot").click();
        // The settings dialog runs inside the click on ButtonEinstellungen, so its answer must be
        // ready before that.
        TScriptedWindows windows;
        windows.Answer([](QWidget& settings) {
            Click(settings, "RadioButtonEbene");
            TypeNumber(settings, "SpinEditEbene", "3");
            Click(settings, "OKBtn");
        });
        ShownControl<QPushButton>(dialog, "ButtonEinstellungen").click();
    });
    const TPrintConfigDataFromHigherLevel threeAbove = {true, THigherLevel::LevelsAbove, 3};
    QVERIFY(text.Fields.front().HigherLevel == threeAbove);
    EditAndConfirm(text, [](QWidget& dialog) {
        auto& field = ShownControl<QLineEdit>(dialog, "EditDataBase");
        field.selectAll();
        QTest::keyClicks(&field, "IMAGES.I_BLATT");
        // This field cannot be taken from a higher level: the box is disabled, and the setting
        // made above must not stay active behind it.
        QVERIFY(!ShownControl<QCheckBox>(dialog, "CheckBoxAusRoot").isEnabled());
    });
    QVERIFY(!text.Fields.front().HigherLevel.Active);
}

void TTextDialogsTest::KeepANeutralTextInAllLanguages()
{
    TPrintPropertyTextData& text = AddText(m_session.partsList);
    // A neutral text is one text for all languages. Once it is edited for a single language it has
    // to be split up, without the others losing what they had.
    text.SetValueType(TPrintPropertyTextData::neutral);
    text.Format = "Seite";
    EditAndConfirm(text, [](QWidget& dialog) {
        // The named control only passes the focus on; the keys must go to the widget that receives
        // it.
        QTest::keyClicks(ControlOf<QWidget>(dialog, "SprachEditStatic").focusProxy(), "X");
    });
    QCOMPARE(text.ValueType, TPrintPropertyTextData::runLanguage);
    int changed = 0;
    for (const QString& language : m_session.config.GetViewerLanguages()) {
        QVERIFY(text.GetText({}, language).contains("Seite"));
        // The comparison adds 1 for each language whose text is no longer plain \"Seite\". Only
        // the one shown in the editor may have got the X.
        changed += text.GetText({}, language) != "Seite";
    }
    QCOMPARE(changed, 1);
}

void TTextDialogsTest::FormatSeveralFields()
{
    TPrintPropertyTextData& text = AddText(m_session.order);
    EditAndConfirm(text, [](QWidget& dialog) {
        ChooseKind(dialog, formattedText);
        auto& list = ControlOf<QListWidget>(dialog, "ListBoxFields");
        // The search is limited to this panel, because the page for a single field has controls of
        // the same names.
        const auto& panel = ControlOf<QWidget>(dialog, "PanelFormatField");
        for (const QString& name : QStringList{"A.A", "B.B", "C.C"}) {
            Click(dialog, "ButtonNew");
            QTest::keyClicks(&ControlOf<QLineEdit>(panel, "EditDataBase"), name);
        }
        // The placeholder counts from 1, so row 2 shows %3.
        QCOMPARE(list.item(2)->text(), "%3 :C.C");
        // The field added last is selected, so C moves up past B. Deleting row 0 then removes A
        // and leaves C, B.
        Click(dialog, "ButtonOben");  // A C B
        list.setCurrentRow(0);
        Click(dialog, "ButtonDelete");
        // Deleting selects no neighbour, so there is no field to show and the panel hides until a
        // row is chosen.
        QCOMPARE(list.currentRow(), -1);
        QVERIFY(!panel.isVisible());
        list.setCurrentRow(1);
        QCOMPARE(ControlOf<QLineEdit>(panel, "EditDataBase").text(), "B.B");
    });
    QCOMPARE(text.GetFieldCount(), 2);
    QCOMPARE(text.GetField(0).Name, "C.C");
    QCOMPARE(text.GetField(1).Name, "B.B");
}

void TTextDialogsTest::SortByFields()
{
    // Must be written before the dialog opens. Nothing is typed later, so the name \"Farbe\" found
    // at the end can only come from this category.
    m_session.config.WriteString(keys::PartPropertyCategories + "\\Category0\\Key", "Farbe");
    TPrintPropertySort& sort = m_session.catalogue.StichWortSort;
    const auto edit = [&](int result) {
        TScriptedWindows windows;
        windows.Answer([&](QWidget& dialog) {
            Click(dialog, "ButtonNew");
            auto& kind = ControlOf<QComboBox>(dialog, "ComboArt");
            // Fixed text is not offered here: being the same for each entry, it could not put them
            // in order.
            QCOMPARE(kind.findData(int(TTextDataKind::FixedText)), -1);
            ChooseItem(dialog, "ComboArt", kind.findData(int(TTextDataKind::PartProperty)));
            dynamic_cast<TNqForm&>(dialog).SetModalResult(result);
        });
        return sort.DoEdit({});
    };
    // Cancelling comes first, while the list is still empty: the field added in the dialog must
    // not have reached the property.
    QVERIFY(!edit(ModalCancel));
    QVERIFY(sort.Fields.empty());
    QVERIFY(edit(ModalOk));
    QCOMPARE(sort.GetField(0).Name, "Farbe");
}

void TTextDialogsTest::SortTheTableOfContentsByItself()
{
    TPrintPropertySortInhalt& sort = m_session.catalogue.InhaltSort;
    EditAndConfirm(sort, [](QWidget& dialog) {
        auto& button = ControlOf<QPushButton>(dialog, "ButtonModuleSort");
        // The contents follow the sorting of the assemblies at first, so there are no fields of
        // their own to edit. Clicking the box ends that and enables the button.
        QVERIFY(!button.isEnabled());
        Click(dialog, "CheckBoxAsModules");
        TScriptedWindows windows;
        windows.Answer([](QWidget& fields) {
            Click(fields, "ButtonNew");
            Click(fields, "OKBtn");
        });
        button.click();
    });
    QVERIFY(!sort.SameAsBaugruppe);
    QCOMPARE(sort.SortObject.GetFieldCount(), 1);
}

void TTextDialogsTest::ShowAnExampleOfTheGrouping()
{
    TPrintPropertyGrouping& grouping = m_session.catalogue.StichWortGrouping;
    EditAndConfirm(grouping, [](QWidget& dialog) {
        const auto& example = ControlOf<QLabel>(dialog, "LabelBeispiel");
        // The example stays empty until grouping is switched on, and is then renewed with each
        // change.
        QCOMPARE(example.text(), "");
        ControlOf<QGroupBox>(dialog, "cb_Enabled").setChecked(true);
        QCOMPARE(example.text(), "1, 2, 3, 4, 5, 6, 7, 8, 9");
        ControlOf<QGroupBox>(dialog, "cb_LimitValues").setChecked(true);
        TypeNumber(dialog, "EditMaxValues", "3");
        // The dots stand for the values cut off by the limit. With a limit of 0 nothing else is
        // left, and 0 is stored as it is.
        QCOMPARE(example.text(), "1, 2, 3...");
        TypeNumber(dialog, "EditMaxValues", "0");
        QCOMPARE(example.text(), "...");

        TScriptedWindows windows;
        windows.Answer([](QWidget& fields) {
            Click(fields, "ButtonNew");
            TScriptedWindows pickers;
            // The third dialog in a row: grouping, its fields, and the list of database fields.
            // That list must offer at least one row.
            pickers.Answer([](QWidget& picker) {
                QVERIFY(ControlOf<TNqStringGrid>(picker).RowCount() > 0);
                dynamic_cast<TNqForm&>(picker).SetModalResult(ModalCancel);
            });
            Click(fields, "ButtonDataBase");
            Click(fields, "OKBtn");
        });
        Click(dialog, "ButtonFields");
    });
    QVERIFY(grouping.Enabled && grouping.LimitNumValues);
    QCOMPARE(grouping.MaxNumValues, 0);
    // Cancelling the picker only leaves the new field without a choice; the field itself remains.
    QCOMPARE(grouping.Fields.GetFieldCount(), 1);
}

void TTextDialogsTest::EditTheRulesForAssemblies()
{
    TPrintPropertyModuleFilterList& rules = m_session.catalogue.NichtAufzuloesendeTypen;
    // The rule starts with HideModule set, the state in which the choice about page numbers is
    // open.
    rules.Elements = {{.Value = "Alt", .HideModule = true}};
    EditAndConfirm(rules, [](QWidget& dialog) {
        const auto& pageNumbers = ControlOf<QCheckBox>(dialog, "cb_UseSubModulsForPageNo");
        QVERIFY(pageNumbers.isEnabled());
        Click(dialog, "cb_HideModule");
        // An assembly that is shown always uses its subordinate ones for the page number, so the
        // box is ticked and locked. The stored rule must agree with it.
        QVERIFY(!pageNumbers.isEnabled() && pageNumbers.isChecked());
        // The clicks after this go to the new rule, while the first one keeps its value and the
        // changes made so far.
        Click(dialog, "ButtonNew");
        Click(dialog, "rb_WithoutImages");
        // This kind of rule goes by missing drawings and needs no type.
        QVERIFY(!ControlOf<QComboBox>(dialog, "ComboType").isEnabled());
    });
    QCOMPARE(rules.GetCount(), 2);
    QCOMPARE(rules.GetElement(0).Value, "Alt");
    QVERIFY(!rules.GetElement(0).HideModule && rules.GetElement(0).UseSubModulesForPageNo);
    QCOMPARE(rules.GetElement(1).FilterFunction, TModuleFilterFunction::WithoutDrawings);
}

void TTextDialogsTest::MatchSheetsByAField()
{
    auto& matching = m_session.partsList.Add<TPrintDataObjectStkListeViewerSection>().UseImageIndex;
    EditAndConfirm(matching, [](QWidget& dialog) {
        ControlOf<QGroupBox>(dialog, "GroupBoxEnabled").setChecked(true);
        QVERIFY(!ControlOf<QLineEdit>(dialog, "EditField").isVisible());
        // The value of the enumeration serves as the index, so the entries of the box must be in
        // the same order. Only this kind shows the field.
        ChooseItem(dialog, "ComboBoxTyp", int(TSheetMatching::BySheetIndex));
        QVERIFY(ControlOf<QLineEdit>(dialog, "EditField").isVisible());
        ControlOf<QLineEdit>(dialog, "EditField").setText("KATALOG.K_POS");
        ChooseItem(dialog, "ComboBoxTyp", 0);
    });
    QVERIFY(matching.Value.Enabled);
    QCOMPARE(matching.Value.Field, "KATALOG.K_POS");  // though it was hidden in the end
}

ORVANE_TEST(TTextDialogsTest)
#include "text_dialogs_test.moc"
