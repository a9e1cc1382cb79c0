/*
 * Shows the items of a quote or order in a grid and keeps sums and notices in step with what is
 * typed. LoadOrder copies the order into m_order, and all edits work on that copy. The grid asks
 * TextOfCell for texts and EditorOf for editors. Numbers come back through TakeNumber, while ticks
 * and texts are stored directly; after a change each way calls ItemChanged, which calculates the
 * item and renews the view. Column 0 holds the position, and the columns after it follow m_fields.
 */
#include "quotation/wizards/item_page.h"

#include "configuration/config.h"
#include "fields/vis_object.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "orders/order_texts.h"
#include "quotation/page_building.h"
#include "quotation/pricing/basket_columns.h"
#include "quotation/pricing/price_texts.h"

#include <QFormLayout>
#include <QKeyEvent>
#include <QLineEdit>

constexpr double highestPrice = 1e12;  // with its cents; a pump may cost three billion Vietnamese dong

TFormEditOrderItemQuantity::TFormEditOrderItemQuantity(TArvForm& owner, TOrderMode mode)
    : TOrderForm(owner),
      m_mode(mode),
      m_fields(ReadBasketFields(GetConfig(), GetQuotationConfig(), mode)),
      m_grid(Named("Grid", new TNqStringGrid)),
      m_sums(MakeTightLayout<QFormLayout>(nullptr, Scaled(8))),
      m_net(AddSum(*m_sums, "!!Summe vor Steuer:", "edtSumWithOutTax")),
      m_tax(AddSum(*m_sums, "!!Steuer:", "edtSumTax")),
      m_total(AddSum(*m_sums, "!!Summe:", "edtSumWithTax")),
      m_reset(
          MakeButton("btnResetItem", "!!Preis zurücksetzen", this, &TFormEditOrderItemQuantity::ResetPrice)),
      m_discountNotice(Named("lblDiscount", new QLabel))
{
    // With the key replaced, IsQuantityField recognises the column, which then gets the editor for
    // quantities and the digits that eventFilter passes on.
    for (TStuecklistenFeld& field : m_fields)  // whoever types a quantity means the one that others follow
        if (field.isEditable && field.key == quantityKey)
            field.key = JoinTableField(ORDERITEM, FieldsOf(mode).enteredQuantity);
    // For an order just the total stays visible.
    m_sums->setRowVisible(m_net, mode == TOrderMode::Quote);
    m_sums->setRowVisible(m_tax, mode == TOrderMode::Quote);
    m_grid->SetMultiSelect(false);
    m_grid->OnTextNeeded = [this](TNqGridItem& item, int column) { return TextOfCell(item.Index(), column); };
    // The columns are asked at each painting, because BuildColumns can lock a column for one order
    // and open it for the next.
    m_grid->OnStyleNeeded = [this](TNqGridItem&, int column, TNqCellStyle& style) {
        if (!m_grid->Columns()[column].isEditable)
            style.background = palette().color(QPalette::Window);
    };
    m_grid->OnEditorNeeded = [this](TNqGridItem& item, int column) { return EditorOf(item.Index(), column); };
    connect(m_grid, &TNqStringGrid::SelectionChanged, this, &TFormEditOrderItemQuantity::ShowSelectedItem);
    m_grid->installEventFilter(this);

    m_discountNotice->setWordWrap(true);
    auto* below = MakeTightLayout<QHBoxLayout>(nullptr, Scaled(8));
    below->addWidget(m_reset, 0, Qt::AlignTop);
    below->addWidget(m_discountNotice, 1, Qt::AlignTop);
    below->addLayout(m_sums);
    auto* layout = MakeTightLayout<QVBoxLayout>(this, Scaled(12));
    layout->addWidget(m_grid, 1);
    layout->addLayout(below);
}

