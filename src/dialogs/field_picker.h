// TFormDlgSelectFeld: lets the user pick a field of the database, or one that is computed by somebody else.
#pragma once

#include "configuration/database_description.h"
#include "frame/arv_form.h"

#include <deque>

class QCheckBox;
class TNqGridItem;
class TNqStringGrid;

// Fields that the database lacks, such as those that plug-ins print. Captions are shown as they stand.
struct TVirtualUserField
{
    QString name;
    QString caption;
};

struct TVirtualUserTable
{
    QString name;
    QString caption;
    QList<TVirtualUserField> fields = {};

    void AddField(const QString& fieldName, const QString& fieldCaption)
    {
        fields += {fieldName, fieldCaption};
    }
};

struct TVirtualUserTables
{
    std::deque<TVirtualUserTable> tables;  // references to them hold while others are added

    TVirtualUserTable& FindOrAddTable(const QString& name, const QString& caption);  // by its exact name
};

// The types of the fields that are offered: bit n stands for the type with the code n.
using TFieldTypeSet = quint16;
constexpr TFieldTypeSet standardFieldTypes = 0x0B;  // texts, long texts, yes and no
constexpr TFieldTypeSet FieldTypeBit(TDataType type) { return TFieldTypeSet(1 << int(type)); }

struct TFieldChoice
{
    QStringList tables;  // those that the configuration does not describe are passed over
    TFieldTypeSet types = standardFieldTypes;
    TVirtualUserTables virtualTables = {};  // shown behind the others, whatever their fields' types
};

// Fields are "TABLE.FIELD". The current one comes back when the user cancels, and an empty text when a table
// was chosen.
QString SelectDatabaseField(const TArvConfig& config, const TFieldChoice& choice, const QString& current);

class TFormDlgSelectFeld : public TArvForm
{
    Q_OBJECT

public:
    TFormDlgSelectFeld(const TArvConfig& config, const TFieldChoice& choice, TNqForm* owner = nullptr);

    void SelectField(const QString& field);  // also a system field, which then shows; else nothing changes
    QString GetSelectedField() const;

private:
    void AddTables(const TArvConfig& config, const TFieldChoice& choice);
    void AddVirtualTables(const TVirtualUserTables& virtualTables);
    void CheckBoxSystemClick(bool isOn);
    void ShowTopRowHint() const;

    QList<QIcon> m_icons;
    TNqStringGrid* m_tree;
    QCheckBox* m_systemFields;
};
