/*
 * Holds the rules for an order in memory: what makes two lines the same, how an edit is merged
 * into a line stored by others, and what the head tells of date, sending and import. Lines and
 * head are texts by key, and the methods derive their answers from these on demand instead of
 * caching them. The state of sending is one text in SentField, a time followed by marks, and
 * ChangedField is compared with it. The end of the code turns quantities into text and back.
 */
#include "orders/order_list.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/dates.h"
#include "foundation/text/numbers.h"
#include "interface/edits/typed_numbers.h"

#include <QRegularExpression>

static const QString markWithoutMail = "*";
static const QString markOfUncertainMail = "?";
static const QString markOfMailUnderWay = "!?";  // earlier programs take it for an uncertain one

// Removing the name for an empty text keeps a missing and an emptied value equal when orders or
// lines are compared.
void TOrderValues::Set(const QString& name, const QString& value)
{
    if (value.isEmpty())
        m_values.remove(name);
    else
        m_values.insert(name, value);
}

bool TOrderLine::IsFromCatalogue() const
{
    return !position.assembly.number.isEmpty() || !values.Get(materialKey).isEmpty();
}

bool TOrderLine::IsSamePart(const TOrderLine& other) const
{
    return IsFromCatalogue() && position == other.position && Material() == other.Material();
}

bool TOrderLine::IsStill(const TOrderLine& read) const
{
    // The number is necessary but not sufficient. A catalogue line then needs the same position
    // and material. A typed line has neither, so all its values must match, except for the
    // quantity, which is evened out in a copy first.
    if (number != read.number)
        return false;
    TOrderLine raised = read;
    raised.values.Set(quantityKey, values.Get(quantityKey));
    return IsSamePart(read) || *this == raised;
}

TMaterialKey TOrderLine::Material() const
{
    return {values.Get(materialKey), values.Get(materialVersionKey)};
}

void TOrderLine::SetMaterial(const TMaterialKey& material)
{
    values.Set(materialKey, material.number);
    values.Set(materialVersionKey, material.version);
}

double TOrderLine::Quantity() const { return TextToFloatWithDot(values.Get(quantityKey)); }

void TOrderLine::SetQuantity(double quantity) { values.Set(quantityKey, FloatToTextWithDot(quantity)); }

// Merges three states: before, after and what is stored now. If the user raised 2 to 5 while
// another viewer stored 4, the added 3 give 7; with isTotal the result is 5. A change that leaves
// the number of pieces alone keeps the stored 4 even with isTotal.
void TLineChange::ApplyTo(TOrderLine& stored) const
{
    const double added = after.Quantity() - before.Quantity();
    const double quantity = isTotal && added != 0 ? after.Quantity() : stored.Quantity() + added;
    // Taking the names from both sides also finds values that were removed or newly filled. A new
    // line, without a number, passes on nothing but its quantity, so the stored line keeps its
    // other values.
    if (!before.number.isEmpty())
        for (const QString& key : before.values.Names() + after.values.Names())
            if (after.values.Get(key) != before.values.Get(key))
                stored.values.Set(key, after.values.Get(key));
    // Rounded, since 0.1 + 0.3 - 0.1 isn't 0.3. One that is still missing stays so, to be asked for.
    if (before.values.Get(quantityKey) != after.values.Get(quantityKey))
        stored.SetQuantity(quantity > 0 ? std::round(quantity * 1e6) / 1e6 : after.Quantity());
}

// For a value seen as "A" and changed to "B", a stored "C" collides, while a stored "A" or "B"
// doesn't. The quantity is compared like the other values.
bool TLineChange::CollidesWith(const TOrderLine& stored) const
{
    return std::ranges::any_of(before.values.Names() + after.values.Names(), [&](const QString& key) {
        const QString seen = before.values.Get(key);
        const QString wanted = after.values.Get(key);
        const QString now = stored.values.Get(key);
        return wanted != seen && now != seen && now != wanted;
    });
}

// Going from 2 to 5 of the same part adds 3, but if the line now names another part, all 5 are
// new. Without an order number or material number, the part name has to be the same too.
double TLineChange::Added() const
{
    const auto isSame = [&](const QString& key) { return before.values.Get(key) == after.values.Get(key); };
    const bool hasNumber =
        !after.values.Get(orderNumberKey).isEmpty() || !after.values.Get(materialKey).isEmpty();
    const bool isSameNumber =  // earlier programs have stored none
        isSame(materialKey) || (before.values.Get(materialKey).isEmpty() && isSame(partNameKey));
    const bool isSamePart = isSameNumber && isSame(orderNumberKey) && (hasNumber || isSame(partNameKey));
    return after.Quantity() - (before.number.isEmpty() || isSamePart ? before.Quantity() : 0);
}

