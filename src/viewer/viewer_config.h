// TViewerConfig: the settings of a viewer, whose catalogue may have stayed on its disc.
#pragma once

#include "configuration/config.h"

#include <QHash>

// Desktops mount a disc below the name of whoever is logged in. Paths to one that has gone from its place
// lead to where the same catalogue is now. While another catalogue's disc is there, they lead nowhere.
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
    QString FindOtherCatalogue(const QString& dataFolder) const;  // its project; empty for the same catalogue

    mutable TMovedDisc m_disc;
    mutable QHash<QString, QString>
        m_otherCatalogues;  // by this project, and the catalogue that was compared
};
