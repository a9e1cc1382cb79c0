/*
 * Catches what would leave the program by two ways, Qt's URL handlers and an xdg-open found
 * through PATH, and gathers both as lines of one file in a temporary folder.
 */
#include "support/noted_openings.h"

#include <QDesktopServices>
#include <QFile>

static const QStringList schemes = {"http", "https", "mailto"};

TNotedOpenings::TNotedOpenings() : m_path(qgetenv("PATH"))
{
    for (const QString& scheme : schemes)
        QDesktopServices::setUrlHandler(scheme, this, "Note");
    // The folder goes in front, so that its xdg-open is found before the system's.
    qputenv("PATH", m_folder.path().toUtf8() + ':' + m_path);
    OpenFilesWith(0);
}

TNotedOpenings::~TNotedOpenings()
{
    for (const QString& scheme : schemes)
        QDesktopServices::unsetUrlHandler(scheme);
    qputenv("PATH", m_path);
}

void TNotedOpenings::OpenFilesWith(int exitCode)
{
    QFile script(m_folder.filePath("xdg-open"));
    if (script.open(QFile::WriteOnly))
        script.write("#!/bin/sh\nbasename \"$1\" >>\"${0%/*}/opened\"\nexit " + QByteArray::number(exitCode) +
                     '\n');
    script.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

void TNotedOpenings::Note(const QUrl& url)
{
    QFile opened(m_folder.filePath("opened"));
    if (opened.open(QFile::Append))
        opened.write(url.fileName().toUtf8() + '\n');
}

QStringList TNotedOpenings::Take()
{
    QFile opened(m_folder.filePath("opened"));
    if (!opened.open(QFile::ReadOnly))
        return {};
    const QStringList names = QString::fromUtf8(opened.readAll()).split(u'\n', Qt::SkipEmptyParts);
    // Without this, the next call would return the same names again.
    opened.remove();
    return names;
}
