/*
 * Shows one order line in a window, lets the user change its quantity and editable values, and
 * passes the result to OnAccept once OK closes it. The constructor turns the order columns into
 * editors or plain labels; m_line keeps the values they started from, and ReadValues lays the
 * changed ones over it. Callers may then add what the list already holds through TellListed,
 * TellAllLines and OfferMore, which also propose a quantity. Closing with OK runs closeEvent and
 * then Accept, whose checks each keep the window open on failure. m_line takes the new values only
 * after OnAccept has agreed.
 */
#include "orders/quantity_dialog.h"

#include "database/catalogue_database.h"
#include "editing/edit_control.h"
#include "fields/price_edit.h"
#include "foundation/system/errors.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/scrolling_rows.h"
#include "interface/forms/typed_entries.h"
#include "interface/style/looks.h"
#include "orders/order_fields.h"
#include "orders/orders_keys.h"
#include "orders/scanned_text.h"
#include "orders/typed_choice.h"
#include "orders/typed_parts.h"
#include "sql/driver.h"

#include <QCloseEvent>
#include <QFormLayout>
#include <QLineEdit>
#include <QScopedValueRollback>

namespace {

// A long text that was pasted by mistake would make the window stand, and SQLite refuses to search for it.
// Orders store far less; the user is asked before a value is cut to that.
constexpr int mostCharacters = 10'000;

// Plain text is set before the text, so that a value such as "<b>5</b>" appears as it is stored
// and isn't taken for markup.
QLabel* MakeText(const QString& text = {})
{
    auto* label = new QLabel;
    label->setTextFormat(Qt::PlainText);
    label->setText(text);
    return label;
}

// Of a field: the maker's text
void AddRow(QFormLayout& rows, QString caption, QWidget* value)
{
    // A single & in a form label marks a shortcut key and disappears; "Nuts & Bolts" has to be
    // passed as "Nuts && Bolts" to be read correctly.
    rows.addRow(caption.replace(u'&', "&&"), value);
}

// The window has stood still, and the user may have typed the next part meanwhile. With the focus on "OK",
// that changes nothing here.
bool MayBeStoredLater(const NqException& error)
{
    return dynamic_cast<const TConnectionCut*>(&error) || dynamic_cast<const TKeptOut*>(&error);
}

// Of a spreadsheet, side by side or below each other
bool HasSeveralCells(const QString& text) { return text.contains(u'\t') || text.contains(u'\n'); }

}  // namespace

// The values run parallel to GetOrderFieldKeys(fields), by index. A list that is too short counts
// as empty for the rest. Without OK, the caller's quantity and values stay untouched and the
// result is false.
bool LookupOrderItemPositions(TArvForm& owner, const TPositionKey& position,
                              const TStuecklistenFelder& fields, QString& quantity, QStringList& values)
{
    const QStringList keys = GetOrderFieldKeys(fields);
    TOrderLine line = {.position = position};
    for (int i = 0; i < keys.size(); ++i)
        line.values.Set(keys[i], values.value(i));
    // Set after the fields, so this quantity wins if quantityKey is among the keys too.
    line.values.Set(quantityKey, quantity);
    TFormOrderQuantity dialog(owner, "!!Bestellen", fields, line);
    if (dialog.ShowModal() != ModalOk)
        return false;
    quantity = dialog.Line().values.Get(quantityKey);
    values.clear();
    for (const QString& key : keys)
        values += dialog.Line().values.Get(key);
    return true;
}

