/*
 * Fills a tree with tables and their fields, lets the user choose a row and gives back its key.
 * SelectDatabaseField builds the dialog, preselects the current field and runs it. The constructor
 * adds the rows, those of the database first, and stores a TNode in each; painting, search and
 * result read that node, so no row may be without one. System fields are added as hidden rows, and
 * the check box decides whether such rows show.
 */
#include "dialogs/field_picker.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "foundation/text/field_keys.h"
#include "interface/forms/dialog_layout.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QCheckBox>
#include <QPushButton>
#include <QScrollBar>
#include <QToolTip>

namespace {

// The order is that of the pictures in the strip, since CutPictures numbers its pieces by it. A
// new entry goes before PictureCount, which sets the number of pieces.
enum TPicture
{
    BuiltInTable,
    OtherTable,
    SystemField,
    BuiltInField,
    OtherField,
    PictureCount
};

struct TNode
{
    QString key;  // "TABLE.FIELD"; empty for a table
    QIcon icon;
};

QList<QIcon> CutPictures(const QIcon& strip)
{
    const int size = Scaled(Measure::SmallIcon);
    const QPixmap all = strip.pixmap(QSize(PictureCount * size, size));
    QList<QIcon> pictures;
    // The pixmap need not have the size asked for, as on a screen with a high resolution, so the
    // pieces are measured by its real width. Multiplying before dividing spreads the rounding: a
    // width of 84 gives starts at 0, 16, 33, 50 and 67.
    for (int i = 0; i < PictureCount; ++i)
        pictures += all.copy(i * all.width() / PictureCount, 0, all.width() / PictureCount, all.height());
    return pictures;
}

bool IsOffered(const TArvDataBaseField& field, TFieldTypeSet types)
{
    const int type = int(field.DataType());
    // The set has 16 bits, so a higher code is refused before the shift. With the set 0x0B, type 3
    // leaves 1 and is offered; type 2 leaves 2, whose lowest bit is 0, and is not.
    return type < 16 && (types >> type & 1) && field.Name() != KATALOG::T_STAMP;
}

QString KeyOf(TNqGridItem& item) { return item.DataAs<TNode>()->key; }

}  // namespace

TVirtualUserTable& TVirtualUserTables::FindOrAddTable(const QString& name, const QString& caption)
{
    // A table that exists keeps its caption; the one given here counts for a new table alone.
    const auto found = std::ranges::find(tables, name, &TVirtualUserTable::name);
    return found != tables.end() ? *found : tables.emplace_back(name, caption);
}

QString SelectDatabaseField(const TArvConfig& config, const TFieldChoice& choice, const QString& current)
{
    TFormDlgSelectFeld dialog(config, choice, TNqForm::MainForm());
    // The constructor has already tied the heading to the selection, so selecting here also fills
    // the heading.
    dialog.SelectField(current);
    return dialog.ShowModal() == ModalOk ? dialog.GetSelectedField() : current;
}

TFormDlgSelectFeld::TFormDlgSelectFeld(const TArvConfig& config, const TFieldChoice& choice, TNqForm* owner)
    : TArvForm(owner),
      m_icons(CutPictures(GetNamedPicture("ImgTableFieldIcon"))),
      m_tree(new TNqStringGrid),
      m_systemFields(new QCheckBox("!!Systemfelder anzeigen"))
{
    auto* layout = new TDialogLayout(*this, "!!Wählen Sie das gewünschte Feld aus");
    layout->setSizeConstraint(QLayout::SetDefaultConstraint);
    auto* chosen = new THeading({}, TTextKind::Caption);
    chosen->setObjectName("Label1");
    m_tree->setObjectName("TreeView");
    m_tree->setMinimumSize(Scaled(420), Scaled(10 * Measure::Row));
    m_tree->SetMultiSelect(false);
    m_tree->OnStyleNeeded = [](TNqGridItem& item, int, TNqCellStyle& style) {
        style.icons = {item.DataAs<TNode>()->icon};
    };
    m_systemFields->setObjectName("CheckBoxSystem");
    for (QWidget* control : std::initializer_list<QWidget*>{chosen, m_tree, m_systemFields})
        layout->Fields().addWidget(control);
    QPushButton* ok = layout->AddOkAndCancel();
    ok->setObjectName("OKBtn");

    AddTables(config, choice);
    AddVirtualTables(choice.virtualTables);

    connect(m_tree, &TNqStringGrid::SelectionChanged, this,
            [this, chosen] { chosen->setText(GetSelectedField()); });
    // A table's row has an empty key, so activating it leaves the dialog open.
    connect(m_tree, &TNqStringGrid::CellActivated, this, [this, ok] {
        if (!GetSelectedField().isEmpty())
            ok->click();
    });
    connect(m_systemFields, &QCheckBox::toggled, this, &TFormDlgSelectFeld::CheckBoxSystemClick);
    connect(m_tree->verticalScrollBar(), &QScrollBar::valueChanged, this,
            &TFormDlgSelectFeld::ShowTopRowHint);
    m_tree->setFocus();
}

