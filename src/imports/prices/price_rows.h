// TPriceRow: a row of a price file, ready to be written. TPriceRowReader: makes a TPriceRow from the cells of
// a row. TPriceFileRows: reads the rows of a file.
#pragma once

#include "database/places.h"
#include "imports/import_checks.h"

#include <QSet>

class TNqExcel;
class TSheetCells;

enum class TPriceMatch : quint8
{
    Part,
    NumberOnly,  // the catalogue has other versions of the part
    Nothing
};

enum class TTakenPrices : quint8  // of a list
{
    Some,
    NoneInFile,   // it is no price list
    BehindLoaded  // next to none: its parts keep the prices that were loaded by hand since
};

struct TKeptParts  // those of a list that keep other prices, since these are newer
{
    int kept = 0;
    int listed = 0;
};

struct TPriceRow
{
    QString file = {};  // its name
    int number = 0;     // in its file, from 1
    TImportAction action = TImportAction::Insert;
    TArvRecord record = {};  // of PREISE, with all fields that the mapping names
    QString orderNumber = {};
    QStringList numbers = {};   // prices from number cells of a workbook, where no mark can be misread
    bool isUnreadable = false;  // a cell holds an error, or the file ends in the row
    bool isHidden = false;      // perhaps by a filter
    TMaterialKey listed = {};   // what the list calls the part
    TPriceMatch match = TPriceMatch::Nothing;
    bool namesVersion = true;
    bool isExact = true;                  // the part has this number and version without any change
    bool isForLaterVersions = false;      // the list names none, and this is the part's last row
    QList<TMaterialKey> otherParts = {};  // which get the price, too
    bool isOfMaker = false;               // and stays so, although a user loads it: see price_owners.h
    bool replacesNewer = false;           // the stored price has come since

    // Of two prices of a part, the one that the user doesn't see gives way to the other, then the one for all
    // versions to that of a single one, and the one with a mark at its number to that without.
    std::tuple<bool, bool, bool> Precision() const { return {!isHidden, namesVersion, isExact}; }
};

// Copies from web pages, and amounts in languages that are written from the right, contain some.
QString WithoutUnseenLetters(QString cell);
void AssignParts(TPriceRow& row, const QList<TMaterialKey>& parts);
void AddForEachPart(std::vector<TPriceRow>& rows, TPriceRow row);  // each with one part

class TPriceRowReader
{
public:
    TPriceRowReader(const TArvConfig& config, const TExcelUmsetzListe& mapping);

    int ColumnCount() const { return m_columnCount; }
    int NeededColumnCount() const;  // up to the last that every price has
    bool ReadsColumn(int column) const;
    int PriceColumn() const { return ColumnOf(PREISE::P_PREIS); }  // -1 without one
    int ColumnOf(const QString& field) const;
    const QStringList& PriceFields() const { return m_priceFields; }  // with those of the maker's own
    TPriceRow BuildPriceRecord(const QStringList& cells) const;
    bool FindsPriceIn(const TSheetCells& sheet) const;  // with its currency

private:
    enum class TUse
    {
        Field,
        Action,
        OrderNumber
    };
    struct TStep
    {
        int column;
        TUse use;
        int field;  // its place in the record
    };

    void AddStep(int column, const QString& systemField);
    void AddField(int column, const QString& field);

    bool m_hasCountries;    // whether the prices of the catalogue belong to countries
    bool m_readsCountries;  // whether the file has a column for them
    int m_columnCount;
    TArvRecord m_emptyRecord;
    QStringList m_priceFields = {PREISE::P_PREIS};
    std::vector<TStep> m_steps;  // a later step overrides an earlier one for the same field
};

bool IsSum(const TPriceRow& row, bool havePricesCurrency);  // of the prices above it
// Titles may have digits, and "WKZ" could be a currency. But of part, currency and price, a row has at least
// two that can be such.
bool IsLikeTitles(const TPriceRow& row, bool hasCurrencyOfCatalogue = false);

// Reads the rows up to the first empty one behind a price, and marks those with an error in a cell.
// Above the prices, a title and empty rows may stand.
class TPriceFileRows
{
public:
    TPriceFileRows(const TNqExcel& file, const TPriceRowReader& reader, bool hasHeader);

    const QStringList& ReadErrors() const { return m_readErrors; }  // only those in mapped columns
    std::vector<TPriceRow> Next();                                  // a hundred at most, none at the end
    void MarkUnreadable(int row) { m_unreadable += row; }           // from 0
    void StopAt(const TPriceRow& row) { m_next = row.number - 1; }
    int LastRow() const { return m_next; }
    bool HasRest() const;  // whether there are rows behind the empty one that ended the reading

private:
    const TNqExcel& m_file;
    const TPriceRowReader& m_reader;
    QStringList m_readErrors;
    QSet<int> m_unreadable;
    int m_next;
    bool m_hasBegun = false;  // there was a price
};
