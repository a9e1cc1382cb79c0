#include "configuration/xml_file.h"

#include "configuration/config_file.h"
#include "configuration/node.h"
#include "foundation/checked_files.h"
#include "foundation/crypt.h"
#include "foundation/encodings.h"
#include "foundation/errors.h"
#include "foundation/file_lock.h"
#include "foundation/file_tools.h"
#include "foundation/paths.h"
#include "foundation/temporary_files.h"
#include "foundation/text.h"
#include "foundation/translation.h"
#include "foundation/user_prompts.h"

#include <QFileInfo>

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::milliseconds reloadAge = 59s;
constexpr std::chrono::milliseconds lockPatience = 120s;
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

bool CheckProjectHeader(const QString& fileName, const QByteArray& text)
{
    const QString found = TrimRightWide(Cp1252ToWide(text.left(text.indexOf('\n'))));
    if (WideCompareText(found, projectHeader) == 0)
        return true;
    const QString message = TranslateText("!!Der XML-Header ist unvollständig oder fehlt in Datei:") +
                            "\r\n%s\r\n\r\n" + TranslateText("!!Soll:") + " %s\r\n" +
                            TranslateText("!!Ist:") + " %s";
    TUserPrompts::Current().Tell(WideFormat(message, {fileName, projectHeader, found}), TPromptKind::Error);
    return false;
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
    : m_fileName(ToDiskPath(fileName)),
      m_options(options)
{
    Reload();
    if (!SafeFileExists(m_fileName))
        SaveFile();
}

TArvConfigXML::~TArvConfigXML()
{
    try {
        if (m_updateDepth > 0)
            SaveFile();
    } catch (const std::exception& error) {
        qWarning("%s could not be written: %s", qUtf8Printable(m_fileName), error.what());
    }
}

bool TArvConfigXML::IsReadOnly() const { return IsFileWriteProtected(m_fileName); }

void TArvConfigXML::Reload() const
{
    m_sinceLoad.start();
    if (!SafeFileExists(m_fileName)) {
        m_isLoaded = true;  // the document in memory is all there is, and the next change writes it
        return;
    }
    const QByteArray stored = TSourceFile(m_fileName).readAll();
    if (m_isLoaded && !m_isHandedOut && stored == m_stored)
        return;
    m_isLoaded = false;
    m_stored = stored;
    const QByteArray text = Decipher(stored, m_options.password);
    if (!text.left(40).contains("<?xml"))
        return;
    if (!IsProject(m_fileName)) {
        Load(text);
    } else if (CheckProjectHeader(m_fileName, text)) {
        const QByteArray converted = ConvertOldProject(text);
        Load(converted);
        if (converted != text && !IsReadOnly())
            Write(converted);
    }
}

void TArvConfigXML::Load(const QByteArray& text) const
{
    QString error;
    auto document = TXmlDocument::Parse(text, error);
    if (!document) {
        if (m_options.showErrors)
            TUserPrompts::Current().Tell(TranslateText("!!Fehlerinformation aus Konfigurationsdatei") +
                                             "\r\n" + error + "\r\n" + m_fileName,
                                         TPromptKind::Error);
        ThrowDamaged();
    }
    m_document = std::move(*document);
    for (const TChange& change : m_changes)
        change(m_document.root);
    m_isLoaded = true;
}

void TArvConfigXML::Write(const QByteArray& text) const
{
    KeepBackup(m_fileName);
    const QByteArray stored = Encipher(text, m_options.password);
    WriteTextToFile(m_fileName, stored);
    m_stored = stored;
}

void TArvConfigXML::ThrowDamaged() const
{
    throw NqException(TranslateText("!!Fehler in Datei:") + ' ' + QFileInfo(m_fileName).fileName());
}

TXmlDocument& TArvConfigXML::Document()
{
    if (!m_isLoaded)
        ThrowDamaged();
    m_isHandedOut = true;
    return m_document;
}

void TArvConfigXML::SaveFile()
{
    const TFileLock lock(m_fileName, lockPatience);
    if (!lock.IsLocked() && !IsReadOnly())
        throw NqException(WideFormat(
            TranslateText("!!Datei %s wird von anderer Anwendung gesperrt und kann nicht geschrieben werden"),
            {m_fileName}));
    if (!m_isHandedOut)
        Reload();
    if (!m_isLoaded)
        ThrowDamaged();
    Write(m_document.Save());
    m_changes.clear();
}

void TArvConfigXML::BeginUpdate()
{
    if (m_updateDepth == 0 && !m_isHandedOut)
        Reload();
    ++m_updateDepth;
}

void TArvConfigXML::EndUpdate()
{
    if (--m_updateDepth == 0 && (m_isHandedOut || !m_changes.empty()))
        SaveFile();
}

void TArvConfigXML::Change(const TChange& change)
{
    TUpdateGuard update(*this);
    if (!m_isLoaded)
        ThrowDamaged();
    change(m_document.root);
    m_changes.push_back(change);
    update.Commit();
}

TXmlNode* TArvConfigXML::Find(const QString& key) const
{
    if (m_isLoaded && !m_isHandedOut && m_updateDepth == 0 && m_sinceLoad.hasExpired(reloadAge.count()))
        Reload();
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
    Change([=](TXmlNode& root) { FindOrAdd(root, key).SetText(text); });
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
    CheckAttributeName(name);
    Change([=](TXmlNode& root) { FindOrAdd(root, key).SetAttribute(name, value); });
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
        Change([=](TXmlNode& root) {
            if (TXmlNode* parent = FindNode(root, path))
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

QString TArvConfigXML::FolderOfKey(const QString&) const { return QFileInfo(m_fileName).absolutePath(); }
