/*
 * Shows the basket of one order in a grid, and adds, edits and deletes its lines. m_order is a
 * private copy of the order shown. A change is made on a further copy, which StoreOrder writes to
 * the database; ShowOrder takes it over after that, so a failed change doesn't get into m_order.
 * Changes with a dialog go through AskAndSave, the others through TryToSave, and both use
 * PutIntoBasket for parts. Lines are found again by position and material, since row numbers shift
 * when the order is loaded anew.
 */
#include "quotation/baskets/basket_items.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "fields/vis_object.h"
#include "foundation/system/errors.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/late_input.h"
#include "interface/forms/message_dialogs.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "orders/catalogue_news.h"
#include "orders/order_fields.h"
#include "orders/order_lines.h"
#include "orders/quantity_dialog.h"
#include "quotation/pricing/basket_columns.h"
#include "quotation/pricing/price_texts.h"
#include "quotation/pricing/renewed_parts.h"
#include "quotation/quotation_keys.h"

namespace {

int FindLine(const TBasket& basket, const TOrderLine& line)
{
    // The same material at two positions makes two lines. Callers take a negative result as "not
    // in the basket".
    return basket.Find(line.position, line.Material());
}

}  // namespace

TFormOrderItems::TFormOrderItems(TArvForm& owner, const TPageHost& host)
    : TArvForm(&owner),
      m_host(host),
      m_grid(Named("GridBestelliste", new TNqStringGrid)),
      m_emptyNotice(new TEmptyNotice),
      m_edit(MakeButton("btnEditItem", "!!Bearbeiten", this, &TFormOrderItems::EditItem)),
      m_delete(MakeButton("btnDeleteItem", "!!Löschen", this, &TFormOrderItems::DeleteItem))
{
    m_grid->setFrameShape(QFrame::NoFrame);
    m_grid->SetMultiSelect(false);
    m_grid->setContextMenuPolicy(Qt::CustomContextMenu);
    m_grid->SetOnHtmlImageNeeded([this](const QString& source) { return GetVis().GetValueBitmap(source); });
    connect(m_grid, &QWidget::customContextMenuRequested, this, [this](const QPoint& point) {
        if (const int row = m_grid->GetSelectedRow(); row >= 0)
            ShowOrderLineMenu(*this, m_host, *m_grid, point, LineOf(m_order.Basket.GetItem(row)));
    });
    connect(m_grid, &TNqStringGrid::SelectionChanged, this, &TFormOrderItems::UpdateButtons);
    // Queued, because EditItem opens a modal dialog and the grid should first finish handling the
    // activation.
    connect(m_grid, &TNqStringGrid::CellActivated, this, &TFormOrderItems::EditItem, Qt::QueuedConnection);
    LetKeyPress(*m_delete, *m_grid, QKeySequence::Delete);

    auto* heading = Named("groupBasket", new THeading("!!aktueller Warenkorb", TTextKind::Caption));
    auto* bar = new QHBoxLayout;
    bar->setContentsMargins(Scaled(16), Scaled(4), Scaled(16), Scaled(4));
    bar->setSpacing(Scaled(8));
    bar->addWidget(heading, 1);
    bar->addWidget(m_edit);
    bar->addWidget(m_delete);

    SetGround(*this, QPalette::Base);
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addLayout(bar);
    layout->addWidget(MakeHairline());
    layout->addWidget(m_grid, 1);
    layout->addWidget(m_emptyNotice, 1);
}

void TFormOrderItems::RefreshTexts()
{
    // ShowItems builds the columns when there are none, so a new language or configuration needs
    // this call.
    BuildColumns();
    ShowItems();
}

void TFormOrderItems::BuildColumns()
{
    m_fields = ReadOrderFields(GetConfig());
    m_extraFields = ReadCatalogueColumns(GetConfig(), GetQuotationConfig());
    // A price means little without its currency, so the currency is fetched along as soon as a
    // field comes from the price table.
    if (m_fields.HasTable(PREISE) || m_extraFields.HasTable(PREISE))
        m_extraFields.Add({.key = currencyKey});

    m_columns = MakeOrderColumns(*this, m_fields);
    // Hidden fields leave the columns but stay in m_fields, so LineOf and PutIntoBasket still
    // carry their values.
    std::erase_if(m_columns, [](const TOrderColumn& column) { return !column.field.isVisible; });
    SetOrderGridColumns(*m_grid, *this, ORDERITEM, m_columns, {"Q", "O"});  // in the quote, in the order
}

