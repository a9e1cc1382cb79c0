// TDialogApolloConfig: the folders of a catalogue in dBASE files, and how its texts are stored.
#pragma once

#include "dialogs/configure_form.h"

class QCheckBox;

class TDialogApolloConfig final : public TConfigureForm
{
    Q_OBJECT

public:
    TDialogApolloConfig(TArvDbsNat& database, TNqForm* owner);

    void LoadSettings() override;
    bool SaveSettings() override;

private:
    void FollowConvert();  // only converted texts have a choice of codings

    QLineEdit* m_dataFolder;
    QLineEdit* m_localFolder;
    QCheckBox* m_convert;
};
