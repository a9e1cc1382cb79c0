// TStartOptions: what the command line asks of the viewer.
#pragma once

#include <QStringList>

struct TStartOptions
{
    QString projectFile;
    bool isPlainFile = false;     // it was named without an option: the user's own settings stay out
    bool choosesProject = false;  // in a file dialog
    QString variant;              // of the configuration
    QString link;                 // K_VARI,K_VER,K_MATNR,K_MVER
    QString priceFile;            // absolute
};

// The first argument is the program. One that begins with "/" is a path when there is such a file.
TStartOptions ReadStartOptions(const QStringList& arguments);

// Under which a viewer listens for further starts. One of another catalogue would look for the part in vain,
// or show its own of that number. A start whose project is missing goes to any viewer.
QString HandOverNameOf(const QString& projectFile);
// True when a running viewer has taken over the link, and this start has nothing more to do.
bool IsAnotherInstanceRunning(const QStringList& arguments);