void TFormOrderItems::ShowOrder(const TOrder* order)
{
    // Compared before m_order is overwritten below; no order at all counts as another one.
    const bool isAnother = !order || order->GetId() != m_order.GetId();
    const int selectedRow = m_grid->GetSelectedRow();
    // The selected line is noted by its content now, because its row may mean another part after
    // the copy.
    const TOrderLine selected = !isAnother && selectedRow >= 0 && selectedRow < m_order.Basket.Count()
                                    ? LineOf(m_order.Basket.GetItem(selectedRow))
                                    : TOrderLine();
    if (order)
        m_order.CopyFrom(*order);
    else
        m_order.Clear();
    // Another order starts without the rows, and so without the selection, of the one before.
    if (isAnother)
        m_grid->SetRowCount(0);
    ShowItems();
    // The part under the selection may have been deleted at another workplace, and the next one follows it.
    if (selected == TOrderLine())
        return;
    // With A, B and C shown and B selected: if A was deleted, B is found in row 0 and selected
    // there. If B was deleted, C has moved into row 1, and the selection is removed.
    if (const int row = FindLine(m_order.Basket, selected); row < 0)
        m_grid->SelectItem(nullptr);
    else if (row != selectedRow)
        m_grid->SelectRow(row);
}

void TFormOrderItems::LoadOrder(const QString& id)
{
    TOrder order;
    order.LoadById(GetQuotationDbs(), id);
    // An id without a stored order, such as one that was deleted meanwhile, leads to the page
    // without a basket.
    ShowOrder(order.IsStored() ? &order : nullptr);
}

void TFormOrderItems::ShowItems()
{
    if (m_columns.empty())
        BuildColumns();
    const TBasket& basket = m_order.Basket;
    // One line for each item in the same order, so the loop can use one index for both.
    const QList<TOrderLine> lines = LinesOfToday(basket);
    QList<TOrderGridRow> rows;
    for (int i = 0; i < basket.Count(); ++i) {
        const TBasketItem& item = basket.GetItem(i);
        rows += TOrderGridRow{
            lines[i].values,
            {m_order.IsPartOf(TOrderMode::Quote, item), m_order.IsPartOf(TOrderMode::Order, item)}};
    }
    ShowOrderLines(*m_grid, *this, m_columns, rows);

    m_grid->setVisible(basket.Count() > 0);
    m_emptyNotice->setVisible(basket.Count() == 0);
    if (m_order.IsStored())
        m_emptyNotice->SetNotice(GetNamedPicture("ImgShopBasketBig"), "!!Dieser Warenkorb ist leer",
                                 "!!Klicken Sie in der Stückliste auf den Warenkorb eines Teils.");
    else
        m_emptyNotice->SetNotice(GetNamedPicture("ImgShopBasketBig"), "!!Es ist kein Warenkorb ausgewählt",
                                 "!!Wählen Sie einen aus der Liste, oder legen Sie einen neuen an.");
    UpdateButtons();
}

bool TFormOrderItems::HasEditableItem() const
{
    return m_grid->GetSelectedRow() >= 0 && !m_order.IsBasketLocked();
}

void TFormOrderItems::UpdateButtons()
{
    m_edit->setEnabled(HasEditableItem());
    m_delete->setEnabled(HasEditableItem());
}

TOrderLine TFormOrderItems::LineOf(const TBasketItem& item) const
{
    TOrderLine line = {.number = item.GetFieldText(ORDERITEM::OI_LFDNR), .position = item.GetPosition()};
    // The keys run parallel to m_fields, so one index gives the name in the line and the field of
    // the item.
    const QStringList keys = GetOrderFieldKeys(m_fields);
    for (int i = 0; i < keys.size(); ++i)
        line.values.Set(keys[i], item.GetFieldValue(m_fields.GetItem(i).GetValueKey()));
    line.values.Set(currencyKey, item.GetDetail(currencyKey));
    line.SetMaterial(item.GetMaterial());
    line.SetQuantity(item.QuoteCalc.GetQuantity());
    return line;
}

