#include "interface/forms/control_tools.h"

#include "interface/forms/form.h"
#include "support/test_runner.h"

#include <QLabel>
#include <QLineEdit>
#include <QSpinBox>
#include <QTabWidget>
#include <QVBoxLayout>

class TFormToolsTest : public QObject
{
    Q_OBJECT

private slots:
    void TabOrderFollowsPositions();
    void ClosedOrderCanBeReadButNotChanged();
    void FormTitleIsWithoutFile();
    void HostMessageHidesItsControl();
};

void TFormToolsTest::TabOrderFollowsPositions()
{
    TNqForm form;
    QList<QWidget*> expected = {new QLineEdit, new QSpinBox, new QLineEdit, new QLineEdit};
    auto* group = new QWidget;
    auto* row = new QHBoxLayout(group);
    auto* layout = new QVBoxLayout(&form);
    layout->addWidget(expected[3]);
    row->addWidget(expected[2]);
    row->insertWidget(0, expected[1]);
    row->insertWidget(0, expected[0]);
    for (int place : {2, 1})
        row->insertWidget(place, new QLabel("bis"));
    layout->insertWidget(0, group);

    SortTabOrderByPosition(form);
    form.show();
    expected[0]->setFocus();
    for (QWidget* control : expected) {
        QCOMPARE(form.focusWidget(), control);
        QTest::keyClick(control, Qt::Key_Tab);
    }
}

void TFormToolsTest::ClosedOrderCanBeReadButNotChanged()
{
    QWidget window;
    auto* pages = new QTabWidget(&window);
    auto* address = new QWidget;
    auto* name = new QLineEdit(address);
    auto* amount = new QWidget;
    auto* total = new QLineEdit(amount);
    pages->addTab(address, "Adresse");
    pages->addTab(amount, "Summe");
    window.show();

    DisableControlsExcept(window, {amount});
    QVERIFY(!name->isEnabled());
    QVERIFY(total->isEnabled());
    for (int page : {1, 0}) {
        QTest::mouseClick(pages->tabBar(), Qt::LeftButton, {}, pages->tabBar()->tabRect(page).center());
        QCOMPARE(pages->currentIndex(), page);
    }
}

void TFormToolsTest::FormTitleIsWithoutFile()
{
    TNqForm form;
    form.SetCaption("Katalog - " + QCoreApplication::applicationFilePath());
    QCOMPARE(GetFormTitle(&form), "Katalog");
    form.SetCaption("Katalog - Bagger");
    QCOMPARE(GetFormTitle(&form), "Katalog - Bagger");
    const QLabel label("Menge");
    QCOMPARE(GetFormTitle(&label), "Menge");
}

void TFormToolsTest::HostMessageHidesItsControl()
{
    const QPointer<QLabel> hosted(new QLabel("Zeichnung"));
    {
        const auto form = CreateHostMessageForm("Laden...", true, hosted);
        QVERIFY(form->isVisible() && hosted->isVisible());
        QCOMPARE(qobject_cast<QLabel*>(form->childAt(hosted->geometry().center()))->text(), "Laden...");
    }
    QVERIFY(!hosted);
}

ORVANE_TEST(TFormToolsTest)
#include "control_tools_test.moc"
