// TPrintDataObjectBase: supplies a print layout with its values, and carries the state of the run.
#pragma once

#include "frame/session.h"
#include "layouts/layout_node.h"
#include "layouts/text_data.h"
#include "printing/print_geometry.h"

#include <QHash>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <typeindex>

class TPrintGearSingletonObject;

// What can be written only when all pages are there, such as their number.
class TAfterPrintObject
{
public:
    explicit TAfterPrintObject(int pageIndex) : PageIndex(pageIndex) {}
    virtual ~TAfterPrintObject() = default;
    virtual void Execute(TPrintConfigBase& root, TNqVPEngine& document) = 0;

    const int PageIndex;
};

struct TPageNumbering
{
    int number = 0;
    int total = 0;  // of the pages that are counted together with this one
    TPageCounterStyle style = TPageCounterStyle::Decimal;
};

// The records that a table has printed on its first column page, and repeats on the others.
struct TRecordBatch
{
    int first = 0;
    std::optional<int> end = {};  // the index behind the last
    double areaWidth = 0;         // by which the columns were dealt out
};

// The data object must outlive the showing and printing of the document, whose pictures may be its temporary
// files. Page indexes count from 0.
class TPrintDataObjectBase
{
public:
    explicit TPrintDataObjectBase(const TArvSession& session = {});  // that of the window which prints
    virtual ~TPrintDataObjectBase();
    Q_DISABLE_COPY_MOVE(TPrintDataObjectBase)

    // The first three throw an NqException when the session lacks them.
    TArvConfig& GetConfig() const;
    TArvDbs& GetDatabase() const;
    TVisObject& GetVisObject() const;
    TAPIPluginManager* GetPluginManager() const { return m_session.plugins; }
    TPrintConfigBase* GetLayout() const { return m_layout; }

    // The run
    virtual void BeginPrint() = 0;  // reads the data; pages and counters have been reset
    virtual void FinishPrint(TPrintConfigBase& root, TNqVPEngine& document);  // the after-print jobs
    virtual void Refresh() {}                                                 // sort or grouping have changed
    // Every cursor that printing moves: row, drawing, column page. A page that is repeated without moving one
    // of them would repeat for ever, so the run gives it up.
    virtual QList<int> GetCursors() const = 0;
    void AddAfterPrintJob(std::unique_ptr<TAfterPrintObject> job) { m_jobs.push_back(std::move(job)); }
    // Tables of one class read the same records, so one may go on where another has stopped.
    TRecordBatch& GetRecordBatch(const std::type_info& tableClass) { return m_run.batches[tableClass]; }

    // Records that are higher than a page print in pieces. Each is progress, although no cursor has moved.
    void CountPiece() { ++m_run.pieces; }
    int GetPieceCount() const { return m_run.pieces; }

    // Values
    virtual void FillFields(const TPrintFields& fields) = 0;
    // The values of database fields are texts for people already: their types don't show them again.
    virtual bool HasDisplayTexts() const { return false; }
    // The value of a placeholder, by its name in PrintFieldFunctions. Those that only whole catalogues have
    // are empty here.
    virtual QString GetPlaceholderValue(const QString& name);
    virtual QString GetPluginFieldValue(const QString& table, const QString& field) = 0;
    virtual QString GetMainAssemblyDrawingFile() = 0;
    virtual int GetDrawingCount() const { return 0; }
    QString GetVariable(const QString& name) const { return m_variables.value(name); }
    void SetVariable(const QString& name, const QString& value) { m_variables[name] = value; }

    // Languages
    virtual QString GetLanguage() const;                               // of captions: that of the windows
    virtual QStringList GetPrintLanguages() const { return {}; }       // those that a layout names by number
    virtual QString ResolveLanguage(const QString& choice) const = 0;  // the code for a field's choice

    // For a table of contents
    virtual int GetAssemblyIndex() const { return 0; }
    virtual void RecordAssemblyPage(int /*assemblyIndex*/, int /*pageIndex*/, bool /*isInContents*/) {}

    // Pages and their numbers. Totals are right only after the last page.
    int GetCurrentPage() const { return m_run.currentPage; }  // -1 before the first
    void SetCurrentPage(int index);
    bool IsOddPage() const { return m_run.currentPage % 2 == 0; }
    static void SetEnginePage(TNqVPEngine& document, int index);
    void RegisterPageCounter(TPageCounterStyle style, bool restart);  // from the next page on
    void ExcludePageFromNumbering(int index) { m_run.unnumberedPages.insert(index); }
    TPageNumbering GetPageNumbering(int index) const;
    QString GetPageNumberText(int index) const;
    QString GetPageCountText(int index) const;

    // Progress. The handler is asked before every step; once it has aborted, the run stays so. A maximum of
    // -1 means that there is nothing to count.
    std::function<void(bool& abort, int position, int maximum, const QString& status)> OnProgress;
    bool CheckAbort();
    void SetStatus(const QString& text, int position, int maximum);
    void SetStatusText(const QString& text);  // and shows it

    // What went wrong without ending the run. It becomes the status text, and the user is told at the end,
    // each text once.
    void ReportProblem(const QString& text);
    const QStringList& GetProblems() const { return m_run.problems; }

    // It goes with this object. One that holds a drawing of the catalogue is called by that one's number, and
    // may hold a photo on its side, with the degrees clockwise that turn it upright.
    void RegisterTempFile(const QString& fileName, const QString& drawing = {}, int turnToUpright = 0);
    int GetTurnToUpright(const QString& fileName) const { return m_tempFiles.value(fileName).turnToUpright; }
    QString NameForUser(const QString& fileName) const;
    virtual QString NoticeOfMissingPicture(const QString& fileName);  // stands in its place
    void DeleteTempFiles();
    TPrintGearSingletonObject& GetPrintGearSingleton();

private:
    friend class TPrintConfigBase;

    struct TRun
    {
        int currentPage = -1;
        int highestPage = -1;
        std::map<int, TPageCounterStyle> styles;  // by the page with which each begins
        std::set<int> restarts;                   // the pages that are number 1 again
        std::set<int> unnumberedPages;
        std::map<std::type_index, TRecordBatch> batches;
        int pieces = 0;
        QString status;
        int position = 0;
        int maximum = -1;
        bool isAborted = false;
        QStringList problems;
    };

    struct TTempFile
    {
        QString drawing;
        int turnToUpright = 0;
    };

    void ResetRun();

    TArvSession m_session;
    TPrintConfigBase* m_layout = nullptr;
    TRun m_run;
    std::vector<std::unique_ptr<TAfterPrintObject>> m_jobs;
    QHash<QString, QString> m_variables;
    QHash<QString, TTempFile> m_tempFiles;
    std::unique_ptr<TPrintGearSingletonObject> m_drawingLoader;
};

[[noreturn]] void ThrowForeignObject(const TPrintConfigBaseObject& node);

// The data as the objects of one kind of layout need them. A stored layout may name an object of another
// kind, which is an NqException.
template <typename TData>
TData& DataAs(const TPrintConfigBaseObject& node)
{
    if (auto* data = dynamic_cast<TData*>(&node.Data()))
        return *data;
    ThrowForeignObject(node);
}

// The placeholders that texts may show.
struct TPrintFieldFunction
{
    QString name;
    QString caption;  // a "!!" text
    QList<TPrintContext> layoutKinds = {TPrintContext::Catalogue, TPrintContext::PartsList,
                                        TPrintContext::Order};
    int kind = 0;  // 1: for row filters
};

const QList<TPrintFieldFunction>& PrintFieldFunctions();
QString GetFieldFunctionCaption(const QString& name);  // translated; empty for a name that is none
