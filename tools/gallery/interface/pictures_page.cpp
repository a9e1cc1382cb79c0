// Every named picture under its name, at the sizes of menus and toolbars.
#include "gallery.h"

#include "interface/style/named_pictures.h"

#include <QListWidget>

namespace {

// Lists the pictures that NamesOfBuiltInPictures returns as a grid of icons with small captions,
// which cannot be moved and flow anew when the page is resized.
QWidget* MakePicturesPage()
{
    auto* page = new QListWidget;
    page->setViewMode(QListView::IconMode);
    page->setIconSize({22, 22});
    page->setGridSize({84, 52});
    page->setWordWrap(true);
    page->setMovement(QListView::Static);
    page->setResizeMode(QListView::Adjust);
    QFont font = page->font();
    font.setPointSizeF(font.pointSizeF() * 0.7);
    page->setFont(font);
    // The caption drops the first three letters of the name: imgPrinter becomes Printer.
    for (const QString& name : NamesOfBuiltInPictures())
        page->addItem(new QListWidgetItem(GetNamedPicture(name), name.mid(3)));
    return page;
}

const TGalleryPage picturesPage("pictures", MakePicturesPage);

}  // namespace
