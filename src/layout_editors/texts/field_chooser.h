// TFormPrintPropertyDlgDataBaseFieldHelpDlg: the part of a dialog that edits where one value of a layout
// comes from.
#pragma once

#include "frame/arv_form.h"
#include "layouts/text_data.h"

class QCheckBox;
class QComboBox;
class QFormLayout;
class QLineEdit;
class QPushButton;
class TPrintConfigBase;
enum class TFieldContext;

// Sets of kinds are bits: 1 for a database field, 2, 4, 8 and 32 for the others.
using TFieldKinds = int;
constexpr TFieldKinds FieldKindBit(TTextDataKind kind) { return 1 << int(kind); }
constexpr TFieldKinds fieldsWithoutFixedText = 39;
constexpr TFieldKinds allFieldKinds = 47;

QString GetFieldKindCaption(TTextDataKind kind);  // a "!!" text

struct TFieldChooserSetup
{
    TPrintConfigBase& root;
    TFieldContext context;            // GetFieldContext of the node whose value is edited
    bool offersHigherLevels = false;  // UsesRecordData of that node
    QStringList tables = {};          // of the database fields
    TFieldKinds kinds = fieldsWithoutFixedText;
    int functionKind = 0;  // 1: the functions of row filters
};

TFieldChooserSetup MakeFieldChooserSetup(const TPrintFieldListProperty& property);

// The user edits a copy of the field. Only what he changes is written, so that a language or a function that
// the lists lack stays.
class TFormPrintPropertyDlgDataBaseFieldHelpDlg : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormPrintPropertyDlgDataBaseFieldHelpDlg(const TFieldChooserSetup& setup);

    QList<TTextDataKind> GetAllowedKinds() const;
    void SetKindVisible(bool isVisible);  // the choice of the kind

    const TPrintPropertyTextDataField& GetField() const { return m_field; }
    void SetField(const TPrintPropertyTextDataField& field);
    void SetKind(TTextDataKind kind);  // with what has been entered for it

signals:
    void OnChange();

private:
    // A database field and a part property can be taken in a language, and from an assembly above.
    struct TSource
    {
        QComboBox* language;
        QCheckBox* fromAbove;
        QPushButton* settings;
        QWidget* row;  // of the last two
    };

    struct TFieldRow
    {
        TTextDataKind kind;  // for which it shows
        QWidget* field;
        bool isOffered;
    };

    void SetAllowedKinds();
    TSource MakeSource(const QString& languageName, const QString& fromAboveName,
                       const QString& settingsName);
    void AddRow(TTextDataKind kind, const QString& caption, QWidget* field, bool isOffered = true);
    void AddSourceRows(TTextDataKind kind, const TSource& source);
    void FillFunctions();
    void FillPropertyNames();

    void ShowKind(TTextDataKind kind);
    void ShowSource(const TSource& source);
    void UpdateLanguageBox();
    void KindChosen();
    void NameChanged(const QString& name);
    void DatabaseFieldChanged();
    void SelectDatabaseField();
    void EditHigherLevel();
    QString EnteredName(TTextDataKind kind) const;
    const TSource& SourceOf(TTextDataKind kind) const;

    const TFieldChooserSetup m_setup;
    TPrintPropertyTextDataField m_field;
    QFormLayout* m_rows;
    std::vector<TFieldRow> m_fieldRows;
    QComboBox* m_kind;  // its items carry the TTextDataKind
    QLineEdit* m_databaseField;
    TSource m_databaseSource;
    QComboBox* m_property;
    TSource m_propertySource;
    QComboBox* m_function;
    QLineEdit* m_variable;
    QLineEdit* m_fixedText;
};
