// TFormArvRecordGrid: what its cells show, and in which order its rows stand.
#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "editing/record_grid.h"
#include "fields/vis_object.h"
#include "foundation/text/dates.h"
#include "foundation/text/html_text.h"
#include "foundation/text/translation.h"
#include "interface/grid/grid_hints.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

#include <QPainter>

namespace {

// Shrinks a picture that is too high and leaves a lower one at its size. QPixmap counts its height
// in device pixels, so the limit is multiplied by the picture's ratio. If the scaled measure comes
// to 20 and the ratio is 2, the limit is 40: a picture 64 high becomes 40 high, and one of 30
// stays.
QPixmap FittedIntoRow(const QPixmap& picture)
{
    const int height = qRound(Scaled(Measure::Row - 4) * picture.devicePixelRatio());
    return picture.height() > height ? picture.scaledToHeight(height, Qt::SmoothTransformation) : picture;
}

// Rows have room for one line.
QString InOneLine(QString text) { return text.replace("\r\n", " ").replace(u'\n', u' '); }

}  // namespace

// Cells hold no text of their own here: the grid asks for text, style, painting, order and hints
// through these functions, and each answers from the state at that moment.
void TFormArvRecordGrid::ConnectCells()
{
    m_grid->OnTextNeeded = [this](TNqGridItem& item, int column) {
        QString text = TextOfCell(item, column);
        // The handler comes after the grid's own text is made, so what it changes in the text is
        // what the cell gets.
        if (OnCellTextNeeded)
            OnCellTextNeeded(item, column, text);
        return text;
    };
    m_grid->OnStyleNeeded = [this](TNqGridItem& item, int, TNqCellStyle& style) {
        if (m_grid->IsSelected(item))
            style.font.setBold(true);
    };
    m_grid->OnItemDraw = [this](QPainter& painter, const QRect& cell, TNqGridItem& item, int column) {
        // An item without a TRow is the limit row. It is painted here even when OnDrawItem is set,
        // so that handler gets only items that have a row.
        if (!item.DataAs<TRow>())
            PaintLimitRow(painter, cell, item);
        else if (OnDrawItem)
            OnDrawItem(painter, cell, item, column);
    };
    m_grid->OnCompareItemsEx = std::bind_front(&TFormArvRecordGrid::CompareRows, this);
    m_grid->Hints().OnCellHint = [this](const TNqGridSpot& spot) {
        T2DStringArray hint;
        if (const QString text = HintOf(spot); !text.isEmpty())
            hint.AddRow({text});
        return hint;
    };
}

// The grid keeps those that it has painted until it gets a source for them again.
void TFormArvRecordGrid::ForgetPictures()
{
    // The formatted state is looked up at each call, not when the function is set. Unformatted,
    // the source yields an empty picture.
    m_grid->SetOnHtmlImageNeeded([this](const QString& source) {
        return m_isFormatted ? FittedIntoRow(GetVis().GetValueBitmap(source)) : QPixmap();
    });
}

QString TFormArvRecordGrid::TextOfCell(TNqGridItem& item, int column)
{
    if (!item.DataAs<TRow>()) {
        const QList<TNqGridColumn>& sections = m_grid->Columns();
        // The limit text belongs to the first visible column, and the others stay empty. With
        // columns 0 and 1 hidden, it is column 2 that answers; with none visible, no column does.
        const auto first = std::ranges::find(sections, true, &TNqGridColumn::isVisible);
        return column == first - sections.begin() ? LimitText() : QString();
    }
    TCacheRec* cache = GetCache(item);
    // Columns of the grid and m_infos share one index. Without a connection the cell stays empty,
    // since texts may have to be fetched from the database.
    return cache && GetDbs().IsConnected() ? TextOfField(*cache, m_infos.at(size_t(column))) : QString();
}

// The first source that has an answer wins: language texts, then OnGetCellText, the stamp, the
// formatted text, the boolean, and last the stored value. So OnGetCellText isn't asked about
// multi-language fields.
QString TFormArvRecordGrid::TextOfField(TCacheRec& cache, const THeaderSectionInfo& info) const
{
    if (info.isMultiLanguage) {
        const QString text = InOneLine(TextInLanguage(cache, info));
        return m_isFormatted && IsHtmlText(text) ? WrapInHtml(EncodeHtmlText(text)) : text;
    }
    // An empty text is an answer too; only nullopt leads on to the stored value.
    if (OnGetCellText)
        if (const std::optional<QString> text = OnGetCellText(cache.record, info))
            return *text;

    const auto [table, field] = SplitTableField(info.key);
    const TArvField& stored = cache.record.GetField(field);
    const QString value = InOneLine(stored.value);
    if (field == MAT::T_STAMP)
        return HexStampToText(stored.value, "yyyymmddhhmm");
    // An empty result here means that there is nothing special to show, and the plain value
    // follows below.
    if (m_isFormatted && !info.PicturesAsText)
        if (const QString text = GetVis().GetCellText(table, field, value, GetDataLanguage());
            !text.isEmpty())
            return text;
    // False looks the same as an empty cell.
    if (info.FieldType == TDataType::Boolean)
        return stored.AsBoolean() ? TranslateText("!!Ja", GetDatabaseLanguage()) : QString();
    return value;
}

QString TFormArvRecordGrid::LanguageOf(const THeaderSectionInfo& info) const
{
    return info.hasOwnLanguage ? info.language : GetDataLanguage();
}

