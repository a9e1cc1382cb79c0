// TModelGear: what the gears for 3-D drawings share. It loads a model into a player, ties hotspots to the
// model's parts, and keeps the detail window. Without a player it shows a notice.
#pragma once

#include "imaging/image_view.h"
#include "imaging/model_player.h"

class TModelDetailWindow;

class TModelGear : public TNqImageView
{
    Q_OBJECT

public:
    ~TModelGear() override;

    // In the whole program, only one file of a format loads at a time; the others wait their turn. Unless
    // loading is asynchronous, the call returns when the file has loaded or failed.
    void LoadFromFile(const QString& fileName) override;
    bool LoadFromStream(QIODevice& stream, const QString& extension) override;
    QString GetFileName() const override { return m_fileName; }
    bool IsLoaded() const override { return m_player && !m_loading && m_player->IsOpen(); }
    void SetAsyncLoading(bool on) override { m_asyncLoading = on; }
    void SaveAsImage(const QString& fileName, int maxSize) override;
    void CopyToClipboard() override;
    QImage RenderPicture(int side);  // null without a model
    void ShowPanWindow(QWidget*) override {}
    void ClosePanWindow() override {}

    int AddLink(const TGearLink& link) override;  // without a model it adds nothing, and gives 0
    void ClearLinks() override;
    void LoadLinks(THotSpotLinksArray& links) override;
    void SelectLinksByKey(const QString& key) override { SelectLinksByList({key}); }
    void SelectLinksByList(const QStringList& keys) override;
    const TGearLink* GetLinkAtCursor() const override { return m_currentLink; }

    void SetDisplayMode(TDisplayMode mode) override;
    bool IsPartVisible(const QString& key) const override;
    void SetPartVisible(const QString& key, bool visible) override;
    void ShowAllParts() override;
    void ShowExtraFunctions() override;
    void ShowDetailWindow(bool visible) override;  // before the model has loaded: as soon as it has
    bool IsDetailWindowVisible() const override;
    bool IsDetailWindowActive() const override;

protected:
    using TLoadQueue = QList<TModelGear*>;  // the first one is loading

    // A part that may become a hotspot.
    struct TListedPart
    {
        TModelPart part = 0;
        QString path;
        QString storedPath;  // as hotspots name it
        QString rawValue;    // its key, before the regular expression
    };
    using TListedParts = QList<TListedPart>;

    // What the extInfo of a hotspot says about its part.
    struct TLinkInfo
    {
        std::optional<QString> path;
        QString value;
    };

    TModelGear(TLoadQueue& queue, TGearCapabilities capabilities, QWidget* parent);

    virtual TModelPlayer* CreatePlayer() = 0;  // none, after it has shown the notice
    virtual TMapStrToStr PlayerParameters() const { return {}; }
    virtual bool NeedsLocalFile() const { return false; }
    virtual void PlayerLoaded() = 0;
    virtual bool IsPlayerBusy() const { return false; }
    virtual void ApplyDisplayMode(TDisplayMode /*before*/) {}
    virtual QSize PictureSize(int side) const = 0;
    virtual QPoint OwnMenuPosition() const;

    virtual TListedParts ListParts() const = 0;
    virtual bool UsesCustomProperty() const = 0;
    virtual bool Shows(const TListedPart& part, const TGearLink& link, const TLinkInfo& info) const = 0;
    virtual void SelectInModel(const TModelParts& parts) = 0;

    virtual TModelDetailWindow* CreateDetailWindow() = 0;  // none without a second player
    virtual void ShowPickInDetailWindow(TModelDetailWindow& window) = 0;

    TModelPlayer* Player() const { return m_player; }
    // Messages come through meanwhile. False when there is no model afterwards, perhaps not even the gear.
    [[nodiscard]] bool WaitWhileBusy();
    const TGearLink* LinkOfPart(TModelPart part) const;
    void SetCurrentLink(const TGearLink* link);
    // The selection with which the parts list answers is not applied to the model again. Comes last: the
    // receiver may unload the gear.
    void ReportPick(const TGearLink* link);

    void resizeEvent(QResizeEvent* event) override;

    bool m_selecting = false;

private:
    struct TLinkData
    {
        TModelPart part;
        const TGearLink* link;
    };

    bool MakePlayer();
    void StartLoad();
    void EndLoad();
    void LeaveQueue();
    void ForgetModel();
    void ClosePlayer();
    void ShowUnreadableNotice();

    [[nodiscard]] bool BuildPartList();  // as WaitWhileBusy
    QString GetLinkValue(const TListedPart& part) const;

    void CloseDetailWindow();
    void UpdateDetailWindow();

    TLoadQueue& m_queue;
    TModelPlayer* m_player = nullptr;
    TEmptyNotice* m_unreadableNotice = nullptr;
    QString m_fileName;
    QString m_tempCopy;
    bool m_loading = false;
    TDisplayMode m_requestedDisplayMode;
    QTimer m_displayModeTimer;

    TListedParts m_parts;
    QList<TLinkData> m_linkMap;
    TModelParts m_selected;  // from the parts list
    const TGearLink* m_currentLink = nullptr;
    TModelDetailWindow* m_detailWindow = nullptr;
};
