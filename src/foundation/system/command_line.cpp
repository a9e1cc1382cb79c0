#include "foundation/system/command_line.h"

#include "foundation/text/encodings.h"
#include "foundation/text/text.h"

#include <optional>

namespace {

std::optional<QString> FindSwitch(const QString& name, const QStringList& arguments)
{
    for (const QString& argument : arguments.mid(1)) {
        const bool isSwitch = argument.size() > 1 && (argument[0] == u'-' || argument[0] == u'/');
        if (isSwitch && WideCompareText(argument.mid(1, name.size()), name) == 0)
            return argument.mid(1 + name.size());
    }
    return std::nullopt;
}

}  // namespace

bool HasCommandLineSwitch(const QString& name)
{
    return HasSwitchInList(name, QCoreApplication::arguments());
}

bool HasSwitchInList(const QString& name, const QStringList& arguments)
{
    return FindSwitch(name, arguments).has_value();
}

QString CommandLineSwitchValue(const QString& name)
{
    return SwitchValueFromList(name, QCoreApplication::arguments());
}

QString SwitchValueFromList(const QString& name, const QStringList& arguments)
{
    return FindSwitch(name, arguments).value_or(QString());
}

QByteArray BuildParamBlock(const QStringList& arguments)
{
    QByteArray block;
    for (const QString& argument : arguments)
        if (!argument.isEmpty())  // it would end the block
            block += WideToUtf8(argument) + '\0';
    return block + QByteArray(2, '\0');
}

QString ParamBlockToText(const QByteArray& block)
{
    QString text;
    for (const QByteArray& item : block.split('\0')) {
        if (item.isEmpty())
            break;
        text += Utf8ToWide(item) + u'\t';
    }
    return text;
}
