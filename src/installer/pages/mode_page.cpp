/*
 * Offers the installation modes as radio buttons and two viewers as check boxes, and carries the
 * choices between these widgets and the installation parameters. The constructor builds the
 * widgets once and hides those whose name isn't in the InstallModi list. Prepare then loads the
 * parameters into them, and StoreChoices writes them back. A mode's number ties it all together:
 * it is the index into InstModes() as well as the id in the button group.
 */
#include "installer/pages/mode_page.h"

#include "installer/setup/destination_folder.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QRadioButton>

TModeDLg::TModeDLg(TArvForm& owner, TInstHost& host)
    : TInstBaseForm(owner, host, "!!Installationsart"),
      m_modes(new QButtonGroup(this))
{
    SetInfo("!!Wie soll %s installiert werden?");
    AddText("!!Wählen Sie Ihre Installationsart aus und drücken Sie auf Weiter.");
    AddMode(0, {"!!Komplette Installation der CD auf die Festplatte !",
                "!!Alle Dateien werden auf die Festplatte in den Installationsordner übertragen."});
    AddMode(1, {"!!Nur die benutzerspezifischen Dateien werden auf die Festplatte in den Installationsordner "
                "übertragen."});
    AddMode(2, {"!!Die Dateien und die Datenbank werden für mehrere Benutzer auf einen Server übertragen."});
    m_acrobat = AddViewer("ACROBAT", "cb_Acrobat", "!!Anzeige von PDF Dokumenten",
                          "!!Installation des Acrobat Reader", "https://get.adobe.com/reader/");
    m_svg = AddViewer("SVG", "cb_Svg", "!!Anzeige von SVG Zeichnungen", "!!Installation Adobe SVG Viewer");
    Content().addStretch();
}

bool TModeDLg::IsOffered(const QString& mode) const
{
    return Parameters().List(params::InstallModi).contains(mode);
}

void TModeDLg::AddMode(int number, const QStringList& explanations)
{
    auto* button = Named(InstModes()[number].name, new QRadioButton(GetInstallModeCaption(number)));
    m_modes->addButton(button, number);
    QWidgetList widgets = {button};
    for (const QString& explanation : explanations) {
        QLabel* text = MakeParagraph(explanation);
        SetTextKind(*text, TTextKind::Second);
        // The last explanation gets a gap below it, which sets the mode apart from the next one.
        // It is recognised by its text, so two equal explanations would both get the gap.
        text->setContentsMargins(Scaled(26), 0, 0, Scaled(explanation == explanations.last() ? 8 : 0));
        widgets += text;
    }
    // Added to the layout before setVisible: a widget without a parent would open as a window of
    // its own.
    for (QWidget* widget : std::as_const(widgets)) {
        Content().addWidget(widget);
        widget->setVisible(IsOffered(InstModes()[number].name));
    }
}

QCheckBox* TModeDLg::AddViewer(const QString& mode, const QString& name, const QString& heading,
                               const QString& caption, const QString& link)
{
    auto* area = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(area);
    auto* title = new QLabel(heading);
    auto* box = Named(name, new QCheckBox(caption));
    SetTextKind(*title, TTextKind::Caption);
    layout->addSpacing(Scaled(8));
    layout->addWidget(title);
    layout->addWidget(box);
    if (!link.isEmpty()) {
        auto* address = new QLabel(QString("<a href=\"%1\">%1</a>").arg(link));
        address->setOpenExternalLinks(true);
        layout->addWidget(address);
    }
    Content().addWidget(area);
    area->setVisible(IsOffered(mode));
    return box;
}

void TModeDLg::Prepare()
{
    const QString folder = Parameters().InstallFolder();
    // Compares with the folder of the last visit and remembers the new one in a single step. With
    // the same folder the stored mode comes back; after a change of folder, a mode is suggested
    // afresh.
    const bool hasChosen = std::exchange(m_folder, folder) == folder;
    const QString name =
        hasChosen ? Parameters().Value(params::SelectMode) : SuggestInstallMode(Parameters(), GetConfig());
    const int mode = std::max(0, FindInstallMode(name));
    // The group is exclusive, so a later tick replaces an earlier one. If mode 1 is wanted but
    // hidden while 0 and 2 are offered, 2 is ticked, then 0, and 0 remains. isHidden is asked, not
    // isVisible, because it also holds while the page itself isn't on screen.
    for (const int number : {2, 1, 0, mode})  // the last one that can be chosen is
        if (QAbstractButton* button = m_modes->button(number); button && !button->isHidden())
            button->setChecked(true);
    // A viewer that isn't offered is unticked even if its flag is set, so StoreChoices then clears
    // the flag.
    m_acrobat->setChecked(IsOffered("ACROBAT") && IsOn(params::InstallAcrobat));
    m_svg->setChecked(IsOffered("SVG") && IsOn(params::InstallSvg));
    m_host.SetButtonState(TInstButtonState::AllVisible);
}

void TModeDLg::StoreChoices()
{
    // checkedId is -1 when no button is ticked; mode 0 is stored then.
    const int number = std::max(0, m_modes->checkedId());
    Parameters().SetInstallParam(params::SelectMode, InstModes()[number].name, QString::number(number));
    Parameters().SetFlag(params::InstallAcrobat, m_acrobat->isChecked());
    Parameters().SetFlag(params::InstallSvg, m_svg->isChecked());
}
