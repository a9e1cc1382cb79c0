/*
 * Holds tokens and their texts in two lists of equal length, so that a place in one is the same
 * place in the other. MakeEditor shows the texts and gives the token at the chosen place to take.
 */
#include "fields/inplace_choices.h"

#include "foundation/text/numbers.h"
#include "foundation/text/translation.h"

TInplaceEditor TNqInplaceComboEdit::MakeEditor(const std::function<bool(const QString&)>& take) const
{
    // Copies, so that the extra choice for an unknown value doesn't stay in the lists.
    QStringList tokens = m_tokens;
    QStringList texts = m_texts;
    if (!tokens.contains(m_value)) {
        tokens += m_value;
        texts += m_value;
    }
    return MakeListEditor(texts, int(tokens.indexOf(m_value)),
                          [=](int choice) { return take(tokens.value(choice)); });
}

void TNqInplaceEnumEdit::SetItems(const QStringList& tokens, const QStringList& texts)
{
    m_tokens.clear();
    m_texts.clear();
    if (tokens.size() != texts.size())
        return;
    m_tokens = QStringList{QString()} + tokens;
    m_texts += QString();
    for (int i = 0; i < tokens.size(); ++i)
        m_texts += texts[i].isEmpty() ? tokens[i] : texts[i];
}

void TNqInplaceBooleanEdit::SetItems(const QString& language, bool allowEmpty)
{
    m_tokens = {BoolToText(true), BoolToText(false)};
    m_texts = {TranslateText("!!Ja", language), TranslateText("!!Nein", language)};
    if (allowEmpty) {
        m_tokens.prepend(QString());
        m_texts.prepend(QString());
    }
    // Has to come last, since SetValue looks among the new tokens.
    SetValue({});
}

void TNqInplaceBooleanEdit::SetValue(const QString& value)
{
    m_value = m_tokens.contains(value) ? value : BoolToText(TextToBool(value));
}
