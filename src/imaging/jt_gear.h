// TNqJTGear: the gear for 3-D drawings in the JT format.
#pragma once

#include "imaging/model_gear.h"

// Supplies what TModelGear leaves open: the viewer, the list of parts, the match between part and
// hotspot, and the selection in the model.
class TNqJTGear : public TModelGear
{
    Q_OBJECT

public:
    explicit TNqJTGear(QWidget* parent = nullptr);

    bool LoadFromStreamDefault(QIODevice& stream) override { return LoadFromStream(stream, "JT"); }
    bool HideSelectedParts() override;
    void ShowSelectedParts() override { SetSelectedPartsVisible(true); }

protected:
    TModelPlayer* CreatePlayer() override;
    void PlayerLoaded() override;
    // The side asked for has no effect; saved and copied pictures both get the gear's present
    // size.
    QSize PictureSize(int) const override { return size(); }
    QPoint OwnMenuPosition() const override;

    TListedParts ListParts() const override;
    bool UsesCustomProperty() const override { return !options.linkSource.key.isEmpty(); }
    bool Shows(const TListedPart& part, const TGearLink& link, const TLinkInfo& info) const override;
    void SelectInModel(const TModelParts& parts) override;

    TModelDetailWindow* CreateDetailWindow() override;
    void ShowPickInDetailWindow(TModelDetailWindow& window) override;

    bool eventFilter(QObject* watched, QEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    // Needs an existing player. The cast holds because CreatePlayer makes nothing but a
    // TWebViewer3D.
    TWebViewer3D& Viewer() const { return static_cast<TWebViewer3D&>(*Player()); }
    void ListLevel(const TModelParts& parts, const QString& basePath, int level, TListedParts& list) const;
    QString GetLinkValueRaw(TModelPart part) const;
    QString PathFromRoot(TModelPart part) const;
    void Pick(const TModelParts& parts);
    void SetSelectedPartsVisible(bool visible);

    // After a pick this is the part with the hotspot, perhaps an ancestor of the one clicked; 0
    // means none.
    TModelPart m_currentPart = 0;
    // The part that was current when the viewer last reported an empty selection.
    TModelPart m_previousPart = 0;
    // Empty until the first right click; until then the base's position serves.
    std::optional<QPoint> m_lastRightClick;
};
