/*
 * Checks how the application's style and its own widgets look and react: palette and icon theme,
 * wheel, opened lists, Enter on buttons, splitters, HTML beside plain text, messages and scrolling
 * forms. Most tests show real widgets, send them input and then read state or geometry. Some
 * effects come only through the event loop, which is why those checks wait.
 */
#include "interface/style/looks.h"

#include "interface/forms/message_text.h"
#include "interface/forms/scrolling_rows.h"
#include "interface/style/html_renderer.h"
#include "interface/style/style.h"
#include "support/test_runner.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPainter>
#include <QPushButton>
#include <QSpinBox>
#include <QTextBlock>
#include <QTimer>
#include <QVBoxLayout>

class TLooksTest : public QObject
{
    Q_OBJECT

private slots:
    void FollowsDarkDesktop();
    void WheelChangesOnlyNumbersWithTheFocus();
    void WhatIsTypedIntoAnOpenedListFindsTheFirstRow();
    void AnOpenedListIsAsWideAsItsTexts();
    void EnterClicksTheButtonWithTheFocus();
    void SplitterIsGrabbedBesideItsLine();
    void HtmlStandsOnBaselineOfPlainText();
    void MessageHasHeadline_data();
    void MessageHasHeadline();
    void ScrolledFieldShowsWithItsMessage();
};

void TLooksTest::FollowsDarkDesktop()
{
    QCOMPARE(QIcon::themeName(), "breeze");
    // A palette built from black stands for that of a dark desktop; polishing lets the style
    // replace it by its own dark one.
    QPalette ofDesktop(Qt::black);
    QApplication::style()->polish(ofDesktop);
    QApplication::setPalette(ofDesktop);
    // A failing check leaves the function at once, so the light palette for the later tests is
    // restored by a guard.
    const auto restore = qScopeGuard([] { QApplication::setPalette(MakePalette(false)); });
    QCOMPARE(QApplication::palette().base(), MakePalette(true).base());
    QTRY_COMPARE(QIcon::themeName(), "breeze-dark");
}

void TLooksTest::WheelChangesOnlyNumbersWithTheFocus()
{
    QWidget form;
    QSpinBox number;
    QComboBox language;
    language.addItems({"DE", "EN"});
    auto* layout = new QVBoxLayout(&form);
    layout->addWidget(&number);
    layout->addWidget(&language);
    number.setValue(5);
    form.show();
    QVERIFY(QTest::qWaitForWindowActive(&form));
    const auto turnOver = [&](const QWidget& control) {
        QTest::mouseMove(form.windowHandle(), control.geometry().center());
        const QPoint place = control.geometry().center();
        QWheelEvent wheel(place, form.mapToGlobal(place), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
        // Marked as coming from the window system and sent to the window, the event takes the path
        // of a real wheel through the application and not straight to a control.
        QSpontaneKeyEvent::setSpontaneous(&wheel);
        qApp->notify(form.windowHandle(), &wheel);
    };
    // One step down takes the number from 5 to 4 only while it has the focus. The list stays at DE
    // both times, with the focus and without it.
    number.setFocus();
    turnOver(language);
    turnOver(number);
    QCOMPARE(language.currentText(), "DE");
    QCOMPARE(number.value(), 4);
    language.setFocus();
    turnOver(number);
    turnOver(language);
    QCOMPARE(language.currentText(), "DE");
    QCOMPARE(number.value(), 4);
}

void TLooksTest::WhatIsTypedIntoAnOpenedListFindsTheFirstRow()
{
    QComboBox box;
    box.addItems({"Hill Farm", "Hill Top", "Pump"});
    box.setCurrentIndex(-1);
    box.show();
    // From the second row on, an earlier choice is current. In the last round that is row 0, and a
    // search that began behind it would end at "Hill Top", row 1.
    for (const auto& [typed, found] :
         {std::pair<QString, int>("Hill", 0), {"Pump", 2}, {"Hill", 0}, {"Hill", 0}}) {
        box.showPopup();
        // Keys sent before the opened list is active could be lost.
        QVERIFY(QTest::qWaitForWindowActive(box.view()->window()));
        QTest::keyClicks(box.view(), typed);
        QTest::keyClick(box.view(), Qt::Key_Return);
        QCOMPARE(box.currentIndex(), found);
    }
}

void TLooksTest::AnOpenedListIsAsWideAsItsTexts()
{
    QComboBox box;
    box.setFixedWidth(120);
    box.addItems({"Pump", "City hospital, north wing, steriliser lid seals"});
    box.show();
    box.showPopup();
    const QAbstractItemView& list = *box.view();
    QVERIFY(list.viewport()->width() >= list.sizeHintForColumn(0));
    // The box is only 120 wide, so the list has to outgrow it, but by no more than its text needs;
    // the 20 leave room for the frame.
    QVERIFY(list.window()->width() <= list.sizeHintForColumn(0) + 20);
}

void TLooksTest::EnterClicksTheButtonWithTheFocus()
{
    QWidget page;
    QPushButton button(&page);
    page.show();
    int clicks = 0;
    connect(&button, &QPushButton::clicked, &page, [&] { ++clicks; });
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Space, Qt::Key_A})
        QTest::keyClick(&button, key);
    // Return, Enter and Space click the button, the letter does not.
    QCOMPARE(clicks, 3);
    QMenu menu;
    menu.addAction("Delete");
    button.setMenu(&menu);
    bool wasOpen = false;
    // The button runs its menu in an event loop of its own, so the key click below returns only
    // once the menu is closed. The timer must therefore be set before it and fires inside that
    // loop.
    QTimer::singleShot(0, &menu, [&] { wasOpen = menu.close(); });
    QTest::keyClick(&button, Qt::Key_Return);
    QVERIFY(wasOpen);
    QCOMPARE(clicks, 3);
}

