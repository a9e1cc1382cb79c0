/*
 * Lets the user pick a price list from a grid and writes the choice to the configuration. The
 * constructor reads the settings, fills the grid and selects a row, so that a caller can correct
 * this selection before showing the dialog, or apply it without showing it at all. Each filling of
 * the grid also replaces the offered lists, and a row number is an index into both. In a shown
 * dialog, the choice is stored when it closes with OK, and only then is the price list of quotes
 * and orders compared with it.
 */
#include "imports/prices/price_selection.h"

#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/frame_keys.h"
#include "imports/imports_keys.h"
#include "imports/prices/price_codes.h"
#include "imports/prices/quotation_currencies.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/scrolling_rows.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QFormLayout>
#include <QPushButton>
#include <QRadioButton>

bool ShowPriceSelection(TArvForm& mainForm, bool hasNewCurrency)
{
    // The constructor has already selected a row by the stored settings. Both calls below only
    // correct that.
    TFormSelectPreise dialog(mainForm);
    if (hasNewCurrency)
        dialog.OfferNewList();
    else
        dialog.OfferCurrentList();
    return dialog.ShowModal() == ModalOk;
}

void InitPriceSelection(TArvForm& mainForm)
{
    // This dialog is never shown: its constructor selects the row that fits the new language, and
    // FollowLanguage stores it.
    if (mainForm.GetConfig().ReadAttributeInt(landCodesKey, "Count") > 0)
        TFormSelectPreise(mainForm).FollowLanguage();
}

void ShowPriceSelectionFromWizard(TArvForm& wizard)
{
    TFormSelectPreise dialog(wizard, false);
    dialog.OfferNewList();
    dialog.ShowModal();
}

// The order matters here. MakeCurrentSettings and MakeGroupChoice place widgets that the
// initializers have made, and FillGrid ends in UpdateOkButton, which needs m_ok. The signals are
// connected last, so that LoadSettings can set the radio buttons without filling the grid too
// early.
TFormSelectPreise::TFormSelectPreise(TArvForm& owner, bool canBeCancelled)
    : TArvForm(&owner),
      m_country(Named("Lb2", new QLabel)),
      m_currency(Named("LB1", new QLabel)),
      m_hasCountries(Named("cb_NoLKZ", new QCheckBox("!!länderspezifische Preislisten"))),
      m_ofLanguage(
          Named("SelectOfLanguage", new QRadioButton("!!Auswahl nach Sprache der Bedienoberfläche"))),
      m_all(Named("SelectAll", new QRadioButton("!!Alle"))),
      m_grid(Named("Grid1", new TNqStringGrid)),
      m_emptyNotice(new TEmptyNotice)
{
    HelpContext = priceHelpContext;
    auto* layout = new TDialogLayout(*this, "!!Auswahl Preise");
    auto* rows = new QVBoxLayout;
    rows->setSpacing(Scaled(16));
    rows->addWidget(MakeCurrentSettings());
    rows->addWidget(MakeGroupChoice());
    layout->Fields().addWidget(new TScrollingRows(*rows));
    QPushButton* offerAll = layout->AddSideButton("!!Vorgabe");
    offerAll->setObjectName("Btn_Vorgabe");
    if (canBeCancelled)
        layout->AddButton("!!Abbruch", ModalCancel);
    m_ok = layout->AddButton("!!Ok", ModalOk);
    m_ok->setObjectName("Btn_Ok");
    layout->SetMainStep(*m_ok);

    LoadSettings();
    ShowCurrentSettings();
    FillGrid();
    m_grid->setFocus();  // scrolls to it on a small screen
    connect(offerAll, &QPushButton::clicked, this, &TFormSelectPreise::Btn_VorgabeClick);
    // One connection is enough for both radio buttons: they exclude each other, so choosing
    // m_ofLanguage also toggles m_all.
    connect(m_all, &QRadioButton::toggled, this, &TFormSelectPreise::FillGrid);
    connect(m_hasCountries, &QCheckBox::toggled, this, &TFormSelectPreise::UpdateOkButton);
    // Unlike toggled, clicked isn't emitted by setChecked, so only the user's own click leads to
    // the check of the prices.
    connect(m_hasCountries, &QCheckBox::clicked, this, &TFormSelectPreise::CheckPricesWithoutCountry);
    connect(m_grid, &TNqStringGrid::SelectionChanged, this, &TFormSelectPreise::UpdateOkButton);
    // Activating a cell works like OK, and does nothing while that button is disabled.
    connect(m_grid, &TNqStringGrid::CellActivated, m_ok, &QPushButton::click);
}

