// The gear for 3-D drawings in the XVL format.
#pragma once

#include "imaging/model_gear.h"

// TNqXvlGearBase: groups as hotspots, picks, the display and animations.
class TNqXvlGearBase : public TModelGear
{
    Q_OBJECT

public:
    bool LoadFromStreamDefault(QIODevice& stream) override { return LoadFromStream(stream, "XV3"); }
    void SetProperty(const QString& name, const QString& value) override;
    void SelectLinksByList(const QStringList& keys) override;
    void FocusSelectedPart(bool focus) override;
    bool HideSelectedParts() override;
    void ShowSelectedParts() override;
    void FitView();

    void AnimationCommand(TAnimationCommand command) override;
    QStringList GetAnimationNames() const override;
    void SelectAnimation(int index) override;  // among those names

protected:
    explicit TNqXvlGearBase(QWidget* parent);

    void ConnectPlayer(TXVL3Player& player);
    void PlayerLoaded() override;
    bool IsPlayerBusy() const override;
    void ApplyDisplayMode(TDisplayMode before) override;
    // A square, whatever the proportions of the model.
    QSize PictureSize(int side) const override { return {side, side}; }

    TListedParts ListParts() const override;
    bool UsesCustomProperty() const override;
    bool Shows(const TListedPart& part, const TGearLink& link, const TLinkInfo& info) const override;
    void SelectInModel(const TModelParts& parts) override;

    TModelDetailWindow* CreateDetailWindow() override;
    void ShowPickInDetailWindow(TModelDetailWindow& window) override;

private:
    // Dereferences the player without a check, so methods that may run before a model is there ask
    // IsLoaded first.
    TXVL3Player& Xvl() const { return static_cast<TXVL3Player&>(*Player()); }
    void ApplyPlayerProperties(TXVL3Player& player) const;
    void ForbidMeasuring();
    // The level says how many more branchings to descend; the paths grow from parentPath.
    void ListGroups(const TModelParts& groups, const QString& parentPath, int level,
                    TListedParts& list) const;
    QString GetLinkValueRaw(TModelPart group) const;

    void Pick(TModelPart shell);
    void Hover(TModelPart shell);
    // Unlike FindLinkedAncestor, it leaves the path as it is.
    TModelPart FindNamedAncestor(TModelPart part, const QStringList& path) const;
    TModelPart FindLinkedAncestor(TModelPart part, QStringList& path) const;
    void ShowPickedObject(bool visible);

    QStringList ListOrdinaryAnimations() const;
    void RunAnimation(bool backwards);

    // 0 means no pick. Pick sets it together with m_pickPath, and both are cleared by loading and
    // by SelectInModel, so that hiding, showing and detail windows don't act on an older pick.
    TModelPart m_pickedObject = 0;
    // The names from the top down, joined by line breaks.
    QString m_pickPath;
    // Empty when the model lists no animation.
    QString m_animation;
    // The direction of the last run. RunAnimation compares it with the new one to know whether to
    // turn.
    bool m_backwards = true;
    // Runs while measuring isn't allowed and looks twice a second whether the user has turned it
    // on.
    QTimer m_measureTimer;
};

// TNqXVLGearIE: where the player comes from, and how a file reaches it.
class TNqXVLGearIE : public TNqXvlGearBase
{
    Q_OBJECT

public:
    explicit TNqXVLGearIE(QWidget* parent = nullptr) : TNqXvlGearBase(parent) {}

protected:
    TModelPlayer* CreatePlayer() override;
    TMapStrToStr PlayerParameters() const override;
    bool NeedsLocalFile() const override { return true; }
};