void TFormDlgSelectFeld::AddTables(const TArvConfig& config, const TFieldChoice& choice)
{
    const QString language = config.GetViewerLanguage();
    const auto description = config.GetDataBaseDescription();
    for (const TArvDataBaseTable& table : description->tables) {
        if (!choice.tables.contains(table.Name()))
            continue;
        // The table's row is added before its fields are looked at, so it appears even when none
        // of them is offered.
        TNqGridItem& top = m_tree->AddItem({table.GetCaption()});
        top.Data = TNode{{}, m_icons[table.isBuiltIn ? BuiltInTable : OtherTable]};
        for (const TArvDataBaseField& field : table.fields) {
            if (!IsOffered(field, choice.types))
                continue;
            const bool isSystemField = field.flags & TArvDataBaseField::SystemField;
            const QString caption = field.captions.GetTextOrOther(language);
            TNqGridItem& item = m_tree->AddItem({caption.isEmpty() ? field.Name() : caption}, &top);
            // The test for a system field comes first, so a user's field that is also one gets the
            // system picture.
            item.Data = TNode{JoinTableField(table.Name(), field.Name()),
                              m_icons[isSystemField         ? SystemField
                                      : field.IsUserField() ? OtherField
                                                            : BuiltInField]};
            item.SetHidden(isSystemField);
        }
    }
}

// None of these rows is hidden, so the check box for system fields does not concern them.
void TFormDlgSelectFeld::AddVirtualTables(const TVirtualUserTables& virtualTables)
{
    for (const TVirtualUserTable& table : virtualTables.tables) {
        TNqGridItem& top = m_tree->AddItem({table.caption});
        top.Data = TNode{{}, m_icons[OtherTable]};
        for (const TVirtualUserField& field : table.fields) {
            TNqGridItem& item = m_tree->AddItem({field.caption.isEmpty() ? field.name : field.caption}, &top);
            item.Data = TNode{JoinTableField(table.name, field.name), m_icons[OtherField]};
        }
    }
}

void TFormDlgSelectFeld::SelectField(const QString& field)
{
    const QList<TNqGridItem*> items = m_tree->Items();
    // Tables have an empty key, so an empty text would otherwise find the first table.
    const auto found = std::ranges::find_if(
        items, [&](TNqGridItem* item) { return !field.isEmpty() && KeyOf(*item) == field; });
    if (found == items.end())
        return;
    // Setting the box runs CheckBoxSystemClick before the row is selected, so the selection falls
    // on a row that shows.
    if ((*found)->IsHidden())
        m_systemFields->setChecked(true);
    m_tree->SelectItem(*found);
}

QString TFormDlgSelectFeld::GetSelectedField() const
{
    TNqGridItem* item = m_tree->GetSelectedItem();
    return item ? KeyOf(*item) : QString();
}

void TFormDlgSelectFeld::CheckBoxSystemClick(bool isOn)
{
    m_tree->SetFilteredVisibility(!isOn);
    // Rows come or go above the selected one, which may push it out of view.
    if (TNqGridItem* item = m_tree->GetSelectedItem())
        m_tree->MakeVisible(*item);
}

// While the user drags the scroll bar, it tells the table of what comes into view.
void TFormDlgSelectFeld::ShowTopRowHint() const
{
    // A point just inside the corner finds the topmost row in view; an empty tree has none.
    const TNqGridItem* item = m_tree->SpotAt({1, 1}).item;
    if (!item || !m_tree->verticalScrollBar()->isSliderDown())
        return;
    const QString table = item->Parent() ? item->Parent()->GetText() + u'.' : QString();
    QToolTip::showText(QCursor::pos(), table + item->GetText(), m_tree);
}
