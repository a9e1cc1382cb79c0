/*
 * Runs a window with a list of pages beside a stack, where list rows, stack indexes and m_items
 * share one numbering. ShowPage changes pages: it stores the loaded ones through StorePages, loads
 * the one that is wanted and then switches. Closing goes through StorePages too, and a failure
 * keeps the user where he is. The flag isLoaded tells SaveSettings which pages to write, and
 * storing clears it, so a page reads its settings again when it is next shown.
 */
#include "quotation/settings/settings_window.h"

#include "configuration/config.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/grid/string_grid.h"
#include "interface/style/desktop.h"
#include "interface/style/looks.h"
#include "quotation/addresses/addresses_form.h"
#include "quotation/quotation_keys.h"
#include "quotation/settings/charges_page.h"
#include "quotation/settings/discount_page.h"
#include "quotation/settings/export_page.h"
#include "quotation/settings/misc_page.h"
#include "quotation/settings/pricing_page.h"
#include "quotation/settings/selection_lists_page.h"

#include <QStackedWidget>
#include <algorithm>

void ShowQuotationSettings(TArvForm& owner) { TFormSettings(owner).ShowModal(); }

void ShowBaseCurrencies(TArvForm& owner)
{
    TFormSettings settings(owner);
    settings.ShowBaseCurrencies();
    settings.ShowModal();
}

TFormSettings::TFormSettings(TArvForm& owner)
    : TArvForm(&owner),
      m_helpFile(GetConfig().Read(keys::SettingsHelpFile)),
      m_pageList(Named("Pages", new TNqStringGrid)),
      m_heading(new THeading({}, TTextKind::Headline)),
      m_pages(Named("pctMain", new QStackedWidget)),
      m_pricing(new TFormPricingConfig(*this))
{
    SetCaption("!!Einstellungen");
    HelpContext = quotationSetupHelpContext;
    // One form serves three kinds of address. The kind is set here, before ShowPage loads the
    // page.
    const auto addAddresses = [this](const QString& caption, TUserType type) {
        auto* page = new TFormAddresses(*this);
        page->SetUserType(type);
        AddPage(caption, page);
    };
    addAddresses("!!Händler", TUserType::Dealer);
    addAddresses("!!Kunde", TUserType::Customer);
    addAddresses("!!Lieferanten", TUserType::Supplier);
    AddPage("!!Zusatzkosten", new TFormAdditionalCharges(*this));
    AddPage("!!Preis-Konfiguration", m_pricing);
    AddPage("!!Rabatt", new TFormConfigRabatt(*this));
    AddPage("!!Auswahllisten", new TfrmListEditConfig(*this));
    AddPage("!!Export", new TFormExportConfig(*this));
    AddPage("!!Sonstiges", new TFormQuoteMiscConfig(*this));

    m_heading->setContentsMargins(Scaled(16), Scaled(12), Scaled(16), Scaled(12));
    m_pages->setContentsMargins(Scaled(16), 0, Scaled(16), Scaled(16));
    auto* work = new QWidget;
    SetGround(*work, QPalette::Base);
    auto* workLayout = MakeTightLayout<QVBoxLayout>(work);
    workLayout->addWidget(m_heading);
    workLayout->addWidget(m_pages, 1);
    auto* layout = MakeTightLayout<QHBoxLayout>(this);
    // Has to follow the AddPage calls, for the list takes its row count from m_items.
    layout->addWidget(MakePageColumn());
    layout->addWidget(MakeHairline(Qt::Vertical));
    layout->addWidget(work, 1);
    resize(Scaled(1000), Scaled(600));
    ShowPage(0);
}

QWidget* TFormSettings::MakePageColumn()
{
    m_pageList->UseTreeLook();
    m_pageList->setRootIsDecorated(true);  // room for the mark of the current page
    m_pageList->setIndentation(Scaled(8));
    m_pageList->setFrameShape(QFrame::NoFrame);
    m_pageList->SetMultiSelect(false);
    m_pageList->OnTextNeeded = [this](TNqGridItem& row, int) {
        return TranslateText(m_items.at(size_t(row.Index())).caption);
    };
    m_pageList->SetRowCount(int(m_items.size()));
    // Connected after the row count is set, so filling the list doesn't load a page yet.
    connect(m_pageList, &TNqStringGrid::SelectionChanged, this,
            [this] { ShowPage(m_pageList->GetSelectedRow()); });

    QPushButton* help = MakeButton("BtnHelp", "!!Hilfe", this, &TFormSettings::ShowHelpFile);
    // The file is looked up once here, and again by ShowHelpFile, as it can vanish while the
    // window is open.
    help->setEnabled(SafeFileExists(m_helpFile));
    auto* buttons = new QVBoxLayout;
    buttons->setContentsMargins(Scaled(16), Scaled(8), Scaled(16), Scaled(16));
    buttons->setSpacing(Scaled(8));
    buttons->addWidget(help);
    buttons->addWidget(MakeButton("btnClose", "!!Schließen", this, &QWidget::close));
    auto* column = new QWidget;
    column->setFixedWidth(Scaled(Measure::TreeWidth));
    auto* layout = MakeTightLayout<QVBoxLayout>(column);
    layout->setContentsMargins(0, Scaled(8), 0, 0);
    layout->addWidget(m_pageList, 1);
    layout->addLayout(buttons);
    return column;
}

