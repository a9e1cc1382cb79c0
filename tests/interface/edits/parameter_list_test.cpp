/*
 * Checks TNqParamListBoxEx, a list whose rows are HTML with links: href names a parameter, the
 * link text is its value and class picks the editor. Return or a click on a link opens the editor,
 * and Return there takes the value. For a new value the list emits OnParamSelect and then
 * OnParamChanged, which init records in m_changes, so that a test can compare both calls and their
 * order. The owner's callbacks may change the value or even refill the list on the way.
 */
#include "interface/edits/parameter_list.h"

#include "interface/edits/float_spin_edit.h"
#include "interface/forms/message_dialogs.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QComboBox>
#include <QDateEdit>
#include <QLineEdit>
#include <QToolButton>

class TParameterListTest : public QObject
{
    Q_OBJECT

private slots:
    // The expected numbers have a decimal comma, so the default locale must be German before the
    // first list is made.
    void initTestCase() { QLocale::setDefault(QLocale("de_DE")); }
    void cleanupTestCase() { QLocale::setDefault(QLocale::system()); }
    void init();
    void FindsValuesByName();
    void ClickOpensEditorOnLink();
    void UnchangedValueStays_data();
    void UnchangedValueStays();
    void KeyboardReachesEveryLink();
    void ChoosesFromList();
    void CommandSeesTypedValue();
    void OwnerMayAskAndFillListAnew();

private:
    void Type(const QString& text);

    std::unique_ptr<TNqParamListBoxEx> m_list;
    // OnParamSelect adds "row name: value" and OnParamChanged adds "row name: before > value".
    QStringList m_changes;
};

void TParameterListTest::init()
{
    // A new list for each test, since the tests set callbacks and connect slots that must not
    // reach the next one.
    m_list = std::make_unique<TNqParamListBoxEx>();
    m_changes.clear();
    connect(m_list.get(), &TNqParamListBoxEx::OnParamSelect,
            [this](int row, const QString& name, const QString& value) {
                m_changes += QString("%1 %2: %3").arg(row).arg(name, value);
            });
    connect(m_list.get(), &TNqParamListBoxEx::OnParamChanged,
            [this](int row, const QString& name, const QString& before, const QString& value) {
                m_changes += QString("%1 %2: %3 > %4").arg(row).arg(name, before, value);
            });
    m_list->show();
    QVERIFY(QTest::qWaitForWindowActive(m_list.get()));
}

// Into the editor, then Enter, which must not reach the default button of a dialog.
void TParameterListTest::Type(const QString& text)
{
    QTest::keyClicks(m_list->focusWidget(), text);
    // The event is sent by hand because keyClick doesn't tell whether it was accepted. An ignored
    // Return would go on to the parent widgets.
    QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, "\r");
    QApplication::sendEvent(m_list->focusWidget(), &enter);
    QVERIFY(enter.isAccepted());
    // The editor may close only after control is back in the event loop, so this waits for the
    // list to get the focus.
    QTRY_COMPARE(m_list->focusWidget(), m_list.get());
}

void TParameterListTest::FindsValuesByName()
{
    // Tags come in either case, an attribute contains a ">", and one name begins with the other;
    // none of this may confuse the search.
    m_list->addItems({"Position", "<A HREF=\"Width2\">1</A> × <a props=\"a>b\" href=\"Width\">1</a>"});
    // The name is found in any case, and the line end after the value is dropped.
    m_list->SetParamValueByName("WIDTH", "< Ø 5 × Ж\r\n");
    // No row has this name, and the call passes without effect.
    m_list->SetParamValueByName("Height", "7");
    QCOMPARE(m_list->GetParamValue(1, "Width2"), "1");
    QCOMPARE(m_list->GetParamValue(1, "Width"), "< Ø 5 × Ж");
    QCOMPARE(m_list->GetParamValue(0, "Width"), "");
    // The text is written as numeric entities, so the "<" can't start a tag.
    QVERIFY(m_list->item(1)->text().contains("&#60;&#160;&#216;"));
    m_list->SetParamValue(1, "Width", "");
    QCOMPARE(m_list->GetParamValue(1, "Width"), "");
    // Three no-break spaces keep a link with an empty value wide enough to click, yet it reads
    // back as empty.
    QVERIFY(m_list->item(1)->text().endsWith(">&#160;&#160;&#160;</a>"));
    // A row that doesn't exist throws, whereas an unknown name in an existing row gives an empty
    // text.
    QVERIFY_THROWS_EXCEPTION(std::out_of_range, m_list->GetParamValue(2, "Width"));
    QVERIFY_THROWS_EXCEPTION(std::out_of_range, m_list->SetParamValue(-1, "Width", "1"));
}

