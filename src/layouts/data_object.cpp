/*
 * Keeps the state of one print run and answers what the layout objects ask of it: session objects,
 * placeholder values, page numbers, progress and temporary files. While pages are made, the run
 * collects the current page, new counters, uncounted pages, problems and after-print jobs.
 * GetPageNumbering derives the number, total and style of a page from these records. FinishPrint
 * then executes the waiting jobs, which can ask for totals because the highest page is known by
 * that time. ResetRun starts a new run but keeps variables and temporary files; the latter last
 * until DeleteTempFiles or the destructor.
 */
#include "layouts/data_object.h"

#include "configuration/config.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/dates.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "layouts/drawing_loader.h"
#include "printing/print_document.h"

namespace {

template <typename TObject>
TObject& Required(TObject* object, const QString& name)
{
    if (!object)
        throw NqException("Kann kein gültiges " + name + "-Object ermitteln");
    return *object;
}

QString NumberInStyle(int number, TPageCounterStyle style)
{
    switch (style) {
    case TPageCounterStyle::CapitalLetters:
    case TPageCounterStyle::SmallLetters:
        return ColumnLetters(number, style == TPageCounterStyle::SmallLetters);
    case TPageCounterStyle::CapitalRoman:
    case TPageCounterStyle::SmallRoman:
        return IntToRoman(number, style == TPageCounterStyle::SmallRoman);
    default:
        return QString::number(number);
    }
}

}  // namespace

TPrintDataObjectBase::TPrintDataObjectBase(const TArvSession& session) : m_session(session) {}

TPrintDataObjectBase::~TPrintDataObjectBase() { DeleteTempFiles(); }

TArvConfig& TPrintDataObjectBase::GetConfig() const { return Required(m_session.config, "ArvConfig"); }

TArvDbs& TPrintDataObjectBase::GetDatabase() const { return Required(m_session.dbs, "ArvDbs"); }

TVisObject& TPrintDataObjectBase::GetVisObject() const { return Required(m_session.vis, "VisObject"); }

void TPrintDataObjectBase::ResetRun()
{
    m_run = {};
    m_jobs.clear();
    // The cache of prepared pictures goes with the loader. The temporary files it made stay
    // registered, so they are still deleted later.
    m_drawingLoader.reset();
}

void TPrintDataObjectBase::FinishPrint(TPrintConfigBase& root, TNqVPEngine& document)
{
    SetStatus(TranslateText("!!Seitenzahlen werden eingefügt"), 0, -1);
    // The jobs are moved out first, so the loop owns them and m_jobs is empty even if a job adds
    // another. After an abort the remaining jobs are destroyed without being executed.
    for (const auto& job : std::exchange(m_jobs, {}))
        if (!CheckAbort())
            job->Execute(root, document);
    SetStatus(TranslateText("!!Druck fertig erstellt"), 0, -1);
    // SetStatus only stores the text; this call passes it to the handler.
    CheckAbort();
}

QString TPrintDataObjectBase::GetPlaceholderValue(const QString& name)
{
    const QDateTime now = QDateTime::currentDateTime();
    const QString year = QString::number(now.date().year());
    if (name == u"Page")
        return GetPageNumberText(GetCurrentPage());
    // While pages are still being made, this covers only those reached so far. Texts that show it
    // therefore wait for an after-print job, which replaces the value.
    if (name == u"AllPages")
        return GetPageCountText(GetCurrentPage());
    if (name == u"Date")
        return QLocale().toString(now.date(), LocalDateFormat(QLocale()));
    if (name == u"DateDay")
        return QString::number(now.date().day());
    if (name == u"DateMonth")
        return QString::number(now.date().month());
    if (name == u"DateYear")
        return year;
    // Drops the first two digits, so 1999 becomes 99.
    if (name == u"DateYearShort")
        return year.sliced(2);
    if (name == u"Time")
        return QLocale().toString(now.time(), LocalTimeFormat(QLocale()));
    if (name == u"CD_Kennung" || name == u"CD_KennungLang")
        return GetConfig().GetCatalogIdentifier(name == u"CD_KennungLang");
    return {};
}

QString TPrintDataObjectBase::GetLanguage() const { return GetConfig().GetViewerLanguage(); }

void TPrintDataObjectBase::SetCurrentPage(int index)
{
    m_run.currentPage = index;
    // Going back to an earlier page must not shrink the totals, so the maximum is kept apart from
    // the current page.
    m_run.highestPage = std::max(m_run.highestPage, index);
}

void TPrintDataObjectBase::SetEnginePage(TNqVPEngine& document, int index)
{
    // The engine counts pages from 1, the run from 0.
    document.SetCurrentPage(index + 1);
}

void TPrintDataObjectBase::RegisterPageCounter(TPageCounterStyle style, bool restart)
{
    // On page index 2 the counter is stored under 3; before the first page, where the index is -1,
    // it is stored under 0. A second call on the same page replaces the style, but a restart once
    // entered stays.
    const int start = m_run.currentPage + 1;
    m_run.styles[start] = style;
    if (restart)
        m_run.restarts.insert(start);
}

