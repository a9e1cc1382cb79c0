/*
 * Runs a price import from start to end without questions and sums up its outcome for a message
 * box or a caller. RunPriceImport sets up a TFormImportPreise, connects its messages to a log and,
 * if the owner is visible, to a progress window, and lets it check and run. After a success, the
 * currencies of the quotes follow those of the catalogue. The small functions beside it recognise
 * price lists by name or content and shorten the findings.
 */
#include "imports/prices/price_import.h"

#include "database/catalogue_database.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/translation.h"
#include "imports/imports_keys.h"
#include "imports/prices/price_codes.h"
#include "imports/prices/price_import_wizard.h"
#include "imports/prices/quotation_currencies.h"

#include <QRegularExpression>
#include <algorithm>
#include <optional>

namespace {

// The result is empty when the catalogue keeps no such log. A log named in the options is still
// saved at the end of RunPriceImport.
QString GrowingLogOf(const TArvConfig& config, const QString& logFileName)
{
    if (!config.Read(keys::PriceImportWritesLog))
        return {};
    return logFileName.isEmpty() ? config.ExpandProjectPath(keys::PriceImportLog.defaultValue) : logFileName;
}

// The prices of quotes and orders may be in another currency now. Returns what the dealer has to know of it.
QString LetQuotesFollow(TArvForm& owner, const TLandCodeRecs& before)
{
    if (!HasPriceCountries(owner.GetConfig()) || !owner.IsQuotationSystem())
        return {};
    TArvConfig& quotation = owner.GetQuotationDbs().GetConfig();
    return SyncQuotationCurrencies(owner.GetConfig(), quotation, before).join(u' ');
}

// A cancelled import yields nothing, since the user knows of it. After a failure the count is
// passed as 0, which drops the line about read prices.
QStringList FindingsOf(const TFormImportPreise& importer, const QString& ofQuotes)
{
    if (importer.IsCancelled())
        return {};
    QStringList findings = importer.GetFindings();
    if (!ofQuotes.isEmpty())
        findings.prepend(ofQuotes);
    return SummarizeFindings(findings, importer.HasSucceeded() ? importer.GetPriceCount() : 0);
}

}  // namespace

bool IsLikePriceList(const QString& fileName)
{
    // Takes "lists/prices.XLSX", but neither "lists/~$prices.xlsx" nor ".prices.csv": the part
    // after the last slash must not begin with "~" or a dot.
    static const QRegularExpression table("(^|/)(?![~.])[^/]*\\.(xls[xm]?|txt|csv|asc|seq)$",
                                          QRegularExpression::CaseInsensitiveOption);
    return fileName.contains(table);
}

// No files at all give true; files without any lists to compare give false.
bool AreAmong(const QStringList& files, const QStringList& lists)
{
    return std::ranges::all_of(files, [&](const QString& file) {
        return std::ranges::any_of(lists, [&](const QString& list) { return HaveSameBytes(file, list); });
    });
}

QStringList SummarizeFindings(const QStringList& findings, int priceCount)
{
    // Of 25 findings, 20 are shown, then the ellipsis, and the count goes above them.
    constexpr int mostShown = 20;
    QStringList shown = findings.mid(0, mostShown);
    if (findings.size() > mostShown)
        shown += "…";
    if (priceCount > 0 && !shown.isEmpty())
        shown.prepend(DescribePriceCount(priceCount));
    return shown;
}

bool RunPriceImport(TArvForm& owner, const QStringList& priceFiles, const TPriceImportOptions& options,
                    TPriceImportReport* report)
{
    // All files are looked for before the importer is set up, so a missing one leaves everything
    // untouched.
    for (const QString& file : priceFiles)
        if (!FileExistsNoWildcard(file))
            throw NqException(TranslateText("!!Datei nicht gefunden:") + u' ' + file);
    const TArvConfig& config = owner.GetConfig();
    TFormImportPreise importer(owner.GetDbs());
    importer.LoadSettings();
    importer.SetFileLists({priceFiles});
    importer.SetLogFileName(GrowingLogOf(config, options.logFileName));
    importer.OldPriceFormat = options.oldPriceFormat;
    importer.FillPriceWithText = options.fillPriceWithText;
    importer.Origin = options.origin;
    importer.CatalogueLists = options.catalogueLists;

    std::optional<TFormPreisExcelImport> window;  // beside a hidden owner, nobody would see it
    if (owner.isVisible())
        window.emplace(owner).ShowRunOf(importer);
    else
        importer.OnInfo = [&owner](const QString& text) { owner.ShowStatusText(text); };
    TImportLog log;
    log.SetFileName(importer.GetLogFileName());
    // Has to follow ShowRunOf, where the window sets an OnMessage of its own. This one replaces it
    // and serves both the log and the window.
    importer.OnMessage = [&](const QString& text, int kind, bool hasTime) {
        log.Write(text, hasTime);
        if (window)
            window->AddLogLine(text, kind, hasTime);
    };
    // Read before the run, because LetQuotesFollow needs the countries as they were before the
    // import.
    TLandCodeRecs countries;
    countries.LoadFromConfig(config, landCodesKey);
    const bool isDone = importer.CheckAndRun();
    const QString ofQuotes = isDone ? LetQuotesFollow(owner, countries) : QString();
    try {
        if (!options.logFileName.isEmpty())
            TImportLogFile::Save(options.logFileName, log.Lines(), options.isLogUnicode);
    } catch (const NqException& error) {
        LogFailure(error);  // the prices are stored, whatever becomes of the log
    }
    if (report)
        *report = {.findings = FindingsOf(importer, ofQuotes),
                   .hasWarnings = importer.HasWarnings() || !ofQuotes.isEmpty(),
                   .taken = importer.GetTakenPrices(),
                   .parts = importer.GetKeptParts()};
    return isDone;
}
