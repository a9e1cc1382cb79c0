/*
 * Small helpers that exports share: names and availability of the export types, cleaning of
 * values, and a list of messages without duplicates.
 */
#include "quotation/exports/file_exporter.h"

#include "foundation/text/translation.h"

QString GetExportTypeName(TExportType type)
{
    switch (type) {
    case TExportType::Html:
        return "HTML";
    case TExportType::Xml:
        return "XML";
    case TExportType::Text:
        return TranslateText("!!Text");
    }
    return {};
}

bool IsExportTypeAvailable(TExportType type) { return type != TExportType::Xml; }

QString WithoutBreaks(QString value, const QString& separator)
{
    // "\r\n" goes first, so that such a line break becomes one blank instead of two.
    for (const QString& mark : {QString("\r\n"), separator, QString("\r"), QString("\n")})
        value.replace(mark, " ");
    return value;
}

void TFileExporter::AddMessage(const QString& text)
{
    if (!Messages.contains(text))
        Messages += text;
}