QList<TOrderLine> TFormOrderItems::LinesOfToday(const TBasket& basket) const
{
    // The renewal works on a copy: showing a basket changes neither m_order nor the database. A
    // locked basket is shown with the values that it was closed with.
    TOrder today;
    today.Basket.Assign(basket);
    if (!m_order.IsBasketLocked())
        RenewParts(GetDbs(), GetQuotationConfig(), today);
    QList<TOrderLine> lines;
    for (int i = 0; i < basket.Count(); ++i) {
        lines += LineOf(today.Basket.GetItem(i));
        lines.last().SetMaterial(basket.GetItem(i).GetMaterial());  // by which the basket finds it
    }
    if (!m_order.IsBasketLocked())
        TakePricesOfQuotes(lines);
    return lines;
}

void TFormOrderItems::TakePricesOfQuotes(QList<TOrderLine>& lines) const
{
    TOrderValues list;
    // Prices are looked up for the currency and country of the quotation settings.
    list.Set(currencyKey, GetQuotationConfig().Read(keys::QuotationCurrency));
    list.Set(priceCountryKey, GetQuotationConfig().Read(keys::QuotationCountry));
    RenewPrices(GetDbs(), GetDatabaseLanguage(), list, lines);
}

QList<TOrderLine> TFormOrderItems::MakeLines(const QList<TBasketAddition>& parts) const
{
    QList<TOrderLine> lines;
    for (const TBasketAddition& part : parts)
        lines += MakeOrderLine(GetDbs(), GetDatabaseLanguage(), part);
    // The prices are renewed in one call for the whole list.
    TakePricesOfQuotes(lines);
    return lines;
}

TOrderLine TFormOrderItems::AskedLineOf(const TBasketItem& item) const
{
    // A basket of one copied item lets LinesOfToday do the renewal, and first() is sure to find a
    // line.
    TBasket basket;
    basket.Add(std::make_unique<TBasketItem>()).CopyFrom(item);
    TOrderLine line = LinesOfToday(basket).first();
    // LineOf fills in the calculated quantity, but a dialog has to start from the one that was
    // entered.
    line.SetQuantity(item.QuoteCalc.GetEnteredQuantity());
    return line;
}

void TFormOrderItems::PutIntoBasket(TOrder& order, const TLineChange& change) const
{
    TOrderLine line = change.after;
    // Searched in the order that is being changed, not in m_order. A part that comes twice in one
    // call of AddCatalogueItems is therefore found the second time, and doesn't make a second
    // line.
    const int index = FindLine(order.Basket, line);
    TBasketItem& item = index < 0 ? order.Basket.AddNew(GetQuotationDbs()) : order.Basket.GetItem(index);
    if (index >= 0) {
        // For a listed item, the line is read afresh from this order and the change applied to it,
        // so the typed line doesn't simply replace it.
        line = AskedLineOf(item);
        change.ApplyTo(line);
    } else {
        const auto& [assembly, runningNumber] = line.position;
        const TMaterialKey material = line.Material();
        // These five fields are the position and material by which FindLine recognizes the item
        // later.
        item.SetFieldText(ORDERITEM::OI_KVARI, assembly.number);
        item.SetFieldText(ORDERITEM::OI_KVER, assembly.version);
        item.SetFieldText(ORDERITEM::OI_KLFDNR, runningNumber);
        item.SetFieldText(ORDERITEM::OI_MATNR, material.number);
        item.SetFieldText(ORDERITEM::OI_MVER, material.version);
        const TArvRecord price = FindPriceOfToday(GetDbs(), line, material);
        const QStringList values =
            FindOrderPositions(GetDbs(), GetDatabaseLanguage(), line.position, m_extraFields, material,
                               price.FieldCount() > 0 ? &price : nullptr);
        for (int i = 0; i < values.size(); ++i)
            item.SetFieldValue(m_extraFields.GetItem(i).GetValueKey(), values[i]);
    }
    const QStringList keys = GetOrderFieldKeys(m_fields);
    // Field values are written for a new item, and for a listed one that the user has seen in the
    // dialog. If a part is added to a listed line without asking, "before" is empty, and the line
    // keeps its values apart from the quantity.
    if (index < 0 || !change.before.number.isEmpty()) {
        for (int i = 0; i < keys.size(); ++i)
            item.SetFieldValue(m_fields.GetItem(i).GetValueKey(), line.values.Get(keys[i]));
        // An empty currency would wipe out the one that belongs to the stored price.
        if (const QString currency = line.values.Get(currencyKey); !currency.isEmpty())
            item.SetDetail(currencyKey, currency);
    }
    // Editing a line sets isTotal and leaves the decision about it alone; adding a part to it
    // reopens a refusal.
    if (!change.isTotal && !item.QuoteCalc.IsIncluded()) {  // the customer wants it after all
        item.QuoteCalc.SetUndecided();
        if (!item.OrderCalc.IsIncluded())
            item.OrderCalc.SetUndecided();
    }
    // The old quantity has to be read before it is overwritten, because CarryQuantityIntoOrder
    // needs it to treat the order's own quantity.
    const double quoted = item.QuoteCalc.GetEnteredQuantity();
    item.QuoteCalc.SetEnteredQuantity(line.Quantity());
    order.CalculateItem(item, TOrderMode::Quote);
    order.CarryQuantityIntoOrder(item, quoted);
}

