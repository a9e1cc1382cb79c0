/*
 * Lets the user choose where one piece of a text comes from and holds the answer in m_field.
 * SetField loads a field into the controls; each action of the user writes its part into m_field
 * and emits OnChange. The controls are connected by signals that Qt sends for user actions only,
 * so loading needs no guard against reporting itself. The rows of all kinds are built once, and
 * ShowKind shows those of the current kind, while hidden controls keep what was entered in them.
 */
#include "layout_editors/texts/field_chooser.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/property_categories.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "layout_editors/controls/field_edit.h"
#include "layout_editors/controls/rows.h"
#include "layout_editors/layout_editors_keys.h"
#include "layout_editors/texts/higher_level_dialog.h"
#include "layouts/data_object.h"
#include "layouts/layout_root.h"

#include <QCheckBox>
#include <QComboBox>

namespace {

// The order in which the kinds are offered in the box.
constexpr TTextDataKind kindsInOrder[] = {TTextDataKind::DatabaseField, TTextDataKind::PartProperty,
                                          TTextDataKind::Function, TTextDataKind::Variable,
                                          TTextDataKind::FixedText};

// One that the list lacks is added, so that it can be seen and chosen again.
void SelectItem(QComboBox& box, const QString& caption, const QVariant& data)
{
    // Items are looked up by their data, because captions depend on the language. Without a
    // caption the data itself is shown.
    if (box.findData(data) < 0)
        box.addItem(caption.isEmpty() ? data.toString() : TranslateText(caption), data);
    box.setCurrentIndex(box.findData(data));
}

}  // namespace

QString GetFieldKindCaption(TTextDataKind kind)
{
    switch (kind) {
    case TTextDataKind::PartProperty:
        return "!!Text aus Teileeigenschaften";
    case TTextDataKind::Function:
        return "!!Funktion";
    case TTextDataKind::Variable:
        return "!!Text aus Steuerdatei";
    case TTextDataKind::FixedText:
        return "!!Fester Text";
    // Serves database fields and also any value without a case of its own.
    default:
        return "!!Text aus Datenbank";
    }
}

// Gathers what the chooser must know from the node that owns the property. A property without an
// owner, or an owner outside a layout, raises an exception, since the root is dereferenced here.
TFieldChooserSetup MakeFieldChooserSetup(const TPrintFieldListProperty& property)
{
    TPrintConfigBaseObject* node = property.GetOwner();
    if (!node || !node->GetRoot())
        throw std::logic_error("the fields of a text can be chosen only within a layout");
    return {*node->GetRoot(), node->GetFieldContext(), node->UsesRecordData(), property.TableNames};
}

// m_setup has to be initialised before the two sources, because MakeSource asks it for the
// languages.
TFormPrintPropertyDlgDataBaseFieldHelpDlg::TFormPrintPropertyDlgDataBaseFieldHelpDlg(
    const TFieldChooserSetup& setup)
    : m_setup(setup),
      m_rows(MakeRows()),
      m_kind(Named("ComboArt", new QComboBox)),
      m_databaseField(Named("EditDataBase", new QLineEdit)),
      m_databaseSource(MakeSource("ComboSprache", "CheckBoxAusRoot", "ButtonEinstellungen")),
      m_property(Named("ComboPropertyTypes", new QComboBox)),
      m_propertySource(MakeSource("ComboSpracheProp", "CheckBoxAusRootProp", "ButtonEinstellungenProp")),
      m_function(Named("ComboFunction", new QComboBox)),
      m_variable(Named("EditSteuerFeld", new QLineEdit)),
      m_fixedText(Named("EditFestText", new QLineEdit))
{
    auto* column = MakeTightLayout<QVBoxLayout>(this);
    column->addLayout(m_rows);
    column->addStretch();
    m_rows->addRow("!!Typ:", m_kind);
    QWidget* databaseField = MakeFieldEdit(
        m_databaseField, MakeButton("ButtonDataBase", "...", this,
                                    &TFormPrintPropertyDlgDataBaseFieldHelpDlg::SelectDatabaseField));
    // The rows appear in the order of these calls. Several may share a caption, as only those of
    // one kind are visible at a time.
    AddRow(TTextDataKind::DatabaseField, "!!Feld:", databaseField);
    AddSourceRows(TTextDataKind::DatabaseField, m_databaseSource);
    AddRow(TTextDataKind::PartProperty, "!!Feld:", m_property);
    AddSourceRows(TTextDataKind::PartProperty, m_propertySource);
    AddRow(TTextDataKind::Function, "!!Funktion:", m_function);
    AddRow(TTextDataKind::Variable, "!!Feld:", m_variable);
    AddRow(TTextDataKind::FixedText, "!!Text:", m_fixedText);
    FillPropertyNames();
    FillFunctions();
    SetAllowedKinds();

    connect(m_kind, &QComboBox::activated, this, &TFormPrintPropertyDlgDataBaseFieldHelpDlg::KindChosen);
    connect(m_databaseField, &QLineEdit::textEdited, this,
            &TFormPrintPropertyDlgDataBaseFieldHelpDlg::DatabaseFieldChanged);
    // Only the box of the current kind is visible, so the entered name can be looked up by that
    // kind.
    for (QComboBox* box : {m_property, m_function})
        connect(box, &QComboBox::activated, this, [this] { NameChanged(EnteredName(m_field.Kind)); });
    for (QLineEdit* edit : {m_variable, m_fixedText})
        connect(edit, &QLineEdit::textEdited, this, &TFormPrintPropertyDlgDataBaseFieldHelpDlg::NameChanged);
    // Brings the rows in line with the still unset field, before anyone calls SetField.
    ShowKind(m_field.Kind);
    UpdateLanguageBox();
}

