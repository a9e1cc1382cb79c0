// TFormOptDBSpezial: the page with the settings of a database's engine, for wizards and options.
#pragma once

#include "dialogs/configure_form.h"
#include "frame/data_forms.h"

// The page shows the settings of the engine that the database has when the settings are loaded.
class TFormOptDBSpezial : public TTamselOptForm
{
    Q_OBJECT

public:
    TFormOptDBSpezial(const TArvSession& session, TNqForm* owner);

    // The options hold until the settings are loaded again.
    void SetDialogOptions(bool showLocalFolder, bool showPassword, bool fixUtf8);

    void LoadSettings() override;
    bool Save() override;  // false when nothing was saved, which the user knows by then
    void Validate(bool& isOk, QStringList& messages) override;
    void SetActive(bool active) override;

private:
    std::unique_ptr<TConfigureForm> m_settings;  // none for an engine without any
};
