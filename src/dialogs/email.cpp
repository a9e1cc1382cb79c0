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

bool TNqEmail::Send()
{
    if (!SetupOnFirstTime())
        return false;
    const TMail mail = {HdrFrom.trimmed(), HdrTo, HdrBetreff, EmailText.join(u'\n'), EmailFiles};
    try {
        if (const TEmailSettings settings = GetSettings(); settings.system == nqdSmtp)
            return SendByServer(mail, settings);
        const auto cursor = CreateWaitCursor();
        HandMailToProgram(mail, OnLateFailure);
        return true;
    } catch (const TMailUnconfirmed& error) {
        m_mayHaveArrived = true;
        ShowErrorMessage(error.Text());
        return false;
    } catch (const NqException& error) {
        ShowErrorMessage(TranslateText("!!Die E-Mail wurde nicht gesendet.") + "\n\n" +
                         TranslateText(error.Text()));
        return false;
    }
}

// Servers take mail only from the address that has logged in.
bool TNqEmail::SendByServer(TMail mail, const TEmailSettings& settings) const
{
    if (!settings.sender.isEmpty()) {
        if (mail.from != settings.sender && IsMailAddress(mail.from))
            mail.replyTo = mail.from;
        mail.from = settings.sender;
    }
    const auto progress = TUserPrompts::Current().StartProgress("!!E-Mail wird gesendet", true);
    progress->SetMessage(mail.to);
    progress->SetProgress(0, 0);
    return SendMailByServer(mail, settings.server, [&] { return progress->IsCancelled(); });
}