void TLooksTest::SplitterIsGrabbedBesideItsLine()
{
    TSplitter splitter;
    splitter.addWidget(new QWidget);
    splitter.addWidget(new QWidget);
    splitter.resize(400, 100);
    splitter.show();
    // The widths 100 and 299 leave one pixel of the 400 for the line, so the second widget starts
    // at 101.
    splitter.setSizes({100, 299});
    QCOMPARE(splitter.widget(1)->x(), 101);
    // The handle reaches over its neighbours, at least four pixels to either side of the line at
    // 100.
    for (const int x : {96, 104})
        QVERIFY(splitter.handle(1)->geometry().contains(x, 50));
}

void TLooksTest::HtmlStandsOnBaselineOfPlainText()
{
    THtmlRenderer renderer;
    // An odd and an even height, because centring halves what is left over and the two ways of
    // painting might round it differently.
    for (const int height : {31, 32}) {
        const auto painted = [&](const QString& text) {
            QImage image(100, height, QImage::Format_RGB32);
            image.fill(Qt::white);
            QPainter painter(&image);
            renderer.Paint(painter, image.rect(), text,
                           {.font = QApplication::font(), .color = Qt::black, .linkColor = {}});
            return image.copy();
        };
        QCOMPARE(painted("<html><span>H</span></html>"), painted("H"));
    }
}

void TLooksTest::MessageHasHeadline_data()
{
    QTest::addColumn<QString>("message");
    QTest::addColumn<QString>("headline");
    const auto row = [](const char* name, const QString& headline, const QString& rest) {
        // The message is put together from both parts, and the headline alone is what must come
        // out bold.
        QTest::newRow(name) << headline + rest << headline;
    };
    row("one sentence", "Speichern?", "");
    row("two", "Die Filter wurden aktiviert.", " Beibehalten?");
    row("a blank before the mark", "Commander avec la date d'aujourd'hui ?", " Sinon, c'est une copie.");
    // The dots of short forms end no sentence, so the whole text is the headline.
    row("short forms", "Pos. Nr. 5 fehlt, z. B. Dichtung", "");
    row("lines", "Es fehlen:", "\r\na.svg");
    // With 250 characters and no end of a sentence, nothing is made bold.
    row("too long", "", QString("sehr ").repeated(50));
}

void TLooksTest::MessageHasHeadline()
{
    QFETCH(const QString, message);
    TMessageText text;
    // A second message replaces the first, so neither its text nor its bold type may remain.
    text.SetMessage("Vorher");
    text.SetMessage(message);
    const QTextFragment first = text.document()->begin().begin().fragment();
    // The first stretch of equal format is the headline if it is bold; otherwise there is none,
    // which the empty string stands for.
    QTEST(first.charFormat().font().bold() ? first.text() : QString(), "headline");
}

void TLooksTest::ScrolledFieldShowsWithItsMessage()
{
    auto* rows = new QVBoxLayout;
    QList<QLineEdit*> fields;
    QList<QLabel*> messages;
    for (int i = 0; i < 4; ++i) {
        rows->addWidget(fields.emplaceBack(new QLineEdit));
        rows->addWidget(messages.emplaceBack(new QLabel("Bitte ausfüllen")));
        SetTextKind(*messages[i], TTextKind::Error);
        messages[i]->hide();
    }
    TScrollingRows area(*rows);
    // Too low for four fields and their messages, so the area has to scroll.
    area.resize(300, 100);
    area.show();
    QVERIFY(QTest::qWaitForWindowActive(&area));
    const auto isSeen = [](const QWidget* part) {
        // The visible region leaves out what the scrolling area clips, so it equals the whole
        // rectangle only when no part is hidden.
        return part->visibleRegion().boundingRect() == part->rect();
    };

    fields[2]->setFocus();
    // The message appears after its field got the focus, so the area must scroll once more, and
    // far enough to show both.
    messages[2]->show();
    messages[3]->show();
    QTRY_VERIFY(isSeen(messages[2]) && isSeen(fields[2]));
    fields[3]->setFocus();  // its message is there already
    QTRY_VERIFY(isSeen(messages[3]) && isSeen(fields[3]));
}

ORVANE_TEST(TLooksTest)
#include "looks_test.moc"
