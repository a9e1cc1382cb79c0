/*
 * Two tables hold the editors of properties and nodes by their exact class, so a derived class
 * needs an entry of its own. The windows register themselves here, and the layout reaches them
 * only through these functions.
 */
#include "layouts/layout_editors.h"

#include "layouts/layout_property.h"

#include <map>
#include <typeindex>

namespace {

std::map<std::type_index, TPropertyEditor> propertyEditors;
std::map<std::type_index, TNodeEditor> nodeEditors;

}  // namespace

void RegisterPropertyEditor(const std::type_info& propertyClass, TPropertyEditor editor)
{
    // A later registration for the same class replaces the earlier one.
    propertyEditors[propertyClass] = std::move(editor);
}

bool RunPropertyEditor(TPrintProperty& property, const QPoint& onScreen)
{
    // Looking up an unknown class enters an empty function, which tests as false; a later
    // registration simply fills it.
    const TPropertyEditor& editor = propertyEditors[typeid(property)];
    if (!editor)
        throw std::logic_error("Programmfehler: Für die Klasse " +
                               ClassNameOf(typeid(property)).toStdString() +
                               " wurde keine Funktion \"DoEdit\" erstellt");
    return editor(property, onScreen);
}

void RegisterNodeEditor(const std::type_info& nodeClass, TNodeEditor editor)
{
    nodeEditors[nodeClass] = std::move(editor);
}

QWidget* CreateNodeEditor(const std::type_info& nodeClass, TPrintConfigBaseObject& node, QWidget* parent)
{
    const TNodeEditor& editor = nodeEditors[nodeClass];
    // Unlike a property, a node may lack an editor, and the caller then gets null.
    return editor ? editor(node, parent) : nullptr;
}
