// TNqEmail: an e-mail that leaves in the way that the user has set up: by his mail program or by a server.
#pragma once

#include "dialogs/email_settings.h"

class TArvForm;

enum TNqEmailOption
{
    nqeOnlySmtp = 1 << 0,
    nqeOnlyMapi = 1 << 1,
    nqeSetupOnFirstTime = 1 << 2,
};
Q_DECLARE_FLAGS(TNqEmailOptions, TNqEmailOption)

class TNqEmail
{
public:
    explicit TNqEmail(TArvForm& owner) : m_owner(owner) {}

    TNqEmailOptions Options = nqeSetupOnFirstTime;
    TNqEmailSystem DefaultEmailSystem = nqdMapi;
    void SetShowAttachmentChoice(bool isShown) { m_showsAttachmentChoice = isShown; }

    QString HdrFrom;  // where the settings name a sender too, answers go here
    QString HdrTo;
    QString HdrBetreff;
    QStringList EmailText;
    QStringList EmailFiles;               // may be deleted after Send
    std::function<void()> OnLateFailure;  // the mail program couldn't be started, though Send took it for so

    TEmailSettings GetSettings() const;
    bool ShowSetupDialog();   // false when the user cancels
    bool SetupOnFirstTime();  // Send does it too; who makes the attachment needs the user's choice before
    // For work before Send: asks for the settings, checks the recipients, and that there is a mail program.
    // False when the user has cancelled, or has been told the reason.
    bool Prepare();
    // True when the server or the mail program has got the mail. Else the user has cancelled, or has been
    // told the reason.
    bool Send();
    bool MayHaveArrived() const { return m_mayHaveArrived; }  // though Send gave false

private:
    TMail MakeMail(const TEmailSettings& settings) const;
    bool Attempt(const std::function<bool(const TEmailSettings&, const TMail&)>& step);

    TArvForm& m_owner;
    bool m_showsAttachmentChoice = false;
    bool m_mayHaveArrived = false;
};
