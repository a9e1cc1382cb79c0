/*
 * Saves a form's settings in one batch, and passes a page's changes up through the pages that
 * contain it.
 */
#include "frame/data_forms.h"

#include "configuration/config.h"

bool TTamselDataForm::Save()
{
    if (!CanSave())
        return false;
    TUpdateGuard batch(GetConfig());
    WriteSettings();
    batch.Commit();
    return true;
}

void TTamselOptForm::SetModified(bool isModified)
{
    m_isModified = isModified;
    // An owner of another kind gives null here, which ends the climb.
    if (auto* dialog = qobject_cast<TTamselOptForm*>(Owner()))
        dialog->SetModified(isModified);
}

void TTamselOptForm::Changed()
{
    if (auto* dialog = qobject_cast<TTamselOptForm*>(Owner()))
        dialog->Changed();
}
