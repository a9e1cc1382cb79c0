// TArvStructTreeView: the catalogue's product groups and devices (the table STRUKT) as a tree.
#pragma once

#include "frame/arv_form.h"

class TNqGridItem;
class TNqStringGrid;

// The tree reads one level more than is expanded, and so knows which nodes can be expanded.
class TArvStructTreeView : public TArvForm
{
    Q_OBJECT

public:
    explicit TArvStructTreeView(TArvForm* owner);

    // Without showsAllTypes, the nodes that stand for pages of the catalogue and of its documentation are
    // left out.
    void FillTree(const TStructureNode& root, bool showsAllTypes, bool withRootItem);

    // Empty while nothing is selected
    QString GetSelectedType() const;
    QString GetSelectedNode() const;
    QString GetSelectedVersion() const;
    bool IsDeviceSelected() const;

    bool HasSingleDeviceNode();
    void SelectFirstDeviceNode();  // one below a device comes before that

signals:
    void OnSelectionChanged();
    void OnNodeActivated();  // by Enter, or by a double click on one without children

protected:
    virtual void DoSelectionChanged() { emit OnSelectionChanged(); }
    virtual void DoActivate();

private:
    TArvRecords ReadChildren(const TStructureNode& node, TNqGridItem* item) const;
    void AddItems(const TArvRecords& rows, TNqGridItem* parent);
    void AddChildren(TNqGridItem& item);
    QList<TNqGridItem*> FindDevices(int most);
    void CollectDevices(TNqGridItem& item, int most, QList<TNqGridItem*>& devices);
    QString SelectedValue(const QString& field) const;
    QString CaptionOf(TNqGridItem& item) const;
    QList<QIcon> IconsOf(TNqGridItem& item) const;

    TNqStringGrid* m_tree;
    bool m_showsAllTypes = false;
};
