// TPlugin: one plug-in library with the tables that it has filled.
#pragma once

#include "foundation/system/errors.h"
#include "interface/forms/foreign_call.h"
#include "plugins/plugin_calls.h"
#include "plugins/plugin_failures.h"
#include "plugins/plugin_transactions.h"

#include <QLibrary>
#include <QScopedValueRollback>
#include <QThread>
#include <clocale>

class TPlugin
{
public:
    TPlugin(const QString& path, TPluginFailures& failures);  // without a path, it offers nothing
    ~TPlugin();                                               // ends the library
    TPlugin(const TPlugin&) = delete;
    TPlugin& operator=(const TPlugin&) = delete;

    // Also false when the library lacks a function that it was linked with. Throws what its static objects
    // have thrown, again at each further attempt while the program runs.
    bool Load();
    QString ErrorText() const { return m_library.errorString(); }
    QFunctionPointer Resolve(const char* symbol) { return m_library.resolve(symbol); }

    QString name;  // of the file
    bool canBeUnloaded = true;
    bool staysInMemory = false;  // also without this object
    bool isWide = false;         // initialised by "InitW", and called through that table

    ArvWideTable& GetWideInterface() { return m_wide; }
    ArvAnsiTable& GetAnsiInterface() { return m_ansi; }

    // Tells it that the program ends. From then on it offers nothing: it may have freed what its functions
    // need. Only the end of the database follows.
    void NotifyClosing();

    // Calls the function of the table, with texts as it takes them. The answer is empty when the plug-in does
    // not offer the function, and when that fails: the user is told, and the window that has asked goes on.
    template <typename TFunction, typename... TArguments>
    auto Ask(const TFunction& function, TArguments&&... arguments) const
    {
        using TAnswer = decltype(AskOrThrow(function, std::forward<TArguments>(arguments)...));
        const QScopedValueRollback asked(m_asked, this);
        try {
            return AskOrThrow(function, std::forward<TArguments>(arguments)...);
        } catch (const NqException& failure) {
            KeepFailure(failure);
            return TAnswer();
        }
    }

    // The same, but a failure is an NqException that names the plug-in. For what the user has asked for, and
    // for values that leave the program, such as those of an order.
    template <typename TFunction, typename... TArguments>
    auto AskOrThrow(const TFunction& function, TArguments&&... arguments) const
    {
        const TForeignCall call;
        const QScopedValueRollback awaited(m_isAnyAwaited, true);
        return Command(function, std::forward<TArguments>(arguments)...);
    }

    // The same for what the user does with the plug-in itself. It may show windows beside the viewer's, and
    // both work meanwhile.
    template <typename TFunction, typename... TArguments>
    auto Command(TFunction ArvWideTable::*function, TArguments&&... arguments) const
    {
        return Run([&] {
            return CallPlugin(isWide ? m_wide.*function : nullptr, std::forward<TArguments>(arguments)...);
        });
    }
    template <typename TWide, typename TAnsi, typename... TArguments>
    auto Command(std::pair<TWide ArvWideTable::*, TAnsi ArvAnsiTable::*> function,
                 TArguments&&... arguments) const
    {
        return Run([&] {
            return isWide ? CallPlugin(m_wide.*function.first, std::forward<TArguments>(arguments)...)
                          : CallPlugin(m_ansi.*function.second, std::forward<TArguments>(arguments)...);
        });
    }

    // Attempt is like Ask and Run is like Command, for functions of the plug-in that stand in no table.
    template <typename TWork>
    void Attempt(const TWork& work) const
    {
        if (m_hasEnded)
            return;
        const TForeignCall call;
        const QScopedValueRollback asked(m_asked, this);
        try {
            Run(work);
        } catch (const NqException& failure) {
            KeepFailure(failure);
        }
    }
    template <typename TWork>
    auto Run(const TWork& work) const
    {
        const TPluginTransactions transactions;
        const QScopedValueRollback answering(m_isAnyAnswering, true);
        const QScopedValueRollback loop(m_loopOfAnswer, QThread::currentThread()->loopLevel());
        LetNumbersHavePoints();
        try {
            return work();
        } catch (...) {
            const QString text = DescribeCaughtException();
            transactions.Rollback();
            throw NqException(text);
        }
    }

    template <typename TFunction>
    bool Has(TFunction ArvWideTable::*function) const
    {
        return isWide && m_wide.*function;
    }

    // Whether the plug-in offers no more things of a kind than anybody needs. One that says there is always
    // another would stop the program; the user is told.
    bool IsWithin(int most, int count, const char* function) const;

    // A window that calls Ask or Attempt may be painting or reading rows. It would not survive a plug-in that
    // changes windows before it answers, and may ask again after each change. So that call is left out, as is
    // one in another thread than that of the windows, and the log says so.
    static bool MayChangeWindows(const QString& function);
    // Neither windows nor the database can be used in another thread. The log tells what is left out.
    static bool IsInWindowsThread(const QString& function);
    // A plug-in's timer may also run while a page is being loaded or printed. That would not survive another
    // database, nor what the user does in a window that opens then. The log tells what is left out.
    static bool IsViewerBusy(const QString& function);
    // Whoever waits for an answer goes on with the database that there was.
    static bool MayCloseDatabase(const QString& function);
    static bool IsAnyAnswering() { return m_isAnyAnswering; }
    // Whether an error in the viewer's functions reaches somebody. From a callback in the main loop of
    // another library, it would end the program.
    static bool CatchesErrors();
    static bool IsAnyAsked() { return m_asked; }  // by Ask or Attempt

private:
    // Qt and GTK give the process the user's locale. "strtod" would then stop at the point of "12.5".
    static void LetNumbersHavePoints() { std::setlocale(LC_NUMERIC, "C"); }
    QString DescribeCaughtException() const;
    void KeepFailure(const NqException& failure) const;

    static inline const TPlugin* m_asked = nullptr;
    static inline bool m_isAnyAwaited = false;  // by Ask or AskOrThrow
    static inline bool m_isAnyAnswering = false;
    static inline int m_loopOfAnswer = 0;  // which it was called in; it may wait in another one
    TPluginFailures& m_failures;
    QLibrary m_library;
    ArvWideTable m_wide = {};
    ArvAnsiTable m_ansi = {};
    bool m_hasEnded = false;
};

// A function that both tables have
#define IN_BOTH_TABLES(name) std::pair(&ArvWideTable::name, &ArvAnsiTable::name)
