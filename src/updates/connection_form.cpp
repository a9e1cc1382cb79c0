/*
 * Builds a modal dialog with a tab for HTTP, one for FTP and one for a folder, and moves a
 * connection's settings between the configuration and the widgets. The constructor creates the
 * pages and then calls LoadSettings, which fills m_settings and hands over to ShowSettings.
 * SaveSettings goes the other way: TakeSettings reads the widgets into m_settings, which is stored
 * and then shown again. m_settings lives on between these steps, so it keeps what the widgets
 * don't show, such as the host of a proxy that is switched off.
 */
#include "updates/connection_form.h"

#include "configuration/config.h"
#include "foundation/files/paths.h"
#include "foundation/text/translation.h"
#include "interface/edits/file_edits.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/scrolling_rows.h"
#include "interface/style/looks.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QFormLayout>
#include <QGroupBox>
#include <QTabWidget>

namespace {

QLineEdit* MakeEdit(const QString& name) { return Named(name, new QLineEdit); }

QLineEdit* MakePasswordEdit(const QString& name)
{
    QLineEdit* edit = MakeEdit(name);
    edit->setEchoMode(QLineEdit::Password);
    return edit;
}

// An empty caption makes QFormLayout add the field without a label, as with m_withCert.
struct TRow
{
    QString caption;
    QWidget* field;
};

// The fields arrive without a parent. addRow hands them to the group, which deletes them with
// itself.
QGroupBox* MakeGroup(const QString& name, const QString& caption, const QList<TRow>& rows)
{
    auto* group = Named(name, new QGroupBox(caption));
    auto* layout = new QFormLayout(group);
    for (const TRow& row : rows)
        layout->addRow(row.caption, row.field);
    return group;
}

QWidget* MakePage(const QString& name, const QList<QWidget*>& groups)
{
    auto* layout = new QVBoxLayout;
    for (QWidget* group : groups)
        layout->addWidget(group);
    // Takes up the spare height, so that the groups stay together at the top of a tall page.
    layout->addStretch();
    auto* page = Named(name, new TScrollingRows(*layout));
    layout->setContentsMargins(Scaled(8), Scaled(8), Scaled(8), Scaled(8));
    SetGround(*page->viewport(), QPalette::Window);
    return page;
}

}  // namespace

// HttpOnly and UseCdOriginal keep their false, so all three tabs are shown and the settings belong
// to the section itself. The caller isn't told whether the user chose OK or cancelled.
void ShowConnectionDialog(TArvForm& owner, const QString& caption, const QString& section,
                          TConnectionConfigType direction)
{
    TFormConnectionCfg dialog(owner, {.section = section, .direction = direction});
    dialog.SetCaption(caption);
    dialog.ShowModal();
}

TFormConnectionCfg::TFormConnectionCfg(TArvForm& owner, const TConnectionDialogOptions& options)
    : TArvForm(&owner),
      m_options(options),
      m_protocols(Named("PC_Protocol", new QTabWidget))
{
    HelpContext = 8050;
    auto* layout = new TDialogLayout(*this, "!!Konfiguration");
    m_heading = &layout->Heading();
    // The order of the tabs must match TNqWebCopyProtocol: ShowSettings makes a tab index of the
    // protocol, and TakeSettings casts the index back.
    m_protocols->addTab(MakeHttpPage(), "!!Http/Https");
    m_protocols->addTab(MakeFtpPage(), "!!FTP");
    m_protocols->addTab(MakeFilePage(), "!!Dateisystem");
    // Hidden rather than left out, so that the tabs keep their indices and ShowSettings and
    // TakeSettings find all their widgets.
    m_protocols->setTabVisible(wpFtp, !options.HttpOnly);
    m_protocols->setTabVisible(wpFile, !options.HttpOnly);
    m_protocols->setMinimumWidth(Scaled(480));
    layout->Fields().addWidget(m_protocols);
    QPushButton* save = layout->AddSideButton("!!Übernehmen");
    save->setObjectName("Btn_Save");
    layout->AddButton("!!Abbruch", ModalCancel)->setObjectName("Btn_Cancel");
    QPushButton* saveAll = layout->AddButton("!!OK", ModalOk);
    saveAll->setObjectName("Btn_Saveall");
    layout->SetMainStep(*saveAll);
    // This button stores without a modal result of its own, while OK stores through closeEvent.
    // The connections and LoadSettings use widgets that the Make methods create, so they come
    // after the pages.
    connect(save, &QPushButton::clicked, this, &TFormConnectionCfg::SaveSettings);
    connect(m_httpProxy, &QGroupBox::toggled, this, &TFormConnectionCfg::ShowHttpProxy);
    LoadSettings();
}

