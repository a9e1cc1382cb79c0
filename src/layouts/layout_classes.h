// The classes of nodes that a stored layout may name. Names are compared without regard to case.
#pragma once

#include "layouts/layout_node.h"

struct TPrintClass
{
    QString name;
    const std::type_info* type;
    std::unique_ptr<TPrintConfigBaseObject> (*create)(TPrintConfigBaseObject* owner);
    bool (*isClassOf)(const TPrintConfigBaseObject& node);  // also when the node's class is derived from it
};

// Registers the classes of this library. The program calls it at its start, and its like in every library
// that adds classes.
void RegisterPrintClasses();

void RegisterPrintClass(const TPrintClass& printClass);  // the first of a name stays

template <typename TNode>
void RegisterPrintClass(const QString& name = ClassNameOf(typeid(TNode)))
{
    RegisterPrintClass(
        {name, &typeid(TNode),
         [](TPrintConfigBaseObject* owner) -> std::unique_ptr<TPrintConfigBaseObject> {
             return std::make_unique<TNode>(owner);
         },
         [](const TPrintConfigBaseObject& node) { return dynamic_cast<const TNode*>(&node) != nullptr; }});
}

// These functions return none, or false, for a class that is not registered.
const TPrintClass* FindPrintClass(const QString& name);
const TPrintClass* FindPrintClass(const std::type_info& type);
TPrintConfigBaseObject* CreatePrintObject(const QString& name, TPrintConfigBaseObject& owner);
bool IsOfPrintClass(const TPrintConfigBaseObject& node, const QString& name);

template <typename TNode>
bool IsPrintClassOf(const QString& name)
{
    const TPrintClass* named = FindPrintClass(name);
    return named && dynamic_cast<const TNode*>(named->create(nullptr).get());
}
