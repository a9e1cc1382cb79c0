// TArvFilterTyp: one display filter, such as "serial number": the fields that it looks at, and the values
// that the user has chosen for it.
#pragma once

#include "foundation/text/multi_language_text.h"
#include "sql/record.h"

#include <tuple>

enum class TFilterKind : quint8  // of the values; the configuration may hold other numbers
{
    Number,
    Text,
    Date,  // yyyymmdd
    Boolean,
    Enumeration
};

enum class TFilterItemType : quint8
{
    Single,  // one field holds the value, or a list of texts
    Range    // two fields hold its bounds
};

enum class TFilterLogic : quint8
{
    AnyValue,  // a row passes when it fits one of the chosen values
    NoValue    // when it fits none
};

bool IsRealFilterValue(const QString& text);  // not empty, and none of the editors' place-holders

// A bound of 0, or an empty one, is open.
bool NumberInRange(qint64 from, qint64 value, qint64 to);
bool TextInRange(const QString& from, const QString& value, const QString& to);

struct TArvFilterItem  // one condition
{
    QString Tabelle;
    QString Von;       // the field with the value, or with the lower bound
    QString Bis = {};  // the field with the upper bound
    TFilterItemType Typ = TFilterItemType::Single;
    TFilterKind Art = TFilterKind::Number;  // only that of the filter decides
    QString Name = {};
    TArvMultiSprache Caption = {};
};

using TArvFilteritems = std::vector<TArvFilterItem>;

TArvFilteritems CopyItemsOfTable(const TArvFilteritems& items, const QString& table);

struct TArvFilterTyp
{
    QString Name;
    TArvMultiSprache Caption;
    TFilterKind Art = TFilterKind::Number;
    TFilterLogic Logic = TFilterLogic::AnyValue;
    TArvFilteritems Items;
    bool Combo = false;        // the value is picked from a list
    bool ComboLookup = false;  // or typed into one

    bool Active = false;
    bool Hidden = false;       // the dialog does not offer it
    QStringList Values;        // chosen
    QStringList PreValues;     // offered
    QStringList LookupValues;  // typed earlier

    bool HasStateOf(const TArvFilterTyp& other) const
    {
        return std::tie(Active, Hidden, Values, PreValues, LookupValues) ==
               std::tie(other.Active, other.Hidden, other.Values, other.PreValues, other.LookupValues);
    }
    bool IsFiltering() const { return Active && !Values.isEmpty(); }  // without a value, all rows pass
    QString GetCaption(const QString& language) const;
    bool IsValidValue(const QString& text) const;
    void AddValue(const QString& text);  // a valid one that is new
    void AddValues(const QStringList& texts);
    void AddLookupValue(const QString& text);
    void RemoveInvalidValues(QStringList& texts) const;

    // What can't be compared passes: a row without the field, an empty value, a number that is none.
    bool CheckTextItem(const TArvRecord& record, const TArvFilterItem& item) const;
    bool CheckNumericItem(const TArvRecord& record, const TArvFilterItem& item) const;
};
