// TFormConfigRabatt: its controls, the settings and the cells.
#include "quotation/settings/discount_page.h"

#include "configuration/built_in_tables.h"
#include "configuration/countries_and_currencies.h"
#include "dialogs/field_picker.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/discount_groups.h"
#include "quotation/settings/group_header.h"
#include "quotation/settings/table_tools.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QMenu>

// Column 0 is the category. The groups begin at column 2 and take one column each, or two with
// limits: the first then has columns 2 and 3, the second 4 and 5.
static constexpr int descriptionColumn = 1;
static constexpr int firstGroupColumn = 2;

// Members are built in the order of their declaration. MakeSettingsPanel() uses the four widgets
// listed before m_settings, and the group header needs the grid, so those have to be declared
// earlier.
TFormConfigRabatt::TFormConfigRabatt(TArvForm& owner)
    : TTamselOptForm(&owner),
      m_isHost(GetConfig().IsHostMode()),
      m_categoryField(Named("edtMatCategory", new QLineEdit)),
      m_dealerEdits(Named("cbxDealerEditDiscountGroups", new QCheckBox("!!Händler kann Gruppen Editieren"))),
      m_usesLimits(Named("cbxUseDiscountLimits", new QCheckBox("!!Grenzen verwenden"))),
      m_quoteSettings(Named("gbxViewerEdit", new QWidget)),
      m_settings(MakeSettingsPanel()),
      m_grid(Named("GridRabatt", new TNqStringGrid)),
      m_groupHeader(Named("headerDiscountGroups", new TGroupHeader(*m_grid))),
      m_emptyNotice(new TEmptyNotice),
      m_surchargeNotice(
          Named("lblSurcharge", new QLabel("!!Ein Rabatt ist negativ, ein Aufschlag positiv."))),
      m_buttons(Named("PanelButtons", new QWidget)),
      m_new(MakeButton("btnNew", "!!Neu", this, &TFormConfigRabatt::AddGroup)),
      m_delete(MakeButton("btnDelete", "!!Löschen", this, &TFormConfigRabatt::DeleteGroup)),
      m_rename(MakeButton("btnRename", "!!Umbenennen", this, &TFormConfigRabatt::RenameGroup)),
      m_save(MakeButton("btnSave", "!!Speichern", this, &TFormConfigRabatt::SaveFile)),
      m_categoryMenu(Named("menuMatCategory", new QMenu(this))),
      m_groupMenu(Named("menuDiscountGroup", new QMenu(this)))
{
    SetCaption("!!Rabatt");
    m_grid->SetMultiSelect(false);
    m_grid->OnTextNeeded = [this](TNqGridItem& item, int column) { return TextOfCell(item.Index(), column); };
    m_grid->OnEditorNeeded = [this](TNqGridItem& item, int column) { return EditorOf(item.Index(), column); };
    // A click on the category or the description gives group -1, for which SelectGroup() goes to
    // column 0.
    connect(m_grid, &TNqStringGrid::HeaderClicked, this,
            [this](int column) { SelectGroup(GroupOf(column)); });
    // The current cell counts here, not just the selected row: a move sideways within the row can
    // lead to another group.
    connect(m_grid->selectionModel(), &QItemSelectionModel::currentChanged, this,
            &TFormConfigRabatt::UpdateButtons);
    connect(m_grid, &QWidget::customContextMenuRequested, this,
            [this](const QPoint& point) { m_categoryMenu->popup(m_grid->viewport()->mapToGlobal(point)); });
    m_grid->setContextMenuPolicy(m_isHost ? Qt::CustomContextMenu : Qt::NoContextMenu);
    // Section 0 of this header spans the category and the description, so group 0 is section 1.
    connect(m_groupHeader, &QHeaderView::sectionClicked, this,
            [this](int section) { SelectGroup(section - 1); });
    connect(m_groupHeader, &QWidget::customContextMenuRequested, this, [this](const QPoint& point) {
        // Selected first, so that the menu's commands act on the group under the pointer. The
        // right to edit is asked at each click, because loading the settings can change it.
        SelectGroup(m_groupHeader->logicalIndexAt(point) - 1);
        if (MayEdit())
            m_groupMenu->popup(m_groupHeader->viewport()->mapToGlobal(point));
    });
    m_groupHeader->setContextMenuPolicy(Qt::CustomContextMenu);
    AddCommands(*m_new, &TFormConfigRabatt::AddCategory, &TFormConfigRabatt::AddGroup);
    AddCommands(*m_rename, &TFormConfigRabatt::RenameCategory, &TFormConfigRabatt::RenameGroup);
    AddCommands(*m_delete, &TFormConfigRabatt::DeleteCategory, &TFormConfigRabatt::DeleteGroup);

    auto* buttons = MakeTightLayout<QHBoxLayout>(m_buttons, Scaled(8));
    for (QPushButton* button : {m_new, m_delete, m_rename})
        buttons->addWidget(button);
    buttons->addStretch();
    buttons->addWidget(MakeButton("btnLoad", "!!Laden", this, &TFormConfigRabatt::LoadFile));
    buttons->addWidget(m_save);

    auto* table = MakeTightLayout<QVBoxLayout>();
    table->addWidget(m_groupHeader);
    table->addWidget(m_grid, 1);
    table->addWidget(m_emptyNotice, 1);
    auto* layout = MakeTightLayout<QVBoxLayout>(this, Scaled(12));
    // A dealer doesn't see the panel, but its check boxes still hold what was loaded, and
    // MayEdit() reads one of them.
    m_settings->setVisible(m_isHost);
    layout->addWidget(m_settings);
    layout->addLayout(table, 1);
    layout->addWidget(m_surchargeNotice);
    layout->addWidget(m_buttons);
}

