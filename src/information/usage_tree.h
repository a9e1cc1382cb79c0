// TFormUsageTree: where a part is used, as a tree of the assemblies that hold it.
#pragma once

#include "frame/arv_form.h"
#include "information/usage_finder.h"

#include <QTimer>

class QPushButton;
class QShortcut;
class TEmptyNotice;
class TNqGridItem;
class TNqStringGrid;

class TFormUsageTree : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormUsageTree(TNqForm* owner);

    // Both settings count from the next ShowUsageOfMaterial on. Only what lies below the assembly is shown.
    void SetContextAssembly(const TAssemblyKey& assembly) { m_context = assembly; }
    void SetUsageOption(bool showsTopDown) { m_showsTopDown = showsTopDown; }

    void ShowUsageOfMaterial(const TMaterialKey& material);  // a long search goes on later
    bool IsSearching() const { return m_finder && !m_finder->IsDone(); }
    std::optional<TUsagePlace> GetSelectedUsage() const;

    void DisplayFilterChanged(TArvForm& sender) override;
    void DatabaseChanged(TArvDbs& dbs, bool& continueToChildren) override;

    QWidget* const PanelButtons;
    QPushButton* const btnGotoMat;
    QPushButton* const btnClose;

signals:
    void OnGoto();  // by the button, a double click or Enter

protected:
    void RefreshTexts() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void MakeTree();
    void Clear();
    void SearchOn();
    void StopSearch();
    void FillTree();
    void SetWay(TNqGridItem& item, const TUsageFinder::TWay& way) const;
    void AddChildren(TNqGridItem& parent);
    void OpenWhatFits();
    void ShowState();
    TUsageStep StepOf(TNqGridItem& item) const;
    QString TextOf(TNqGridItem& item, int column);
    QString NameOf(TNqGridItem& item);
    void ReadNamesFrom(TNqGridItem& item);

    TNqStringGrid* const m_tree;
    TEmptyNotice* const m_notice;
    QPushButton* const m_stop;
    QShortcut* const m_escape;
    QTimer m_nextSlice;

    TAssemblyKey m_context;
    bool m_showsTopDown = false;
    TMaterialKey m_material;
    TUsageDirection m_direction = TUsageDirection::Upwards;
    std::optional<TUsageFinder> m_finder;
    QHash<TAssemblyKey, QString> m_names;  // read when they are first painted
};
