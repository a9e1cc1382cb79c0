/*
 * Puts a model player into a tool window and limits the view to chosen parts. LoadFile starts the
 * loading; the show methods hand their work to WhenOpen, which runs it at once on an open model or
 * else keeps it until the player reports Finished. Only the newest request is kept, and LoadFile
 * drops it, so a request for a new file must follow that call. One derived window looks parts up
 * in the player's tree, the other passes names to its viewer.
 */
#include "imaging/detail_windows.h"

#include "interface/forms/form_building.h"

#include <QEvent>
#include <QVBoxLayout>

namespace {

TMapStrToStr XvlDetailParameters()
{
    TMapStrToStr parameters;
    parameters.SetValue("AutoRotate", "0");
    parameters.SetValue("drawComment", "off");
    parameters.SetValue("Options", "EventAlways(GroupPick|GroupOver|GroupOut); MenuCameraChange(on)");
    return parameters;
}

}  // namespace

TModelDetailWindow::TModelDetailWindow(TModelPlayer& player, const TMapStrToStr& ownParameters, QWidget* gear)
    : m_player(player),
      m_ownParameters(ownParameters)
{
    // The flags keep it a window of its own, although the gear becomes its parent and deletes it.
    setParent(gear, Qt::Tool | Qt::WindowStaysOnTopHint);
    setAttribute(Qt::WA_ShowWithoutActivating);  // the keys stay with the parts list
    SetCaption("!!Detailansicht");
    MakeTightLayout<QVBoxLayout>(this)->addWidget(&player);

    // When loading ends without an open model, the request stays pending until another one or a
    // new file replaces it.
    connect(&player, &TModelPlayer::Finished, this, [this] {
        if (!m_player.IsOpen())
            return;
        emit Opened();
        // Emptied before the call, so that the request runs once even if Finished comes again
        // during it.
        if (m_pending)
            std::exchange(m_pending, {})();
    });
}

void TModelDetailWindow::LoadFile(const QString& fileName, const TMapStrToStr& parameters)
{
    // The window's own parameters are set last, so they win over the caller's of the same name.
    TMapStrToStr all = parameters;
    for (const auto& [name, value] : m_ownParameters)
        all.SetValue(name, value);
    // Cleared before opening, or a request meant for the former file could run on the new one.
    m_pending = {};
    m_player.Open(fileName, all);
}

void TModelDetailWindow::WhenOpen(std::function<void()> show)
{
    if (m_player.IsOpen())
        show();
    else
        m_pending = std::move(show);
}

bool TModelDetailWindow::event(QEvent* event)
{
    const bool result = TNqForm::event(event);
    if (event->type() == QEvent::Move || event->type() == QEvent::Resize)
        emit Placed();
    else if (event->type() == QEvent::Close)
        emit Closed();
    return result;
}

TfrmXvlDetailWindow::TfrmXvlDetailWindow(TXVL3Player& player, QWidget* gear)
    : TModelDetailWindow(player, XvlDetailParameters(), gear),
      m_player(player)
{
    connect(&player, &TXVL3Player::GroupPicked, this, [this] { m_player.ResetPick({}); });
}

void TfrmXvlDetailWindow::ShowPart(const QString& name, const QString& path)
{
    const QStringList names = SplitModelPath(path);
    // The search runs only once the model is open, as there are no parts to find before; hence the
    // copies of name and names. A path takes precedence, and one that leads nowhere isn't tried
    // again by name.
    const auto find = [this, name, names] {
        TModelPart part = 0;
        if (!names.isEmpty())
            part = FindByPath(names);
        else if (!name.isEmpty())
            part = FindByName(m_player.AllGroups() + m_player.AllShells(), name);
        return part ? TModelParts{part} : TModelParts();
    };
    ShowOnly(find, names.join(u'\n'));
}

void TfrmXvlDetailWindow::ShowNamedGroups(const QStringList& names)
{
    const auto find = [this, names] {
        TModelParts groups = m_player.AllGroups();
        // Every group with one of the names stays, so several of the same name are all shown.
        groups.removeIf([&](TModelPart group) { return !names.contains(m_player.Name(group)); });
        return groups;
    };
    ShowOnly(find, {});
}

void TfrmXvlDetailWindow::ShowWholeModel()
{
    WhenOpen([this] { m_player.FitView(); });
}

void TfrmXvlDetailWindow::ShowOnly(const std::function<TModelParts()>& find, const QString& path)
{
    WhenOpen([this, find, path] {
        // Redrawing is off while parts are hidden and shown, to spare the user the steps between.
        // If nothing is found, all parts stay hidden.
        m_player.SetRedraw(false);
        m_player.ShowAllParts(false);
        m_player.ClearSelection();
        for (const TModelPart part : find())
            m_player.ShowPart(part, path, true);
        m_player.SetRedraw(true);
        m_player.FitView();
    });
}

TModelPart TfrmXvlDetailWindow::FindByPath(const QStringList& names) const
{
    // For the names A and B, A is sought among the top groups and B among the children of A. A
    // missing step gives 0, not the deepest group reached.
    TModelPart group = 0;
    for (const QString& name : names) {
        group = FindByName(group ? m_player.Children(group) : m_player.TopGroups(), name);
        if (!group)
            break;
    }
    return group;
}

TModelPart TfrmXvlDetailWindow::FindByName(const TModelParts& parts, const QString& name) const
{
    const auto found =
        std::ranges::find_if(parts, [&](TModelPart part) { return m_player.Name(part) == name; });
    return found == parts.end() ? 0 : *found;
}

TfrmJTDetailWindow::TfrmJTDetailWindow(TWebViewer3D& viewer, QWidget* gear)
    : TModelDetailWindow(viewer, {}, gear),
      m_viewer(viewer)
{}

void TfrmJTDetailWindow::ShowNamedParts(const QStringList& names)
{
    WhenOpen([this, names] {
        // Hiding everything first keeps parts of an earlier call from remaining in view.
        m_viewer.ShowAllParts(false);
        for (const QString& name : names)
            m_viewer.ShowPartsNamed(name);
        m_viewer.FitView();
    });
}
