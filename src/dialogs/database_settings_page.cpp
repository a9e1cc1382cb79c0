#include "dialogs/database_settings_page.h"

#include "database/catalogue_database.h"
#include "dialogs/configure_forms.h"

TFormOptDBSpezial::TFormOptDBSpezial(const TArvSession& session, TNqForm* owner)
    : TTamselOptForm(session, owner)
{
    HelpContext = 8202;
    SetCaption("!!Datenbank Eigenschaften:");
}

void TFormOptDBSpezial::LoadSettings()
{
    m_settings = CreateConfigForm(GetDbs(), nullptr);
    if (m_settings)
        m_settings->EmbedControls(this);
}

bool TFormOptDBSpezial::Save() { return !m_settings || m_settings->SaveSettings(); }

void TFormOptDBSpezial::Validate(bool& isOk, QStringList& messages)
{
    const QStringList complaints = m_settings ? m_settings->CheckSettings() : QStringList();
    isOk = isOk && complaints.isEmpty();
    messages += complaints;
}

void TFormOptDBSpezial::SetActive(bool active)
{
    TTamselOptForm::SetActive(active);
    if (active) {
        LoadSettings();
    } else if (m_settings) {
        Save();
        m_settings.reset();
    }
}

void TFormOptDBSpezial::SetDialogOptions(bool showLocalFolder, bool showPassword, bool fixUtf8)
{
    if (!m_settings)
        return;
    m_settings->ShowLocalFolder = showLocalFolder;
    m_settings->ShowPassword = showPassword;
    m_settings->FixUtf8 = fixUtf8;
    m_settings->LoadSettings();
}
