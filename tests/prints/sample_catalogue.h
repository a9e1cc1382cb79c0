// A catalogue layout like a maker's manual: each assembly has a page for its drawings and one for its parts,
// with the page of each assembly below it. For tests and the gallery.
#pragma once

#include "layouts/layout_looks.h"
#include "prints/catalogue/catalogue_layout.h"
#include "prints/catalogue/catalogue_objects.h"

inline TPrintPage& AddSamplePage(TPrintStkLstTypSection& section)
{
    auto& page = section.Add<TPrintPage>();
    page.UseDataState.Value = true;
    TPrintDataTextObject& title =
        AddDataText(page, {200, 140, 1700, 85},
                    {{TTextDataKind::Function, "Chapters"}, {.Name = "MAT.M_TEXTNR", .Language = "1"}});
    title.Font.Font.size = 14;
    title.Font.Font.style = TConfigFont::Bold;
    MakeSecondText(AddDataText(page, {200, 225, 1700, 50}, {{.Name = "KATALOG.K_VARI"}}));
    AddPageNumbers(page, {1400, 2790, 500, 50});
    return page;
}

inline void BuildSampleCatalogue(TPrintConfig& layout, const QStringList& captions)  // of the five columns
{
    layout.Font.Font.name = GetPrintFontName();
    layout.Font.Font.size = 9;
    auto& section = layout.Add<TPrintStkLstSection>().Add<TPrintStkLstTypSection>();
    const QRectF body(200, 320, 1700, 2400);
    auto& drawing = AddSamplePage(section).Add<TPrintStkDrawingObject>();
    drawing.Pos.Position.SetRect(body);
    drawing.Align.SetAlign(TPrintAlignment::Centre);
    auto& table = AddSamplePage(section).Add<TPrintStkLstObject>();
    table.Pos.Position.SetRect(body);
    SetListColumns(table, {{captions.value(0), {.Name = "KATALOG.K_POS"}, 120, true},
                           {captions.value(1), {.Name = "MAT.M_BESTNR"}, 320},
                           {captions.value(2), {.Name = "MAT.M_TEXTNR", .Language = "1"}},
                           {captions.value(3), {.Name = "KATALOG.K_MENGE"}, 160, true},
                           {captions.value(4), {TTextDataKind::Function, "Page"}, 140, true}});
    // Only assemblies have a page: the cell of a part is empty.
}
