/*
 * Builds the actions that operate one image viewer and keeps their visibility, enabled state and
 * check marks in step with it. Construction sorts them into a list for a bar and one for a menu,
 * and records which capabilities each needs. A triggered action calls the viewer first and then
 * Refresh, which reads the state back, so the viewer decides and the actions mirror it. Only the
 * current part's key and the permission to focus are kept here. Zoom changes take a shorter path
 * through ShowZoom, which moves the slider without setting the zoom again.
 */
#include "imaging/drawing_tools.h"

#include "imaging/flat_view.h"
#include "imaging/image_viewer.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QActionGroup>
#include <QComboBox>
#include <QSlider>
#include <QWidgetAction>

TDrawingTools::TDrawingTools(TNqImgViewer& viewer, QObject* parent) : QObject(parent), m_viewer(viewer)
{
    // These three must run before the first Refresh, which uses the slider, the animation box and
    // several actions without testing them for null. Their order is also the order in the bar.
    MakeZoomTools();
    MakeModelTools();
    MakeAnimationTools();
    connect(&viewer, &TNqImgViewer::ZoomChanged, this, &TDrawingTools::ShowZoom);
    connect(&viewer, &TNqImgViewer::DetailWindowClosed, this, &TDrawingTools::Refresh);
    Refresh();
}

QAction* TDrawingTools::Add(QList<QAction*>& place, QAction* action, TGearCapabilities needed)
{
    place << action;
    // The needs are keyed by the action, so one that is added to both bar and menu has to name the
    // same capabilities each time: the later entry replaces the earlier.
    m_needs[action] = needed;
    return action;
}

QAction* TDrawingTools::MakeAction(const QString& name, const QString& picture, const QString& caption,
                                   const std::function<void(bool)>& run)
{
    const QIcon icon = picture.isEmpty() ? QIcon() : GetNamedPicture(picture);
    auto* action = Named(name, new QAction(icon, caption, this));
    // Qt emits triggered for a user's choice but not for setChecked, so Refresh can set check
    // marks without running the commands again.
    connect(action, &QAction::triggered, this, [this, run](bool checked) {
        run(checked);
        Refresh();
    });
    return action;
}

QAction* TDrawingTools::MakeControl(const QString& name, QWidget* control, const QString& hint)
{
    control->setObjectName(name);
    control->setToolTip(hint);
    auto* action = new QWidgetAction(this);
    // The action takes ownership of the control. A default widget can stand in only one container
    // at a time, unlike the plain actions.
    action->setDefaultWidget(control);
    return action;
}

QAction* TDrawingTools::MakeSwitch(const QString& name, const QString& picture, const QString& caption,
                                   TDisplayModeBit bit)
{
    QAction* action = MakeAction(name, picture, caption, [this, bit](bool on) {
        // Changes one bit of the current mode and hands the whole set back, so the other switches
        // keep theirs.
        m_viewer.SetDisplayMode(m_viewer.GetDisplayMode().setFlag(bit, on));
        if (bit == dmFocusSelected)
            m_viewer.FocusSelectedPart(on);
    });
    action->setCheckable(true);
    m_switches[action] = bit;
    return action;
}

