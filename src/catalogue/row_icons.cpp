/*
 * Finds out the icons of parts list rows, in portions that keep to a deadline. BuildDirtyRows
 * picks the rows whose areIconsDirty is set, asks the callbacks for the links of up to a hundred
 * of them at once, and has the rows built one by one with that answer. ReadRowLinks collects such
 * an answer: stored document keys, subjects with notes, levels of sub-assemblies. BuildRowIcons
 * uses it, asks the database where it is missing, and stores the result in the row.
 */
#include "catalogue/row_icons.h"

#include "catalogue/parts_list_model.h"
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/document_links.h"
#include "database/katalog_rows.h"
#include "database/notes.h"
#include "database/position_notes.h"
#include "fields/level_icons.h"
#include "foundation/system/failure_log.h"
#include "interface/style/named_pictures.h"

#include <QElapsedTimer>

namespace {

constexpr int rowsAskedAtOnce = 100;
constexpr qint64 slowAnswer = 50;  // milliseconds
// Above this number, ReadRowLinks first finds out which rows can have documents. Up to it, that
// step gets no keys.
constexpr qsizetype shortList = 50;

TImagePosRec NamedIcon(const QString& name) { return {name, GetNamedPicture(name)}; }

TLinkedItem PositionOf(const TStueckRow& row) { return {row.position.assembly, row.material}; }

TRelInfoPart PartOf(const TStueckRow& row) { return {.position = row.position, .material = row.material}; }

void AddDocumentKeys(std::vector<TArvKey>& keys, const TStueckRow& row, int dataVersion)
{
    for (const TLinkedItem& item : LinkedItemsOf(PositionOf(row), row.subAssembly))
        if (std::optional<TArvKey> key = DocumentLinksKey(item, dataVersion))
            keys.push_back(std::move(*key));
}

// One key that may have rows is enough. True is only a hint, which FindLinkedDocument has to
// confirm; false spares the row that question.
bool MayHaveDocuments(const TStueckRow& row, int dataVersion, const TStoredKeys& links)
{
    std::vector<TArvKey> keys;
    AddDocumentKeys(keys, row, dataVersion);
    return std::ranges::any_of(keys, [&](const TArvKey& key) { return links.MayHaveRows(key); });
}

bool FindDocument(TArvDbs& dbs, const TRowIconSettings& settings, TStueckRow& row, const TStoredKeys& links)
{
    // Cleared first, since a row that is built again may have lost its document.
    row.documentKey.clear();
    return MayHaveDocuments(row, dbs.GetConfig().GetDataVersion(), links) &&
           FindLinkedDocument(dbs, PositionOf(row), row.subAssembly, settings.documentLanguage,
                              settings.useFilter, &row.documentKey);
}

bool RowHasNotes(TArvDbs& dbs, const QString& language, const TStueckRow& row, const TRowLinks& links)
{
    const TNotizParameterList subjects = NoteSubjectsOf(PartOf(row), language);
    // A list that was read but is empty means that nothing has notes. Only a missing list makes
    // the row ask the database.
    return links.notes ? std::ranges::find_first_of(subjects, *links.notes) != subjects.end()
                       : HasNotes(dbs, subjects);
}

QHash<TAssemblyKey, QString> ReadLevels(TArvDbs& dbs, const QList<const TStueckRow*>& rows)
{
    std::vector<TArvKey> keys;
    for (const TStueckRow* row : rows)
        if (row->IsSubAssembly())
            keys.push_back(AssemblyHeaderKey(row->subAssembly));
    // Keyed by what the header itself says. A header that isn't found leaves no entry, and
    // TypeIcon then asks for that level on its own.
    QHash<TAssemblyKey, QString> levels;
    for (const std::optional<TArvRecord>& header : ReadRecordOfEach(dbs, KATALOG, keys))
        if (header)
            levels.insert({header->GetValue(KATALOG::K_VARI), header->GetValue(KATALOG::K_VER)},
                          header->GetValue(KATALOG::K_EBENE));
    return levels;
}

// Without them, each row asks for itself.
TRowLinks TryReadLinks(const TPartsListModel& model, const TRowIconWork& work, const QList<int>& rows)
{
    QList<const TStueckRow*> asked;
    for (const int row : rows)
        asked += &model.Row(row);
    try {
        return work.ReadLinks(asked);
    } catch (const TConnectionCut&) {
        throw;
    } catch (const std::exception& error) {
        LogFailure("The documents and notes of a parts list could not be read", error);
        return {};
    }
}

}  // namespace

void ReadDocumentsOfListAhead(TArvDbs& dbs, const QString& language, const QList<const TStueckRow*>& rows,
                              QList<TLinkedItem> others)
{
    // The rows of a longer list are left out here, and only the others are read; ReadRowLinks
    // reads ahead for those rows once it knows which may have documents.
    if (rows.size() <= shortList)
        for (const TStueckRow* row : rows)
            others += LinkedItemsOf(PositionOf(*row), row->subAssembly);
    dbs.ReadDocumentLinksAhead(language, others);
}

