// Zero-terminated buffers, in which texts pass to plug-in libraries and back.
// Every writer is told the buffer's size in characters, cuts what does not fit, and ends with a zero.
#pragma once

#include <QByteArrayView>
#include <QStringView>
#include <cstdlib>
#include <memory>

// The memory is malloc's, which a plug-in shares with us even when it was built with another C++ library.
struct TFreeBuffer
{
    void operator()(void* buffer) const { std::free(buffer); }
};
using TWideBuffer = std::unique_ptr<char16_t[], TFreeBuffer>;
using TAnsiBuffer = std::unique_ptr<char[], TFreeBuffer>;

// Filled with zeros. Two more stand behind it: so a text or list ends that a plug-in wrote to the brim.
TWideBuffer AllocWideBuffer(qsizetype size);
TWideBuffer NewWideBuffer(QStringView text);
TAnsiBuffer NewAnsiBuffer(QByteArrayView text);
void FreeWideBuffer(char16_t* buffer);  // one that was released to a plug-in; none is ignored

// The copying functions return how many characters they wrote, not counting the zero. Without a buffer they
// do nothing.
int CopyToCharBuffer(QByteArrayView text, char* buffer, int size);
int CopyWideToBuffer(QStringView text, char16_t* buffer, int size);
char16_t* CopyWideChars(char16_t* destination, const char16_t* source, int size);  // the destination
void MoveWideChars(char16_t* destination, const char16_t* source, int count);      // writes no zero
int WideStrLen(const char16_t* buffer);                                            // 0 for none
