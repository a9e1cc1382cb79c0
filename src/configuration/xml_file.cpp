#include "configuration/xml_file.h"

#include "configuration/node.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/crypt.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QFileInfo>

namespace {

const QString projectHeader = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";

QByteArray Encipher(const QByteArray& text, const QString& password)
{
    return password.isEmpty() ? text : EncryptWithPassword(text, password);
}

// Empty when it is damaged.
QByteArray Decipher(const QByteArray& stored, const QString& password)
{
    return password.isEmpty() ? stored : DecryptWithPassword(stored, password).value_or(QByteArray());
}

bool IsProject(const QString& fileName) { return QFileInfo(fileName).fileName().toUpper() == "ARV.NQK"; }

// Empty when nothing is wrong with it.
QString ExplainProjectHeader(const QString& fileName, const QByteArray& text)
{
    const QString found = TrimRightWide(Cp1252ToWide(text.left(text.indexOf('\n'))));
    if (WideCompareText(found, projectHeader) == 0)
        return {};
    const QString message = TranslateText("!!Der XML-Header ist unvollständig oder fehlt in Datei:") +
                            "\r\n%s\r\n\r\n" + TranslateText("!!Soll:") + " %s\r\n" +
                            TranslateText("!!Ist:") + " %s";
    return WideFormat(message, {fileName, projectHeader, found});
}

// Old programs wrote projects in Windows-1252, whatever the header says. Their root has no version.
QByteArray ConvertOldProject(const QByteArray& text)
{
    QByteArrayList lines = text.split('\n');
    if (lines.value(1).contains("Version"))
        return text;
    for (QByteArray& line : lines)
        if (WideToUtf8(Utf8ToWide(line)) != line)
            line = WideToUtf8(Cp1252ToWide(line));
    return lines.join('\n');
}

QStringList SplitKey(QString key) { return key.replace(u'/', u'\\').split(u'\\', Qt::SkipEmptyParts); }

TXmlNode* FindNode(TXmlNode& root, const QStringList& path)
{
    TXmlNode* node = &root;
    for (const QString& name : path)
        node = node ? node->FindChild(name) : nullptr;
    return node;
}

TXmlNode& FindOrAdd(TXmlNode& root, const QString& key)
{
    TXmlNode* node = &root;
    for (const QString& name : SplitKey(key)) {
        TXmlNode* child = node->FindChild(name);
        node = child ? child : &node->AddChild(name);
    }
    return *node;
}

}  // namespace

TArvConfigXML::TArvConfigXML(const QString& fileName, const TXmlFileOptions& options)
    : TKeyFile(fileName),
      m_options(options)
{
    Reload();
    if (!SafeFileExists(FileName()) || (m_isOldProject && !IsReadOnly()))
        Save();
}

std::optional<TKeyFile::TFault> TArvConfigXML::Load(const QByteArray& stored) const
{
    const QByteArray text = Decipher(stored, m_options.password);
    if (!text.left(40).contains("<?xml"))
        return TFault{TFault::Foreign};
    const bool isProject = IsProject(FileName());
    if (const QString wrong = isProject ? ExplainProjectHeader(FileName(), text) : QString();
        !wrong.isEmpty())
        return TFault{TFault::Foreign, wrong};
    const QByteArray converted = isProject ? ConvertOldProject(text) : text;
    QString error;
    auto document = TXmlDocument::Parse(converted, error);
    if (!document)
        return TFault{TFault::Damaged,
                      m_options.showErrors ? QString(error + "\r\n" + FileName()) : QString()};
    m_document = std::move(*document);
    m_isOldProject = converted != text;
    return std::nullopt;
}

QByteArray TArvConfigXML::Store() const { return Encipher(m_document.Save(), m_options.password); }

TXmlDocument& TArvConfigXML::Document()
{
    ThrowOnFault();
    HandOut();
    return m_document;
}

TXmlNode* TArvConfigXML::Find(const QString& key) const
{
    BeforeReading();
    return FindNode(m_document.root, SplitKey(key));
}

std::optional<QString> TArvConfigXML::FindRaw(const QString& key) const
{
    const TXmlNode* node = Find(key);
    if (!node)
        return std::nullopt;
    const QString text = TrimWide(GetNodeText(*node));
    return m_options.isTyped || text.isEmpty() ? text : u's' + text;
}

void TArvConfigXML::WriteRaw(const QString& key, const QString& raw)
{
    CheckKey(SplitKey(key).join(u'\\'));
    const QString text = m_options.isTyped ? raw : raw.mid(1);
    Change([=, this] { FindOrAdd(m_document.root, key).SetText(text); });
}

std::optional<QString> TArvConfigXML::FindAttribute(const QString& key, const QString& name) const
{
    const TXmlNode* node = Find(key);
    return node ? node->FindAttribute(name) : std::nullopt;
}

QList<TAttribute> TArvConfigXML::ReadAttributes(const QString& key) const
{
    const TXmlNode* node = Find(key);
    return node ? node->attributes : QList<TAttribute>();
}

void TArvConfigXML::WriteAttribute(const QString& key, const QString& name, const QString& value)
{
    CheckKey(SplitKey(key).join(u'\\'));
    CheckAttribute(ReadAttributes(key), name);
    Change([=, this] { FindOrAdd(m_document.root, key).SetAttribute(name, value); });
}

bool TArvConfigXML::KeyExists(const QString& key) const { return Find(key) != nullptr; }

QStringList TArvConfigXML::ReadSubKeyNames(const QString& key) const
{
    QStringList names;
    if (const TXmlNode* node = Find(key == m_document.root.name ? QString() : key))
        for (const TXmlNode& child : node->children)
            if (child.kind == TXmlNode::Element)
                names += child.name;
    return names;
}

void TArvConfigXML::DeleteKey(const QString& key)
{
    QStringList path = SplitKey(key);
    if (path.isEmpty())
        return;
    const QString name = path.takeLast();
    TUpdateGuard update(*this);  // others may just have made the key
    if (KeyExists(key))
        Change([=, this] {
            if (TXmlNode* parent = FindNode(m_document.root, path))
                parent->RemoveChild(name);
        });
    update.Commit();
}

void TArvConfigXML::ClearValue(const QString& key)
{
    TUpdateGuard update(*this);
    if (KeyExists(key))
        WriteRaw(key, {});
    update.Commit();
}

bool TArvConfigXML::PathHasAttributeValue(const QString& key, const QString& name, const QString& value) const
{
    QStringList path = SplitKey(key);
    const TXmlNode* node = Find({});
    while (node && node->FindAttribute(name) != value)
        node = path.isEmpty() ? nullptr : node->FindChild(path.takeFirst());
    return node != nullptr;
}
