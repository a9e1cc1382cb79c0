/*
 * Shows JT models in an embedded 3-D viewer and ties their parts to hotspots. The base class runs
 * the load and calls PlayerLoaded when it has succeeded; it takes the candidates for hotspots from
 * ListParts and lets Shows decide which of them belong to a link. A pick goes the other way: the
 * viewer's signal reaches Pick, which climbs to the nearest part with a hotspot and reports that
 * one. m_currentPart and m_previousPart carry the state from one signal to the next, and
 * SelectInModel sets them anew when the selection comes from outside.
 */
#include "imaging/jt_gear.h"

#include "foundation/text/text.h"
#include "imaging/detail_windows.h"
#include "interface/forms/control_tools.h"

#include <QCoreApplication>
#include <QKeyEvent>

namespace {

constexpr int firstView = 6;

// One list for every gear of this class, since the base keeps only a reference to it. With a list
// per gear, two JT files could load at once.
QList<TModelGear*> jtLoadQueue;

}  // namespace

TNqJTGear::TNqJTGear(QWidget* parent)
    : TModelGear(jtLoadQueue,
                 capThreeD | capExtraFunctions | capHideParts | capMeasure | capSelectComplete |
                     capDetailWindow,
                 parent)
{}

TModelPlayer* TNqJTGear::CreatePlayer()
{
    TWebViewer3D* viewer = jtViewerSource.Create(this);
    if (viewer)
        connect(viewer, &TWebViewer3D::PartKeysSelected, this, &TNqJTGear::Pick);
    else
        ShowViewerMissingNotice("!!JT-Viewer", jtViewerSource.downloadUrl, "Tellmar JT-Installer");
    return viewer;
}

void TNqJTGear::PlayerLoaded()
{
    // Part numbers of the model before must not survive, or Pick could fall back on them in the
    // new one.
    m_currentPart = m_previousPart = 0;
    Viewer().ShowAllParts(true);
    Viewer().SetView(firstView);
}

// The list begins below the assemblies that hold nothing but one other assembly.
TModelGear::TListedParts TNqJTGear::ListParts() const
{
    QString basePath;
    TModelParts parts = Viewer().Children(Viewer().Root());
    // If the root holds only A, A only B, and B two parts, the path becomes A, then B below it,
    // and the list begins with the two parts. A single part without children ends the loop and is
    // listed itself.
    while (parts.size() == 1 && !Viewer().Children(parts.first()).isEmpty()) {
        basePath = AppendToModelPath(basePath, Viewer().Name(parts.first()));
        parts = Viewer().Children(parts.first());
    }
    TListedParts list;
    ListLevel(parts, basePath, options.linkSource.importLevel, list);
    return list;
}

// Puts each part before its children. Level 1 lists just the given parts, level 2 their children
// too; 0 or less still lists the given ones.
void TNqJTGear::ListLevel(const TModelParts& parts, const QString& basePath, int level,
                          TListedParts& list) const
{
    for (const TModelPart part : parts) {
        const QString path = AppendToModelPath(basePath, Viewer().Name(part));
        list.append({part, path, PathFromRoot(part), GetLinkValueRaw(part)});
        if (level > 1)
            ListLevel(Viewer().Children(part), path, level - 1, list);
    }
}

QString TNqJTGear::GetLinkValueRaw(TModelPart part) const
{
    return UsesCustomProperty() ? Viewer().Properties(part).GetValueDefault(options.linkSource.key, {})
                                : Viewer().Name(part);
}

QString TNqJTGear::PathFromRoot(TModelPart part) const
{
    QStringList names;
    for (; part > 0; part = Viewer().Parent(part))
        names.prepend(Viewer().Name(part));
    return TrimWide(names.join(u'\n'));
}

// The two paths differ when the root has a name.
bool TNqJTGear::Shows(const TListedPart& part, const TGearLink&, const TLinkInfo& info) const
{
    if (!info.path)
        return false;
    const QString path = TrimWide(*info.path);
    return part.path == path || part.storedPath == path;
}