QString TFormArvRecordGrid::TextInLanguage(TCacheRec& cache, const THeaderSectionInfo& info) const
{
    const QString language = LanguageOf(info);
    const QString name = info.key + u'_' + language;
    // The language is part of the name, so after a change of the data language another entry is
    // made and the old text isn't shown. Empty texts are kept as well, because the question is
    // whether the name exists, which saves asking the database again.
    if (!cache.texts.contains(name))
        cache.texts[name] =
            GetDbs().GetText(info.key, language, cache.record.GetField(info.GetFieldName()).value);
    return cache.texts[name];
}

QString TFormArvRecordGrid::LimitText() const
{
    return TranslateText("!!Die Anzahl der Datensätze wurde beschränkt auf die maximale Anzahl") + u' ' +
           QString::number(m_exceededLimit);
}

// The text of the limit row runs through all columns: each cell shows its share.
void TFormArvRecordGrid::PaintLimitRow(QPainter& painter, const QRect& cell, const TNqGridItem& item) const
{
    const bool isSelected = m_grid->IsSelected(item);
    // The clip, pen and font set here must not reach the cells that are painted next with the same
    // painter.
    painter.save();
    painter.setClipRect(cell);
    painter.fillRect(cell, palette().color(isSelected ? QPalette::Highlight : QPalette::Window));
    painter.setPen(palette().color(isSelected ? QPalette::HighlightedText : QPalette::Text));
    painter.setFont(m_grid->font());
    // The rectangle starts at the same place for each cell and is as wide as the viewport, so each
    // call draws the whole text at one spot and the clip lets through the part over this cell.
    painter.drawText(QRect(Scaled(8), cell.top(), m_grid->viewport()->width(), cell.height()),
                     Qt::AlignLeft | Qt::AlignVCenter, LimitText());
    painter.restore();
}

// What the picture under the mouse stands for.
QString TFormArvRecordGrid::HintOf(const TNqGridSpot& spot)
{
    if (spot.html.picture.isEmpty())
        return {};
    const THeaderSectionInfo& info = m_infos.at(size_t(spot.column));
    const TArvRecord* record = GetItemRecord(*spot.item);
    const int version = GetConfig().GetDataVersion();
    const bool isIcon = info.FieldType == TDataType::Pictures && version >= firstWith::IconHints;
    if (!record ||
        !(isIcon || (info.FieldType == TDataType::Enumeration && version >= firstWith::Enumerations)))
        return {};
    // An icon is looked up by the source of the picture under the mouse, as one cell can show
    // several; an enumeration by the value in its record.
    const QString value = isIcon ? UnescapeImageSource(spot.html.picture) : info.GetRecordValue(*record);
    return GetVis()
        .GetImageAtPos(info.GetTableName(), info.GetFieldName(), value, 0, GetDatabaseLanguage())
        .hint;
}

// Works out what an item is sorted by and keeps it in its cache, so that the many comparisons of
// one sort don't repeat the work. It holds for one column at a time: another column replaces it.
// Null for an item without a cache.
const TFormArvRecordGrid::TCacheRec* TFormArvRecordGrid::PrepareForSorting(TNqGridItem& item, int column)
{
    TCacheRec* cache = GetCache(item);
    if (!cache || cache->sortColumn == column)
        return cache;
    const THeaderSectionInfo& info = m_infos.at(size_t(column));
    const QString value = info.GetRecordValue(cache->record);
    QString text = value;
    // Language texts and enumerations sort by what the cell shows, other fields by their stored
    // value. Where that value is empty, the source of a picture in the cell takes its place.
    if (info.isMultiLanguage || info.FieldType == TDataType::Enumeration)
        text = HtmlToCellText(m_grid->TextOf(item, column));
    else if (value.isEmpty())
        text = ExtractHtmlImageSource(m_grid->TextOf(item, column));
    cache->sortText.emplace(text, TSortKind::Natural);
    cache->sortPrice = info.FieldType == TDataType::Price ? TryTextToFloatWithDot(value) : std::nullopt;
    cache->sortColumn = column;
    return cache;
}

// Rows without a record come last in both directions, and among prices, what is none counts as the least.
int TFormArvRecordGrid::CompareRows(TNqGridItem& a, TNqGridItem& b, int column, Qt::SortOrder order)
{
    const TCacheRec* first = PrepareForSorting(a, column);
    const TCacheRec* second = PrepareForSorting(b, column);
    // Decided before the swap, so the direction has no influence. If only a lacks its record, the
    // result is 1 - 0 = 1 and a goes behind b; if both do, they are equal.
    if (!first || !second)
        return int(!first) - int(!second);
    // Only the sort keys are swapped. The places in the query below still belong to a and b, so
    // equal rows keep their order when descending too.
    if (order == Qt::DescendingOrder)
        std::swap(first, second);
    // An empty optional is less than one with a value: a price of 5 against none gives 1 - 0 = 1.
    // When neither side has a price, the texts decide.
    const int result = first->sortPrice || second->sortPrice ? int(first->sortPrice > second->sortPrice) -
                                                                   int(first->sortPrice < second->sortPrice)
                                                             : first->sortText->Compare(*second->sortText);
    // Whatever they were sorted by before, so that the next query leaves equal rows where they are.
    return result != 0 ? result : a.DataAs<TRow>()->placeInQuery - b.DataAs<TRow>()->placeInQuery;
}
