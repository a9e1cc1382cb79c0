// What a style sheet says of an element: "color: red; font-weight: bold".
#pragma once

#include <QList>
#include <QString>

struct TStyleDeclaration
{
    QString name;
    QString value;
    bool isImportant = false;
};

// Those that QTextDocument knows, as it takes them. All others are left out.
QList<TStyleDeclaration> ReadStyleDeclarations(QStringView text);

// "red" for the colour in "margin:0;color:red;"
QString ValueIn(const QString& style, const QString& property);

bool IsShift(const QString& property);  // of a piece of text out of its line; Qt doesn't know these

// The first of the marks that stands outside of strings and brackets, or else the end
qsizetype FindStyleMark(QStringView css, qsizetype start, QStringView marks);
