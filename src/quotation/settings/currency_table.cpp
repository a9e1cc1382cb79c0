/*
 * Edits a list of countries with currency, rate, tax and language in a grid, and stores it for the
 * catalogue or the dealer. m_countries holds the edits and m_loaded what was stored, so their
 * difference shows what is to be written. The grid asks TextOfCell and EditorOf by row number, so
 * a list that got other rows has to go through ShowCountries. A default country and currency are
 * kept beside the list; DefaultRow finds their row by its codes, and locks, rates and buttons
 * depend on it. Before saving, WriteSettings merges what has been stored since loading.
 */
#include "quotation/settings/currency_table.h"

#include "configuration/built_in_tables.h"
#include "configuration/countries_and_currencies.h"
#include "database/catalogue_database.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/prices/quotation_currencies.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "quotation/pricing/default_charges.h"
#include "quotation/pricing/price_texts.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/item_calculation.h"
#include "quotation/settings/table_tools.h"

#include <cmath>

namespace {

// The values are the indexes of the grid's columns, so their order has to match the list in
// BuildColumns().
enum TColumn
{
    NumberColumn,
    CountryColumn,
    NameColumn,
    CurrencyColumn,
    RateColumn,
    TextColumn,
    LanguageColumn,
    TaxColumn,
};

}  // namespace

TFormPreiseConfig::TFormPreiseConfig(TArvForm& owner)
    : TTamselOptForm(&owner),
      m_isHost(GetConfig().IsHostMode()),
      m_grid(Named("GridPreise", new TNqStringGrid)),
      m_taxNotice(Named("lblTax", new QLabel("!!Für Angebote gilt die Steuer aus „Währungen für Angebot“."))),
      m_delete(MakeButton("btnDelete", "!!Löschen", this, &TFormPreiseConfig::DeleteCountry)),
      m_default(MakeButton("btnDefault", "!!Standard", this, &TFormPreiseConfig::ChooseDefault)),
      m_save(MakeButton("btnSave", "!!Speichern", this, &TFormPreiseConfig::SaveFile))
{
    m_grid->SetMultiSelect(false);
    m_grid->OnTextNeeded = [this](TNqGridItem& item, int column) { return TextOfCell(item.Index(), column); };
    m_grid->OnStyleNeeded = [this](TNqGridItem& item, int column, TNqCellStyle& style) {
        if (ShowDefaultMarker && column == NumberColumn && item.Index() == DefaultRow())
            style.icons = {GetNamedPicture("ImgBoolTruePoint")};
    };
    m_grid->OnEditorNeeded = [this](TNqGridItem& item, int column) { return EditorOf(item.Index(), column); };
    connect(m_grid, &TNqStringGrid::SelectionChanged, this, &TFormPreiseConfig::UpdateButtons);

    auto* buttons = MakeTightLayout<QHBoxLayout>(nullptr, Scaled(8));
    buttons->addWidget(MakeButton("btnNew", "!!Neu", this, &TFormPreiseConfig::AddCountry));
    buttons->addWidget(m_delete);
    buttons->addWidget(m_default);
    buttons->addStretch();
    buttons->addWidget(MakeButton("btnLoad", "!!Laden", this, &TFormPreiseConfig::LoadFile));
    buttons->addWidget(m_save);
    auto* layout = MakeTightLayout<QVBoxLayout>(this, Scaled(12));
    layout->addWidget(m_grid, 1);
    layout->addWidget(m_taxNotice);
    layout->addLayout(buttons);
}

void TFormPreiseConfig::SetRateDecimals(int decimals)
{
    m_rateDecimals = decimals;
    m_grid->Refresh();
}

void TFormPreiseConfig::ReadDefault()
{
    // A host leaves both members empty, so DefaultRow() is -1 and no rate is locked or reset.
    if (m_isHost)
        return;
    m_defaultCurrency = GetQuotationConfig().Read(keys::QuotationCurrency);
    m_defaultCountry = GetQuotationConfig().Read(keys::QuotationCountry);
}

const QString& TFormPreiseConfig::TableKey() const
{
    return Kind == TCurrencyTableKind::Base ? keys::QuotationCountries : keys::QuotationDealerCountries;
}

