#include "layouts/layout_section.h"

#include "foundation/text/text.h"
#include "layouts/data_object.h"
#include "layouts/layout_classes.h"

namespace {

// What has output left, each by its place in the tree: bands wait without a cursor.
void AddPendingNodes(const TPrintConfigBaseObject& node, QList<int>& state)
{
    for (int index = 0; index < node.GetChildCount(); ++index)
        if (node.GetChild(index).HasPendingOutput())
            AddPendingNodes(node.GetChild(index), state << index);
    state << -1;
}

void ReportMissingRoom(const TPrintConfigBaseObject& node)
{
    node.Data().ReportProblem(
        WideFormat(TranslateText("!!Im Drucklayout ist nicht genug Platz für alle Daten (%s)."),
                   {node.GetCaption().trimmed()}));
}

bool RepeatPendingPages(const std::vector<TPrintPage*>& pages, TRepeatGuard& guard)
{
    for (size_t index = 0; index < pages.size();) {
        TPrintPage& page = *pages[index++];
        if (!page.HasPendingOutput() || guard.IsStuck(page))
            continue;
        TPrintDataObjectBase& data = page.Data();
        if (data.CheckAbort())
            return false;
        const int pageBefore = data.GetCurrentPage();
        page.Print();
        if (data.GetCurrentPage() == pageBefore)
            guard.Forget(page);  // it was left out, and may have its turn later
        else
            index = 0;
    }
    return true;
}

}  // namespace

bool TPrintSection::Print()
{
    BeginSection();
    if (!PrintPages())
        return false;
    // Its turn has not come again: a template for front pages, for example, with no back page behind it.
    for (const TPrintPage* page : Children<TPrintPage>())
        if (page->HasPendingOutput())
            ReportMissingRoom(*page);
    return true;
}

bool TPrintSection::AcceptsChildClass(const QString& className) const
{
    return IsPrintClassOf<TPrintPage>(className);
}

void TPrintSection::BeginSection()
{
    Data().RegisterPageCounter(PageCounter.Style, PageCounter.Restart);
    ResetPrintState();
}

bool TPrintSection::PrintPages(const TPageFilter& mayPrint, const TPageFilter& mayRepeat)
{
    TRepeatGuard guard;
    std::vector<TPrintPage*> repeatable;
    for (TPrintConfigBaseObject* child : Children()) {
        auto* page = dynamic_cast<TPrintPage*>(child);
        if (page && mayPrint && !mayPrint(*page))
            continue;
        if (Data().CheckAbort())
            return false;
        child->Print();
        if (page && (!mayRepeat || mayRepeat(*page)))
            repeatable.push_back(page);
        if (!RepeatPendingPages(repeatable, guard))
            return false;
    }
    ReportLeftovers();
    return !Data().CheckAbort();
}

bool TRepeatGuard::IsStuck(const TPrintConfigBaseObject& node)
{
    if (m_seen.contains(StateOf(node))) {
        ReportMissingRoom(node);
        return true;
    }
    m_seen.insert(StateOf(node));
    return false;
}

TRepeatGuard::TState TRepeatGuard::StateOf(const TPrintConfigBaseObject& node)
{
    // An object may wait for a front page or a back page, so each side gets its try.
    QList<int> state = node.Data().GetCursors() << node.Data().GetPieceCount() << node.Data().IsOddPage();
    AddPendingNodes(node, state);
    return {&node, state};
}
