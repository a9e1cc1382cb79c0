/*
 * Drives the drawing viewer through its actions, slider and menus, and checks that these follow
 * what the gear can do and what the owner has supplied. A sample drawing is written once as a PNG;
 * before each case a fresh form is shown and loads it, so no case sees the tools or zoom of
 * another. Actions are looked up by object name, which makes these names part of what the cases
 * rely on. Layout and loading that finish later are awaited, while results due at once are checked
 * directly.
 */
#include "imaging/drawing_viewer_form.h"

#include "foundation/files/file_tools.h"
#include "imaging/gear_classes.h"
#include "imaging/image_viewer.h"
#include "imaging/pan_window.h"
#include "imaging/raster_view.h"
#include "interface/style/looks.h"
#include "support/test_runner.h"
#include "test_drawings.h"

#include <QClipboard>
#include <QSlider>

namespace {

// Claims abilities for which the form has tools of their own, so that these can be checked without
// a real model.
class TGearWithCapabilities : public TNqGearDll
{
public:
    explicit TGearWithCapabilities(QWidget* parent) : TNqGearDll(parent)
    {
        m_capabilities = capThreeD | capSemiTransparent | capFocusPart | capAnimation;
    }
};

QStringList VisibleActions(const QWidget& holder)
{
    QStringList names;
    for (const QAction* action : holder.actions()) {
        // Actions without an object name are left out; the rest keep the order of their holder.
        if (action->isVisible() && !action->objectName().isEmpty())
            names << action->objectName();
    }
    return names;
}

const QStringList zoomTools = {"ZoomOut", "ZoomIn", "ZoomFit", "MouseZoom", "Pan"};

}  // namespace

class TDrawingViewerFormTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { WriteTextToFile(m_file, ToPng(MakeDrawing())); }
    void init();
    void SliderAndViewFollowEachOther();
    void OverviewComesWithEachDrawing();
    void ToolsFollowTheGear();
    void ToolsAndEntriesGoToTheOwner();
    void OffersPrintingOnlyToAListener();
    void CopiesByKey();
    void SaysWhenTheDrawingIsMissing();
    void CornerButtonsReport();

private:
    // Requires that the form holds an action of this name.
    QAction& Action(const QString& name) const { return *m_form->findChild<QAction*>(name); }

    QTemporaryDir m_folder;
    // Built from m_folder, which therefore has to be declared first.
    const QString m_file = m_folder.filePath("pump.png");
    std::unique_ptr<TFormBaseImageViewer> m_form;
};

void TDrawingViewerFormTest::init()
{
    m_form = std::make_unique<TFormBaseImageViewer>();
    m_form->resize(600, 500);
    m_form->show();
    m_form->LoadDrawingFile(m_file);
}

void TDrawingViewerFormTest::SliderAndViewFollowEachOther()
{
    auto* slider = m_form->findChild<QSlider*>("ZoomSlider");
    QVERIFY(!Action("ZoomOut").isEnabled());
    // The slider is not linear in the zoom: its middle, 3050 between 100 and 6000, gives 379. The
    // rounded zoom must not shift the slider in return.
    slider->setValue(3050);
    QCOMPARE(m_form->GetZoom(), 379);
    QCOMPARE(slider->value(), 3050);
    TurnWheel(*m_form->ImageViewer().Gear(), {9, 9}, 40);
    QCOMPARE(slider->value(), 6000);
    // One step divides by 1.25, 6000 to 4800. Loading with false keeps that zoom, while the
    // default goes back to 100.
    Action("ZoomOut").trigger();
    m_form->LoadDrawingFile(m_file, false);
    QCOMPARE(m_form->GetZoom(), 4800);
    m_form->LoadDrawingFile(m_file);
    QCOMPARE(slider->value(), 100);
}

void TDrawingViewerFormTest::OverviewComesWithEachDrawing()
{
    Action("Pan").trigger();
    m_form->LoadDrawingFile(m_file);
    QCOMPARE(m_form->findChildren<TfrmGearPanWindow*>().size(), 1);
    QTRY_VERIFY(m_form->findChild<TfrmGearPanWindow*>()->isVisible());
    Action("MouseZoom").trigger();
    QVERIFY(!m_form->findChild<TfrmGearPanWindow*>());
    QCOMPARE(m_form->ImageViewer().Options().mouseTool, TMouseTool::ZoomRectangle);
    // Switching the rectangle off returns to the hand, the tool chosen before it.
    Action("MouseZoom").trigger();
    QCOMPARE(m_form->ImageViewer().Options().mouseTool, TMouseTool::Hand);
}

void TDrawingViewerFormTest::ToolsFollowTheGear()
{
    // Direct children only, since the image viewer holds a bar of the same type for its corner
    // buttons.
    const TBar& bar = *m_form->findChild<TBar*>({}, Qt::FindDirectChildrenOnly);
    QCOMPARE(VisibleActions(bar), zoomTools);
    RegisterGearClass("MODEL", {.create = [](QWidget* parent) { return new TGearWithCapabilities(parent); }});
    QFile stream(m_file);
    QVERIFY(stream.open(QIODevice::ReadOnly));
    m_form->LoadDrawingStream(&stream, true, "MODEL");
    QCOMPARE(VisibleActions(bar), QStringList({"SemiTransparent", "AnimBack", "AnimPause", "AnimPlay"}));
    m_form->AllowFocusPartButton(true);
    Action("FocusPart").trigger();
    Action("SemiTransparent").trigger();
    // Turning semi-transparency on and off again has to lead back to the focus mode set before,
    // not to the plain display.
    Action("SemiTransparent").trigger();
    QCOMPARE(m_form->ImageViewer().Gear()->GetDisplayMode(), dmFocusSelected);
}

