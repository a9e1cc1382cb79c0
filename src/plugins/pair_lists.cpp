/*
 * Converts records to lists of alternating names and values and back, in 16-bit or byte form.
 * ToPairs and FromPairs do the pairing, and the null-separated list functions pack the strings
 * into one buffer. Arrays of such lists end with a null pointer and are given back through
 * FreePairsArray.
 */
#include "plugins/pair_lists.h"

#include "foundation/containers/null_separated_list.h"

namespace {

// Field i becomes strings 2i and 2i + 1: the fields A=1 and B=2 give A, 1, B, 2.
QStringList ToPairs(const TArvRecord& record)
{
    QStringList pairs;
    for (int i = 0; i < record.FieldCount(); ++i)
        pairs << record.GetField(i).Name() << record.GetField(i).value;
    return pairs;
}

// A name without a value at the end is left out.
TArvRecord FromPairs(const QStringList& pairs)
{
    TArvRecord record;
    for (qsizetype i = 0; i + 1 < pairs.size(); i += 2)
        record.SetValue(pairs[i], pairs[i + 1]);
    return record;
}

template <typename TCharacter, typename TToPairs>
TCharacter** ToArray(const TArvRecords& records, TToPairs toPairs)
{
    // The extra zeroed element is the end mark, so even no records give an array, with just a null
    // in it.
    auto* array = static_cast<TCharacter**>(std::calloc(size_t(records.Count()) + 1, sizeof(TCharacter*)));
    TCharacter** next = array;
    Q_CHECK_PTR(array);
    for (const TArvRecord& record : records)
        *next++ = toPairs(record).release();
    return array;
}

template <typename TCharacter>
void FreeArray(TCharacter** records)
{
    // Stops at the end mark, and takes a null array as nothing to free. The lists go first, as
    // their addresses stand in the array.
    for (TCharacter** record = records; record && *record; ++record)
        std::free(*record);
    std::free(records);
}

}  // namespace

TWideBuffer RecordToWidePairs(const TArvRecord& record) { return WideListToNullBasedString(ToPairs(record)); }
TAnsiBuffer RecordToAnsiPairs(const TArvRecord& record) { return ListToNullBasedString(ToPairs(record)); }

TArvRecord RecordFromWidePairs(const char16_t* pairs) { return FromPairs(NullBasedWideStringToList(pairs)); }
TArvRecord RecordFromAnsiPairs(const char* pairs) { return FromPairs(NullBasedStringToList(pairs)); }

char16_t** RecordsToWidePairsArray(const TArvRecords& records)
{
    return ToArray<char16_t>(records, RecordToWidePairs);
}

char** RecordsToAnsiPairsArray(const TArvRecords& records)
{
    return ToArray<char>(records, RecordToAnsiPairs);
}

void FreePairsArray(char16_t** records) { FreeArray(records); }
void FreePairsArray(char** records) { FreeArray(records); }

// Only reads the lists, which stay with the caller; a null array gives no records.
TArvRecords PairsArrayToRecords(const char16_t* const* records)
{
    TArvRecords result;
    for (; records && *records; ++records)
        result.Add(RecordFromWidePairs(*records));
    return result;
}
