// Choices for the cells of a grid: the tokens of an enumeration, and yes or no.
#pragma once

#include "interface/edits/inplace_editor.h"

// TNqInplaceComboEdit: the choices and the value. It gives the grid an editor for them, which outlives it.
class TNqInplaceComboEdit
{
public:
    const QString& GetValue() const { return m_value; }
    const QStringList& Texts() const { return m_texts; }
    QString TextOf(const QString& token) const { return m_texts.value(m_tokens.indexOf(token), token); }

    // A value that is none of the tokens is offered as well, so that it can stay. take returns false to
    // refuse.
    TInplaceEditor MakeEditor(const std::function<bool(const QString& token)>& take) const;

protected:
    QStringList m_tokens;
    QStringList m_texts;
    QString m_value;
};

class TNqInplaceEnumEdit : public TNqInplaceComboEdit
{
public:
    // An empty choice comes before the given ones. Lists of different lengths give no choices at all.
    void SetItems(const QStringList& tokens, const QStringList& texts);
    void SetValue(const QString& token) { m_value = token; }
};

// The value is "1", "0" or, where that is allowed, empty.
class TNqInplaceBooleanEdit : public TNqInplaceComboEdit
{
public:
    TNqInplaceBooleanEdit() { SetItems({}, false); }

    void SetItems(const QString& language, bool allowEmpty);
    void SetValue(const QString& value);
};
