/*
 * Answers prompts with modal dialogs and implements the login dialog behind one of them. AskLogin
 * runs the dialog; when it closes with "OK", closeEvent passes the entered login to the caller's
 * check, and any text that comes back is shown and keeps the dialog open. Once the check gives an
 * empty text, AskLogin reads the login out of the form, destroys the form and lets the windows
 * below paint themselves.
 */
#include "interface/forms/window_prompts.h"

#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/message_text.h"
#include "interface/forms/progress.h"
#include "interface/forms/waiting.h"
#include "interface/style/looks.h"

#include <QCloseEvent>
#include <QFormLayout>
#include <QLineEdit>
#include <QScopeGuard>

namespace {

class TProgressInDialog : public TProgressPrompt
{
public:
    TProgressInDialog(const QString& title, bool canBeCancelled)
    {
        m_dialog.Start(title, {.canBeCancelled = canBeCancelled});
    }

    void SetMessage(const QString& text) override { m_dialog.SetMessage(text); }
    void SetProgress(int position, int maximum) override
    {
        // The maximum goes first, so that the position is set within the range it belongs to.
        m_dialog.SetProgressMax(maximum);
        m_dialog.SetProgressPosition(position);
    }
    bool IsCancelled() override { return m_dialog.IsCancelled(); }

private:
    TNqFortDLG m_dialog;
};

}  // namespace

void TWindowPrompts::Tell(const QString& text, TPromptKind kind) { ShowMessageDialog(text, kind, PromptOk); }

void TWindowPrompts::TellDetails(const QString& caption, const QString& details)
{
    TFXmlError(caption, details).ShowModal();
}

TPromptButton TWindowPrompts::Ask(const QString& text, TPromptKind kind, TPromptButtons buttons,
                                  TPromptButton defaultButton)
{
    return ButtonOfResult(ShowMessageDialog(text, kind, buttons, defaultButton));
}

std::unique_ptr<TProgressPrompt> TWindowPrompts::StartProgress(const QString& title, bool canBeCancelled)
{
    return std::make_unique<TProgressInDialog>(title, canBeCancelled);
}

std::optional<TLogin> TWindowPrompts::AskLogin(const QString& title, const TLogin& suggested,
                                               const std::function<QString(const TLogin&)>& check)
{
    // Stays empty unless the dialog ends with "OK", so callers can tell a cancelled login from one
    // with empty fields.
    std::optional<TLogin> login;
    {
        // The inner block destroys the form before the windows below it are painted. The login is
        // a copy and outlives it.
        TArvLoginDialog form(title, suggested, check);
        if (form.ShowModal() == ModalOk)
            login = form.Login();
    }
    PaintUncoveredWindows();
    return login;
}

TArvLoginDialog::TArvLoginDialog(const QString& title, const TLogin& suggested,
                                 const std::function<QString(const TLogin&)>& check)
    : TDialogForm(title.section(u'\n', 0, 0)),
      m_user(new QLineEdit(suggested.user)),
      m_password(new QLineEdit(suggested.password)),
      m_refusal(new TMessageText),
      m_check(check)
{
    m_user->setMinimumWidth(fontMetrics().averageCharWidth() * 35);
    m_password->setEchoMode(QLineEdit::Password);
    QPalette alarming = palette();
    alarming.setColor(QPalette::Text, alarming.color(QPalette::BrightText));
    m_refusal->setPalette(alarming);
    auto* rows = new QFormLayout;
    rows->setHorizontalSpacing(Scaled(24));
    QStringList refusal;
    // The first line has already become the window title. "Login\nServer\tMain\nWrong password"
    // gives the title "Login", a row "Server" with the name "Main", and the refusal "Wrong
    // password".
    for (const QString& line : title.split(u'\n').mid(1)) {
        if (!line.contains(u'\t')) {
            refusal += line;
            continue;
        }
        // Takes all that follows the first tab, so further tabs stay part of the name. Plain text
        // keeps a name with angle brackets from being read as markup.
        auto* name = new QLabel(line.section(u'\t', 1));
        name->setTextFormat(Qt::PlainText);
        name->setMinimumHeight(Scaled(24));
        rows->addRow(line.section(u'\t', 0, 0), name);
    }
    // Several lines without a tab are joined into one text before it is translated. With none of
    // them the field stays hidden.
    ShowRefusal(refusal.join(u'\n'));
    rows->addRow("!!Benutzer", m_user);
    rows->addRow("!!Passwort", m_password);
    Fields()->addLayout(rows);
    Fields()->addWidget(m_refusal);
    AddOkAndCancel();
    m_password->selectAll();  // the server may have refused it
    (suggested.user.isEmpty() ? m_user : m_password)->setFocus();
}

TLogin TArvLoginDialog::Login() const { return {m_user->text(), m_password->text()}; }

void TArvLoginDialog::ShowRefusal(const QString& refusal)
{
    m_refusal->setPlainText(TranslateText(refusal));
    m_refusal->setVisible(!refusal.isEmpty());
}

// A server at the end of a slow line takes its time, so the window shows that it is busy.
QString TArvLoginDialog::Check()
{
    const auto waitCursor = CreateWaitCursor();
    // Takes away the refusal of the previous attempt, which would otherwise seem to be about this
    // one.
    ShowRefusal({});
    setEnabled(false);
    // Paints at once, because the check runs in this same call and the event loop does not get its
    // turn before it.
    repaint();
    // Enables the dialog again on every way out, also when the check throws. It has to happen
    // before closeEvent sets the focus, which a disabled field would not take.
    const auto enable = qScopeGuard([this] { setEnabled(true); });
    return m_check(Login());
}

void TArvLoginDialog::closeEvent(QCloseEvent* event)
{
    // Only "OK" is checked. With any other result the refusal is empty and the dialog closes
    // without asking.
    const QString refusal = ModalResult() == ModalOk ? Check() : QString();
    if (refusal.isEmpty()) {
        TDialogForm::closeEvent(event);
        return;
    }
    ShowRefusal(refusal);
    // An ignored close event leaves the window open. The base class is not called here, so it does
    // not learn of the attempt. The password is selected so that typing replaces it.
    event->ignore();
    m_password->setFocus();
    m_password->selectAll();
}
