// TFormEditPictureList: the icons that a picture field names, in an order that the user can change.
#pragma once

#include "frame/arv_form.h"

class TBar;
class TNqStringGrid;

class TFormEditPictureList : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormEditPictureList(TNqForm* owner);

    void SetValues(const QString& table, const QString& field, const QStringList& ids);
    const QStringList& GetValues() const { return m_ids; }
    void AddValues(const QStringList& ids);

    void SetOnCanAdd(std::function<bool()> canAdd);  // without it, something can always be added
    void UpdateButtons();                            // when its answer may be another

    // The row to select when these, in ascending order, have been removed; -1 when none is left.
    static int NextSelectionAfterDelete(const QList<int>& removed, int count);

signals:
    void OnChange();
    void OnAdd();  // the user asks for AddValues

private:
    void AddButtons(TBar& bar);
    QList<int> SelectedRows() const;
    void Move(int step);
    void Remove();
    void SortAsConfigured();
    void NotifyChanged(int selectedRow);

    TNqStringGrid* m_grid;
    QAction* m_add = nullptr;
    QAction* m_remove = nullptr;
    QAction* m_up = nullptr;
    QAction* m_down = nullptr;
    QString m_table;
    QString m_field;
    QStringList m_ids;
    std::function<bool()> m_canAdd;
};
