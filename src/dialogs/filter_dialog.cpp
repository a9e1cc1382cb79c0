/*
 * Shows a panel for each filter on offer and carries changes from there into the configuration and
 * the filters in use. The panels edit m_filter in place, while m_saved keeps the state last loaded
 * or saved, so that SaveChanges can tell what was altered here. When a panel signals a change,
 * FilterChanged saves first and then lets the filters in use load from the configuration. Other
 * changes wait for closeEvent, which hands the saving to StoreOrDiscard and stays open if that
 * returns false.
 */
#include "dialogs/filter_dialog.h"

#include "database/catalogue_database.h"
#include "dialogs/filter_panel.h"
#include "frame/plugin_manager.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"

#include <QCloseEvent>
#include <QLineEdit>
#include <QScreen>
#include <QScrollArea>

// What the user types at once replaces the value. On a switch, Enter would filter by the old one.
static void FocusFirstValue(const QWidget& panels)
{
    for (auto* panel : panels.findChildren<TNqFilterPanel*>()) {
        // Panels without a focus proxy are passed over: they have no editor, or one that takes its
        // value by being left.
        if (const QWidget* editor = panel->focusProxy()) {
            panel->setFocus();
            if (auto* text = editor->findChild<QLineEdit*>())
                text->selectAll();
            return;
        }
    }
}

TFormSetViewerFilter::TFormSetViewerFilter(TArvForm* owner, TArvConfig* config)
    : TArvForm(owner),
      m_config(config ? config : &GetConfig()),
      m_panels(new QScrollArea)
{
    auto* layout = new TDialogLayout(*this, "!!Anzeigefilter setzen");
    UseBareLook(*m_panels);
    m_panels->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    layout->Fields().addWidget(m_panels);
    layout->AddButton("!!Schließen", ModalCancel);  // no default button: Enter takes a typed value
    FillDialog();
}

// Members are destroyed before the base class deletes its child widgets, so without this the
// panels would outlive m_filter.
TFormSetViewerFilter::~TFormSetViewerFilter() { delete m_panels; }  // before the filters that they edit

void TFormSetViewerFilter::SetConfig(TArvConfig& config)
{
    m_config = &config;
    FillDialog();
}

// The active filters stand first.
void TFormSetViewerFilter::FillDialog()
{
    // The old panels refer to m_filter, so they go before it is loaded again. The first time there
    // is no widget, and deleting null does nothing.
    delete m_panels->takeWidget();
    m_filter.Load(*m_config, FindApiPluginManager());
    m_filter.ChangedByUser = false;
    // Copied before the panels are made, since making one can already put preset values into
    // m_filter.
    m_saved = m_filter;

    auto* column = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(column, Scaled(12));
    // Two passes over the same list keep the order of the filters within each group.
    for (const bool isActive : {true, false}) {
        for (int i = 0; i < m_filter.Count(); ++i) {
            const TArvFilterTyp& filter = m_filter.GetFilter(i);
            if (filter.Active != isActive || (filter.Hidden && !m_filter.HostMode))
                continue;
            auto* panel =
                new TNqFilterPanel(*this, m_filter, i, filter.GetCaption(m_config->GetViewerLanguage()));
            connect(panel, &TNqFilterPanel::OnValueChange, this, &TFormSetViewerFilter::FilterChanged);
            if (layout->count() > 0)
                layout->addWidget(MakeHairline());
            layout->addWidget(panel);
        }
    }
    m_panels->setWidget(column);
    FocusFirstValue(*column);
    const int width = Scaled(520);
    const int tallest = std::min(Scaled(480), screen()->availableSize().height() - Scaled(200));
    // For a column without filters heightForWidth gives -1, which becomes 0.
    m_panels->setFixedSize(width, std::clamp(column->heightForWidth(width), 0, tallest));
}

// The user may have set other filters in another window meanwhile.
void TFormSetViewerFilter::SaveChanges()
{
    // What was altered here goes into a fresh load: if filter 0 was changed elsewhere and filter 2
    // here, both changes stay. Filters are matched by index, up to the shorter count.
    TArvFilter stored;
    stored.Load(*m_config, nullptr);
    bool isChanged = m_filter.FilterImportDir != m_saved.FilterImportDir;
    if (isChanged)
        stored.FilterImportDir = m_filter.FilterImportDir;
    for (int i = 0; i < std::min(stored.Count(), m_filter.Count()); ++i)
        if (!m_filter.GetFilter(i).HasStateOf(m_saved.GetFilter(i))) {
            stored.GetFilter(i) = m_filter.GetFilter(i);
            isChanged = true;
        }
    if (isChanged)
        stored.SaveState(*m_config);
    m_saved = m_filter;
}

// The views follow at once.
void TFormSetViewerFilter::FilterChanged()
{
    m_filter.ChangedByUser = true;
    SaveChanges();
    TArvFilter& inUse = GetDbs().GetFilter();
    const int stateBefore = inUse.StateNumber();
    // This reads what SaveChanges has just written, so the two cannot change places.
    inUse.Load(*m_config, FindApiPluginManager());
    if (inUse.OnChange && inUse.StateNumber() == stateBefore)  // else Load has told it
        inUse.OnChange();
    raise();
}

void TFormSetViewerFilter::closeEvent(QCloseEvent* event)
{
    if (QWidget* editor = focusWidget())
        editor->clearFocus();  // it takes what was typed
    const auto store = [this] {
        // The panels come before SaveChanges, which would otherwise store their filters while
        // still switched off.
        for (TNqFilterPanel* panel : findChildren<TNqFilterPanel*>())
            panel->UseNewValue();
        SaveChanges();
    };
    if (!StoreOrDiscard(store))
        return event->ignore();
    // Combined with the old mark, so that an earlier change is not forgotten when nothing was
    // changed this time.
    GetDbs().GetFilter().ChangedByUser |= m_filter.ChangedByUser;
    TArvForm::closeEvent(event);
}
