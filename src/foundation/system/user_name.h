// The name of the user who works at this machine.
#pragma once

#include <QString>

struct TWorkstationUser
{
    QString user;
    QString domain;  // empty for an account of this machine
};

TWorkstationUser GetWorkstationUser();
// "user" or "DOMAIN\user". Where there is no domain, the computer's name can take its place.
QString GetCurrentUserName(bool withDomain = false, bool computerNameAllowed = false);