TLandCodeRecs TFormPreiseConfig::ReadStored() const
{
    return ReadCurrencies(GetConfig(), GetQuotationConfig(), TableKey());
}

void TFormPreiseConfig::LoadSettings()
{
    const bool isBaseOfDealer = !m_isHost && Kind == TCurrencyTableKind::Base;
    m_default->setVisible(isBaseOfDealer);
    m_taxNotice->setVisible(isBaseOfDealer);
    // The default has to be known before ShowCountries(), which sets the rates of its currency to
    // 1. If another rate was stored, that alone can make m_countries differ from m_loaded.
    ReadDefault();
    m_loaded = ReadStored();
    m_countries =
        Kind == TCurrencyTableKind::Base ? m_loaded : ReadQuoteCurrencies(GetConfig(), GetQuotationConfig());
    BuildColumns();
    ShowCountries();
    m_hasNewDefault = false;
    m_grid->SelectNearestRow(0);
}

void TFormPreiseConfig::TakeStoredCountries()
{
    const TLandCodeRecs stored = ReadStored();
    // m_loaded is the common starting point of both lists, so it is replaced only after the merge.
    // The callers do this inside their TUpdateGuard, right before they save.
    m_countries.MergeStored(m_loaded, stored);
    m_loaded = stored;
    ShowCountries();
}

// The first time, the catalogue's table becomes the dealer's, also without a change: once he has one of the
// two tables, older programs look for the currencies of quotes in the other.
void TFormPreiseConfig::WriteSettings()
{
    // Compared before TakeStoredCountries(), which replaces m_loaded and brings in the changes of
    // others.
    const bool isChanged = m_countries != m_loaded;
    if (m_isHost) {
        if (isChanged) {
            TUpdateGuard update(GetConfig());
            TakeStoredCountries();
            m_countries.SaveToConfig(GetConfig(), landCodesKey);
            update.Commit();
        }
        return;
    }
    TArvConfig& quotation = GetQuotationConfig();
    const bool isBase = Kind == TCurrencyTableKind::Base;
    if (!isBase) {
        ReadDefault();  // the base table may have stored another one since
        // The default of quotes follows that of the base table: if the dealer's keys still hold
        // another one, they are written even when no row has changed.
        m_hasNewDefault = quotation.Read(keys::DealerCurrency) != m_defaultCurrency ||
                          quotation.Read(keys::DealerCountry) != m_defaultCountry;
    }
    if (!isChanged && !m_hasNewDefault && quotation.KeyExists(TableKey()))
        return;
    TUpdateGuard update(quotation);
    // Runs on the old table here and on the new one below, after the default has been written too,
    // so the two calls have to stay around the saving.
    NoteTaxOfDefaultCharges(GetConfig(), quotation);
    TakeStoredCountries();
    // Empty rows are dropped from a copy, so the list behind the grid keeps its rows. Going
    // backwards keeps the indexes of the rows still to be checked valid.
    TLandCodeRecs countries = m_countries;
    for (int row = countries.Count() - 1; row >= 0; --row)
        if (countries.GetItem(row)->IsEmpty())
            countries.Delete(row);
    countries.SaveToConfig(quotation, TableKey());
    if (m_hasNewDefault)
        WriteDefault();
    NoteTaxOfDefaultCharges(GetConfig(), quotation);
    update.Commit();
}

void TFormPreiseConfig::WriteDefault()
{
    // Each kind of table has its own pair of keys. When both values are set, the viewer's current
    // currency and price country change as well.
    const bool isBase = Kind == TCurrencyTableKind::Base;
    GetQuotationConfig().Write(isBase ? keys::QuotationCurrency : keys::DealerCurrency, m_defaultCurrency);
    GetQuotationConfig().Write(isBase ? keys::QuotationCountry : keys::DealerCountry, m_defaultCountry);
    if (m_defaultCurrency.isEmpty() || m_defaultCountry.isEmpty())
        return;  // the viewer goes on with the prices that the user has chosen there
    SetCurrentCurrency(GetConfig(), m_defaultCurrency);
    GetConfig().Write(keys::PriceCountry, m_defaultCountry);
}

