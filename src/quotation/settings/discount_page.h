// TFormConfigRabatt: the settings page with the discounts, a row for each material category and columns for
// each group of customers.
#pragma once

#include "frame/data_forms.h"
#include "interface/edits/inplace_editor.h"
#include "quotation/pricing/discounts.h"
#include "quotation/records/order_record.h"

class QCheckBox;
class QLabel;
class QLineEdit;
class QMenu;
class QPushButton;
class TEmptyNotice;
class TGroupHeader;
class TNqStringGrid;

// A host edits the catalogue's table. The dealer gets a copy of his own with his first change; its
// categories are the catalogue's, which also tells whether he may change the rest.
//
// Implemented in a file a duty: discount_page.cpp, discount_page_commands.cpp.
class TFormConfigRabatt : public TTamselOptForm
{
    Q_OBJECT

public:
    explicit TFormConfigRabatt(TArvForm& owner);

    void SetKind(TOrderMode kind);  // before the settings are loaded; those of quotes at first
    TOrderMode GetKind() const { return m_kind; }

    void LoadSettings() override;
    void WriteSettings() override;
    void RefreshTexts() override;

private:
    using TCommand = void (TFormConfigRabatt::*)();

    QWidget* MakeSettingsPanel();
    void AddCommands(QPushButton& button, TCommand ofCategory, TCommand ofGroup);
    void ChooseCategoryField();

    bool MayEdit() const;
    TRabattsatzRecs ReadTable() const;
    TArvConfig& TableConfig() const;
    void RememberGroups();
    void WriteNewGroupNames();
    void CopyDiscountsOfOrders(const QHash<QString, QString>& newNames);

    void ShowTable();
    void UpdateButtons();
    void UpdateSurchargeNotice();
    int ColumnsPerGroup() const { return m_table.UseLimit ? 2 : 1; }
    int GroupOf(int column) const;  // -1 for the category's own columns
    int CurrentGroup() const;
    void SelectGroup(int group);  // in the current category

    bool IsLimit(int column) const;
    double* ValueOf(int row, int column);  // none when the category lacks the group
    QString TextOfCell(int row, int column);
    TInplaceEditor EditorOf(int row, int column);

    std::optional<QString> AskForCategory(const QString& present) const;
    std::optional<QString> AskForGroup(const QString& present) const;
    void AddCategory();
    void RenameCategory();
    void DeleteCategory();
    void AddGroup();
    void RenameGroup();
    void DeleteGroup();

    // The table as it will be; none when the file holds no discounts.
    std::optional<TRabattsatzRecs> ReadTable(const QString& fileName, bool replaces) const;
    void LoadFile();
    void SaveFile();

    const bool m_isHost;
    TOrderMode m_kind = TOrderMode::Quote;
    TRabattsatzRecs m_table;
    TRabattsatzRecs m_loaded;
    QStringList m_groups;  // in the order of their columns
    // The names that customers and quotes have, with the present ones
    QHash<QString, QString> m_storedGroups;

    QLineEdit* m_categoryField;
    QCheckBox* m_dealerEdits;
    QCheckBox* m_usesLimits;
    QWidget* m_quoteSettings;
    QWidget* m_settings;
    TNqStringGrid* m_grid;
    TGroupHeader* m_groupHeader;
    TEmptyNotice* m_emptyNotice;
    QLabel* m_surchargeNotice;

    QWidget* m_buttons;
    QPushButton* m_new;
    QPushButton* m_delete;
    QPushButton* m_rename;
    QPushButton* m_save;
    QMenu* m_categoryMenu;
    QMenu* m_groupMenu;
    QList<QAction*> m_categoryActions;  // that need one
    QList<QAction*> m_groupActions;
};