// The typed quantity and m_ownQuantity are made from m_quantity, so the class has to declare
// m_quantity before them: members are initialised in the order of their declaration, whatever this
// list says.
TFormOrderQuantity::TFormOrderQuantity(TArvForm& owner, const QString& caption,
                                       const TStuecklistenFelder& fields, const TOrderLine& line)
    : TArvForm(&owner),
      m_reader(GetDbs(), GetDatabaseLanguage()),
      m_line(line),
      m_rows(new QFormLayout),
      m_quantity(new QLineEdit(FormatQuantity(line.values.Get(quantityKey)))),
      m_typedQuantity(new TScannedText(*m_quantity)),
      m_ownQuantity(m_quantity->text()),
      m_note(MakeText()),
      m_error(MakeText())
{
    HelpContext = ordersHelpContext;
    TTypedEntries::LetTypeAhead(*this);
    auto* layout = new TDialogLayout(*this, caption);
    layout->Fields().addWidget(new TScrollingRows(*m_rows));
    layout->Fields().addWidget(m_error);
    layout->Fields().addStrut(Scaled(400));
    m_ok = layout->AddOkAndCancel();
    m_quantity->setObjectName("edtQuantity");
    new TValueClicks(*m_quantity);
    m_quantity->setMaximumWidth(Scaled(128));
    m_quantity->selectAll();
    m_error->setObjectName("Error");
    m_error->setWordWrap(true);
    SetTextKind(*m_error, TTextKind::Error);
    SetTextKind(*m_note, TTextKind::Second);

    // Used when the order's columns have no quantity; otherwise the column's own caption replaces
    // it in the loop.
    QString quantityCaption = GetConfig().GetFieldCaptionByKey(quantityKey);
    // The editors of a catalogue part wait here until the quantity has its row, while those of a
    // typed part go above it, because there the user first has to say which part he means.
    std::vector<TOrderColumn> below;
    for (const TOrderColumn& column : MakeOrderColumns(*this, fields)) {
        if (column.key == quantityKey)
            quantityCaption = column.caption;
        else if (IsEditable(column) && line.IsFromCatalogue())
            below.push_back(column);
        else if (IsEditable(column))
            AddEditor(column);
        else if (column.field.isVisible && !line.values.Get(column.key).isEmpty())
            AddRow(*m_rows, column.caption, MakeText(GetOrderValueText(*this, column, line.values)));
    }
    const bool isNew = line.number.isEmpty();  // else it is rather the quantity that changes
    // For a catalogue part m_editors is still empty here, as its editors are only in "below", so
    // the quantity gets the focus. A new typed part starts in its first editor, an existing line
    // in its quantity.
    QWidget* first = m_editors.empty() || !isNew ? m_quantity : m_editors.front().editor->Widget();
    AddRow(*m_rows, quantityCaption, m_quantity);
    m_rows->addRow(QString(), m_note);
    for (const TOrderColumn& column : below)
        AddEditor(column);
    m_rows->setRowVisible(m_note, false);
    m_error->hide();
    first->setFocus();
}

TFormOrderQuantity::~TFormOrderQuantity() = default;

// Compares with what the editor itself gave back at first, not with the stored text, so a value
// that the editor merely writes in another way doesn't count as changed.
bool TFormOrderQuantity::TEditorRow::IsChanged() const { return editor->GetValue() != valueAtFirst; }

// A required value that is blank gets an editor even where the field is hidden or locked.
// Otherwise the field must be visible and open to manual input; one without isEditable is then
// open for a typed part, but not for a catalogue part.
bool TFormOrderQuantity::IsEditable(const TOrderColumn& column) const
{
    const TStuecklistenFeld& field = column.field;
    if (NeedsValue(GetConfig(), field) && m_line.values.Get(column.key).trimmed().isEmpty())
        return true;  // else the order could never leave
    return field.isVisible && !field.isNotManuallyEditable && (field.isEditable || !m_line.IsFromCatalogue());
}

