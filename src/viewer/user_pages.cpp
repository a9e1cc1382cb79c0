/*
 * Keeps the pages in the order in which they were added, finds the one that can show an assembly
 * or a document, and labels their buttons. Both searches return the first match in that order.
 */
#include "viewer/user_pages.h"

#include "foundation/text/translation.h"

#include <QAction>

TArvViewerForm* TUserPages::Form(int index) const
{
    return index >= 0 && index < Count() ? m_pages[index].form : nullptr;
}

QList<QAction*> TUserPages::Actions() const
{
    QList<QAction*> actions;
    for (const TUserWindowListType& page : m_pages)
        actions += page.action;
    return actions;
}

TCataloguePage* TUserPages::FindCatalogue(const TAssemblyKey& assembly) const
{
    for (TCataloguePage* page : OfKind<TCataloguePage>())
        if (page->IsAssemblyReachable(assembly))
            return page;
    return nullptr;
}

TDocumentPage* TUserPages::FindDocument(TDocumentKey& document, const QStringList& languages) const
{
    // Pages go before languages: if the first page has the document only in the second language
    // and a later page has it in the first, the first page wins. Without a match, document stays
    // unchanged.
    for (TDocumentPage* page : OfKind<TDocumentPage>())
        for (const QString& language :
             document.language.isEmpty() ? languages : QStringList(document.language))
            if (page->HasDocument({language, document.number, document.version})) {
                document.language = language;
                return page;
            }
    return nullptr;
}

void TUserPages::Add(const TUserWindowListType& page, const QString& databaseLanguage)
{
    m_pages += page;
    RefreshCaptions(databaseLanguage);
}

void TUserPages::RefreshCaptions(const QString& databaseLanguage)
{
    // Qt takes a single & in an action's text as the mark of a shortcut key, so captions from the
    // database have it doubled to appear as written. Interface captions keep theirs as such marks.
    for (const TUserWindowListType& page : m_pages)
        page.action->setText(page.isFromDatabase
                                 ? page.caption.GetTextOrOther(databaseLanguage).replace(u'&', "&&")
                                 : page.caption.GetTextOrOther(CurrentLanguage()));
}
