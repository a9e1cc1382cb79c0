/*
 * Checks the value types behind a printed page without printing one: frames, page sizes, unit and
 * colour conversion, and the placing of rectangles. Lengths are in tenths of a millimetre. Frames
 * and sizes are changed step by step, because what they keep from an earlier kind matters. The
 * docking tests place several objects in one manager, so the rectangles expected later depend on
 * the calls before them.
 */
#include "printing/print_geometry.h"

#include "layouts/layout_manager.h"
#include "layouts/stored_colors.h"
#include "support/test_runner.h"

class TPrintGeometryTest : public QObject
{
    Q_OBJECT

private slots:
    void FrameKeepsSidesByKind();
    void NamedSizeStaysAsUserDefinedOne();
    void ConvertsUnitsAndColors();
    void KeepsRectangleInside();
    void DocksAtAllSides();
    void DockedObjectsGetOnlyWhatIsLeft();
};

void TPrintGeometryTest::FrameKeepsSidesByKind()
{
    TPrintFrame frame;
    frame.SetKind(TPrintFrameKind::AllSides);
    frame.SetLineWidth(3);
    frame.SetKind(TPrintFrameKind::UserDefined);
    const TPrintFrame before = frame;
    frame.SetLineWidth(5);
    // The switch to UserDefined kept the sides of AllSides with width 3; the later width 5 changes
    // neither them nor the result of Equals.
    QCOMPARE(frame.sides[TPrintFrame::Bottom], (TPrintFrame::TSide{true, 3}));
    QVERIFY(frame.Equals(before));

    frame.Clear();
    QVERIFY(frame.Equals({}));
    QCOMPARE(frame.lineWidth, 5);
}

void TPrintGeometryTest::NamedSizeStaysAsUserDefinedOne()
{
    TPageSizeValue size;
    size.SetType(TPageSizeType::A3);
    size.SetType(TPageSizeType::UserDefined);
    size.SetWidth(2500);
    // The height of 4200 is still that of A3.
    QCOMPARE(QSizeF(size.GetWidth(), size.GetHeight()), QSizeF(2500, 4200));
}

void TPrintGeometryTest::ConvertsUnitsAndColors()
{
    QCOMPARE(ToDisplayUnit(TMassSystem::Inch, 100), 0.3937);
    QCOMPARE(FromDisplayUnit(TMassSystem::Centimetre, 2.5), 250);

    // Red is in the lowest byte: 0xFF, 0x80 and 0x00 give 255, 128 and 0.
    QCOMPARE(ColorFromStored(0x0080FF), QColor(255, 128, 0));
    QCOMPARE(ColorFromStored(int(0xFF000005)), QColor(Qt::white));
    QCOMPARE(ColorFromStoredName("$00FF0000"), QColor(0, 0, 255));
    QCOMPARE(ColorFromStoredName("clNavy"), QColor(0, 0, 128));
    QCOMPARE(ColorFromStoredName("clWindowText"), QColor(Qt::black));
    QCOMPARE(ColorFromStoredName("clNothing"), QColor(Qt::black));
}

void TPrintGeometryTest::KeepsRectangleInside()
{
    const QRectF clip(100, 100, 500, 300);
    // Moved, not cut: left goes from 50 to 100, and top from 350 to 300 so that the bottom ends at
    // 400.
    QCOMPARE(KeepInside({50, 350, 200, 100}, clip), QRectF(100, 300, 200, 100));
    QCOMPARE(KeepInside({200, 0, 900, 900}, clip), clip);
}

void TPrintGeometryTest::DocksAtAllSides()
{
    TPrintLayoutManager manager({1000, 2000});
    const auto place = [&](TPrintAnchor anchor) {
        const TPrintPosition position = {.x = 7, .y = 9, .width = 100, .height = 200, .anchor = anchor};
        // Preview has to come first, since Place takes up the room. If the two differ, the empty
        // rectangle makes the comparison fail.
        const QRectF foreseen = manager.Preview(position).GetRect();
        return manager.Place(position, false).GetRect() == foreseen ? foreseen : QRectF();
    };
    QCOMPARE(place(TPrintAnchor::None), QRectF(7, 9, 100, 200));
    QCOMPARE(place(TPrintAnchor::Top), QRectF(0, 0, 1000, 200));
    // The undocked object ends at 9 + 200, lower than the docked one at 200.
    QCOMPARE(manager.GetUsedHeight(), 209);
    QCOMPARE(place(TPrintAnchor::Left), QRectF(0, 200, 100, 1800));
    QCOMPARE(place(TPrintAnchor::Bottom), QRectF(100, 1800, 900, 200));
    QCOMPARE(place(TPrintAnchor::Right), QRectF(900, 200, 100, 1600));
    QCOMPARE(place(TPrintAnchor::Top), QRectF(100, 200, 800, 200));
}

void TPrintGeometryTest::DockedObjectsGetOnlyWhatIsLeft()
{
    const TPrintPosition top = {.height = 500, .anchor = TPrintAnchor::Top};
    const TPrintPosition bottom = {.height = 100, .anchor = TPrintAnchor::Bottom};
    for (const bool useLimit : {false, true}) {
        TPrintLayoutManager manager;
        manager.Init(1000, 300, 450);
        QCOMPARE(manager.Place(top, useLimit).height, useLimit ? 450 : 300);
        QCOMPARE(manager.Place(bottom, useLimit).height, 0);
        // Without the limit, 300 of the 450 are taken.
        QCOMPARE(manager.GetAvailableHeight(top), useLimit ? 0 : 150);
        QCOMPARE(manager.GetAvailableHeight({.y = 50}), 400);
    }
}

ORVANE_TEST(TPrintGeometryTest)
#include "print_geometry_test.moc"
