// TPlugin: one plug-in library with the tables that it has filled.
#pragma once

#include "plugins/plugin_calls.h"

#include <QLibrary>

class TPlugin
{
public:
    explicit TPlugin(const QString& path = {});  // without one, it offers nothing
    ~TPlugin();                                  // ends the library
    TPlugin(const TPlugin&) = delete;
    TPlugin& operator=(const TPlugin&) = delete;

    bool Load();  // also false when the library lacks a function that it was linked with
    QString ErrorText() const { return m_library.errorString(); }
    QFunctionPointer Resolve(const char* symbol) { return m_library.resolve(symbol); }

    QString name;  // of the file
    bool canBeUnloaded = true;
    bool isWide = false;  // initialised by "InitW", and called through that table

    ArvWideTable& GetWideInterface() { return m_wide; }
    ArvAnsiTable& GetAnsiInterface() { return m_ansi; }

    // Calls the function of the table, with texts as it takes them. Nothing when the plug-in does not offer
    // it.
    template <typename TFunction, typename... TArguments>
    auto Ask(TFunction ArvWideTable::*function, TArguments&&... arguments) const
    {
        return CallPlugin(isWide ? m_wide.*function : nullptr, std::forward<TArguments>(arguments)...);
    }
    template <typename TWide, typename TAnsi, typename... TArguments>
    auto Ask(std::pair<TWide ArvWideTable::*, TAnsi ArvAnsiTable::*> function,
             TArguments&&... arguments) const
    {
        return isWide ? CallPlugin(m_wide.*function.first, std::forward<TArguments>(arguments)...)
                      : CallPlugin(m_ansi.*function.second, std::forward<TArguments>(arguments)...);
    }
    template <typename TFunction>
    bool Has(TFunction ArvWideTable::*function) const
    {
        return isWide && m_wide.*function;
    }

private:
    QLibrary m_library;
    ArvWideTable m_wide = {};
    ArvAnsiTable m_ansi = {};
};

// A function that both tables have
#define IN_BOTH_TABLES(name) std::pair(&ArvWideTable::name, &ArvAnsiTable::name)
