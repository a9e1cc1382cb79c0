// Drop-down lists that show texts and store tokens: of enumerations, fixed lists, languages, yes and no.
#pragma once

#include <QComboBox>

class TArvConfig;
class TArvDbs;

// TNqComboEdit: their base. Each item carries its token.
class TNqComboEdit : public QComboBox
{
    Q_OBJECT

public:
    explicit TNqComboEdit(QWidget* parent = nullptr);

    int IndexOfToken(const QString& token) const { return findData(token); }    // -1 when absent
    QString GetTokenAt(int index) const { return itemData(index).toString(); }  // empty outside the list
    virtual QString GetValue() const { return GetTokenAt(currentIndex()); }
    virtual void SetValue(const QString& token);  // one that is absent selects the first item
};

// TNqEnumSelect: the tokens of an enumeration by their captions, behind an empty item.
class TNqEnumSelect : public TNqComboEdit
{
    Q_OBJECT

public:
    using TNqComboEdit::TNqComboEdit;

    // Without a language, in that of the catalogue's data. A closed database leaves the list empty.
    void Fill(TArvDbs& database, const QString& enumName, const QString& language = {});
    void FillForField(TArvDbs& database, const QString& table, const QString& field,
                      const QString& language = {});
    void AddEmptyItem() { insertItem(0, QString(), QString()); }
    int AddItem(const QString& token, const QString& text);  // replaces the token's; -1 for an empty token
    void SelectValue(const QString& token) { SetValue(token); }
};

// TNqComboTokenTextEdit: a fixed list of tokens with "!!" texts.
class TNqComboTokenTextEdit : public TNqComboEdit
{
    Q_OBJECT

public:
    enum class TDisplayMode
    {
        Token,
        Text,
        TokenAndText
    };

    explicit TNqComboTokenTextEdit(QWidget* parent = nullptr, TDisplayMode mode = TDisplayMode::Text);

    // Without a language, in that of the interface. An NqException unless each token comes once, with a text.
    void SetItems(const QStringList& tokens, const QStringList& texts, const QString& language = {});
    void InsertItem(int index, const QString& token, const QString& text);
    void ApplyLanguage(const QString& language);
    QString GetItemText(int index) const;

private:
    TDisplayMode m_mode;
    QString m_language = "EN";
};

// TNqComboSprachEdit: the languages of the catalogue's documents. A code that is not among them is shown, and
// stays until the user chooses another.
class TNqComboSprachEdit : public TNqComboTokenTextEdit
{
    Q_OBJECT

public:
    explicit TNqComboSprachEdit(QWidget* parent = nullptr);

    virtual void FillLanguages(const TArvConfig& config, const QString& displayLanguage);
    QString GetValue() const override;
    void SetValue(const QString& code) override;
};

// TNqComboSprachEditP_Sprach: the language of a drawing in the pool, which may have none.
class TNqComboSprachEditP_Sprach : public TNqComboSprachEdit
{
    Q_OBJECT

public:
    using TNqComboSprachEdit::TNqComboSprachEdit;

    void FillLanguages(const TArvConfig& config, const QString& displayLanguage) override;
    QString GetValue() const override;
    void SetValue(const QString& code) override;
};

// TNqSearchBooleanSelect: what a search asks of a yes/no field. Its value is "1", "0", or empty for either.
class TNqSearchBooleanSelect : public TNqComboEdit
{
    Q_OBJECT

public:
    explicit TNqSearchBooleanSelect(QWidget* parent = nullptr);

    void SetValue(const QString& value) override;
};
