// Shortcuts: ".desktop" files in the applications menu, on the desktop, and beside a program.
#pragma once

#include "foundation/files/special_folders.h"

#include <QStringList>

struct TShellLinkInfo
{
    QString target;  // the program or document that it starts
    QString groupName;
    QStringList arguments = {};
    QString description = {};  // its caption, and the name of its file
    QString workingFolder = {};
    QString iconFile = {};
};

// The shortcut's file. An NqException when it can't be written.
QString CreateShellLinkInFolder(const TShellLinkInfo& info, TSpecialFolder folder);  // in the group's folder
QString ShellLinkFile(const TShellLinkInfo& info, TSpecialFolder folder);            // where that makes it
void SetShellLinkInfo(const QString& linkFile, const TShellLinkInfo& info);
// Both are empty when the shortcut can't be read: users change their menus.
QString WorkingFolderOfLink(const QString& linkFile);
QString CommandOfLink(const QString& linkFile);  // as it is written there
void RenameLink(const QString& linkFile, const QString& newFile, const QString& description);

QString LinkFileBesideTarget(const QString& description,
                             const QString& target);  // empty: nobody can write it
bool CreateLinkBesideTarget(const TShellLinkInfo& info);
bool CreateLinkFile(const QString& linkFile, const TShellLinkInfo& info);

// The file name for a description that comes from outside; it never leads to another folder.
QString LinkFileName(const QString& description);
QString LinkGroupFolder(const QString& groupName, TSpecialFolder folder);

// Splits what a setting starts into the program and its arguments: "Arv.exe /OPENCONFIG". A blank in the
// program's path splits nothing.
struct TProgramCall
{
    QString program;
    QStringList arguments;
};
TProgramCall SplitProgramCall(const QString& text);
bool StartProgram(const QString& program,
                  const QStringList& arguments = {});  // false when it can't be started