void TNqJTGear::SelectInModel(const TModelParts& parts)
{
    // The caller holds m_selecting meanwhile, so Pick ignores the signals that these calls may
    // cause.
    Viewer().ClearSelection();
    for (const TModelPart part : parts)
        Viewer().Select(part);
    m_currentPart = parts.isEmpty() ? 0 : parts.last();
    m_previousPart = 0;
}

// The viewer reports the empty selection before each new one. Several parts at once are no pick of a part:
// the one before stays.
void TNqJTGear::Pick(const TModelParts& parts)
{
    // m_selecting is set while the program itself changes the selection or reports a pick; signals
    // that arrive then are no new picks.
    if (m_selecting || !IsLoaded())
        return;
    if (parts.isEmpty())
        m_previousPart = m_currentPart;
    // With part 4 current, a click on 7 first brings the empty list: 4 becomes the previous part
    // and 0 the current one. Then {7} gives 7, whereas {7, 8} gives 4 again.
    const TModelPart picked = parts.size() > 1 ? m_previousPart : parts.value(0);
    m_currentPart = picked;
    while (m_currentPart > 0 && !LinkOfPart(m_currentPart))
        m_currentPart = Viewer().Parent(m_currentPart);

    if (picked > 0) {
        // Clearing and selecting may make the viewer signal again. The flag falls back at the end
        // of this block, and ReportPick raises it anew for itself.
        const QScopedValueRollback selecting(m_selecting, true);
        Viewer().ClearSelection();
        // With dmSelectComplete the part that owns the hotspot is marked, otherwise just the piece
        // that was picked.
        Viewer().Select(m_currentPart > 0 && GetDisplayMode() & dmSelectComplete ? m_currentPart : picked);
    }
    SetCurrentLink(LinkOfPart(m_currentPart));
    // Fetched before the report, whose receiver may unload the gear. After it no member is
    // touched, and the pointer is null if the viewer is gone.
    const QPointer viewer(Player());
    ReportPick(GetLinkAtCursor());
    TrySetFocus(viewer);
}

bool TNqJTGear::HideSelectedParts()
{
    SetSelectedPartsVisible(false);
    return true;
}

void TNqJTGear::SetSelectedPartsVisible(bool visible)
{
    if (!IsLoaded())
        return;
    for (const TModelPart part : Viewer().SelectedParts())
        Viewer().SetPartVisible(part, visible);
    Viewer().Redraw();
}

TModelDetailWindow* TNqJTGear::CreateDetailWindow()
{
    TWebViewer3D* viewer = jtViewerSource.Create(nullptr);
    return viewer ? new TfrmJTDetailWindow(*viewer, this) : nullptr;
}

void TNqJTGear::ShowPickInDetailWindow(TModelDetailWindow& window)
{
    if (m_currentPart > 0)
        static_cast<TfrmJTDetailWindow&>(window).ShowPart(Viewer().Name(m_currentPart));
}

// The viewer's own menu is about the part on which ours was opened.
QPoint TNqJTGear::OwnMenuPosition() const { return m_lastRightClick.value_or(TModelGear::OwnMenuPosition()); }

void TNqJTGear::contextMenuEvent(QContextMenuEvent* event)
{
    // The position is in the gear's coordinates and fits the viewer as well, because the base lets
    // the viewer fill the whole gear.
    m_lastRightClick = event->pos();
    event->ignore();
}

// The viewer keeps all keys to itself, also the shortcuts of the window around it.
bool TNqJTGear::eventFilter(QObject* watched, QEvent* event)
{
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
    // Passes on only keys pressed with Ctrl, and only those meant for the viewer itself. The
    // parent gets a clone, because postEvent takes ownership of its event and this one still
    // belongs to Qt.
    if (isKey && watched == Player() && parentWidget())
        if (const auto* key = static_cast<QKeyEvent*>(event); key->modifiers() & Qt::ControlModifier)
            QCoreApplication::postEvent(parentWidget(), key->clone());
    return TModelGear::eventFilter(watched, event);
}