void TFormPreiseConfig::Validate(bool& isOk, QStringList& messages)
{
    // Leads the user to the first incomplete entry. isOk is set to false but not to true, so an
    // objection raised before this call stays.
    const int row = m_countries.FindFirstIncomplete();
    if (row < 0)
        return;
    m_grid->setCurrentIndex(m_grid->model()->index(row, CurrencyColumn));
    messages += TranslateText("!!Währungskürzel müssen alle zugeordnet werden");
    isOk = false;
}

void TFormPreiseConfig::BuildColumns()
{
    using enum TNqFieldKind;
    // A hidden rate column keeps its place in the list, so the TColumn values hold with and
    // without it.
    m_grid->SetColumns(
        {{.caption = ShowDefaultMarker ? QString() : QString("!!Nr."), .width = Scaled(48)},
         {.caption = "!!Lkz", .width = Scaled(64), .isEditable = true, .hint = "!!Länderkurzzeichen"},
         {.caption = "!!Land", .width = Scaled(120), .stretches = true, .isEditable = true},
         {.caption = "!!Wkz", .width = Scaled(72), .isEditable = true, .hint = "!!Währungskurzzeichen"},
         {.caption = "!!Umrechnung",
          .width = Scaled(184),
          .kind = Number,
          .isVisible = !HideConversion,
          .isEditable = true},
         {.caption = "!!Text", .width = Scaled(112), .isEditable = true},
         {.caption = "!!Sprache", .width = Scaled(80), .isEditable = true, .hint = "!!Oberflächensprache"},
         {.caption = "!!Steuer %", .width = Scaled(88), .kind = Number, .isEditable = true}});
}

void TFormPreiseConfig::ShowCountries()
{
    // The rates come first, because the refreshed cells show them. The buttons come last, because
    // they depend on the row that is selected under the new row count.
    ResetDefaultRates();
    m_grid->SetRowCount(m_countries.Count());
    m_grid->Refresh();
    UpdateButtons();
}

void TFormPreiseConfig::UpdateButtons()
{
    m_delete->setEnabled(CanUseSelectedRow());
    // An empty table has no row to select, yet the button works there: ChooseDefault() then makes
    // the first entry.
    m_default->setEnabled(m_countries.Count() == 0 || CanUseSelectedRow());
    m_save->setEnabled(m_countries.Count() > 0);
}

int TFormPreiseConfig::DefaultRow() const
{
    // Both codes have to match: with DE and EUR as the default, a row with DE and CHF isn't it,
    // and the result is -1. An empty country can match too, while a default made for an empty
    // table still lacks one.
    const int row = m_countries.IndexOfCode(m_defaultCountry);
    const bool isThere = row >= 0 && !m_defaultCurrency.isEmpty();
    return isThere && m_countries.GetItem(row)->wkz == m_defaultCurrency ? row : -1;
}

// There is nothing to convert then: a rate would have no effect until another currency becomes the default.
bool TFormPreiseConfig::IsInDefaultCurrency(int row) const
{
    // This can hold for more rows than DefaultRow(): with DE and EUR as the default, FR with EUR
    // has a fixed rate too.
    return !m_defaultCurrency.isEmpty() && m_countries.GetItem(row)->wkz == m_defaultCurrency;
}

void TFormPreiseConfig::ResetDefaultRates()
{
    for (int row = 0; row < m_countries.Count(); ++row)
        if (IsInDefaultCurrency(row))
            m_countries.GetItem(row)->rate = 1;
}

bool TFormPreiseConfig::CanUseSelectedRow() const
{
    const int row = m_grid->GetSelectedRow();
    // DeleteCountry() and ChooseDefault() don't check the row themselves; they rely on this
    // through their buttons.
    return row >= 0 && row != DefaultRow();
}

QString TFormPreiseConfig::TextOfCell(int row, int column) const
{
    const TCurrencyRec& entry = *m_countries.GetItem(row);
    switch (column) {
    case NumberColumn:
        return ShowDefaultMarker ? QString() : QString::number(row + 1);
    case CountryColumn:
        return entry.land;
    case NameColumn:
        return entry.countryTxt.GetText(GetConfig().GetViewerLanguage());
    case CurrencyColumn:
        return entry.wkz;
    case RateColumn:
        return TextOfRate(row);
    case TextColumn:
        return entry.text;
    case LanguageColumn:
        return entry.spk.isEmpty() ? TranslateText("!!Alle") : entry.spk;
    default:
        return FormatDecimals(entry.taxRate, 2, mostRateDecimals);
    }
}

