/*
 * Keeps the content of a configuration file as a tree in memory and answers all reads from it.
 * Reads reach the tree through FreshTree, which calls BeforeReading first. Writes call
 * BeforeChanging, return early when nothing would differ, and hand the actual edit to Change as a
 * function. Load and Store turn the stored bytes into the tree and back for the base class.
 */
#include "configuration/config_file.h"

#include "foundation/system/message_pump.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/text.h"

#include <QCoreApplication>

TArvConfigXMLFast::TArvConfigXMLFast(const QString& fileName) : TKeyFile(fileName)
{
    // Set before Reload, because a Load that succeeds replaces the whole tree, this attribute
    // included. So 1.1 holds only while nothing has been loaded, and a loaded file without the
    // attribute counts as 1.0 in GetVersion.
    m_tree.Root().SetAttribute("Version", "1.1");
    Reload();
}

std::optional<TKeyFile::TFault> TArvConfigXMLFast::Load(const QByteArray& stored) const
{
    QString error;
    // Parsed into a tree of its own, so that damaged content leaves m_tree as it was.
    auto tree = TNqKConnector::Parse(stored, error);
    if (!tree)
        return TFault{TFault::Damaged, error + "\r\n" + FileName()};
    m_tree = std::move(*tree);
    return std::nullopt;
}

void TArvConfigXMLFast::FileStaysAway() const
{
    // QCoreApplication::exit only tells a running event loop to end and then returns. It does
    // nothing while no loop runs, so it must be called from within one.
    CallAfterThisMessage([] {
        TUserPrompts::Current().Tell("!!Katalogprojekt nicht lesbar! Anwendung wird beendet",
                                     TPromptKind::Error);
        QCoreApplication::exit(1);
    });
}

const TNqKConnector& TArvConfigXMLFast::FreshTree() const
{
    BeforeReading();
    return m_tree;
}

double TArvConfigXMLFast::GetVersion() const { return ReadAttributeFloat({}, "Version", 1.0); }

void TArvConfigXMLFast::SetVersion(double version) { WriteAttributeFloat({}, "Version", version); }

void TArvConfigXMLFast::SetProgVersion(const QString& version) { WriteAttribute({}, "ProgVersion", version); }

QStringList TArvConfigXMLFast::CollectMultiLanguageTexts() const
{
    const QStringList languages = ReadStringList("VIEWER\\LANGUAGES");
    QStringList lines;
    for (const QString& key : ReadSubKeyPaths({})) {
        if (ReadAttribute(key, "NqSP") != "ML")
            continue;
        // Each marked key gives one line for each language: with DE and EN, two lines, even when
        // one text is empty.
        for (const QString& language : languages)
            lines += JoinThreeWithTab(key, language, ReadString(ChildKey(key, language)));
    }
    return lines;
}

std::optional<QString> TArvConfigXMLFast::FindRaw(const QString& key) const
{
    const TNqKNodeElement* node = FreshTree().FindNode(key);
    // No value means that the key is absent; a key without text gives an empty string.
    return node ? std::optional(TrimWide(node->text)) : std::nullopt;
}

void TArvConfigXMLFast::WriteRaw(const QString& key, const QString& raw)
{
    BeforeChanging();
    // Done before the comparison, so that text differing only in its line breaks doesn't count as
    // a change.
    const QString text = NormalizeLineBreaks(raw);
    const TNqKNodeElement* node = m_tree.FindNode(key);
    // A missing key never counts as equal, so writing an empty text still creates it.
    if (node && node->text == text)
        return;
    CheckKey(key);
    // Key and text are captured by value and the node is looked up anew, so the edit doesn't
    // depend on the pointer found above.
    Change([=, this] { m_tree.FindOrCreateNode(key).text = text; });
}

std::optional<QString> TArvConfigXMLFast::FindAttribute(const QString& key, const QString& name) const
{
    const TNqKNodeElement* node = FreshTree().FindNode(key);
    const TAttribute* attribute = node ? node->FindAttribute(name) : nullptr;
    return attribute ? std::optional(attribute->value) : std::nullopt;
}

QList<TAttribute> TArvConfigXMLFast::ReadAttributes(const QString& key) const
{
    const TNqKNodeElement* node = FreshTree().FindNode(key);
    return node ? node->attributes : QList<TAttribute>();
}

void TArvConfigXMLFast::WriteAttribute(const QString& key, const QString& name, const QString& value)
{
    BeforeChanging();
    // An absent attribute differs from an empty one, so an empty value is written the first time.
    if (FindAttribute(key, name) == value)
        return;
    CheckKey(key);
    CheckAttribute(ReadAttributes(key), name);
    Change([=, this] { m_tree.FindOrCreateNode(key).SetAttribute(name, value); });
}

bool TArvConfigXMLFast::KeyExists(const QString& key) const { return FreshTree().FindNode(key) != nullptr; }

QStringList TArvConfigXMLFast::ReadSubKeyNames(const QString& key) const
{
    QStringList names;
    if (const TNqKNodeElement* node = FreshTree().FindNode(key))
        for (const auto& child : node->Children())
            names += child->Name();
    return names;
}

void TArvConfigXMLFast::DeleteKey(const QString& key)
{
    BeforeChanging();
    // The empty key is the root, which must stay.
    if (!key.isEmpty() && KeyExists(key))
        Change([=, this] { m_tree.DeleteNode(key); });
}

void TArvConfigXMLFast::ClearValue(const QString& key)
{
    BeforeChanging();
    // WriteRaw would create a missing key. Only the text is emptied; attributes and subkeys
    // remain.
    if (KeyExists(key))
        WriteRaw(key, {});
}

bool TArvConfigXMLFast::PathHasAttributeValue(const QString& key, const QString& name,
                                              const QString& value) const
{
    return FreshTree().PathHasAttributeValue(key, name, value);
}