TArvBestAdress TOrderList::Address(TAddressKind kind) const
{
    // AddressFields and HeadFieldOf are paired by index here and in SetAddress, so both must use
    // the same order.
    TArvBestAdress address = {kind};
    for (size_t i = 0; i < AddressFields().size(); ++i)
        address.*AddressFields()[i].value = head.Get(HeadFieldOf(kind, i));
    return address;
}

void TOrderList::SetAddress(const TArvBestAdress& address)
{
    for (size_t i = 0; i < AddressFields().size(); ++i)
        head.Set(HeadFieldOf(address.Kind, i), address.*AddressFields()[i].value);
}

bool TOrderList::IsSenderTheUser() const
{
    // "0" means that the imported file named no sender, so the user is the sender. Without this
    // entry, a list that has any import mark counts as someone else's.
    const QString namedSender = head.Get(ImportedSenderField());
    const bool isUnknown = namedSender.isEmpty();  // imported by an earlier program, or not at all
    return isUnknown ? head.Get(ImportField()).isEmpty() : namedSender == "0";
}

bool TOrderList::IsInquiry() const { return head.Get(BEST_H::B_ART) == orderKindInquiry; }

QDate TOrderList::BegunOn() const { return DateFromYyyymmdd(head.Get(BEST_H::B_BDATUM)); }

QDate TOrderList::SentOn() const
{
    // An inquiry that later became an order counts as not sent, so that the order can still go out
    // for the first time.
    const QString& sent = head.Get(SentField());
    return IsOfInquiry(sent) && !IsInquiry() ? QDate() : DateFromYyyymmdd(sent);
}

bool TOrderList::IsInquiryAboutSentOrder() const { return IsInquiry() && IsOfOrder(head.Get(SentField())); }

QString TOrderList::SentOnText() const { return TextOfDate(SentOn()); }

bool TOrderList::WasMailed() const { return SentOn().isValid() && IsMailed(head.Get(SentField())); }

bool TOrderList::WasOnlyPrintedToday() const { return !WasMailed() && SentOn() == QDate::currentDate(); }

bool TOrderList::IsMailUncertain() const
{
    // Also true while a mail is under way, since that mark ends with the same character.
    return WasMailed() && head.Get(SentField()).endsWith(markOfUncertainMail);
}

bool TOrderList::HasChangedSinceSent() const
{
    return HasNewLinesSinceSent() ||
           (SentOn().isValid() && head.Get(ChangedField()) == AsChangedHead(head.Get(SentField())));
}

bool TOrderList::HasNewLinesSinceSent() const
{
    // Equal texts mean that lines have changed; with the 'h' of AsChangedHead it was just the
    // head. Another sending stores a new time in SentField, so an old change mark no longer
    // matches.
    return SentOn().isValid() && head.Get(ChangedField()) == head.Get(SentField());
}

bool TOrderList::WentOutLongAgo() const
{
    constexpr int days = 7;
    return SentOn().isValid() && SentOn().daysTo(QDate::currentDate()) >= days;
}

double TOrderList::QuantityOf(const TMaterialKey& part) const
{
    double quantity = 0;
    for (const TOrderLine& line : lines)
        if (!part.number.isEmpty() && line.Material() == part)
            quantity += line.Quantity();
    return quantity;
}

// As the viewer writes it, or the day on which the list was begun, whatever the language was then
QDate TOrderList::Date() const
{
    static const QRegularExpression words("\\p{L}");  // "by 15.1.2027" is more than a date
    const QString text = head.Get(BEST_H::B_DATUM);
    const QString format = LocalDateFormat(QLocale());
    const bool hasSlashes = text.contains(u'/');  // another country has the month first
    // Decides between the lenient reading of typed dates and the strict one by the local format.
    // Slashes are read leniently only where the local format has them as well.
    const bool isTypedHere = !text.contains(words) && (!hasSlashes || format.contains(u'/'));
    const QDate here = isTypedHere ? DateAsTyped(text, format) : QLocale().toDate(text, format);
    // A date with slashes goes on to the comparison below, even if it could be read, because day
    // and month may be swapped.
    if (here.isValid() && !hasSlashes)
        return here;
    static const QRegularExpression notDigits("\\D+");
    QList<int> numbers;
    for (const QString& number : text.split(notDigits, Qt::SkipEmptyParts))
        numbers += number.toInt();
    const QDate begun = BegunOn();
    // If the list was begun on 1 February 2027, "02/01/2027" gives 2, 1 and 2027, the same numbers
    // in another order, so it is taken for 1 February and not for 2 January.
    const bool isBegun =
        std::ranges::is_permutation(numbers, QList{begun.year(), begun.month(), begun.day()}) ||
        std::ranges::is_permutation(numbers, QList{begun.year(), begun.day()});  // "4 Nov 2026"
    return begun.isValid() && isBegun ? begun : here;
}

bool TOrderList::HasPastDate(const QDate& today) const { return Date().isValid() && Date() < today; }

void TOrderList::RenewDate(const QDate& today)
{
    if (HasPastDate(today))
        head.Set(BEST_H::B_DATUM, TextOfDate(today));
}