void TDrawingTools::MakeZoomTools()
{
    // Empty needs mark these as tools for flat drawings: Refresh hides them as soon as the gear
    // reports 3-D.
    const auto add = [this](QAction* action) { return Add(m_barActions, action, {}); };
    m_zoomOut =
        add(MakeAction("ZoomOut", "imgZoomMinus", "!!Verkleinern", [this](bool) { ZoomBy(1 / zoomStep); }));

    m_slider = new QSlider(Qt::Horizontal);
    m_slider->setFixedWidth(Scaled(84));
    add(MakeControl("ZoomSlider", m_slider, "!!Vergrößerung"));
    connect(m_slider, &QSlider::valueChanged, this, [this](int position) {
        // Reads the range when the slider moves, because ShowZoom adapts it to the largest zoom of
        // the drawing.
        m_viewer.SetZoom(SliderPositionToZoom(m_slider->minimum(), m_slider->maximum(), position));
    });

    m_zoomIn = add(MakeAction("ZoomIn", "imgZoomPlus", "!!Vergrößern", [this](bool) { ZoomBy(zoomStep); }));
    add(MakeAction("ZoomFit", "ImgOriginalSize", "!!Ganze Zeichnung zeigen",
                   [this](bool) { m_viewer.SetZoom(100); }));

    const auto chooseTool = [this](TMouseTool tool) {
        // Releasing either tool falls back to the hand. Pressing one releases the other without
        // triggering it, so only the pressed action sets the tool.
        return [this, tool](bool on) { m_viewer.SetMouseTool(on ? tool : TMouseTool::Hand); };
    };
    QAction* rectangle = add(MakeAction("MouseZoom", "imgMouseZoom", "!!Ausschnitt mit der Maus aufziehen",
                                        chooseTool(TMouseTool::ZoomRectangle)));
    m_hand =
        add(MakeAction("Pan", "imgPan", "!!Verschieben mit Übersichtsfenster", chooseTool(TMouseTool::Hand)));
    auto* tools = new QActionGroup(this);
    tools->setExclusionPolicy(QActionGroup::ExclusionPolicy::ExclusiveOptional);
    for (QAction* tool : {rectangle, m_hand})
        tools->addAction(tool)->setCheckable(true);
}

void TDrawingTools::MakeModelTools()
{
    Add(m_barActions,
        MakeSwitch("SemiTransparent", "ImgSemiTrans", "!!Andere Teile durchscheinend zeigen",
                   dmSemiTransparent),
        capSemiTransparent);
    Add(m_barActions, MakeSwitch("FocusPart", "ImgFocus", "!!Gewähltes Teil heranholen", dmFocusSelected),
        capFocusPart);
    m_hidePart = MakeAction("HidePart", "ImgHideSelected", "!!Gewähltes Teil ausblenden", [this](bool hide) {
        if (hide)
            m_viewer.HideSelectedParts();
        else
            m_viewer.ShowSelectedParts();
    });
    m_detailWindow = MakeAction("DetailWindow", "imgUndock", "!!Detailansicht",
                                [this](bool show) { m_viewer.ShowDetailWindow(show); });
    Add(m_barActions, m_hidePart, capHideParts)->setCheckable(true);
    Add(m_barActions, m_detailWindow, capDetailWindow)->setCheckable(true);

    Add(m_menuActions, m_hidePart, capHideParts);
    Add(m_menuActions,
        MakeAction("ShowAllParts", {}, "!!Alle Teile einblenden", [this](bool) { m_viewer.ShowAllParts(); }),
        capHideParts);
    Add(m_menuActions, MakeSwitch("SelectComplete", {}, "!!Ganze Baugruppen wählen", dmSelectComplete),
        capSelectComplete);
    Add(m_menuActions, MakeSwitch("Measure", {}, "!!Messen", dmMeasure), capMeasure);
    Add(m_menuActions, MakeSwitch("Comments", {}, "!!Kommentare zeigen", dmComments), capComments);
    Add(m_menuActions,
        MakeAction("ExtraFunctions", {}, "!!Weitere Funktionen...",
                   [this](bool) { m_viewer.ShowExtraFunctions(); }),
        capExtraFunctions);
}

