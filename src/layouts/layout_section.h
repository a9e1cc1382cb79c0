// TPrintSection: page templates that are printed one after the other, each as often as it has output left.
#pragma once

#include "layouts/layout_page.h"

#include <QSet>
#include <functional>

class TPrintSection : public TPrintPropertyObject
{
public:
    using TPrintPropertyObject::TPrintPropertyObject;

    TPrintPropertyFont Font{"Font", this, "!!Schriftart"};
    TPrintPropertyOffset POffset{"POffset", this, "!!Seitenränder"};
    TPrintPropertyPageCounter PageCounter{"PageCounter", this, "!!Seitennummerierung"};

    int GetPageCount() const { return CountChildrenOfClass<TPrintPage>(); }
    TPrintPage& GetPage(int index) const { return GetChildOfClass<TPrintPage>(index); }

    bool Print() override;  // false when it was aborted
    QString GetCaption() const override { return CaptionWithName("!!Abschnitt"); }
    bool AcceptsChildClass(const QString& className) const override;

protected:
    // The two halves of Print, for sections that go through their pages several times.
    void BeginSection();
    // Prints each child; after each, the templates up to it that have output left are printed again, the
    // earliest first. The filters pick the templates for the one and the other; none picks all. False when it
    // was aborted.
    using TPageFilter = std::function<bool(const TPrintPage&)>;
    bool PrintPages(const TPageFilter& mayPrint = {}, const TPageFilter& mayRepeat = {});
};

// TRepeatGuard: ends a loop that prints until the data is used up, when that will never be. One for each
// loop.
class TRepeatGuard
{
public:
    // Asked before each round of a template or a section. True, and the problem is reported, when the run
    // stands where it stood before an earlier round of that node.
    bool IsStuck(const TPrintConfigBaseObject& node);
    void Forget(const TPrintConfigBaseObject& node)
    {
        m_seen.remove(StateOf(node));
    }  // the round changed nothing

private:
    using TState = std::pair<const TPrintConfigBaseObject*, QList<int>>;
    static TState StateOf(const TPrintConfigBaseObject& node);

    QSet<TState> m_seen;
};