void TFormOrderItems::StoreOrder(TOrder& changed, const TChange& change)
{
    // Works on a copy, so m_order still matches the database if the change or the storing throws.
    changed.CopyFrom(m_order);
    change(changed);
    try {
        changed.UpdateInDataBase(GetQuotationDbs());
        ShowStatusText({});  // what it says of an earlier change may be wrong now
    } catch (const TUnansweredCommit&) {
        // Passed on without loading the order again, because it is unknown whether the change was
        // stored.
        throw;
    } catch (const NqException&) {
        // Shows what is stored now, and gives m_order the present state of the lock, which the
        // next line asks for. If the basket is open, the first error goes on to the caller.
        LoadOrder(m_order.GetId());
        if (m_order.IsBasketLocked())  // at another workplace, since the page was shown
            throw NqException(
                TranslateText("!!Das Angebot oder die Bestellung ist abgeschlossen und kann nicht mehr "
                              "geändert werden."));
        throw;
    }
}

bool TFormOrderItems::TryToSave(const TChange& change)
{
    try {
        TOrder changed;
        // The change itself also runs inside this try, so an NqException from preparing it is
        // shown like one from storing.
        StoreOrder(changed, change);
        ShowOrder(&changed);
        return true;
    } catch (const NqException& error) {
        ShowErrorMessage(error.Text());
        return false;
    }
}

// Asks for the line, and names the quantity that the basket has of it already. The dialog stays open while
// the line can't be stored, but not when nobody knows that: another press of "OK" might add the part twice.
bool TFormOrderItems::AskAndSave(const QString& caption, const TLineChange& change)
{
    TFormOrderQuantity dialog(*this, caption, m_fields, change.after);
    const bool isListed = !change.before.number.isEmpty();
    if (isListed && !change.isTotal)
        dialog.TellListed(change.before.Quantity());
    TOrder changed;
    std::optional<TUnansweredCommit> unanswered;
    // The id is copied when the dialog opens, since m_order can be replaced while it is open.
    dialog.OnAccept = [&, basket = m_order.GetId()](const TOrderLine& typed) {
        // Without this check, PutIntoBasket would not find a line that was deleted meanwhile and
        // would add it as new, or would change another basket.
        if (m_order.GetId() != basket || (isListed && FindLine(m_order.Basket, typed) < 0))
            throw NqException(TranslateText("!!Datensatz wurde in der Zwischenzeit gelöscht."));
        try {
            StoreOrder(changed, [&](TOrder& order) {
                PutIntoBasket(order, {change.before, typed, change.isTotal});
            });
        } catch (const TUnansweredCommit& error) {
            // Kept for later and answered with true, so that the dialog closes; it is thrown again
            // below. Other exceptions leave this function and keep the dialog open.
            unanswered = error;
        }
        return true;
    };
    if (dialog.ShowModal() != ModalOk)
        return false;
    if (unanswered)
        throw TUnansweredCommit(*unanswered);
    ShowOrder(&changed);
    TellOtherQuantityOfOrder(change.before);
    return true;
}