// Restarts cut the pages into sections, and both numbers count only within the section of the
// given page. With pages 0 to 9, a restart at 4 and page 5 unnumbered, index 6 gives first 4 and
// last 9, so number 2 and total 5. Page 5 itself gets number 1, that of the counted page before
// it.
TPageNumbering TPrintDataObjectBase::GetPageNumbering(int index) const
{
    const auto nextRestart = m_run.restarts.upper_bound(index);
    // upper_bound looks behind the index, so a page with a restart belongs to the section that it
    // opens.
    const int first = nextRestart == m_run.restarts.begin() ? 0 : *std::prev(nextRestart);
    const int last = nextRestart == m_run.restarts.end() ? m_run.highestPage : *nextRestart - 1;
    const auto countUpTo = [&](int end) {
        const std::set<int>& left = m_run.unnumberedPages;
        // Covers a section without pages, such as index -1 before the first page. It also keeps
        // the two set iterators in order, which std::distance needs.
        return end < first
                   ? 0
                   : end - first + 1 - int(std::distance(left.lower_bound(first), left.upper_bound(end)));
    };
    // Styles run on across restarts: the latest one begun at or before the page applies.
    const auto nextStyle = m_run.styles.upper_bound(index);
    return {countUpTo(index), countUpTo(last),
            nextStyle == m_run.styles.begin() ? TPageCounterStyle::Decimal : std::prev(nextStyle)->second};
}

QString TPrintDataObjectBase::GetPageNumberText(int index) const
{
    const TPageNumbering numbering = GetPageNumbering(index);
    return NumberInStyle(numbering.number, numbering.style);
}

QString TPrintDataObjectBase::GetPageCountText(int index) const
{
    const TPageNumbering numbering = GetPageNumbering(index);
    return NumberInStyle(numbering.total, numbering.style);
}

bool TPrintDataObjectBase::CheckAbort()
{
    // The handler gets the flag by reference and could set it back to false. It is therefore not
    // asked again after an abort.
    if (OnProgress && !m_run.isAborted)
        OnProgress(m_run.isAborted, m_run.position, m_run.maximum, m_run.status);
    return m_run.isAborted;
}

void TPrintDataObjectBase::SetStatus(const QString& text, int position, int maximum)
{
    m_run.status = text;
    m_run.position = position;
    m_run.maximum = maximum;
}

void TPrintDataObjectBase::SetStatusText(const QString& text)
{
    m_run.status = text;
    CheckAbort();
}

void TPrintDataObjectBase::ReportProblem(const QString& text)
{
    // A repeated text is left out of the list but still becomes the status and reaches the
    // handler.
    if (!m_run.problems.contains(text))
        m_run.problems << text;
    SetStatusText(text);
}

void TPrintDataObjectBase::RegisterTempFile(const QString& fileName, const QString& drawing,
                                            int turnToUpright)
{
    m_tempFiles.insert(fileName, {drawing, turnToUpright});
}

QString TPrintDataObjectBase::NameForUser(const QString& fileName) const
{
    // An unregistered file yields an empty entry, so it is shown by its bare file name, as is a
    // temporary file without a drawing number.
    const QString drawing = m_tempFiles.value(fileName).drawing;
    return drawing.isEmpty() ? QFileInfo(ToNativePath(fileName)).fileName() : drawing;
}

QString TPrintDataObjectBase::NoticeOfMissingPicture(const QString& fileName)
{
    return WideFormat(TranslateText("!!Bild %s nicht gefunden!"), {NameForUser(fileName)});
}

void TPrintDataObjectBase::DeleteTempFiles()
{
    m_drawingLoader.reset();  // it remembers some of them
    // The hash is emptied before deleting, so a second call, such as that of the destructor, finds
    // nothing left to do.
    for (const QString& fileName : std::exchange(m_tempFiles, {}).keys())
        ForceDeleteFile(fileName, true);
}

TPrintGearSingletonObject& TPrintDataObjectBase::GetPrintGearSingleton()
{
    // Made on first use and again after ResetRun or DeleteTempFiles, so callers must not keep the
    // reference beyond those calls.
    if (!m_drawingLoader)
        m_drawingLoader = std::make_unique<TPrintGearSingletonObject>(*this);
    return *m_drawingLoader;
}

void ThrowForeignObject(const TPrintConfigBaseObject& node)
{
    throw NqException(
        WideFormat(TranslateText("!!Das Drucklayout enthält ein Objekt, das zu einer anderen Art von Druck "
                                 "gehört (%s)."),
                   {node.GetCaption().trimmed()}));
}

// Entries with only a name and a caption take the defaults of TPrintFieldFunction: all three
// layout kinds and kind 0.
const QList<TPrintFieldFunction>& PrintFieldFunctions()
{
    static const QList<TPrintFieldFunction> functions = {
        {"Page", "!!Seitennummer"},
        {"AllPages", "!!Gesamtseiten"},
        {"Date", "!!Datum"},
        {"DateDay", "!!Datum (Tag)"},
        {"DateMonth", "!!Datum (Monat)"},
        {"DateYear", "!!Datum (Jahr)"},
        {"DateYearShort", "!!Datum (Jahr zweistellig)"},
        {"Time", "!!Uhrzeit"},
        {"Chapters", "!!Kapitelnummern"},
        {"CD_Kennung", "!!CD-Kennung"},
        {"CD_KennungLang", "!!CD-Kennung (lang)"},
        {"Hirarchy", "!!Hirarchieebene", {TPrintContext::Catalogue}, 1}};
    return functions;
}

QString GetFieldFunctionCaption(const QString& name)
{
    const auto found = std::ranges::find(PrintFieldFunctions(), name, &TPrintFieldFunction::name);
    return found == PrintFieldFunctions().end() ? QString() : TranslateText(found->caption);
}
