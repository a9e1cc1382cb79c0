// TEmailSettings: how the user's e-mails leave.
#pragma once

#include "exchange/mail_server.h"

class TArvConfig;

enum TNqEmailSystem
{
    nqdSmtp,
    nqdMapi  // the user's mail program
};

struct TEmailSettings
{
    static bool AreStored(const TArvConfig& config);
    static TEmailSettings Load(const TArvConfig& config, TNqEmailSystem defaultSystem);
    void Save(TArvConfig& config) const;

    TNqEmailSystem system = nqdMapi;
    TMailServer server = {};
    QString sender = {};
    bool attachesXml = false;  // else an order is attached as text
};
