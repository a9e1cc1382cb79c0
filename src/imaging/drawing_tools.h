// TDrawingTools: the commands for the drawing in a host, as actions that follow what its gear can do.
#pragma once

#include "imaging/gear_types.h"

#include <QHash>
#include <QObject>

class QAction;
class QComboBox;
class QSlider;
class TNqImgViewer;

class TDrawingTools : public QObject
{
    Q_OBJECT

public:
    TDrawingTools(TNqImgViewer& viewer, QObject* parent);

    const QList<QAction*>& BarActions() const { return m_barActions; }
    const QList<QAction*>& MenuActions() const { return m_menuActions; }
    QAction& Hand() const { return *m_hand; }  // while it is down, the overview is wanted

    void AllowFocusPart(bool allow);
    void SetCurrentPart(const QString& key);
    void Refresh();

private:
    void MakeZoomTools();
    void MakeModelTools();
    void MakeAnimationTools();
    // The action shows when the gear has one of the capabilities. Without any, it is for flat drawings.
    QAction* Add(QList<QAction*>& place, QAction* action, TGearCapabilities needed);
    QAction* MakeAction(const QString& name, const QString& picture, const QString& caption,
                        const std::function<void(bool checked)>& run);
    QAction* MakeControl(const QString& name, QWidget* control, const QString& hint);
    QAction* MakeSwitch(const QString& name, const QString& picture, const QString& caption,
                        TDisplayModeBit bit);
    void ZoomBy(double factor);
    void ShowZoom();
    void ShowAnimations();

    TNqImgViewer& m_viewer;
    QList<QAction*> m_barActions;
    QList<QAction*> m_menuActions;
    QHash<QAction*, TGearCapabilities> m_needs;
    QHash<QAction*, TDisplayModeBit> m_switches;
    QAction* m_zoomOut = nullptr;
    QAction* m_zoomIn = nullptr;
    QAction* m_hand = nullptr;
    QAction* m_hidePart = nullptr;
    QAction* m_detailWindow = nullptr;
    QAction* m_animationChoice = nullptr;
    QSlider* m_slider = nullptr;
    QComboBox* m_animations = nullptr;
    bool m_allowsFocusPart = false;
    QString m_currentPart;
};