void TFormOrderQuantity::AddEditor(const TOrderColumn& column)
{
    const TEditControlSetup setup = {*this,
                                     GetDbs(),
                                     this,
                                     m_line.values.Get(column.key),
                                     GetConfig().GetViewerLanguage(),
                                     GetDatabaseLanguage(),
                                     column.field.GetFieldName(),
                                     column.field.GetTableName()};
    // A line holds the text itself, not its number.
    auto editor =
        column.field.isMultiLanguage ? TNqEditControl::CreateTextOnly(setup) : TNqEditControl::Create(setup);
    // The line keeps its currency, also while the user's prices are in another one.
    if (auto* price = qobject_cast<TNqPriceEdit*>(editor->Widget())) {
        if (m_line.values.Get(column.key).isEmpty())
            price->SetZeroIsEmpty();  // the part isn't free
        else
            price->SetCurrency(FindOrderCurrency(GetConfig(), column, m_line.values).value_or(QString()));
    }
    editor->Widget()->setObjectName(column.key);
    AddRow(*m_rows, NeedsValue(GetConfig(), column.field) ? QString(column.caption + " *") : column.caption,
           editor->Widget());
    // Read after the price has its currency and its way of showing zero, so that this setup can't
    // look like a change by the user.
    const QString value = editor->GetValue();
    TEditorRow& row = m_editors.emplace_back(column, std::move(editor), value);
    row.line = qobject_cast<QLineEdit*>(row.editor->Widget());
    if (!HasField(row.editor->Widget()))
        row.choice = new TTypedChoice(*row.editor->Widget());
    if (!row.line)
        return;
    row.line->setMaxLength(mostCharacters);
    TellWhenFull(*row.line);
    row.typed = new TScannedText(*row.line);
    row.namesPart = !m_line.IsFromCatalogue() && TypedNumberKeys().contains(column.key);
    // textEdited comes from the user's own typing and pasting, not from setText, so a number that
    // the code puts in doesn't start this. Pasting a number, a tab and a quantity is read at once,
    // without waiting for OK.
    if (row.namesPart)
        connect(row.line, &QLineEdit::textEdited, this, [this](const QString& text) {
            const bool hasCells = text.contains(u'\t');
            if (!m_quantity->isModified() && (hasCells || !m_refusedNumber.isEmpty()))
                SetQuantity(m_line.Quantity());  // the other one came with the number that was here
            if (!hasCells)
                return;
            // Has to follow the check above, which still needs to know whether the user typed the
            // quantity himself.
            m_quantity->setModified(false);  // cells of a spreadsheet bring their own
            ReadNumber();
        });
}

// From here on RefusePart also collects the refused numbers in m_missing, and TellMissing reports
// them when the window closes.
void TFormOrderQuantity::TakeManyItems()
{
    m_takesMany = true;
    TTypedEntries::LetBeginNext(*this, [this] { return BeginNext(); });
}

void TFormOrderQuantity::TellList(const QString& name)
{
    QLabel* text = MakeText(name);
    text->setWordWrap(true);
    AddRow(*m_rows, "!!Bestellliste", text);
}

// With 3 in this line and 7 in the whole list, the notes say 3 and 4. A count of zero or less gets
// no note, and without notes the row is hidden.
void TFormOrderQuantity::TellListed(double quantity)
{
    m_listed = quantity;
    QStringList notes;
    const auto add = [&](const QString& text, double count) {
        if (count > 0)
            notes += TranslateText(text) + u' ' + FormatQuantity(count);
    };
    add("!!Davon stehen schon in der Liste:", m_listed);
    add("!!In anderen Zeilen der Liste stehen schon:", m_inAllLines - m_listed);
    m_note->setText(notes.join(u'\n'));
    m_rows->setRowVisible(m_note, !notes.isEmpty());
}

void TFormOrderQuantity::TellAllLines(double quantity)
{
    // The second note is a difference, so both are made anew with the count known so far.
    m_inAllLines = quantity;
    TellListed(m_listed);
}

// findListed receives the line as it now stands in the editors and returns the listed one to
// compare with; its quantity plus "added" is what gets offered. The handlers hold references to
// the rows, so the rows must not move in memory afterwards.
void TFormOrderQuantity::OfferMore(double added, std::function<TOrderLine(const TOrderLine& line)> findListed)
{
    m_added = added;
    m_findListed = std::move(findListed);
    for (TEditorRow& row : m_editors)
        row.editor->SetOnChange([this, &row](TNqEditControl&) {
            if (m_isFollowing)
                return;
            row.isTyped = true;
            OfferQuantity();
        });
    OfferQuantity();
}