TRowLinks ReadRowLinks(TArvDbs& dbs, const TRowIconSettings& settings, const QList<const TStueckRow*>& rows)
{
    const int dataVersion = dbs.GetConfig().GetDataVersion();
    std::vector<TArvKey> documents;
    TNotizParameterList subjects;
    for (const TStueckRow* row : rows) {
        if (settings.documents && rows.size() > shortList)
            AddDocumentKeys(documents, *row, dataVersion);
        if (settings.notes)
            for (const TNotizParameter& subject : NoteSubjectsOf(PartOf(*row), settings.language))
                AddNoteParameter(subjects, subject);
    }
    // The notes start as an empty list rather than as none, so that finding nothing still counts
    // as an answer in RowHasNotes.
    TRowLinks links = {{dbs, DOKULINK, documents}, TNotizParameterList(), ReadLevels(dbs, rows)};
    for (const TFoundNote& note : FindNotes(dbs, subjects))
        AddNoteParameter(*links.notes, note.subject);
    QList<TLinkedItem> linked;
    for (const TStueckRow* row : rows)
        if (settings.documents && MayHaveDocuments(*row, dataVersion, links.documents))
            linked += LinkedItemsOf(PositionOf(*row), row->subAssembly);
    // This must be the language that FindDocument passes on, as the links are read ahead for its
    // questions.
    dbs.ReadDocumentLinksAhead(settings.documentLanguage, linked);
    return links;
}

void TRowIconBuilder::BuildRowIcons(TArvDbs& dbs, const TRowIconSettings& settings, TStueckRow& row,
                                    const TRowLinks& links)
{
    // Both flags have to be set before the table below, which reads them.
    row.hasDocument = settings.documents && FindDocument(dbs, settings, row, links.documents);
    row.hasNotes = settings.notes && RowHasNotes(dbs, settings.language, row, links);
    const QString typeIcon = "ImgBauteil";
    QList<std::pair<QString, bool>> icons = {
        {typeIcon, true},
        {"ImgRelatedInfo", settings.relatedInfo},
        {"ImgShopBasket", settings.ordering && row.isOrderable},
        {"ImgHistory", row.HasHistory()},
        {"ImgUpdate", row.isFromUpdate},
        {"ImgDoku", row.hasDocument},
        {"ImgNotiz", row.hasNotes},
    };
    // An icon that the order doesn't name sorts behind all named ones. With the order {ImgNotiz,
    // ImgBauteil}, these two get the places 0 and 1, and the others get 2; the stable sort keeps
    // those as they stand above.
    std::ranges::stable_sort(icons, {}, [&](const std::pair<QString, bool>& icon) {
        const qsizetype place = settings.order.indexOf(icon.first);
        return place < 0 ? settings.order.size() : place;
    });

    row.ClearIcons();
    for (const auto& [name, applies] : icons)
        if (applies)
            row.icons += name == typeIcon ? TypeIcon(dbs, row, links) : NamedIcon(name);
}

// A part gets a fixed icon. A sub-assembly gets the picture configured for its level, and the
// general assembly icon if there is no file or the file yields no picture.
TImagePosRec TRowIconBuilder::TypeIcon(TArvDbs& dbs, const TStueckRow& row, const TRowLinks& links)
{
    if (!row.IsSubAssembly())
        return NamedIcon("ImgBauteilUser");
    const auto known = links.levels.find(row.subAssembly);
    const QString level = known != links.levels.end() ? *known : dbs.GetAssemblyLevel(row.subAssembly);
    if (const QString file = GetLevelIconFile(dbs.GetConfig(), level); !file.isEmpty()) {
        const QIcon own = m_userIcons.PictureToGraphic(file, IsLevelIconTransparent(dbs.GetConfig(), level));
        if (!own.isNull())
            return {"cImgUserIcon", own};
    }
    return NamedIcon("ImgBaugruppeUser");
}

// Other dirty rows only fill up the first slice. With 30 wanted rows and 500 others, 70 others
// join; with 130 wanted ones, none do, and the links are read in two slices. Without a wanted row
// nothing is built, and the result is true.
bool BuildDirtyRows(TPartsListModel& model, const TRowIconWork& work, QDeadlineTimer deadline)
{
    QList<int> dirty;
    QList<int> others;
    for (int row = 0; row < model.RowCount(); ++row)
        if (model.Row(row).areIconsDirty)
            (work.IsWanted(row) ? dirty : others) += row;
    const qsizetype wanted = dirty.size();
    if (wanted > 0)
        dirty += others.mid(0, std::max<qsizetype>(0, rowsAskedAtOnce - wanted));

    TRowLinks links;
    for (int i = 0; i < dirty.size(); ++i) {
        if (i % rowsAskedAtOnce == 0) {
            // Only a deadline that was still running on entry is extended. If the first answer
            // took 200 ms, it moves by 600 ms: the wait is made up for, and 400 ms are left for
            // building.
            const bool isFirstInTime = i == 0 && !deadline.hasExpired();
            QElapsedTimer clock;
            clock.start();
            links = TryReadLinks(model, work, dirty.mid(i, rowsAskedAtOnce));
            // On a slow line each slice would else ask for all these rows, and build only one.
            if (isFirstInTime)
                deadline += 3 * clock.elapsed();
            // There, the other rows take their share of the answer too. Elsewhere they wait for their turn.
            if (i == 0 && clock.elapsed() < slowAnswer)
                dirty.resize(wanted);
        }
        // Cleared before the attempt, so that a row that fails for its own reasons doesn't come up
        // at each call.
        model.Row(dirty[i]).areIconsDirty = false;
        try {
            work.Build(dirty[i], links);
        } catch (const TConnectionCut&) {
            // The row itself wasn't at fault, so it stays due for the next call.
            model.Row(dirty[i]).areIconsDirty = true;
            throw;
        } catch (const std::exception& error) {
            LogFailure("A row of the parts list has got no icons", error);
        }
        // Asked only after a row was built, which guarantees progress even with an expired
        // deadline. If the stop falls among the added rows, the wanted ones have had their turn,
        // and the result is true.
        if (deadline.hasExpired())
            return i >= wanted;
    }
    return true;
}
