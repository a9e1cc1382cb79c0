/*
 * Lets a TPartFinder work in short slices and puts its hits into a grid, so that the window can be
 * used meanwhile. Search, SearchWider and Repeat lead to Start, which makes the request and the
 * finder; Continue then takes the hits of one slice and either starts the timer for the next or
 * calls End. A search runs exactly as long as m_finder exists. A row holds its TPartHit, from
 * which texts, icons and the chosen position are taken when they are asked for. A new language or
 * new prices make the list search again, once it is visible.
 */
#include "search/part_hit_list.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/last_prices.h"
#include "database/lookups.h"
#include "database/moved_positions.h"
#include "database/node_captions.h"
#include "database/order_flags.h"
#include "database/part_history.h"
#include "fields/icon_containers.h"
#include "fields/level_icons.h"
#include "fields/vis_object.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/frame_keys.h"
#include "frame/pages.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QBoxLayout>
#include <QMenu>
#include <QPushButton>
#include <QShortcut>

namespace {

const QString filterRemark = "!!Der Filter ist eingeschaltet und verbirgt vielleicht Teile.";

constexpr int sliceTime = 40;  // milliseconds: typing and scrolling stay smooth meanwhile

// For rows that hold a TPartHit only, as the pointer is not tested. The callbacks for text and
// style ask first.
const TPartHit& HitOf(TNqGridItem& row) { return *row.DataAs<TPartHit>(); }

}  // namespace

TPartHitList::TPartHitList(TArvForm& owner, TPageHost& host)
    : THitList(owner, GetNamedPicture("ImgTeilekatalog")),
      m_host(host),
      m_stop(new QPushButton("!!Abbrechen"))
{
    TNqStringGrid& grid = Grid();
    grid.SetOnHtmlImageNeeded([this](const QString& source) { return GetVis().GetValueBitmap(source); });
    grid.OnTextNeeded = [this](TNqGridItem& row, int column) {
        return row.DataAs<TPartHit>() ? CellText(row, column) : QString();
    };
    grid.OnStyleNeeded = [this](TNqGridItem& row, int column, TNqCellStyle& style) {
        if (column == m_fields.Count() && row.DataAs<TPartHit>())
            style.icons += LooksOf(row).icon;
    };
    grid.OnCompareItemsEx = [this](TNqGridItem& a, TNqGridItem& b, int column, Qt::SortOrder order) {
        if (Grid().Columns()[column].sortKind != TSortKind::Number)
            return 0;
        // By the amounts as they are stored, without currency and groups of digits.
        const int result =
            TSortObject::CompareValues(HitOf(a).values[column], HitOf(b).values[column], TSortKind::Number);
        return order == Qt::AscendingOrder ? result : -result;
    };

    m_stop->setObjectName("btnStop");
    m_stop->hide();
    Buttons().addWidget(m_stop);
    connect(m_stop, &QPushButton::clicked, this, &TPartHitList::Stop);
    // Esc works while the button is visible.
    connect(new QShortcut(Qt::Key_Escape, m_stop), &QShortcut::activated, this, &TPartHitList::Stop);
    // Continue starts it anew after each slice, so slices cannot pile up while one takes long.
    m_timer.setSingleShot(true);
    m_timer.callOnTimeout(this, &TPartHitList::Continue);
    Clear();
}

void TPartHitList::MakeColumns()
{
    const TArvConfig& config = GetConfig();
    m_fields = ReadSearchFields(config);
    TStuecklistenFeld quantity = DescribeField(config, KATALOG, KATALOG::K_MENGE);
    quantity.width = 6;
    // A quantity among the configured search fields stays as it is, with its own width and place;
    // only a missing one is added at the end.
    if (!m_fields.FindByKey(quantity.key))
        m_fields.Add(quantity);

    QList<TNqGridColumn> columns;
    for (const TStuecklistenFeld& field : m_fields) {
        const std::optional<TDataType> type = GetVis().GetFieldTypeByKey(field.key);
        const bool isAmount = type == TDataType::Price || field.key == quantity.key;
        const bool isNumber = isAmount || field.key == JoinTableField(KATALOG, KATALOG::K_POS);
        const QString caption = field.GetCaption(config.GetViewerLanguage());
        // Room for field.width digits, but at least for the caption: with digits 8 pixels wide, a
        // width of 6 gives 48, and a caption of 70 wins. Padding on both sides comes on top.
        const int width = std::max(fontMetrics().horizontalAdvance(u'0') * field.width,
                                   fontMetrics().horizontalAdvance(caption));
        columns += {.caption = caption,
                    .width = width + 2 * Scaled(8),
                    .kind = isNumber ? TNqFieldKind::Number : TVisObject::GetColumnKind(type),
                    .sortKind = isAmount ? TSortKind::Number : TSortKind::Natural};
    }
    // Must stay last, since the other methods know this column by its index m_fields.Count().
    columns +=
        {.caption = "!!Baugruppe", .width = Scaled(200), .stretches = true, .sortKind = TSortKind::Natural};
    SetColumns(columns);
}

