// TFormConnectionCfg: the dialog in which the user sets up how an update source is reached.
#pragma once

#include "frame/arv_form.h"
#include "updates/connection_config.h"

class QCheckBox;
class QGroupBox;
class QLineEdit;
class QTabWidget;
class TNqFileNameEdit;

void ShowConnectionDialog(TArvForm& owner, const QString& caption, const QString& section,
                          TConnectionConfigType direction);

// Filled by designated initialisers, which must follow the order of the fields here.
struct TConnectionDialogOptions
{
    QString section;
    TConnectionConfigType direction = umDownload;
    // Hides the other two tabs. Their values are still loaded, shown in the hidden fields and
    // saved along.
    bool HttpOnly = false;
    // Keeps the settings of the catalogue, and stores the user's below the alternative section.
    bool UseCdOriginal = false;
    // Read with UseCdOriginal alone, for loading as well as for saving.
    QString AlternativeSection = {};
};

class TFormConnectionCfg : public TArvForm
{
    Q_OBJECT

public:
    TFormConnectionCfg(TArvForm& owner, const TConnectionDialogOptions& options);

    void LoadSettings();
    void SaveSettings();

protected:
    void RefreshTexts() override;
    void closeEvent(QCloseEvent* event) override;

private:
    QWidget* MakeHttpPage();
    QWidget* MakeFtpPage();
    QWidget* MakeFilePage();
    void ShowSettings();
    void TakeSettings();
    void ShowHttpProxy(bool isOn);

    const TConnectionDialogOptions m_options;
    // What was last loaded or taken from the widgets. ShowHttpProxy reads it whenever the proxy is
    // switched.
    TConnectionConfig m_settings;

    QLabel* m_heading = nullptr;
    QTabWidget* m_protocols;
    // This pointer and those below have no value until MakeHttpPage, MakeFtpPage and MakeFilePage
    // have run, so nothing may use them earlier in the constructor.
    QLineEdit* m_url;
    QLineEdit* m_httpUser;
    QLineEdit* m_httpPassword;
    QCheckBox* m_withCert;
    QGroupBox* m_httpProxy;
    QLineEdit* m_httpProxyHost;
    QLineEdit* m_httpProxyPort;
    QLineEdit* m_ftpServer;
    QLineEdit* m_ftpUser;
    QLineEdit* m_ftpPassword;
    QLineEdit* m_ftpPort;
    QLineEdit* m_ftpFolder;
    QGroupBox* m_ftpProxy;
    QLineEdit* m_ftpProxyHost;
    QLineEdit* m_ftpProxyPort;
    TNqFileNameEdit* m_folder;
};
