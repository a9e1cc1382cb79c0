// TPartHitList: runs a search for parts between the user's keys and clicks, and shows the hits as they come.
#pragma once

#include "search/hit_list.h"
#include "search/part_finder.h"

#include <QTimer>

class TPageHost;

class TPartHitList : public THitList
{
    Q_OBJECT

public:
    TPartHitList(TArvForm& owner, TPageHost& host);

    // A short search has ended when this returns.
    void Search(const QList<TPartCriteria>& alternatives, const TAssemblyKey& scope);
    void SearchWider(const QList<TPartCriteria>& alternatives);  // when that one has found nothing
    void SearchAgain();  // for what was typed, when that would find something else now
    void Repeat();       // what has found the hits, to read them anew
    void Stop();
    void Clear();
    bool IsSearching() const { return m_finder != nullptr; }
    bool WasSlow() const { return m_wasSlow; }  // the user could do other things meanwhile

    const TAssemblyKey& GetScope() const { return m_scope; }
    QString NameSearchedPlace() const;  // empty when everything was searched
    const std::optional<TPositionKey>& GetChosenPart() const { return m_chosen; }
    void ChooseOnlyHit();

signals:
    void Finished();  // by itself: neither stopped nor repeated

protected:
    void RefreshTexts() override;
    void showEvent(QShowEvent* event) override;
    void Choose(TNqGridItem& row) override;
    void AddCommands(QMenu& menu) override;
    QString GetPrintText(TNqGridItem& row, int column) const override;

private:
    enum class TEnd : quint8
    {
        Complete,
        Stopped,
        TooManyHits
    };

    struct TAssemblyLooks
    {
        QString caption;
        QIcon icon;
    };

    void MakeColumns();
    void SearchInNewLanguage();
    void Start();
    void Continue();
    void End(TEnd end);
    QString WhyNothingIsFound() const;
    void ShowStatus();
    QString CellText(TNqGridItem& row, int column);
    const TAssemblyLooks& LooksOf(TNqGridItem& row);
    void ReadLooksFrom(int row);
    TArvRecords OrderablePositions(QList<TMaterialKey>& blocked) const;

    TPageHost& m_host;
    QPushButton* m_stop;
    QTimer m_timer;
    TStuecklistenFelder m_fields;  // the assembly's column follows them
    QString m_language;            // that the hits are in
    QStringList m_prices;          // what theirs depend on

    QList<TPartCriteria> m_typed;
    QList<TPartCriteria> m_alternatives;  // the same, or something wider
    QList<TPartCriteria> m_former;        // what had found the hits before the language changed
    TAssemblyKey m_scope;
    std::unique_ptr<TPartFinder> m_finder;
    bool m_isRepeating = false;
    bool m_isOutdated = false;  // texts and hits have changed while nobody saw the list
    bool m_wasSlow = false;
    TEnd m_end = TEnd::Complete;
    std::optional<TPositionKey> m_chosen;
    QHash<TAssemblyKey, TAssemblyLooks> m_assemblies;
};
