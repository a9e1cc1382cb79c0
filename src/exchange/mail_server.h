// Sending an e-mail through a server (SMTP).
#pragma once

#include "exchange/mail.h"
#include "foundation/system/errors.h"

#include <chrono>
#include <functional>

enum class TMailEncryption : quint8
{
    None,
    StartTls,  // a server that doesn't offer it gets nothing
    Tls
};

int GetUsualPort(TMailEncryption encryption);

struct TMailServer
{
    QString host;
    int port = GetUsualPort(TMailEncryption::StartTls);
    TMailEncryption encryption = TMailEncryption::StartTls;
    QString user = {};  // none: the server wants no login
    QString password = {};
    QString trustedCertificates = {};                          // a file, in place of those of the system
    std::chrono::seconds patience = std::chrono::seconds(60);  // with a server that says nothing
};

bool IsMailHost(const QString& text);  // a name or an address, and no more

// TMailUnconfirmed: the whole mail was sent, but no answer came. The server may still deliver it.
class TMailUnconfirmed : public NqException
{
public:
    using NqException::NqException;
};

// True when the server has taken the mail, false when isCancelled has ended the sending; an NqException tells
// why it has failed. isCancelled is called many times a second, in the caller's thread.
bool SendMailByServer(const TMail& mail, const TMailServer& server, const std::function<bool()>& isCancelled);