QString TFormPreiseConfig::TextOfRate(int row) const
{
    const TCurrencyRec& entry = *m_countries.GetItem(row);
    // Not a number means that there is no rate, and the cell stays blank. The rate stands alone
    // when one of the two currencies is missing or both are the same.
    if (std::isnan(entry.rate))
        return {};
    return m_defaultCurrency.isEmpty() || entry.wkz.isEmpty() || IsInDefaultCurrency(row)
               ? FormatDecimals(entry.rate, m_rateDecimals, mostRateDecimals)
               : FormatRate(m_defaultCurrency, entry.wkz, entry.rate, m_rateDecimals);
}

// The country of the default can be entered only while it has none, as in an entry that was made for an empty
// table.
bool TFormPreiseConfig::IsEditable(int row, int column) const
{
    // Tested first, since the rate is locked in each row of the default currency, not just in the
    // default row.
    if (column == RateColumn)
        return !IsInDefaultCurrency(row);
    if (row != DefaultRow())
        return true;
    // With another currency, DefaultRow() would no longer find this row. Names, text, language and
    // tax stay open.
    return column == CountryColumn ? m_defaultCountry.isEmpty() : column != CurrencyColumn;
}

TInplaceEditor TFormPreiseConfig::EditorOf(int row, int column)
{
    if (!IsEditable(row, column))
        return nullptr;
    const TCurrencyRec& present = *m_countries.GetItem(row);
    // Looks the row up anew when a value is taken. The callbacks so don't hold the reference
    // above, which serves only to make the editor.
    const auto entry = [this, row]() -> TCurrencyRec& { return *m_countries.GetItem(row); };
    switch (column) {
    case CountryColumn:
        return MakeTextEditor(
            present.land, [=, this](const QString& code) { return TakeCountry(row, code); }, MaxLenLkz);
    case NameColumn:
        return MakeTextsEditor(GetConfig(), present.countryTxt,
                               [=](const TArvMultiSprache& names) { entry().countryTxt = names; });
    case CurrencyColumn:
        return MakeTextEditor(
            present.wkz, [=, this](const QString& code) { return TakeCurrency(row, code); }, MaxLenWkz);
    case RateColumn: {
        const auto take = [=](double rate) {
            entry().SetRate(rate);
            return true;
        };
        // Without a rate, editing starts from 1; the entry changes only when the editor hands a
        // number over.
        const double rate = std::isnan(present.rate) ? 1 : present.rate;
        return MakeNumberEditor(rate, take,
                                {.decimals = m_rateDecimals,
                                 .keptDecimals = mostRateDecimals,
                                 .usual = rate,
                                 .step = 0.0001,
                                 .largeStep = 0.1},
                                IsNoUnit);
    }
    case TextColumn:
        return MakeTextEditor(present.text, [=](const QString& text) {
            entry().text = text;
            return true;
        });
    case LanguageColumn:
        return LanguageEditor(row);
    default: {
        const auto take = [=](double rate) {
            entry().taxRate = RoundTax(rate);
            return true;
        };
        return MakeTaxEditor(present.taxRate, take);
    }
    }
}

TInplaceEditor TFormPreiseConfig::LanguageEditor(int row)
{
    const QStringList languages = GetConfig().GetViewerLanguages();
    // Position 0 stands for all languages. With "de" and "en" in the list, "en" is found at 1 and
    // shown at 2, and choice 2 reads value(1) again. A language that isn't in the list gives -1 +
    // 1 = 0, and choice 0 reads value(-1), an empty text.
    const int present = int(languages.indexOf(m_countries.GetItem(row)->spk)) + 1;
    return MakeListEditor(QStringList(TranslateText("!!Alle")) + languages, present, [=, this](int choice) {
        m_countries.GetItem(row)->spk = languages.value(choice - 1);
        return true;
    });
}

