/*
 * Keeps a printer's name and settings in an XML file, reads them back from it or from the old
 * binary form, and turns whole files into Base64 text and back. LoadPrinterSetupFile picks the
 * reader by what IsXmlFile says. Both readers return what is stored without asking whether that
 * printer is installed; CompletePrinterChoice sees to that.
 */
#include "printing/printer_setup_file.h"

#include "configuration/xml_file.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/crypt.h"

#include <QtEndian>

namespace {

const QString printerElement = "Printer";
const QString nameAttribute = "Name";
const QString setupElement = "DevMode_B64";

QByteArray ReadBytes(const QString& fileName)
{
    TSourceFile file(fileName);
    QByteArray bytes;
    for (QByteArray block; file.ReadBlock(block);)
        bytes += block;
    return bytes;
}

}  // namespace

void SavePrinterSetupFile(const TPrinterChoice& printer, const QString& fileName)
{
    TXmlDocument document;
    TXmlNode& element = document.root.AddChild(printerElement);
    // Escaped once more than XML needs: so the files are that layouts already hold.
    element.SetAttribute(nameAttribute, EncodeXmlText(printer.name));
    if (!printer.setup.isEmpty())
        element.AddChild(setupElement).SetText(EncodeBase64(printer.setup));
    WriteTextToFile(fileName, document.Save());
}

std::optional<TPrinterChoice> LoadPrinterSetupFile(const QString& fileName)
{
    if (!FileExistsNoWildcard(fileName))
        return {};
    return IsXmlFile(fileName) ? LoadPrinterSetupXml(fileName) : LoadPrinterSetupDevNames(fileName);
}

TPrinterChoice LoadPrinterSetupXml(const QString& fileName)
{
    TArvConfigXML file(fileName, {.showErrors = false});
    TPrinterChoice printer;
    // The elements may stand at whatever depth; of several with one name the last counts. A file
    // with neither gives an empty choice.
    for (const TXmlNode* element : file.Document().root.Descendants()) {
        if (element->name == printerElement)
            printer.name = DecodeXmlText(element->GetAttribute(nameAttribute));
        else if (element->name == setupElement)
            printer.setup = DecodeBase64(GetNodeText(*element).trimmed());
    }
    return printer;
}

std::optional<TPrinterChoice> LoadPrinterSetupDevNames(const QString& fileName)
{
    constexpr qsizetype lengthAt = 20;
    constexpr qsizetype namesAt = lengthAt + 4;
    const QByteArray bytes = ReadBytes(fileName);
    if (bytes.size() < namesAt)
        return {};
    // A length of 60 puts the names at bytes 24 to 83, skips four bytes and takes the setup from
    // byte 88 on. Comparing with what is left after byte 24 keeps a wrong length from reaching
    // past the end.
    const qsizetype length = qFromLittleEndian<quint32>(bytes.constData() + lengthAt);
    if (length > bytes.size() - namesAt)
        return {};
    // A file that ends with the names gives an empty setup, as mid() past the end is empty.
    return TPrinterChoice{GetDevNamesDevice(bytes.mid(namesAt, length)), bytes.mid(namesAt + length + 4)};
}

QString ReadFileAsBase64(const QString& fileName)
{
    return FileExistsNoWildcard(fileName) ? EncodeBase64(ReadBytes(fileName)) : QString();
}

void WriteBase64ToFile(const QString& text, const QString& fileName)
{
    if (!text.isEmpty() && !fileName.isEmpty())
        WriteTextToFile(fileName, DecodeBase64(text));
}
