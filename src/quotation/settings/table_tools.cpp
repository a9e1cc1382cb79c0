/*
 * Wraps take in a callback that returns true, since the editor wants an answer and no text is
 * refused here.
 */
#include "quotation/settings/table_tools.h"

#include "configuration/config.h"

TInplaceEditor MakeTextsEditor(const TArvConfig& config, TArvMultiSprache texts,
                               const std::function<void(const TArvMultiSprache&)>& take)
{
    texts.AddLanguages(config.GetViewerLanguages());
    const auto takeAny = [take](const TArvMultiSprache& typed) {
        take(typed);
        return true;
    };
    return MakeLanguageEditor(texts, takeAny, config.GetViewerLanguage());
}
