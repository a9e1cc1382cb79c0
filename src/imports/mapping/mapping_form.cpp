/*
 * Lets the user give each column of an import file up to three system fields and three database
 * fields, beside a preview of the file. SetImportKinds fills the choices and SetFileName loads the
 * preview and fits m_mapping to its width. ShowColumn copies the chosen column from m_mapping into
 * the controls, and StoreColumn writes them back at each change by the user. Both rely on
 * m_isShowing: without it, controls that are only half filled would overwrite the mapping.
 * SetImportKinds has to come before LoadSettings, which looks at the kinds.
 */
#include "imports/mapping/mapping_form.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/data_versions.h"
#include "dialogs/field_picker.h"
#include "foundation/files/file_tools.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QAction>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLineEdit>

static constexpr int rolesOfColumn = 3;  // system fields, and as many fields of the database

TFormFormatExcel::TFormFormatExcel(TArvForm& owner)
    : TArvForm(&owner),
      m_preview(new TTablePreview),
      m_hasHeader(Named("CheckBoxUeber", new QCheckBox("!!Erste Zeile ist Überschrift"))),
      m_trims(Named("CheckBoxTrim", new QCheckBox("!!Führende Leerzeichen entfernen"))),
      m_column(Named("ComboBoxSpalte", new QComboBox))
{
    m_hasHeader->setChecked(true);
    m_trims->setChecked(true);

    auto* options = new QHBoxLayout;
    options->setSpacing(Scaled(24));
    options->addWidget(m_hasHeader);
    options->addWidget(m_trims);
    options->addStretch();
    auto* layout = MakeTightLayout<QVBoxLayout>(this, Scaled(8));
    layout->addLayout(options);
    layout->addWidget(m_preview, 1);
    layout->addWidget(MakeColumnPanel());

    m_preview->OnStyleNeeded = [this](TNqGridItem& row, int column, TNqCellStyle& style) {
        if (column == m_column->currentIndex())
            style.background = palette().highlight().color();
        else if (row.Index() == 0 && HasHeaderRow())
            style.background = palette().midlight().color();
    };
    connect(m_preview, &TNqStringGrid::HeaderClicked, this, &TFormFormatExcel::SelectColumn);
    connect(m_preview, &TNqStringGrid::CellClicked, this,
            [this](const TNqGridSpot& spot) { SelectColumn(spot.column); });
    connect(m_column, &QComboBox::currentIndexChanged, this, [this] {
        m_preview->Refresh();
        ShowColumn();
    });
    // The header option only changes the colour of row 0, so a repaint is enough; the next option
    // changes the cells and needs the file again.
    connect(m_hasHeader, &QCheckBox::toggled, m_preview, &TNqStringGrid::Refresh);
    // The exchange empties m_fileName and passes on the old name. With the member still set,
    // SetFileName would find the same name and return without reading.
    connect(m_trims, &QCheckBox::toggled, this, [this] {
        if (!m_fileName.isEmpty())
            SetFileName(std::exchange(m_fileName, {}));
    });
}

QWidget* TFormFormatExcel::MakeColumnPanel()
{
    auto* panel = new QWidget;
    auto* roles = new QFormLayout;
    roles->addRow("!!Spalte", m_column);
    for (int i = 0; i < rolesOfColumn; ++i) {
        auto* role = Named("ComboBoxSystem" + QString::number(i + 1), new QComboBox);
        roles->addRow(i == 0 ? QString("!!Systemfelder") : QString(), role);
        connect(role, &QComboBox::currentIndexChanged, this, &TFormFormatExcel::StoreColumn);
        m_systemFields += role;
    }
    m_databaseFields = Named("GroupDatenbankfelder", new QGroupBox("!!Datenbankfelder"));
    auto* targets = new QGridLayout(m_databaseFields);
    for (int i = 0; i < rolesOfColumn; ++i) {
        m_targets.push_back(MakeTargetRow(i + 1));
        targets->addWidget(m_targets.back().field, i, 0);
        targets->addWidget(m_targets.back().language, i, 1);
    }
    auto* sides = MakeTightLayout<QHBoxLayout>(panel, Scaled(24));
    sides->addLayout(roles, 1);
    sides->addWidget(m_databaseFields, 1);
    return panel;
}