QWidget* TFormConnectionCfg::MakeHttpPage()
{
    m_url = MakeEdit("ed_BasisUrl");
    m_httpProxyHost = MakeEdit("ed_HttpProxySrv");
    m_httpProxyPort = MakeEdit("ed_HttpProxyPort");
    m_httpUser = MakeEdit("ed_HttpUser");
    m_httpPassword = MakePasswordEdit("ed_HttpPass");
    m_withCert = Named("cb_withCert", new QCheckBox("!!mit Zertifikatüberprüfung"));
    m_httpProxy = MakeGroup("Grp_HttpProxy", "!!Proxyeinstellungen",
                            {{"!!Proxyserver", m_httpProxyHost}, {"!!Proxyport", m_httpProxyPort}});
    // A checkable group enables its fields while it is checked, and Qt checks it at the start.
    // ShowSettings depends on that detail.
    m_httpProxy->setCheckable(true);
    return MakePage(
        "ElTabHttp",
        {MakeGroup("gb_Http", "!!Http-Zugang", {{"!!Basis-URL", m_url}}), m_httpProxy,
         MakeGroup("Grp_Https", "!!Einstellungen zu Https",
                   {{"!!UserId", m_httpUser}, {"!!Passwort", m_httpPassword}, {{}, m_withCert}})});
}

QWidget* TFormConnectionCfg::MakeFtpPage()
{
    m_ftpServer = MakeEdit("ed_Ftpserver");
    m_ftpUser = MakeEdit("ed_FtpUser");
    m_ftpPassword = MakePasswordEdit("Ed_FtpPass");
    m_ftpPort = MakeEdit("ed_FtpPort");
    m_ftpFolder = MakeEdit("Ed_FTPFolder");
    m_ftpProxyHost = MakeEdit("ed_FtpProxySrv");
    m_ftpProxyPort = MakeEdit("ed_FtpProxyPort");
    m_ftpProxy = MakeGroup("grp_FtpProxy", "!!Proxyeinstellungen",
                           {{"!!Proxyserver", m_ftpProxyHost}, {"!!Proxyport", m_ftpProxyPort}});
    m_ftpProxy->setCheckable(true);
    m_ftpProxy->setEnabled(false);  // the catalogue's maker sets it
    return MakePage("ElTabFtp", {MakeGroup("gb_Ftp", "!!FTP-Zugang",
                                           {{"!!FTP-Server", m_ftpServer},
                                            {"!!FTP-UserId", m_ftpUser},
                                            {"!!FTP-Passwort", m_ftpPassword},
                                            {"!!FTP-Port", m_ftpPort},
                                            {"!!FTP-Ordner", m_ftpFolder}}),
                                 m_ftpProxy});
}

QWidget* TFormConnectionCfg::MakeFilePage()
{
    m_folder = Named("ed_Dir", new TNqFileNameEdit(TFileEditKind::Folder));
    m_folder->request.title = "!!Wählen Sie einen Ordner";
    return MakePage("ElTabFile",
                    {MakeGroup("gb_file", "!!Dateisystem", {{"!!Basis-Verzeichnis", m_folder}})});
}

// The direction serves as the index into the list, so it must be 0 to 2, and 0 adds no word. With
// 1, the heading is the translated "Konfiguration", a space, the translated "Download" and three
// dots.
void TFormConnectionCfg::RefreshTexts()
{
    const QStringList directions = {{}, "!!Download", "!!Upload"};
    m_heading->setText(TranslateText("!!Konfiguration") + u' ' +
                       TranslateText(directions[m_options.direction]) + "...");
}

// Replaces whatever was typed but not saved, as ShowSettings refills the fields from what was
// read.
void TFormConnectionCfg::LoadSettings()
{
    if (m_options.UseCdOriginal)
        m_settings.LoadWithCdOriginal(GetConfig(), m_options.section, m_options.direction,
                                      m_options.AlternativeSection);
    else
        m_settings.Load(GetConfig(), m_options.section, m_options.direction);
    ShowSettings();
}

