// TFormImportPreise: reads price files into the table PREISE.
#pragma once

#include "database/last_prices.h"
#include "imports/importer.h"
#include "imports/prices/part_numbers.h"
#include "imports/prices/price_codes.h"
#include "imports/prices/price_rows.h"

class TFormImportPreise : public TArvImporterForm
{
public:
    using TArvImporterForm::TArvImporterForm;

    bool OldPriceFormat = false;     // the files have no countries
    bool UseOrderNumber = false;     // materials are named by their order numbers
    bool FillPriceWithText = false;  // in place of a price of zero
    TPriceOrigin Origin;             // who brings the list
    QStringList CatalogueLists;      // whose prices are older than all others when a user loads them

    static int CountPrices(TArvDbs& dbs, const QString& fileName);  // that an import would read
    // Whether an import would change a price, or bring one, of a part that the catalogue has
    static bool HasOtherPrices(TArvDbs& dbs, const QStringList& files);

    // The stored settings of the import window, except that existing prices are never deleted first
    void LoadSettings();
    bool CheckSettings() override;
    void RunImport() override;
    int GetPriceCount() const { return m_priceCount; }  // of the last run
    TTakenPrices GetTakenPrices() const { return m_taken; }
    TKeptParts GetKeptParts() const { return m_keptParts; }
    // False when the findings tell only which prices have changed, or that none has.
    bool HasWarnings() const
    {
        return GetFindings().size() > int(m_isRepeated || !m_changedPrices.isEmpty());
    }

protected:
    bool ReadSources() override;
    QStringList WrittenTables() const override;
    bool HaveOthersWritten() override;
    bool DoImport() override;

private:
    QStringList GetRequiredFields() const;
    bool TellsOthers() const;
    void ReadFiles();
    void ReadFile(const QString& fileName, const TPriceRowReader& reader);
    void ReadRows(TPriceFileRows& rows, const QStringList& priceFields);
    QString FindWrongColumn(const TNqExcel& file, const TPriceRowReader& reader,
                            std::span<const TPriceRow> rows) const;
    QStringList ListPricesWithoutCountry() const;
    void TellPricesWithoutCountry(const QStringList& parts);
    void TellPricesOfOtherLists(bool areCountriesMissing);
    void KeepNewerPrices();
    std::vector<TPriceRow> ReadCataloguePrices() const;
    void SettleLoadedPrices();
    bool LeaveNewerPrices();
    void TellKeptPrices();
    void TellParts(const QString& text, const QStringList& parts);
    void TellChangedPrices();
    void LogAll(const QStringList& parts);
    bool BeginsWithPart(const TNqExcel& file, const TPriceRowReader& reader);
    bool FitCodes(TPriceRow& row);
    bool IsHeading(const TPriceRow& row) const;
    bool HasPart(const TPriceRow& row);
    bool IsPrice(const TPriceRow& row);
    bool CheckPriceCell(TPriceRow& row, const QString& field);
    void SettleNotations(const QStringList& priceFields);
    void AssignMaterialsByOrderNumber(std::vector<TPriceRow>& rows);
    void RegisterPriceCodes(TArvRecord& record, const QStringList& priceFields);

    TExcelUmsetzListe m_storedMapping;
    TArvRecords m_stored;  // the prices that the list meets
    std::optional<TPriceCodes> m_codes;
    std::optional<TPartNumbers> m_partNumbers;
    bool m_needsCurrency = true;         // catalogues before data version 2.0 have one price for each part
    std::vector<TPriceRow> m_rows;       // of all files
    std::vector<TPriceRow> m_unread;     // those without a price that can be read
    bool m_hasUnknownNumbers = false;    // among order numbers, whose rows are left out
    size_t m_countBefore = 0;            // in the files before this one
    std::optional<TPriceRow> m_heading;  // the first one of this file
    QMap<QString, TPriceNotation> m_notations;  // by country: each may write its prices in its own way
    TPriceOrigin m_origin;                      // whose its prices are from now on
    QStringList m_changedPrices;
    bool m_isRepeated = false;  // all prices were in effect already
    TTakenPrices m_taken = TTakenPrices::Some;
    TKeptParts m_keptParts;
    int m_priceCount = 0;
    QString m_firstStamp;          // of the written rows
    QStringList m_repeatedStamps;  // of rows whose price has stayed the same
    QString m_installation;        // the time of the one that has got the prices
};
