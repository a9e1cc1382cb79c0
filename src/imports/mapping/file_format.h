// TImportFileFormat: how the rows of an import file are read, as the import windows store it.
#pragma once

#include <QStringList>

class IArvConfigNat;

const QStringList& ImportSeparators();  // between the cells of text files; the settings hold their index

struct TImportFileFormat
{
    QString separator = "\t";
    bool removesQuotes = false;
    bool hasHeader = true;
    bool trimsLeadingSpaces = true;

    void LoadFromConfig(const IArvConfigNat& config, const QString& textFormatKey, const QString& mappingKey);
};
