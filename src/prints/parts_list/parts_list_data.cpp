/*
 * Loads one assembly for a print job and reduces it to the sheets and rows that the job's scope
 * asks for. BeginPrint has to run first: it reads the level descriptions and the assembly's
 * header, from which the level, its settings and the sort order follow. The caption is read only
 * when something asks for it.
 */
#include "prints/parts_list/parts_list_data.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "prints/parts_list/parts_list_layout.h"

TPrintDataObjectStkListe::TPrintDataObjectStkListe(const TArvSession& session, const TPartsListPrintJob& job)
    : TPrintDataObjectBaseStkListen(session),
      m_job(job)
{
    UseDisplayFilter = true;
}

QString TPrintDataObjectStkListe::GetLevelType() const { return m_assemblyRecord.GetValue(KATALOG::K_EBENE); }

const TEbenenDaten* TPrintDataObjectStkListe::GetLevelSettings() const
{
    // The descriptions are null until BeginPrint has fetched them, so this must not be called
    // earlier.
    return m_partsLists->GetLevel(GetLevelType());
}

QString TPrintDataObjectStkListe::GetAssemblyCaption()
{
    // The optional tells "not read yet" from an empty caption, so an empty one is not read again
    // either.
    if (!m_caption)
        m_caption = GetDatabase().GetNodeCaption(m_job.assembly, m_job.databaseLanguage,
                                                 {.captionLanguage = m_job.viewerLanguage});
    return *m_caption;
}

void TPrintDataObjectStkListe::BeginPrint()
{
    m_caption.reset();
    // The descriptions and the header come before the data, because GetLevelSettings and
    // GetSortProperty need both. An assembly that is not found gives an empty record.
    m_partsLists = GetConfig().GetStuecklistenDescription();
    m_assemblyRecord = GetDatabase().ReadAssemblyHeader(m_job.assembly).value_or(TArvRecord());
    LoadData(m_job.assembly, false, m_job.databaseLanguage);
    // These two scopes print sheets without a list, so the rows are dropped.
    if (m_job.scope == TPrintScope::Drawing || m_job.scope == TPrintScope::Section)
        m_rows.Clear();
    KeepWantedSheets();
}

// All rows stay when the display filter hides the wanted one meanwhile.
void TPrintDataObjectStkListe::KeepWantedSheets()
{
    if (AllSheetsRequested())
        return;
    // Ends at -1 if no sheet matches. Then no sheet is deleted, unless the scope wants the list
    // alone.
    int current = GetDrawingCount() - 1;
    while (current >= 0 && !IsCurrentSheet(GetSheet(current)))
        --current;
    const bool printsNone = m_job.scope == TPrintScope::PartsList;
    // Goes backwards, so that a deletion does not shift the sheets still to be checked. Of four
    // sheets with sheet 2 wanted, it deletes 3, 1 and 0.
    for (int sheet = GetDrawingCount() - 1; sheet >= 0; --sheet)
        if (printsNone || (current >= 0 && sheet != current))
            DeleteDrawing(sheet);
}

bool TPrintDataObjectStkListe::IsCurrentSheet(const TArvRecord& sheet) const
{
    return sheet.MatchesValues({{IMAGES::I_IMAGES, m_job.drawing},
                                {IMAGES::I_PVER, m_job.drawingVersion},
                                {IMAGES::I_BLATT, m_job.sheetName}});
}

// Gives null for a layout of another class or without sections. Otherwise the result belongs to
// the section, not to the caller.
TPrintPropertySort* TPrintDataObjectStkListe::GetSortProperty()
{
    auto* layout = dynamic_cast<TPrintConfigStkListe*>(GetLayout());
    TPrintDataObjectStkListeViewerSection* section =
        layout ? layout->GetSectionForLevel(GetLevelType()) : nullptr;
    return section ? &section->GetSort(GetLevelSettings()) : nullptr;
}

void TPrintDataObjectStkListe::FillDatabaseFields(const TArvRecord* record, const TPrintFields& fields)
{
    if (!HasPartsListKeys(record))
        return;
    // Only database fields take their value from the row; fields of other kinds are left untouched
    // here.
    TPrintFields ofDatabase;
    for (TPrintPropertyTextDataField* field : fields)
        if (field->Kind == TTextDataKind::DatabaseField)
            ofDatabase.push_back(field);
    FillValuesOfRow(*record, ofDatabase);
}
