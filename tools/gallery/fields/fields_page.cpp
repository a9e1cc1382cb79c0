// The values of fields: a small catalogue with a field of every type, in two languages and three currencies.
// The cells can be edited in their place, and the selected row in the edits below.
#include "gallery.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "drivers/drivers.h"
#include "fields/combo_edits.h"
#include "fields/inplace_choices.h"
#include "fields/picture_edit.h"
#include "fields/price_edit.h"
#include "fields/vis_object.h"
#include "foundation/text/translation.h"
#include "interface/grid/grid_hints.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

#include <QBuffer>
#include <QFormLayout>
#include <QMenu>
#include <QPainter>
#include <QTemporaryDir>

namespace {

// Shows a grid of sample parts whose fields are added to the MAT table of a small database, with
// edits below for the selected row. TCatalogue builds that database: it describes the fields and
// stores the tokens and icons with their pictures and texts in two languages. TFieldsPage keeps
// the raw values in the grid and has them turned into text or pictures when a cell is drawn. Edits
// write to the row and the row is shown in the edits again, while a change of language or currency
// refreshes everything.
struct TColumn
{
    QString field;
    QString caption;
    int width;
    TDataType type;
    TTypeConfig settings = {};
};

enum
{
    // These are indexes into columns and have to follow its order. FlagColumn is 2 and the two
    // other flags are 3 and 4, so StateColumn is 2 + 3 = 5 and SignsColumn is 6.
    PriceColumn = 1,
    FlagColumn,
    StateColumn = FlagColumn + 3,
    SignsColumn
};

// The names serve as field names in the database description, and the order is that of the grid
// columns and of the values in parts.
const QList<TColumn> columns = {
    {"U_NUMBER", "!!Bestellnummer", 120, TDataType::Text},
    {"U_PRICE", "!!Preis", 110, TDataType::Price, TPriceTypeConfig{false, "DE", false}},
    {"U_MARK", "A", 40, TDataType::Boolean, TBooleanTypeConfig{0}},
    {"U_BOX", "B", 40, TDataType::Boolean, TBooleanTypeConfig{1}},
    {"U_POINT", "C", 40, TDataType::Boolean, TBooleanTypeConfig{2}},
    {"U_STATE", "!!Aufzählung", 160, TDataType::Enumeration},
    {"U_SIGNS", "!!Zusatzgrafiken", 130, TDataType::Pictures, TPictureTypeConfig()},
};

// Each part has one raw value for each column, in the same order. Several signs are joined with
// semicolons, and the empty values show how a field without a value looks.
const QList<QStringList> parts = {
    {"7381 204", "18.4", "1", "1", "1", "STOCK", "W"}, {"9174 660", "1249", "0", "0", "0", "ORDER", "W;S;R"},
    {"4002 118", "0.85", "1", "0", "1", "OUT", ""},    {"5610 933", "-35", "0", "1", "0", "KIT", "R"},
    {"8840 027", "", "1", "1", "0", "", "S;R"},
};

// Returns the bytes of an 18 by 18 PNG: a round dot without a letter, or a rounded square with the
// letter in white. A transparent colour without a letter gives an empty picture, as for the KIT
// token.
QByteArray MakeBadge(const QColor& color, const QString& letter = {})
{
    QImage image(18, 18, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(color);
    if (letter.isEmpty())
        painter.drawEllipse(4, 4, 10, 10);
    else
        painter.drawRoundedRect(1, 1, 16, 16, 3, 3);
    QFont font;
    font.setPixelSize(11);
    font.setBold(true);
    painter.setFont(font);
    painter.setPen(Qt::white);
    painter.drawText(image.rect(), Qt::AlignCenter, letter);
    QBuffer file;
    image.save(&file, "png");
    return file.data();
}

struct TCatalogue
{
    TCatalogue()
    {
        // The drivers have to be known before a database can be created through them.
        RegisterDrivers();
        config.OpenProjectFile(folder.filePath("Arv.nqk"));
        database.CreateDataBase(41);
        database.SetConnected(true);
        Describe();

        database.InsertRecord(ENUMLINK,
                              Row({{ENUMLINK::E_FELD, "MAT.U_STATE"}, {ENUMLINK::E_VALUE, "State"}}));
        AddToken("STOCK", "2", {"Ab Lager", "En stock"}, QColor(0x27, 0xae, 0x60));
        AddToken("ORDER", "2", {"Auf Bestellung", "Sur commande"}, QColor(0xf3, 0x9c, 0x12));
        AddToken("OUT", "1", {"Nicht lieferbar", "Indisponible"}, QColor(0xda, 0x44, 0x53));
        AddToken("KIT", "0", {"Nur im Satz", "En kit seulement"}, Qt::transparent);
        AddIcon("W", {"Wartungsteil", "Pièce d'entretien"}, QColor(0x29, 0x80, 0xb9));
        AddIcon("S", {"Sicherheitsteil", "Pièce de sécurité"}, QColor(0xc0, 0x39, 0x2b));
        AddIcon("R", {"Reparatursatz", "Kit de réparation"}, QColor(0x16, 0xa0, 0x85));
        // This comes last, when the field description, tokens and icons that the values are shown
        // with are all in place.
        vis.Setup(config, database);
    }

    void Describe()
    {
        // The description is changed as a copy and takes effect only when it is written back.
        TArvDataBaseDescription description = *config.GetDataBaseDescription();
        for (const TColumn& column : columns) {
            TArvDataBaseField field(column.field, 11, column.type);
            field.typeConfig = column.settings;
            description.AddField(MAT, field);
        }
        config.WriteDataBaseDescription(description);
        config.Write(keys::DocumentLanguages, {"DE", "FR"});
        // The country codes here are the ones that the page offers in m_country, so a code added
        // in one place is needed in the other too.
        TLandCodeRecs countries;
        countries.Add({"DE", "EUR", {}, "DE", true, 1});
        countries.Add({"CH", "CHF", {}, "FR", true, 0.94});
        countries.Add({"US", "USD", {}, "US", true, 1.09});
        countries.SaveToConfig(config, landCodesKey);
    }

    static TArvRecord Row(const TArvKey& values)
    {
        TArvRecord row;
        for (const auto& [name, value] : values)
            row.SetValue(name, value);
        return row;
    }

    // Takes exactly two texts, German first and French second; both are read without a check of
    // the list's length.
    void WriteTexts(const QString& table, const TArvKey& key, const QString& field, const QStringList& texts)
    {
        TArvMultiSprache value;
        value.SetText("DE", texts[0]);
        value.SetText("FR", texts[1]);
        database.WriteMultiLanguageField(table, key, field, value);
    }

    void AddToken(const QString& token, const QString& showIcon, const QStringList& texts,
                  const QColor& color)
    {
        const TArvKey key = {{ENUM::E_NAME, "State"}, {ENUM::E_TOKEN, token}};
        // The record is inserted first, because the picture and the texts are then written to the
        // record with this key. The key has two parts, as a token is unique only within its
        // enumeration.
        database.InsertRecord(ENUM, Row({key[0], key[1], {ENUM::E_SHOWICON, showIcon}}));
        database.WriteBlob(ENUM, key, ENUM::E_ICONDATA, MakeBadge(color));
        WriteTexts(ENUM, key, ENUM::E_TEXT, texts);
    }

    void AddIcon(const QString& letter, const QStringList& hints, const QColor& color)
    {
        // The letter is both the key of the icon and the value that parts name, so "W;S" stands
        // for the icons W and S.
        const TArvKey key = {{ICONS::I_ICON, letter}};
        database.InsertRecord(ICONS, Row(key));
        database.WriteBlob(ICONS, key, ICONS::I_DATA, MakeBadge(color, letter));
        WriteTexts(ICONS, key, ICONS::I_HINT, hints);
    }

    // The folder is declared first so that it is removed last, after the database and the config
    // that have files in it.
    QTemporaryDir folder;
    TArvConfig config;
    TArvDbs database = TArvDbs(config);
    TVisObject vis;
};

class TFieldsPage : public QWidget
{
public:
    TFieldsPage()
    {
        // The callbacks and connections are set first, and the combos are filled before
        // ApplyChoices reads them. Selecting a row at the end then fills the edits through
        // SelectionChanged.
        MakeGrid();
        ConnectEdits();
        m_language->FillLanguages(m_catalogue.config, {});
        // The catalogue has texts in German and French only, so every other interface language
        // falls back to German.
        m_language->SetValue(CurrentLanguage() == "FR" ? QString("FR") : QString("DE"));
        // The country is the token and the currency its caption: with CHF chosen, GetValue gives
        // CH and currentText gives CHF. ApplyChoices needs both.
        m_country->SetItems({"DE", "CH", "US"}, {"EUR", "CHF", "USD"});
        m_price->SetField(MAT, columns[PriceColumn].field, m_catalogue.config);
        ApplyChoices();
        m_grid->SelectRow(1);

        auto* edits = new QFormLayout;
        edits->addRow(columns[PriceColumn].caption, m_price);
        edits->addRow(columns[FlagColumn].caption, m_flag);
        edits->addRow(columns[StateColumn].caption, m_state);
        edits->addRow(columns[SignsColumn].caption, m_signs);
        auto* choices = new QFormLayout;
        choices->addRow("!!Sprache", m_language);
        choices->addRow("!!Verwendete Währung", m_country);
        auto* layout = new QGridLayout(this);
        layout->addWidget(m_grid, 0, 0, 1, 2);
        layout->addLayout(edits, 1, 0);
        layout->addLayout(choices, 1, 1);
        layout->setSpacing(Scaled(8));
        choices->setContentsMargins(Scaled(16), 0, 0, 0);
    }

private:
    void MakeGrid()
    {
        // The callbacks below run long after this method has returned, so they may use only the
        // page and its catalogue, not locals of this method. vis is a reference to the catalogue's
        // member and so stays valid.
        const TVisObject& vis = m_catalogue.vis;
        QList<TNqGridColumn> gridColumns;
        for (const TColumn& column : columns)
            gridColumns +=
                {column.caption, column.width, vis.GetColumnKind(column.type), {}, true, false, true};
        gridColumns.last().stretches = true;
        m_grid->SetColumns(gridColumns);
        for (const QStringList& part : parts)
            m_grid->AddItem(part);

        m_grid->SetOnHtmlImageNeeded([&](const QString& source) { return vis.GetValueBitmap(source); });
        // The cell keeps the raw value, such as STOCK, and its text is worked out for the chosen
        // language when needed. That is why Refresh is enough after a change of language.
        m_grid->OnTextNeeded = [&](TNqGridItem& row, int column) {
            return vis.GetCellText(MAT, columns[column].field, row.GetText(column), m_language->GetValue());
        };
        m_grid->Hints().OnCellHint = [&](const TNqGridSpot& spot) { return HintOf(spot); };
        m_grid->OnEditorNeeded = [&](TNqGridItem& row, int column) { return MakeEditor(row, column); };
        connect(m_grid, &TNqStringGrid::SelectionChanged, this, [this] { ShowRow(); });
    }

    T2DStringArray HintOf(const TNqGridSpot& spot) const
    {
        // A picture name that cannot be split into table, field and value is taken as the value
        // alone, with an empty table and field.
        const TImageSource source =
            SplitImageSource(spot.html.picture).value_or(TImageSource{{}, {}, spot.html.picture});
        const QString text = m_catalogue.vis.PaintValue(source.table, source.field, source.value)
                                 .texts.GetText(m_language->GetValue());
        T2DStringArray hint;
        // A value without a text gives an empty hint rather than one with a blank line.
        if (!text.isEmpty())
            hint.AddRow({text});
        return hint;
    }

    TInplaceEditor MakeEditor(TNqGridItem& row, int column)
    {
        // Called with the value from the editor in the cell. It captures the row by reference, so
        // the row must outlive the editor, and it calls ShowRow so that the edits below do not
        // keep the old value.
        const auto take = [this, &row, column](const QString& value) {
            row.SetText(column, value);
            ShowRow();
            return true;
        };
        // The test is on the type, since three columns hold flags. The price and the signs fall
        // through to the plain text editor below.
        if (columns[column].type == TDataType::Boolean) {
            TNqInplaceBooleanEdit edit;
            edit.SetValue(row.GetText(column));
            return edit.MakeEditor(take);
        }
        if (column != StateColumn)
            return MakeTextEditor(row.GetText(column), take);
        QStringList tokens;
        QStringList captions;
        // The choices come from the combo below the grid, without its entry 0, so they are in the
        // language for which ApplyChoices last filled it.
        for (int i = 1; i < m_state->count(); ++i) {
            tokens += m_state->GetTokenAt(i);
            captions += m_state->itemText(i);
        }
        TNqInplaceEnumEdit edit;
        edit.SetItems(tokens, captions);
        edit.SetValue(row.GetText(column));
        return edit.MakeEditor(take);
    }

    void ConnectEdits()
    {
        // Without a selected row the value is dropped. The connections copy this lambda, as it is
        // gone when the method returns.
        const auto store = [this](int column, const QString& value) {
            if (TNqGridItem* row = m_grid->GetSelectedItem())
                row->SetText(column, value);
        };
        // textEdited and activated are raised by the user's input and not by setters such as
        // setText, so ShowRow can fill the edits without writing back to the row.
        connect(m_price, &QLineEdit::textEdited, this,
                [=, this] { store(PriceColumn, m_price->GetValueText()); });
        connect(m_flag, &QComboBox::activated, this, [=, this] { store(FlagColumn, m_flag->GetValue()); });
        connect(m_state, &QComboBox::activated, this, [=, this] { store(StateColumn, m_state->GetValue()); });
        connect(m_signs, &QLineEdit::textEdited, this, [=, this] { store(SignsColumn, m_signs->text()); });
        connect(m_signs, &TNqPictureEdit::ButtonClicked, this, [this] { ChooseSign(); });
        connect(m_language, &QComboBox::activated, this, [this] { ApplyChoices(); });
        connect(m_country, &QComboBox::activated, this, [this] { ApplyChoices(); });
    }

    void ChooseSign()
    {
        QMenu menu;
        for (const QString& key : QStringList{"W", "S", "R"}) {
            const QString hint = m_catalogue.vis.PaintIcons(key).texts.GetText(m_language->GetValue());
            // The key is copied into the action, because the loop variable is gone by the time the
            // user picks an entry.
            menu.addAction(m_catalogue.vis.GetValueBitmap(key), hint, [=, this] {
                // The cursor goes to the end and any selection is dropped, as insert would
                // otherwise replace the selected text or land in the middle.
                m_signs->end(false);
                // With "W" in the field, choosing S gives "W;S"; an empty field gets no semicolon.
                // insert raises textEdited as typing does, so the new text reaches the row, which
                // setText would not achieve.
                m_signs->insert(m_signs->text().isEmpty() ? key : QString(u';' + key));
            });
        }
        // exec returns only when the menu is closed, so the menu can be a local variable.
        menu.exec(m_signs->mapToGlobal(m_signs->rect().bottomLeft()));
    }

    void ApplyChoices()
    {
        // The country and the currency are set before the refresh, so that the prices are drawn
        // anew with them.
        m_catalogue.config.Write(keys::PriceCountry, m_country->GetValue());
        SetCurrentCurrency(m_catalogue.config, m_country->currentText());
        // Filling the combo anew loses its selection, and ShowRow at the end selects the row's
        // state again.
        m_state->FillForField(m_catalogue.database, MAT, columns[StateColumn].field, m_language->GetValue());
        m_grid->Refresh();
        ShowRow();
    }

    void ShowRow()
    {
        // If no row is selected, the edits keep what they show.
        if (const TNqGridItem* row = m_grid->GetSelectedItem()) {
            m_price->SetValueText(row->GetText(PriceColumn));
            m_flag->SetValue(row->GetText(FlagColumn));
            m_state->SelectValue(row->GetText(StateColumn));
            m_signs->setText(row->GetText(SignsColumn));
        }
    }

    TCatalogue m_catalogue;
    // The widgets are children of the page, which deletes them.
    TNqStringGrid* m_grid = new TNqStringGrid(this);
    TNqPriceEdit* m_price = new TNqPriceEdit(this);
    TNqSearchBooleanSelect* m_flag = new TNqSearchBooleanSelect(this);
    TNqEnumSelect* m_state = new TNqEnumSelect(this);
    TNqPictureEdit* m_signs = new TNqPictureEdit(this);
    TNqComboSprachEdit* m_language = new TNqComboSprachEdit(this);
    TNqComboTokenTextEdit* m_country = new TNqComboTokenTextEdit(this);
};

// Each call makes a page with a catalogue of its own, so edits made on one page do not carry over
// to the next.
const TGalleryPage fieldsPage("fields", [] { return new TFieldsPage; });

}  // namespace
