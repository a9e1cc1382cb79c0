// The XVL gear: its player, the display and animations.
#include "imaging/xvl_gear.h"

#include "foundation/files/file_tools.h"
#include "imaging/detail_windows.h"

#include <QGuiApplication>

namespace {

const QString userEvent = "XvlEventUser";

QList<TModelGear*> xvlLoadQueue;

// From a number 0xBBGGRR, decimal or behind a "$" hexadecimal.
QString ToHtmlColor(const QString& value)
{
    bool isNumber = false;
    // The lowest byte is red, so "$FF8000" gives red 0, green 128 and blue 255, written as
    // "#0080FF". Text that isn't a number, or a negative one, gives the palette's background.
    const int number = value.startsWith(u'$') ? value.mid(1).toInt(&isNumber, 16) : value.toInt(&isNumber);
    const QColor color = isNumber && number >= 0 ? QColor(number & 255, number >> 8 & 255, number >> 16 & 255)
                                                 : QGuiApplication::palette().base().color();
    return color.name().toUpper();
}

void ApplyPlayerProperty(TXVL3Player& player, const QString& name, const QString& value)
{
    // The top colour is sent to any version of the player, the bottom one from 8.3 on. Other names
    // have no effect here.
    if (name == "BGColorTop") {
        player.SetSetting("BGColor", ToHtmlColor(value));
    } else if (name == "BGColorBottom" && CompareVersionText(player.Version(), "8.3") >= 0) {
        player.Call(TXVL3Player::SecondBackColor, {1, ToHtmlColor(value)});
        player.Call(TXVL3Player::UseSecondBackColor, {1, 1});
    }
}

QString ProcessActionOf(TAnimationCommand command)
{
    // The number of the command is the index, so this order must follow that of TAnimationCommand,
    // and a new command needs an entry.
    static const QStringList actions = {"Reverse", "JumpOriginal", "Pause", "Play"};
    return "UEProcAct_" + actions[int(command)];
}

}  // namespace

TNqXvlGearBase::TNqXvlGearBase(QWidget* parent)
    : TModelGear(xvlLoadQueue,
                 capThreeD | capExtraFunctions | capSemiTransparent | capFocusPart | capHideParts |
                     capMeasure | capComments | capSelectComplete | capDetailWindow | capUnloadWhenHidden,
                 parent)
{
    m_measureTimer.setInterval(500);
    connect(&m_measureTimer, &QTimer::timeout, this, &TNqXvlGearBase::ForbidMeasuring);
}

void TNqXvlGearBase::ConnectPlayer(TXVL3Player& player)
{
    connect(&player, &TXVL3Player::ShellPicked, this, &TNqXvlGearBase::Pick);
    connect(&player, &TXVL3Player::ShellEntered, this, &TNqXvlGearBase::Hover);
    connect(&player, &TXVL3Player::ShellLeft, this, [this] { SetCurrentLink(nullptr); });
}

void TNqXvlGearBase::PlayerLoaded()
{
    m_pickedObject = 0;
    m_pickPath.clear();
    ApplyPlayerProperties(Xvl());
    Xvl().Call(TXVL3Player::AfterLoading, {true});

    const QStringList animations = Xvl().Animations();
    const bool isAnimated = !animations.isEmpty() || Xvl().HasAction(userEvent, "UEExecAllFwd");
    // Some models list animations, others bring actions for user events; either makes a model
    // animated. Stopping needs such an action, see AnimationCommand.
    m_capabilities.setFlag(capAnimation, isAnimated);
    m_capabilities.setFlag(capAnimationStop,
                           Xvl().HasAction(userEvent, ProcessActionOf(TAnimationCommand::Play)));
    m_animation = animations.value(0);
    // The model stands at its start, as if it had just run backwards, so RunAnimation ignores
    // Reverse until Play has been used.
    m_backwards = true;

    if (options.imageFitMode == ifmAlways || (options.imageFitMode == ifmSet && !isAnimated))
        FitView();
}

bool TNqXvlGearBase::IsPlayerBusy() const { return Xvl().Call(TXVL3Player::IsBusy, {}).toBool(); }

void TNqXvlGearBase::SetProperty(const QString& name, const QString& value)
{
    TModelGear::SetProperty(name, value);
    // Without a model the player gets nothing yet; PlayerLoaded applies the colours later, from
    // GetProperty.
    if (IsLoaded())
        ApplyPlayerProperty(Xvl(), name, value);
}

void TNqXvlGearBase::ApplyPlayerProperties(TXVL3Player& player) const
{
    for (const QString& name : QStringList{"BGColorBottom", "BGColorTop"})
        if (const auto value = GetProperty(name))
            ApplyPlayerProperty(player, name, *value);
}

void TNqXvlGearBase::ApplyDisplayMode(TDisplayMode before)
{
    const TDisplayMode mode = GetDisplayMode();
    if (mode & dmMeasure)
        m_measureTimer.stop();
    else
        m_measureTimer.start();
    Xvl().SetSemiTransparent(mode.testFlag(dmSemiTransparent));
    // Done on a change alone, since FocusSelectedPart also fits the view: any other switch of the
    // mode would otherwise lose the user's zoom.
    if ((mode ^ before) & dmFocusSelected)
        FocusSelectedPart(mode.testFlag(dmFocusSelected));
    Xvl().SetSetting("drawComment", mode & dmComments ? QString("on") : "off");
}

// The player's own menu offers measuring whether it is allowed or not.
void TNqXvlGearBase::ForbidMeasuring()
{
    // The timer ends itself when there is no model or the player is busy. ApplyDisplayMode starts
    // it again while measuring isn't allowed.
    if (!IsLoaded() || IsPlayerBusy())
        m_measureTimer.stop();
    else if (Xvl().Setting("behavior") == "measure")
        Xvl().SetSetting("behavior", "viewer");
}

