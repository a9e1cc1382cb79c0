// The gallery shows every window by itself, for those who build it. Each page enters itself, in a source file
// of its library's folder here:
//
//     const TGalleryPage page("order-quantity", [](TDemo& demo) {
//         return MakePageOfForms({new TFormOrderQuantity(demo, …)});
//     });
//
// `gallery order-quantity` shows it, and the test gallery.every_page opens them all.
#pragma once

#include <QStringList>
#include <functional>

class QWidget;
class TDemo;
class TNqForm;

struct TGalleryPage
{
    // The page is made when it is shown first, and belongs to the gallery.
    TGalleryPage(const QString& name, const std::function<QWidget*(TDemo& demo)>& makePage);
    TGalleryPage(const QString& name, const std::function<QWidget*()>& makePage);  // one without a catalogue
};

QStringList GalleryPageNames();

QWidget* MakePageOfForms(const QList<TNqForm*>& forms);  // one below the other, each in a frame
