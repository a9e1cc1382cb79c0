/*
 * Registers the documents page, opened at chapter 3 of the German document BA-4100 with a search
 * for one word already made.
 */
#include "documents/documents_page.h"

#include "demo.h"

namespace {

const TGalleryPage page("documents", [](TDemo& demo) {
    auto* documents = new TFormStdDoku(demo, demo.host);
    documents->SetRootDocument({"DE", "0"});
    documents->SelectDocumentChapter({"DE", "BA-4100", "3"});
    documents->SearchInDocument("Gleitring");
    return documents;
});

}  // namespace