void TFormOrderQuantity::OfferQuantity()
{
    // While an input is invalid, nothing is looked up, and the notes and quantity of the last
    // valid state remain.
    if (std::ranges::any_of(m_editors, [](const auto& row) { return !row.editor->InputError().isEmpty(); }))
        return;
    const TOrderLine line = m_findListed(ReadValues());
    FollowPrice(line);
    TellListed(line.Quantity());
    // With 3 listed and 1 added, 4 is offered. If another value leads to a line with none, the
    // offer falls to 1. A quantity that the user has typed stays.
    if (!m_quantity->isModified())
        SetQuantity(m_listed + m_added);
}

// Each line has its own, unless the user has typed one here.
void TFormOrderQuantity::FollowPrice(const TOrderLine& listed)
{
    for (TEditorRow& row : m_editors) {
        auto* price = qobject_cast<TNqPriceEdit*>(row.editor->Widget());
        const QString& key = row.column.key;
        const QString value = listed.values.Get(key);
        if (!price || row.isTyped || value == m_line.values.Get(key))
            continue;
        // SetValue below may call the change handler, which would mark the price as typed by the
        // user and start OfferQuantity again from within itself.
        const QScopedValueRollback following(m_isFollowing, true);
        m_line.values.Set(key, value);
        TakePriceList(listed.values, m_line.values);
        price->SetCurrency(
            FindOrderCurrency(GetConfig(), row.column, listed.values).value_or(price->Currency()));
        row.editor->SetValue(value);
        // The followed price is the new starting point. If it counted as changed, ReadValues would
        // overwrite the currency and clear the price country.
        row.valueAtFirst = row.editor->GetValue();
    }
}

// The key finds the editor through the object name that AddEditor gave it. A key without an editor
// sends the focus to the quantity.
void TFormOrderQuantity::AskForMissing(const QString& key)
{
    auto* editor = findChild<QWidget*>(key);
    ShowError("!!Bitte füllen Sie dieses Pflichtfeld aus.", editor ? editor : m_quantity);
}

// Who makes the same mistake again hasn't read what is wrong, and types the next part.
void TFormOrderQuantity::ShowError(const QString& text, QWidget* culprit)
{
    m_error->setText(TranslateText(text));
    m_error->show();
    const std::pair<QString, const QWidget*> refused = {text, culprit};
    // The first refusal shows only the label; the same text for the same widget again also opens a
    // message. A different error in between starts the count anew.
    if (std::exchange(m_refused, refused) == refused)
        ShowErrorMessage(text);
    if (culprit)
        culprit->setFocus();
}

// Starts from m_line, so values without an editor and unchanged ones survive as stored. A changed
// price takes the currency of its editor and loses its price country, which belonged to the old
// price.
TOrderLine TFormOrderQuantity::ReadValues() const
{
    TOrderLine line = m_line;
    for (const TEditorRow& row : m_editors)
        if (const QString value = row.editor->GetValue(); value != row.valueAtFirst) {
            line.values.Set(row.column.key, value.trimmed());
            if (const auto* price = qobject_cast<TNqPriceEdit*>(row.editor->Widget())) {
                line.values.Set(currencyKey, price->Currency());
                line.values.Set(priceCountryKey, {});
            }
        }
    return line;
}

