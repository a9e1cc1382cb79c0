// TModeDLg: the page that asks what is installed: everything or only the user's own files, and which viewers
// of other makers.
#pragma once

#include "installer/pages/install_page.h"

class QButtonGroup;
class QCheckBox;

class TModeDLg : public TInstBaseForm
{
    Q_OBJECT

public:
    TModeDLg(TArvForm& owner, TInstHost& host);

    void Prepare() override;
    void StoreChoices() override;

private:
    void AddMode(int number, const QStringList& explanations);
    QCheckBox* AddViewer(const QString& mode, const QString& name, const QString& heading,
                         const QString& caption, const QString& link = {});
    bool IsOffered(const QString& mode) const;

    QButtonGroup* m_modes;  // by their numbers
    QString m_folder;       // of the installation that the user was last asked about
    QCheckBox* m_acrobat;
    QCheckBox* m_svg;
};
