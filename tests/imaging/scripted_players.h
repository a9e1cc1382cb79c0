// Players of 3-D drawings that show a model of a few lines and write down what they are told.
#pragma once

#include "imaging/image_view.h"
#include "imaging/model_player.h"

#include <QFileInfo>
#include <QPointer>

// A part has no number of its own: it is known by its place in the model list plus one. The two
// players below read the same list differently, one as groups and shells, the other as a tree
// under part 1.
struct TScriptedPart
{
    QString name;
    // Numbers of the parts above it, so the first entry of the model is 1. Empty makes it a top
    // part, and two numbers make it a child of both.
    TModelParts parents;
    QString number = {};  // its custom property
};

// Parts count from 1. A file named "damaged" fails, one named "slow" waits for Finish, one named "mute" for
// ever.
template <typename TBase>
class TScriptedPlayer : public TBase
{
public:
    TScriptedPlayer(const QList<TScriptedPart>& model, QWidget* parent) : TBase(parent), m_model(model) {}

    // Ends an opening that "slow" left waiting, with the code 0 that a good file gets at once.
    void Finish() { this->ReportFinished(0); }
    // Empties the log while reading it, so each call gives just what came since the last one. Line
    // breaks become slashes: a path "pump\nbolt" reads "pump/bolt".
    QString TakeLog() { return std::exchange(log, {}).join("; ").replace(u'\n', u'/'); }

    QString Name(TModelPart part) const override { return Part(part).name; }
    // Looks through the whole model for parts that name this one as a parent. The children
    // therefore come in the order of their numbers.
    TModelParts Children(TModelPart part) const override
    {
        return Where([&](TModelPart other) { return Part(other).parents.contains(part); });
    }
    bool IsPartVisible(TModelPart part) const override { return !hidden.contains(part); }
    void SetPartVisible(TModelPart part, bool visible) override
    {
        // Taking the number out first keeps it in the list at most once: hiding part 3 twice
        // leaves a single 3, now at the end.
        hidden.removeAll(part);
        if (!visible)
            hidden << part;
    }
    void ShowAllParts(bool visible) override
    {
        // The condition ignores the part, so false hides numbers 1 to the size of the model, and
        // true leaves the list empty.
        hidden = Where([&](TModelPart) { return !visible; });
    }
    void ClearSelection() override { selected.clear(); }
    void FitView() override { log << "fit"; }
    QImage RenderPicture(QSize size) override
    {
        // A new QImage has undefined pixels; filling it gives a picture a test can recognise.
        QImage image(size, QImage::Format_RGB32);
        image.fill(Qt::red);
        return image;
    }
    void ShowOwnMenu(QPoint position) override { log << QString("menu %1").arg(position.x()); }

    TModelParts Visible() const
    {
        return Where([&](TModelPart part) { return IsPartVisible(part); });
    }

    QString openedFile;
    TMapStrToStr openedWith;
    QStringList log;
    TModelParts hidden;
    TModelParts selected;

protected:
    void StartOpening(const QString& fileName, const TMapStrToStr& parameters) override
    {
        // Both are kept before the report, because ReportFinished is called inside this method and
        // a listener may look at them then.
        openedFile = fileName;
        openedWith = parameters;
        // The base name ends at the first dot, so "slow.xv3" in any folder counts as "slow".
        const QString name = QFileInfo(fileName).baseName();
        if (name != "slow" && name != "mute")
            this->ReportFinished(name == "damaged" ? 7 : 0);
    }
    // Part 1 is at index 0. A number outside the model, such as 0, gives an empty part without
    // name or parents, so callers need no check.
    TScriptedPart Part(TModelPart part) const { return m_model.value(part - 1); }
    TModelParts Where(const std::function<bool(TModelPart)>& holds) const
    {
        TModelParts parts;
        for (TModelPart part = 1; part <= m_model.size(); ++part)
            if (holds(part))
                parts << part;
        return parts;
    }

private:
    const QList<TScriptedPart> m_model;
};

// Shells are the parts without children.
class TScriptedXvlPlayer : public TScriptedPlayer<TXVL3Player>
{
public:
    using TScriptedPlayer::TScriptedPlayer;

    void UserPicks(TModelPart shell, const QString& path)
    {
        // Tests write paths with slashes, but PickPath gives them with line breaks. The path must
        // be in place before the signal, as a listener may ask for it.
        m_pickPath = QString(path).replace(u'/', u'\n');
        emit ShellPicked(shell);
    }

