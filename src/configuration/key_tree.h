// IArvConfigNat: a tree of configuration keys with typed values, whatever it is kept in. A file, the mounted
// files of a catalogue and the configuration object with its variants all read and write alike.
#pragma once

#include "foundation/text/multi_language_text.h"

#include <QString>
#include <QStringList>
#include <optional>

// A key is the path of its element from the root, joined by "\": "DATABASE\Doku\PDFPath". The empty key is
// the root. A stored value is a type letter and its payload; a read of another type gives the default.
enum class TValueType
{
    Text = 0,
    Integer = 1,
    Boolean = 2,
    List = 3
};

inline const QString valueTypeLetters = "sibl";  // in the order of TValueType

struct TRawValue
{
    TValueType type = TValueType::Text;
    QString text;  // without the type letter

    bool operator==(const TRawValue&) const = default;
};

struct TAttribute
{
    QString name;
    QString value;

    bool operator==(const TAttribute&) const = default;
};

// How deep the elements of a settings file may be nested: walking the tree takes stack for each level.
inline constexpr size_t deepestLevel = 1000;

struct TConfigRect
{
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    bool operator==(const TConfigRect&) const = default;
};

struct TConfigFont
{
    enum TStyle
    {
        Bold = 1,
        Italic = 2,
        Underline = 4,
        StrikeOut = 8
    };

    int charSet = 1;
    QString color = "clBlack";  // a colour name, or "$" and eight hexadecimal digits
    QString name = "Arial";
    int pitch = 0;
    int size = 8;
    int style = 0;

    bool operator==(const TConfigFont&) const = default;
};

// A setting of one type, and its value while none is stored. Each is declared once, in config_keys.h.
template <typename TValue>
struct TConfigKey
{
    QString key;
    TValue defaultValue = {};
};

struct TPathKey  // the same for a file or a folder
{
    QString key;
    QString defaultValue = {};
};

// The operations on several elements or files are virtual: a tree that keeps a key elsewhere does so for all
// of them together.
class IArvConfigNat
{
public:
    virtual ~IArvConfigNat() = default;

    QString Read(const TConfigKey<QString>& setting) const;
    int Read(const TConfigKey<int>& setting) const;
    double Read(const TConfigKey<double>& setting) const;
    bool Read(const TConfigKey<bool>& setting) const;
    QStringList Read(const TConfigKey<QStringList>& setting) const;  // an empty list gives the default too
    QString Read(const TPathKey& setting) const;

    void Write(const TConfigKey<QString>& setting, const QString& text);
    void Write(const TConfigKey<int>& setting, int number);
    void Write(const TConfigKey<double>& setting, double number);
    void Write(const TConfigKey<bool>& setting, bool flag);
    void Write(const TConfigKey<QStringList>& setting, const QStringList& texts);
    void Write(const TPathKey& setting, const QString& path);

    // Values. Leading and trailing characters up to the blank are not kept, apart from leading ones of a
    // text.
    QString ReadString(const QString& key, const QString& defaultValue = {}) const;
    int ReadInteger(const QString& key, int defaultValue = 0) const;
    bool ReadBool(const QString& key, bool defaultValue = false) const;
    double ReadFloat(const QString& key, double defaultValue = 0) const;
    QStringList ReadStringList(const QString& key) const;
    std::optional<TRawValue> ReadRawData(const QString& key) const;  // none when empty or of no known type
    TConfigFont ReadFont(const QString& key, const TConfigFont& defaultFont = {}) const;
    std::optional<TConfigRect> ReadRect(const QString& key) const;
    QList<TConfigRect> ReadRects(const QString& key) const;

    void WriteString(const QString& key, const QString& text);
    void WriteInteger(const QString& key, int number);
    void WriteBool(const QString& key, bool flag);
    void WriteFloat(const QString& key, double number);
    void WriteStringList(const QString& key, const QStringList& texts);
    void WriteRawData(const QString& key, const TRawValue& value);
    virtual void WriteFont(const QString& key, const TConfigFont& font);
    void WriteRect(const QString& key, const TConfigRect& rect);
    virtual void WriteRects(const QString& key, const QList<TConfigRect>& rects);

