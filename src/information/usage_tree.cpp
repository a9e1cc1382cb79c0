/*
 * Searches the usage of a part in short slices and shows it as a tree whose rows are made on
 * demand. ShowUsageOfMaterial creates the finder, and SearchOn drives it, restarted by a timer so
 * that the window stays responsive. Once the finder is done or has been stopped, FillTree makes
 * the first rows. Each row stores its way, from which its texts, its children and the selected
 * place are asked of the finder. Rows must therefore never outlive the finder, nor the direction
 * it was asked in.
 */
#include "information/usage_tree.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/lookups.h"
#include "database/node_captions.h"
#include "editing/edit_helpers.h"
#include "editing/editing_clipboard.h"
#include "fields/vis_object.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/grid/grid_model.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "sql/many_keys.h"

#include <QBoxLayout>
#include <QDeadlineTimer>
#include <QKeyEvent>
#include <QPushButton>
#include <QShortcut>

namespace {

// The order is that of the columns set in RefreshTexts.
enum TColumn
{
    NameColumn,
    PositionColumn,
    QuantityColumn
};

// The longest run of reading before events get their turn, and also the pause while other long
// work is going on.
constexpr std::chrono::milliseconds slice(40);
constexpr int rowsShownOpen = 200;

// The row must have its way already; StepOf checks this for rows that have just been added.
const TUsageFinder::TWay& WayOf(TNqGridItem& item) { return *item.DataAs<TUsageFinder::TWay>(); }

}  // namespace

TFormUsageTree::TFormUsageTree(TNqForm* owner)
    : TArvForm(owner),
      PanelButtons(new QWidget),
      btnGotoMat(MakeButton("btnGotoMat", "!!Gehe zu", this, &TFormUsageTree::OnGoto)),
      btnClose(MakeButton("btnClose", "!!Schließen", this, &QWidget::close)),
      m_tree(new TNqStringGrid),
      m_notice(new TEmptyNotice),
      m_stop(MakeButton("btnStop", "!!Abbrechen", this, &TFormUsageTree::StopSearch)),
      m_escape(new QShortcut(QKeySequence::Cancel, this))
{
    SetCaption("!!Verwendung");
    HelpContext = 5005;
    MakeTree();
    PanelButtons->setObjectName("PanelButtons");
    btnGotoMat->setDefault(true);
    m_nextSlice.setSingleShot(true);
    connect(m_escape, &QShortcut::activated, this, &TFormUsageTree::StopSearch);
    connect(&m_nextSlice, &QTimer::timeout, this, [this] {
        // The timer may fire while other work handles events. The search then waits and tries
        // again.
        if (IsInLongWork())
            m_nextSlice.start(slice);
        else
            SearchOn();
    });

    auto* buttons = new QHBoxLayout(PanelButtons);
    buttons->setContentsMargins(Scaled(16), Scaled(16), Scaled(16), Scaled(16));
    buttons->addStretch();
    for (QPushButton* button : {btnClose, m_stop, btnGotoMat})
        buttons->addWidget(button);
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(m_tree, 1);
    layout->addWidget(PanelButtons);
    (new QVBoxLayout(m_tree->viewport()))->addWidget(m_notice);
    setFocusProxy(m_tree);
    ShowState();
}

void TFormUsageTree::MakeTree()
{
    m_tree->setObjectName("UsageTree");
    m_tree->setFrameShape(QFrame::NoFrame);
    m_tree->setExpandsOnDoubleClick(false);
    m_tree->setUniformRowHeights(true);
    m_tree->SetMultiSelect(false);
    m_tree->OnTextNeeded = [this](TNqGridItem& item, int column) { return TextOf(item, column); };
    m_tree->OnStyleNeeded = [this](TNqGridItem& item, int column, TNqCellStyle& style) {
        const bool isPart = StepOf(item).assembly.IsEmpty();
        if (column == NameColumn)
            style.icons += GetNamedPicture(isPart ? QString("ImgBauteil") : "ImgBaugruppe");
        // Bold rows have the quantity of the part itself.
        style.font.setBold(m_direction == TUsageDirection::Upwards ? !item.Parent() : isPart);
    };
    m_tree->OnChildrenNeeded = [this](TNqGridItem& parent) { AddChildren(parent); };
    m_tree->installEventFilter(this);
    connect(m_tree, &TNqStringGrid::SelectionChanged, this, &TFormUsageTree::ShowState);
    connect(m_tree, &TNqStringGrid::CellActivated, this, &TFormUsageTree::OnGoto);
}

void TFormUsageTree::RefreshTexts()
{
    const auto numbers = [this](const QString& field, int width) {
        return TNqGridColumn{GetConfig().GetFieldCaption(KATALOG, field), Scaled(width),
                             TNqFieldKind::Number};
    };
    // Forgotten names are read again at the next painting, in the language that then holds.
    m_names.clear();
    m_tree->SetColumns({{.caption = "!!Baugruppe", .stretches = true},
                        numbers(KATALOG::K_POS, 72),
                        numbers(KATALOG::K_MENGE, 96)});
}