QWidget* TFormSelectPreise::MakeCurrentSettings()
{
    auto* caption = new QLabel("!!aktuelle Einstellungen");
    SetTextKind(*caption, TTextKind::Caption);
    auto* area = new QWidget;
    auto* rows = MakeTightLayout<QFormLayout>(area, styleSpacing);
    rows->addRow(caption);
    rows->addRow("!!Länderkurzzeichen (default):", m_country);
    rows->addRow("!!Währungskurzzeichen (default):", m_currency);
    rows->addRow(m_hasCountries);
    return area;
}

QWidget* TFormSelectPreise::MakeGroupChoice()
{
    m_grid->SetMultiSelect(false);
    m_grid->setMinimumSize(Scaled(360), Scaled(6 * Measure::Row));
    m_grid->SetColumns({{.caption = "!!Sprache", .width = Scaled(90)},
                        {.caption = "!!Land", .width = Scaled(90)},
                        {.caption = "!!Wkz", .stretches = true}});
    m_emptyNotice->SetNotice(GetNamedPicture("imgAccountLedgers"),
                             "!!Für diese Sprache gibt es keine Preisliste",
                             "!!Die der anderen Sprachen stehen unter „Alle“.");
    (new QVBoxLayout(m_grid->viewport()))->addWidget(m_emptyNotice);
    auto* caption = new QLabel("!!Bitte wählen Sie Ihre Vorgabe");
    SetTextKind(*caption, TTextKind::Caption);
    auto* area = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(area, Scaled(8));
    layout->addWidget(caption);
    layout->addWidget(m_ofLanguage);
    layout->addWidget(m_all);
    layout->addWidget(m_grid, 1);
    return area;
}

void TFormSelectPreise::LoadSettings()
{
    const TArvConfig& config = GetConfig();
    m_countries.LoadFromConfig(config, landCodesKey);
    // Empty when the prices belong to no country. IsCurrent then compares the currency alone.
    m_currentCountry = config.Read(keys::PricesWithoutCountry) ? QString() : config.Read(keys::PriceCountry);
    m_currentCurrency = GetCurrentCurrency(config);
    m_presentCountries = config.Read(keys::PriceCountries);
    // The database is asked only when the configuration lists the entry for prices without a
    // country. Without such prices on show, the entry would offer an empty list.
    if (m_presentCountries.contains(noPriceCountry) && !ShowsPricesWithoutCountry(GetDbs()))
        m_presentCountries.removeAll(noPriceCountry);
    m_presentCurrencies = config.Read(keys::Currencies);
    (config.Read(keys::PriceSelectionGroup) == AllGroup ? m_all : m_ofLanguage)->setChecked(true);
    AddOtherCurrencies();
}

// The table of countries has one currency for each, but their prices may be in several.
void TFormSelectPreise::AddOtherCurrencies()
{
    if (!HasPriceCountries(GetConfig()))
        return;
    const QMap<QString, QStringList> present = ReadPriceCurrencies(GetDbs());
    // A copy, since m_countries grows in the loop. Otherwise the added entries would be visited as
    // well, and would add further ones.
    const TLandCodeRecs listed = m_countries;
    for (int i = 0; i < listed.Count(); ++i) {
        TCurrencyRec list = *listed.GetItem(i);
        for (const QString& currency : present.value(list.land))
            if (currency != listed.GetItem(i)->wkz) {
                // Only the currency differs from the entry in the table. If that has EUR for a
                // country whose prices are in EUR and CHF, one entry with CHF is added, for the
                // same language and country.
                list.wkz = currency;
                m_countries.Add(list);
            }
    }
}

void TFormSelectPreise::ShowCurrentSettings()
{
    const TArvConfig& config = GetConfig();
    const bool hasQuotations = config.Read(keys::QuotationSystem);
    m_currency->setText(m_currentCurrency);
    m_country->setText(config.Read(keys::PriceCountry));
    // A quotation system needs prices by country, so the box is then checked and locked, whatever
    // the setting says.
    m_hasCountries->setChecked(hasQuotations || !config.Read(keys::PricesWithoutCountry));
    m_hasCountries->setEnabled(!hasQuotations);
}

TLandCodeRecs TFormSelectPreise::GetOfferedLists() const
{
    const TArvConfig& config = GetConfig();
    // A list must pass both conditions: the choice of language, and being visible with prices
    // present. Host mode drops the second one, so there even a country without prices can be
    // chosen.
    const auto isOffered = [&](const TCurrencyRec& list) {
        return (m_all->isChecked() || list.IsForLanguage(config.GetViewerLanguage())) &&
               (config.IsHostMode() || (list.visible && m_presentCountries.contains(list.land)));
    };
    TLandCodeRecs lists = m_countries;
    // Backwards, since a deletion moves the later entries up: without entry 1 of three, the former
    // entry 2 becomes 1, but it has been checked already.
    for (int i = lists.Count() - 1; i >= 0; --i)
        if (!isOffered(*lists.GetItem(i)))
            lists.Delete(i);
    return lists;
}

