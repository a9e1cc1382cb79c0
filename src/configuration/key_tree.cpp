/*
 * Values of all types are turned here into the few things that a derived class stores: a raw text
 * for each key, attributes and subkeys. A raw text begins with a letter for its type, and a reader
 * that finds no value or another type gives the default. Rectangles and texts in several languages
 * are spread over subkeys and attributes. Their writers hold a TUpdateGuard, so that a tree such
 * as TKeyFile saves once, when the outermost update ends. Paths are stored relative to the folder
 * of their key where possible and expanded again on reading.
 */
#include "configuration/key_tree.h"

#include "configuration/config_keys.h"
#include "foundation/containers/string_lists.h"
#include "foundation/files/moved_home.h"
#include "foundation/files/paths.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QDebug>

namespace {

// True for an empty text too, so the caller checks the length itself.
bool IsHexDigits(QStringView text)
{
    return std::all_of(text.begin(), text.end(), [](QChar c) {
        return (c >= u'0' && c <= u'9') || (c >= u'A' && c <= u'F') || (c >= u'a' && c <= u'f');
    });
}

QString EscapeListItem(const QString& item)
{
    // "#" has to go first: the other way round, the "#" of a fresh "#007C" would be escaped again.
    // "a|b#" becomes "a#007Cb#0023".
    return ReplaceAll(ReplaceAll(item, "#", "#0023"), "|", "#007C");
}

QString UnescapeListItem(QStringView item)
{
    QString text;
    for (qsizetype i = 0; i < item.size(); ++i) {
        const QStringView code = item.mid(i + 1, 4);
        // Four hexadecimal digits of any value are decoded, not just the two codes that
        // EscapeListItem writes. A "#" without them, or too near the end, stays as it is.
        if (item[i] == u'#' && code.size() == 4 && IsHexDigits(code)) {
            text += QChar(code.toUShort(nullptr, 16));
            // The loop itself steps over the "#". What was decoded isn't looked at again, so
            // "#00230041" gives "#0041" and not "A".
            i += 4;
        } else {
            text += item[i];
        }
    }
    return text;
}

void ReadSubKeyPathsInto(const IArvConfigNat& tree, const QString& key, const QString& prefix,
                         QStringList& paths)
{
    // Each key comes before those below it: "a" with a child "b" gives "a", then "a\b". The prefix
    // grows along with the key but leaves out the key where the search began.
    for (const QString& name : tree.ReadSubKeyNames(key)) {
        paths += prefix + name;
        ReadSubKeyPathsInto(tree, ChildKey(key, name), prefix + name + u'\\', paths);
    }
}

void CopyBelow(const IArvConfigNat& source, IArvConfigNat& target, const QString& key)
{
    // The attributes of the key itself are copied here, but its value is not: the caller has
    // written that already, or has chosen to keep the old one.
    for (const TAttribute& attribute : source.ReadAttributes(key))
        target.WriteAttribute(key, attribute.name, attribute.value);
    for (const QString& name : source.ReadSubKeyNames(key)) {
        const QString child = ChildKey(key, name);
        // Written even when empty, so that a key without a value exists in the target as well.
        target.WriteRaw(child, source.FindRaw(child).value_or(QString()));
        CopyBelow(source, target, child);
    }
}

// Removes "//", "." and ".." from a path. A slash at its end stays.
QString CleanPath(const QString& path)
{
    const QString clean = QDir::cleanPath(path);
    // QDir::cleanPath drops the slash at the end, which MakeRelativePath needs to compare whole
    // folder names. "/a/../b/" gives "/b/".
    return path.endsWith(u'/') && !clean.endsWith(u'/') ? clean + u'/' : clean;
}

QString RectKey(const QString& key, qsizetype index)
{
    return key + "\\Rect\\TRect" + QString::number(index);
}

}  // namespace

QString ChildKey(const QString& key, const QString& child)
{
    // The empty key is the root, and its children have no separator in front.
    return key.isEmpty() ? child : key + u'\\' + child;
}

QString JoinListItems(const QStringList& items)
{
    QStringList escaped;
    // With the letter in front, a list of one empty text is "s" and differs from an empty list.
    // "a" and "b|c" give "sa|sb#007Cc".
    for (const QString& item : items)
        escaped += u's' + EscapeListItem(item);
    return escaped.join(u'|');
}

