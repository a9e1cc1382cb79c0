/*
 * Lists what is known about the requested part as rows of a caption and a value. The form asks its
 * provider for the lines whenever ShowProvider runs; ReadLines goes through m_sections in order
 * and appends the parts list fields or the custom properties. Both readers hand back finished
 * texts, so the form itself asks no database. It measures each value as HTML and sets the line
 * count of its row, after filling and again on each resize.
 */
#include "information/common_info_page.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/custom_properties.h"
#include "database/katalog_rows.h"
#include "fields/vis_object.h"
#include "foundation/text/text.h"
#include "information/information_keys.h"
#include "interface/forms/form_building.h"
#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "interface/style/canvas_text.h"
#include "interface/style/looks.h"

#include <QMenu>
#include <QScrollBar>
#include <QVBoxLayout>

namespace {

enum TColumn
{
    CaptionColumn,
    ValueColumn
};

class TRelatedInfoCommonForm : public TRelatedInfoBaseForm
{
public:
    explicit TRelatedInfoCommonForm(TRelatedInfoCommonInfo& provider);

    void ShowProvider() override;

protected:
    void resizeEvent(QResizeEvent*) override { FitRows(); }

private:
    void MakeMenu();
    void FitRows();

    TRelatedInfoCommonInfo& m_provider;
    TNqStringGrid* m_grid = new TNqStringGrid;
    THtmlRenderer m_measurer;
    // In pixels of the bold caption font. FitRows derives the width of the first column from it,
    // so ShowProvider settles it before calling there.
    int m_widestCaption = 0;
    int m_clickedColumn = ValueColumn;
};

TRelatedInfoCommonForm::TRelatedInfoCommonForm(TRelatedInfoCommonInfo& provider)
    : TRelatedInfoBaseForm(provider),
      m_provider(provider)
{
    const auto pictures = [this](const QString& source) { return GetVis().GetValueBitmap(source); };
    m_measurer.SetPictureSource(pictures);
    m_grid->setObjectName("gridInfo");
    m_grid->setFrameShape(QFrame::NoFrame);
    m_grid->SetColumns({{}, {.stretches = true}});
    // A text may be higher than the window; the wheel then goes through it by lines.
    m_grid->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    m_grid->verticalScrollBar()->setSingleStep(m_grid->fontMetrics().height());
    m_grid->SetOnHtmlImageNeeded(pictures);
    m_grid->OnStyleNeeded = [](TNqGridItem& row, int column, TNqCellStyle& style) {
        style.font.setBold(column == CaptionColumn);
        // A value wraps only where FitRows has given its row more than one line.
        style.wraps = column == ValueColumn && row.LineCount() > 1;
    };
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(Scaled(8), 0, Scaled(8), 0);
    layout->addWidget(m_grid);
    setFocusProxy(m_grid);
    MakeMenu();
}

void TRelatedInfoCommonForm::MakeMenu()
{
    auto* menu = new QMenu(this);
    QMenu* copy = menu->addMenu("!!Kopieren");
    const auto add = [&](const QString& name, const QString& caption, const std::function<void()>& step) {
        AddCommand(*copy, name, caption, this, step);
    };
    add("miCopyCell", "!!Zelle", [this] { CopyCellToClipboard(*m_grid, m_clickedColumn, true); });
    add("miCopyRow", "!!Zeile", [this] { CopySelectedRowsToClipboard(*m_grid, false, true); });
    add("miCopyCol", "!!Spalte", [this] { CopyColumnToClipboard(*m_grid, m_clickedColumn, false, true); });
    add("miCopyAll", "!!Alles", [this] { CopyAllRowsToClipboard(*m_grid, false, true); });
    m_grid->setContextMenuPolicy(Qt::CustomContextMenu);
    // The pointers are captured as copies, for the local variables are gone when the signal comes.
    // Qt reports the point in coordinates of the viewport, hence the mapping through it. Beside
    // the columns columnAt gives -1, which counts as column 0.
    connect(m_grid, &QWidget::customContextMenuRequested, this, [=, this](const QPoint& point) {
        m_clickedColumn = std::max(0, m_grid->columnAt(point.x()));
        copy->setEnabled(m_grid->RowCount() > 0);
        menu->popup(m_grid->viewport()->mapToGlobal(point));
    });
}

void TRelatedInfoCommonForm::ShowProvider()
{
    m_grid->SetRowCount(0);
    m_widestCaption = 0;
    const QFontMetrics bold(FontOf(TTextKind::Caption));
    for (const TInfoLine& line : m_provider.ReadLines()) {
        m_grid->AddItem({line.caption, line.value});
        if (!line.isCaptionKey)
            m_widestCaption = std::max(m_widestCaption, WideMultiLineTextExtent(bold, line.caption).width());
    }
    // Comes after the loop, since it needs the widest caption and sets the line counts of rows
    // that exist.
    FitRows();
}

// Room is left for a scroll bar, whose coming would else change the number of lines again.
void TRelatedInfoCommonForm::FitRows()
{
    const int padding = Scaled(16);
    const int room = width() - padding;
    // The caption gets a fifth more than its text, at least 80 before the padding, and at most a
    // third of the room. Unscaled, with a room of 600: a caption of 100 gives 120 + 16 = 136, one
    // of 200 would give 256 and is held to 200.
    const int captionWidth = std::min(room / 3, std::max(m_widestCaption * 6 / 5, Scaled(80)) + padding);
    m_grid->SetColumn(CaptionColumn, {.width = captionWidth});
    const int valueWidth = room - captionWidth - padding - m_grid->verticalScrollBar()->sizeHint().width();
    const THtmlStyle style = {.font = m_grid->font(), .color = {}, .linkColor = {}, .wraps = true};
    for (TNqGridItem* row : m_grid->Items()) {
        // A narrow form can make valueWidth zero or negative; the measurer then gets 1.
        const int height =
            m_measurer.Size(row->GetText(ValueColumn), style, std::max(1, valueWidth)).height();
        // Rounded to whole lines: 60 pixels at a font height of 17 are about 3.5 and become 4. A
        // value that measures 0 still keeps one line.
        row->SetLineCount(std::max(1, qRound(double(height) / m_grid->fontMetrics().height())));
    }
}

}  // namespace