// Whoever orders more of a listed part has typed either those or all of them. False when he takes it back.
bool TFormOrderQuantity::AskForAll(double& quantity) const
{
    // A quantity that was only offered already includes the listed pieces, so there is nothing to
    // ask. With 3 listed and 2 typed, Yes makes 5 and No leaves 2; Cancel returns false with the
    // quantity unchanged.
    if (m_listed <= 0 || !m_quantity->isModified())
        return true;
    const QString typed = FormatQuantity(quantity);
    const QString ofList = "!!In der Liste stehen schon %s. Sollen %s dazukommen? Bei \"Nein\" sind es "
                           "zusammen %s.";
    const QString ofLine = "!!In dieser Zeile stehen schon %s. Sollen %s dazukommen? Bei \"Nein\" sind es in "
                           "dieser Zeile %s.";
    const QString question = TranslateText(m_inAllLines > m_listed ? ofLine : ofList);
    const int answer =
        ShowMessageDialog(WideFormat(question, {FormatQuantity(m_listed), typed, typed}),
                          TPromptKind::Confirmation, PromptYes | PromptNo | PromptCancel, PromptYes);
    if (answer == ModalYes)
        quantity += m_listed;
    return answer == ModalYes || answer == ModalNo;
}

bool TFormOrderQuantity::IsPlausibleQuantity() const
{
    // The reader sees the text only if the user has changed it; an offered or stored quantity
    // isn't examined as possible part number.
    const TTypedItem typed =
        m_quantity->isModified() ? m_reader.ReadQuantity(m_typedQuantity->Text()) : TTypedItem();
    return typed.isSure && typed.number.isEmpty();
}

QString TFormOrderQuantity::QuestionAboutQuantity() const
{
    return WideFormat(TranslateText("!!%s sieht wie eine Teilenummer aus. Wirklich so viele?"),
                      {m_quantity->text().trimmed()});
}

bool TFormOrderQuantity::IsMeant()
{
    if (IsPlausibleQuantity())
        return true;
    // Replaces the last error, so that one shown before this question doesn't count as repeated
    // when it comes again.
    m_refused = {{}, m_quantity};
    return ShowMessageDialog(QuestionAboutQuantity(), TPromptKind::Warning, PromptYes | PromptNo, PromptNo) ==
           ModalYes;
}

// The catalogue fills in what it knows of a part whose number is typed.
bool TFormOrderQuantity::IsMissing(const TEditorRow& row) const
{
    const TStuecklistenFeld& field = row.column.field;
    if (!NeedsValue(GetConfig(), field) || !row.editor->GetValue().trimmed().isEmpty())
        return false;
    // An empty required value is let through only if the user couldn't open the field for a
    // catalogue part anyway and the typed number is known. If it can't be found out whether the
    // number is known, the value counts as missing.
    const TEditorRow* number = FindNumberRow(true);
    return field.isEditable || !number || !m_reader.IsKnown(number->typed->Text().text).value_or(false);
}

// Nobody needs to fill in more of a part that can't be ordered.
bool TFormOrderQuantity::IsPartRefused()
{
    const TEditorRow* number = FindNumberRow(true);
    if (!number || !number->IsChanged())
        return false;
    const TOrderLine line = ReadValues();
    try {
        FindTypedPart(GetDbs(), GetDatabaseLanguage(), {}, line);
    } catch (const TConnectionCut&) {
        return false;  // only storing the item fails
    } catch (const NqException& error) {
        RefusePart(line, error.Text());
        return true;
    }
    return false;
}

// The next number takes its place.
void TFormOrderQuantity::RefusePart(const TOrderLine& line, const QString& why)
{
    if (const QString number = TypedNumberIn(line); m_takesMany && !number.isEmpty()) {
        // An unreadable quantity is noted as 1, so that the number still appears in the report.
        const double quantity = ParseQuantity(m_quantity->text()).value_or(1);
        m_missing.replace(number, FormatPieces(quantity, number) + ": " + TranslateText(why));
        m_refusedNumber = number;
    }
    const TEditorRow* row = FindNumberRow(true);
    const bool isTyped = row && row->IsChanged();
    // Without a newly typed number there is no culprit, and the focus stays where it is.
    ShowError(why, isTyped ? row->line : nullptr);
    if (isTyped)
        row->line->selectAll();
}

