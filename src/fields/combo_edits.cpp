#include "fields/combo_edits.h"

#include "configuration/built_in_tables.h"
#include "configuration/languages.h"
#include "database/catalogue_database.h"
#include "fields/enumerations.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "interface/forms/component_translation.h"

namespace {

constexpr int textRole = Qt::UserRole + 1;  // the "!!" text of an item
const QString noLanguage = "--";

}  // namespace

TNqComboEdit::TNqComboEdit(QWidget* parent) : QComboBox(parent)
{
    setMaxVisibleItems(20);
    setSizeAdjustPolicy(AdjustToContents);
}

void TNqComboEdit::SetValue(const QString& token) { setCurrentIndex(std::max(IndexOfToken(token), 0)); }

void TNqEnumSelect::Fill(TArvDbs& database, const QString& enumName, const QString& language)
{
    clear();
    if (!database.IsConnected())
        return;
    const TArvRecords rows = ReadEnumCaptions(
        database, enumName, language.isEmpty() ? database.GetConfig().GetDatabaseLanguage() : language);
    if (rows.Count() > 0)
        AddEmptyItem();
    for (const TArvRecord& row : rows)
        AddItem(row.GetValue(ENUM::E_TOKEN), row.GetValue(SPRACHE::S_BENENN));
}

void TNqEnumSelect::FillForField(TArvDbs& database, const QString& table, const QString& field,
                                 const QString& language)
{
    const QString key = JoinTableField(table, field);
    Fill(database, database.IsConnected() ? database.GetEnumNameOfField(key) : QString(), language);
}

int TNqEnumSelect::AddItem(const QString& token, const QString& text)
{
    if (token.isEmpty())
        return -1;
    removeItem(IndexOfToken(token));
    addItem(text.isEmpty() ? token : text, token);
    return count() - 1;
}

TNqComboTokenTextEdit::TNqComboTokenTextEdit(QWidget* parent, TDisplayMode mode)
    : TNqComboEdit(parent),
      m_mode(mode)
{}

void TNqComboTokenTextEdit::SetItems(const QStringList& tokens, const QStringList& texts,
                                     const QString& language)
{
    if (tokens.size() != texts.size())
        throw NqException(TranslateText("!!Ungültige Übergabewerte."));
    if (QStringList(tokens).removeDuplicates() > 0)
        throw NqException(TranslateText("!!Die Übergabewerte sind nicht eindeutig."));
    clear();
    m_language = language;
    for (int i = 0; i < tokens.size(); ++i)
        InsertItem(i, tokens[i], texts[i]);
}

void TNqComboTokenTextEdit::InsertItem(int index, const QString& token, const QString& text)
{
    const int place = std::clamp(index, 0, count());
    insertItem(place, token, token);
    setItemData(place, text, textRole);
    setItemText(place, GetItemText(place));
}

void TNqComboTokenTextEdit::ApplyLanguage(const QString& language)
{
    m_language = language;
    for (int i = 0; i < count(); ++i)
        setItemText(i, GetItemText(i));
}

QString TNqComboTokenTextEdit::GetItemText(int index) const
{
    if (m_mode == TDisplayMode::Token)
        return GetTokenAt(index);
    const QString text = TranslateText(itemData(index, textRole).toString(), m_language);
    return m_mode == TDisplayMode::Text ? text : QString(GetTokenAt(index) + u' ' + text);
}

TNqComboSprachEdit::TNqComboSprachEdit(QWidget* parent)
    : TNqComboTokenTextEdit(parent, TDisplayMode::TokenAndText)
{}

void TNqComboSprachEdit::FillLanguages(const TArvConfig& config, const QString& displayLanguage)
{
    QStringList codes = config.GetDocumentLanguages();
    codes.removeDuplicates();
    QStringList names;
    for (const QString& code : std::as_const(codes))
        names += GetLanguageCaption(code, false);
    SetItems(codes, names, displayLanguage);
    SetValue({});
}

QString TNqComboSprachEdit::GetValue() const
{
    return currentIndex() < 0 ? placeholderText() : TNqComboTokenTextEdit::GetValue();
}

void TNqComboSprachEdit::SetValue(const QString& code)
{
    const int index = IndexOfToken(code);
    setPlaceholderText(index < 0 ? code : QString());
    setCurrentIndex(index);
}

void TNqComboSprachEditP_Sprach::FillLanguages(const TArvConfig& config, const QString& displayLanguage)
{
    TNqComboSprachEdit::FillLanguages(config, displayLanguage);
    InsertItem(0, noLanguage, "!!(Keine Sprache)");
    SetValue({});
}

QString TNqComboSprachEditP_Sprach::GetValue() const
{
    const QString code = TNqComboSprachEdit::GetValue();
    return code == noLanguage ? QString() : code;
}

void TNqComboSprachEditP_Sprach::SetValue(const QString& code)
{
    TNqComboSprachEdit::SetValue(code.isEmpty() ? noLanguage : code);
}

TNqSearchBooleanSelect::TNqSearchBooleanSelect(QWidget* parent) : TNqComboEdit(parent)
{
    addItem(QString(), QString());
    addItem("!!Ja", BoolToText(true));
    addItem("!!Nein", BoolToText(false));
    TranslateComponent(this);
}

void TNqSearchBooleanSelect::SetValue(const QString& value)
{
    TNqComboEdit::SetValue(value.isEmpty() ? value : BoolToText(TextToBool(value)));
}
