// Where the editors of print layouts enter themselves, so that a layout knows none of their windows.
#pragma once

#include <QPoint>
#include <functional>
#include <typeinfo>

class QWidget;
class TPrintConfigBaseObject;
class TPrintProperty;

// Edits a property of exactly that class. True when the user has confirmed; else the value is as it was.
using TPropertyEditor = std::function<bool(TPrintProperty& property, const QPoint& onScreen)>;
void RegisterPropertyEditor(const std::type_info& propertyClass, TPropertyEditor editor);
bool RunPropertyEditor(TPrintProperty& property, const QPoint& onScreen);  // std::logic_error without one

// A node's CreateEditor names the class whose editor it wants. The parent owns what is made.
using TNodeEditor = std::function<QWidget*(TPrintConfigBaseObject& node, QWidget* parent)>;
void RegisterNodeEditor(const std::type_info& nodeClass, TNodeEditor editor);
QWidget* CreateNodeEditor(const std::type_info& nodeClass, TPrintConfigBaseObject& node, QWidget* parent);
