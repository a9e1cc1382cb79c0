// The gallery shows every control and dialog of the interface on a page of its own, for those who build them.
// A file xyz_page.cpp in this folder adds pages:
//     ORVANE_GALLERY_PAGE("!!Titel", MakeTitlePage)
#pragma once

#include <QList>
#include <QString>

class QWidget;
class TNqForm;

// The page belongs to the gallery. Pages are sorted by caption.
bool AddGalleryPage(const char* caption, QWidget* (*makePage)());
QWidget* MakePageOfForms(const QList<TNqForm*>& forms);  // one below the other, each in a frame

#define ORVANE_GALLERY_PAGE(caption, makePage)                                                               \
    [[maybe_unused]] static const bool isRegistered##makePage = AddGalleryPage(caption, makePage);
