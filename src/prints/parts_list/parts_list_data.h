// TPrintDataObjectStkListe: the drawings and the parts list of one assembly, as a print job wants them.
#pragma once

#include "frame/pages.h"
#include "prints/assembly_data.h"

// Offers a print layout the job, the assembly's level and its caption, on top of the rows and
// drawings that the base class holds. Level type and settings are valid only after BeginPrint.
struct TEbenenDaten;

class TPrintDataObjectStkListe : public TPrintDataObjectBaseStkListen
{
public:
    TPrintDataObjectStkListe(const TArvSession& session, const TPartsListPrintJob& job);

    const TPartsListPrintJob& GetJob() const { return m_job; }
    bool MatchDrawing() const { return m_job.matchesRowsToSheets; }
    bool AllSheetsRequested() const { return m_job.scope == TPrintScope::AllSheetsAndPartsList; }
    QString GetLevelType() const;  // of the assembly
    // May be null, which the callers have to check.
    const TEbenenDaten* GetLevelSettings() const;
    QString GetAssemblyCaption();

    void BeginPrint() override;
    TPrintPropertySort* GetSortProperty() override;
    QString GetLanguage() const override { return m_job.viewerLanguage; }
    QString ResolveLanguage(const QString&) const override { return m_job.databaseLanguage; }
    QString GetMainAssemblyDrawingFile() override { return {}; }

protected:
    void FillDatabaseFields(const TArvRecord* record, const TPrintFields& fields) override;

private:
    void KeepWantedSheets();
    bool IsCurrentSheet(const TArvRecord& sheet) const;

    // A copy, so the caller's job may change or end during the print.
    const TPartsListPrintJob m_job;
    // Shared ownership keeps the settings from GetLevelSettings alive until the next BeginPrint.
    std::shared_ptr<const TStuecklistenDescription> m_partsLists;
    std::optional<QString> m_caption;
};
