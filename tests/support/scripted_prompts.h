// TScriptedPrompts: answers prompts from a script, so that no test waits for a user.
#pragma once

#include "foundation/system/user_prompts.h"

#include <QStringList>
#include <deque>

// Installed while it lives; then the prompts that were installed before it are back. A question without an
// answer in the script, and a text that nobody looked for, fail the test.
class TScriptedPrompts : public TUserPrompts
{
public:
    TScriptedPrompts();
    ~TScriptedPrompts() override;

    void Answer(TPromptButton button) { m_answers.push_back(button); }
    void AnswerLogin(const TLogin& login) { m_logins.push_back(login); }  // an empty user cancels
    void CancelProgressAfter(int polls) { m_pollsUntilCancel = polls; }

    QStringList TakeTexts();  // what was told, asked and shown as progress since the last call

    // The number of problems, each written to the test's output.
    int ReportUnexpected();

    void Tell(const QString& text, TPromptKind kind) override;
    TPromptButton Ask(const QString& text, TPromptKind kind, TPromptButtons buttons,
                      TPromptButton defaultButton) override;
    std::unique_ptr<TProgressPrompt> StartProgress(const QString& title, bool canBeCancelled) override;
    std::optional<TLogin> AskLogin(const QString& title, const TLogin& suggested,
                                   const std::function<QString(const TLogin&)>& check) override;

protected:
    TUserPrompts* const m_before;

private:
    QStringList m_texts;
    std::deque<TPromptButton> m_answers;
    std::deque<TLogin> m_logins;
    int m_pollsUntilCancel = -1;
};