void TFormSelectPreise::FillGrid()
{
    // Must be replaced together with the rows, since the selected row is looked up in m_lists.
    m_lists = GetOfferedLists();
    m_grid->SetRowCount(0);
    for (int i = 0; i < m_lists.Count(); ++i) {
        const TCurrencyRec& list = *m_lists.GetItem(i);
        m_grid->AddItem({list.spk.isEmpty() ? TranslateText("!!Alle") : list.spk, list.land, list.wkz});
    }
    if (const int row = FindRow(m_lists); row >= 0)
        m_grid->SelectRow(row);
    m_emptyNotice->setVisible(m_lists.Count() == 0 && !m_all->isChecked());
    UpdateOkButton();
}

void TFormSelectPreise::OfferCurrentList()
{
    // Reads m_lists and the selection anew at each call, so it gives the present answer after the
    // grid has been refilled. The country alone is enough, as its currency may have changed.
    const auto isOffered = [this] {
        const TCurrencyRec* list = m_lists.GetItem(m_grid->GetSelectedRow());
        return list && (IsCurrent(*list) || list->land == m_currentCountry);
    };
    if (m_all->isChecked() || isOffered())
        return;
    // The toggled signal fills the grid with all lists before the next line looks at it. If the
    // list in use isn't there either, the choice by language returns, and the grid is filled
    // again.
    m_all->setChecked(true);
    if (!isOffered())
        m_ofLanguage->setChecked(true);
}

void TFormSelectPreise::OfferNewList()
{
    if (const QString currency = m_countries.GetCurrencyOfCountry(m_currentCountry); !currency.isEmpty())
        m_currentCurrency = currency;
    // The constructor has selected a row by the former currency. This selects one by the new
    // currency, and must come before OfferCurrentList, which judges the selected row.
    FillGrid();
    OfferCurrentList();
}

// Prices without countries differ in their currency alone.
bool TFormSelectPreise::IsCurrent(const TCurrencyRec& list) const
{
    return list.wkz == m_currentCurrency && (m_currentCountry.isEmpty() || list.land == m_currentCountry);
}

// The list that is shown now, also when its country has another currency since; else the first of the
// interface language, or for all. -1 when there is none.
int TFormSelectPreise::FindRow(const TLandCodeRecs& lists) const
{
    // The searches go from the closest match to the loosest. With DE/EUR in use and English as
    // language, an English row for DE/EUR wins over a German one that stands above it; without an
    // English one, the German row is taken.
    const QString language = GetConfig().GetViewerLanguage();
    const auto find = [&](const std::function<bool(const TCurrencyRec& list)>& fits) {
        for (int i = 0; i < lists.Count(); ++i)
            if (fits(*lists.GetItem(i)))
                return i;
        return -1;
    };
    const auto isCurrent = [this](const TCurrencyRec& list) { return IsCurrent(list); };
    int row = find([&](const TCurrencyRec& list) { return list.spk == language && isCurrent(list); });
    if (row < 0)
        row = find(isCurrent);
    if (row < 0)
        row = find([this](const TCurrencyRec& list) { return list.land == m_currentCountry; });
    if (row < 0)
        row = find([&](const TCurrencyRec& list) { return list.spk == language; });
    // When nothing fits, std::min gives row 0 if there are lists and -1 if there are none. Among
    // all lists the result stays -1, so that no foreign list is selected by chance.
    return row >= 0 || m_all->isChecked() ? row : std::min(lists.Count(), 1) - 1;
}

void TFormSelectPreise::UpdateOkButton()
{
    // Without countries, no list has to be chosen: ApplySelection then stores an empty country.
    m_ok->setEnabled(m_grid->GetSelectedRow() >= 0 || !m_hasCountries->isChecked());
}

// Only the click asks the database, since it may have to read all prices.
void TFormSelectPreise::CheckPricesWithoutCountry()
{
    if (m_hasCountries->isChecked() || ShowsPricesWithoutCountry(GetDbs()))
        return;
    // This toggles the box and so updates the OK button, but doesn't lead back into this method.
    m_hasCountries->setChecked(true);
    ShowInfoMessage("!!Alle Preise des Katalogs gehören zu einem Land. Ohne länderspezifische Preislisten "
                    "wäre keiner mehr zu sehen.");
}

void TFormSelectPreise::AddPresentCodes()
{
    // Takes in the codes of all entries, whether they have prices or not, and each code once. With
    // DE present and DE and AT in the table, AT is added.
    for (int i = 0; i < m_countries.Count(); ++i) {
        const TCurrencyRec& entry = *m_countries.GetItem(i);
        if (!m_presentCountries.contains(entry.land))
            m_presentCountries += entry.land;
        if (!m_presentCurrencies.contains(entry.wkz))
            m_presentCurrencies += entry.wkz;
    }
    TUpdateGuard update(GetConfig());
    GetConfig().Write(keys::PriceCountries, m_presentCountries);
    SetAvailableCurrencies(GetConfig(), m_presentCurrencies);
    update.Commit();
}

