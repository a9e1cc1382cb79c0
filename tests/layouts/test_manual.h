// A layout like the pages of a manual: the drawings, and then the parts list. The run's session needs a
// configuration and a TVisObject.
#pragma once

#include "layouts/layout_looks.h"
#include "layouts/test_layout.h"

// Its head shows the variables "Title" and "Number", its foot "Maker" and the page's number.
inline TPrintPage& AddManualPage(TTestPrintRun& run)
{
    auto& page = run.section.Add<TPrintPage>();
    page.UseDataState.Value = true;
    TPrintDataTextObject& title =
        AddDataText(page, {200, 150, 1750, 85}, {{TTextDataKind::Variable, "Title"}});
    title.Font.Font.size = 14;
    title.Font.Font.style = TConfigFont::Bold;
    MakeSecondText(AddDataText(page, {200, 230, 1750, 50}, {{TTextDataKind::Variable, "Number"}}));
    MakeSecondText(AddDataText(page, {200, 2790, 1200, 50}, {{TTextDataKind::Variable, "Maker"}}));
    AddPageNumbers(page, {1450, 2790, 500, 50});
    return page;
}

inline void BuildManual(TTestPrintRun& run, const QList<TListColumn>& columns)
{
    const QRectF body(200, 330, 1750, 2400);
    run.section.Font.Font.size = 9;
    AddAt<TTestDrawings>(AddManualPage(run), body).Align.SetAlign(TPrintAlignment::Centre);
    SetListColumns(AddAt<TTestTable>(AddManualPage(run), body), columns);
}
