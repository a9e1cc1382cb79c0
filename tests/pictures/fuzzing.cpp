/*
 * Runs a reader over randomly damaged copies of a sound file. Fuzz checks the sound bytes first,
 * then lowers the limit for picture memory and silences Qt for as long as the rounds last. In each
 * round Damage alters a fresh copy, WatchMemory clears the record of the largest block, and the
 * reader runs. Crashes and hangs show by themselves; memory is judged by that record, which a hook
 * in the allocator fills.
 */
#include "pictures/fuzzing.h"

#include "foundation/files/file_tools.h"
#include "pictures/raster/raster.h"

#include <QtTest>
#include <atomic>

// Being weak, this is null unless the sanitizer's runtime is linked in, which WatchMemory tests
// before calling it.
extern "C" [[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                                                       void (*)(const volatile void*));

namespace {

constexpr int limitMegabytes = 8;
// Atomic because blocks may be taken on other threads as well.
std::atomic<size_t> largestBlock = 0;

// Only the address sanitizer tells of every block, also of those that libraries take.
void WatchMemory()
{
    // As a static it installs the hooks only once, while the reset below it happens in each round.
    [[maybe_unused]] static const bool isWatching =
        __sanitizer_install_malloc_and_free_hooks &&
        __sanitizer_install_malloc_and_free_hooks(
            [](const volatile void*, size_t size) { largestBlock = std::max<size_t>(largestBlock, size); },
            [](const volatile void*) {});
    largestBlock = 0;
}

void Damage(QByteArray& bytes, QRandomGenerator& random)
{
    // {4, 0} means four zero bytes, which a plain string literal would lose, as it ends at the
    // first zero. The last entry is the largest positive 32-bit number in little-endian order.
    static const QByteArrayList extremes = {
        {1, 0}, {4, 0}, "\x01", "\x7F", "\x80", "\xFF\xFF", "\xFF\xFF\xFF\x7F"};
    static const QByteArrayList numbers = {"0",   "-",    "99999",
                                           "e30", "e-30", "."};  // for formats that are text
    const auto below = [&](qsizetype end) { return random.bounded(qint64(end)); };
    // Headers and directories stand at the two ends.
    const qsizetype nearEnd = below(std::min<qsizetype>(bytes.size(), 200));
    // Picks with equal chance a place near the start, near the end or anywhere. With 1000 bytes
    // and nearEnd 30 the first two are 30 and 969.
    const qsizetype place =
        std::array<qsizetype, 3>{nearEnd, bytes.size() - 1 - nearEnd, below(bytes.size())}[below(3)];
    // The first digit from there on, or the size if none follows, in which case the number is put
    // at the end.
    const qsizetype digit =
        std::find_if(bytes.cbegin() + place, bytes.cend(), [](char c) { return c >= '0' && c <= '9'; }) -
        bytes.cbegin();
    const QByteArray& extreme = extremes[below(extremes.size())];
    switch (below(10)) {
    // This cut and the next keep the byte at place, so the bytes don't become empty. Another call
    // relies on that, since it needs an index below their size.
    case 0:
        bytes.truncate(place + 1);
        break;
    case 1:
        bytes.remove(place + 1, below(16));
        break;
    case 2:
        bytes.insert(place, bytes.mid(below(bytes.size()), below(64)));
        break;
    case 3:
    case 4:
        bytes.replace(place, extreme.size(), extreme);
        break;
    case 5:
    case 6:
        bytes.insert(std::min(digit + 1, bytes.size()), numbers[below(numbers.size())]);
        break;
    case 7:
        bytes[place] = char(below(256));
        break;
    default:
        // Flips a single bit, as the shift binds tighter than the xor.
        bytes[place] = char(bytes[place] ^ 1 << below(8));
    }
}

}  // namespace

void Fuzz(const QByteArray& sound, const std::function<bool(const QByteArray& bytes)>& reader, int rounds)
{
    QVERIFY(reader(sound));
    // Puts both settings back even when a check below returns early. The limit is read in bytes
    // but set in megabytes, hence the shift.
    const auto restore =
        qScopeGuard([limit = PictureMemoryLimit(), handler = qInstallMessageHandler(nullptr)] {
            SetPictureMemoryLimit(int(limit >> 20));
            qInstallMessageHandler(handler);
        });
    SetPictureMemoryLimit(limitMegabytes);
    qInstallMessageHandler(
        [](QtMsgType, const QMessageLogContext&, const QString&) {});  // Qt's readers complain

    const int wanted = qEnvironmentVariableIntValue("ORVANE_FUZZ_ROUNDS");
    const QString keptFile = qEnvironmentVariable("ORVANE_FUZZ_KEEP");
    // Without the variable the seed is 0, so each run does the same damage.
    QRandomGenerator random(qEnvironmentVariableIntValue("ORVANE_FUZZ_SEED"));
    for (int round = 0; round < (wanted > 0 ? wanted : rounds); ++round) {
        QByteArray bytes = sound;
        // Half of the copies are damaged once, a quarter twice, and so on.
        do
            Damage(bytes, random);
        while (random.bounded(2));
        if (!keptFile.isEmpty())
            WriteTextToFile(keptFile, bytes);
        WatchMemory();
        // The answer doesn't matter here, for damaged bytes may be taken or refused.
        reader(bytes);
        // Stays 0 without the sanitizer, so the check can then only pass.
        const size_t megabytes = largestBlock >> 20;
        QVERIFY2(megabytes <= 2 * limitMegabytes,
                 qPrintable(QString("%1 MB in round %2").arg(megabytes).arg(round)));
    }
}