// A kind is offered only if the layout allows it and its bit is set in the setup. Only control
// file texts and part properties depend on the layout.
QList<TTextDataKind> TFormPrintPropertyDlgDataBaseFieldHelpDlg::GetAllowedKinds() const
{
    QList<TTextDataKind> kinds;
    for (const TTextDataKind kind : kindsInOrder) {
        const bool isMissing = (kind == TTextDataKind::Variable && !m_setup.root.AllowsControlFileTexts()) ||
                               (kind == TTextDataKind::PartProperty && !m_setup.root.AllowsPartProperties());
        // The & binds more tightly than the &&, so the bit is tested first and then combined with
        // the condition.
        if (!isMissing && m_setup.kinds & FieldKindBit(kind))
            kinds += kind;
    }
    return kinds;
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::SetAllowedKinds()
{
    for (const TTextDataKind kind : GetAllowedKinds())
        m_kind->addItem(GetFieldKindCaption(kind), int(kind));
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::SetKindVisible(bool isVisible)
{
    // Hides the label along with the box. The kind itself stays as it is.
    m_rows->setRowVisible(m_kind, isVisible);
}

// The languages of the print are stored by their numbers, those of the database by their codes.
TFormPrintPropertyDlgDataBaseFieldHelpDlg::TSource TFormPrintPropertyDlgDataBaseFieldHelpDlg::MakeSource(
    const QString& languageName, const QString& fromAboveName, const QString& settingsName)
{
    const TSource source = {Named(languageName, new QComboBox),
                            Named(fromAboveName, new QCheckBox("!!aus übergeordneter Baugruppe")),
                            MakeButton(settingsName, "!!Einstellungen...", this,
                                       &TFormPrintPropertyDlgDataBaseFieldHelpDlg::EditHigherLevel),
                            new QWidget};
    // With 3 languages this adds the numbers 1 to 3 and stores them as the texts "1" to "3". The
    // codes of the database follow in the same box, so both sorts can be chosen.
    if (m_setup.root.HasLanguageChoice())
        for (int number = 1; number <= m_setup.root.GetLanguageCount(); ++number)
            source.language->addItem(TranslateText("!!Sprache") + u' ' + QString::number(number),
                                     QString::number(number));
    for (const QString& language : m_setup.root.GetConfig().GetDatabaseLanguages())
        source.language->addItem(language, language);
    auto* row = MakeTightLayout<QHBoxLayout>(source.row, Scaled(12));
    row->addWidget(source.fromAbove);
    row->addWidget(source.settings);
    row->addStretch();

    // The source is captured by value because the local variable is gone when the signal comes.
    // Both sources write into the same m_field, which works as only the one of the current kind is
    // visible.
    connect(source.language, &QComboBox::activated, this, [this, source] {
        m_field.Language = source.language->currentData().toString();
        emit OnChange();
    });
    connect(source.fromAbove, &QCheckBox::clicked, this, [this, source](bool isOn) {
        m_field.HigherLevel.Active = isOn;
        // The settings matter only while the box is ticked, so the button follows it.
        source.settings->setEnabled(isOn);
        emit OnChange();
    });
    return source;
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::AddRow(TTextDataKind kind, const QString& caption,
                                                       QWidget* field, bool isOffered)
{
    // Without a caption the field takes the full width of the form.
    if (caption.isEmpty())
        m_rows->addRow(field);
    else
        m_rows->addRow(caption, field);
    // The widget is remembered because it is the key by which ShowKind finds its row in the form.
    // A row that is not offered is never shown.
    m_fieldRows.push_back({kind, field, isOffered});
}

// Rows that are not offered are built all the same, so SetField and ShowSource can fill their
// controls without asking whether they exist.
void TFormPrintPropertyDlgDataBaseFieldHelpDlg::AddSourceRows(TTextDataKind kind, const TSource& source)
{
    AddRow(kind, "!!Sprache:", source.language, m_setup.root.HasLanguageChoice());
    AddRow(kind, {}, source.row, m_setup.offersHigherLevels);
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::FillFunctions()
{
    // A function must fit both the purpose given in the setup and the type of the layout. Its
    // caption is shown, its name is stored.
    for (const TPrintFieldFunction& function : PrintFieldFunctions())
        if (function.kind == m_setup.functionKind &&
            function.layoutKinds.contains(m_setup.root.GetLayoutType()))
            m_function->addItem(function.caption, function.name);
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::FillPropertyNames()
{
    TNoteCategoryList categories;
    categories.LoadFromConfig(m_setup.root.GetConfig(), keys::PartPropertyCategories);
    for (const QString& key : categories.GetKeys())
        m_property->addItem(key, key);
}

// Gives the database source for every kind except part properties, even for those that have no
// source. Callers must check that first, as SetKind does.
const TFormPrintPropertyDlgDataBaseFieldHelpDlg::TSource&
TFormPrintPropertyDlgDataBaseFieldHelpDlg::SourceOf(TTextDataKind kind) const
{
    return kind == TTextDataKind::PartProperty ? m_propertySource : m_databaseSource;
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::SetField(const TPrintPropertyTextDataField& field)
{
    // Taken over first because ShowSource reads the language and the higher level from m_field.
    m_field = field;
    // A kind that the layout does not allow is added to the box, so an existing field can still be
    // shown.
    SelectItem(*m_kind, GetFieldKindCaption(field.Kind), int(field.Kind));
    switch (field.Kind) {
    case TTextDataKind::PartProperty:
        SelectItem(*m_property, field.Name, field.Name);
        ShowSource(m_propertySource);
        break;
    case TTextDataKind::Function:
        SelectItem(*m_function, GetFieldFunctionCaption(field.Name), field.Name);
        break;
    case TTextDataKind::Variable:
        m_variable->setText(field.Name);
        break;
    case TTextDataKind::FixedText:
        m_fixedText->setText(field.Name);
        break;
    default:
        m_databaseField->setText(field.Name);
        ShowSource(m_databaseSource);
        // Needs the new field name in the edit, and comes after ShowSource because it may overrule
        // it. Only the controls are adjusted; m_field keeps its stored language until the user
        // edits the field.
        UpdateLanguageBox();
    }
    ShowKind(field.Kind);
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::ShowKind(TTextDataKind kind)
{
    for (const TFieldRow& row : m_fieldRows)
        m_rows->setRowVisible(row.field, row.isOffered && row.kind == kind);
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::ShowSource(const TSource& source)
{
    // A field without a stored language shows the first one in the list.
    if (m_field.Language.isEmpty())
        source.language->setCurrentIndex(0);
    else
        SelectItem(*source.language, m_field.Language, m_field.Language);
    source.fromAbove->setChecked(m_field.HigherLevel.Active);
    source.settings->setEnabled(m_field.HigherLevel.Active);
}

// Only some fields exist in several languages, and those of drawings and plug-ins only in the assembly
// itself.
void TFormPrintPropertyDlgDataBaseFieldHelpDlg::UpdateLanguageBox()
{
    // The table part decides about the source. A name that starts with a bracket counts as virtual
    // if more follows; a lone bracket, as while typing, does not.
    const auto [table, field] = SplitTableField(m_databaseField->text());
    const bool isVirtual = table.size() > 1 && table.startsWith(u'[');
    const bool isOfAssembly = isVirtual || table == IMAGES;
    m_databaseSource.fromAbove->setEnabled(!isOfAssembly);
    // The tick is removed as well as disabled, since DatabaseFieldChanged reads it from the box.
    if (isOfAssembly) {
        m_databaseSource.fromAbove->setChecked(false);
        m_databaseSource.settings->setEnabled(false);
    }

    const auto description = m_setup.root.GetConfig().GetDataBaseDescription();
    // The order of the conditions matters: for virtual tables the database description is not
    // asked.
    const bool hasLanguages =
        m_setup.root.HasLanguageChoice() && (isVirtual || description->IsMultiLanguageField(table, field) ||
                                             description->IsEnumField(table, field));
    QComboBox& language = *m_databaseSource.language;
    language.setEnabled(hasLanguages);
    // With no item chosen the box yields an empty language, which DatabaseFieldChanged then
    // stores. When languages become available again the first is taken, but an existing choice is
    // kept.
    if (!hasLanguages)
        language.setCurrentIndex(-1);
    else if (language.currentIndex() < 0)
        language.setCurrentIndex(0);
}

// The boxes give their stored data, not the caption that is shown. If nothing is chosen the name
// is empty.
QString TFormPrintPropertyDlgDataBaseFieldHelpDlg::EnteredName(TTextDataKind kind) const
{
    switch (kind) {
    case TTextDataKind::PartProperty:
        return m_property->currentData().toString();
    case TTextDataKind::Function:
        return m_function->currentData().toString();
    case TTextDataKind::Variable:
        return m_variable->text();
    case TTextDataKind::FixedText:
        return m_fixedText->text();
    default:
        return m_databaseField->text();
    }
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::KindChosen()
{
    // SetKind does not report anything itself, so the signal is sent here, even if the same kind
    // was chosen again.
    SetKind(TTextDataKind(m_kind->currentData().toInt()));
    emit OnChange();
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::SetKind(TTextDataKind kind)
{
    // Leaves m_field untouched, so a stored language that the box does not show is not lost.
    if (kind == m_field.Kind)
        return;
    m_field.Kind = kind;
    // Takes what the control of the new kind still holds. Whoever enters "abc" as fixed text,
    // changes to a function and comes back finds "abc" again.
    m_field.Name = EnteredName(kind);
    // Kinds without a source get no language and no active higher level, so nothing of the
    // previous kind is left in force. The other settings of the higher level stay stored.
    const bool hasSource = kind == TTextDataKind::DatabaseField || kind == TTextDataKind::PartProperty;
    m_field.Language = hasSource ? SourceOf(kind).language->currentData().toString() : QString();
    m_field.HigherLevel.Active = hasSource && SourceOf(kind).fromAbove->isChecked();
    ShowKind(kind);
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::NameChanged(const QString& name)
{
    m_field.Name = name;
    emit OnChange();
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::DatabaseFieldChanged()
{
    // Must come first, as it may clear the language and the tick that are read next. NameChanged
    // comes last, so OnChange is sent once, when name, language and higher level fit together.
    UpdateLanguageBox();
    m_field.Language = m_databaseSource.language->currentData().toString();
    m_field.HigherLevel.Active = m_databaseSource.fromAbove->isChecked();
    NameChanged(m_databaseField->text());
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::SelectDatabaseField()
{
    const QString chosen =
        m_setup.root.SelectDatabaseFieldFor(m_setup.tables, m_databaseField->text(), m_setup.context);
    // An empty answer means that nothing was chosen, and the old field stays.
    if (chosen.isEmpty())
        return;
    m_databaseField->setText(chosen);
    // Setting the text from code does not raise textEdited, so the follow-up has to be called
    // here.
    DatabaseFieldChanged();
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlg::EditHigherLevel()
{
    // The dialog is given the settings in m_field. A change is reported only if Edit returns true.
    if (MakeHigherLevelDialog(m_field.HigherLevel, m_setup.root.GetConfig())->Edit())
        emit OnChange();
}
