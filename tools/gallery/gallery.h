// The gallery shows every control and dialog of the interface on a page of its own, for those who build them.
// A file xyz_page.cpp in this folder adds pages:
//     ORVANE_GALLERY_PAGE("!!Titel", MakeTitlePage)
#pragma once

#include <QString>

class QWidget;

// The page belongs to the gallery. Pages are sorted by caption.
bool AddGalleryPage(const char* caption, QWidget* (*makePage)());

#define ORVANE_GALLERY_PAGE(caption, makePage)                                                               \
    [[maybe_unused]] static const bool isRegistered##makePage = AddGalleryPage(caption, makePage);
