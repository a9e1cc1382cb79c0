// TTestHost: stands for the main window. It has everything unless it is told otherwise, and notes what it is
// asked to do.
#pragma once

#include "frame/pages.h"

// Answers a page's questions from plain fields and keeps some of its requests, so a test sets the
// fields first and reads the lists afterwards. Three questions about what the window offers share
// the switch hasEverything. Print jobs and queued link commands are appended in the order of the
// calls; the other methods do nothing or give a fixed answer.
struct TTestHost : TPageHost
{
    virtual ~TTestHost() = default;

    bool hasEverything = true;
    TPositionKey searchHit;
    QStringList links;
    QList<TPartsListPrintJob> printed;

    bool HasBasket() const override { return hasEverything; }
    bool HasRelatedInfo() const override { return hasEverything; }
    bool CanPrintPartsLists() const override { return hasEverything; }
    void PrintAssemblyPartsList(TArvForm&, const TPartsListPrintJob& job) override { printed += job; }
    // Until a test sets searchHit, only a position equal to a default-made key counts as selected.
    bool IsSelectedSearchPart(const TPositionKey& position) const override { return position == searchHit; }
    void QueueLinkCommand(const QString& command) override { links += command; }

    bool IsAssemblyInCataloguePage(const TAssemblyKey&) const override { return true; }
    void ShowCatalogueRow(const TPositionKey&) override {}
    void ShowAssemblyPath(const TAssemblyPath&, const QString&) override {}
    void ShowAssemblySheet(const TAssemblyKey&, int) override {}
    void RefreshCataloguePages() override {}
    void RefreshViews(bool) override {}
    void RefreshNoteMarks() override {}
    bool IsChapterInDocumentPage(const TDocumentKey&) const override { return false; }
    void ShowDocumentFromRelatedInfo(const TDocumentKey&, const QString&) override {}
    void ShowSearchPage() override {}
    void ShowSelectedPartHit() override {}
    void ShowSelectedDocumentHit() override {}
    // Commands that are run at once are not noted; links holds just the queued ones.
    bool RunLinkCommand(const QString&, bool) override { return false; }
    bool AddToBasket(const QList<TBasketAddition>&) override { return true; }
    void QueueAcrobatLink(const QString&) override {}
};