// On a slow line, another search would keep the user waiting for a list that he doesn't see.
void TPartHitList::RefreshTexts()
{
    m_isOutdated = !isVisible();
    if (m_isOutdated || !GetDbs().IsConnected())
        return;
    // Taken before MakeColumns replaces m_fields. The hits hold their values in the order of the
    // fields, so with another number of fields they have to be read again.
    const int fieldCount = m_fields.Count();
    m_assemblies.clear();
    MakeColumns();
    if (m_language != GetDatabaseLanguage())
        SearchInNewLanguage();
    else if (m_prices != GetShownPrices(GetConfig()) || m_fields.Count() != fieldCount)
        Repeat();
    FitColumns();
    ShowStatus();
}

void TPartHitList::showEvent(QShowEvent* event)
{
    THitList::showEvent(event);
    if (m_isOutdated)
        RefreshTexts();
}

void TPartHitList::Search(const QList<TPartCriteria>& alternatives, const TAssemblyKey& scope)
{
    Clear();
    m_typed = alternatives;
    m_scope = scope;
    SearchWider(alternatives);
}

void TPartHitList::SearchWider(const QList<TPartCriteria>& alternatives)
{
    // m_typed stays as it was, so that the reasons for an empty list and SearchAgain still go by
    // what the user typed.
    m_alternatives = alternatives;
    m_isRepeating = false;
    Start();
}

void TPartHitList::SearchAgain() { SearchWider(QList<TPartCriteria>(m_typed)); }

// Where the new language doesn't have the word, the hits stay, to be read in it.
void TPartHitList::SearchInNewLanguage()
{
    // First the typed words are searched in the new language. Should they find nothing, Continue
    // falls back on m_former, whose criteria without a language are tied to m_language, still the
    // old one until Start sets it.
    m_former = std::exchange(m_alternatives, m_typed);
    for (TPartCriteria& criteria : m_former)
        for (TPartCriterion& criterion : criteria)
            if (criterion.field.language.isEmpty())
                criterion.field.language = m_language;
    Repeat();
}

// One that still runs begins anew, and stays the user's own: he waits for its end.
void TPartHitList::Repeat()
{
    // A repeat does not emit Finished. One that is interrupted by another remains a repeat, hence
    // the first half.
    m_isRepeating = m_isRepeating || !IsSearching();
    Start();
}

void TPartHitList::Clear()
{
    m_typed.clear();
    m_alternatives.clear();
    ClearRows();  // first: stopping sorts them, for which the database may no longer be there
    Stop();
    // After Stop, whose notice about the broken search would otherwise remain.
    ShowNotice("!!Welches Teil suchen Sie?",
               "!!Der Anfang einer Nummer oder ein Stück der Bezeichnung genügt.");
    // The choice is gone before the pages refresh, so GetChosenPart gives them nothing old.
    if (std::exchange(m_chosen, std::nullopt))
        m_host.RefreshCataloguePages();
}

void TPartHitList::Start()
{
    if (m_alternatives.isEmpty() || !GetDbs().IsConnected())
        return;
    ClearRows();
    m_assemblies.clear();
    MakeColumns();
    m_language = GetDatabaseLanguage();
    m_prices = GetShownPrices(GetConfig());

    // Where a page has the scope, it has all below it too. Else there are several, each with its own top.
    TPartRequest request = {m_alternatives, m_fields, GetDatabaseLanguage(), m_scope};
    if (!m_host.IsAssemblyInCataloguePage(m_scope)) {
        // The root limits nothing, so isWanted alone decides then. Any other scope is kept and
        // holds together with isWanted.
        if (IsCatalogueRoot(m_scope))
            request.scope.reset();
        request.isWanted = [this](const TAssemblyKey& key) { return m_host.IsAssemblyInCataloguePage(key); };
    }
    // Replaces a finder that may still run. A timer pending from it is started anew or stopped by
    // Continue.
    m_finder = std::make_unique<TPartFinder>(GetDbs(), std::move(request));
    m_wasSlow = false;
    Continue();
}