void TRelatedInfoCommonInfo::LoadVisibility(const QString& key)
{
    TRelatedInfoBaseExe::LoadVisibility(key);
    const QStringList order = GetConfig().ReadStringList(key + keys::SectionOrder);
    // Two sections are kept whatever the list holds: a missing entry takes its default, a third is
    // dropped. A stored list with just CustomProperty becomes CustomProperty and None.
    m_sections = {order.value(0, "PartsList"), order.value(1, "None")};
    m_categories.LoadFromConfig(GetConfig(), key + keys::PropertyCategories);
}

void TRelatedInfoCommonInfo::SaveVisibility(const QString& key)
{
    TRelatedInfoBaseExe::SaveVisibility(key);
    GetConfig().WriteStringList(key + keys::SectionOrder, m_sections);
    m_categories.SaveToConfig(GetConfig(), key + keys::PropertyCategories);
}

TRelatedInfoBaseForm* TRelatedInfoCommonInfo::MakePageForm() { return new TRelatedInfoCommonForm(*this); }

// A name that matches neither branch, such as None, adds no lines; a section named twice would be
// listed twice.
QList<TInfoLine> TRelatedInfoCommonInfo::ReadLines() const
{
    QList<TInfoLine> lines;
    for (const QString& section : m_sections)
        if (section == u"PartsList")
            lines += ReadFields();
        else if (section == u"CustomProperty")
            lines += ReadProperties();
    return lines;
}

// A part without a position is looked for in the assembly from which it is seen.
std::optional<TPositionKey> TRelatedInfoCommonInfo::FindPosition() const
{
    const TRelInfoPart& part = Request().part;
    if (!part.position.assembly.number.isEmpty())
        return part.position;
    const TAssemblyKey assembly = part.path.isEmpty() ? part.contextAssembly : part.path.last();
    const TArvRecords rows = GetDbs().ReadPartsList(assembly, true, false).rows;
    const int row = rows.IndexOfValues(MaterialUsesKey(part.material));
    if (row < 0)
        return std::nullopt;
    return TPositionKey{assembly, rows.GetRecord(row).GetValue(KATALOG::K_LFDNR)};
}

// Gives no lines when the part has no position in the assembly, or when the assembly's level has
// no description.
QList<TInfoLine> TRelatedInfoCommonInfo::ReadFields() const
{
    const std::optional<TPositionKey> position = FindPosition();
    if (!position)
        return {};
    const TAssemblyKey& assembly = position->assembly;
    const auto description = GetConfig().GetStuecklistenDescription();
    const TEbenenDaten* level = description->GetLevel(GetDbs().GetAssemblyLevel(assembly));
    if (!level)
        return {};
    const QString language = Owner().GetDatabaseLanguage();
    std::optional<TArvRecord> row = GetDbs().ReadRecord(KATALOG, PositionKey(*position));
    // A successor in the order list has the position of the part that it replaces.
    if (const TMaterialKey& material = Request().part.material; row && !material.number.isEmpty()) {
        row->SetValue(KATALOG::K_MATNR, material.number);
        row->SetValue(KATALOG::K_MVER, material.version);
    }
    // The texts are read for the whole field list, also for fields that the loop skips, so that
    // the index i fits both. A missing record is passed as null.
    const QStringList texts =
        GetDbs().GetPartsListRowTexts(language, level->fields, {*position, row ? &*row : nullptr});
    QList<TInfoLine> lines;
    for (int i = 0; i < level->fields.Count(); ++i) {
        const TStuecklistenFeld& field = level->fields.GetItem(i);
        if (!field.isInRelatedInfo)
            continue;
        const QString value = Owner().GetVis().GetInlineText(field.GetTableName(), field.GetFieldName(),
                                                             texts[i], language, true);
        // Where the inline text is empty, the plain text stands in, so the row does not lose its
        // value.
        lines += TInfoLine{GetConfig().GetFieldCaption(field), value.isEmpty() ? texts[i] : value};
    }
    return lines;
}

QList<TInfoLine> TRelatedInfoCommonInfo::ReadProperties() const
{
    const QString language = Owner().GetDatabaseLanguage();
    QList<TInfoLine> lines;
    for (const TCustomProperty& property : ReadCustomPartProperties(GetDbs(), language, Request().part)) {
        const TNoteCategory* category = m_categories.Find(property.key);
        // Without a category the key itself is the caption and the line is marked, so ShowProvider
        // leaves it out of the column width.
        lines +=
            TInfoLine{category ? category->GetTitle(language) : property.key,
                      Owner().GetVis().FormatFieldValue(CUSTPROP, CUSTPROP::C_TEXT, property.text, language),
                      !category};
    }
    // Properties with the same caption keep the order in which they were read, which an ordinary
    // sort would not promise.
    std::ranges::stable_sort(lines, [](const TInfoLine& a, const TInfoLine& b) {
        return WideCompareText(a.caption, b.caption) < 0;
    });
    return lines;
}
