#include "configuration/config.h"
#include "foundation/containers/null_separated_list.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/numbers.h"
#include "plugins/api_bridge.h"
#include "plugins/plugin_loader.h"

namespace {

// TSettingsCall: one call of ApiGetConfig
class TSettingsCall
{
public:
    TSettingsCall(TArvConfig& config, int command, const char* key, char* value, char* buffer)
        : m_config(config),
          m_command(command),
          m_isUtf8(command > 100),
          m_key(Utf8ToWide(key)),
          m_value(value),
          m_buffer(buffer)
    {}

    int ReadOrWrite();  // commands that need the catalogue's files
    int AskProgram();   // all other commands

private:
    QString Decode(const char* text, bool isUtf8) const
    {
        return isUtf8 ? Utf8ToWide(text) : Cp1252ToWide(text);
    }
    QString Value() const { return Decode(m_value, m_isUtf8); }
    QStringList ValueList() const { return NullBasedStringToList(m_value, m_isUtf8); }
    int IntegerValue() const { return IsIntegerText(Value()) ? Value().toInt() : 0; }

    int PutText(const QString& text) const
    {
        const QByteArray bytes = m_isUtf8 ? WideToUtf8(text) : WideToCp1252(text);
        return m_buffer ? CopyToCharBuffer(bytes, m_buffer, ARV_LONG_TEXT) : int(bytes.size());
    }
    int Put(const QString& text) const
    {
        PutText(text);
        return 0;
    }
    int Put(bool flag) const { return Put(QString(flag ? "1" : "0")); }
    int Put(const QStringList& list) const
    {
        if (m_buffer)
            ListToNullBasedBuffer(list, m_buffer, ARV_LONG_TEXT, m_isUtf8);
        return 0;
    }

    // False for the whole catalogue or user, whose settings nobody means to delete: a name was empty.
    bool NamesSection() const { return !m_key.isEmpty() && !m_key.endsWith(u'\\'); }
    int ReadRaw() const;
    void WriteRaw() const;
    QStringList ReadAttributes() const;