void TParameterListTest::ClickOpensEditorOnLink()
{
    m_list->addItems({"Name: <a href=\"Name\" class=\"EDIT\">Blatt</a>",
                      "Breite: <a href=\"Width\" class=\"spin\">12.5</a> cm"});
    const QRect row = m_list->visualItemRect(m_list->item(1));
    // The link begins after "Breite: "; 20 pixels more lead into it.
    const int linkLeft = row.left() + m_list->fontMetrics().horizontalAdvance("Breite: ") + 20;
    const QPoint link(linkLeft, row.center().y());
    // This hits the row but not its link, so no editor may open.
    QTest::mouseClick(m_list->viewport(), Qt::LeftButton, {}, row.topLeft() + QPoint(10, 5));
    QVERIFY(!m_list->findChild<TNqFloatSpinEdit*>());
    QTest::mouseClick(m_list->viewport(), Qt::LeftButton, {}, link);
    const auto* editor = m_list->findChild<TNqFloatSpinEdit*>();
    QVERIFY(editor);
    QCOMPARE(editor->value(), 12.5);
    QVERIFY(editor->geometry().contains(link));
    Type("1234.25");
    // The typed point becomes the comma of the locale, while the former value is reported as it
    // was written.
    QCOMPARE(m_changes, QStringList({"1 Width: 1234,25", "1 Width: 12.5 > 1234,25"}));
    QCOMPARE(m_list->GetParamValue(1, "Width"), "1234,25");
}

void TParameterListTest::UnchangedValueStays_data()
{
    QTest::addColumn<QString>("editorClass");
    QTest::addColumn<QString>("value");
    // Typed into the editor before Enter; if empty, the editor is closed as it was opened.
    QTest::addColumn<QString>("typed");
    QTest::newRow("number with many decimals") << "SPIN"
                                               << "0.03937"
                                               << "";
    QTest::newRow("number out of range") << "SPIN"
                                         << "12"
                                         << "3000000000";
    QTest::newRow("no number") << "SPIN"
                               << "verschiedene Werte"
                               << "-";
    QTest::newRow("no date") << "DATE"
                             << "bald"
                             << "";
    QTest::newRow("text") << "EDIT"
                          << "  Blatt 1"
                          << "";
}

void TParameterListTest::UnchangedValueStays()
{
    QFETCH(const QString, editorClass);
    QFETCH(const QString, value);
    QFETCH(const QString, typed);
    m_list->addItem(QString("<a href=\"A\" class=\"%1\">?</a>").arg(editorClass));
    // Setting a value from code is no input and emits neither signal, or m_changes wouldn't be
    // empty below.
    m_list->SetParamValue(0, "A", value);
    m_list->setCurrentRow(0);
    QTest::keyClick(m_list.get(), Qt::Key_Return);
    QVERIFY(m_list->focusWidget() != m_list.get());
    Type(typed);
    // The second time a 1 is typed but dropped with Escape, which must leave the value alone too.
    QTest::keyClick(m_list.get(), Qt::Key_Return);
    QTest::keyClicks(m_list->focusWidget(), "1");
    QTest::keyClick(m_list->focusWidget(), Qt::Key_Escape);
    QCOMPARE(m_changes, QStringList());
    QCOMPARE(m_list->GetParamValue(0, "A"), value);
}

void TParameterListTest::KeyboardReachesEveryLink()
{
    m_list->addItem("<a href=\"X\" class=\"SPIN\">viele</a> <a href=\"Y\" class=\"EDIT\">b</a>");
    m_list->setCurrentRow(0);
    QTest::keyClick(m_list.get(), Qt::Key_Return);
    // The old text is no number, so the typed 0 has to count as a change even though it is a spin
    // box's usual start.
    Type("0");
    QTest::keyClick(m_list.get(), Qt::Key_Right);
    QTest::keyClick(m_list.get(), Qt::Key_Right);
    // Return opens the link that the arrow keys have reached, here Y.
    QTest::keyClick(m_list.get(), Qt::Key_Return);
    QTest::keyClicks(m_list->focusWidget(), "c");
    QTest::keyClick(m_list->focusWidget(), Qt::Key_Tab);
    // Tab takes the c and leads back to the list, not out of it.
    QCOMPARE(QApplication::focusWidget(), m_list.get());
    QCOMPARE(m_changes, QStringList({"0 X: 0", "0 X: viele > 0", "0 Y: c", "0 Y: b > c"}));
}

void TParameterListTest::CommandSeesTypedValue()
{
    m_list->addItem("<a href=\"A\" class=\"EDIT\">1</a>");
    m_list->setCurrentRow(0);
    QToolButton save(m_list.get());
    // The button takes no focus, so the editor doesn't learn of the click by losing it.
    save.setFocusPolicy(Qt::NoFocus);
    QTest::keyClick(m_list.get(), Qt::Key_Return);
    QTest::keyClicks(m_list->focusWidget(), "2");
    // The value has to be there on the press already, since a button runs its command on release.
    QTest::mousePress(&save, Qt::LeftButton);
    QCOMPARE(m_list->GetParamValue(0, "A"), "2");
}

