// TUserPages: the pages for the catalogues and documentations that a project offers, in the order of their
// buttons.
#pragma once

#include "foundation/text/multi_language_text.h"
#include "frame/pages.h"

class QAction;

struct TUserWindowListType
{
    TArvViewerForm* form;
    QAction* action;  // the form's
    TArvMultiSprache caption;
    bool isFromDatabase;  // the caption is in the language of the database, else in that of the interface
};

class TUserPages
{
public:
    int Count() const { return int(m_pages.size()); }
    TArvViewerForm* Form(int index) const;  // none for a wrong index
    QAction* Action(int index) const { return m_pages.at(index).action; }
    QList<QAction*> Actions() const;
    int IndexOf(const TArvViewerForm& form) const { return int(OfKind<TArvViewerForm>().indexOf(&form)); }

    template <typename TKind>
    QList<TKind*> OfKind() const
    {
        QList<TKind*> pages;
        for (const TUserWindowListType& page : m_pages)
            if (auto* form = qobject_cast<TKind*>(page.form))
                pages += form;
        return pages;
    }
    TCataloguePage* FindCatalogue(const TAssemblyKey& assembly) const;  // the first that reaches it
    // The first page that has the document, in the document's own language or else in one of these; document
    // then gets that language.
    TDocumentPage* FindDocument(TDocumentKey& document, const QStringList& languages) const;

    void Add(const TUserWindowListType& page, const QString& databaseLanguage);
    QList<TUserWindowListType> TakeAll() { return std::exchange(m_pages, {}); }
    void RefreshCaptions(const QString& databaseLanguage);

private:
    QList<TUserWindowListType> m_pages;
};