    QString Version() const override { return version; }
    QVariant Call(TCall call, const QVariantList& values) override
    {
        // Questions about being busy stay out of the log, however often they come. Other calls log
        // their number and last value, so they need at least one value.
        if (call == IsBusy)
            return busy;
        log << QString("call %1 %2").arg(int(call)).arg(values.last().toString());
        return {};
    }
    QString Setting(const QString& name) const override { return settings[name]; }
    void SetSetting(const QString& name, const QString& value) override { settings[name] = value; }
    TModelParts TopGroups() const override
    {
        // Goes by missing parents alone, so a part with neither parents nor children is listed
        // here and in AllShells.
        return Where([&](TModelPart part) { return Parents(part).isEmpty(); });
    }
    TModelParts AllGroups() const override
    {
        return Where([&](TModelPart part) { return !IsShell(part); });
    }
    TModelParts AllShells() const override
    {
        return Where([&](TModelPart part) { return IsShell(part); });
    }
    TModelParts Children(TModelPart part) const override
    {
        // The base gives groups and shells together; here the shells drop out. With 2 under 1 and
        // shell 3 under 2, part 1 has the child 2, and part 2 has none.
        TModelParts groups = TScriptedPlayer::Children(part);
        groups.removeIf([&](TModelPart child) { return IsShell(child); });
        return groups;
    }
    // Must ask the base: by the Children of this class, a group that holds nothing but shells
    // would look like a shell itself.
    bool IsShell(TModelPart part) const override { return TScriptedPlayer::Children(part).isEmpty(); }
    TModelParts Parents(TModelPart part) const override { return Part(part).parents; }
    QString CustomProperty(TModelPart group, const QString&, const QString&) const override
    {
        return Part(group).number;
    }
    void SetRedraw(bool on) override { redraws = on; }
    void SetSemiTransparent(bool on) override { semiTransparent = on; }
    void Select(TModelPart part, const QString& path) override
    {
        // The part is noted even while busy; the log alone tells that the call came too early.
        // Trimming turns "select " with an empty path into "select".
        selected << part;
        log << (busy ? "too early" : "select " + path).trimmed();
    }
    void ShowPart(TModelPart part, const QString&, bool visible) override { SetPartVisible(part, visible); }
    QString PickPath() const override { return m_pickPath; }
    void ResetPick(const QString& animation) override { log << "reset " + animation; }
    QStringList Animations() const override { return animations; }
    // One state serves for whatever name is asked, as the last play, pause or resume left it.
    TAnimationState AnimationState(const QString&) const override { return m_state; }
    void PlayAnimation(const QString& name, bool backwards) override
    {
        Animate((backwards ? QString("back ") : "play ") + name, TAnimationState::Playing);
    }
    void PauseAnimation(const QString&) override { Animate("pause", TAnimationState::Paused); }
    void ResumeAnimation(const QString&) override { Animate("resume", TAnimationState::Playing); }
    void ReverseAnimation(const QString&) override { log << "turn"; }
    bool HasAction(const QString&, const QString& action) const override { return actions.contains(action); }
    void FireAction(const QString&, const QString& action) override { log << action; }

    QString version = "8.10";
    QStringList animations;
    QStringList actions;
    QHash<QString, QString> settings;
    bool busy = false;
    bool redraws = true;
    bool semiTransparent = false;

private:
    void Animate(const QString& what, TAnimationState state)
    {
        log << what;
        m_state = state;
    }

    QString m_pickPath;
    TAnimationState m_state = TAnimationState::Stopped;
};

// Selection changes are told by PartKeysSelected with the whole new list, whether they come from
// the user or from a call.
class TScriptedJtViewer : public TScriptedPlayer<TWebViewer3D>
{
public:
    using TScriptedPlayer::TScriptedPlayer;

    void UserPicks(const TModelParts& parts)
    {
        // Listeners hear two signals for one pick: first an empty list, then the picked parts.
        ClearSelection();
        emit PartKeysSelected(selected = parts);
    }
    void GiveUpAfter(std::chrono::milliseconds limit) { m_timeLimit = limit; }

    // The first entry of the model has to be the root.
    TModelPart Root() const override { return 1; }
    // Gives the first parent, or 0 for a part without one.
    TModelPart Parent(TModelPart part) const override { return Part(part).parents.value(0); }
    TMapStrToStr Properties(TModelPart part) const override
    {
        TMapStrToStr properties;
        properties.SetValue("Number", Part(part).number);
        return properties;
    }
    void ClearSelection() override { emit PartKeysSelected(selected = {}); }
    void Select(TModelPart part) override { emit PartKeysSelected(selected << part); }
    TModelParts SelectedParts() const override { return selected; }
    void ShowPartsNamed(const QString& name) override
    {
        hidden.removeIf([&](TModelPart part) { return Name(part) == name; });
    }
    void SetView(int) override {}
    void Redraw() override {}
};

// TInstalledPlayers: the source gives such players while this lives.
template <typename TScripted, typename TPlayer>
class TInstalledPlayers
{
public:
    TInstalledPlayers(TPlayerSource<TPlayer>& source, const QList<TScriptedPart>& model) : m_source(source)
    {
        // The function keeps a pointer to this object, which must therefore stay in place until
        // its destructor empties the function. The model goes in as a copy.
        source.create = [this, model](QWidget* parent) {
            auto* player = new TScripted(model, parent);
            // Runs before the caller gets the player, so a version or busy flag set here already
            // holds when it opens its first file.
            if (prepare)
                prepare(*player);
            m_made << player;
            return player;
        };
    }
    ~TInstalledPlayers() { m_source.create = {}; }

    // The index must be one of a player already made that still lives, for a deleted one leaves a
    // null pointer.
    TScripted& operator[](int index) const { return *m_made.at(index); }  // in the order of making

    std::function<void(TScripted&)> prepare;

private:
    TPlayerSource<TPlayer>& m_source;
    // Does not own the players. A deleted one turns null but keeps its place, so later indices do
    // not shift.
    QList<QPointer<TScripted>> m_made;
};

// As an import and the parts list do it. Gives the keys.
inline QStringList AddLinksOfModel(TNqImageView& gear)
{
    THotSpotLinksArray rows;
    gear.LoadLinks(rows);
    QStringList keys;
    for (int row = 0; row < rows.GetCount(); ++row) {
        // Rows with the same text are not merged: a key found twice gives two links and stands
        // twice in the result.
        gear.AddLink({.key = rows.GetText(row), .extInfo = rows.GetExtInfo(row)});
        keys << rows.GetText(row);
    }
    return keys;
}

// Answers each click as the parts list does, and keeps the key of the last one; "-" for the bare drawing.
inline void EchoClicks(TNqImageView& gear, QString& clicked)
{
    // Holds both arguments by reference for as long as the gear lives, so the string must outlast
    // its clicks.
    QObject::connect(&gear, &TNqImageView::LinkClicked, [&](const TGearLink* link) {
        clicked = link ? link->key : "-";
        gear.SelectLinksByKey(clicked);
    });
}