    TArvConfig& m_config;
    const int m_command;
    const bool m_isUtf8;
    const QString m_key;
    char* const m_value;
    char* const m_buffer;
};

int TSettingsCall::ReadOrWrite()
{
    constexpr int utf8 = 100;
    switch (m_command) {
    case ARV_READ_STRING:
    case ARV_READ_STRING + utf8:
        return PutText(m_config.ReadString(m_key, Value()));
    case ARV_WRITE_STRING:
    case ARV_WRITE_STRING + utf8:
        m_config.WriteString(m_key, Value());
        break;
    case ARV_READ_PATH:
        return PutText(m_config.ReadPath(m_key, Value()));
    case ARV_WRITE_PATH:
        m_config.WritePath(m_key, Value());
        break;
    case ARV_READ_BOOL:
        return Put(m_config.ReadBool(m_key, TextToBool(Value())));
    case ARV_WRITE_BOOL:
        m_config.WriteBool(m_key, TextToBool(Value()));
        break;
    case ARV_READ_LEVEL_NAMES:
        return PutText(m_config.GetPartsListLevelNames().join(u'|'));
    case ARV_WRITE_CHECKSUM:
        m_config.WriteChecksum(m_key, Decode(m_value, true));
        break;
    case ARV_READ_INTEGER:
        return Put(QString::number(m_config.ReadInteger(m_key, IntegerValue())));
    case ARV_WRITE_INTEGER:
        m_config.WriteInteger(m_key, IntegerValue());
        break;
    case ARV_READ_SUB_KEYS:
    case ARV_READ_SUB_KEYS + utf8:
        return Put(m_config.ReadSubKeyNames(m_key));
    case ARV_WRITE_SUB_KEYS:
    case ARV_WRITE_SUB_KEYS + utf8:
        if (NamesSection())
            m_config.SetSubKeyNames(m_key, ValueList());
        break;
    case ARV_READ_LIST:
    case ARV_READ_LIST + utf8:
        return Put(m_config.ReadStringList(m_key));
    case ARV_WRITE_LIST:
    case ARV_WRITE_LIST + utf8:
        m_config.WriteStringList(m_key, ValueList());
        break;
    case ARV_READ_ATTRIBUTE:
    case ARV_READ_ATTRIBUTE + utf8:
        return PutText(m_config.ReadAttribute(m_key, Value()));
    case ARV_WRITE_ATTRIBUTE:
    case ARV_WRITE_ATTRIBUTE + utf8:
        m_config.WriteAttribute(m_key, Value(), Decode(m_buffer, m_isUtf8));
        break;
    case ARV_KEY_EXISTS:
        return int(m_config.KeyExists(m_key));
    case ARV_COUNT_PLUGINS:
        return m_config.Storage().GetPluginCount();
    case ARV_GET_PLUGIN_NAMES:
    case ARV_GET_PLUGIN_NAMES + utf8:
        return Put(m_config.Storage().GetPluginNames());
    case ARV_DELETE_KEY:
        if (NamesSection())
            m_config.DeleteKey(m_key);
        break;
    case ARV_IS_READ_ONLY:
        return Put(m_config.Storage().IsReadOnly(TextToBool(Value())));
    case ARV_GET_FILE_VERSION:
        return Put(FloatToTextWithDot(m_config.Storage().GetFileVersion()));
    case ARV_READ_RAW:
        return ReadRaw();
    case ARV_WRITE_RAW:
        WriteRaw();
        break;
    case ARV_READ_ATTRIBUTES:
        return Put(ReadAttributes());
    case ARV_PATH_HAS_ATTRIBUTE:
        return int(m_config.PathHasAttributeValue(m_key, Value(), Decode(m_buffer, true)));
    default:
        return 0;
    }
    if (const QString file = m_config.Storage().GetFileNameForKey(m_key); IsFileWriteProtected(file))
        LogFailure("A plug-in's setting " + m_key + " is left out, since it can't be written to " + file);
    return 0;
}

int TSettingsCall::AskProgram()
{
    switch (m_command) {
    case ARV_GET_FILE_OF_KEY:
        return Put(m_config.Storage().HasFiles() ? m_config.Storage().GetFileNameForKey(m_key) : QString());
    case ARV_END_UPDATE:
        m_config.EndUpdate();
        break;
    case ARV_BEGIN_UPDATE:
        m_config.BeginUpdate();
        break;
    case ARV_IS_HOST_MODE:
        return Put(m_config.IsHostMode());
    case ARV_GET_PROJECT_FILE:
        return Put(m_config.GetProjectFileName());
    case ARV_HAS_FILES:
        return Put(m_config.Storage().HasFiles());
    case ARV_NOTIFY_CHANGED:
        m_config.NotifyChanged();
        break;
    case ARV_GET_CHANGE_ID:
        return Put(m_config.GetChangeId());
    default:
        break;
    }
    return 0;
}

int TSettingsCall::ReadRaw() const
{
    const std::optional<TRawValue> raw = IsIntegerText(Value()) ? m_config.ReadRawData(m_key) : std::nullopt;
    if (!raw)
        return 0;
    PutText(raw->text);
    CopyToCharBuffer(QByteArray::number(valueTypeLetters[int(raw->type)].unicode()), m_value, ARV_LONG_TEXT);
    return 1;
}

void TSettingsCall::WriteRaw() const
{
    const qsizetype type =
        IsIntegerText(Value()) ? valueTypeLetters.indexOf(QChar(ushort(Value().toInt()))) : -1;
    if (type >= 0)
        m_config.WriteRawData(m_key, {TValueType(type), Decode(m_buffer, true)});
}

QStringList TSettingsCall::ReadAttributes() const
{
    QStringList lines;
    for (const TAttribute& attribute : m_config.ReadAttributes(m_key))
        lines += attribute.name + u'|' + attribute.value;
    return lines;
}

bool ReadsBuffer(int command)
{
    return command == ARV_WRITE_ATTRIBUTE || command == ARV_WRITE_ATTRIBUTE + 100 ||
           command == ARV_READ_RAW || command == ARV_WRITE_RAW || command == ARV_PATH_HAS_ATTRIBUTE;
}

}  // namespace

int ApiGetConfig(int command, const char* key, char* value, char* buffer)
{
    if (buffer && !ReadsBuffer(command))
        *buffer = 0;
    const TArvForm* form = PluginManagerOwnerForm();
    if (!form || !TPlugin::IsInWindowsThread("getConfig"))
        return 0;
    TArvConfig& config = form->GetConfig();
    TSettingsCall call(config, command, key, value, buffer);
    const int result = config.Storage().HasFiles() ? call.ReadOrWrite() : 0;
    return result + call.AskProgram();  // each command is known to one of them only
}
