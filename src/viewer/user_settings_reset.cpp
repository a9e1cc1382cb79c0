/*
 * Asks the user which settings to reset and does so when the dialog closes with OK. The
 * constructor builds the choice, closeEvent disconnects the database around the work, and
 * ResetSettings changes the stored settings in between. What depends on an open database is
 * reloaded after the connection is back.
 */
#include "viewer/user_settings_reset.h"

#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "fields/user_settings.h"
#include "frame/plugin_manager.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "interface/style/looks.h"
#include "orders/orders_keys.h"
#include "updates/price_lists.h"
#include "updates/updates_keys.h"

#include <QCheckBox>
#include <QPushButton>

bool ShowUserSettingsReset(TArvForm& mainWindow)
{
    return TFromUpdateUserCfg(&mainWindow).ShowModal() == ModalOk;
}

TFromUpdateUserCfg::TFromUpdateUserCfg(TArvForm* owner)
    : TArvForm(owner),
      m_columns(new QCheckBox("!!Spaltenbreiten und Ausrichtungen")),
      m_others(new QCheckBox("!!Sonstige Benutzerdaten"))
{
    HelpContext = 5000;
    auto* layout = new TDialogLayout(*this, "!!Benutzereinstellungen zurücksetzen");
    SetCaption(GetMessageTitle());
    auto* question = new QLabel("!!Folgende Daten zurücksetzen");
    SetTextKind(*question, TTextKind::Second);
    layout->Fields().addStrut(Scaled(400));
    for (QWidget* field : QList<QWidget*>{question, m_columns, m_others})
        layout->Fields().addWidget(field);
    m_columns->setObjectName("cbxUserSettings");
    m_others->setObjectName("cbxOtherSettings");
    m_columns->setChecked(true);
    // In host mode this box is both hidden and unchecked. Hiding alone wouldn't do, since
    // ResetSettings looks only at the check mark.
    m_others->setChecked(!GetConfig().IsHostMode());
    m_others->setHidden(GetConfig().IsHostMode());

    connect(layout->AddSideButton("!!&Hilfe"), &QPushButton::clicked, this,
            [this] { ShowHelp(HelpContext); });
    QPushButton* ok = layout->AddButton("!!OK", ModalOk);
    ok->setObjectName("btnOk");
    layout->SetMainStep(*layout->AddButton("!!Abbruch", ModalCancel));  // Enter throws nothing away
    // OK is enabled only while something is chosen. It needs no initial update, because the first
    // box starts checked.
    for (QCheckBox* box : {m_columns, m_others})
        connect(box, &QCheckBox::toggled, this,
                [this, ok] { ok->setEnabled(m_columns->isChecked() || m_others->isChecked()); });
}

// Windows save their settings when the database closes, and take them up when it opens.
void TFromUpdateUserCfg::closeEvent(QCloseEvent* event)
{
    // Closing in any other way changes nothing and goes straight to the base class.
    if (ModalResult() == ModalOk) {
        const auto cursor = CreateWaitCursor();
        // Disconnecting must come before the reset: windows that saved their settings afterwards
        // would overwrite the values just restored.
        GetDbs().SetConnected(false);
        try {
            ResetSettings();
        } catch (...) {
            // The program goes on after a failed reset, so the database is connected again before
            // the exception is passed on.
            GetDbs().SetConnected(true);
            throw;
        }
        GetDbs().SetConnected(true);
        if (m_others->isChecked()) {  // the state of the filters is among them, and the known price lists
            GetDbs().GetFilter().Load(GetConfig(), FindApiPluginManager());
            // The list is emptied before FollowPriceLists runs, so that this starts without the
            // price lists known so far.
            GetConfig().Write(keys::ListedPrices, {});
            FollowPriceLists(GetDbs());
        }
    }
    TArvForm::closeEvent(event);
}

void TFromUpdateUserCfg::ResetSettings()
{
    TArvConfig& config = GetConfig();
    if (m_columns->isChecked()) {
        TArvUserSettings& settings = GetUserSettings();
        // In host mode the settings are only cleared; otherwise they are reset and then loaded
        // again from the configuration, in this order, so that the objects in memory match it.
        if (config.IsHostMode()) {
            settings.Clear();
        } else {
            settings.Reset(config);
            settings.Load(config, true);
        }
    }
    if (m_others->isChecked()) {
        config.Storage().UpdateUserFileFromProject();
        // This follows the update of the user file, so that the choice is gone from the updated
        // state.
        config.DeleteKey(keys::ChosenRecipient);  // one of the saved addresses
    }
}
