#include "dialogs/email.h"

#include "dialogs/email_setup_dialog.h"
#include "exchange/mail_program.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"

TEmailSettings TNqEmail::GetSettings() const
{
    TEmailSettings settings = TEmailSettings::Load(m_owner.GetConfig(), DefaultEmailSystem);
    if (Options & nqeOnlySmtp)
        settings.system = nqdSmtp;
    else if (Options & nqeOnlyMapi)
        settings.system = nqdMapi;
    return settings;
}

bool TNqEmail::ShowSetupDialog()
{
    const bool offersSystems = !(Options & nqeOnlySmtp) && !(Options & nqeOnlyMapi);
    return TFormEmailSetup(m_owner, GetSettings(), offersSystems, m_showsAttachmentChoice).ShowModal() ==
           ModalOk;
}

bool TNqEmail::SetupOnFirstTime()
{
    return !(Options & nqeSetupOnFirstTime) || TEmailSettings::AreStored(m_owner.GetConfig()) ||
           ShowSetupDialog();
}

// Servers take mail only from the address that has logged in.
TMail TNqEmail::MakeMail(const TEmailSettings& settings) const
{
    TMail mail = {WithoutNames(HdrFrom), WithoutNames(HdrTo), HdrBetreff, EmailText.join(u'\n'), EmailFiles};
    if (settings.system != nqdSmtp || settings.sender.isEmpty())
        return mail;
    if (mail.from != settings.sender && IsMailAddress(mail.from))
        mail.replyTo = mail.from;
    mail.from = settings.sender;
    return mail;
}

static bool HandToServer(const TMail& mail, const TMailServer& server)
{
    const auto progress = TUserPrompts::Current().StartProgress("!!E-Mail wird gesendet", true);
    progress->SetMessage(mail.to);
    progress->SetProgress(0, 0);
    return SendMailByServer(mail, server, [&] { return progress->IsCancelled(); });
}

bool TNqEmail::Attempt(const std::function<bool(const TEmailSettings&, const TMail&)>& step)
{
    if (!SetupOnFirstTime())
        return false;
    try {
        const TEmailSettings settings = GetSettings();
        return step(settings, MakeMail(settings));
    } catch (const TMailUnconfirmed& error) {
        m_mayHaveArrived = true;
        ShowErrorMessage(error.Text());
    } catch (const NqException& error) {
        ShowErrorMessage(TranslateText("!!Die E-Mail wurde nicht gesendet.") + "\n\n" +
                         TranslateText(error.Text()));
    }
    return false;
}

bool TNqEmail::Prepare()
{
    return Attempt([](const TEmailSettings& settings, const TMail& mail) {
        const bool usesServer = settings.system == nqdSmtp;
        if (usesServer || !mail.to.trimmed().isEmpty())  // else the user enters it in his mail program
            GetRecipients(mail);
        if (!usesServer)
            CheckMailProgram();
        return true;
    });
}

bool TNqEmail::Send()
{
    return Attempt([this](const TEmailSettings& settings, const TMail& mail) {
        if (settings.system == nqdSmtp)
            return HandToServer(mail, settings.server);
        const auto cursor = CreateWaitCursor();
        HandMailToProgram(mail, OnLateFailure);
        return true;
    });
}
