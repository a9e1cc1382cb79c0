// THitList: the base of the lists in which the search page shows what it has found.
#pragma once

#include "frame/arv_form.h"
#include "interface/grid/grid_types.h"

class QBoxLayout;
class QMenu;
class QPushButton;
class TEmptyNotice;
class TNqStringGrid;

// A grid with "Gehe zu" below it, and a menu that also copies and prints. Its status caption counts the hits.
class THitList : public TArvForm
{
    Q_OBJECT

public:
    TNqStringGrid& Grid() const { return *m_grid; }
    void ShowNotice(const QString& why, const QString& whatHelps = {});  // until there are rows
    void Print();

    // Columns that the user has sized keep their widths, as long as the list has that many.
    QStringList GetColumnWidths() const;
    void SetColumnWidths(const QStringList& widths);

signals:
    void HitChosen();  // not merely selected

protected:
    static inline const QString moreHitsRemark = "!!Es gibt weitere. Bitte suchen Sie genauer.";

    THitList(TArvForm& owner, const QIcon& destination);

    virtual void Choose(TNqGridItem& row) = 0;
    virtual void AddCommands(QMenu&) {}  // for the rows that are selected
    virtual QString GetPrintText(TNqGridItem& row, int column) const;

    void SetColumns(QList<TNqGridColumn> columns);
    void FitColumns();  // to the texts, as far as the last column has room for them
    void ClearRows();
    void RowsAdded();
    QString CountText(const QString& remark = {}) const;
    QBoxLayout& Buttons() const { return *m_buttons; }

private:
    void ChooseSelected();
    void ShowMenu(const QPoint& point);

    TNqStringGrid* m_grid;
    TEmptyNotice* m_notice;
    QPushButton* m_goto;
    QBoxLayout* m_buttons;
    QMenu* m_menu;                   // stays: its commands may show dialogs
    QList<TNqGridColumn> m_columns;  // with their own widths
    QStringList m_userWidths;
};
