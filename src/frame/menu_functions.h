// The functions of an authoring program's menu, by which a catalogue names what its editors may use.
#pragma once

#include <QList>
#include <QString>

struct TMenuFunction
{
    QString path;     // the English one
    QString caption;  // a "!!" text
};

const QList<TMenuFunction>& GetMenuFunctions();
// Older catalogues have German paths. One that has no English form stays as it is.
QString TranslateMenuPath(const QString& germanPath);
