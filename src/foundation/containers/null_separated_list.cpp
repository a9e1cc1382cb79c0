#include "foundation/containers/null_separated_list.h"

#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"

#include <string_view>

namespace {

template <typename TCharacter>
std::vector<std::basic_string_view<TCharacter>> ReadItems(const TCharacter* block)
{
    std::vector<std::basic_string_view<TCharacter>> items;
    while (block && *block) {
        if (*block != 's')
            throw NqException("Wrong Format NullBasedString");
        items.emplace_back(block + 1);
        block += items.back().size() + 2;
    }
    return items;
}

// The list without its last zero, which the buffers add.
QString JoinItems(const QStringList& texts)
{
    QString items;
    for (const QString& text : texts)
        items += u's' + TrimWideAtNul(text) + QChar();
    return texts.isEmpty() ? QString(QChar()) : items;
}

QByteArray JoinItemsInBytes(const QStringList& texts, bool isUtf8)
{
    return isUtf8 ? WideToUtf8(JoinItems(texts)) : WideToCp1252(JoinItems(texts));
}

}  // namespace

QStringList NullBasedStringToList(const char* block, bool isUtf8)
{
    QStringList texts;
    for (const std::string_view item : ReadItems(block))
        texts += isUtf8 ? Utf8ToWide(item) : Cp1252ToWide(item);
    return texts;
}

QStringList NullBasedWideStringToList(const char16_t* block)
{
    QStringList texts;
    for (const std::u16string_view item : ReadItems(block))
        texts += QStringView(item).toString();
    return texts;
}

TAnsiBuffer ListToNullBasedString(const QStringList& texts, bool isUtf8)
{
    return NewAnsiBuffer(JoinItemsInBytes(texts, isUtf8));
}

TWideBuffer WideListToNullBasedString(const QStringList& texts) { return NewWideBuffer(JoinItems(texts)); }

TWideBuffer MapToNullBasedString(const TMapStrToStr& map)
{
    QStringList texts;
    for (const auto& [key, value] : map)
        texts << key << value;
    return WideListToNullBasedString(texts);
}

bool ListToNullBasedBuffer(const QStringList& texts, char* buffer, int size, bool isUtf8)
{
    QByteArray items = JoinItemsInBytes(texts, isUtf8);
    const bool fits = items.size() < size;
    if (!fits)
        items.truncate(size < 2 ? 0 : items.lastIndexOf('\0', size - 2) + 1);
    CopyToCharBuffer(items, buffer, size);
    return fits;
}
