// How a function of the API records becomes one line of C++. Each record has it with texts of its own width:
//
//     record.ReadRecords = Entry([](TArvDbs& dbs, auto table, auto names, auto values) {
//         return dbs.ReadRecords(table, Key(names, values));
//     });
#pragma once

#include "foundation/containers/null_separated_list.h"
#include "foundation/system/failure_log.h"
#include "plugins/api_queries.h"
#include "plugins/pair_lists.h"
#include "plugins/plugin.h"
#include "plugins/plugin_calls.h"
#include "plugins/plugin_failures.h"

// A text, a list of texts or a record, as the function takes it
template <typename TCharacter>
struct TApiText
{
    const TCharacter* text;

    operator QString() const
    {
        if constexpr (std::is_same_v<TCharacter, char>)
            return Cp1252ToWide(text);
        else
            return QStringView(text).toString();
    }
    operator QStringList() const
    {
        if constexpr (std::is_same_v<TCharacter, char>)
            return NullBasedStringToList(text);
        else
            return NullBasedWideStringToList(text);
    }
    operator TArvRecord() const
    {
        if constexpr (std::is_same_v<TCharacter, char>)
            return RecordFromAnsiPairs(text);
        else
            return RecordFromWidePairs(text);
    }
};

inline TApiText<char> FromApi(const char* text) { return {text}; }
inline TApiText<char16_t> FromApi(const char16_t* text) { return {text}; }
template <typename TValue>
TValue FromApi(TValue value)
{
    return value;
}

// Results. Memory that they point to belongs to the caller.
template <typename TResult, typename TValue>
TResult ToApi(TValue value)
{
    return TResult(value);
}
template <typename TResult>
TResult ToApi(bool flag)
{
    return TResult(ToArvBool(flag));
}
template <typename TResult>
TResult ToApi(const TArvRecords& records)
{
    if constexpr (std::is_same_v<TResult, char**>)
        return RecordsToAnsiPairsArray(records);
    else
        return RecordsToWidePairsArray(records);
}
template <typename TResult>
TResult ToApi(const std::optional<TArvRecord>& record)
{
    if (!record)
        return nullptr;
    if constexpr (std::is_same_v<TResult, char*>)
        return RecordToAnsiPairs(*record).release();
    else
        return RecordToWidePairs(*record).release();
}

template <typename TResult, typename... TArguments>
using TApiFunction = TResult (*)(TArguments...);

// While the program has no database, the function does nothing and returns the neutral value. So it does
// where nobody would catch its error.
template <typename TWork, int neutral>
struct TApiEntry
{
    template <typename TResult, typename... TArguments>
    operator TApiFunction<TResult, TArguments...>() const
    {
        return [](TArguments... arguments) -> TResult {
            try {
                if (TArvDbs* dbs = ApiDatabase()) {
                    if constexpr (std::is_void_v<TResult>) {
                        TWork()(*dbs, FromApi(arguments)...);
                        return;
                    } else {
                        return ToApi<TResult>(TWork()(*dbs, FromApi(arguments)...));
                    }
                }
            } catch (const std::exception& error) {
                if (TPlugin::CatchesErrors())
                    ThrowToPlugin();
                LogFailure("A plug-in's callback", error);
            }
            if constexpr (std::is_same_v<TResult, char**> || std::is_same_v<TResult, char16_t**>)
                return ToApi<TResult>(TArvRecords());
            else
                return TResult(neutral);
        };
    }
};

template <int neutral = 0, typename TWork>
TApiEntry<TWork, neutral> Entry(TWork)
{
    return {};
}
