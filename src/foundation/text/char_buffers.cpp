/*
 * Allocates zero-filled buffers and copies texts into them or into buffers of the caller. Alloc
 * and CopyText do the work for narrow and wide characters alike. The public functions choose the
 * character type and the spare room.
 */
#include "foundation/text/char_buffers.h"

#include <algorithm>
#include <cstring>

namespace {

template <typename TCharacter>
std::unique_ptr<TCharacter[], TFreeBuffer> Alloc(qsizetype size)
{
    // The zeros from calloc end the texts, as the New functions copy only the characters.
    // q_check_ptr lets no null buffer through.
    void* memory = std::calloc(size_t(size), sizeof(TCharacter));
    return std::unique_ptr<TCharacter[], TFreeBuffer>(static_cast<TCharacter*>(q_check_ptr(memory)));
}

template <typename TCharacter>
int CopyText(const TCharacter* text, qsizetype length, TCharacter* buffer, int size)
{
    if (!buffer || size <= 0)
        return 0;
    // One place is kept for the zero: 5 characters for a buffer of 4 write 3 and return 3.
    const int count = int(std::min<qsizetype>(length, size - 1));
    std::copy_n(text, count, buffer);
    buffer[count] = 0;
    return count;
}

}  // namespace

TWideBuffer AllocWideBuffer(qsizetype size) { return Alloc<char16_t>(size + 2); }

TWideBuffer NewWideBuffer(QStringView text)
{
    TWideBuffer buffer = AllocWideBuffer(text.size());
    std::copy_n(text.utf16(), text.size(), buffer.get());
    return buffer;
}

TAnsiBuffer NewAnsiBuffer(QByteArrayView text)
{
    TAnsiBuffer buffer = Alloc<char>(text.size() + 1);
    std::copy_n(text.data(), text.size(), buffer.get());
    return buffer;
}

void FreeWideBuffer(char16_t* buffer) { TFreeBuffer()(buffer); }

int CopyToCharBuffer(QByteArrayView text, char* buffer, int size)
{
    return CopyText(text.data(), text.size(), buffer, size);
}

int CopyWideToBuffer(QStringView text, char16_t* buffer, int size)
{
    return CopyText(text.utf16(), text.size(), buffer, size);
}

// The source must end with a zero, as its length is found by scanning; the size limits only what
// is written.
char16_t* CopyWideChars(char16_t* destination, const char16_t* source, int size)
{
    CopyWideToBuffer(source, destination, size);
    return destination;
}

// The two ranges may overlap, and the caller must provide room for the whole count.
void MoveWideChars(char16_t* destination, const char16_t* source, int count)
{
    std::memmove(destination, source, size_t(count) * sizeof(char16_t));
}

int WideStrLen(const char16_t* buffer) { return int(QStringView(buffer).size()); }