QStringList SplitListItems(const QString& payload)
{
    QStringList items;
    // Splitting comes before unescaping, so a bar inside an item doesn't divide it. The letter in
    // front is dropped without a look at it.
    for (const QString& item : SplitString(payload, "|"))
        items += UnescapeListItem(QStringView(item).mid(1));
    return items;
}

QString IArvConfigNat::Read(const TConfigKey<QString>& setting) const
{
    return ReadString(setting.key, setting.defaultValue);
}

int IArvConfigNat::Read(const TConfigKey<int>& setting) const
{
    return ReadInteger(setting.key, setting.defaultValue);
}

double IArvConfigNat::Read(const TConfigKey<double>& setting) const
{
    return ReadFloat(setting.key, setting.defaultValue);
}

bool IArvConfigNat::Read(const TConfigKey<bool>& setting) const
{
    return ReadBool(setting.key, setting.defaultValue);
}

QStringList IArvConfigNat::Read(const TConfigKey<QStringList>& setting) const
{
    const QStringList texts = ReadStringList(setting.key);
    // A stored empty list can't be told from a missing one here: both give the default.
    return texts.isEmpty() ? setting.defaultValue : texts;
}

QString IArvConfigNat::Read(const TPathKey& setting) const
{
    return ReadPath(setting.key, setting.defaultValue);
}

void IArvConfigNat::Write(const TConfigKey<QString>& setting, const QString& text)
{
    WriteString(setting.key, text);
}

void IArvConfigNat::Write(const TConfigKey<int>& setting, int number) { WriteInteger(setting.key, number); }

void IArvConfigNat::Write(const TConfigKey<double>& setting, double number)
{
    WriteFloat(setting.key, number);
}

void IArvConfigNat::Write(const TConfigKey<bool>& setting, bool flag) { WriteBool(setting.key, flag); }

void IArvConfigNat::Write(const TConfigKey<QStringList>& setting, const QStringList& texts)
{
    WriteStringList(setting.key, texts);
}

void IArvConfigNat::Write(const TPathKey& setting, const QString& path) { WritePath(setting.key, path); }

std::optional<TRawValue> IArvConfigNat::ReadRawData(const QString& key) const
{
    const QString raw = FindRaw(key).value_or(QString());
    // The position of the letter is the number of the type, so valueTypeLetters and TValueType
    // must keep the same order. An unknown letter counts as no value.
    const qsizetype type = raw.isEmpty() ? -1 : valueTypeLetters.indexOf(raw[0]);
    return type < 0 ? std::nullopt : std::optional(TRawValue{TValueType(type), raw.mid(1)});
}

void IArvConfigNat::WriteRawData(const QString& key, const TRawValue& value)
{
    // The counterpart of ReadRawData, by the same table: a new type needs its letter at the same
    // position.
    WriteRaw(key, valueTypeLetters[int(value.type)] + value.text);
}

QString IArvConfigNat::ReadString(const QString& key, const QString& defaultValue) const
{
    const auto value = ReadRawData(key);
    return value && value->type == TValueType::Text ? value->text : defaultValue;
}

int IArvConfigNat::ReadInteger(const QString& key, int defaultValue) const
{
    const auto value = ReadRawData(key);
    // The text is checked first, because toInt gives 0 for what it can't convert, and that would
    // hide the default.
    const bool isInteger = value && value->type == TValueType::Integer && IsIntegerText(value->text);
    return isInteger ? value->text.toInt() : defaultValue;
}

bool IArvConfigNat::ReadBool(const QString& key, bool defaultValue) const
{
    const auto value = ReadRawData(key);
    // Whatever isn't exactly "False" counts as true, even an empty text.
    return value && value->type == TValueType::Boolean ? value->text != "False" : defaultValue;
}

double IArvConfigNat::ReadFloat(const QString& key, double defaultValue) const
{
    // Numbers with a fraction are kept as values of type Text, with a dot whatever the language of
    // the system. A value of type Integer is therefore not read as one.
    return TryTextToFloatWithDot(ReadString(key)).value_or(defaultValue);
}

