// The borders of table cells. Qt wants each as "1px solid red", in this order, and draws one without a width
// as a thick black one.
#pragma once

#include "documents/html/style_declarations.h"

#include <QHash>

bool IsBorder(const QString& property);  // not "border-collapse", which is about the table
// "border", "border-width" and all their like as "border-top-width", "border-top-style" and so on
QList<TStyleDeclaration> SplitBorder(const TStyleDeclaration& border);
// And back: "border-top:1px solid red;" for each side that has one
QString JoinBorders(const QHash<QString, QString>& values);