TFormFormatExcel::TTargetRow TFormFormatExcel::MakeTargetRow(int number)
{
    const TTargetRow target = {Named("ComboEdit" + QString::number(number), new QLineEdit),
                               Named("ComboBoxSprache" + QString::number(number), new QComboBox)};
    // Index 0 must stay the empty language: ShowColumn and EnableLanguages select it to say that
    // there is none.
    target.language->addItem(QString());
    target.language->addItems(GetConfig().GetDatabaseLanguages());

    QAction* choose =
        target.field->addAction(GetNamedPicture("ImgTableFieldSelect"), QLineEdit::TrailingPosition);
    choose->setObjectName("Choose");
    choose->setText("!!Feld auswählen");
    QAction* clear = target.field->addAction(GetThemePicture("edit-clear"), QLineEdit::TrailingPosition);
    clear->setObjectName("Clear");
    clear->setText("!!Löschen");
    connect(choose, &QAction::triggered, this, [this, target] { ChooseTarget(target); });
    connect(clear, &QAction::triggered, target.field, &QLineEdit::clear);
    connect(target.field, &QLineEdit::textChanged, this, &TFormFormatExcel::StoreColumn);
    connect(target.language, &QComboBox::currentIndexChanged, this, &TFormFormatExcel::StoreColumn);
    return target;
}

void TFormFormatExcel::SetImportKinds(TImportKinds kinds)
{
    using enum TImportKind;
    m_kinds = kinds;
    // Bits 2 to 22, that is (1 << 23) - (1 << 2), and bit 24. This leaves out DrawingPool (1),
    // NumberedAssemblies (23) and EnumerationsOfFields (25), whose columns can't go to database
    // fields.
    constexpr TImportKinds withTargets =
        ((1u << (int(ActionsOnly) + 1)) - (1u << 2)) | ImportKinds(Enumerations);
    m_databaseFields->setEnabled(kinds & withTargets);
    m_mapping.OfferedFields = GetOfferedSystemFields(kinds, GetConfig().GetDataVersion());
    // Clearing and filling the boxes changes their index, which calls StoreColumn. The flag makes
    // it return, so the mapping survives until ShowColumn selects its values in the new lists.
    m_isShowing = true;
    for (QComboBox* role : std::as_const(m_systemFields)) {
        role->clear();
        for (const AnzRec& field : m_mapping.OfferedFields)
            role->addItem(TranslateText(field.caption), field.name);
    }
    m_isShowing = false;
    ShowColumn();
}

void TFormFormatExcel::SetRemoveQuotes(bool isOn)
{
    // The preview was read with the old option. Forgetting the name makes the next SetFileName
    // read the file even if it is the same one.
    m_removesQuotes = isOn;
    m_fileName.clear();
}

void TFormFormatExcel::SetSeparator(const QString& separator)
{
    m_separator = separator;
    m_fileName.clear();
}

void TFormFormatExcel::SetFileName(const QString& fileName)
{
    if (fileName == m_fileName)
        return;
    if (FileExistsNoWildcard(fileName)) {
        TNqExcel reader;
        reader.RemoveQuotes = m_removesQuotes;
        reader.TrimLeadingSpaces = GetTrimLeadingSpaces();
        reader.SetSeparator(m_separator);
        m_preview->LoadFile(fileName, reader);
    }
    m_fileName = fileName;
    if (!FileExistsNoWildcard(fileName) || !FitMappingToFile())
        return;
    // The refill moves the index from none to the first column, and each move would call
    // ShowColumn. It runs once at the end instead, with column 1 selected.
    m_isShowing = true;
    m_column->clear();
    for (int column = 1; column <= m_preview->TableColumnCount(); ++column)
        m_column->addItem(QString::number(column));
    m_isShowing = false;
    m_preview->Refresh();
    ShowColumn();
}