bool TFormOrderQuantity::Accept()
{
    AddLostItems(m_reader, m_missing, m_takesMany);  // before this item, which may be one of them
    m_error->hide();
    // The number and the description are read first because they may still fill or split the
    // inputs that the checks below look at. No result from either step ends the attempt.
    if (!ReadNumber().has_value() || !ReadDescription())
        return false;
    ForgetTypedOver();
    // The rows are checked in their order and the first fault ends the loop, so the user sees one
    // error at a time.
    for (const TEditorRow& row : m_editors) {
        if (const QString error = row.editor->InputError(); !error.isEmpty()) {
            ShowError(error, row.editor->Widget());
            return false;
        }
        if (row.namesPart && row.IsChanged() && HasSeveralCells(row.typed->Text().text)) {
            ShowError("!!Sie können hier ein Teil auf einmal eintragen: seine Nummer, oder Nummer und Menge.",
                      row.line);
            row.line->selectAll();
            return false;
        }
        if (IsMissing(row)) {
            if (!IsPartRefused())
                AskForMissing(row.column.key);
            return false;
        }
    }
    TOrderLine line = ReadValues();
    std::optional<double> quantity = ParseQuantity(m_quantity->text());
    if (!quantity) {
        ShowError("!!Bitte geben Sie als Menge eine Zahl über 0 ein.", m_quantity);
        m_quantity->selectAll();
        return false;
    }
    // The order matters: AskForAll may raise the quantity, and it should do so only once the typed
    // figure is confirmed. Taking either back returns the user to the selected quantity.
    if (!IsMeant() || !AskForAll(*quantity)) {
        m_quantity->setFocus();
        m_quantity->selectAll();
        return false;
    }
    // Keeps the text of the field, not the sum: with 3 listed, 2 typed and Yes, this is "2" while
    // the line gets 5.
    m_ownQuantity = m_quantity->text();
    line.SetQuantity(*quantity);
    // SetQuantity has just run, so a single value means that the line holds its quantity and
    // nothing that names the part.
    if (!line.IsFromCatalogue() && line.values.Names().size() == 1) {
        ShowError("!!Bitte geben Sie an, welches Teil Sie meinen.",
                  m_editors.empty() ? nullptr : m_editors.front().editor->Widget());
        return false;
    }
    try {
        // OnAccept may be unset. If it returns false, the window stays open without a message from
        // here; if it throws, the reason is shown as a refused part.
        if (OnAccept && !OnAccept(line))
            return false;
    } catch (const NqException& error) {
        RefusePart(line, error.Text());
        // Must come after RefusePart, which puts the focus into the number and selects it; the
        // next keystrokes would overwrite an item that can still be stored.
        if (MayBeStoredLater(error))
            m_ok->setFocus();
        return false;
    }
    // The number may have been refused earlier and accepted now, so it no longer belongs in the
    // report.
    m_missing.remove(TypedNumberIn(line));
    m_line = line;
    return true;
}

bool TFormOrderQuantity::HasUnstoredInput() const
{
    // One changed editor isn't enough: a number alone gives false, a number with a description
    // true. The quantity isn't counted.
    return std::ranges::count_if(m_editors, &TEditorRow::IsChanged) > 1;
}

// The next number that is scanned replaces one that was refused, or meets a question. Nobody may have looked.
void TFormOrderQuantity::TellMissing()
{
    m_missing.remove(TypedNumberIn(ReadValues()));  // the user leaves it with its error before him
    // m_missing is emptied before the report, so telling again doesn't repeat the same items.
    TellMissingItems(m_reader, std::exchange(m_missing, {}), m_takesMany);
}

void TFormOrderQuantity::closeEvent(QCloseEvent* event)
{
    if (ModalResult() == ModalOk) {
        // A stray item is taken into the window before Accept reads it. If that fails, Accept
        // doesn't run and the window stays open. After Cancel no checks are made, but the refused
        // items are still reported.
        const std::optional<TTypedItem> stray = TakeStrayItem();
        if ((stray && !TakeItem(*stray)) || !Accept())
            return event->ignore();
    }
    TellMissing();
    TArvForm::closeEvent(event);
}
