#include "installer/pages/viewer_language_page.h"

#include "frame/language_flag.h"
#include "installer/setup/install_languages.h"
#include "installer/setup/setup_tools.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QComboBox>

TViewerSpracheDLG::TViewerSpracheDLG(TArvForm& owner, TInstHost& host)
    : TInstBaseForm(owner, host, "!!Sprachauswahl  Viewer"),
      m_viewerLanguages(host.Run().languages.Folder()),
      m_language(Named("cb_language", new QComboBox)),
      m_flag(new QLabel)
{
    SetInfo("!!In welcher Sprache der Bedienoberfläche soll der Katalog starten?");
    m_viewerLanguages.LoadPlugins();
    for (const QString& code : ListOfferedLanguages(Parameters(), params::AvailLangViewer, m_viewerLanguages))
        m_language->addItem(LanguageNameForCode(m_viewerLanguages, code), code);
    connect(m_language, &QComboBox::activated, this, &TViewerSpracheDLG::ChooseLanguage);

    AddText("!!Bitte wählen Sie die Startsprache des Viewers ");
    auto* row = MakeTightLayout<QHBoxLayout>(nullptr, Scaled(12));
    m_language->setMinimumWidth(Scaled(240));
    row->addWidget(m_language);
    row->addWidget(m_flag);
    row->addStretch();
    Content().addLayout(row);
    Content().addStretch();
}

void TViewerSpracheDLG::Prepare()
{
    if (m_language->count() > 0) {
        ProposeLanguageOfUser(Parameters(), GetConfig());
        int position = -1;
        for (const QString& code : {Parameters().ViewerLanguage(), QString("EN")})
            if (position < 0)
                position = m_language->findData(code, Qt::UserRole, Qt::MatchFixedString);
        m_language->setCurrentIndex(std::max(position, 0));
        ChooseLanguage();
    }
    m_host.SetButtonState(TInstButtonState::AllVisible);
}

void TViewerSpracheDLG::ChooseLanguage()
{
    const QString code = m_language->currentData().toString();
    Parameters().SetInstallParam(params::InstViewerSprache, code);
    m_flag->setVisible(GetConfig().ShowLanguageFlags());
    m_flag->setPixmap(
        FlagOfLibrary(m_viewerLanguages, code, devicePixelRatio()).pixmap(Scaled(24), Scaled(15)));
}
