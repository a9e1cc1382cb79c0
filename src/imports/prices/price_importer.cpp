#include "imports/prices/price_importer.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "exchange/tables/table_reader.h"
#include "foundation/files/temporary_files.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/prices/price_writer.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QPlainTextEdit>
#include <QScopedValueRollback>
#include <QVBoxLayout>

static const QString importCaption = "!!Preise";

TFormImportPreise::TFormImportPreise(TArvForm& owner)
    : TArvImporterForm(owner),
      m_messages(Named("MemoFehler", new QPlainTextEdit))
{
    m_messages->setReadOnly(true);
    auto* layout = MakeTightLayout<QVBoxLayout>(this, Scaled(8));
    layout->addWidget(new QLabel("!!Meldungen"));
    layout->addWidget(m_messages, 1);
}

void TFormImportPreise::AddMessage(const QString& text) { m_messages->appendPlainText(text); }

QStringList TFormImportPreise::GetMessages() const
{
    return m_messages->toPlainText().split(u'\n', Qt::SkipEmptyParts);
}

QStringList TFormImportPreise::GetRequiredFields() const
{
    QStringList fields;
    if (!OldPriceFormat)
        fields += SystemField::Country;
    fields += UseOrderNumber ? SystemField::OrderNumber : SystemField::Material;
    return fields << SystemField::Currency;
}

bool TFormImportPreise::CheckSettings()
{
    m_messages->clear();
    SetCancelled(false);
    if (!GetLogFileName().isEmpty() && !CanCreateFile(GetLogFileName())) {
        AddMessage(TranslateText("!!Logdatei kann nicht erstellt werden"));
        return false;
    }
    QStringList findings;
    const bool isFine =
        CheckColumnMapping(GetConfig(), GetMapping(0), findings, GetRequiredFields(), importCaption);
    if (isFine)
        findings += TranslateText("!!Prüfung erfolgreich");
    for (const QString& finding : findings)
        AddMessage(finding);
    return isFine;
}

// The database stays open: only a host has windows that follow its connections.
void TFormImportPreise::RunImport()
{
    TArvDbs& dbs = GetDbs();
    const QScopedValueRollback events(dbs.ConnectEventsEnabled,
                                      dbs.ConnectEventsEnabled && GetConfig().IsHostMode());
    TArvImporterForm::RunImport();
    if (HasSucceeded() || IsCancelled())
        m_codes->Save(GetConfig());
}

bool TFormImportPreise::ReadSources()
{
    const TPriceRowReader rows(GetConfig(), GetMapping(0));
    m_codes.emplace(GetConfig());
    m_rows.clear();
    ResetProgress();
    for (const QString& file : GetFileList(0)) {
        if (IsCancelled())
            break;
        ReadFile(file, rows);
    }
    ShowInfo({});
    return true;
}

void TFormImportPreise::ReadFile(const QString& fileName, const TPriceRowReader& rows)
{
    LogLine(TranslateText("!!Laden") + " \"" + fileName + u'"', true);
    TNqExcel file;
    file.RemoveQuotes = GetRemoveQuotes(0);
    file.TrimLeadingSpaces = GetTrimLeadingSpaces(0);
    file.SetSeparator(GetSeparator(0));
    file.LoadFromFile(fileName);
    ReportReadErrors(file.ReadErrors(),
                     [this](const QString& error) { AddMessageOfKind(error, ImportError, false); });

    int number = GetFirstRowIsHeader(0) ? 1 : 0;
    while (!IsCancelled()) {
        std::vector<TPriceRow> next = ReadRows(file, number, rows);
        if (next.empty())
            return;
        if (UseOrderNumber)
            AssignMaterialsByOrderNumber(next);
        for (TPriceRow& row : next) {
            ++number;
            RegisterPriceCodes(row.record);
            if (UseOrderNumber && row.record.GetValue(PREISE::P_MATNR).isEmpty())
                continue;  // it is in the log
            if (!CheckRequiredField(row.record, PREISE::P_MATNR, false, "!!Materialnummer", number))
                return;
            m_rows.push_back(std::move(row));
        }
        UpdateProgress();
    }
}

// The next hundred. An empty row ends the table.
std::vector<TPriceRow> TFormImportPreise::ReadRows(const TNqExcel& file, int first,
                                                   const TPriceRowReader& rows) const
{
    constexpr size_t count = 100;
    std::vector<TPriceRow> result;
    QStringList cells;
    while (result.size() < count && file.ReadRow(first + int(result.size()), rows.ColumnCount(), cells))
        result.push_back(rows.BuildPriceRecord(cells));
    return result;
}

// A row whose order number nobody has gets none, and is left out.
void TFormImportPreise::AssignMaterialsByOrderNumber(std::vector<TPriceRow>& rows)
{
    const QString note = TranslateText("!!Hinweis zu") + u' ' + TranslateText(importCaption) + ": ";
    std::vector<TArvKey> keys;
    for (const TPriceRow& row : rows)
        keys.push_back({{MAT::M_BESTNR, row.orderNumber}});
    const auto materials = ReadRecordOfEach(GetDbs(), MAT, keys);
    for (size_t i = 0; i < rows.size(); ++i) {
        const bool isFound = materials[i] && !rows[i].orderNumber.isEmpty();
        rows[i].record.SetValue(PREISE::P_MATNR, isFound ? materials[i]->GetValue(MAT::M_MATNR) : QString());
        rows[i].record.SetValue(PREISE::P_MVER, isFound ? materials[i]->GetValue(MAT::M_VER) : QString());
        if (rows[i].orderNumber.isEmpty())
            Log(note + TranslateText("!!Das Feld") + u' ' +
                WideFormat(TranslateText("!!%s darf nicht leer sein"),
                           {GetMapping(0).GetSystemFieldCaption(SystemField::OrderNumber)}));
        else if (!isFound)
            Log(note + WideFormat(TranslateText("!!Für Materialnummer/Bestellnummer %s wurde kein Material "
                                                "gefunden."),
                                  {rows[i].orderNumber}));
    }
}

void TFormImportPreise::RegisterPriceCodes(TArvRecord& record)
{
    QString country = record.GetValue(PREISE::P_IDKEY);
    const QString news = m_codes->Register(country, record.GetValue(PREISE::P_WKZ));
    if (!news.isEmpty())
        Log(news);
    if (!HasPriceCountries(GetConfig()))
        return;
    QStringList warnings;
    CheckPriceFormat(country, record, m_codes->Countries(), &warnings, FillPriceWithText);
    AddWarnings(warnings);
}

QStringList TFormImportPreise::WrittenTables() const { return {PREISE}; }

bool TFormImportPreise::DoImport()
{
    if (DeleteAll && !EmptyTables({PREISE}))
        return false;
    constexpr int step = 1000;
    ResetProgress();
    TellProgress(true, 0, int(m_rows.size()));
    QStringList warnings;
    TPriceWriter(GetDbs()).Write(m_rows, warnings, [&, count = 0]() mutable {
        AddWarnings(std::exchange(warnings, {}));
        if (++count % step == 0)
            TellProgress(true, step, -1);
        CountRecord();
        UpdateProgress();
        return !IsCancelled();
    });
    AddWarnings(warnings);
    TellProgress(false, 0, 0);
    ShowInfo({});
    m_rows.clear();
    return true;
}