// Gives the mapping as many columns as the file. With 8 mapped columns and a file of 5, yes cuts
// the last 3, no keeps all 8 and goes on, and any other answer returns false, so that SetFileName
// leaves the list of columns alone. A mapping of 3 grows to 5 without a question.
bool TFormFormatExcel::FitMappingToFile()
{
    const int columns = m_preview->TableColumnCount();
    if (columns < m_mapping.Count()) {
        const int answer =
            ShowMessageDialog("!!Importdatei hat weniger Spalten als zugeordnet sind! Sollen die "
                              "Spalten abgeschnitten werden?",
                              TPromptKind::Confirmation, PromptYes | PromptNo | PromptAbort, PromptNo);
        if (answer != ModalYes)
            return answer == ModalNo;
    }
    m_mapping.SetMappingColumnCount(columns);
    return true;
}

void TFormFormatExcel::SelectColumn(int column)
{
    // A negative index would deselect the column, and StoreColumn would then ignore what the user
    // enters.
    if (column >= 0)
        m_column->setCurrentIndex(column);
}

void TFormFormatExcel::ShowColumn()
{
    if (m_isShowing)
        return;
    m_isShowing = true;
    const int index = m_column->currentIndex();
    // The mapping can be shorter than the file after LoadSettings, and no column is chosen before
    // a file is loaded. Both cases show empty controls.
    const TExcelUmsetzFeld column =
        index >= 0 && index < m_mapping.Count() ? m_mapping.GetColumn(index) : TExcelUmsetzFeld();
    for (int i = 0; i < rolesOfColumn; ++i) {
        QComboBox& role = *m_systemFields[i];
        // findData gives -1 for a name that these import kinds don't offer; the box then shows
        // entry 0, which stands for no system field.
        role.setCurrentIndex(std::max(role.findData(column.SystemFelder.value(i)), 0));
        const auto& [field, language] = m_targets[size_t(i)];
        field->setText(i < column.TargetCount() ? column.GetTarget(i) : QString());
        language->setCurrentIndex(std::max(language->findText(column.GetTargetLanguage(i)), 0));
    }
    EnableLanguages();
    m_isShowing = false;
}

// Rebuilds the chosen column from all its controls, at each typed letter too, so m_mapping is up
// to date without a separate step to accept the input.
void TFormFormatExcel::StoreColumn()
{
    const int index = m_column->currentIndex();
    if (m_isShowing || index < 0)
        return;
    // Columns that the file lacks stay, if the user wants to keep them.
    m_mapping.SetMappingColumnCount(std::max(m_mapping.Count(), m_preview->TableColumnCount()));
    // Has to come before the languages are read below: it resets the language of a field that
    // isn't multilingual, so none is stored with it.
    EnableLanguages();
    TExcelUmsetzFeld& column = m_mapping.GetColumn(index);
    // The lists are filled anew without gaps. If only the second box has a system field, it is
    // stored at index 0 and appears in the first box when the column is shown again.
    column.Clear();
    for (const QComboBox* role : std::as_const(m_systemFields))
        if (const QString name = role->currentData().toString(); !name.isEmpty())
            column.SystemFelder += name;
    for (const auto& [field, language] : m_targets)
        if (!field->text().isEmpty())
            column.AddTarget(field->text(), language->currentText());
}

void TFormFormatExcel::EnableLanguages()
{
    // Resetting a language signals StoreColumn, which would call this method again. The rollback
    // restores the former value rather than false, because ShowColumn calls this while its own
    // flag is still set.
    const QScopedValueRollback showing(m_isShowing, true);
    const auto description = GetConfig().GetDataBaseDescription();
    for (const auto& [field, language] : m_targets) {
        // Nothing is found for an empty or half typed name, so the language stays disabled until
        // the text is the key of a multilingual field.
        const TArvDataBaseField* described = description->FindFieldByKey(field->text());
        language->setEnabled(described && described->isMultiLanguage);
        if (!language->isEnabled())
            language->setCurrentIndex(0);
    }
}

