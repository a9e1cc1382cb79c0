// TImportFileFormat: how the rows of an import file are read, as the import windows store it.
#pragma once

#include <QStringList>

class IArvConfigNat;

// The separators that a text file can have between its cells; the settings store an index into this list.
const QStringList& ImportSeparators();
QString SeparatorCaption(const QString& separator);

struct TImportFileFormat
{
    QString separator = "\t";
    bool removesQuotes = true;
    bool hasHeader = true;
    bool trimsLeadingSpaces = true;

    // Quotes are removed whatever is stored: catalogues say no, but don't know what program writes the file.
    void LoadFromConfig(const IArvConfigNat& config, const QString& textFormatKey, const QString& mappingKey);
};