// Digits typed on a cell that can't be changed are the quantity of that row, but for prices and the like,
// where they change nothing. The grid would look for another row, and what follows would be typed there.
bool TFormEditOrderItemQuantity::eventFilter(QObject* grid, QEvent* event)
{
    // Other events give an empty text, and so pass through to the base class below.
    const QString text =
        event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->text() : QString();
    const QModelIndex cell = m_grid->currentIndex();
    const QList<TNqGridColumn>& columns = m_grid->Columns();
    const bool isOfNumber = !text.isEmpty() && (text[0].isDigit() || QString("+-.,").contains(text[0]));
    if (!isOfNumber || !cell.isValid() || columns[cell.column()].isEditable)
        return TOrderForm::eventFilter(grid, event);
    // Digits on such a cell are swallowed. The position in column 0 and the plain quantity aren't
    // among them, so digits typed there go on to the quantity that can be changed. Testing for
    // column 0 first also keeps it from FieldOf.
    const bool isOtherNumber =
        cell.column() > 0 && columns[cell.column()].kind == TNqFieldKind::Number &&
        FieldOf(cell.column()).key != JoinTableField(ORDERITEM, FieldsOf(m_mode).quantity);
    // The first visible quantity column that can be edited becomes the current cell of the same
    // row, and the same key event then goes on, so the first digit isn't lost. If there is no such
    // column, the key ends here.
    for (int column = 1; !isOtherNumber && column < columns.size(); ++column)
        if (columns[column].isVisible && columns[column].isEditable && IsQuantityField(FieldOf(column).key)) {
            m_grid->setCurrentIndex(cell.siblingAtColumn(column));
            return TOrderForm::eventFilter(grid, event);
        }
    return true;
}

void TFormEditOrderItemQuantity::LoadOrder(const TOrder& order)
{
    m_order.CopyFrom(order);
    const bool isClosed = m_mode == TOrderMode::Quote ? m_order.IsQuoteFinal() : m_order.IsOrderFinal();
    if (!isClosed)  // else it shows what was printed
        m_order.CalculateItems(m_mode);
    // The number belongs to the order shown before. ShowSelectedItem would look it up in the new
    // basket, which may be shorter.
    m_typedRow = -1;
    // Captions and locks depend on the currency, the calculation rules and the state of the order,
    // so the columns are built anew for each one.
    BuildColumns();
    m_grid->SetRowCount(m_order.Basket.Count());
    if (m_grid->GetSelectedRow() < 0 && m_grid->RowCount() > 0)
        m_grid->SelectRow(0);
    m_grid->Refresh();
    ShowSums();
    // Needed even if the same row stays selected, for then no change of selection may be reported
    // though the item is another.
    ShowSelectedItem();
}

// Fields of the item table are described in the quotation configuration, the others in that of the
// catalogue. A key without a description counts as not Boolean.
bool TFormEditOrderItemQuantity::IsBoolean(const QString& key) const
{
    const TArvConfig& owner = SplitTableField(key).table == ORDERITEM ? GetQuotationConfig() : GetConfig();
    const auto description = owner.GetDataBaseDescription();
    const TArvDataBaseField* field = description->FindFieldByKey(key);
    return field && field->DataType() == TDataType::Boolean;
}

bool TFormEditOrderItemQuantity::IsEditable(const TStuecklistenFeld& field) const
{
    // A discount that is part of the price of a piece comes from the table: typing another changes nothing.
    const bool takesEffect = !IsDiscountField(field.key) ||
                             m_order.GetCalculationRules(m_mode).discountType == TDiscountType::dtcPosPrice;
    return field.isEditable && takesEffect && m_order.CanEditField(m_mode, field.key);
}

// FieldsOf gives the names for a quote or an order, so a price field of the other mode isn't
// recognised here.
bool TFormEditOrderItemQuantity::IsUserPriceField(const QString& key) const
{
    const TOrderItemFields& fields = FieldsOf(m_mode);
    return key == JoinTableField(ORDERITEM, fields.itemPrice) ||
           key == JoinTableField(ORDERITEM, fields.packagePrice);
}

// The limit counts as well: it is locked under the same rule as the discount, and typing it also
// emits PriceTyped.
bool TFormEditOrderItemQuantity::IsDiscountField(const QString& key) const
{
    const TOrderItemFields& fields = FieldsOf(m_mode);
    return key == JoinTableField(ORDERITEM, fields.discount) ||
           key == JoinTableField(ORDERITEM, fields.limit);
}

// The plain quantity is left out, so its column isn't a target for digits in eventFilter.
bool TFormEditOrderItemQuantity::IsQuantityField(const QString& key) const
{
    const TOrderItemFields& fields = FieldsOf(m_mode);
    return key == JoinTableField(ORDERITEM, fields.enteredQuantity) ||
           key == JoinTableField(ORDERITEM, fields.packageCount);
}

