// TProgramDisc: a viewer that runs from a disc can't do without it, and asks for it when it is taken out.
#pragma once

#include "foundation/system/disc_events.h"

class TProgramDisc
{
public:
    TProgramDisc();

    void Watch(bool startsFromDisc);  // does nothing unless this program lies on a disc

private:
    void OnCDRemoved(const QString& drive);

    TCDEvents m_events;
    QString m_drive;
    QString m_volumeId;
};
