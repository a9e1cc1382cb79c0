/*
 * One single-shot timer is both the time limit of an opening and the carrier of its result, so
 * Finished comes from the event loop either way.
 */
#include "imaging/model_player.h"

TModelPlayer::TModelPlayer(QWidget* parent) : QWidget(parent)
{
    m_finishTimer.setSingleShot(true);
    connect(&m_finishTimer, &QTimer::timeout, this, &TModelPlayer::Finished);
}

void TModelPlayer::Open(const QString& fileName, const TMapStrToStr& parameters)
{
    m_fileError = TimedOut;
    // Runs before StartOpening, since a report made from within that call would otherwise be
    // dropped as too late.
    m_finishTimer.start(m_timeLimit);
    StartOpening(fileName, parameters);
}

void TModelPlayer::ReportFinished(int fileError)
{
    if (!m_finishTimer.isActive())
        return;  // too late
    m_fileError = fileError;
    m_finishTimer.start(0);
}

QString AppendToModelPath(const QString& path, const QString& name)
{
    return path.isEmpty() ? name : path + u'\n' + name;
}

QStringList SplitModelPath(const QString& path)
{
    QStringList names = path.split(u'\n');
    while (!names.isEmpty() && names.last().isEmpty())
        names.removeLast();
    return names;
}