// One that was typed there doesn't follow the basket, nor does a part that was left out there.
void TFormOrderItems::TellOtherQuantityOfOrder(const TOrderLine& before) const
{
    const int index = FindLine(m_order.Basket, before);
    if (index < 0 || !m_order.WasOrdered())
        return;
    const TBasketItem& item = m_order.Basket.GetItem(index);
    const double now = item.QuoteCalc.GetEnteredQuantity();
    // A part that was left out of the order counts as 0 there.
    const double ordered = item.OrderCalc.IsIncluded() ? item.OrderCalc.GetEnteredQuantity() : 0;
    // Suppose the basket goes from 2 to 3 and the order has its own 5: 3 differs from both, and
    // the message names 5. A change from 2 to 5 says nothing, because the two then agree, and
    // neither does an order that is still undecided.
    if (!item.OrderCalc.IsUndecided() && now != before.Quantity() && now != ordered)
        ShowInfoMessage(
            WideFormat(TranslateText("!!In der Bestellung bleibt die Menge %s, wie sie dort gewählt wurde. "
                                     "Bitte ändern Sie sie auch dort, wenn es nötig ist."),
                       {FormatItemNumber(ordered)}));
}

bool TFormOrderItems::AddCatalogueItem(const TBasketAddition& part)
{
    if (!part.asksUser)
        return AddCatalogueItems({part});
    if (!m_order.IsStored() || m_order.IsBasketLocked())
        return false;
    // "before" stays empty for a part that is new to the basket; AskAndSave tells from this that
    // no line is listed yet.
    TLineChange change = {{}, MakeLines({part}).first()};
    if (const int index = FindLine(m_order.Basket, change.after); index >= 0) {
        const double added = change.after.Quantity();
        change.before = AskedLineOf(m_order.Basket.GetItem(index));
        change.after = change.before;
        // If the basket has 3 and 2 are added, the dialog starts with 5 and names the 3 that are
        // listed.
        change.after.SetQuantity(change.before.Quantity() + added);
    }
    if (!AskAndSave("!!Bestellen", change))
        return false;
    // Searched again, because AskAndSave has shown the stored order and the line may be in another
    // row now.
    m_grid->SelectNearestRow(FindLine(m_order.Basket, change.after));
    return true;
}

bool TFormOrderItems::AddCatalogueItems(const QList<TBasketAddition>& parts)
{
    if (parts.isEmpty() || !m_order.IsStored() || m_order.IsBasketLocked())
        return false;
    QList<TOrderLine> lines;
    const bool isSaved = TryToSave([&](TOrder& order) {
        // Made inside the change, so that errors while reading parts or prices are reported by
        // TryToSave. The list is declared outside because the selection below needs its last line.
        lines = MakeLines(parts);
        for (const TOrderLine& line : lines)
            PutIntoBasket(order, {{}, line});
    });
    if (isSaved)
        m_grid->SelectNearestRow(FindLine(m_order.Basket, lines.last()));
    return isSaved;
}

void TFormOrderItems::EditItem()
{
    // Activating a cell calls this without the button, so its disabled state is no protection
    // here.
    if (!HasEditableItem())
        return;
    const TOrderLine line = AskedLineOf(m_order.Basket.GetItem(m_grid->GetSelectedRow()));
    // With true, the typed quantity is the whole quantity and is not added to the listed one, so
    // the dialog doesn't name that one.
    AskAndSave("!!Position bearbeiten", {line, line, true});
}

void TFormOrderItems::DeleteItem()
{
    if (!HasEditableItem())
        return;
    const int row = m_grid->GetSelectedRow();
    // Line and name are read before the deletion, after which the row belongs to another part or
    // to none.
    const TOrderLine line = LineOf(m_order.Basket.GetItem(row));
    QString name = GetDbs().GetMaterialText(GetDatabaseLanguage(), line.Material());
    if (name.isEmpty())
        name = line.Material().number;
    // The row also fits the copy, which StoreOrder takes from the same m_order just before the
    // change.
    if (!TryToSave([row](TOrder& order) { order.Basket.Delete(row); }))
        return;
    m_grid->GoOnBesideDeleted(row);
    // This has to follow TryToSave, because StoreOrder empties the status text after storing.
    ShowStatusText(TranslateText("!!%s wurde aus dem Warenkorb gelöscht")
                       .replace("%s", FormatPieces(line.Quantity(), name)));  // nothing was asked
}