QStringList IArvConfigNat::ReadStringList(const QString& key) const
{
    const auto value = ReadRawData(key);
    return value && value->type == TValueType::List ? SplitListItems(value->text) : QStringList();
}

void IArvConfigNat::WriteString(const QString& key, const QString& text)
{
    WriteRawData(key, {TValueType::Text, text});
}

void IArvConfigNat::WriteInteger(const QString& key, int number)
{
    WriteRawData(key, {TValueType::Integer, QString::number(number)});
}

void IArvConfigNat::WriteBool(const QString& key, bool flag)
{
    WriteRawData(key, {TValueType::Boolean, flag ? QString("True") : QString("False")});
}

void IArvConfigNat::WriteFloat(const QString& key, double number)
{
    WriteString(key, FloatToTextWithDot(number));
}

void IArvConfigNat::WriteStringList(const QString& key, const QStringList& texts)
{
    WriteRawData(key, {TValueType::List, JoinListItems(texts)});
}

TConfigFont IArvConfigNat::ReadFont(const QString& key, const TConfigFont& defaultFont) const
{
    // Each part falls back on its own, so a font stored in part is completed from the default one.
    const QString fontKey = ChildKey(key, "TFont");
    TConfigFont font;
    font.charSet = ReadInteger(fontKey + "\\CharSet", defaultFont.charSet);
    font.color = ReadString(fontKey + "\\Color", defaultFont.color);
    font.name = ReadString(fontKey + "\\Name", defaultFont.name);
    font.pitch = ReadInteger(fontKey + "\\Pitch", defaultFont.pitch);
    font.size = ReadInteger(fontKey + "\\Size", defaultFont.size);
    font.style = ReadInteger(fontKey + "\\Style", defaultFont.style);
    return font;
}

void IArvConfigNat::WriteFont(const QString& key, const TConfigFont& font)
{
    const QString fontKey = ChildKey(key, "TFont");
    WriteInteger(fontKey + "\\CharSet", font.charSet);
    WriteString(fontKey + "\\Color", font.color);
    WriteString(fontKey + "\\Name", font.name);
    WriteInteger(fontKey + "\\Pitch", font.pitch);
    WriteInteger(fontKey + "\\Size", font.size);
    WriteInteger(fontKey + "\\Style", font.style);
}

std::optional<TConfigRect> IArvConfigNat::ReadRect(const QString& key) const
{
    const QList<TConfigRect> rects = ReadRects(key);
    // Further rectangles under the key are ignored here, and WriteRect removes them.
    return rects.isEmpty() ? std::nullopt : std::optional(rects.first());
}

void IArvConfigNat::WriteRect(const QString& key, const TConfigRect& rect) { WriteRects(key, {rect}); }

QList<TConfigRect> IArvConfigNat::ReadRects(const QString& key) const
{
    QList<TConfigRect> rects;
    // "Count" is the last index, so 2 stands for three rectangles and a missing one, read as -1,
    // for none. The loop also ends at the first gap, so that a count that is too high gives no
    // empty rectangles.
    const int last = ReadAttributeInt(ChildKey(key, "Rect"), "Count", -1);
    for (int i = 0; i <= last && KeyExists(RectKey(key, i)); ++i) {
        const QString rectKey = RectKey(key, i);
        rects += {ReadAttributeInt(rectKey, "Left"), ReadAttributeInt(rectKey, "Top"),
                  ReadAttributeInt(rectKey, "Right"), ReadAttributeInt(rectKey, "Bottom")};
    }
    return rects;
}

void IArvConfigNat::WriteRects(const QString& key, const QList<TConfigRect>& rects)
{
    TUpdateGuard update(*this);
    // Deleted first, or a shorter list would leave the rectangles at the end of a longer one
    // behind.
    DeleteKey(ChildKey(key, "Rect"));
    WriteAttributeInt(ChildKey(key, "Rect"), "Count", int(rects.size()) - 1);  // the last index
    for (qsizetype i = 0; i < rects.size(); ++i) {
        const QString rectKey = RectKey(key, i);
        WriteAttributeInt(rectKey, "Top", rects[i].top);
        WriteAttributeInt(rectKey, "Left", rects[i].left);
        WriteAttributeInt(rectKey, "Right", rects[i].right);
        WriteAttributeInt(rectKey, "Bottom", rects[i].bottom);
    }
    // An explicit end lets a failure to write reach the caller. Left to the destructor of the
    // guard, it would only be logged.
    update.Commit();
}

