// TViewerConfig: the settings of a viewer, whose catalogue may have stayed on its disc.
#pragma once

#include "configuration/config.h"

// Desktops mount a disc below the name of whoever is logged in. Paths to one that has gone from its place
// lead to where the same catalogue is now.
class TViewerConfig : public TArvConfig
{
public:
    QString ReadPath(const QString& key, const QString& defaultPath = {}) const override;

private:
    struct TMovedDisc
    {
        QString from;
        QString to;
    };

    TMovedDisc FindMovedDisc() const;

    mutable TMovedDisc m_disc;
};