void TPartHitList::Continue()
{
    std::vector<TPartHit> hits;
    try {
        hits = m_finder->Continue(QDeadlineTimer(sliceTime));
    } catch (...) {
        // Without this m_finder would remain, and the list would count as searching for good.
        Stop();
        throw;
    }
    for (TPartHit& hit : hits)
        Grid().AddItem().Data = std::move(hit);
    if (!hits.empty())
        RowsAdded();

    if (!m_finder->IsDone()) {
        m_wasSlow = true;
        m_stop->show();
        ShowStatus();
        // Has no interval, so it fires once the waiting events have been dealt with.
        m_timer.start();
        return;
    }
    // Emptying m_former allows this only once; otherwise a search without hits would start itself
    // over and over. It has to come before End, which clears m_former too.
    if (Grid().RowCount() == 0 && !m_former.isEmpty()) {
        m_typed = m_alternatives = std::exchange(m_former, {});
        Start();
        return;
    }
    End(m_finder->HasMoreHits() ? TEnd::TooManyHits : TEnd::Complete);
    // Comes last, since a receiver may start the next search at once.
    if (!m_isRepeating)
        emit Finished();
}

void TPartHitList::Stop()
{
    if (IsSearching())
        End(TEnd::Stopped);
}

void TPartHitList::End(TEnd end)
{
    m_timer.stop();
    // The finder goes and m_end is set before ShowStatus, which looks at both.
    m_finder.reset();
    m_former.clear();
    m_end = end;
    m_stop->hide();
    Grid().Sort();
    // Later, since a quick search shows the page when it has ended
    QMetaObject::invokeMethod(this, &TPartHitList::FitColumns, Qt::QueuedConnection);
    ShowStatus();
    if (end == TEnd::Stopped)
        ShowNotice("!!Die Suche wurde abgebrochen.");
    else
        ShowNotice("!!Suche nicht erfolgreich", WhyNothingIsFound());
}

// Field, filter and place may be left from an earlier search, and any of them may be why.
QString TPartHitList::WhyNothingIsFound() const
{
    QStringList reasons;
    if (m_typed.size() == 1 && m_typed.first().size() > 1)
        reasons += TranslateText("!!Auf das Teil müssen alle ausgefüllten Felder zutreffen.");
    if (GetDbs().IsFilterActive())
        reasons += TranslateText(filterRemark);
    if (const QString place = NameSearchedPlace(); !place.isEmpty())
        reasons += WideFormat(TranslateText("!!Gesucht wurde nur in: %s"), {place});
    return reasons.isEmpty() ? "!!Versuchen Sie es mit weniger Zeichen oder mit * als Platzhalter."
                             : reasons.join(u'\n');
}

QString TPartHitList::NameSearchedPlace() const
{
    // Start lets the pages decide in this case, so their names come first; the scope is named only
    // when they give none.
    if (!m_host.IsAssemblyInCataloguePage(m_scope))
        if (const QString pages = m_host.NameCataloguePages(); !pages.isEmpty())
            return pages;
    return IsCatalogueRoot(m_scope) ? QString()
                                    : GetAssemblyCaption(GetDbs(), m_scope, GetDatabaseLanguage(), {});
}

void TPartHitList::ShowStatus()
{
    if (m_alternatives.isEmpty())
        return;
    QString remark;
    // Asked first, as m_end still tells of the search before while one runs. Only the first remark
    // that applies is shown.
    if (IsSearching())
        remark = "!!Suche läuft, Esc beendet sie";
    else if (m_end == TEnd::Stopped)
        remark = "!!Die Suche wurde abgebrochen.";
    else if (m_end == TEnd::TooManyHits)
        remark = moreHitsRemark;
    else if (GetDbs().IsFilterActive())
        remark = filterRemark;
    SetStatusCaption(CountText(remark));
}

QString TPartHitList::CellText(TNqGridItem& row, int column)
{
    if (column == m_fields.Count())
        return LooksOf(row).caption;
    const TStuecklistenFeld& field = m_fields.GetItem(column);
    // A stored carriage return with line feed becomes a single space, so the cell stays on one
    // line.
    const QString inOneLine = HitOf(row).values.value(column).remove(u'\r').replace(u'\n', u' ');
    return GetVis().GetCellText(field.GetTableName(), field.GetFieldName(), inOneLine, GetDatabaseLanguage());
}

// Paper shows no pictures, so a yes has to be said.
QString TPartHitList::GetPrintText(TNqGridItem& row, int column) const
{
    if (column < m_fields.Count() &&
        GetVis().GetFieldTypeByKey(m_fields.GetItem(column).key) == TDataType::Boolean)
        return TranslateText(TextToBool(HitOf(row).values.value(column)) ? QString("!!Ja") : "!!Nein");
    return THitList::GetPrintText(row, column);
}

// Read when a row is first seen: most hits never are.
const TPartHitList::TAssemblyLooks& TPartHitList::LooksOf(TNqGridItem& row)
{
    const TAssemblyKey assembly = HitOf(row).Position().assembly;
    if (!m_assemblies.contains(assembly))
        ReadLooksFrom(row.Index());
    // A reference into the hash, which ReadLooksFrom and Start change, so it is only for use at
    // once.
    return m_assemblies[assembly];
}