void TFormUsageTree::Clear()
{
    // The rows must go before the finder, since painting a row asks it for the step. The timer is
    // stopped so that no slice starts without a finder.
    m_nextSlice.stop();
    m_tree->SetRowCount(0);
    m_finder.reset();
    m_names.clear();
    ShowState();
}

void TFormUsageTree::ShowUsageOfMaterial(const TMaterialKey& material)
{
    Clear();
    m_material = material;
    // The direction is fixed here for the whole life of the finder, because the ways in the rows
    // can be read in one direction only. A later SetUsageOption leaves the shown tree alone.
    m_direction = m_showsTopDown ? TUsageDirection::TopDown : TUsageDirection::Upwards;
    m_finder.emplace(GetDbs(), m_material, m_context);
    // The first slice runs at once, so a short search fills the tree without a wait.
    SearchOn();
}

void TFormUsageTree::DisplayFilterChanged(TArvForm&)
{
    // The finder applies the filter while reading, so the search has to start afresh.
    if (m_finder)
        ShowUsageOfMaterial(m_material);
}

void TFormUsageTree::DatabaseChanged(TArvDbs& dbs, bool& continueToChildren)
{
    TArvForm::DatabaseChanged(dbs, continueToChildren);
    Clear();
}

void TFormUsageTree::SearchOn()
{
    try {
        // The time is checked between reads, so a slice does at least one read and may run
        // somewhat over.
        for (const QDeadlineTimer end(slice); IsSearching() && !end.hasExpired();)
            m_finder->ReadOn();
    } catch (const std::exception&) {
        // A finder that failed halfway is dropped, or the form would go on showing a search that
        // no timer continues.
        Clear();
        throw;
    }
    // A timer of 0 comes back after the waiting events, among them a click on the stop button.
    if (IsSearching())
        m_nextSlice.start(0);
    else
        FillTree();
    ShowState();
}

void TFormUsageTree::StopSearch()
{
    if (!IsSearching())
        return;
    // A slice still waiting would find the search done and fill the tree a second time.
    m_nextSlice.stop();
    m_finder->Stop();
    FillTree();
    ShowState();
    ShowUsageAbortedMessage();
}

void TFormUsageTree::SetWay(TNqGridItem& item, const TUsageFinder::TWay& way) const
{
    item.Data = way;
    // The row only learns whether something follows. The ways themselves are made when it is
    // opened, as there may be far too many.
    item.SetChildrenUnknown(m_finder->GoesOn(way, m_direction));
}

void TFormUsageTree::FillTree()
{
    const QList<TUsageFinder::TWay> ways = m_finder->WaysOn({}, m_direction);
    m_tree->SetRowCount(int(ways.size()));
    for (int row = 0; row < ways.size(); ++row)
        SetWay(m_tree->Row(row), ways[row]);
    OpenWhatFits();
    if (!ways.isEmpty())
        m_tree->SelectRow(0);
}

void TFormUsageTree::AddChildren(TNqGridItem& parent)
{
    for (const TUsageFinder::TWay& way : m_finder->WaysOn(WayOf(parent), m_direction))
        SetWay(m_tree->AddItem({}, &parent), way);
}

// Level by level, so that the short ways are whole before a long one takes the room.
void TFormUsageTree::OpenWhatFits()
{
    if (m_tree->RowCount() >= rowsShownOpen)
        return;
    QList<TNqGridItem*> items = m_tree->Items();
    // The list grows while it is walked, which gives the order by levels. It holds the rows shown
    // so far, so its size is what counts against the limit.
    for (qsizetype i = 0; i < items.size(); ++i) {
        TNqGridItem& item = *items[i];
        // A row that does not fit stays closed, but later ones still get their chance. With 190
        // rows, one with 15 children is passed over, as 205 exceeds 200, while one with 10 opens.
        if (!item.AreChildrenUnknown() ||
            items.size() + m_finder->WaysOn(WayOf(item), m_direction).size() > rowsShownOpen)
            continue;
        m_tree->Expand(item);
        for (int child = 0; child < item.ChildCount(); ++child)
            items += &item.Child(child);
    }
}

void TFormUsageTree::ShowState()
{
    const QIcon icon = GetNamedPicture("ImgBaugruppe");
    if (IsSearching())
        m_notice->SetNotice(icon, "!!Die Verwendungen werden gesucht...", "!!Esc bricht die Suche ab.");
    else if (m_finder)
        m_notice->SetNotice(icon, "!!Keine Verwendung gefunden",
                            GetDbs().IsFilterActive() ? "!!Vielleicht blendet der Filter sie aus."
                                                      : QString());
    // The tree stays empty during the search, so the same notice serves for searching and for an
    // empty result.
    m_notice->setVisible(m_finder && m_tree->RowCount() == 0);
    m_stop->setVisible(IsSearching());
    m_escape->setEnabled(IsSearching());
    btnGotoMat->setEnabled(m_tree->GetSelectedItem());
}

