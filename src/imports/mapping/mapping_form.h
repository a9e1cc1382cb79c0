// TFormFormatExcel: the page on which the user tells what each column of an import file means.
#pragma once

#include "imports/mapping/column_mapping.h"
#include "imports/mapping/table_preview.h"

class QCheckBox;
class QComboBox;
class QGroupBox;
class QLineEdit;

class TFormFormatExcel : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormFormatExcel(TArvForm& owner);

    void SetImportKinds(TImportKinds kinds);  // decides which meanings are offered for a column
    void SetRemoveQuotes(bool isOn);          // takes effect with the next SetFileName, as does SetSeparator
    void SetSeparator(const QString& separator);
    void SetFileName(const QString& fileName);

    // Reads the settings below this key; the mapping itself is in its child "Felder".
    void LoadSettings(const IArvConfigNat& config, const QString& key);
    void SaveSettings(IArvConfigNat& config, const QString& key) const;
    bool GetTrimLeadingSpaces() const;
    bool HasHeaderRow() const;
    const TExcelUmsetzListe& Mapping() const { return m_mapping; }

private:
    struct TTargetRow
    {
        QLineEdit* field;
        QComboBox* language;
    };

    QWidget* MakeColumnPanel();
    TTargetRow MakeTargetRow(int number);
    bool FitMappingToFile();  // false: the user doesn't want the file
    void SelectColumn(int column);
    void ShowColumn();
    void StoreColumn();
    void EnableLanguages();
    QStringList GetOfferedTables() const;
    void ChooseTarget(const TTargetRow& target);

    TExcelUmsetzListe m_mapping;
    TImportKinds m_kinds = 0;
    QString m_fileName;
    bool m_removesQuotes = false;
    QString m_separator = "\t";
    bool m_isShowing = false;  // the program is setting the controls: their changes aren't the user's

    TTablePreview* m_preview;
    QCheckBox* m_hasHeader;
    QCheckBox* m_trims;
    QComboBox* m_column;
    QList<QComboBox*> m_systemFields;
    QGroupBox* m_databaseFields;
    std::vector<TTargetRow> m_targets;
};
