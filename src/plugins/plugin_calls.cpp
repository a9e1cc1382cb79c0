/*
 * Lends a plug-in a buffer that already holds the current text, and reads afterwards what stands
 * in it. If neither WideBuffer nor ByteBuffer was called, Text gives the original text.
 */
#include "plugins/plugin_calls.h"

char16_t* TPluginAnswer::WideBuffer()
{
    m_wide = AllocWideBuffer(m_size);
    CopyWideToBuffer(m_text, m_wide.get(), Size());
    return m_wide.get();
}

char* TPluginAnswer::ByteBuffer()
{
    m_narrow =
        NewAnsiBuffer(QByteArray(m_size, '\0'));  // with a zero behind what a plug-in fills to the brim
    CopyToCharBuffer(Encoded(), m_narrow.get(), Size());
    return m_narrow.get();
}

QString TPluginAnswer::Text() const
{
    // A buffer left unchanged gives back the whole original: with a size of 4, abcdef stands there
    // as abc, yet abcdef is returned.
    if (m_wide) {
        const QStringView answer(m_wide.get());
        return answer == QStringView(m_text).left(m_size - 1) ? m_text : answer.toString();
    }
    if (!m_narrow)
        return m_text;
    // Comparing the encoded form also keeps characters that the code page cannot hold, as long as
    // the plug-in changed nothing.
    const QByteArrayView answer(m_narrow.get());
    if (answer == Encoded().left(m_size - 1))
        return m_text;
    return m_bytes == Utf8 ? Utf8ToWide(answer) : Cp1252ToWide(answer);
}