std::optional<TUsagePlace> TFormUsageTree::GetSelectedUsage() const
{
    TNqGridItem* item = m_tree->GetSelectedItem();
    // A selected row implies a finder, because Clear removes the rows first.
    return item ? std::optional(m_finder->PlaceOf(WayOf(*item), m_direction)) : std::nullopt;
}

TUsageStep TFormUsageTree::StepOf(TNqGridItem& item) const
{
    // The grid asks for the height of a row as soon as it is added.
    return item.Data.has_value() ? m_finder->LastStepOf(WayOf(item), m_direction) : TUsageStep();
}

QString TFormUsageTree::TextOf(TNqGridItem& item, int column)
{
    const TUsageStep step = StepOf(item);
    const auto shown = [this](const QString& field, const QString& value) {
        // An empty value stays empty. A top has neither position nor quantity, as it is in no
        // list.
        return value.isEmpty() ? value : GetVis().GetPrintText(KATALOG, field, value, GetDatabaseLanguage());
    };
    if (column == PositionColumn)
        return shown(KATALOG::K_POS, step.position);
    if (column == QuantityColumn)
        return (shown(KATALOG::K_MENGE, step.quantity) + u' ' + shown(KATALOG::K_MENGEART, step.unit))
            .trimmed();
    return NameOf(item);
}

// Names are kept by assembly, with the empty key for the part itself. The first unknown assembly
// painted brings in those of the rows below it as well.
QString TFormUsageTree::NameOf(TNqGridItem& item)
{
    const TAssemblyKey assembly = StepOf(item).assembly;
    if (!m_names.contains(assembly) && !assembly.IsEmpty())
        ReadNamesFrom(item);
    if (!m_names.contains(assembly)) {
        // The number is stored before the question to the database. If that fails or finds no
        // text, the number stays and the next painting does not ask again.
        m_names[assembly] = m_material.number;
        const QString text = GetDbs().GetMaterialText(GetDatabaseLanguage(), m_material);
        if (!text.isEmpty())
            m_names[assembly] = text.simplified();
    }
    return m_names.value(assembly);
}

// A screenful, with few questions. After a failure the numbers stay.
void TFormUsageTree::ReadNamesFrom(TNqGridItem& item)
{
    constexpr int namesAtOnce = 40;
    QList<TAssemblyKey> assemblies;
    std::vector<TArvKey> keys;
    const auto add = [&](const TAssemblyKey& assembly) {
        if (assembly.IsEmpty() || m_names.contains(assembly))
            return;
        // The number goes in at once. It keeps an assembly that appears in several rows from being
        // asked for twice, and it remains where no caption is found.
        m_names[assembly] =
            IsCatalogueRoot(assembly) ? TranslateText(wholeCatalogueCaption) : assembly.number;
        if (IsCatalogueRoot(assembly))
            return;
        // Both lists grow together, so that a header can be matched to its assembly by index.
        assemblies += assembly;
        keys.push_back(AssemblyHeaderKey(assembly));
    };
    add(StepOf(item).assembly);
    // The walk starts at the row itself, which is known by now and skipped, and follows the rows
    // as they are shown, closed branches left out.
    for (QModelIndex row = static_cast<TNqGridModel*>(m_tree->model())->IndexOf(item);
         row.isValid() && keys.size() < namesAtOnce; row = m_tree->indexBelow(row))
        add(StepOf(*TNqGridModel::ItemOf(row)).assembly);

    const auto headers = ReadRecordOfEach(GetDbs(), KATALOG, keys);
    std::vector<TArvRecord> found;
    for (const std::optional<TArvRecord>& header : headers)
        if (header)
            found.push_back(*header);
    QStringList captions = GetNodeCaptions(GetDbs(), found, GetDatabaseLanguage());
    // Captions exist only for the headers found, so one is taken just for those. With headers for
    // A and C but none for B, the two captions go to A and C, and B keeps its number.
    for (size_t i = 0; i < headers.size(); ++i)
        if (const QString caption = headers[i] ? captions.takeFirst().simplified() : QString();
            !caption.isEmpty())
            m_names[assemblies[qsizetype(i)]] = caption;
}

// The grid goes on to copy the row's texts.
bool TFormUsageTree::eventFilter(QObject* watched, QEvent* event)
{
    // What is copied is the part whose usage is shown, whichever row is selected.
    if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->matches(QKeySequence::Copy) &&
        m_finder)
        GetDovrelClipBoard().SetMaterial(m_material);
    return TArvForm::eventFilter(watched, event);
}
