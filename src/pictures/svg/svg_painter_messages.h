// What TSvgPicture and the program svg_painter say to each other. The painter knows no Qt, to start quickly.
#pragma once

#include <cerrno>
#include <cstdint>
#include <sys/socket.h>

// Besides its socket the painter inherits a file in memory, at whose start it leaves the pixels.
constexpr int svgPixelFile = 3;

enum class TSvgTask : std::int64_t
{
    Load,     // the name of the drawing's file or nothing, a zero, and the XML
    Paint,    // as premultiplied ARGB
    Measure,  // the id of an element
    Forget    // has no answer
};

struct TSvgBox
{
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;
};

struct TSvgRequest
{
    TSvgTask task = TSvgTask::Forget;
    std::int64_t byteCount = 0;  // of what follows
    // The painter ends when the task takes more than these.
    std::int64_t memoryBytes = 0;
    std::int64_t milliseconds = 0;
    // For painting.
    TSvgBox area = {};
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::uint64_t ground = 0;
};

struct TSvgAnswer
{
    std::int64_t isDone = false;
    std::int64_t byteCount = 0;  // of what follows: why the drawing was refused
    TSvgBox box = {};            // of the loaded drawing, or of the element
    TSvgBox viewBox = {};
};

// Calls move(bytes so far) until all have gone through. False when the other side has ended.
template <typename TMove>
bool MoveAllBytes(std::int64_t count, TMove move)
{
    for (std::int64_t done = 0; done < count;) {
        const ssize_t moved = move(done);
        if (moved > 0)
            done += moved;
        else if (moved == 0 || errno != EINTR)
            return false;
    }
    return true;
}

inline bool SendBytes(int socket, const void* bytes, std::int64_t count)
{
    return MoveAllBytes(count, [&](std::int64_t done) {
        return send(socket, static_cast<const char*>(bytes) + done, count - done, MSG_NOSIGNAL);
    });
}

inline bool ReceiveBytes(int socket, void* bytes, std::int64_t count)
{
    return MoveAllBytes(count, [&](std::int64_t done) {
        return recv(socket, static_cast<char*>(bytes) + done, count - done, MSG_WAITALL);
    });
}
