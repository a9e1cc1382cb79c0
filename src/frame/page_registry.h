// TPageRegistry: the pages and the windows that a viewer has. Each library enters its own when the program
// starts.
#pragma once

#include "frame/pages.h"

enum class TUpdateAnswer : quint8
{
    Later,
    UpdateNow,
    ResetSchedule
};

struct TUpdateResult
{
    bool settingsChanged = false;
    bool marksSettingChanged = false;
    bool hasImported = false;
    bool hasNewStructure = false;  // the main selection has got new rows
};

// What nobody has entered has no button and no menu item.
struct TPageRegistry
{
    template <typename TForm>
    using TMake = std::function<TForm*(TArvForm& owner, TPageHost& host)>;

    TMake<TCataloguePage> MakeCataloguePage;
    TMake<TDocumentPage> MakeDocumentPage;
    TMake<TSearchPage> MakeSearchPage;
    TMake<TFormBestell> MakeOrderList;
    TMake<TFormBestell> MakeQuotationPage;
    TMake<TRelatedInfoWindow> MakeRelatedInfoWindow;

    std::function<void(TArvForm& owner, bool offersAttachments)> ShowEmailSetup;

    // Prices. The questions are true when the user has changed something.
    std::function<void(TArvForm& owner)> InitPriceSelection;
    std::function<bool(TArvForm& owner, bool hasNewCurrency)> ShowPriceSelection;
    std::function<bool(TArvForm& owner)> ShowPriceImport;
    std::function<void(TArvForm& owner, const QString& fileName)> ImportPriceFile;

    std::function<TUpdateAnswer(TArvForm& owner, bool offersReset)> AskForUpdates;
    std::function<TUpdateResult(TArvForm& owner, bool checksAtOnce)> RunUpdateManager;
};