void TFormSettings::AddPage(const QString& caption, TTamselOptForm* page)
{
    m_items.push_back({caption, page});
    m_pages->addWidget(page);
}

// What was changed on the present page counts on the next one at once: charges have the tax of a country.
void TFormSettings::ShowPage(int index)
{
    // An index of -1 comes from a list without a selection. The stack makes its first page current
    // as soon as that is added, so being current isn't enough to return here: the constructor's
    // ShowPage(0) still has to load it.
    if (index < 0 || (index == m_pages->currentIndex() && m_items.at(size_t(index)).isLoaded))
        return;
    if (!StorePages())
        return m_pageList->SelectRow(m_pages->currentIndex());
    TQuotationItemData& item = m_items.at(size_t(index));
    if (!item.isLoaded)
        item.page->LoadSettings();
    // The flag and the current index must be set before SelectRow, which can call ShowPage again
    // through SelectionChanged. The inner call then has nothing to do.
    item.isLoaded = true;
    m_pages->setCurrentIndex(index);
    m_pageList->SelectRow(index);
    RefreshTexts();
}

void TFormSettings::ShowBaseCurrencies()
{
    // In a new window the first page is already loaded, so this stores it before the prices are
    // read.
    ShowPage(m_pages->indexOf(m_pricing));
    m_pricing->ShowBaseCurrencies();
}

void TFormSettings::RefreshTexts()
{
    m_heading->setText(TranslateText(m_items.at(size_t(m_pages->currentIndex())).caption));
}

// Colleagues may share the settings, but they don't have each other's folders. So logo and templates are
// copied beside the settings, which then name the copies.
static QStringList CopyChosenFiles(TArvConfig& settings)
{
    QStringList copies;
    for (const TPathKey& setting : {keys::DealerLogo, keys::QuoteTemplate, keys::OrderTemplate}) {
        const QString file = settings.Read(setting);
        // The test takes the text from ReadString, while the copy needs the path from Read. An
        // entry that isn't absolute stays as it is, and so does one whose file doesn't exist.
        if (!IsAbsolutePath(settings.ReadString(setting.key)) || !SafeFileExists(file))
            continue;
        copies += CopyBesideOthers(file, settings.FolderOfKey(setting.key));
        settings.Write(setting, copies.last());
    }
    // If two settings end at the same copy, the message names it once.
    copies.removeDuplicates();
    return copies;
}

QStringList TFormSettings::SaveSettings()
{
    TUpdateGuard update(GetQuotationConfig());
    for (const TQuotationItemData& item : m_items)
        if (item.isLoaded)
            item.page->WriteSettings();
    // Comes after the pages, for it reads the paths that they have just written and puts those of
    // the copies in their place. The same guard covers both.
    const QStringList copies = CopyChosenFiles(GetQuotationConfig());
    update.Commit();
    return copies;
}

bool TFormSettings::StorePages()
{
    if (std::ranges::none_of(m_items, &TQuotationItemData::isLoaded))  // the window is about to open
        return true;
    QStringList copies;
    // After a failure the flags stay set, so the next attempt writes the same pages again.
    if (!StoreOrDiscard([&] { copies = SaveSettings(); }))
        return false;
    for (TQuotationItemData& item : m_items)
        item.isLoaded = false;
    if (!copies.isEmpty())
        ShowInfoMessage(
            TranslateText("!!Was Sie gewählt haben, wurde zu den Angeboten kopiert, damit auch Kollegen es "
                          "haben.") +
            u'\n' + TranslateText("!!Ändern Sie von jetzt an die Kopie:") + u'\n' + copies.join(u'\n'));
    return true;
}

void TFormSettings::closeEvent(QCloseEvent* event)
{
    // An ignored event leaves the window open.
    if (StorePages())
        TArvForm::closeEvent(event);
    else
        event->ignore();
}

void TFormSettings::ShowHelpFile()
{
    const bool isPdf = ExtractExtNoDot(m_helpFile).compare(u"pdf", Qt::CaseInsensitive) == 0;
    // The tests run from left to right, and the first that fails brings the message. So a file
    // without the extension pdf, in upper or lower case, is never opened.
    if (!isPdf || !SafeFileExists(m_helpFile) || !OpenWithShell(m_helpFile))
        ShowInfoMessage(TranslateText("!!Dokument nicht gefunden") + "\n" + m_helpFile);
}
