// TFormStdLinksToDoku: the documents of a position, of its part and of the assembly that it opens, as a tree.
// As a window of its own it is a dialog, which closes before the chosen document opens.
#pragma once

#include "database/document_keys.h"
#include "documents/chapters.h"
#include "frame/arv_form.h"

class QPushButton;
class TNqGridItem;
class TNqStringGrid;

// A document opens in a document page, when these say that one has it; else in a window of its own.
struct TDocumentPageAccess
{
    std::function<bool(const TDocumentKey& document)> OnCanShowDocument = {};
    std::function<void(const TDocumentKey& document, const QString& page)> OnShowDocument = {};
};

class TFormStdLinksToDoku : public TArvForm
{
    Q_OBJECT

public:
    TFormStdLinksToDoku(TNqForm* owner, TDocumentPageAccess pages);

    // Stands in for ShowDocumentSingle.
    std::function<void(const QString& fileName, const QString& language, const QString& page,
                       const QString& title)>
        OnShowSingle;

    void SetUseDisplayFilter(bool isOn) { m_usesFilter = isOn; }
    void LoadLinks(const TRelInfoPart& part);

    int CountOpenable() const { return int(OpenableItems().size()); }
    void GoToFirstOpenable();
    void GoTo();  // to the selected one

protected:
    void RefreshTexts() override;
    bool event(QEvent* event) override;

private:
    // The nodes above end a circle of links.
    void AddLinkLevel(TNqGridItem* parent, const TLinkedItem& item, QList<TDocumentKey> nodesFromTop);
    QList<TNqGridItem*> OpenableItems() const;
    void UpdateButton();

    const TDocumentPageAccess m_pages;
    bool m_usesFilter = false;
    TNqStringGrid* m_tree;
    QPushButton* m_goTo;
    QPushButton* m_cancel;
};

// Opens the document of the part. False when it has none, or several.
bool ShowDocumentLinks(TArvForm& owner, const TRelInfoPart& part, const TDocumentPageAccess& pages);
