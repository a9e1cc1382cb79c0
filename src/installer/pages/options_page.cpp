/*
 * Sums up the stored choices in rows of caption and value and, for an installation beside its
 * medium, adds a panel that asks for the copy mode and the project selection. Prepare decides
 * whether the panel shows, lets ShowChoices fill the rows and sets the panel's buttons from the
 * parameters. CopyModeChanged keeps the check box in step with the copy mode. StoreChoices reads
 * back from the panel's hidden state which kind of installation this is, so Prepare must have run
 * before it.
 */
#include "installer/pages/options_page.h"

#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/setup_tools.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QRadioButton>

TViewerOptionenDLG::TViewerOptionenDLG(TArvForm& owner, TInstHost& host)
    : TInstBaseForm(owner, host, "!!gewählte Optionen"),
      m_values(new QFormLayout),
      m_onlyProgram(new QRadioButton("!!Nur Programm kopieren")),
      m_onlyData(Named("RG_Copymode", new QRadioButton("!!Nur Daten kopieren"))),
      m_selectsProject(Named("cb_SelectProject", new QCheckBox("!!Viewer startet mit Projektauswahl")))
{
    m_values->setContentsMargins({});
    m_values->setHorizontalSpacing(Scaled(24));
    m_language = AddValue("!!Startsprache Programm");
    m_mode = AddValue("!!Installationsart");
    m_cdSet = AddValue("!!CD-Satz");
    m_acrobat = AddValue("!!Acrobat Reader installieren");
    m_svg = AddValue("!!SVG Viewer installieren");
    m_cdPanel = MakeCdPanel();
    Content().addLayout(m_values);
    Content().addWidget(m_cdPanel);
    Content().addStretch();
    // One connection covers both radio buttons: they share a parent and exclude each other, so a
    // click on either one toggles this one.
    connect(m_onlyData, &QRadioButton::toggled, this, &TViewerOptionenDLG::CopyModeChanged);
}

QLabel* TViewerOptionenDLG::AddValue(const QString& caption)
{
    // The value label is returned because it later serves as the handle of its row: ShowChoices
    // passes it to setRowVisible, which hides the caption with it.
    auto* value = new QLabel;
    m_values->addRow(new QLabel(caption), value);
    return value;
}

QWidget* TViewerOptionenDLG::MakeCdPanel()
{
    auto* panel = Named("Pan_CDINST", new QWidget);
    auto* layout = MakeTightLayout<QVBoxLayout>(panel);
    auto* title = new QLabel("!!CD-Installation");
    SetTextKind(*title, TTextKind::Caption);
    layout->addSpacing(Scaled(16));
    layout->addWidget(title);
    for (QWidget* choice : QWidgetList{m_onlyProgram, m_onlyData, m_selectsProject})
        layout->addWidget(choice);
    return panel;
}

void TViewerOptionenDLG::Prepare()
{
    const bool isCdMode = Parameters().IsBesideMedium();
    m_cdPanel->setVisible(isCdMode);
    SetHeadline(isCdMode ? QString("!!gewählte und zusätzliche Optionen") : QString("!!gewählte Optionen"));
    SetInfo(isCdMode ? QString("!!Möchten Sie noch spezielle Optionen nutzen?")
                     : QString("!!Haben Sie Ihre Optionen überprüft?"));
    ShowChoices();
    // Just the exact text "0" selects copying the program; with another value the data button is
    // ticked.
    const bool copiesOnlyData = Parameters().Flag(params::CopyMode) != "0";
    (copiesOnlyData ? m_onlyData : m_onlyProgram)->setChecked(true);
    // Called directly because toggled isn't emitted when setChecked changes nothing, as on a
    // second visit with the same copy mode. The check box would then miss a changed SelectProject.
    CopyModeChanged();
    m_host.SetButtonState(TInstButtonState::AllVisible);
}

void TViewerOptionenDLG::ShowChoices()
{
    const auto yesOrNo = [this](const TInstParam& param) {
        return TranslateText(IsOn(param) ? QString("!!Ja") : QString("!!Nein"));
    };
    const QString language = Parameters().ViewerLanguage();
    const QString languageName = LanguageNameForCode(GetLanguagePluginManager(), language);
    // A language without a known name is shown by its bare code instead of an empty value.
    m_language->setText(languageName.isEmpty() ? language : TranslateText(languageName));
    const int mode = FindInstallMode(Parameters().Value(params::SelectMode));
    // The caption is written for a radio button, where an ampersand marks the shortcut key. A
    // plain label would show the character itself.
    m_mode->setText(RemoveChar(TranslateText(GetInstallModeCaption(mode)), u'&'));
    m_cdSet->setText(yesOrNo(params::CdSatz));
    m_acrobat->setText(yesOrNo(params::InstallAcrobat));
    m_svg->setText(yesOrNo(params::InstallSvg));
    const QStringList modes = Parameters().List(params::InstallModi);
    m_values->setRowVisible(m_cdSet, !IsOn(params::IsDovrelInstall));
    m_values->setRowVisible(m_acrobat, modes.contains("ACROBAT"));
    m_values->setRowVisible(m_svg, modes.contains("SVG"));
}

// Without a program of its own, the installed catalogue is one of several to choose from.
void TViewerOptionenDLG::CopyModeChanged()
{
    const bool onlyData = m_onlyData->isChecked();
    // Copying only the data forces the tick and locks the box. Back at copying the program, the
    // box takes the stored parameter again: with SelectProject off it goes from ticked and locked
    // to clear and free.
    m_selectsProject->setChecked(onlyData || IsOn(params::SelectProject));
    m_selectsProject->setEnabled(!onlyData);
}

// Other installations than that beside the medium always bring the program.
void TViewerOptionenDLG::StoreChoices()
{
    // isHidden gives the panel's own state as Prepare set it. isVisible would also be false
    // whenever the page around it isn't shown.
    const bool isCdMode = !m_cdPanel->isHidden();
    if (isCdMode)
        Parameters().SetFlag(params::SelectProject, m_selectsProject->isChecked());
    // Without the panel the copy mode is cleared, even if the data button is still ticked from
    // before, while SelectProject above keeps its value.
    Parameters().SetFlag(params::CopyMode, isCdMode && m_onlyData->isChecked());
}
