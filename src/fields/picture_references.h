// How texts point to pictures. The source of a picture is the key of an icon, or the table, the field and the
// value that it stands for, with "," between them.
#pragma once

#include <QList>
#include <QString>
#include <optional>

struct TImageSource
{
    QString table;
    QString field;
    QString value;

    QString AsText() const;
};

std::optional<TImageSource> SplitImageSource(const QString& source);  // none for the key of an icon

// In HTML. What would end the element is escaped, and UnescapeImageSource takes that back.
QString MakeImageElement(const QString& source);
QString UnescapeImageSource(const QString& source);

// In texts for printing: "#", the source in hexadecimal digits, "#". HexToWide reads the digits.
QString MakePrintImageRef(const QString& source);
QString HexToWide(const QString& digits);

// In exported HTML, which finds its pictures as files in a folder.
struct TExportFiles
{
    struct TFile
    {
        QString name;  // never a path, whatever the catalogue's rows hold
        QString source;
    };

    QString folder = {};
    QList<TFile> needed = {};  // by the last text; whoever exports it writes them

    QString Add(const QString& name, const QString& source);  // the element that shows the file
};