QWidget* TFormConfigRabatt::MakeSettingsPanel()
{
    QAction* choose = m_categoryField->addAction(GetNamedPicture("ImgDbBtn"), QLineEdit::TrailingPosition);
    choose->setText("!!Feld auswählen");
    m_categoryField->setClearButtonEnabled(true);
    connect(choose, &QAction::triggered, this, &TFormConfigRabatt::ChooseCategoryField);
    // Limits change the number of columns of a group, so the table has to be built anew.
    connect(m_usesLimits, &QCheckBox::toggled, this, [this](bool isOn) {
        m_table.UseLimit = isOn;
        ShowTable();
    });

    auto* quotes = MakeTightLayout<QHBoxLayout>(m_quoteSettings, Scaled(16));
    quotes->addWidget(m_dealerEdits);
    quotes->addWidget(m_usesLimits);
    quotes->addStretch();
    auto* heading = new QLabel("!!Feldkonfiguration");
    SetTextKind(*heading, TTextKind::Caption);
    auto* panel = Named("PanelSettings", new QWidget);
    auto* layout = MakeTightLayout<QFormLayout>(panel, Scaled(8));
    layout->addRow(heading);
    layout->addRow("!!Feld Material-Kategorie:", m_categoryField);
    layout->addRow(m_quoteSettings);
    return panel;
}

// A host's buttons ask whether a category or a group is meant; those of a dealer are for groups.
void TFormConfigRabatt::AddCommands(QPushButton& button, TCommand ofCategory, TCommand ofGroup)
{
    const auto add = [&](QMenu& menu, const QString& caption, TCommand command, QList<QAction*>& needOne) {
        QAction* action = AddCommand(menu, {}, caption, this, command);
        // Renaming and deleting need something to work on, so UpdateButtons() switches the actions
        // collected here. Those of m_new stay out of the lists.
        if (&button != m_new)
            needOne += action;
    };
    add(*m_categoryMenu, button.text(), ofCategory, m_categoryActions);
    add(*m_groupMenu, button.text(), ofGroup, m_groupActions);
    if (!m_isHost)
        return;
    auto* kinds = new QMenu(&button);
    add(*kinds, "!!Material-Kategorie", ofCategory, m_categoryActions);
    // The group has to stay the last action of this menu, because UpdateButtons() reaches it with
    // last().
    add(*kinds, "!!Rabatt-Gruppe", ofGroup, m_groupActions);
    button.setMenu(kinds);
}

