// TUserPrompts: how libraries without windows tell, ask, show progress and get a login.
#pragma once

#include <QFlags>
#include <QString>
#include <functional>
#include <memory>
#include <optional>

enum class TPromptKind
{
    Warning,
    Error,
    Information,
    Confirmation,
    Custom
};

enum TPromptButton
{
    PromptYes = 1 << 0,
    PromptNo = 1 << 1,
    PromptOk = 1 << 2,
    PromptCancel = 1 << 3,
    PromptAbort = 1 << 4,
    PromptRetry = 1 << 5,
    PromptIgnore = 1 << 6,
    PromptAll = 1 << 7,
    PromptNoToAll = 1 << 8,
    PromptYesToAll = 1 << 9,
    PromptHelp = 1 << 10,
};
Q_DECLARE_FLAGS(TPromptButtons, TPromptButton)
Q_DECLARE_OPERATORS_FOR_FLAGS(TPromptButtons)

struct TLogin
{
    QString user;
    QString password;
};

// TProgressPrompt: the progress of one long work; it goes away with the object.
class TProgressPrompt
{
public:
    virtual ~TProgressPrompt() = default;
    virtual void SetMessage(const QString& text) = 0;
    virtual void SetProgress(int position, int maximum) = 0;  // a maximum of 0: nobody knows how long
    virtual bool IsCancelled() = 0;                           // also lets messages through
};

// Texts may be "!!" texts. Nobody asks while a transaction, a file lock or a query is open.
class TUserPrompts
{
public:
    virtual ~TUserPrompts() = default;

    virtual void Tell(const QString& text, TPromptKind kind) = 0;
    // For lines that somebody else may need, such as where a parser has found an error.
    virtual void TellDetails(const QString& caption, const QString& details);
    virtual TPromptButton Ask(const QString& text, TPromptKind kind, TPromptButtons buttons,
                              TPromptButton defaultButton) = 0;
    virtual std::unique_ptr<TProgressPrompt> StartProgress(const QString& title, bool canBeCancelled) = 0;
    // The check says why a login is refused, or nothing; the user may then try again. No login: cancelled.
    virtual std::optional<TLogin> AskLogin(const QString& title, const TLogin& suggested,
                                           const std::function<QString(const TLogin&)>& check) = 0;

    // The installed prompts. Until a program installs its own, texts go to the standard error output,
    // questions get their default answer, but nothing is tried again, and there is no login.
    static TUserPrompts& Current();
    static void Install(TUserPrompts* prompts);  // not owned; none brings the first ones back
};