void TFormEditOrderItemQuantity::BuildColumns()
{
    const QString currency = m_order.GetCurrency();
    const int charWidth = GetFontCharWidth(font());
    // This column has no entry in m_fields: column 1 shows m_fields[0].
    QList<TNqGridColumn> columns = {{.caption = "!!Nr.", .width = Scaled(56), .kind = TNqFieldKind::Number}};
    bool offersReset = false;
    for (const TStuecklistenFeld& field : m_fields) {
        const QString caption = FormatPriceCaption(
            GetConfig(), field.key, field.GetCaption(GetConfig().GetViewerLanguage()), currency, true);
        // Fields of the item table count as numbers whatever their type, unless they are Boolean,
        // which is asked first below. Fields of other tables count when they are prices.
        const bool isNumber =
            field.GetTableName() == ORDERITEM || GetVis().GetFieldTypeByKey(field.key) == TDataType::Price;
        // With characters 7 pixels wide and a field width of 10, the column gets 7 * 10 + 16 = 86
        // pixels at a scale of 1.
        columns += TNqGridColumn{.caption = caption,
                                 .width = charWidth * field.width + Scaled(16),
                                 .kind = IsBoolean(field.key) ? TNqFieldKind::Boolean
                                         : isNumber           ? TNqFieldKind::Number
                                                              : TNqFieldKind::Text,
                                 .isVisible = field.isVisible,
                                 .isEditable = IsEditable(field),
                                 .hint = caption};
        // One price, discount or limit that can be edited is enough to show the button for
        // resetting.
        const bool isResettable = IsUserPriceField(field.key) || IsDiscountField(field.key);
        offersReset = offersReset || (isResettable && IsEditable(field));
    }
    // Hidden columns count as 0: of the widths 56, 90 and a hidden 300, the column with 90
    // stretches. Column 0 is there even without fields, so the result can be dereferenced.
    const auto widest = std::ranges::max_element(
        columns, {}, [](const TNqGridColumn& column) { return column.isVisible ? column.width : 0; });
    widest->stretches = true;
    widest->width = std::min(widest->width, Scaled(120));  // gives way to the others where room is short
    m_grid->SetColumns(columns);
    m_reset->setVisible(offersReset);
}

QString TFormEditOrderItemQuantity::TextOfCell(int row, int column) const
{
    if (column == 0)
        return QString::number(row + 1);
    const TStuecklistenFeld& field = FieldOf(column);
    const TBasketItem& item = m_order.Basket.GetItem(row);
    const double discount = item.Calc(m_mode).GetDiscount();
    // Below its limit, a typed discount changes nothing yet, but its cell keeps it.
    const bool isTypedDiscount = field.key == JoinTableField(ORDERITEM, FieldsOf(m_mode).discount) &&
                                 m_grid->Columns()[column].isEditable && discount != 0 &&
                                 item.Calc(m_mode).HasUserDiscount();
    // A discount of 0, one that the user hasn't typed and one in a locked column go the way of the
    // other fields.
    if (isTypedDiscount)
        return FormatDiscount(discount);
    return m_grid->Columns()[column].kind == TNqFieldKind::Boolean
               ? item.GetFieldValue(field.GetValueKey())  // is drawn as a tick
               : GetReadableItemText(*this, m_order, m_mode, item, field);
}

