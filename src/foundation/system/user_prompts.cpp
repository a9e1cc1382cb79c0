/*
 * Keeps the prompts in use and supplies a fallback for programs without windows. Current hands out
 * the installed object or, without one, a console version that writes to standard error and never
 * waits for anybody. Its progress object ignores what it is told and never reports a cancellation.
 */
#include "foundation/system/user_prompts.h"

#include "foundation/text/translation.h"

#include <QTextStream>

namespace {

class TSilentProgress : public TProgressPrompt
{
public:
    void SetMessage(const QString&) override {}
    void SetProgress(int, int) override {}
    bool IsCancelled() override { return false; }
};

// The prompts of programs without windows, and those before the first window.
class TConsolePrompts : public TUserPrompts
{
public:
    void Tell(const QString& text, TPromptKind) override
    {
        QTextStream(stderr) << TranslateText(text) << Qt::endl;
    }

    TPromptButton Ask(const QString& text, TPromptKind kind, TPromptButtons,
                      TPromptButton defaultButton) override
    {
        Tell(text, kind);
        // Nobody does anything that would let the next attempt succeed.
        return defaultButton == PromptRetry ? PromptCancel : defaultButton;
    }

    std::unique_ptr<TProgressPrompt> StartProgress(const QString&, bool) override
    {
        return std::make_unique<TSilentProgress>();
    }

    // The check is never called, and the empty result means the same as a cancelled login.
    std::optional<TLogin> AskLogin(const QString&, const TLogin&,
                                   const std::function<QString(const TLogin&)>&) override
    {
        return std::nullopt;
    }
};

// Only borrowed: the object must live until Install has replaced it.
TUserPrompts* installedPrompts = nullptr;

}  // namespace

// Goes through the virtual Tell, so prompts that override only Tell show details too.
void TUserPrompts::TellDetails(const QString& caption, const QString& details)
{
    Tell(TranslateText(caption) + "\r\n" + details, TPromptKind::Error);
}

TUserPrompts& TUserPrompts::Current()
{
    static TConsolePrompts console;
    return installedPrompts ? *installedPrompts : console;
}

void TUserPrompts::Install(TUserPrompts* prompts) { installedPrompts = prompts; }