void TNqXvlGearBase::FocusSelectedPart(bool focus)
{
    if (IsLoaded())
        Xvl().Call(TXVL3Player::FocusOnSelection, {focus});
    FitView();
}

void TNqXvlGearBase::FitView()
{
    if (IsLoaded())
        Xvl().FitView();
}

QStringList TNqXvlGearBase::ListOrdinaryAnimations() const
{
    // SelectAnimation takes its index from GetAnimationNames, so both must use this shortened
    // list. A player must exist, as Xvl() doesn't check.
    QStringList names = Xvl().Animations();
    names.removeIf([](const QString& name) { return name.startsWith("ProcAnim_"); });
    return names;
}

QStringList TNqXvlGearBase::GetAnimationNames() const
{
    return IsLoaded() && !IsPlayerBusy() ? ListOrdinaryAnimations() : QStringList();
}

void TNqXvlGearBase::SelectAnimation(int index)
{
    if (!IsLoaded())
        return;
    // Comes first, while m_animation still names the old animation. An index outside the list then
    // keeps that name.
    AnimationCommand(TAnimationCommand::Stop);
    m_animation = ListOrdinaryAnimations().value(index, m_animation);
}

void TNqXvlGearBase::AnimationCommand(TAnimationCommand command)
{
    if (!IsLoaded())
        return;
    // Models with actions of their own are driven by these, and a command that has no action is
    // ignored. The others are driven through m_animation; there Stop does nothing, and a second
    // Pause resumes.
    if (m_capabilities & capAnimationStop) {
        Xvl().SetSetting("AnimationMode", "Parallel");
        if (const QString action = ProcessActionOf(command); Xvl().HasAction(userEvent, action))
            Xvl().FireAction(userEvent, action);
    } else if (command == TAnimationCommand::Pause) {
        if (Xvl().AnimationState(m_animation) == TXVL3Player::TAnimationState::Paused)
            Xvl().ResumeAnimation(m_animation);
        else
            Xvl().PauseAnimation(m_animation);
    } else if (command != TAnimationCommand::Stop) {
        RunAnimation(command == TAnimationCommand::Reverse);
    }
}

void TNqXvlGearBase::RunAnimation(bool backwards)
{
    // After loading, Play turns the direction and plays forwards, Reverse turns it and goes back,
    // and another Reverse at the start does nothing. An animation that is running or paused is
    // turned where it stands, then resumed.
    const bool turns = std::exchange(m_backwards, backwards) != backwards;
    if (Xvl().AnimationState(m_animation) != TXVL3Player::TAnimationState::Stopped) {
        if (turns)
            Xvl().ReverseAnimation(m_animation);
        Xvl().ResumeAnimation(m_animation);
    } else if (turns || !backwards) {  // at its start there is no way back
        Xvl().PlayAnimation(m_animation, backwards);
    }
}

TModelDetailWindow* TNqXvlGearBase::CreateDetailWindow()
{
    // This player doesn't go through ConnectPlayer, so its picks don't change the gear's current
    // link. Its colours are applied once the window has opened.
    TXVL3Player* player = xvlPlayerSource.Create(nullptr);
    if (!player)
        return nullptr;
    auto* window = new TfrmXvlDetailWindow(*player, this);
    connect(window, &TModelDetailWindow::Opened, this, [this, player] { ApplyPlayerProperties(*player); });
    return window;
}

void TNqXvlGearBase::ShowPickInDetailWindow(TModelDetailWindow& window)
{
    auto& detail = static_cast<TfrmXvlDetailWindow&>(window);
    // The window has another player, so the part is passed by name and path instead of by its
    // number.
    if (m_pickedObject)
        detail.ShowPart(Xvl().Name(m_pickedObject), m_pickPath);
    else
        detail.ShowWholeModel();
}

TModelPlayer* TNqXVLGearIE::CreatePlayer()
{
    TXVL3Player* player = xvlPlayerSource.Create(this);
    if (player)
        ConnectPlayer(*player);
    else
        ShowViewerMissingNotice("!!XVL-Player", xvlPlayerSource.downloadUrl, xvlPlayerSource.downloadUrl);
    return player;
}

// Names and passwords are parameters of their own: within "Options" their characters would have a meaning.
TMapStrToStr TNqXVLGearIE::PlayerParameters() const
{
    TMapStrToStr parameters;
    parameters.SetValue("behavior", "viewer");
    parameters.SetValue("drawSign", "off");
    parameters.SetValue("fit", "on");
    parameters.SetValue("Options",
                        "EventAlways(VertexPick|ShellPick|ShellOver|ShellOut);MenuCameraChange(on)");
    if (const QString password = GetProperty("FilePassword").value_or(""); !password.isEmpty())
        parameters.SetValue("FilePwd", password);
    if (const QString user = GetProperty("AccessControlUser").value_or(""); !user.isEmpty()) {
        parameters.SetValue("UserGroupName", user);
        parameters.SetValue("UserGroupPwd", GetProperty("AccessControlPassword").value_or(""));
    }
    // One colour for both ends can be given at once; otherwise the model loads on white, and
    // PlayerLoaded applies what is set. The texts are compared, not the colours, so "$FF" and
    // "255" count as different.
    if (const auto top = GetProperty("BGColorTop"))
        parameters.SetValue("BGColor", top == GetProperty("BGColorBottom") ? ToHtmlColor(*top) : "#FFFFFF");
    return parameters;
}
