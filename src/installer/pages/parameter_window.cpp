/*
 * Lists the installation parameters in a sortable grid of name, value and flag, and saves them as
 * text with tabs between the columns. The constructor copies the entries into the grid, and Save
 * reads them from there, so the parameter list isn't needed once the window is built.
 */
#include "installer/pages/parameter_window.h"

#include "foundation/files/file_tools.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "installer/setup/install_parameters.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

TForm_InstDebug::TForm_InstDebug(TArvForm& owner, const TInstCfgList& parameters)
    : TArvForm(&owner),
      m_list(Named("CFG", new TNqStringGrid))
{
    auto* layout = new TDialogLayout(*this, "Installparameters");
    // With the default constraint the layout sets no more than a minimum size, so the resize below
    // takes effect and the user can enlarge the window.
    layout->setSizeConstraint(QLayout::SetDefaultConstraint);
    m_list->SetColumns({{.caption = "KEY", .width = Scaled(200), .sortKind = TSortKind::Text},
                        {.caption = "Value", .stretches = true, .sortKind = TSortKind::Text},
                        {.caption = "Text", .width = Scaled(80), .sortKind = TSortKind::Text}});
    for (const TInstCFGItem& item : parameters.Items())
        m_list->AddItem({item.name, item.value, item.flag});
    layout->Fields().addWidget(m_list);
    connect(layout->AddSideButton("Save to File"), &QPushButton::clicked, this, &TForm_InstDebug::Save);
    layout->SetMainStep(*layout->AddButton("Close", ModalOk));
    resize(Scaled(760), Scaled(560));
}

void TForm_InstDebug::Save()
{
    const auto file = ShowSaveFileDialog(
        {.filter = "Install  config (*.log)|*.log", .fileName = "Cfg.log", .defaultExtension = "log"});
    if (!file)
        return;
    QStringList lines;
    for (TNqGridItem* item : m_list->Items())
        lines +=
            JoinThreeWithTab(m_list->TextOf(*item, 0), m_list->TextOf(*item, 1), m_list->TextOf(*item, 2));
    // Each line ends with a line feed, the last one too: entries a and b give a, line feed, b,
    // line feed. An empty grid gives a single line feed.
    WriteTextToFile(*file, WideToUtf8(lines.join(u'\n') + u'\n'));
}
