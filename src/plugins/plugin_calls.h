// How values of ours pass to the functions of a plug-in. A function's parameters choose their form: QString
// becomes a 16-bit or an 8-bit text, TPluginAnswer a buffer of either kind.
#pragma once

#include "foundation/text/char_buffers.h"
#include "foundation/text/encodings.h"
#include "plugins/api/arv_plugin.h"

#include <optional>

// TPluginAnswer: a text that a plug-in writes. The buffer may hold one before; if it comes back as it was,
// the text stays whole, even when it did not fit.
class TPluginAnswer
{
public:
    enum TBytes : quint8
    {
        Ansi,
        Utf8
    };
    explicit TPluginAnswer(qsizetype size, const QString& text = {}, TBytes bytes = Ansi)
        : m_size(size),
          m_text(text),
          m_bytes(bytes)
    {}

    char16_t* WideBuffer();
    char* ByteBuffer();
    int Size() const { return int(m_size); }
    QString Text() const;

private:
    QByteArray Encoded() const { return m_bytes == Utf8 ? WideToUtf8(m_text) : WideToCp1252(m_text); }

    qsizetype m_size;
    QString m_text;
    TBytes m_bytes;
    TWideBuffer m_wide;
    TAnsiBuffer m_narrow;
};

// An empty text is a null pointer. The pointer is good as long as the text.
inline const char16_t* ToPluginText(const QString& text)
{
    return text.isEmpty() ? nullptr : reinterpret_cast<const char16_t*>(text.utf16());
}

template <typename TParameter>
struct TPluginArgument
{
    TParameter value;
    operator TParameter() const { return value; }
};

template <>
struct TPluginArgument<const char16_t*>
{
    explicit TPluginArgument(const QString& text) : text(text) {}
    explicit TPluginArgument(const TWideBuffer& list) : list(list.get()) {}
    operator const char16_t*() const { return list ? list : ToPluginText(text); }

    QString text;
    const char16_t* list = nullptr;
};

template <>
struct TPluginArgument<const char*>
{
    explicit TPluginArgument(const QString& text) : bytes(WideToCp1252(text)) {}
    operator const char*() const { return bytes.isEmpty() ? nullptr : bytes.constData(); }

    QByteArray bytes;
};

template <>
struct TPluginArgument<char16_t*>
{
    explicit TPluginArgument(TPluginAnswer& answer) : buffer(answer.WideBuffer()) {}
    explicit TPluginArgument(char16_t* block) : buffer(block) {}
    operator char16_t*() const { return buffer; }

    char16_t* buffer = nullptr;
};

template <>
struct TPluginArgument<char*>
{
    explicit TPluginArgument(TPluginAnswer& answer) : buffer(answer.ByteBuffer()) {}
    operator char*() const { return buffer; }

    char* buffer;
};

inline ArvBool ToArvBool(bool flag) { return flag ? -1 : 0; }

template <>
struct TPluginArgument<ArvBool>
{
    explicit TPluginArgument(bool flag) : flag(flag) {}
    operator ArvBool() const { return ToArvBool(flag); }

    bool flag;
};

// The answer is empty when the plug-in does not offer the function. A function without a result answers true.
template <typename TResult, typename... TParameters, typename... TArguments>
auto CallPlugin(TResult (*function)(TParameters...), TArguments&&... arguments)
{
    if constexpr (std::is_void_v<TResult>) {
        if (function)
            function(TPluginArgument<TParameters>{std::forward<TArguments>(arguments)}...);
        return function != nullptr;
    } else {
        return function ? std::optional<TResult>(
                              function(TPluginArgument<TParameters>{std::forward<TArguments>(arguments)}...))
                        : std::nullopt;
    }
}