void TFormConfigRabatt::ChooseCategoryField()
{
    const QString field = SelectDatabaseField(GetConfig(), {{MAT, PREISE}}, m_categoryField->text());
    // An empty result leaves the field that was there.
    if (!field.isEmpty())
        m_categoryField->setText(field);
}

void TFormConfigRabatt::SetKind(TOrderMode kind)
{
    // Has to be set before the settings are loaded or written, since it picks their keys.
    m_kind = kind;
    m_quoteSettings->setVisible(kind == TOrderMode::Quote);
}

bool TFormConfigRabatt::MayEdit() const { return m_isHost || m_dealerEdits->isChecked(); }

TArvConfig& TFormConfigRabatt::TableConfig() const { return m_isHost ? GetConfig() : GetQuotationConfig(); }

TRabattsatzRecs TFormConfigRabatt::ReadTable() const
{
    return ReadDiscounts(GetConfig(), TableConfig(), keys::KeysOf(m_kind).discounts);
}

void TFormConfigRabatt::LoadSettings()
{
    const keys::TOrderModeKeys& settings = keys::KeysOf(m_kind);
    // For orders the box stays off whatever is stored, so a dealer can't edit those discounts. For
    // quotes he may unless the setting forbids it.
    m_dealerEdits->setChecked(m_kind == TOrderMode::Quote && GetConfig().ReadBool(settings.discount, true));
    m_categoryField->setText(GetConfig().Read(settings.categoryField));
    m_table = ReadTable();
    m_loaded = m_table;
    RememberGroups();
    // The handler of this box writes into m_table, so the loaded table has to be in place. It runs
    // only when the state changes, which is why ShowTable() is still called below.
    m_usesLimits->setChecked(m_table.UseLimit);
    m_buttons->setVisible(MayEdit());
    ShowTable();
    SelectGroup(-1);  // the user chooses what to rename or delete
}

void TFormConfigRabatt::WriteSettings()
{
    const keys::TOrderModeKeys& settings = keys::KeysOf(m_kind);
    TUpdateGuard update(TableConfig());
    if (m_isHost) {
        GetConfig().Write(settings.categoryField, m_categoryField->text());
        GetConfig().WriteBool(settings.discount, m_dealerEdits->isChecked());
    }
    WriteNewGroupNames();
    // Merging and saving work on a copy. m_table and m_loaded follow after Commit(), so an
    // exception on the way leaves the edits pending for the next attempt.
    TRabattsatzRecs table = m_table;
    if (table != m_loaded) {
        // Brings in what has been stored since loading, with m_loaded as the common starting
        // point.
        table.MergeStored(m_loaded, ReadTable());
        table.SaveToConfig(TableConfig(), settings.discounts);
    }
    update.Commit();
    m_table = m_loaded = table;
}

void TFormConfigRabatt::RememberGroups()
{
    m_storedGroups.clear();
    // A stored name maps to itself at first. A group counts as renamed once its value differs from
    // its key.
    for (const QString& group : m_table.GetGroupNames())
        m_storedGroups.insert(group, group);
}

// A host has no customers. When the settings can't be stored now, the next attempt must not rename again.
void TFormConfigRabatt::WriteNewGroupNames()
{
    const QStringList groups = m_table.GetGroupNames();
    // With A kept and B renamed to C, {A: A, B: C} shrinks to {B: C}. A new name that the table no
    // longer has is dropped too, as when the group was deleted after it was renamed.
    QHash<QString, QString> newNames = m_storedGroups;
    newNames.removeIf(
        [&](const auto& group) { return group.key() == group.value() || !groups.contains(group.value()); });
    if (m_isHost || newNames.isEmpty())
        return;
    RenameDiscountGroups(GetQuotationDbs(), m_storedGroups.keys(), newNames);
    NoteNewGroupNames(GetQuotationConfig(), newNames);
    CopyDiscountsOfOrders(newNames);
    RememberGroups();
}