// The wider m_presentCountries lets more lists through GetOfferedLists, so the grid must be filled
// again. The codes are stored at once, not first with OK.
void TFormSelectPreise::Btn_VorgabeClick()
{
    AddPresentCodes();
    FillGrid();
}

void TFormSelectPreise::ApplySelection()
{
    TArvConfig& config = GetConfig();
    const TCurrencyRec* list = m_lists.GetItem(m_grid->GetSelectedRow());
    const bool hasCountries = m_hasCountries->isChecked();
    TUpdateGuard update(config);
    config.Write(keys::PricesWithoutCountry, !hasCountries);
    config.Write(keys::PriceSelectionGroup, m_all->isChecked() ? AllGroup : LanguageGroup);
    // A choice that is applied ends the waiting for an earlier one. FollowLanguage therefore
    // writes this setting after its call, not before.
    config.Write(keys::AwaitedPriceList, {});
    if (config.IsHostMode())
        AddPresentCodes();
    // On a disc the first of these settings is not kept, so that it must not be read again here.
    config.Write(keys::PriceCountry, list && hasCountries ? list->land : QString());
    // Without a selected row, the currency is cleared for the choice by language, but stays as it
    // was when all lists are offered.
    if (list)
        SetCurrentCurrency(config, list->wkz);
    else if (!m_all->isChecked())
        SetCurrentCurrency(config, {});
    update.Commit();
}

// What the user has chosen is kept in mind while the language doesn't offer it, and comes back with one that
// does, or with one that has none itself.
void TFormSelectPreise::FollowLanguage()
{
    TArvConfig& config = GetConfig();
    // Country and currency of the list that waits. They replace the stored ones before the grid is
    // filled, so that FindRow looks for that list first.
    if (const QStringList awaited = config.Read(keys::AwaitedPriceList); awaited.size() == 2) {
        m_currentCountry = awaited[0];
        m_currentCurrency = awaited[1];
        FillGrid();
    }
    if (!m_ok->isEnabled()) {  // no list belongs to the language, so there is none to apply
        TUpdateGuard update(config);
        config.Write(keys::PriceCountry, m_currentCountry);
        SetCurrentCurrency(config, m_currentCurrency);
        update.Commit();
        return;
    }
    ApplySelection();
    // ApplySelection changes the configuration, not the members, so these still hold the user's
    // choice. If DE/EUR was chosen and French offers only FR/EUR, that is applied and DE/EUR is
    // remembered. Back in German, DE/EUR is found and nothing waits any more.
    const TCurrencyRec* list = m_lists.GetItem(m_grid->GetSelectedRow());
    if (!list || !IsCurrent(*list))
        config.Write(keys::AwaitedPriceList, {m_currentCountry, m_currentCurrency});
}

// Nobody is asked when quotes and orders had the user's former list, and a new edition has replaced that.
bool TFormSelectPreise::MayChangeQuotationPrices(const QString& country, const QString& currency)
{
    // The members still hold the list that was in use when the dialog opened, although
    // ApplySelection has already stored the new one.
    const bool isReplaced = country == m_currentCountry && currency == m_currentCurrency &&
                            !GetDbs().HasPrices(currency, country);
    return country.isEmpty() || isReplaced ||
           ShowMessageDialog("!!Sollen auch Angebote und Bestellungen von jetzt an diese Preise haben? Das "
                             "gilt für alle, die mit diesem Angebotssystem arbeiten.",
                             TPromptKind::Confirmation, PromptYes | PromptNo, PromptNo) == ModalYes;
}

// Several people may make quotes and orders, and all of them use the price list that is chosen for these.
void TFormSelectPreise::SyncQuotationSelection()
{
    const TCurrencyRec* list = m_lists.GetItem(m_grid->GetSelectedRow());
    if (!list || !IsQuotationSystem() || !GetQuotationDbs().IsConnected())
        return;
    TArvConfig& config = GetQuotationDbs().GetConfig();
    const QString country = config.Read(keys::QuotationCountry);
    const QString currency = config.Read(keys::QuotationCurrency);
    const bool isSame = country == list->land && currency == list->wkz;
    if (isSame || !MayChangeQuotationPrices(country, currency))
        return;
    // There is always a message here, since an unchanged choice has been sorted out above.
    ShowInfoMessage(ChooseQuotationPrices(GetConfig(), config, list->land, list->wkz).join("\r\n"));
}

void TFormSelectPreise::closeEvent(QCloseEvent* event)
{
    if (ModalResult() == ModalOk) {
        ApplySelection();
        SyncQuotationSelection();
    }
    TArvForm::closeEvent(event);
}
