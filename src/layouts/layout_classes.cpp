/*
 * Keeps the table that turns class names and C++ types into nodes. Loading finds a class by its
 * stored name, cloning by the type of the node, so a class must be registered before either meets
 * it. Entries are added but not removed, and callers get pointers into the table.
 */
#include "layouts/layout_classes.h"

#include "layouts/data_text_object.h"
#include "layouts/drawing_object.h"
#include "layouts/layout_band.h"
#include "layouts/layout_devices.h"
#include "layouts/layout_page.h"
#include "layouts/layout_section.h"
#include "layouts/table_rows.h"

#include <deque>

namespace {

// Adding at the end of a deque leaves pointers to its elements valid, so a class found earlier
// survives later registrations. A vector could move its elements.
std::deque<TPrintClass> classes;

const TPrintClass* FindClassIf(const auto& matches)
{
    const auto found = std::ranges::find_if(classes, matches);
    return found == classes.end() ? nullptr : &*found;
}

}  // namespace

void RegisterPrintClasses()
{
    RegisterPrintClass<TPrintSection>();
    RegisterPrintClass<TPrintPage>();
    RegisterPrintClass<TPrintBand>();
    RegisterPrintClass<TPrintStaticDrawingObject>();
    RegisterPrintClass<TPrintDataTextObject>();
    RegisterPrintClass<TPrintTableObjectRows>();
    RegisterPrintClass<TPrintTableObjectRow>();
    RegisterPrintClass<TPrintTableObjectCell>();
    RegisterPrintClass<TPrintDeviceList>();
    RegisterPrintClass<TPrintPaperDevice>();
    RegisterPrintClass<TPrintPDFDevice>();
    RegisterPrintClass<TPrintDevSetup>();
}

void RegisterPrintClass(const TPrintClass& printClass)
{
    // Names differing only in case count as the same, and registering twice changes nothing.
    if (!FindPrintClass(printClass.name))
        classes.push_back(printClass);
}

const TPrintClass* FindPrintClass(const QString& name)
{
    return FindClassIf([&](const TPrintClass& c) { return c.name.compare(name, Qt::CaseInsensitive) == 0; });
}

const TPrintClass* FindPrintClass(const std::type_info& type)
{
    // Only the exact type matches: a derived class without its own entry is not found through its
    // base.
    return FindClassIf([&](const TPrintClass& c) { return *c.type == type; });
}

TPrintConfigBaseObject* CreatePrintObject(const QString& name, TPrintConfigBaseObject& owner)
{
    const TPrintClass* named = FindPrintClass(name);
    if (!named)
        return nullptr;
    // The owner is given at creation too, because Adopt refuses a node made for another one.
    TPrintConfigBaseObject& node = owner.Adopt(named->create(&owner));
    // The node is told the name as the caller spelled it, not as the table has it.
    node.SetRegisteredName(name);
    return &node;
}

bool IsOfPrintClass(const TPrintConfigBaseObject& node, const QString& name)
{
    const TPrintClass* named = FindPrintClass(name);
    return named && named->isClassOf(node);
}