// Prices are found by the exact codes.
bool TFormPreiseConfig::TakeCountry(int row, const QString& typed)
{
    const QString capitals = typed.trimmed().toUpper();
    // Capitals are taken only if they name a territory with a known currency, so that "de" becomes
    // "DE". Other codes stay as typed.
    const QString code = CurrencyOfTerritory(capitals).isEmpty() ? typed : capitals;
    const int present = m_countries.IndexOfCode(code);
    // Confirming the row's own code is no duplicate.
    if (present >= 0 && present != row) {
        ShowInfoMessage("!!Länderkürzel bereits vorhanden");
        return false;
    }
    // DefaultRow() compares m_defaultCountry with the rows, so the question comes before either
    // changes. Both then get the same code, or the default would lose its row.
    if (row == DefaultRow()) {
        m_defaultCountry = code;
        m_hasNewDefault = true;
    }
    m_countries.GetItem(row)->land = code;
    return true;
}

bool TFormPreiseConfig::TakeCurrency(int row, const QString& typed)
{
    const QString code = CurrencyCodeOf(typed.trimmed(), CurrencyOfTerritory(m_countries.GetItem(row)->land));
    if (code.isEmpty()) {
        ShowInfoMessage("!!Währungskürzel müssen zugeordnet werden");
        return false;
    }
    m_countries.GetItem(row)->wkz = code;
    // The new code may be the default currency, whose rate is 1. It can also complete the default:
    // if that is DE with EUR, a row with DE and CHF becomes the default row once EUR is typed, and
    // may no longer be deleted.
    ResetDefaultRates();
    UpdateButtons();
    return true;
}

// An entry that still lacks its country is the new one.
void TFormPreiseConfig::AddCountry()
{
    // Going back to the unfinished row keeps the button from adding a second one.
    int row = m_countries.IndexOfCode({});
    if (row < 0) {
        row = m_countries.Count();
        m_countries.Add({});
        ShowCountries();
    }
    m_grid->EditNewRow(m_grid->Row(row), CountryColumn, [this] { DeleteCountry(); });
}

void TFormPreiseConfig::DeleteCountry()
{
    // Noted before ShowCountries() changes the row count; the grid needs it afterwards to go on
    // beside the gap.
    const int row = m_grid->GetSelectedRow();
    m_countries.Delete(row);
    ShowCountries();
    m_grid->GoOnBesideDeleted(row);
}

void TFormPreiseConfig::SetDefault(int row)
{
    m_defaultCurrency = m_countries.GetItem(row)->wkz;
    m_defaultCountry = m_countries.GetItem(row)->land;
    // Nothing is stored until WriteSettings() sees this. ShowCountries() sets the rates of the new
    // currency to 1 and leaves the others as they were entered for the old default.
    m_hasNewDefault = true;
    ShowCountries();
}

// A dealer may add his country, but that brings no prices.
bool TFormPreiseConfig::MayBecomeDefault(const TCurrencyRec& entry)
{
    // Where prices have no country, the currency alone is looked up.
    const QString country = GetConfig().Read(keys::PricesWithoutCountry) ? QString() : entry.land;
    // A catalogue without a single price raises no question, since another choice would bring none
    // either.
    if (GetDbs().HasPrices(entry.wkz, country) || !GetDbs().RecordExists(PREISE, {}))
        return true;
    const QString question =
        WideFormat(TranslateText("!!Soll %s Standard werden, obwohl der Katalog dafür keine Preise hat?"),
                   {entry.wkz + u'/' + entry.land});
    return ShowMessageDialog(question, TPromptKind::Warning, PromptYes | PromptNo, PromptNo) == ModalYes;
}