// Orders have discounts for the same groups. The old names stay there: the orders of closed quotes need them.
void TFormConfigRabatt::CopyDiscountsOfOrders(const QHash<QString, QString>& newNames)
{
    const QString& key = keys::KeysOf(TOrderMode::Order).discounts;
    const bool hasOwn = GetQuotationConfig().KeyExists(key);
    TRabattsatzRecs stored;
    // A dealer without his own discounts for orders starts from the catalogue's. He gets a table
    // of his own only if copying the groups has changed something.
    stored.LoadFromConfig(hasOwn ? GetQuotationConfig() : GetConfig(), key);
    TRabattsatzRecs copied = stored;
    copied.CopyGroups(newNames);
    if (copied != stored)
        copied.SaveToConfig(GetQuotationConfig(), key);
}

// The caption above the categories is translated while the table is built, so new texts need a new
// table.
void TFormConfigRabatt::RefreshTexts() { ShowTable(); }

void TFormConfigRabatt::ShowTable()
{
    // ValueOf() finds the name of a column's group in this list, so it has to be renewed before
    // the grid asks for cells.
    m_groups = m_table.GetGroupNames();
    m_groupHeader->Clear();
    // The leading section is as wide as the two fixed columns, which keeps the group names above
    // their own columns.
    m_groupHeader->AddGroup(TranslateText("!!Material-Kategorie"), firstGroupColumn);
    QList<TNqGridColumn> columns = {
        {.caption = "!!Kategorie", .width = Scaled(120)},
        {.caption = "!!Beschreibung", .width = Scaled(160), .stretches = true, .isEditable = true}};
    const auto addColumn = [&](const QString& caption, const QString& hint) {
        columns += TNqGridColumn{.caption = caption,
                                 .width = Scaled(m_table.UseLimit ? 96 : 120),
                                 .kind = TNqFieldKind::Number,
                                 .isEditable = true,
                                 .hint = hint};
    };
    for (const QString& group : std::as_const(m_groups)) {
        m_groupHeader->AddGroup(group, ColumnsPerGroup());
        addColumn("!!Prozent", "!!Ein Rabatt ist negativ, ein Aufschlag positiv.");
        if (m_table.UseLimit)
            addColumn("!!Grenze", "!!Bis zu diesem Preis bleibt der Prozentsatz außer Betracht.");
    }
    m_grid->SetColumns(columns);
    m_grid->SetRowCount(m_table.Count());

    // The notice takes the place of grid and header. A host is told to create or load categories,
    // a dealer who may edit to load them, and one who may not gets no advice.
    const bool isEmpty = m_table.Count() == 0;
    m_grid->setVisible(!isEmpty);
    m_groupHeader->setVisible(!isEmpty);
    m_emptyNotice->setVisible(isEmpty);
    QString whatHelps;
    if (m_isHost)
        whatHelps = "!!Legen Sie eine an, oder laden Sie eine Rabattdatei.";
    else if (MayEdit())
        whatHelps = "!!Laden Sie eine Rabattdatei (*.xml), die welche enthält.";
    m_emptyNotice->SetNotice(GetNamedPicture("imgAccountLedgers"), "!!Es gibt noch keine Materialkategorien",
                             whatHelps);
    UpdateButtons();
    UpdateSurchargeNotice();
}

// A discount that was typed without its "-" raises the prices.
void TFormConfigRabatt::UpdateSurchargeNotice() { m_surchargeNotice->setVisible(m_table.HasSurcharge()); }

void TFormConfigRabatt::UpdateButtons()
{
    const bool hasCategory = m_grid->GetSelectedRow() >= 0;
    // The current column decides: in the first two columns, or without a current cell, there is no
    // group.
    const bool hasGroup = CurrentGroup() >= 0;
    m_groupHeader->MarkGroup(hasGroup ? CurrentGroup() + 1 : -1);
    for (QAction* action : std::as_const(m_categoryActions))
        action->setEnabled(hasCategory);
    for (QAction* action : std::as_const(m_groupActions))
        action->setEnabled(hasGroup);
    m_new->setEnabled(m_isHost || m_table.Count() > 0);
    if (m_isHost)  // groups stand in the categories
        m_new->menu()->actions().last()->setEnabled(m_table.Count() > 0);
    // A dealer needs a group here. For a host a selected category is enough, since the actions in
    // the button's menu are switched one by one.
    m_delete->setEnabled(hasGroup || (m_isHost && hasCategory));
    m_rename->setEnabled(m_delete->isEnabled());
    m_save->setEnabled(m_table.Count() > 0);
}

