// TWindowPrompts: lets libraries without windows tell, ask, show progress and get a login by the dialogs of
// the system. Programs with windows install it.
#pragma once

#include "foundation/system/user_prompts.h"
#include "interface/forms/dialog_form.h"

class QLineEdit;
class TMessageText;

class TWindowPrompts : public TUserPrompts
{
public:
    void Tell(const QString& text, TPromptKind kind) override;
    void TellDetails(const QString& caption, const QString& details) override;
    TPromptButton Ask(const QString& text, TPromptKind kind, TPromptButtons buttons,
                      TPromptButton defaultButton) override;
    std::unique_ptr<TProgressPrompt> StartProgress(const QString& title, bool canBeCancelled) override;
    std::optional<TLogin> AskLogin(const QString& title, const TLogin& suggested,
                                   const std::function<QString(const TLogin&)>& check) override;
};

// TArvLoginDialog: the login dialog as a form. "OK" closes it only when the check has nothing against the
// login. Further lines of the title say where the user logs in, each with a caption, a tab and a name. Those
// without a tab say why the suggested login was refused.
class TArvLoginDialog : public TDialogForm
{
    Q_OBJECT

public:
    TArvLoginDialog(const QString& title, const TLogin& suggested,
                    const std::function<QString(const TLogin&)>& check);

    TLogin Login() const;

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void ShowRefusal(const QString& refusal);
    QString Check();  // gives what it has against the login

    QLineEdit* m_user;
    QLineEdit* m_password;
    TMessageText* m_refusal;
    std::function<QString(const TLogin&)> m_check;
};