    // Files and folders: below the catalogue's folder they are stored relative to it. Native paths here.
    virtual QString ReadPath(const QString& key, const QString& defaultPath = {}) const;
    virtual QStringList ReadPathList(const QString& key) const;
    virtual void WritePath(const QString& key, const QString& path);
    virtual void WritePathList(const QString& key, const QStringList& paths);
    QString ExpandPath(const QString& key, const QString& storedPath) const;
    QString MakeRelativePath(const QString& key, const QString& path) const;  // as it is stored

    // One text in several languages. A key that holds a single text has it in every language of the viewer.
    // Languages without a stored text take the translation of the "!!" text, if one is given.
    TArvMultiSprache ReadMultiSprache(const QString& key, const QString& textId = {}) const;
    TArvMultiSprache FillWithTranslations(const QString& textId) const;  // in the viewer's languages
    void WriteMultiSprache(const QString& key, const TArvMultiSprache& texts);

    // Attributes are plain texts without a type letter.
    QString ReadAttribute(const QString& key, const QString& name) const;
    int ReadAttributeInt(const QString& key, const QString& name, int defaultValue = 0) const;
    bool ReadAttributeBool(const QString& key, const QString& name, bool defaultValue = false) const;
    double ReadAttributeFloat(const QString& key, const QString& name, double defaultValue = 0) const;
    void WriteAttributeInt(const QString& key, const QString& name, int number);
    void WriteAttributeBool(const QString& key, const QString& name, bool flag);
    void WriteAttributeFloat(const QString& key, const QString& name, double number);

    QStringList ReadSubKeyPaths(const QString& key) const;  // all descendants, each before its own
    // Makes these the only children; those that are there keep what they hold.
    virtual void SetSubKeyNames(const QString& key, const QStringList& names);
    void ClearSubKeys(const QString& key);
    // Replaces the key's children by those of the source and takes over its value and attributes.
    void CopyKeyFrom(const IArvConfigNat& source, const QString& key);

    // The operations that each kind of tree implements; all others are built on these.
    virtual std::optional<QString>
    FindRaw(const QString& key) const = 0;  // trimmed; none when the key is absent
    virtual void WriteRaw(const QString& key, const QString& raw) = 0;
    virtual std::optional<QString> FindAttribute(const QString& key, const QString& name) const = 0;
    virtual QList<TAttribute> ReadAttributes(const QString& key) const = 0;
    virtual void WriteAttribute(const QString& key, const QString& name, const QString& value) = 0;
    virtual bool KeyExists(const QString& key) const = 0;
    virtual QStringList ReadSubKeyNames(const QString& key) const = 0;
    virtual void DeleteKey(const QString& key) = 0;
    virtual void ClearValue(const QString& key) = 0;  // children stay
    // True when an element on the key's path, as far as it exists, carries the attribute with exactly this
    // value.
    virtual bool PathHasAttributeValue(const QString& key, const QString& name,
                                       const QString& value) const = 0;

    virtual QString FolderOfKey(const QString& key) const = 0;  // where relative paths begin

    // Changes between them are written once, at the end. Use TUpdateGuard.
    virtual void BeginUpdate() = 0;
    virtual void EndUpdate() = 0;
};

// TUpdateGuard: one batch of changes. Commit writes them and lets errors out; without it, the destructor
// writes what there is and logs an error.
class TUpdateGuard
{
public:
    explicit TUpdateGuard(IArvConfigNat& tree);
    ~TUpdateGuard();
    TUpdateGuard(const TUpdateGuard&) = delete;
    TUpdateGuard& operator=(const TUpdateGuard&) = delete;

    void Commit();

private:
    IArvConfigNat* m_tree;
};

// The escaped items of a list value, without the type letter.
QString JoinListItems(const QStringList& items);
QStringList SplitListItems(const QString& payload);

QString ChildKey(const QString& key, const QString& child);  // the child's path, also below the root
