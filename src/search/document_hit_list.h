// TDocumentHitList: the documents in which the full-text index has found a word.
#pragma once

#include "frame/pages.h"
#include "search/hit_list.h"

#include <QRegularExpression>

class TDocumentHitList : public THitList
{
    Q_OBJECT

public:
    TDocumentHitList(TArvForm& owner, TPageHost& host);

    void Search(const QString& words, const TDocumentKey& root);  // in the documents that a page can show
    void Repeat(const TDocumentKey& root);
    void Clear();

    const std::optional<TDocumentHit>& GetChosenHit() const { return m_chosen; }

protected:
    void RefreshTexts() override;
    void Choose(TNqGridItem& row) override;

private:
    void ReadChaptersFrom(int row);
    QString ChapterOf(const TDocumentKey& document) const;

    TPageHost& m_host;
    QString m_words;
    QRegularExpression m_pattern;  // of any of them
    bool m_hasMoreHits = false;
    QString m_failure;  // why the index could not be asked for them
    TDocumentKey m_root;
    std::optional<TDocumentHit> m_chosen;
};
