// TLanguageTextField: a text, or the name of a file, that is the same in all languages or has one for each.
#pragma once

#include "foundation/text/multi_language_text.h"

#include <QWidget>

class QLineEdit;
class TArvConfig;
class TNqSprachEdit;
class TRadioGroup;

struct TLanguageTextSetup
{
    bool isFile = false;
    QString fileFilter = {};
    int languageCount = 0;  // the numbered languages of a print; none: the user has no choice
    // Names of the controls
    QString choice;
    QString line;
    QString languages;
};

// The choice is 0 for a neutral text, the number of a language from 1 on, or -1 for the language of the
// print. Without a choice, files are neutral and texts have the language of the print.
class TLanguageTextField : public QWidget
{
    Q_OBJECT

public:
    TLanguageTextField(const TArvConfig& config, const TLanguageTextSetup& setup);

    void SetText(int choice, const QString& neutralText, const TArvMultiSprache& texts);
    int GetChoice() const;
    QString GetNeutralText() const;
    TArvMultiSprache GetTexts() const;  // also those in languages that nobody can choose here

private:
    int ShownChoice() const;
    void UpdateEditors();

    const TLanguageTextSetup m_setup;
    TRadioGroup* m_choice;
    QLineEdit* m_line;
    TNqSprachEdit* m_languages;
    int m_storedChoice = 0;
    QString m_storedText;
    TArvMultiSprache m_storedTexts;
};
