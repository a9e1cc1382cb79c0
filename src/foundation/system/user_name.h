// Who works at this machine, and in whose home folder.
#pragma once

#include <QString>
#include <map>

struct TWorkstationUser
{
    QString user;
    QString domain;  // empty for an account of this machine
};

TWorkstationUser GetWorkstationUser();
// "user" or "DOMAIN\user". Where there is no domain, the computer's name can take its place.
QString GetCurrentUserName(bool withDomain = false, bool computerNameAllowed = false);

uint GetIdOfUser();  // also of one who has root's rights for a while

// With root's rights for a while, by "sudo" or a password window. What is started then works for root.
bool IsRootForAnotherUser();

// An administrator may have root's rights in the session and home of another user ("sudo -E"). Settings that
// root made there would lock that user out, so it takes its own home. So does everybody who has been told
// none, as in a system service. Called first of all.
void UseOwnHome();

// TOwnerOfHome: while it lives, root acts as the user in whose home a folder lies. What it makes is that
// user's then, and so are the menu and the settings that it finds. Elsewhere, and for others, nothing
// changes.
class TOwnerOfHome
{
public:
    explicit TOwnerOfHome(const QString& folder);
    ~TOwnerOfHome();
    TOwnerOfHome(const TOwnerOfHome&) = delete;

private:
    std::map<QByteArray, QByteArray> m_environment;  // of root; empty while it acts for itself
    uint m_group = 0;
};