void TDrawingTools::MakeAnimationTools()
{
    const TGearCapabilities animated = capAnimation | capAnimationStop;
    m_animations = new QComboBox;
    m_animations->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    m_animationChoice =
        Add(m_barActions, MakeControl("Animations", m_animations, "!!Animation wählen"), animated);
    // activated comes only from the user's choice, so refilling the box in ShowAnimations starts
    // nothing.
    connect(m_animations, &QComboBox::activated, &m_viewer, &TNqImgViewer::SelectAnimation);

    const auto add = [this](const QString& name, const QString& caption, TAnimationCommand command,
                            TGearCapabilities needed) {
        const auto run = [this, command](bool) { m_viewer.AnimationCommand(command); };
        // The picture's name follows from the action's: "AnimBack" shows "ImgAnimBack". Renaming
        // an action therefore changes its picture too.
        Add(m_barActions, MakeAction(name, "Img" + name, caption, run), needed);
    };
    add("AnimBack", "!!Animation rückwärts abspielen", TAnimationCommand::Reverse, animated);
    add("AnimStop", "!!Zum Anfang der Animation", TAnimationCommand::Stop, capAnimationStop);
    add("AnimPause", "!!Animation anhalten", TAnimationCommand::Pause, animated);
    add("AnimPlay", "!!Animation abspielen", TAnimationCommand::Play, animated);
}

void TDrawingTools::AllowFocusPart(bool allow)
{
    m_allowsFocusPart = allow;
    Refresh();
}

void TDrawingTools::SetCurrentPart(const QString& key)
{
    m_currentPart = key;
    Refresh();
}

void TDrawingTools::Refresh()
{
    // Works on a copy: focusing is withheld here until the host allows it, whatever the gear can
    // do.
    TGearCapabilities has = m_viewer.GetCapabilities();
    if (!m_allowsFocusPart)
        has.setFlag(capFocusPart, false);
    // Must come before the loop, which counts the entries of the box.
    ShowAnimations();
    for (const auto& [action, needed] : m_needs.asKeyValueRange()) {
        const bool hasNoChoice = action == m_animationChoice && m_animations->count() < 2;
        // One of the needed capabilities is enough. With capAnimationStop alone the stop button
        // shows, and the animation box too, provided it has at least two entries.
        action->setVisible(needed ? has.testAnyFlags(needed) && !hasNoChoice : !has.testFlag(capThreeD));
        action->setEnabled(m_viewer.IsLoaded());
    }
    for (const auto& [action, bit] : m_switches.asKeyValueRange())
        action->setChecked(m_viewer.GetDisplayMode().testFlag(bit));
    // Without a current part nothing counts as hidden, and the button is up.
    m_hidePart->setChecked(!m_currentPart.isEmpty() && !m_viewer.IsPartVisible(m_currentPart));
    m_detailWindow->setChecked(m_viewer.IsDetailWindowVisible());
    ShowZoom();
}

void TDrawingTools::ShowAnimations()
{
    QStringList shown;
    for (int index = 0; index < m_animations->count(); ++index)
        shown << m_animations->itemText(index);
    // A player that is busy names none.
    const QStringList names = m_viewer.GetAnimationNames();
    // Refills the box only when the names differ, which keeps the user's choice otherwise. An
    // empty answer is believed only from a gear without animation.
    if (names != shown && (!names.isEmpty() || !m_viewer.GetCapabilities().testFlag(capAnimation))) {
        m_animations->clear();
        m_animations->addItems(names);
    }
}

void TDrawingTools::ZoomBy(double factor)
{
    // Never goes below the whole drawing: a factor of 0.5 at zoom 150 gives 75, which is raised to
    // 100.
    m_viewer.SetZoom(std::max(100, qRound(m_viewer.GetZoom() * factor)));
}

void TDrawingTools::ShowZoom()
{
    const int zoom = m_viewer.GetZoom();
    const int largest = m_viewer.GetMaxZoom();
    m_zoomOut->setEnabled(m_viewer.IsLoaded() && zoom > 100);
    m_zoomIn->setEnabled(m_viewer.IsLoaded() && zoom < largest);

    // Both a new range and a new value could emit valueChanged, which would set the zoom again
    // from a rounded position.
    const QSignalBlocker blocker(m_slider);
    m_slider->setRange(100, largest);
    m_slider->setPageStep(largest / 10);
    m_slider->setSingleStep(largest / 50);
    // Many positions give one zoom: the handle stays where the hand has put it.
    if (SliderPositionToZoom(100, largest, m_slider->value()) != zoom)
        m_slider->setValue(ZoomToSliderPosition(100, largest, zoom));
}