// The first matching row decides, so the order counts when several kinds are set: PartsLists with
// Prices gives the five tables of PartsLists, or four if the data is too old for PREISE. A kind
// without a row gives an empty list.
QStringList TFormFormatExcel::GetOfferedTables() const
{
    using enum TImportKind;
    const int dataVersion = GetConfig().GetDataVersion();
    const QStringList prices = dataVersion >= firstWith::Currencies ? QStringList(PREISE) : QStringList();
    const std::vector<std::pair<TImportKind, QStringList>> tables = {
        {Materials, QStringList(MAT) + prices},
        {PartsLists, QStringList({MAT, KATALOG, ZUSATZ, INFO}) + prices},
        {Sheets, {IMAGES}},
        {Documents, {DOKU}},
        {Chapters, {KAPITEL}},
        {DocumentLinks, {DOKULINK}},
        {Prices, prices},
        {History, {HISTORY}},
        {AdditionalGraphics, {ICONS}},
        {Structure, {STRUKT}},
        {Enumerations, dataVersion >= firstWith::Enumerations ? QStringList(ENUM) : QStringList()},
    };
    for (const auto& [kind, offered] : tables)
        if (m_kinds & ImportKinds(kind))
            return offered;
    return {};
}

void TFormFormatExcel::ChooseTarget(const TTargetRow& target)
{
    TFieldChoice choice = {GetOfferedTables()};
    choice.types |= FieldTypeBit(TDataType::Price) | FieldTypeBit(TDataType::Pictures);
    if (GetConfig().GetDataVersion() >= firstWith::Enumerations)
        choice.types |= FieldTypeBit(TDataType::Enumeration);
    // An empty result leaves the target as it was. Otherwise setText stores the column too,
    // through textChanged.
    const QString field = SelectDatabaseField(GetConfig(), choice, target.field->text());
    if (!field.isEmpty())
        target.field->setText(field);
}

bool TFormFormatExcel::GetTrimLeadingSpaces() const { return m_trims->isChecked(); }

bool TFormFormatExcel::HasHeaderRow() const { return m_hasHeader->isChecked(); }

void TFormFormatExcel::LoadSettings(const IArvConfigNat& config, const QString& key)
{
    using enum TImportKind;
    m_mapping.LoadFromConfig(config, ChildKey(key, "Felder"));
    // Only Documents offers DocumentLanguage. In mappings for these two kinds, the name is
    // replaced by the one they do offer; otherwise ShowColumn would find no entry for it. The
    // comparison is exact, so a set of several kinds isn't converted.
    if (m_kinds == ImportKinds(Chapters) || m_kinds == ImportKinds(DocumentLinks)) {
        for (int i = 0; i < m_mapping.Count(); ++i)
            m_mapping.GetColumn(i).SystemFelder.replaceInStrings(SystemField::DocumentLanguage,
                                                                 SystemField::ParentNodeLanguage);
    }
    m_hasHeader->setChecked(config.ReadBool(ChildKey(key, "Ueberschrift"), true));
    // If this changes the box while a file is shown, the file is read again and the mapping is
    // fitted to it, so the mapping has to be loaded before.
    m_trims->setChecked(config.ReadBool(ChildKey(key, "TrimLeadingSpaces"), true));
    ShowColumn();
}

void TFormFormatExcel::SaveSettings(IArvConfigNat& config, const QString& key) const
{
    m_mapping.SaveToConfig(config, ChildKey(key, "Felder"));
    // TImportFileFormat reads this name and the next one with the same default, so they must be
    // changed in both places. The separator and the removal of quotes aren't saved here.
    config.WriteBool(ChildKey(key, "Ueberschrift"), HasHeaderRow());
    config.WriteBool(ChildKey(key, "TrimLeadingSpaces"), GetTrimLeadingSpaces());
}
