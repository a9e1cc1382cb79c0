/*
 * Remembers the drive and volume of the disc the program was started from, and holds the user in a
 * message until that volume is back.
 */
#include "viewer/program_disc.h"

#include "foundation/files/paths.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"

TProgramDisc::TProgramDisc()
{
    m_events.SetEnabled(false);
    QObject::connect(&m_events, &TCDEvents::AfterRemove, &m_events,
                     [this](const QString& drive) { OnCDRemoved(drive); });
}

void TProgramDisc::Watch(bool startsFromDisc)
{
    m_drive = startsFromDisc ? TCDEvents::DriveOfPath(GetProgramDir()) : QString();
    m_volumeId = TCDEvents::GetVolumeId(m_drive);
    // An empty drive, as after a start from elsewhere, isn't in the list, so the events stay off.
    m_events.SetEnabled(TCDEvents::ListCDDrives().contains(m_drive));
}

void TProgramDisc::OnCDRemoved(const QString& drive)
{
    if (drive != m_drive)
        return;
    // Off while the message is open, so that another removal doesn't stack a second one.
    m_events.SetEnabled(false);
    do
        ShowInfoMessage(TranslateText("!!Die Programm CD wurde entfernt!") + "\r\n" +
                        TranslateText("!!Bitte legen Sie die CD wieder in Ihr Laufwerk!"));
    while (TCDEvents::GetVolumeId(m_drive) != m_volumeId);
    m_events.SetEnabled(true);
}