QString IArvConfigNat::ReadPath(const QString& key, const QString& defaultPath) const
{
    // The default is expanded like a stored path, so a relative one also starts from the folder of
    // the key.
    return ExpandPath(key, ReadString(key, defaultPath));
}

QStringList IArvConfigNat::ReadPathList(const QString& key) const
{
    QStringList paths = ReadStringList(key);
    for (QString& path : paths)
        path = ExpandPath(key, path);
    return paths;
}

void IArvConfigNat::WritePath(const QString& key, const QString& path)
{
    WriteString(key, MakeRelativePath(key, path));
}

void IArvConfigNat::WritePathList(const QString& key, const QStringList& paths)
{
    QStringList stored;
    for (const QString& path : paths)
        stored += MakeRelativePath(key, path);
    WriteStringList(key, stored);
}

QString IArvConfigNat::ExpandPath(const QString& key, const QString& storedPath) const
{
    // An empty path must stay out of the first branch, which would turn "not set" into the folder
    // itself. In the folder "/cat", "logo.bmp" becomes "/cat/logo.bmp".
    const bool isRelative = !storedPath.isEmpty() && !IsAbsolutePath(storedPath);
    return isRelative ? FolderOfKey(key) + '/' + ToNativePath(storedPath)
                      : InPresentHome(ToNativePath(storedPath));
}

QString IArvConfigNat::MakeRelativePath(const QString& key, const QString& path) const
{
    // A relative path is taken as already relative to the folder of the key, not to the working
    // directory.
    if (!IsAbsolutePath(path))
        return ToStoredPath(path);
    const QString native = CleanPath(ToNativePath(path));
    // The slash at the end keeps "/cat2/a.bmp" from passing as a file in "/cat". Both sides are
    // cleaned, so "/cat/x/../a.bmp" is found there too and is stored as "a.bmp".
    const QString folder = CleanPath(FolderOfKey(key) + '/');
    const QString rest = native.mid(folder.size());
    // A rest that looks absolute would not be joined to the folder again by ExpandPath, so the
    // full path is stored then.
    return ToStoredPath(native.startsWith(folder) && !IsAbsolutePath(rest) ? rest : native);
}

TArvMultiSprache IArvConfigNat::ReadMultiSprache(const QString& key, const QString& textId) const
{
    // The translations come first and the stored texts replace them, language by language. A
    // language without a subkey keeps its translation.
    TArvMultiSprache texts = FillWithTranslations(textId);
    const QString kind = ReadAttribute(key, "NqSP");
    texts.isFile = kind == "FILE";
    const auto read = [&](const QString& textKey) {
        return texts.isFile ? ReadPath(textKey) : ReadString(textKey);
    };
    const QStringList languages = ReadSubKeyNames(key);
    for (const QString& language : languages)
        texts.SetText(language, read(ChildKey(key, language)));
    // Once it was written in languages, a single text from before no longer counts.
    if (kind.isEmpty() && languages.isEmpty() && !ReadString(key).isEmpty())
        for (const QString& language : Read(keys::ViewerLanguages))
            texts.SetText(language, read(key));
    return texts;
}

TArvMultiSprache IArvConfigNat::FillWithTranslations(const QString& textId) const
{
    TArvMultiSprache texts;
    if (!textId.isEmpty())
        for (const QString& language : Read(keys::ViewerLanguages))
            texts.SetText(language, TranslateText(textId, language));
    return texts;
}

void IArvConfigNat::WriteMultiSprache(const QString& key, const TArvMultiSprache& texts)
{
    TUpdateGuard update(*this);
    // Languages that are gone from the texts, or empty now, must not stay behind. The key's own
    // value is left alone.
    ClearSubKeys(key);
    // Written even when there are no texts at all: ReadMultiSprache then no longer falls back to
    // the key's own value.
    WriteAttribute(key, "NqSP", texts.isFile ? QString("FILE") : QString("ML"));
    for (const QString& language : texts.GetLanguages()) {
        const QString text = texts.GetText(language);
        // An empty text gets no subkey, so on reading a translation can take its place.
        if (text.isEmpty())
            continue;
        if (texts.isFile)
            WritePath(ChildKey(key, language), text);
        else
            WriteString(ChildKey(key, language), text);
    }
    update.Commit();
}