// The order of the tests matters: the item table can have Boolean fields too, which would
// otherwise get an editor for numbers. The callbacks keep the row and the key by value and fetch
// the item anew, as they run after this method has returned.
TInplaceEditor TFormEditOrderItemQuantity::EditorOf(int row, int column)
{
    const QString key = FieldOf(column).key;
    const QString valueKey = FieldOf(column).GetValueKey();
    const QString value = m_order.Basket.GetItem(row).GetFieldValue(valueKey);
    if (m_grid->Columns()[column].kind == TNqFieldKind::Boolean)
        return MakeCheckBoxEditor(TextToBool(value), [=, this](bool isOn) {
            m_order.Basket.GetItem(row).SetFieldValue(valueKey, BoolToText(isOn));
            ItemChanged(row);
            return true;
        });
    if (SplitTableField(key).table != ORDERITEM)
        return MakeTextEditor(value, [=, this](const QString& text) {
            m_order.Basket.GetItem(row).SetFieldValue(valueKey, text);
            ItemChanged(row, key);
            return true;
        });

    const double number = TextToFloatWithDot(value);
    const auto take = [=, this](double typed) { return TakeNumber(row, key, typed); };
    // The least quantity is 0.0001, but a smaller one that is already there stays valid: for 0 the
    // minimum is min(0, 0.0001) = 0.
    if (IsQuantityField(key))  // hose is sold by the metre
        return MakeNumberEditor(
            number, take, {.minimum = std::min(number, 1e-4), .keptDecimals = 4, .takesThousands = true},
            IsPieceUnit, "!!Bitte geben Sie als Menge eine Zahl über 0 ein.");
    const TOrderItemFields& fields = FieldsOf(m_mode);
    // The tax comes from the calculation and not from the field, just as TakeNumber compares it.
    if (key == JoinTableField(ORDERITEM, fields.itemTax))
        return MakeTaxEditor(m_order.Basket.GetItem(row).Calc(m_mode).GetItemTax(), take);
    const bool isDiscount = key == JoinTableField(ORDERITEM, fields.discount);
    // A limit of 100 is edited without decimals and one of 99.5 with two. Prices and discounts get
    // two in any case.
    const bool isWhole = !IsOrderItemPriceField(key) && !isDiscount && number == std::floor(number);
    const bool isPrice = IsOrderItemPriceField(key);
    const bool isAmount = isPrice || key == JoinTableField(ORDERITEM, fields.limit);
    const double maximum = isPrice ? highestPrice : TNumberRange().maximum;
    // A discount is negative and a surcharge positive, so -100 percent takes off the whole price.
    // A price that the user may set can go down to -1e12, and other numbers stop at 0.
    const double minimum = isDiscount              ? -100
                           : IsUserPriceField(key) ? -maximum  // the credit for a part
                                                   : 0;
    return MakeNumberEditor(
        RoundToCents(number), take,
        {.minimum = minimum, .maximum = maximum, .decimals = isWhole ? 0 : 2, .emptyIsNone = isDiscount},
        isDiscount ? IsPercentSign
        : isAmount ? UnitOfCurrency(m_order.GetCurrency())
                   : IsPieceUnit,
        isPrice ? QString("!!Hier passt nur eine Zahl hinein.") : QString());
}

// Takes any number that arrives, for the limits were given to the editor. The order of the steps
// matters: compare, mark the value as the user's, store it, calculate, and then carry the quantity
// on.
bool TFormEditOrderItemQuantity::TakeNumber(int row, const QString& key, double number)
{
    TBasketItem& item = m_order.Basket.GetItem(row);
    const bool isTax = key == JoinTableField(ORDERITEM, FieldsOf(m_mode).itemTax);
    const double before =
        isTax ? item.Calc(m_mode).GetItemTax() : TextToFloatWithDot(item.GetFieldValue(key));
    // A price of 12.3456 is offered as 12.35. If it comes back as 12.35, both round to the same
    // cents and the stored value keeps its decimals.
    const bool isSame = isTax || IsQuantityField(key) ? FormatItemNumber(before) == FormatItemNumber(number)
                                                      : RoundToCents(before) == RoundToCents(number);
    if (isSame)
        return true;  // the cell has more decimals than the editor shows
    // This and the marks below are set before ItemChanged calculates the item, so the calculation
    // already finds the value marked as typed.
    if (IsUserPriceField(key))
        item.Calc(m_mode).BeginUserPrice(m_order.GetFactor());
    if (key == JoinTableField(ORDERITEM, FieldsOf(m_mode).discount))
        item.Calc(m_mode).SetUserDiscount(true);
    if (key == JoinTableField(ORDERITEM, FieldsOf(m_mode).limit))
        item.Calc(m_mode).SetUserLimit();
    // Must be read before SetFieldValue, which may overwrite it: CarryQuantityIntoOrder gets the
    // quantity that the quote had before the change.
    const double quoted = item.QuoteCalc.GetEnteredQuantity();
    item.SetFieldValue(key, FloatToTextWithDot(number));
    if (isTax) {
        // The calculation is given the tax as well, since GetItemTax is what the editor and the
        // comparison above read.
        item.Calc(m_mode).SetItemTax(number);
        item.Calc(m_mode).SetUserTax(true);
    }
    ItemChanged(row, key);
    m_order.CarryQuantityIntoOrder(item, quoted);
    // A new quantity or tax doesn't emit this.
    if (IsUserPriceField(key) || IsDiscountField(key))
        emit PriceTyped();
    return true;
}

