// The detail windows of the 3-D gears: they load the model a second time and show only the chosen parts.
#pragma once

#include "imaging/model_player.h"
#include "interface/forms/form.h"

// What a window is to show before its model has loaded, it shows then. Without a model it shows nothing.
class TModelDetailWindow : public TNqForm
{
    Q_OBJECT

public:
    void LoadFile(const QString& fileName, const TMapStrToStr& parameters = {});
    virtual void ShowNamedParts(const QStringList& names) = 0;

signals:
    void Opened();  // before it shows what is pending
    void Placed();  // moved or resized
    void Closed();

protected:
    TModelDetailWindow(TModelPlayer& player, const TMapStrToStr& ownParameters, QWidget* gear);

    void WhenOpen(std::function<void()> show);  // in place of what is pending
    bool event(QEvent* event) override;

private:
    TModelPlayer& m_player;
    const TMapStrToStr m_ownParameters;
    std::function<void()> m_pending;
};

class TfrmXvlDetailWindow : public TModelDetailWindow
{
    Q_OBJECT

public:
    TfrmXvlDetailWindow(TXVL3Player& player, QWidget* gear);  // takes the player

    void ShowPart(const QString& name, const QString& path);  // without a path, the first of that name
    void ShowNamedGroups(const QStringList& names);
    void ShowNamedParts(const QStringList& names) override { ShowNamedGroups(names); }
    void ShowWholeModel();

private:
    void ShowOnly(const std::function<TModelParts()>& find, const QString& path);
    TModelPart FindByPath(const QStringList& names) const;
    TModelPart FindByName(const TModelParts& parts, const QString& name) const;

    TXVL3Player& m_player;
};

class TfrmJTDetailWindow : public TModelDetailWindow
{
    Q_OBJECT

public:
    TfrmJTDetailWindow(TWebViewer3D& viewer, QWidget* gear);  // takes the viewer

    void ShowPart(const QString& name) { ShowNamedParts({name}); }
    void ShowNamedParts(const QStringList& names) override;

private:
    TWebViewer3D& m_viewer;
};