int TFormConfigRabatt::GroupOf(int column) const
{
    // The test has to come before the division, which rounds toward zero: with two columns per
    // group, column 1 would give (1 - 2) / 2 = 0, the first group. Column 5 gives (5 - 2) / 2 = 1,
    // the second.
    return column < firstGroupColumn ? -1 : (column - firstGroupColumn) / ColumnsPerGroup();
}

int TFormConfigRabatt::CurrentGroup() const { return GroupOf(m_grid->currentIndex().column()); }

void TFormConfigRabatt::SelectGroup(int group)
{
    // A group is entered at its percentage: with limits, group 1 is at 2 + 1 * 2 = 4.
    const int column = group < 0 ? 0 : firstGroupColumn + group * ColumnsPerGroup();
    const int row = std::max(m_grid->GetSelectedRow(), 0);
    // Without a selected row the first one is meant, which an empty table lacks. The group may
    // also lie beyond the present columns.
    if (row >= m_table.Count() || column >= m_grid->Columns().size())
        return;
    m_grid->setCurrentIndex(m_grid->model()->index(row, column));
    m_grid->QTreeView::scrollTo(m_grid->currentIndex());  // sideways too
}

bool TFormConfigRabatt::IsLimit(int column) const
{
    // The limit is the second column of a group: column 3 gives (3 - 2) % 2 = 1. Columns 0 and 1
    // give 0 and -1, so they don't count as limits.
    return m_table.UseLimit && (column - firstGroupColumn) % 2 == 1;
}

// The column has to belong to a group. The result points into m_table, so it shouldn't be kept
// across changes of the table. Null means that the category has no rate for this group; the cell
// then stays blank and gets no editor.
double* TFormConfigRabatt::ValueOf(int row, int column)
{
    TRabattCategory& category = m_table.GetCategory(row);
    const int index = category.IndexOfRate(m_groups.at(GroupOf(column)));
    if (index < 0)
        return nullptr;
    TRabattsatzRec& rate = category.GetRate(index);
    return IsLimit(column) ? &rate.Limit : &rate.Percent;
}

QString TFormConfigRabatt::TextOfCell(int row, int column)
{
    const TRabattCategory& category = m_table.GetCategory(row);
    if (column == descriptionColumn)
        return category.Descriptions.GetText(GetConfig().GetViewerLanguage());
    if (column < firstGroupColumn)
        return category.MatCategory;
    const double* value = ValueOf(row, column);
    if (!value)
        return {};
    const QString text = FormatDiscountValue(*value);
    // The plus sets a surcharge apart from a discount. A limit is a price and gets none.
    return *value > 0 && !IsLimit(column) ? QString(u'+' + text) : text;
}

TInplaceEditor TFormConfigRabatt::EditorOf(int row, int column)
{
    if (!MayEdit())
        return nullptr;
    if (column == descriptionColumn)
        return MakeTextsEditor(
            GetConfig(), m_table.GetCategory(row).Descriptions,
            [this, row](const TArvMultiSprache& typed) { m_table.GetCategory(row).Descriptions = typed; });
    const double* value = ValueOf(row, column);
    if (!value)
        return nullptr;
    // Finds the value again when the number arrives, rather than keeping a pointer into the table
    // while the editor is open. A typed number leaves rows and columns as they are, so the notice
    // is all that needs an update.
    const auto take = [this, row, column](double typed) {
        *ValueOf(row, column) = typed;
        UpdateSurchargeNotice();
        return true;
    };
    // A discount ends at -100 percent, where nothing is left of the price, and a surcharge at 1000
    // percent, eleven times the price. Limits are amounts of money, hence their larger steps and
    // the currency sign.
    return MakeNumberEditor(*value, take,
                            IsLimit(column) ? TNumberRange{.decimals = 2, .step = 100, .largeStep = 1000}
                                            : TNumberRange{.minimum = -100, .maximum = 1000, .decimals = 2},
                            IsLimit(column) ? TUnitCheck(IsCurrencySign) : IsPercentSign);
}
