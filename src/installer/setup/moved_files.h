// What an installation has put into the folder "Backup", and where it lay before.
#pragma once

#include <QList>
#include <QString>

class TArvConfigXML;

struct TMovedFile
{
    QString place;
    QString backup;
};

// The user's own files and folders, as the install log names them. Of several from one place, the first is
// what he had there before the catalogue came.
QList<TMovedFile> ReadMovedFiles(const TArvConfigXML& log, const QString& folder);
void AddMovedFiles(TArvConfigXML& log, const QString& folder, const QList<TMovedFile>& files);