void TFormPreiseConfig::ChooseDefault()
{
    if (m_countries.Count() == 0) {
        m_countries.Add({.land = {},
                         .wkz = "EUR",
                         .text = TranslateText("!!auf Anfrage"),
                         .spk = TranslateText("!!Alle")});
        // The new default has no country yet. That opens the country cell in IsEditable(), and
        // TakeCountry() then completes the default with what is typed.
        SetDefault(0);
        m_grid->EditNewRow(m_grid->Row(0), CountryColumn);
        return;
    }
    const int row = m_grid->GetSelectedRow();
    if (m_countries.GetItem(row)->wkz.isEmpty()) {
        ShowInfoMessage("!!Währungskürzel müssen zugeordnet werden");
        return;
    }
    if (!MayBecomeDefault(*m_countries.GetItem(row)))
        return;
    // Compared before SetDefault() overwrites the currency. From DE with EUR to AT with EUR the
    // conversions still hold; with a change to CHF they don't.
    const bool keepsConversions = m_countries.GetItem(row)->wkz == m_defaultCurrency;
    SetDefault(row);
    QString message = TranslateText("!!Es wurde die Grundeinstellungen in der Preiskonfiguration geändert.");
    if (!keepsConversions)
        message += "\r\n" + TranslateText("!!Bitte legen Sie die Währungsumrechnungen neu fest");
    const TCurrencyRec& entry = *m_countries.GetItem(row);
    // The tax stored for quotes goes first, and this row's counts only if quotes lack the country.
    // With 19 there and 0 here nothing is said; with no entry there and 0 here the hint appears.
    if (ReadQuoteCurrencies(GetConfig(), GetQuotationConfig())
            .GetTaxOfCountry(entry.land)
            .value_or(entry.taxRate) == 0)
        message += "\r\n" + WideFormat(TranslateText("!!Für %s ist noch kein Steuersatz festgelegt. Neue "
                                                     "Angebote haben keine Steuer."),
                                       {entry.land});
    ShowInfoMessage(message);
    emit OnDefaultChanged();
}

// A file has neither names nor rates nor taxes: those of the present countries stay. The rate belongs to the
// currency, though. The default stays as it is.
void TFormPreiseConfig::TakeCountries(TLandCodeRecs countries)
{
    // This counts on a null from GetItem() for row -1, when the table has no default row to keep.
    if (const TCurrencyRec* entry = m_countries.GetItem(DefaultRow())) {
        if (!countries.Contains(entry->land))
            countries.Add(*entry);
        // If the default is DE with EUR and the file has DE with CHF, the row gets EUR back.
        countries.GetItem(countries.IndexOfCode(entry->land))->wkz = entry->wkz;
    }
    for (int row = 0; row < countries.Count(); ++row) {
        TCurrencyRec& entry = *countries.GetItem(row);
        const TCurrencyRec* present = m_countries.FindByCode(entry.land);
        if (!present)
            continue;
        entry.countryTxt = present->countryTxt;
        entry.taxRate = present->taxRate;
        entry.visible = present->visible;
        // If the file moves a country from EUR to USD, its old rate would belong to the wrong
        // currency, so it isn't taken over.
        if (entry.wkz == present->wkz)
            entry.rate = present->rate;
    }
    // Assigned last, because the loop still reads the old list. Countries that the file lacks are
    // gone now, except that of the default row.
    m_countries = countries;
}

void TFormPreiseConfig::LoadFile()
{
    const std::optional<QString> fileName = ShowFileDialog({.filter = "!!Land und Preiscodes(*.txt)|*.txt"});
    if (!fileName)
        return;
    // Reading and the test for an empty result come before any change, so a failure leaves the
    // table as it was.
    const TCountryFile file = ReadCountryFile(*fileName, MaxLenLkz, MaxLenWkz);
    if (file.countries.Count() == 0) {
        ShowErrorMessage("!!Diese Datei enthält keine Länder mit Währungen.");
        return;
    }
    TakeCountries(file.countries);
    m_isUtf16 = file.isUtf16;
    ShowCountries();
    m_grid->SelectNearestRow(0);
}

void TFormPreiseConfig::SaveFile()
{
    // The filters stand in the order of this bool: 0 is Ascii and 1 is Unicode. The format of the
    // last file is offered first.
    int chosenFilter = m_isUtf16;
    const std::optional<QString> fileName = ShowSaveFileDialog(
        {.filter = "!!Land und Preiscodes Ascii(*.txt)|*.txt|Land und Preiscodes Unicode(*.txt)|*.txt",
         .defaultExtension = "txt",
         .filterIndex = chosenFilter},
        &chosenFilter);
    if (!fileName)
        return;
    m_isUtf16 = chosenFilter == 1;
    // Writes the list as it stands in the grid, with edits that the settings don't have yet.
    WriteCountryFile(*fileName, {m_countries, m_isUtf16});
}
