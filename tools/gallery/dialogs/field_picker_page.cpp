/*
 * Registers the field picker with three built-in tables and a virtual table of two stock fields,
 * and opens it with the order number field of MAT selected.
 */
#include "dialogs/field_picker.h"

#include "configuration/built_in_tables.h"
#include "demo.h"

namespace {

const TGalleryPage page("field-picker", [](TDemo& demo) {
    TFieldChoice choice{.tables = {MAT, KATALOG, PREISE}};
    TVirtualUserTable& stock = choice.virtualTables.FindOrAddTable("[LAGER]", "Lager Nord");
    stock.AddField("[BESTAND]", "Bestand");
    stock.AddField("[ORT]", "Lagerort");
    auto* picker = new TFormDlgSelectFeld(demo.config, choice, &demo);
    picker->SelectField("MAT.M_BESTNR");
    return MakePageOfForms({picker});
});

}  // namespace
