#include "configuration/away_data.h"

#include "foundation/files/missing_data.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/translation.h"

bool IsAway(const QString& path, const QString& complaint)
{
    if (!MayBeAway(path))
        return false;
    const QString question =
        TranslateText(complaint) + "\r\n" + path + "\r\n\r\n" +
        TranslateText("!!Fehlt nur ein Netzlaufwerk oder Datenträger, antworten Sie bitte mit \"Nein\". Das "
                      "Programm sucht dann beim nächsten Start wieder, und Notizen und Bestellungen, die Sie "
                      "bis dahin schreiben, kommen dazu.") +
        "\r\n\r\n" + TranslateText("!!Möchten Sie neu beginnen?");
    return TUserPrompts::Current().Ask(question, TPromptKind::Warning, PromptYes | PromptNo, PromptNo) !=
           PromptYes;
}
