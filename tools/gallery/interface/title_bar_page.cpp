// The title bar in its three styles.
#include "gallery.h"
#include "interface/style/title_bar.h"

#include <QVBoxLayout>

namespace {

// Stacks five title bars: one for each of three styles with sub-caption and glyph, one with a
// caption only, and one too narrow for its text.
QWidget* MakeTitleBarPage()
{
    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    for (const TTitleStyle style : {tsShade, tsCool, tsFlat}) {
        auto* title = new TNqTitle("!!Stückliste");
        title->SetSubCaption("Schneckengetriebe SG 80, Blatt 3");
        title->SetTitleStyle(style);
        title->SetGlyph(QIcon::fromTheme("view-list-tree",
                                         page->style()->standardIcon(QStyle::SP_FileDialogDetailedView)));
        layout->addWidget(title);
    }
    layout->addWidget(new TNqTitle("!!Historie"));
    auto* narrow = new TNqTitle("Schneckengetriebe SG 80 mit Drehmomentstütze und Hohlwelle");
    // Half of the preferred width, so the caption cannot fit whole.
    narrow->setMaximumWidth(narrow->sizeHint().width() / 2);
    layout->addWidget(narrow);
    // Takes up the spare height, so the titles stay together at the top.
    layout->addStretch();
    return page;
}

const TGalleryPage titleBarPage("title-bar", MakeTitleBarPage);

}  // namespace