void TOrderList::WriteDateAsHere()
{
    if (const QDate date = Date(); date.isValid())
        head.Set(BEST_H::B_DATUM, TextOfDate(date));
}

bool TOrderList::IsStill(const TOrderList& read) const
{
    const auto isHere = [this](const TOrderLine& line) {
        return std::ranges::any_of(lines, [&](const TOrderLine& own) { return own.IsStill(line); });
    };
    // An unchanged head or a single surviving line is enough beside the id. If the head and every
    // line differ, it counts as another list.
    return id == read.id && (head == read.head || std::ranges::any_of(read.lines, isHere));
}

bool TOrderList::HasGoneOutSince(const TOrderList& read) const
{
    return SentOn().isValid() && head.Get(SentField()) != read.head.Get(SentField());
}

QString TextOfDate(const QDate& date) { return QLocale().toString(date, LocalDateFormat(QLocale())); }

const QString& HeadFieldOf(TAddressKind kind, size_t addressField)
{
    // The order must follow the values of TAddressKind, which serve as the index.
    const std::array fields = {&BEST_H::B_EMPF, &BEST_H::B_ABS, &BEST_H::B_RECH, &BEST_H::B_LIEF};
    return fields.at(size_t(kind))->at(addressField);
}

// The import fields borrow places near the end of B_RECH: with 10 places these would be 7, 6 and
// 5. The invoice address fills the same array from the front, so AddressFields must not grow into
// them.
const QString& ImportField() { return BEST_H::B_RECH[BEST_H::B_RECH.size() - 3]; }

const QString& ImportedSubjectField() { return BEST_H::B_RECH[BEST_H::B_RECH.size() - 4]; }

const QString& ImportedSenderField() { return BEST_H::B_RECH[BEST_H::B_RECH.size() - 5]; }

QString FormatSent(const QDateTime& time, bool byMail, bool isInquiry)
{
    // The mark for "not mailed" has to come last, because IsMailed looks for it at the end of the
    // text.
    return DateTimeToCompactIso(time) + (isInquiry ? markOfInquiry : QString()) +
           (byMail ? QString() : markWithoutMail);
}

QString AsChangedHead(const QString& sent) { return sent + 'h'; }

QString AsUncertain(const QString& sent) { return sent + markOfUncertainMail; }

QString AsUnderWay(const QString& sent) { return sent + markOfMailUnderWay; }

bool IsUnderWay(const QString& sent) { return sent.endsWith(markOfMailUnderWay); }

bool IsMailed(const QString& sent)
{
    return DateFromYyyymmdd(sent).isValid() && !sent.endsWith(markWithoutMail);
}

QStringList HeadFields()
{
    QStringList fields = {BEST_H::B_BDATUM,  BEST_H::B_DATUM,        BEST_H::B_BETREFF,    BEST_H::B_ART,
                          BEST_H::B_VERSAND, BEST_H::B_BEMERK,       SentField(),          ChangedField(),
                          ImportField(),     ImportedSubjectField(), ImportedSenderField()};
    for (const TAddressKind kind : addressKinds)
        for (size_t i = 0; i < AddressFields().size(); ++i)
            fields += HeadFieldOf(kind, i);
    return fields;
}

QString FormatQuantity(const QString& stored, const QLocale& locale)
{
    const std::optional<double> number = TryTextToFloatWithDot(stored);
    // A text that is no number is shown as it is stored.
    return number ? FormatQuantity(*number, locale) : stored;
}

QString FormatQuantity(double quantity, const QLocale& locale)
{
    return FloatToTextWithDot(quantity).replace(u'.', locale.decimalPoint());
}

QString FormatPieces(double quantity, const QString& part)
{
    return quantity == 1 ? part : QString(FormatQuantity(quantity) + " × " + part);
}

bool IsQuantity(double number) { return number >= 1e-4 && number < 1e9; }

// No other units: 5 cm of a hose that is sold by the metre aren't 5.
bool IsPieceUnit(const QString& unit)
{
    // Anchored at both ends, so the whole unit must match: "Stk." does, "pcs/box" doesn't. The
    // Unicode option is there for letters such as the "ü".
    static const QRegularExpression pieces(
        "^(x|×|st|stc?k|stück|pcs?|pieces?|ea|each|pces?|pièces?|off|nos|units?)\\.?$",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    return unit.contains(pieces);
}

std::optional<double> ParseQuantity(const QString& typed, const QLocale& locale)
{
    // Units go first, then the number is brought to plain form with the group mark of the locale.
    // What still doesn't read as a number, or is out of range, gives none.
    const QString number = PlainNumber(WithoutUnits(typed, IsPieceUnit), GroupMarkOf(locale));
    const std::optional<double> quantity = TryTextToFloatWithDot(number);
    return quantity && IsQuantity(*quantity) ? quantity : std::nullopt;
}
