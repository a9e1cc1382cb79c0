// TFormDatensatzRecordEdit: the dialog in which one record is changed or made.
#pragma once

#include "frame/data_forms.h"

#include <functional>
#include <memory>

class QPushButton;
class TArvDatenSatz;
class TDialogLayout;
class TEditFelder;
class TEditUserControls;
class TFormDatensatzRecordEdit;

using TRecordClass = std::function<std::unique_ptr<TArvDatenSatz>()>;  // makes an empty record of the kind
// False keeps the dialog open with all that was typed; the step has told the user why.
using TRecordStep = std::function<bool(TFormDatensatzRecordEdit& dialog, TArvDatenSatz& dataSet)>;

struct TRecordDialogOptions
{
    const TEditFelder* columns = nullptr;  // none: the table's edit columns
    bool allowEmptyKey = false;
    QStringList namingFields = {};  // one at least must have a value
    int focusIndex = -1;            // among the editors
    TRecordStep check = {};         // after the dialog's own checks
    // For "OK" and for "save and add more", as a rule SaveDataSetWithErrorReport. The dialog itself writes
    // nothing; a caller that saves only after it has closed loses the user's input when that fails.
    TRecordStep save = {};
    std::function<void(TArvDatenSatz& dataSet)> prepareNext = {};  // after "save and add more"
};

// True when the user has confirmed; only then the data set takes the values.
bool EditRecordDialog(TArvForm& owner, const TRecordClass& recordClass, TArvDatenSatz& dataSet,
                      const TRecordDialogOptions& options = {});
bool InsertRecordDialog(TArvForm& owner, const TRecordClass& recordClass, TArvDatenSatz& dataSet,
                        const TRecordDialogOptions& options = {});
// With "save and add more"; each record begins as the data set.
bool AddRecordsDialog(TArvForm& owner, const TRecordClass& recordClass, TArvDatenSatz& dataSet,
                      const TRecordDialogOptions& options);

enum class TRecordEditMode
{
    Change,
    Insert,
    InsertSeveral
};

bool ShowRecordEditDialog(TArvForm& owner, const TRecordClass& recordClass, TArvDatenSatz& dataSet,
                          const TRecordDialogOptions& options, TRecordEditMode mode);

class TFormDatensatzRecordEdit : public TTamselDataRecordForm
{
    Q_OBJECT

public:
    TFormDatensatzRecordEdit(TArvForm& owner, TRecordClass recordClass, TRecordDialogOptions options);
    ~TFormDatensatzRecordEdit() override;

    // Before all that follows. The first one decides the table.
    void SetDataSet(const TArvDatenSatz& dataSet);
    void SetMode(TRecordEditMode mode);
    void SetEditAllowed(bool isAllowed);
    void SetReadOnly(bool isReadOnly) override { SetEditAllowed(!isReadOnly); }
    bool CanSave() override;
    void CopyBackTo(TArvDatenSatz& dataSet);
    TEditUserControls& Panel() { return *m_panel; }  // for a check that shows its error at a field

protected:
    bool HasUnstoredInput() const override;
    void RefreshTexts() override;
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    std::unique_ptr<TArvDatenSatz> CopyOf(const TArvDatenSatz& dataSet) const;
    void LoadColumns(const QString& table);
    void ApplyReadOnlyAndColours();
    void UpdateTitles();
    void UpdateHelpContext();
    void ReadValues();
    void WriteValues();

    bool CheckInput();
    bool CheckTooLongFields();
    bool CheckPrimaryKey();
    bool CheckMandatoryFields();
    bool CheckNamingFields();
    bool Refuse(const QList<int>& emptyEditors, const QString& message);
    bool RunSaveStep();
    void SaveAndAddMore();

    TRecordClass m_recordClass;
    TRecordDialogOptions m_options;
    TRecordEditMode m_mode = TRecordEditMode::Change;
    bool m_isEditAllowed = true;
    std::unique_ptr<TArvDatenSatz> m_startingCopy;
    std::unique_ptr<TArvDatenSatz> m_workingCopy;

    TDialogLayout* m_layout;
    std::unique_ptr<TEditUserControls> m_panel;  // it asks the form, so it goes first
    QPushButton* m_saveAndMore;
    QPushButton* m_ok;
};