void TFormConnectionCfg::ShowSettings()
{
    // With HttpOnly, a stored protocol of another kind would select a hidden tab. TakeSettings
    // later stores the protocol of the tab that is current here.
    m_protocols->setCurrentIndex(m_options.HttpOnly ? int(wpHttp) : int(m_settings.Protocol));
    m_url->setText(m_settings.HttpUrl);
    m_httpUser->setText(m_settings.HttpUserId);
    m_httpPassword->setText(m_settings.HttpPassword);
    m_withCert->setChecked(m_settings.HttpWithCert);
    m_httpProxy->setChecked(m_settings.HttpWithProxy);
    // Called directly because toggled is emitted on a change alone. If the proxy is on at the
    // first loading, the group is checked already, no signal comes, and host and port would stay
    // empty.
    ShowHttpProxy(m_settings.HttpWithProxy);
    m_ftpServer->setText(m_settings.FtpServer);
    m_ftpUser->setText(m_settings.FtpUserId);
    m_ftpPassword->setText(m_settings.FtpPassword);
    m_ftpPort->setText(m_settings.FtpPort);
    m_ftpFolder->setText(m_settings.FtpFolder);
    m_ftpProxy->setChecked(m_settings.FtpWithProxy);
    m_ftpProxyHost->setText(m_settings.FtpWithProxy ? m_settings.FtpProxyHost : QString());
    m_ftpProxyPort->setText(m_settings.FtpWithProxy ? m_settings.FtpProxyPort : QString());
    m_folder->setText(ToNativePath(m_settings.FileFolder));
}

// The texts of a proxy that is switched off are kept.
void TFormConnectionCfg::ShowHttpProxy(bool isOn)
{
    // Host and port come from m_settings, not from the fields: switching off empties both, and
    // switching on again shows what was last loaded or taken.
    m_httpProxyHost->setText(isOn ? m_settings.HttpProxyHost : QString());
    m_httpProxyPort->setText(isOn ? m_settings.HttpProxyPort : QString());
}

void TFormConnectionCfg::TakeSettings()
{
    m_settings.Protocol = TNqWebCopyProtocol(m_protocols->currentIndex());
    m_settings.HttpUrl = m_url->text();
    m_settings.HttpUserId = m_httpUser->text();
    m_settings.HttpPassword = m_httpPassword->text();
    m_settings.HttpWithCert = m_withCert->isChecked();
    m_settings.HttpWithProxy = m_httpProxy->isChecked();
    // While the proxy is off its fields are empty, so taking them would erase the host and port
    // that are kept for switching it on again.
    if (m_settings.HttpWithProxy) {
        m_settings.HttpProxyHost = m_httpProxyHost->text();
        m_settings.HttpProxyPort = m_httpProxyPort->text();
    }
    // The FTP proxy is not read back. Its group is disabled, so m_settings still has the loaded
    // values, including those that ShowSettings left blank.
    m_settings.FtpServer = m_ftpServer->text();
    m_settings.FtpUserId = m_ftpUser->text();
    m_settings.FtpPassword = m_ftpPassword->text();
    m_settings.FtpPort = m_ftpPort->text();
    m_settings.FtpFolder = m_ftpFolder->text();
    m_settings.FileFolder = ExcludeTrailingSlash(m_folder->text());
}

void TFormConnectionCfg::SaveSettings()
{
    TakeSettings();
    if (m_options.UseCdOriginal)
        m_settings.SaveAsCdOriginal(GetConfig(), m_options.section, m_options.direction,
                                    m_options.AlternativeSection);
    else
        m_settings.Save(GetConfig(), m_options.section, m_options.direction);
    // Shows the values as they were taken, for example the folder without its closing slash.
    ShowSettings();
}

// Saves before the base class handles the event, while the widgets are sure to be there. Any other
// result stores nothing here, but what the save button has stored before stays.
void TFormConnectionCfg::closeEvent(QCloseEvent* event)
{
    if (ModalResult() == ModalOk)
        SaveSettings();
    TArvForm::closeEvent(event);
}
