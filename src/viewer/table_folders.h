// Folders with lists and notes of the user's: in installations, beside their catalogues, and in his home, for
// catalogues beside which he can't write.
#pragma once

#include "configuration/config.h"

#include <QStringList>

class QDateTime;

// An installed catalogue that the user can't write in is no reason to delete his notes and orders.
bool LeavesNothing(const TArvConfig& config);
bool CanUseInPlace(const QString& folder);
bool IsFilled(const QString& folder);  // since its first use

// The project that last used a folder of the user's, and when: a copy of his home may have other dates.
struct TLastUse
{
    QString project;  // empty in a folder that was made before they were noted
    QString time;
    QStringList awaited;  // the user's own installations that were away when the folder was begun

    bool IsOf(const TArvConfig& config) const
    {
        return project.isEmpty() || project == config.GetProjectFileName();
    }
};

QString TimeText(const QDateTime& time);
TLastUse ReadLastUse(const QString& folder);
void NoteUse(const TArvConfig& config, const QString& folder, const QStringList& awaited);

QString TablesOf(const QString& installation);
// True when the user has written beside the catalogue. What he shares with colleagues belongs to one of them,
// or to the administrator, and stays where they find it.
bool HasTablesOfUser(const QString& installation);
// Also when he has shared them with colleagues. What he can't even read now was his when he opened it.
bool HasWrittenIn(const QString& installation);
QStringList ListFoldersOfOwnInstallations(const TArvConfig& config);  // they outlive their uninstaller