void TParameterListTest::ChoosesFromList()
{
    // The choices of A stand in props, where quotation marks, written as entities, hold a text
    // with a blank together. B names no class and gets its choices from OnParamList.
    m_list->addItems({"<a href=\"A\" class=\"LIST\" props=\"rot,&#34;sehr blau&#34;,gelb\">rot</a>",
                      "<a href=\"B\">9</a>"});
    m_list->OnParamList = [](int, const QString&) { return QStringList{"10", "9"}; };
    // Sorts 9 before 10, by number and not by character, so Down leads from 9 to 10 below.
    m_list->paramListSorted = true;
    const auto choose = [&](int row, Qt::Key key) {
        m_list->setCurrentRow(row);
        QTest::keyClick(m_list.get(), Qt::Key_Return);
        QAbstractItemView* choices = m_list->findChild<QComboBox*>()->view();
        QTest::keyClick(choices, Qt::Key_Down);
        QTest::keyClick(choices, key);
        // The box is deleted with a delay; without the wait, the next findChild might find the old
        // one.
        QTRY_VERIFY(!m_list->findChild<QComboBox*>());
    };
    // Qt gives this warning if an editor is closed that the view no longer knows.
    QTest::failOnWarning(QRegularExpression("does not belong to this view"));
    m_list->setCurrentRow(0);
    QTest::keyClick(m_list.get(), Qt::Key_Return);
    // Changing the row while the list is open has to close the editor cleanly.
    m_list->setCurrentRow(1);
    QTRY_VERIFY(!m_list->findChild<QComboBox*>());
    choose(0, Qt::Key_Escape);
    QCOMPARE(m_list->GetParamValue(0, "A"), "rot");
    choose(0, Qt::Key_Return);
    QCOMPARE(m_list->GetParamValue(0, "A"), "sehr blau");
    choose(1, Qt::Key_Return);
    QCOMPARE(m_list->GetParamValue(1, "B"), "10");
}

void TParameterListTest::OwnerMayAskAndFillListAnew()
{
    const QString row = "<a href=\"A\" class=\"EDIT\">1</a>";
    m_list->addItem(row);
    m_list->setCurrentRow(0);
    // This changes the value itself, so opening the editor already reports 1 > 10.
    m_list->OnParamClick = [](int, const QString&, QString& value) { value += "0"; };
    // This changes only the text in the editor: it shows 10 cm, but the value stays 10.
    m_list->OnParamPrepare = [](int, const QString&, QString& value) { value += " cm"; };
    connect(m_list.get(), &TNqParamListBoxEx::OnParamSelect, [&] {
        ShowInfoMessage("Gilt ab dem nächsten Druck.");
        // Clears the list while the new value is still being reported. OnParamChanged must follow
        // all the same, with 10 > 7.
        m_list->clear();
    });
    TScriptedWindows windows;
    windows.Press(ModalOk);
    QTest::keyClick(m_list.get(), Qt::Key_Return);
    QCOMPARE(qobject_cast<QLineEdit*>(m_list->focusWidget())->text(), "10 cm");
    Type("7");
    QCOMPARE(m_changes, QStringList({"0 A: 1 > 10", "0 A: 7", "0 A: 10 > 7"}));
    QCOMPARE(m_list->count(), 0);

    m_list->addItem(row);
    m_list->setCurrentRow(0);
    // The row is gone before an editor could open, so the focus stays with the list.
    m_list->OnParamClick = [&](int, const QString&, QString&) { m_list->clear(); };
    QTest::keyClick(m_list.get(), Qt::Key_Return);
    QCOMPARE(m_list->focusWidget(), m_list.get());

    const auto fill = [&] {
        m_list->clear();
        m_list->addItem(row + "<a href=\"B\" class=\"EDIT\">2</a>");
        m_list->setCurrentRow(0);
    };
    fill();
    m_list->OnParamPrepare = nullptr;
    // The clicked row is replaced by a new one with the same links. The editor must open there, on
    // B, which Right had reached.
    m_list->OnParamClick = [&](int, const QString&, QString&) { fill(); };
    QTest::keyClick(m_list.get(), Qt::Key_Right);
    QTest::keyClick(m_list.get(), Qt::Key_Return);
    QCOMPARE(qobject_cast<QLineEdit*>(m_list->focusWidget())->text(), "2");
    QTest::keyClick(m_list->focusWidget(), Qt::Key_Escape);

    m_list->OnParamClick = [](int, const QString&, QString& value) { value += "0"; };
    // The 0 added on the click is reported as a change, and this slot then clears the list before
    // the editor is open.
    connect(m_list.get(), &TNqParamListBoxEx::OnParamChanged, m_list.get(), &QListWidget::clear);
    QTest::keyClick(m_list.get(), Qt::Key_Return);
    QCOMPARE(m_list->count(), 0);
}

ORVANE_TEST(TParameterListTest)
#include "parameter_list_test.moc"