QString IArvConfigNat::ReadAttribute(const QString& key, const QString& name) const
{
    // A missing attribute and an empty one look the same from here on. Who must tell them apart
    // calls FindAttribute.
    return FindAttribute(key, name).value_or(QString());
}

int IArvConfigNat::ReadAttributeInt(const QString& key, const QString& name, int defaultValue) const
{
    const QString text = ReadAttribute(key, name);
    return IsIntegerText(text) ? text.toInt() : defaultValue;
}

bool IArvConfigNat::ReadAttributeBool(const QString& key, const QString& name, bool defaultValue) const
{
    const QString text = ReadAttribute(key, name);
    // Only a missing or empty attribute gives the default; any other text is left to TextToBool.
    return text.isEmpty() ? defaultValue : TextToBool(text);
}

double IArvConfigNat::ReadAttributeFloat(const QString& key, const QString& name, double defaultValue) const
{
    return TryTextToFloatWithDot(ReadAttribute(key, name)).value_or(defaultValue);
}

void IArvConfigNat::WriteAttributeInt(const QString& key, const QString& name, int number)
{
    WriteAttribute(key, name, QString::number(number));
}

void IArvConfigNat::WriteAttributeBool(const QString& key, const QString& name, bool flag)
{
    WriteAttribute(key, name, BoolToText(flag));
}

void IArvConfigNat::WriteAttributeFloat(const QString& key, const QString& name, double number)
{
    WriteAttribute(key, name, FloatToTextWithDot(number));
}

QStringList IArvConfigNat::ReadSubKeyPaths(const QString& key) const
{
    QStringList paths;
    ReadSubKeyPathsInto(*this, key, {}, paths);
    return paths;
}

void IArvConfigNat::SetSubKeyNames(const QString& key, const QStringList& names)
{
    TUpdateGuard update(*this);
    // Taken before the changes, so that both loops compare with the old state. With "a" and "b"
    // present, the names "b" and "c" add "c" and delete "a", while "b" keeps its value and what
    // lies below it.
    const QStringList present = ReadSubKeyNames(key);
    for (const QString& name : names)
        if (!present.contains(name))
            WriteRaw(ChildKey(key, name), {});
    for (const QString& name : present)
        if (!names.contains(name))
            DeleteKey(ChildKey(key, name));
    update.Commit();
}

void IArvConfigNat::ClearSubKeys(const QString& key) { SetSubKeyNames(key, {}); }

void IArvConfigNat::CopyKeyFrom(const IArvConfigNat& source, const QString& key)
{
    TUpdateGuard update(*this);
    // The source has to be another tree: in the same one, the subkeys would be gone before they
    // were copied.
    ClearSubKeys(key);
    const QString raw = source.FindRaw(key).value_or(QString());
    // A source without a value leaves the present one in place, and attributes that the source
    // lacks stay too.
    if (!raw.isEmpty())
        WriteRaw(key, raw);
    CopyBelow(source, *this, key);
    update.Commit();
}

// When BeginUpdate throws, the guard was never built and its destructor doesn't run. TKeyFile
// raises its depth only after its checks, so nothing is left open then.
TUpdateGuard::TUpdateGuard(IArvConfigNat& tree) : m_tree(&tree) { tree.BeginUpdate(); }

TUpdateGuard::~TUpdateGuard()
{
    if (!m_tree)
        return;
    try {
        // Reached without a Commit, as when an exception leaves the scope. The update is ended,
        // not undone: what was changed so far may be written. An exception must not leave a
        // destructor, so it goes to the log.
        m_tree->EndUpdate();
    } catch (const std::exception& error) {
        LogFailure("The configuration could not be written", error);
    }
}

// The pointer is cleared before the call, so if EndUpdate throws, the destructor doesn't end the
// update a second time. To be called once at most, since there is no tree afterwards.
void TUpdateGuard::Commit() { std::exchange(m_tree, nullptr)->EndUpdate(); }
