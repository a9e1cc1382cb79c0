// What the desktop gives to all programs: clipboard, default programs, icons and fonts.
#pragma once

#include <QFont>
#include <QIcon>
#include <QStringList>

void SetClipboardWideText(const QString& text);

// Opens a file or an address with the desktop's program for it. With arguments the file is a program, which
// is started with them in the folder. False when either is missing or can't be started.
bool ShellExecuteFile(const QString& file, const QString& folder = {}, const QStringList& arguments = {});

bool OpenWithShell(const QString& fileOrAddress);  // the same, under a wait cursor

// The icon of the file's type. None when there is no icon, or only the one of all unknown types and the
// type's own is wanted.
QIcon GetFileIcon(const QString& fileName, bool specificOnly = false);

enum class TSystemFont
{
    Caption = 0,
    SmallCaption = 1,
    Menu = 2,
    Status = 3,
    Message = 4
};

QFont GetSystemFont(TSystemFont kind);
inline QString GetSystemFontName(TSystemFont kind) { return GetSystemFont(kind).family(); }
QStringList ListFontFamilies();
