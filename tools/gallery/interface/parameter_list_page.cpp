// The properties of a print object, as the layout designer shows them.
#include "gallery.h"

#include "interface/edits/float_spin_edit.h"
#include "interface/edits/parameter_list.h"

#include <QVBoxLayout>

namespace {

// Shows a parameter list whose lines are HTML texts with links as the values that can be edited.
// The list is filled, one value is changed from code, and a handler adjusts number editors when
// the list starts one.
QWidget* MakeParameterPage()
{
    auto* list = new TNqParamListBoxEx;
    // In each link, href names the parameter, class the kind of editor and props the choices of a
    // list. A line may hold several links, as Position does with X and Y.
    list->addItems({
        "Ausrichtung: <u><a href=\"Align\" class=\"LIST\" props=\"links,zentriert,rechts\">links</a></u>",
        "Breite: <u><a href=\"Width\" class=\"SPIN\">12,5</a></u> cm",
        "Name: <u><a href=\"Name\" class=\"EDIT\">Stückliste</a></u>",
        "Position: <u><a href=\"X\" class=\"SPIN\">2</a></u> cm von links, "
        "<u><a href=\"Y\" class=\"SPIN\">27,7</a></u> cm von oben",
        "Rahmen: <u><a href=\"Frame\">unten, 0,2 mm</a></u>",
        "Stand: <u><a href=\"Date\" class=\"DATE\">26.12.2026</a></u>",
    });
    // Index 4, counted from zero, is the Rahmen line; its text gives way to an empty value.
    list->SetParamValue(4, "Frame", "");
    QObject::connect(list, &TNqParamListBoxEx::OnInitEdit,
                     [](const QString&, const QString&, const QString&, QWidget* editor) {
                         // The cast yields null for other kinds of editor, so only number edits
                         // get the range.
                         if (auto* number = qobject_cast<TNqFloatSpinEdit*>(editor))
                             number->setRange(0, 1000);
                     });
    auto* page = new QWidget;
    (new QVBoxLayout(page))->addWidget(list);
    return page;
}

const TGalleryPage parameterPage("parameter-list", MakeParameterPage);

}  // namespace