// Those of the next rows too, which are seen with it.
void TPartHitList::ReadLooksFrom(int row)
{
    constexpr int assembliesAtOnce = 30;
    QList<TAssemblyKey> assemblies;
    // Counts assemblies, not rows: those known or already listed are passed over. If A is known,
    // rows of A, B, B and C give B and C. LooksOf passes a row whose assembly is not yet known, so
    // that one is listed first, and LooksOf relies on finding its entry.
    for (; row < Grid().RowCount() && assemblies.size() < assembliesAtOnce; ++row)
        if (const auto* hit = Grid().Row(row).DataAs<TPartHit>())
            if (const TAssemblyKey assembly = hit->Position().assembly;
                !m_assemblies.contains(assembly) && !assemblies.contains(assembly))
                assemblies += assembly;
    const TKeepRows keep(GetDbs());
    ReadCaptionsAhead(GetDbs(), assemblies, GetDatabaseLanguage());
    for (const TAssemblyKey& assembly : std::as_const(assemblies)) {
        const QString level = GetDbs().GetAssemblyLevel(assembly);
        QIcon icon;
        // No file for the level, or a file without a picture, leaves icon null, and the general
        // assembly picture is used below.
        if (const QString file = GetLevelIconFile(GetConfig(), level); !file.isEmpty())
            icon = TIconContainerBmpList().PictureToGraphic(file, IsLevelIconTransparent(GetConfig(), level));
        m_assemblies[assembly] = {GetAssemblyCaption(GetDbs(), assembly, GetDatabaseLanguage()),
                                  icon.isNull() ? GetNamedPicture("ImgBaugruppeUser") : icon};
    }
}

// The hits may be older than the catalogue.
void TPartHitList::Choose(TNqGridItem& row)
{
    const TPartHit& hit = HitOf(row);
    m_chosen = FindPositionNow(GetDbs(), hit.Position(), MaterialOfRow(hit.row));
}

void TPartHitList::ChooseOnlyHit()
{
    // Takes the first row without a look at the count, so the caller has to make sure of a hit.
    // m_chosen is set before the signal.
    Choose(Grid().Row(0));
    emit HitChosen();
}

TArvRecords TPartHitList::OrderablePositions(QList<TMaterialKey>& blocked) const
{
    const QList<TNqGridItem*> selected = Grid().SelectedItems();
    const TKeepRows keep(GetDbs());
    std::vector<TArvRecord> rows;
    for (TNqGridItem* row : selected)
        rows.push_back(HitOf(*row).row);
    GetDbs().ReadMaterialsOfRows(rows);  // for this moment
    std::vector<TSelectedPart> parts;
    for (const TArvRecord& row : rows)
        parts.push_back({MaterialOfRow(row), IsPositionOrderable(GetDbs(), row)});
    const std::vector<bool> isOrdered = FindOrderedParts(GetDbs(), parts);
    TArvRecords positions;
    for (size_t i = 0; i < rows.size(); ++i) {
        if (!isOrdered[i]) {
            blocked += parts[i].material;
            continue;
        }
        // The record for the basket holds only the keys of the position and of its material.
        TArvRecord position;
        for (const QString& field :
             {KATALOG::K_VARI, KATALOG::K_VER, KATALOG::K_LFDNR, KATALOG::K_MATNR, KATALOG::K_MVER})
            position.SetValue(field, rows[i].GetValue(field));
        positions.Add(position);
    }
    return positions;
}

void TPartHitList::AddCommands(QMenu& menu)
{
    if (m_host.HasBasket() && GetConfig().IsOrderActive()) {
        // Worked out while the menu is built and copied into the action, so a later change of the
        // selection or the hits does not touch it.
        QList<TMaterialKey> blocked;
        const TArvRecords positions = OrderablePositions(blocked);
        QAction* order = menu.addAction(GetNamedPicture("ImgShopBasket"), "!!Bestellen", this, [=, this] {
            QStringList names;
            for (const TMaterialKey& part : blocked)
                names += part.number + u' ' + GetDbs().GetMaterialText(GetDatabaseLanguage(), part);
            TellNotOrderable(names);
            m_host.AddToBasket(PickedParts(positions));
        });
        // With a mixed selection the action orders what it can and names the rest; with nothing
        // orderable it cannot be clicked.
        order->setEnabled(positions.Count() > 0);
    }
    if (m_host.HasRelatedInfo()) {
        const TArvRecord row = HitOf(*Grid().GetSelectedItem()).row;
        menu.addAction(GetNamedPicture("ImgRelatedInfo"), "!!Zusatzinformationen", this, [this, row] {
            RequestPartRelatedInfo({},
                                   {.position = PositionOfRow(row),
                                    .item = {row.GetValue(KATALOG::K_SACH), row.GetValue(KATALOG::K_SVER)},
                                    .material = MaterialOfRow(row)});
        });
    }
}
