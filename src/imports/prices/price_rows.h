// TPriceRow: a row of a price file, ready to be written. TPriceRowReader: makes it from the row's cells.
#pragma once

#include "imports/import_checks.h"

struct TPriceRow
{
    TImportAction action = TImportAction::Insert;
    TArvRecord record = {};  // of PREISE, with all fields that the mapping names
    QString orderNumber = {};
};

class TPriceRowReader
{
public:
    TPriceRowReader(const TArvConfig& config, const TExcelUmsetzListe& mapping);

    int ColumnCount() const { return m_columnCount; }
    TPriceRow BuildPriceRecord(const QStringList& cells) const;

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

    bool m_hasCountries;    // the catalogue
    bool m_readsCountries;  // from the file
    int m_columnCount;
    TArvRecord m_emptyRecord;
    std::vector<TStep> m_steps;  // where two set the same, the later one counts
};