void TDrawingViewerFormTest::ToolsAndEntriesGoToTheOwner()
{
    auto bar = std::make_unique<QToolBar>();
    QMenu menu;
    for (const QString& name : QStringList{"first", "last"}) {
        bar->addAction(name)->setObjectName(name);
        menu.addAction(name)->setObjectName(name);
    }
    m_form->SetExternalToolbar(bar.get(), bar->actions().first());
    // A second call with the same bar must not add the tools twice.
    m_form->SetExternalToolbar(bar.get(), bar->actions().first());
    QCOMPARE(VisibleActions(*bar), QStringList("first") + zoomTools + QStringList("last"));
    QTRY_COMPARE(m_form->ImageViewer().y(), 0);
    // The outer bar goes away before the form is told, and the form's own tools have to come back
    // all the same.
    bar.reset();
    m_form->SetExternalToolbar(nullptr);
    QTRY_VERIFY(m_form->findChild<QSlider*>("ZoomSlider")->isVisible());

    m_form->AttachGearMenu(menu, 1);
    QContextMenuEvent click(QContextMenuEvent::Mouse, {9, 9}, {9, 9});
    QApplication::sendEvent(m_form->ImageViewer().Gear(), &click);
    QVERIFY(menu.isVisible());
    QCOMPARE(VisibleActions(menu), QStringList({"first", "SaveAsPicture", "last"}));
}

void TDrawingViewerFormTest::OffersPrintingOnlyToAListener()
{
    QMenu& menu = *m_form->ImageViewer().GetPopupMenu();
    emit menu.aboutToShow();
    QCOMPARE(VisibleActions(menu), QStringList({"Copy", "SaveAsPicture"}));

    QImage printed;
    connect(m_form.get(), &TFormBaseImageViewer::PrintSectionRequested,
            [&](const QImage& image) { printed = image; });
    m_form->SetZoom(800);
    // The entries are worked out as the menu opens, so the signal is sent again now that someone
    // listens.
    emit menu.aboutToShow();
    Action("PrintSection").trigger();
    // The section is rendered far wider than the 600 pixels of the form.
    QCOMPARE(printed.width(), 4000);
}

void TDrawingViewerFormTest::CopiesByKey()
{
    const auto press = [this] {
        QGuiApplication::clipboard()->clear();
        m_form->ImageViewer().setFocus();
        QTest::keyClick(m_form->windowHandle(), Qt::Key_C, Qt::ControlModifier);
        return !QGuiApplication::clipboard()->image().isNull();
    };
    QVERIFY(QTest::qWaitForWindowActive(m_form.get()));
    QVERIFY(press());
    QMenu menu;
    m_form->AttachGearMenu(menu, 0);  // without an entry for it
    QVERIFY(!press());
}

void TDrawingViewerFormTest::SaysWhenTheDrawingIsMissing()
{
    const auto* notice = m_form->findChild<TEmptyNotice*>();
    QVERIFY(!notice->isVisible());
    m_form->LoadDrawingFile(m_folder.filePath("missing.tif"));
    QVERIFY(notice->isVisible() && !Action("ZoomIn").isEnabled());
    // An empty name asks for no drawing, so nothing is missing.
    m_form->LoadDrawingFile({});
    QVERIFY(!notice->isVisible());

    QBuffer damaged;
    damaged.setData("<svg");
    damaged.open(QIODevice::ReadOnly);
    m_form->ImageViewer().SetAsyncLoading(true);
    m_form->LoadDrawingStream(&damaged, true, "SVG");
    // With loading in the background, the failure is not yet known when the call returns.
    QVERIFY(!notice->isVisible());
    QTRY_VERIFY(notice->isVisible());
}

void TDrawingViewerFormTest::CornerButtonsReport()
{
    const TBar& corner = *m_form->ImageViewer().findChild<TBar*>();
    QSignalSpy tags(m_form.get(), &TFormBaseImageViewer::PluginButtonClicked);
    // Removes the plug-in buttons from within the click of one of them, which the form has to
    // survive.
    connect(m_form.get(), &TFormBaseImageViewer::PluginButtonClicked, m_form.get(),
            &TFormBaseImageViewer::HidePluginButtons);
    m_form->ShowNoteButton(true);
    m_form->AddPluginButton({}, "CAD", 7);
    QWidget* button = corner.widgetForAction(corner.actions().last());
    QTRY_VERIFY(button->isVisible());
    QTest::mouseClick(button, Qt::LeftButton);
    QCOMPARE(tags, QList<QVariantList>({{7}}));
    // Only the note button is left; hiding it as well hides the bar.
    QCOMPARE(corner.actions().size(), 1);
    m_form->ShowNoteButton(false);
    QVERIFY(!corner.isVisible());
}

ORVANE_TEST(TDrawingViewerFormTest)
#include "drawing_viewer_form_test.moc"
