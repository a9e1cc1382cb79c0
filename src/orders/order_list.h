// TOrderList: one of the user's orders, with its head and its lines.
#pragma once

#include "database/places.h"
#include "database/sent_mark.h"
#include "orders/addresses.h"

#include <QDate>
#include <QLocale>
#include <QMap>
#include <optional>

// Texts by name. An empty text counts as missing, and is not kept.
class TOrderValues
{
public:
    QString Get(const QString& name) const { return m_values.value(name); }
    void Set(const QString& name, const QString& value);
    QStringList Names() const { return m_values.keys(); }

    bool operator==(const TOrderValues&) const = default;

private:
    QMap<QString, QString> m_values;
};

// The keys of values that every line may hold, whichever fields the catalogue shows
inline const QString quantityKey = "KATALOG.K_MENGE";
inline const QString materialKey = "KATALOG.K_MATNR";
inline const QString materialVersionKey = "KATALOG.K_MVER";
inline const QString currencyKey = "PREISE.P_WKZ";
// The country of the price list that the prices are from. No field of the catalogue: P_IDKEY may be a column.
inline const QString priceCountryKey = "PREISE.COUNTRY";
// The currency of this price list, in exported lines whose prices are in another one
inline const QString listCurrencyKey = "PREISE.CURRENCY";
// What most catalogues show of a part
inline const QString orderNumberKey = "MAT.M_BESTNR";
inline const QString partNameKey = "MAT.M_TEXTNR";

struct TOrderLine
{
    QString number = {};         // B_LFDNR; none until it is stored
    TPositionKey position = {};  // for a successor, that of the part which it replaces
    TOrderValues values = {};    // by the keys of the order fields, as they are stored

    bool IsFromCatalogue() const;
    bool IsSamePart(const TOrderLine& other) const;  // never one that was typed in
    // Whether this is still the line that was read earlier, perhaps with another quantity. The number alone
    // doesn't tell: it is given again after a deletion.
    bool IsStill(const TOrderLine& read) const;
    TMaterialKey Material() const;
    void SetMaterial(const TMaterialKey& material);
    double Quantity() const;
    void SetQuantity(double quantity);

    bool operator==(const TOrderLine&) const = default;
};

struct TLineChange
{
    TOrderLine before;  // as the user saw it; without a number: the line is new
    TOrderLine after;
    // The user has edited the line: its quantity is as he typed it, and not added to what others have stored.
    bool isTotal = false;
    bool isOwnLine = false;     // though the list may have the part already
    bool staysDeleted = false;  // the line isn't stored anew when another viewer has deleted it

    void ApplyTo(TOrderLine& stored) const;             // keeps what others have changed since
    bool CollidesWith(const TOrderLine& stored) const;  // others have changed the same value in another way
    double Added() const;                               // the pieces that weren't in the line before
};

inline const QString orderKindInquiry = "Anfrage";  // in B_ART; all else is an order

struct TOrderList
{
    QString id = {};         // B_SATZID; none until it is stored
    TOrderValues head = {};  // by the fields of BEST_H
    QList<TOrderLine> lines = {};

    TArvBestAdress Address(TAddressKind kind) const;
    void SetAddress(const TArvBestAdress& address);
    bool IsSenderTheUser() const;  // not one who came with an imported file
    bool IsInquiry() const;
    QDate BegunOn() const;
    QDate Date() const;    // that it shows; none where other words stand in its place
    QDate SentOn() const;  // mailed, printed or exported. None for an order that only went out as an inquiry
    bool IsInquiryAboutSentOrder() const;  // going out, it repeats nothing
    QString SentOnText() const;
    bool WasMailed() const;
    bool WasOnlyPrintedToday() const;                   // or exported
    bool IsMailUncertain() const;                       // no server has confirmed it
    double QuantityOf(const TMaterialKey& part) const;  // in all lines; 0 for what no catalogue has
    bool HasChangedSinceSent() const;                   // its lines or what its head tells
    bool HasNewLinesSinceSent() const;
    bool WentOutLongAgo() const;  // whoever orders from it again doesn't correct it, but begins another order
    // An order may have been begun long ago. A day to come stays, and so do other words in the date's place.
    void RenewDate(const QDate& today = QDate::currentDate());
    bool HasPastDate(const QDate& today = QDate::currentDate()) const;
    void WriteDateAsHere();  // that was written in another country
    // Whether this is still the list that was read earlier, perhaps changed. Another one may have got its id.
    bool IsStill(const TOrderList& read) const;
    bool HasGoneOutSince(const TOrderList& read) const;

    bool operator==(const TOrderList&) const = default;
};

QString TextOfDate(const QDate& date);  // as lists show and store it
const QString& HeadFieldOf(TAddressKind kind, size_t addressField);
const QString& ImportField();           // tells the contents of the file that the list was imported from
const QString& ImportedSubjectField();  // that it had in this file
const QString& ImportedSenderField();   // whether this file named a sender: "0" or "1"
QString FormatSent(const QDateTime& time, bool byMail, bool isInquiry = false);
QString AsUncertain(const QString& sent);
QString AsUnderWay(const QString& sent);  // until it is known whether the mail has gone
bool IsUnderWay(const QString& sent);
QString AsChangedHead(const QString& sent);  // for ChangedField, when only the head has changed
bool IsMailed(const QString& sent);
QStringList HeadFields();  // all that TOrderList::head may hold

bool IsQuantity(double number);  // above 0, and short enough to be written without an exponent
// Quantities as people see and type them, also "2 pcs", "2x" and "x2". None for what is no number above 0.
QString FormatQuantity(const QString& stored, const QLocale& locale = QLocale());
QString FormatQuantity(double quantity, const QLocale& locale = QLocale());
QString FormatPieces(double quantity, const QString& part);  // "3 × 4711", and of a single one just "4711"
std::optional<double> ParseQuantity(const QString& typed, const QLocale& locale = QLocale());
bool IsPieceUnit(const QString& unit);  // "pcs.", "x"
