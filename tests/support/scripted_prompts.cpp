/*
 * Plays the user: each prompt puts its text in one list and takes its answer from a queue that the
 * test has filled. Installing and restoring go through m_before, so scripts can be nested if they
 * end in reverse order. Progress prompts write to the same list by reference and must not outlive
 * their script.
 */
#include "support/scripted_prompts.h"

#include <QtTest>

namespace {

class TScriptedProgress : public TProgressPrompt
{
public:
    TScriptedProgress(QStringList& texts, int pollsUntilCancel)
        : m_texts(texts),
          m_pollsLeft(pollsUntilCancel)
    {}

    void SetMessage(const QString& text) override { m_texts += text; }
    void SetProgress(int, int) override {}
    // With 2, the first poll gives false, the second true, and so do all later ones. A negative
    // count never cancels.
    bool IsCancelled() override { return m_pollsLeft == 0 || (m_pollsLeft > 0 && --m_pollsLeft == 0); }

private:
    QStringList& m_texts;
    int m_pollsLeft;
};

}  // namespace

TScriptedPrompts::TScriptedPrompts() : m_before(&TUserPrompts::Current()) { Install(this); }

TScriptedPrompts::~TScriptedPrompts()
{
    // Restored first, so that texts nobody took reach the former prompts as errors; an outer
    // script then collects them.
    Install(m_before);
    for (const QString& text : TakeTexts())
        m_before->Tell(text, TPromptKind::Error);
}

QStringList TScriptedPrompts::TakeTexts() { return std::exchange(m_texts, {}); }

int TScriptedPrompts::ReportUnexpected()
{
    const QStringList texts = TakeTexts();
    for (const QString& text : texts)
        qWarning("FAIL!  : nobody expected the prompt \"%s\"", qUtf8Printable(text));
    return int(texts.size());
}

void TScriptedPrompts::Tell(const QString& text, TPromptKind) { m_texts += text; }

TPromptButton TScriptedPrompts::Ask(const QString& text, TPromptKind, TPromptButtons,
                                    TPromptButton defaultButton)
{
    m_texts += text;
    if (m_answers.empty()) {
        QTest::qFail(qPrintable("a question without an answer in the script: " + text), __FILE__, __LINE__);
        // The test has failed by now, but the code that asked still needs an answer to go on.
        return defaultButton;
    }
    const TPromptButton answer = m_answers.front();
    m_answers.pop_front();
    return answer;
}

std::unique_ptr<TProgressPrompt> TScriptedPrompts::StartProgress(const QString& title, bool)
{
    m_texts += title;
    return std::make_unique<TScriptedProgress>(m_texts, m_pollsUntilCancel);
}

std::optional<TLogin> TScriptedPrompts::AskLogin(const QString& title, const TLogin&,
                                                 const std::function<QString(const TLogin&)>& check)
{
    m_texts += title;
    // A refused login leaves its reason in the texts, and the next one is tried. When none is
    // left, that counts as cancelling.
    while (!m_logins.empty()) {
        const TLogin login = m_logins.front();
        m_logins.pop_front();
        if (login.user.isEmpty())
            return std::nullopt;
        const QString refusal = check(login);
        if (refusal.isEmpty())
            return login;
        m_texts += refusal;
    }
    return std::nullopt;
}
