/*
 * Shows a preview of the picture whose path stands in the edit. Each change of the text, by the
 * user or by LoadSettings, reaches ShowLogo through the textChanged signal. WriteSettings compares
 * the path with m_loaded, so LoadSettings has to run before it.
 */
#include "quotation/settings/misc_page.h"

#include "configuration/config.h"
#include "fields/picture_files.h"
#include "interface/edits/file_edits.h"
#include "interface/forms/form_building.h"
#include "interface/forms/wizard_pages.h"
#include "interface/style/looks.h"
#include "quotation/page_building.h"
#include "quotation/quotation_keys.h"

#include <QFormLayout>

TFormQuoteMiscConfig::TFormQuoteMiscConfig(TArvForm& owner)
    : TTamselOptForm(&owner),
      m_logo(Named("imgLogo", new QLabel)),
      m_file(Named("edtLogoFile", new TNqFileNameEdit))
{
    m_file->request.filter = "!!Bilder (*.bmp, *.jpg, *.jpeg, *.gif, *.png)|*.bmp;*.jpg;*.jpeg;*.gif;*.png";
    m_logo->setFixedSize(Scaled(160), Scaled(160));
    m_logo->setAlignment(Qt::AlignCenter);
    QFormLayout* rows = MakeSettingsRows(*this);
    rows->addRow(MakeSectionCaption("!!Firmenlogo"));
    rows->addRow(m_file);
    rows->addRow(m_logo);
    connect(m_file, &QLineEdit::textChanged, this, &TFormQuoteMiscConfig::ShowLogo);
}

void TFormQuoteMiscConfig::LoadSettings()
{
    m_file->setText(GetQuotationConfig().Read(keys::DealerLogo));
    // Taken from the edit and not from the configuration, so both sides of the later comparison
    // have passed through the same control.
    m_loaded = m_file->text();
}

void TFormQuoteMiscConfig::WriteSettings()
{
    if (m_file->text() != m_loaded)
        GetQuotationConfig().Write(keys::DealerLogo, m_file->text());
}

void TFormQuoteMiscConfig::ShowLogo()
{
    const QPixmap logo = QPixmap::fromImage(LoadPictureFile(m_file->text()).image);
    // A picture that fits keeps its size. At a scale of 1, one of 400 x 200 pixels becomes 160 x
    // 80.
    const bool isLarger = logo.width() > m_logo->width() || logo.height() > m_logo->height();
    m_logo->setPixmap(isLarger ? logo.scaled(m_logo->size(), Qt::KeepAspectRatio, Qt::SmoothTransformation)
                               : logo);
}
