/*
 * Shows the structure as a tree and accepts only a device as the choice. Load has to come first,
 * as it supplies the root without which the tree stays empty. A change of language or filter then
 * fills the tree again from that root. Choose either opens the dialog or picks the only device
 * itself; in both cases the result is read from the tree's selection afterwards.
 */
#include "viewer/start_selection.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/text/translation.h"
#include "interface/forms/dialog_layout.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "viewer/configured_pictures.h"
#include "viewer/structure_tree.h"
#include "viewer/window_keys.h"

#include <QPushButton>

TFormDlgEinstieg::TFormDlgEinstieg(TArvForm* owner)
    : TArvForm(owner),
      m_tree(new TArvStructTreeView(this)),
      m_logo(new QLabel),
      m_filterState(new QLabel)
{
    auto* layout = new TDialogLayout(*this, {});
    layout->setSizeConstraint(QLayout::SetDefaultConstraint);
    layout->insertWidget(0, m_logo);
    m_heading = &layout->Heading();
    m_heading->setWordWrap(true);  // a publisher's own text may be long
    m_tree->setMinimumSize(Scaled(440), Scaled(9 * Measure::Row));
    auto* list = new QVBoxLayout;
    list->setSpacing(0);
    for (QWidget* part : QList<QWidget*>{MakeHairline(), m_tree, MakeHairline()})
        list->addWidget(part);
    layout->Fields().addLayout(list);

    m_filter = layout->AddSideButton("!!Filter");
    m_filter->setObjectName("sb_filter");
    m_filter->setIcon(GetNamedPicture("ImgFilter"));
    m_filter->setCheckable(true);
    // The click has already toggled the button. Reload sets it back to whether a filter is really
    // active, also when the user has changed nothing.
    connect(m_filter, &QPushButton::clicked, this, [this] {
        EditDisplayFilter(&GetDbs().GetFilter());
        Reload();
    });
    layout->AddSideNote(*m_filterState);
    m_ok = layout->AddOkAndCancel();
    m_ok->setObjectName("ButtonOK");
    connect(m_tree, &TArvStructTreeView::OnSelectionChanged, this,
            [this] { m_ok->setEnabled(m_tree->IsDeviceSelected()); });
    // Activating a node that is no device leaves the dialog open.
    connect(m_tree, &TArvStructTreeView::OnNodeActivated, this, [this] {
        if (m_tree->IsDeviceSelected())
            SetModalResult(ModalOk);
    });
    m_tree->setFocus();
}

void TFormDlgEinstieg::Load(const TStructureNode& root)
{
    m_root = root;
    const QPixmap logo = ReadPicture(GetConfig(), keys::StartSelectionLogo);
    m_logo->setPixmap(logo);
    m_logo->setHidden(logo.isNull());
    RefreshTexts();
}

void TFormDlgEinstieg::RefreshTexts()
{
    const TArvConfig& config = GetConfig();
    // The configuration's own text comes first; if it is empty, the built-in one is translated.
    const auto read = [&](const QString& key, const QString& standard) {
        const QString own = config.ReadMultiSprache(key).GetTextOrOther(config.GetViewerLanguage());
        return own.isEmpty() ? TranslateText(standard) : own;
    };
    SetCaption(read(keys::StartSelectionTitle, "!!Auswahl des Gerätes..."));
    m_heading->setText(read(keys::StartSelectionText, "!!Wählen Sie das gewünschte Gerät:"));
    Reload();
}

void TFormDlgEinstieg::Reload()
{
    // Texts can be refreshed before Load has been called or while no database is open.
    if (!m_root || !GetDbs().IsConnected())
        return;
    m_tree->FillTree(*m_root, false, false);
    // The new tree starts without a chosen device, so OK waits for the next selection.
    m_ok->setEnabled(false);
    UpdateFilterBox();
}

void TFormDlgEinstieg::UpdateFilterBox()
{
    const TArvFilter& filter = GetDbs().GetFilter();
    // A filter that doesn't touch the structure table can't change this tree and isn't offered
    // here. ShowFilterState comes first, so it is called in either case.
    const bool isOffered = ShowFilterState(&filter, m_filterState) && filter.UsesTable(STRUKT);
    m_filter->setVisible(isOffered);
    m_filter->setChecked(filter.HasActiveFilter());
    m_filterState->setVisible(isOffered);
}

bool TFormDlgEinstieg::IsAutoSelect() const
{
    // The configuration is asked first, as counting devices may read a large part of the tree.
    return !GetConfig().Read(keys::AlwaysShowsStartSelection) && m_tree->HasSingleDeviceNode();
}

bool TFormDlgEinstieg::Choose()
{
    if (!IsAutoSelect())
        return ShowModal() == ModalOk;
    // Selects the device as a user would, so that GetSelectedNode and GetSelectedVersion answer
    // without a dialog. With no device at all Choose doesn't get here but shows the dialog, where
    // OK stays disabled.
    m_tree->SelectFirstDeviceNode();
    return true;
}

QString TFormDlgEinstieg::GetSelectedNode() const { return m_tree->GetSelectedNode(); }

QString TFormDlgEinstieg::GetSelectedVersion() const { return m_tree->GetSelectedVersion(); }
