// What the 3-D gears expect of the players that read and paint their models. Orvane brings none: whoever has
// one wraps it in TXVL3Player or TWebViewer3D and installs that.
#pragma once

#include "foundation/containers/string_maps.h"

#include <QTimer>
#include <QVariant>
#include <QWidget>

using TModelPart = int;  // the player's number for an object of the open model; 0 is none
using TModelParts = QList<TModelPart>;

// TModelPlayer: what both players have. They throw nothing: a call that fails has no effect and gives
// nothing.
class TModelPlayer : public QWidget
{
    Q_OBJECT

public:
    static constexpr int TimedOut = -1;

    explicit TModelPlayer(QWidget* parent);

    // Finished follows once, from the event loop, also when the player itself never reports.
    void Open(const QString& fileName, const TMapStrToStr& parameters);
    bool IsOpen() const { return !m_finishTimer.isActive() && m_fileError == 0; }
    int FileError() const { return m_fileError; }

    virtual QString Name(TModelPart part) const = 0;
    virtual TModelParts Children(TModelPart part) const = 0;
    virtual bool IsPartVisible(TModelPart part) const = 0;
    virtual void SetPartVisible(TModelPart part, bool visible) = 0;
    virtual void ShowAllParts(bool visible) = 0;
    virtual void ClearSelection() = 0;
    virtual void FitView() = 0;
    virtual QImage RenderPicture(QSize size) = 0;
    virtual void ShowOwnMenu(QPoint position) = 0;

signals:
    void Finished();

protected:
    virtual void StartOpening(const QString& fileName, const TMapStrToStr& parameters) = 0;
    void ReportFinished(int fileError);  // 0: the model is open

    std::chrono::milliseconds m_timeLimit = std::chrono::minutes(2);

private:
    QTimer m_finishTimer;
    int m_fileError = TimedOut;
};

// TXVL3Player: an XVL model is made of groups and of the shells in them. A group may be used in several
// others, so a path says which use is meant: the names from the top down, with a line feed between them.
class TXVL3Player : public TModelPlayer
{
    Q_OBJECT

public:
    enum TCall
    {
        FocusOnSelection = 5,
        AfterLoading = 15,
        IsBusy = 40,
        SecondBackColor = 50,
        UseSecondBackColor = 52
    };

    enum class TAnimationState
    {
        Stopped,
        Playing,
        Paused
    };

    using TModelPlayer::TModelPlayer;

    virtual QString Version() const = 0;
    virtual QVariant Call(TCall call, const QVariantList& values) = 0;
    // "behavior", "drawComment", "BGColor", "AnimationMode"
    virtual QString Setting(const QString& name) const = 0;
    virtual void SetSetting(const QString& name, const QString& value) = 0;

    virtual TModelParts TopGroups() const = 0;
    virtual TModelParts AllGroups() const = 0;
    virtual TModelParts AllShells() const = 0;
    virtual bool IsShell(TModelPart part) const = 0;
    virtual TModelParts Parents(TModelPart part) const = 0;  // a shell has one
    virtual QString CustomProperty(TModelPart group, const QString& section, const QString& key) const = 0;

    virtual void SetRedraw(bool on) = 0;
    virtual void SetSemiTransparent(bool on) = 0;
    virtual void Select(TModelPart part, const QString& path) = 0;  // in addition; without a path, every use
    virtual void ShowPart(TModelPart part, const QString& path, bool visible) = 0;
    virtual QString PickPath() const = 0;
    virtual void ResetPick(const QString& animation) = 0;

    virtual QStringList Animations() const = 0;
    virtual TAnimationState AnimationState(const QString& animation) const = 0;
    virtual void PlayAnimation(const QString& animation, bool backwards) = 0;
    virtual void PauseAnimation(const QString& animation) = 0;
    virtual void ResumeAnimation(const QString& animation) = 0;
    virtual void ReverseAnimation(const QString& animation) = 0;
    virtual bool HasAction(const QString& event, const QString& action) const = 0;
    virtual void FireAction(const QString& event, const QString& action) = 0;

signals:
    void ShellPicked(TModelPart shell);
    void ShellEntered(TModelPart shell);
    void ShellLeft();
    void GroupPicked();
};

// TWebViewer3D: a JT model is a tree of parts.
class TWebViewer3D : public TModelPlayer
{
    Q_OBJECT

public:
    using TModelPlayer::TModelPlayer;

    virtual TModelPart Root() const = 0;
    virtual TModelPart Parent(TModelPart part) const = 0;
    virtual TMapStrToStr Properties(TModelPart part) const = 0;
    virtual void Select(TModelPart part) = 0;  // in addition
    virtual TModelParts SelectedParts() const = 0;
    virtual void ShowPartsNamed(const QString& name) = 0;
    virtual void SetView(int view) = 0;
    virtual void Redraw() = 0;

signals:
    void PartKeysSelected(const TModelParts& parts);  // by the user, and by Select and ClearSelection
};

// TPlayerSource: where players of one kind come from.
template <typename TPlayer>
struct TPlayerSource
{
    TPlayer* Create(QWidget* parent) const { return create ? create(parent) : nullptr; }

    std::function<TPlayer*(QWidget* parent)> create;  // may give none
    QString downloadUrl;                              // for the notice that the player is missing
};

inline TPlayerSource<TXVL3Player> xvlPlayerSource;
inline TPlayerSource<TWebViewer3D> jtViewerSource;

QString AppendToModelPath(const QString& path, const QString& name);
QStringList SplitModelPath(const QString& path);  // line feeds at its end don't count
