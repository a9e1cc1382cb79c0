// TFormImportPreise: reads price files into the table PREISE.
#pragma once

#include "imports/importer_form.h"
#include "imports/prices/price_codes.h"
#include "imports/prices/price_rows.h"

class QPlainTextEdit;
class TNqExcel;

class TFormImportPreise : public TArvImporterForm
{
    Q_OBJECT

public:
    explicit TFormImportPreise(TArvForm& owner);

    bool OldPriceFormat = false;     // the files have no countries
    bool UseOrderNumber = false;     // materials are named by their order numbers
    bool FillPriceWithText = false;  // in place of a price of zero

    bool CheckSettings() override;
    void RunImport() override;
    void AddMessage(const QString& text) override;
    QStringList GetMessages() const;  // what the check has found

protected:
    bool ReadSources() override;
    QStringList WrittenTables() const override;
    bool DoImport() override;

private:
    QStringList GetRequiredFields() const;
    void ReadFile(const QString& fileName, const TPriceRowReader& rows);
    std::vector<TPriceRow> ReadRows(const TNqExcel& file, int first, const TPriceRowReader& rows) const;
    void AssignMaterialsByOrderNumber(std::vector<TPriceRow>& rows);
    void RegisterPriceCodes(TArvRecord& record);

    QPlainTextEdit* m_messages;
    std::optional<TPriceCodes> m_codes;
    std::vector<TPriceRow> m_rows;  // of all files
};
