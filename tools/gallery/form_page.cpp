// What a form looks like with the plain controls of Qt.
#include "gallery.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>

namespace {

// The page becomes the owner of the group, the button box and the fields through its layouts, so
// deleting the page deletes them too.
QWidget* MakeFormPage()
{
    auto* page = new QWidget;
    auto* part = new QGroupBox("!!Material");
    auto* fields = new QFormLayout(part);
    fields->addRow("!!Materialnummer", new QLineEdit("4711-0815"));
    fields->addRow("!!Bezeichnung", new QLineEdit("Sechskantschraube M8 × 40"));
    auto* buttons = new QDialogButtonBox;
    buttons->addButton("!!OK", QDialogButtonBox::AcceptRole);
    buttons->addButton("!!Abbrechen", QDialogButtonBox::RejectRole);
    auto* layout = new QVBoxLayout(page);
    layout->addWidget(part);
    // Takes the spare height between group and buttons, so that the buttons stay at the lower edge
    // when the page is taller than its contents.
    layout->addStretch();
    layout->addWidget(buttons);
    return page;
}

}  // namespace

ORVANE_GALLERY_PAGE("!!Eigenschaften", MakeFormPage)
