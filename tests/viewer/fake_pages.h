// Pages that write down what the main window asks of them.
#pragma once

#include "frame/page_registry.h"

// One list for both fakes, in the order of the calls. Nothing here empties it, so a test that
// compares the whole list has to clear it first.
inline QStringList pageCalls;

// Reaches its root, and every assembly whose number begins with that of the root. The catalogue's root
// reaches all but "NOWHERE".
struct TFakeCatalogue : TCataloguePage
{
    using TCataloguePage::TCataloguePage;

    // Kept as given, for a test to look at. The empty overrides around it leave no trace at all.
    void ApplySettings(const TCataloguePageSettings& given) override { settings = given; }
    void SetAutoPreview(bool) override {}
    void SetUpdateMarks(bool) override {}
    void SetRoot(const TAssemblyKey& key) override { root = key; }
    TAssemblyKey GetRoot() const override { return root; }
    TAssemblyKey GetShownAssembly() const override { return shown; }
    bool IsAssemblyReachable(const TAssemblyKey& key) const override
    {
        // With the root "4100", "4100-0000" is reached and "4200-0000" is not. Versions don't
        // count. While the root's number is empty every number begins with it, so even "NOWHERE"
        // is reached.
        return root.number == "0" ? key.number != "NOWHERE" : key.number.startsWith(root.number);
    }
    // Changes what is shown without an entry in pageCalls, unlike ShowAssembly().
    void ShowAssemblyInTreeAndList(const TAssemblyKey& key) override { shown = key; }
    void ShowAssembly(const TAssemblyKey& key, int sheet) override
    {
        shown = key;
        // Version "A" of "4120-0000" on sheet 2 gives "show 4120-0000/A on 2".
        pageCalls += QString("show %1/%2 on %3").arg(key.number, key.version).arg(sheet);
    }
    // Noted as a plain "show" on sheet 0. The position's own number is not written down.
    void ShowAssemblyOf(const TPositionKey& position) override { ShowAssembly(position.assembly, 0); }
    void ShowAssemblyWith(const TAssemblyKey& assembly, const TMaterialKey&) override
    {
        // The material is dropped, so the note can't be told from that of ShowAssemblyOf().
        ShowAssembly(assembly, 0);
    }
    void ShowAssemblyAlongPath(const TAssemblyPath& path) override
    {
        // The path must not be empty, as last() needs an element. Three steps ending at
        // "5040-0000" give "path of 3 to 5040-0000".
        shown = path.last();
        pageCalls += QString("path of %1 to %2").arg(path.size()).arg(shown.number);
    }
    // Like the other selections through Note(), this succeeds for whatever number it is given.
    bool SelectPosition(const QString& number) override { return Note("row " + number); }
    bool SelectPartByMaterial(const TMaterialKey& part) override
    {
        return Note("part " + part.number + u'/' + part.version);
    }
    bool SelectPartByNumber(const QString& typed) override { return Note("number " + typed); }
    bool ShowSheetByIndexText(const QString& index) override { return Note("sheet " + index); }
    int SheetCount() const override { return sheets; }
    bool IsPreviewMode() const override { return false; }
    bool CanPrint() const override { return true; }
    bool CanPrintSection() const override { return true; }
    void PrintCurrent(TPrintScope) override {}
    void RecolourRows() override {}
    void RefreshNoteMarks() override {}
    void RefreshTree() override {}
    void ReloadRows() override {}

    // The key of the shown assembly is all that an entry holds; root and sheet are not restored
    // from it.
    void FillHistoryEntry(THistoryObject& entry) override { entry.Data = shown; }
    bool GoToHistoryEntry(const THistoryObject& entry) override
    {
        // Throws std::bad_any_cast for an entry that holds something other than an assembly key,
        // such as one not filled by this page.
        shown = std::any_cast<TAssemblyKey>(entry.Data);
        return true;
    }
    bool SameHistoryEntry(const THistoryObject& a, const THistoryObject& b) const override
    {
        return std::any_cast<TAssemblyKey>(a.Data) == std::any_cast<TAssemblyKey>(b.Data);
    }

    // Appends the call and returns true, since the list can't be empty afterwards. That lets the
    // selecting methods note and succeed in one expression.
    static bool Note(const QString& call) { return !(pageCalls += call).isEmpty(); }

    TCataloguePageSettings settings;
    TAssemblyKey root;
    TAssemblyKey shown;
    // Reported by SheetCount(), so there are no sheets until a test sets a number.
    int sheets = 0;
};

// Has the document "MANUAL" in English, and the chapter "C1" in German.
struct TFakeDocuments : TDocumentPage
{
    using TDocumentPage::TDocumentPage;

    void SetShowUpdateMarks(bool) override {}
    void SetRootDocument(const TDocumentKey& key) override { root = key; }
    TDocumentKey GetRootDocument() const override { return root; }
    void LoadTree() override {}
    void RefreshNoteMarks() override {}
    bool HasDocument(const TDocumentKey& key) const override
    {
        // The version is not compared, so any version of the manual counts as present.
        return key.number == "MANUAL" && key.language == "EN";
    }
    bool HasChapter(const TDocumentKey& key) const override
    {
        return key.number == "C1" && key.language == "DE";
    }
    void SelectDocumentChapter(const TDocumentKey& key) override
    {
        // Noted without asking HasDocument(), so a key the page doesn't have shows up too. Version
        // "1" of the manual gives "document MANUAL/1 in EN".
        pageCalls += "document " + key.number + u'/' + key.version + " in " + key.language;
    }
    void GotoChapter(const TDocumentKey& key, const QString& position) override
    {
        // The language is left out here, unlike in the note for a document.
        pageCalls += "chapter " + key.number + u'/' + key.version + " at " + position;
    }
    void GoToPosition(const QString& position) override { pageCalls += "at " + position; }
    void SearchInDocument(const QString&) override {}
    bool CanPrint() const override { return false; }
    void Print() override {}
    bool GoToHistoryEntry(const THistoryObject&) override { return hasPlaces; }

    TDocumentKey root;
    // Set to false to make every step through the history fail on this page.
    bool hasPlaces = true;
};

// Fills in the makers of these two pages and leaves the rest of the registry as constructed. The
// host is ignored, so the fakes don't call back into the window through it.
inline TPageRegistry FakePages()
{
    TPageRegistry pages;
    pages.MakeCataloguePage = [](TArvForm& owner, TPageHost&) { return new TFakeCatalogue(&owner); };
    pages.MakeDocumentPage = [](TArvForm& owner, TPageHost&) { return new TFakeDocuments(&owner); };
    return pages;
}
