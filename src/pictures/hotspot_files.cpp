/*
 * Moves hotspot tables to and from two kinds of file, lines with fixed columns and XML. SenLine
 * alone decides whether a row fits into a line, so FitsSenFile and WriteSenFile agree on what is
 * refused. Reading takes the cells as text without checking them; whether coordinates are numbers
 * matters only when a line is written.
 */
#include "pictures/hotspot_files.h"

#include "configuration/xml_document.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

namespace {

constexpr int coordinateWidth = 5;
constexpr int kindColumn = 4 * coordinateWidth;

const QString hotspotElement = "Hotspot";
// In the order of the table's columns.
const QStringList cellElements = {"Text", "TextVer", "ExtInfo", "Art", "Left", "Top", "Right", "Bottom"};

std::optional<QString> SenLine(const THotSpotLinksArray& links, int row)
{
    const std::optional<QRect> rect = links.GetRect(row);
    if (!rect)
        return {};
    QString line =
        QString::asprintf("%05d%05d%05d%05d", rect->left(), rect->top(), rect->right(), rect->bottom());
    // The format pads short numbers but does not cut long ones. 123456 takes six columns, so any
    // total other than 20 means that a number would shift those behind it.
    if (line.size() != kindColumn)
        return {};
    // Without the blank, the first letter of the key would be read back as the kind.
    line += links.GetArt(row).leftJustified(1, u' ', true) + links.GetText(row);
    // A line break inside a cell would be read back as two rows.
    if (!IsCp1252Text(line) || line.contains(u'\n') || line.contains(u'\r'))
        return {};
    return line;
}

}  // namespace

QString SenFileName(const QString& drawingFileName)
{
    return ExtractFileNameWithoutExt(drawingFileName, false) + ".sen";
}

void ReadSenFile(const QString& fileName, THotSpotLinksArray& links)
{
    links.Clear();
    if (!SafeFileExists(fileName))
        return;
    for (TUnicodeFileReader file(fileName); !file.Eof();) {
        const QString line = file.ReadLine();
        // A line that ends early gives empty cells, as mid returns only what is there. Blanks
        // before a number stay, and GetRect trims them later.
        const auto cell = [&](int index, int width = coordinateWidth) {
            return WideUpperCase(TrimRightWide(line.mid(index * coordinateWidth, width)));
        };
        // The key starts at column 21, behind the kind at column 20, which is read below as cell 4
        // with a width of 1.
        const QString key = TrimWide(line.mid(kindColumn + 1)).replace(u'{', u'(').replace(u'}', u')');
        links.AddSenRow(key, cell(4, 1), cell(0), cell(1), cell(2), cell(3));
    }
}

void WriteSenFile(const QString& fileName, const THotSpotLinksArray& links)
{
    TUnicodeFileWriter file(fileName, TTextEncoding::Ansi);
    for (int row = 0; row < links.GetCount(); ++row) {
        // A row that does not fit throws before Close is reached. A caller that wants to avoid
        // this asks FitsSenFile first.
        const std::optional<QString> line = SenLine(links, row);
        if (!line) {
            throw NqException(
                WideFormat(TranslateText("!!Der Hotspot %s passt nicht in das Format der Datei %s."),
                           {links.GetText(row), fileName}));
        }
        file.WriteLine(*line);
    }
    file.Close();
}

bool FitsSenFile(const THotSpotLinksArray& links)
{
    for (int row = 0; row < links.GetCount(); ++row) {
        if (!SenLine(links, row))
            return false;
    }
    return true;
}

void ReadHotspotXmlFile(const QString& fileName, THotSpotLinksArray& links)
{
    if (!SafeFileExists(fileName))
        return;
    QString error;
    std::optional<TXmlDocument> document = TXmlDocument::Parse(TSourceFile(fileName).readAll(), error);
    if (!document)
        throw NqException(TranslateText("!!Fehler in Datei:") + u' ' + fileName + u'\n' + error);
    for (const TXmlNode* element : document->root.Descendants()) {
        if (element->name != hotspotElement)
            continue;
        // A cell whose element is absent stays empty, unknown elements are passed over, and of
        // repeated ones the last counts.
        QStringList cells(THotSpotLinksArray::ColumnCount);
        for (const TXmlNode& child : element->children) {
            if (const qsizetype column = cellElements.indexOf(child.name); column >= 0)
                cells[column] = child.TextContent();
        }
        links.AddRow(cells);
    }
}

void WriteHotspotXmlFile(const QString& fileName, const THotSpotLinksArray& links)
{
    TXmlDocument document;
    document.root = TXmlNode("Hotspots");
    for (int row = 0; row < links.GetCount(); ++row) {
        TXmlNode& hotspot = document.root.AddChild(hotspotElement);
        // The column number is also the index into cellElements, so a new column needs its name
        // there at the same place. Empty cells are written too.
        for (int column = 0; column < THotSpotLinksArray::ColumnCount; ++column)
            hotspot.AddChild(cellElements[column]).SetText(links.GetCell(column, row));
    }
    WriteTextToFile(fileName, document.Save());
}
