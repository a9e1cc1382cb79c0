// Feeds damaged copies of a sound file to a reader, which must neither crash, nor hang, nor ask for much
// memory.
//
// The tests run a short pass, the same each time. For a long one:
//     ORVANE_FUZZ_ROUNDS=20000 ORVANE_FUZZ_SEED=7 pictures_tests damaged_files
// With ORVANE_FUZZ_KEEP=FILE each copy is written there before it is read, so a crash leaves its cause
// behind.
#pragma once

#include <QByteArray>
#include <functional>

// The reader returns whether it took the bytes; it must take the sound ones. Fails the running test.
void Fuzz(const QByteArray& sound, const std::function<bool(const QByteArray& bytes)>& reader,
          int rounds = 200);
