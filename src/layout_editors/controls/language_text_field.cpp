/*
 * Switches between one line for a neutral text and an editor with a text for each language.
 * SetText fills both and keeps what it was given; UpdateEditors carries the current text across
 * when the choice changes. The getters combine the editors with the kept values, so that what the
 * user has not touched, or can't see here, comes back unchanged.
 */
#include "layout_editors/controls/language_text_field.h"

#include "configuration/config.h"
#include "foundation/text/translation.h"
#include "interface/edits/file_edits.h"
#include "interface/edits/lines_edit.h"
#include "interface/edits/memo_edit.h"
#include "interface/edits/multi_language_edit.h"
#include "interface/edits/radio_group.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

namespace {

// The choices from 1 on are indexes of radio buttons as well; ofPrint has no button.
constexpr int neutral = 0;
constexpr int ofPrint = -1;

QStringList LanguagesOf(const TArvConfig& config)
{
    QStringList languages = config.GetViewerLanguages() + config.GetDatabaseLanguages();
    languages.removeDuplicates();
    return languages;
}

QLineEdit* MakeLine(const TLanguageTextSetup& setup)
{
    if (!setup.isFile)
        return new TNqMemoEdit;
    auto* file = new TNqFileNameEdit;
    file->request.filter = setup.fileFilter;
    return file;
}

}  // namespace

TLanguageTextField::TLanguageTextField(const TArvConfig& config, const TLanguageTextSetup& setup)
    : m_setup(setup),
      m_choice(new TRadioGroup(setup.choice, {}, setup.isFile ? 2 : 4)),
      m_line(Named(setup.line, MakeLine(setup))),
      m_languages(Named(setup.languages, new TNqSprachEdit(setup.isFile ? TNqSprachEditorType::FileEditCtrl
                                                                        : TNqSprachEditorType::EditCtrl)))
{
    // The neutral choice takes index 0, so that language n has index n: three languages make four
    // buttons, 0 to 3.
    QStringList choices = {"!!sprachneutral"};
    for (int number = 1; number <= setup.languageCount; ++number)
        choices += TranslateText("!!Sprache") + u' ' + QString::number(number);
    m_choice->SetItems(choices);
    m_choice->setVisible(setup.languageCount > 0);

    TArvMultiSprache texts;
    texts.SetLanguages(LanguagesOf(config));
    m_languages->request.filter = setup.fileFilter;
    m_languages->SetMultiLine(!setup.isFile);
    if (!setup.isFile)
        m_languages->setFixedHeight(Scaled(64));
    m_languages->AssignValue(texts);
    m_languages->SelectLanguage(config.GetViewerLanguage());

    auto* column = MakeTightLayout<QVBoxLayout>(this, Scaled(12));
    column->addWidget(m_choice);
    column->addWidget(m_line);
    column->addWidget(m_languages);
    column->addStretch();
    connect(m_choice, &TRadioGroup::OnClick, this, &TLanguageTextField::UpdateEditors);
    SetText(neutral, {}, {});
}

void TLanguageTextField::SetText(int choice, const QString& neutralText, const TArvMultiSprache& texts)
{
    // These come before the editors change, since ShownChoice and GetNeutralText, which
    // UpdateEditors uses, fall back on them.
    m_storedChoice = choice;
    m_storedText = neutralText;
    m_storedTexts = texts;
    m_line->setText(QString(neutralText).replace("\r\n", "\n"));

    // Starts from the editor's own value, which has the languages set in the constructor, and
    // empties it so that no text of an earlier call remains.
    TArvMultiSprache shown = m_languages->Value();
    shown.ClearTexts();
    shown.UpdateFrom(texts);
    if (choice == neutral && ShownChoice() == ofPrint)  // it must go on printing in every language
        for (const QString& language : shown.GetLanguages())
            shown.SetText(language, neutralText);
    m_languages->AssignValue(shown);

    // The visibility is set before the index, because UpdateEditors takes a hidden editor that is
    // about to appear for one to be filled. In the other order, selecting the button could copy an
    // old text over the new one.
    m_line->setVisible(choice == neutral);
    m_languages->setVisible(choice != neutral);
    m_choice->SetIndex(choice);
    UpdateEditors();
}

int TLanguageTextField::ShownChoice() const
{
    if (m_setup.languageCount == 0)
        return m_setup.isFile ? neutral : ofPrint;
    // While no button is checked, the stored choice counts.
    return m_choice->GetIndex() >= 0 ? m_choice->GetIndex() : m_storedChoice;
}

// What has been entered in the one editor goes on in the other.
void TLanguageTextField::UpdateEditors()
{
    const bool isNeutral = ShownChoice() == neutral;
    const QString language = m_languages->GetLanguageCode();
    // isHidden tells what setVisible has last asked for, so this also works before the form is on
    // the screen. A change from language 1 to language 2 copies nothing, as the same editor stays.
    if (isNeutral && m_line->isHidden() && m_languages->HasCurrentLanguage())
        m_line->setText(QString(m_languages->GetLanguageText(language)).replace("\r\n", "\n"));
    if (!isNeutral && m_languages->isHidden() && m_languages->HasCurrentLanguage())
        m_languages->StoreLanguageText(language, GetNeutralText());
    m_line->setVisible(isNeutral);
    m_languages->setVisible(!isNeutral);
}

// A neutral text stays one while it is the same in all languages, though the user can't choose that.
int TLanguageTextField::GetChoice() const
{
    const TArvMultiSprache& texts = m_languages->Value();
    const auto isStoredText = [&](const QString& language) {
        return texts.GetText(language) == m_storedText;
    };
    // If "Total" was stored as neutral and is still the text of every language, the result is 0;
    // once one language differs, it is -1.
    const bool isStillNeutral = m_storedChoice == neutral && ShownChoice() == ofPrint &&
                                std::ranges::all_of(texts.GetLanguages(), isStoredText);
    return isStillNeutral ? neutral : ShownChoice();
}

QString TLanguageTextField::GetNeutralText() const
{
    const QString text = ToStoredLines(m_line->text());
    // For the language of the print, the line is not what the user edits, so the stored text is
    // returned. UpdateEditors relies on this when it fills the other editor.
    return ShownChoice() == ofPrint ? m_storedText : text;
}

TArvMultiSprache TLanguageTextField::GetTexts() const
{
    // Starting from the stored texts keeps languages that the editor doesn't have; of the others,
    // only differing texts are written.
    TArvMultiSprache texts = m_storedTexts;
    for (const QString& language : m_languages->Value().GetLanguages())
        if (const QString text = m_languages->GetLanguageText(language); text != texts.GetText(language))
            texts.SetText(language, text);
    return texts;
}