void TFormEditOrderItemQuantity::ItemChanged(int row, const QString& changedField)
{
    // Read first, because ShowSelectedItem replaces the text of the label.
    const QString told = m_discountNotice->text();
    m_order.CalculateItem(m_order.Basket.GetItem(row), m_mode, changedField);
    // The selection may have moved on when the edit is taken. With the row kept, its notice is
    // still shown beside that of the selected one.
    m_typedRow = row;
    m_grid->Refresh();
    ShowSums();
    ShowSelectedItem();
    // A notice that was in view already isn't announced again. An empty one is contained in every
    // text, so an item with nothing to tell stays silent.
    if (!told.contains(DiscountNotice(row)))
        emit NoticeShown();
}

void TFormEditOrderItemQuantity::ShowSums()
{
    const auto show = [this](QLineEdit& edit, double sum) {
        edit.setText(FormatPriceValue(GetConfig(), m_order.GetCurrency(), sum));
    };
    show(*m_net, m_order.Basket.Sum(m_mode));
    show(*m_tax, m_order.Basket.TaxSum(m_mode));
    show(*m_total, m_order.Basket.Total(m_mode));
    // The caption is set each time because it carries the currency of the order. The cast relies
    // on AddSum giving the row a QLabel.
    static_cast<QLabel*>(m_sums->labelForField(m_total))
        ->setText(FormatPriceLabel(GetConfig(), TranslateText("!!Summe:"), m_order.GetCurrency()));
}

void TFormEditOrderItemQuantity::ShowSelectedItem()
{
    const int row = m_grid->GetSelectedRow();
    const TBasketItemCalcData* item = row < 0 ? nullptr : &m_order.Basket.GetItem(row).Calc(m_mode);
    m_reset->setEnabled(item && (item->HasUserPrice() || item->HasUserDiscount()));
    QStringList notices;
    // If the typed and the selected row are the same, its notice is added twice and
    // removeDuplicates leaves one. A row of -1 stands for none.
    for (const int told : {m_typedRow, row})
        if (told >= 0)
            notices += DiscountNotice(told);
    notices.removeAll(QString());
    notices.removeDuplicates();
    m_discountNotice->setText(notices.join(u'\n'));
}

// Gives the notice about the limit if the rules put the discount into the piece price, there are a
// discount and a limit, and the discount isn't in effect. Otherwise a surcharge gets the hint
// about its sign, and the rest an empty text. Positions count from 1, so row 2 is named as 3.
QString TFormEditOrderItemQuantity::DiscountNotice(int row) const
{
    const TBasketItemCalcData& item = m_order.Basket.GetItem(row).Calc(m_mode);
    const TCalculationRules rules = m_order.GetCalculationRules(m_mode);
    const bool isSurcharge = item.GetDiscount() > 0;
    const bool isBelowLimit = rules.discountType == TDiscountType::dtcPosPrice && item.GetDiscount() != 0 &&
                              item.GetLimit() > 0 && !item.HasDiscount(rules);
    if (!isBelowLimit)
        return isSurcharge ? TranslateText("!!Ein Rabatt ist negativ, ein Aufschlag positiv.") : QString();
    const QString notice =
        isSurcharge ? TranslateText("!!Der Aufschlag von Position %d gilt erst, wenn sie mehr als %s kostet.")
                    : TranslateText("!!Der Rabatt von Position %d gilt erst, wenn sie mehr als %s kostet.");
    return WideFormat(notice, {row + 1, FormatAmount(m_order.GetCurrency(), item.GetLimit())});
}

void TFormEditOrderItemQuantity::ResetPrice()
{
    const int row = m_grid->GetSelectedRow();
    if (row < 0)
        return;
    // This works on m_order without going through ItemChanged, so the grid, the sums and the
    // notices have to be renewed here. The message comes last, over a view that is up to date.
    const bool isReset = m_pricing.ResetPrice(m_order, row, m_mode);
    m_grid->Refresh();
    ShowSums();
    ShowSelectedItem();
    if (!isReset)
        ShowInfoMessage("!!Für dieses Teil ist kein anderer Preis bekannt. Es behält den eingegebenen.");
}
