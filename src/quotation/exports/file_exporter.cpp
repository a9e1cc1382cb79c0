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

void TFileExporter::AddMessage(const QString& text)
{
    if (!Messages.contains(text))
        Messages += text;
}
