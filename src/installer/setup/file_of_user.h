// TFileOfUser: holds on to a file while a new one takes its place, by a second name.
#pragma once

#include "installer/setup/install_parameters.h"

class TFileOfUser
{
public:
    explicit TFileOfUser(const QString& path);  // an empty one is none
    // A copy that differs from what is in the place now may be the only one, and stays.
    ~TFileOfUser();
    TFileOfUser(const TFileOfUser&) = delete;

    QString MoveToBackup(const TInstCfgList& parameters);  // where it lies then; empty when there was none

private:
    QString m_path;
    QString m_secondName;
};
