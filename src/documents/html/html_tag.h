// The attributes of one HTML tag, which is given as it is written: "<td id=a>".
#pragma once

#include <QString>

bool HasAttribute(const QString& tag, const QString& name);
QString AttributeOf(const QString& tag, const QString& name);
QString WithoutAttribute(QString tag, const QString& name);
QString WithAttribute(QString tag, const QString& name, const QString& value);
QString WithStyle(QString tag, const QString& style);  // which rules over all other attributes
