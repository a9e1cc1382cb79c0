/*
 * Finds the notes on given subjects even if positions, versions or chapters have been renumbered
 * since they were written. Notes are read more widely than asked, each gets a second key that says
 * where it would stand today, and that key is matched against the subjects. The clue for this is
 * in N_CATEGORY: a position mark for positions, the chapter's text for chapters. MarkOfSubject
 * makes that clue, and RememberParts adds it to notes that lack it. The stored rows are never
 * moved by a search.
 */
#include "database/position_notes.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/position_mark.h"
#include "sql/many_keys.h"

#include <QScopedValueRollback>

namespace {

TNotizParameter PlaceOf(const TArvRecord& note)
{
    // The values go into TNotizParameter by place, so their order has to follow its members.
    return {note.GetValue(NOTIZ::N_TYP),    note.GetValue(NOTIZ::N_KVARI),  note.GetValue(NOTIZ::N_KVER),
            note.GetValue(NOTIZ::N_SPRACH), note.GetValue(NOTIZ::N_KLFDNR), note.GetValue(NOTIZ::N_DVER)};
}

TAssemblyKey AssemblyOf(const TNotizParameter& place) { return {place.key, place.version}; }

bool IsOnPosition(const TArvRecord& note) { return note.GetValue(NOTIZ::N_TYP) == u"S"; }

bool KnowsPart(const TArvRecord& note)
{
    // A position mark always contains tabs, which tells it from a category without one.
    return IsOnPosition(note) && note.GetValue(NOTIZ::N_CATEGORY).contains(u'\t');
}

TArvRecords ReadPositions(TArvDbs& dbs, const std::vector<TArvKey>& keys)
{
    // Rows that the display filter hides are still neighbours. Without this, a mark would depend
    // on what happened to be hidden when it was made. The handler comes back when the function
    // ends.
    const QScopedValueRollback hidesNothing(dbs.OnSkipRow, {});
    return keys.empty() ? TArvRecords() : dbs.ReadRecordsWhere(KATALOG, EqualsAnyValues(KATALOG, keys));
}

// Keeps the stored row apart from its present place, because the caller needs both: the one to
// reach the note, the other to match it.
struct TPlacedNote
{
    TArvRecord row;
    TArvRecord here = row;  // with the key that it would have if it had been written here
    QString writtenFor = {};
};

void Place(TPlacedNote& note, const TPositionMark& mark, const TListedPart& now)
{
    note.here.SetValue(NOTIZ::N_KLFDNR, now.runningNumber);
    // Filled only if the position has another part number by now; another version of the same part
    // isn't noted here.
    note.writtenFor = now.part.number == mark.part.number ? QString() : mark.part.number;
}

// The assembly may have been replaced by its next version.
TAssemblyKey VersionNow(const TAssemblyKey& assembly, const TArvRecords& positions)
{
    TAssemblyKey now = {assembly.number};
    // A single row of the very version settles it. Otherwise the greatest version of that number
    // counts, compared as text, and without any rows the version stays empty.
    for (const TArvRecord& position : positions)
        if (const TAssemblyKey other = AssemblyOfRow(position); other == assembly)
            return assembly;
        else if (other.number == assembly.number)
            now.version = std::max(now.version, other.version);
    return now;
}

// What has replaced each of the parts, at once or in the end
QMultiHash<QString, QString> ReadSuccessors(TArvDbs& dbs, const QSet<QString>& parts)
{
    QMultiHash<QString, QString> successors;
    if (parts.isEmpty() || !dbs.TableExists(HISTORY))
        return successors;
    std::vector<std::pair<QString, QString>> chains;  // a part, and its latest successor so far
    for (const QString& part : parts)
        chains.emplace_back(part, part);
    // Each round asks once for all chains and goes one step further. If A was replaced by B and B
    // by C, the first round finds B for A, the second C for A, and the third finds nothing and
    // ends the loop.
    while (!chains.empty()) {
        std::vector<TArvKey> keys;
        for (const auto& [part, latest] : chains)
            keys.push_back({{HISTORY::H_MATNR_A, latest}});
        const TArvRecords rows = dbs.ReadRecordsWhere(HISTORY, EqualsAnyValues(HISTORY, keys));
        // The exchange empties the list, so that it collects the next round while the old one is
        // being worked off.
        for (const auto& [part, latest] : std::exchange(chains, {}))
            for (const TArvRecord& row : rows)
                if (const QString next = row.GetValue(HISTORY::H_MATNR_N);
                    row.GetValue(HISTORY::H_MATNR_A) == latest && next != part &&
                    !successors.contains(part, next)) {
                    successors.insert(part, next);
                    chains.emplace_back(part, next);
                }
    }
    return successors;
}

// A note whose assembly has gone stands at its part.
void PutAtPositions(TArvDbs& dbs, std::vector<TPlacedNote>& notes)
{
    // Works in two steps. Most can be settled by reading only the rows with the same part; whole
    // assemblies are read just for the notes that remain. The pointers go into the caller's
    // vector, which must not grow meanwhile.
    std::vector<std::pair<TPlacedNote*, TPositionMark>> open;
    std::vector<TArvKey> keys;
    for (TPlacedNote& note : notes)
        if (KnowsPart(note.row)) {
            open.emplace_back(&note, TPositionMark::Read(note.row.GetValue(NOTIZ::N_CATEGORY)));
            keys.push_back(PartsListKey(AssemblyOf(PlaceOf(note.row))));
            keys.back().push_back({KATALOG::K_MATNR, open.back().second.part.number});
        }
    // The exchange also clears the keys, which the next step fills anew for the second query.
    const TArvRecords sameParts = ReadPositions(dbs, std::exchange(keys, {}));
    std::erase_if(open, [&](const auto& entry) {
        const auto& [note, mark] = entry;
        const TAssemblyKey assembly = AssemblyOf(PlaceOf(note->row));
        const TListedParts parts = PartsOf(assembly, sameParts);
        const TListedPart* now = mark.FindOnly(parts);
        if (now)
            Place(*note, mark, *now);
        else
            keys.push_back({{KATALOG::K_VARI, assembly.number}});
        return now != nullptr;
    });
    const TArvRecords positions = ReadPositions(dbs, keys);
    QSet<QString> moved;
    for (const auto& [note, mark] : open)
        moved += mark.part.number;
    // Successors are needed only for the parts of notes that are still open.
    const QMultiHash<QString, QString> successors = ReadSuccessors(dbs, moved);
    for (auto& [note, mark] : open) {
        const TNotizParameter place = PlaceOf(note->row);
        const TAssemblyKey assembly = VersionNow(AssemblyOf(place), positions);
        const TListedParts parts = PartsOf(assembly, positions);
        if (const TListedPart* now =
                mark.FindMostSimilar(parts, place.position, successors.values(mark.part.number))) {
            Place(*note, mark, *now);
            // The version found may be a later one than that of the note, and without it the key
            // would still lead to the old assembly.
            note->here.SetValue(NOTIZ::N_KVER, assembly.version);
        } else {
            // There are no positions left to choose from, so the note is treated as one on the
            // material, with the number and version from its mark.
            note->here.SetValue(NOTIZ::N_TYP, "M");
            note->here.SetValue(NOTIZ::N_KVARI, mark.part.number);
            note->here.SetValue(NOTIZ::N_KVER, mark.part.version);
            note->here.SetValue(NOTIZ::N_KLFDNR, {});
        }
    }
}

TArvKey ChaptersKey(TArvDbs& dbs, const TNotizParameter& place)  // of those below the same node
{
    TArvKey key = {{KAPITEL::K_SPRACH, place.language}, {KAPITEL::K_KNOTEN, place.key}};
    // Older catalogues have no version in the key of a node.
    if (dbs.GetConfig().GetDataVersion() >= firstWith::DocumentVersions)
        key.push_back({KAPITEL::K_KNVER, place.version});
    return key;
}

bool IsOnChapter(const TNotizParameter& subject)  // one that leads to no document
{
    return subject.type == u"K" && !subject.position.isEmpty();
}

// A chapter is known again by its text.
void PutAtChapters(TArvDbs& dbs, std::vector<TPlacedNote>& notes)
{
    for (TPlacedNote& note : notes) {
        const TNotizParameter place = PlaceOf(note.row);
        const QString text = note.row.GetValue(NOTIZ::N_CATEGORY);
        if (!IsOnChapter(place) || text.isEmpty())
            continue;
        const TArvRecords chapters = dbs.ReadRecords(KAPITEL, ChaptersKey(dbs, place));
        const TArvKey former = {{KAPITEL::K_LFDNR, place.position}, {KAPITEL::K_TEXT, text}};
        const int now = chapters.IndexOfValues({{KAPITEL::K_TEXT, text}});
        // A chapter that still has its number and text stays, even if others have the same text.
        // If chapter 5 has become chapter 7, no row has the text with number 5 any more, and the
        // note goes to 7.
        if (now >= 0 && chapters.IndexOfValues(former) < 0)
            note.here.SetValue(NOTIZ::N_KLFDNR, chapters.GetRecord(now).GetValue(KAPITEL::K_LFDNR));
    }
}

// Also those on other positions and versions: the numbers may have been others when the notes were written.
std::vector<TPlacedNote> ReadNotesAround(TArvDbs& dbs, const TNotizParameterList& subjects)
{
    // Without these fields in the key, the query also brings the notes at other numbers and
    // versions, which may belong here by now.
    static const QStringList changing = {NOTIZ::N_KLFDNR, NOTIZ::N_KVER, NOTIZ::N_DVER};
    const bool knowParts = dbs.FieldExists(NOTIZ, NOTIZ::N_CATEGORY);
    std::vector<TArvKey> keys;
    TSqlCondition any;
    for (const TNotizParameter& subject : subjects) {
        keys.push_back(NotesKey(subject, dbs.GetConfig().GetDataVersion()));
        std::erase_if(keys.back(), [](const TArvKeyField& field) { return changing.contains(field.name); });
        // Also brings notes on positions whose mark begins with this part. If their assembly is
        // gone, PutAtPositions turns them into notes on the part, and they would be missed
        // otherwise.
        if (knowParts && subject.type == u"M")
            any.AddValueCondition({NOTIZ, NOTIZ::N_CATEGORY}, "like", subject.key + "\t*", TSqlConnector::Or);
    }
    any.AddCondition(EqualsAnyValues(NOTIZ, keys), TSqlConnector::Or);
    std::vector<TPlacedNote> notes;
    for (const TArvRecord& row : dbs.ReadRecordsWhere(NOTIZ, any))
        notes.push_back({row});
    return notes;
}

// What the notes of all versions have in common
TArvKey WithoutVersion(TArvKey key)
{
    const auto type = std::ranges::find(key, NOTIZ::N_TYP, &TArvKeyField::name);
    // Chapters and positions keep the version of their node or assembly, as the same number may
    // mean something else in another one. It has to be determined before the erasing, which makes
    // the iterator invalid.
    const bool isChapterOrPosition = type == key.end() || type->value == u"K" || type->value == u"S";
    std::erase_if(key, [&](const TArvKeyField& field) {
        return field.name == NOTIZ::N_DVER || (field.name == NOTIZ::N_KVER && !isChapterOrPosition);
    });
    return key;
}

QStringList StoredValues(TArvDbs& dbs, const TArvKey& key)
{
    QStringList values;
    // The database holds values cut to the length of the field. Cutting both sides alike lets a
    // key that is too long still meet its stored form.
    for (const TArvKeyField& field : key)
        values += dbs.TruncateToFieldLength(field.value, NOTIZ, field.name);
    return values;
}

// The parts that those asked about have replaced, and by which
std::vector<std::pair<TNotizParameter, const TNotizParameter*>>
ReplacedParts(TArvDbs& dbs, const TNotizParameterList& subjects)
{
    std::vector<TArvKey> keys;
    for (const TNotizParameter& subject : subjects)
        if (subject.type == u"M" && !subject.key.isEmpty())
            keys.push_back({{HISTORY::H_MATNR_N, subject.key}});
    std::vector<std::pair<TNotizParameter, const TNotizParameter*>> replaced;
    if (keys.empty() || !dbs.TableExists(HISTORY))
        return replaced;
    // Goes back one step only, to the parts replaced directly. A row may serve several subjects.
    // The pointers go into the caller's list, which has to outlive the result.
    for (const TArvRecord& row : dbs.ReadRecordsWhere(HISTORY, EqualsAnyValues(HISTORY, keys)))
        for (const TNotizParameter& subject : subjects)
            if (subject.type == u"M" && subject.key == row.GetValue(HISTORY::H_MATNR_N))
                replaced.push_back({{"M", row.GetValue(HISTORY::H_MATNR_A), row.GetValue(HISTORY::H_MVER_A),
                                     subject.language},
                                    &subject});
    return replaced;
}

// What a note from elsewhere was written for: another part, or another version of the same one or of a
// document
QString WrittenFor(const TPlacedNote& note, const TNotizParameter& here, const TNotizParameter& subject)
{
    // For a position, only a change of the part matters, and that was noted when it was placed.
    if (!note.writtenFor.isEmpty() || here.type == u"S")
        return note.writtenFor;
    if (here.type == u"K")
        return here.documentVersion;
    // Another part is named by its number; for the same part only a different version is worth
    // telling.
    if (here.key != subject.key)
        return here.key;
    return here.version == subject.version ? QString() : here.version;
}

}  // namespace

std::vector<TFoundNote> FindNotes(TArvDbs& dbs, const TNotizParameterList& subjects)
{
    if (subjects.empty())
        return {};
    const int dataVersion = dbs.GetConfig().GetDataVersion();
    // Several subjects can share one key once the version is left out, for example two versions of
    // a part, and each of them gets the note.
    QMultiHash<QStringList, const TNotizParameter*> asked;
    for (const TNotizParameter& subject : subjects)
        asked.insert(StoredValues(dbs, WithoutVersion(NotesKey(subject, dataVersion))), &subject);
    TNotizParameterList all = subjects;
    for (const auto& [replaced, subject] : ReplacedParts(dbs, subjects)) {
        all.push_back(replaced);
        // The key of the replaced part leads to the subject that was asked about, so its notes are
        // reported there.
        asked.insert(StoredValues(dbs, WithoutVersion(NotesKey(replaced, dataVersion))), subject);
    }

    std::vector<TPlacedNote> notes = ReadNotesAround(dbs, all);
    // Both have to run before the matching below, which goes by the present place. They touch
    // different types of notes, so their order doesn't matter.
    PutAtPositions(dbs, notes);
    PutAtChapters(dbs, notes);
    std::vector<TFoundNote> found;
    for (const TPlacedNote& note : notes) {
        const TNotizParameter here = PlaceOf(note.here);
        const TNotizParameter place = PlaceOf(note.row);
        const TArvKey key = NotesKey(here, dataVersion);
        for (const auto* subject : asked.values(StoredValues(dbs, WithoutVersion(key)))) {
            // Compares the full keys, versions included, with the place where the note is stored
            // and not with where it stands now.
            const bool isOwn = StoredValues(dbs, NotesKey(*subject, dataVersion)) ==
                               StoredValues(dbs, NotesKey(place, dataVersion));
            // A note written at position 10 whose part now stands at 12 is found for 12 but
            // reported with 10, the place under which its row is stored. An own note gets the
            // subject's values, which aren't cut.
            found.push_back({*subject, isOwn ? *subject : place, note.row,
                             isOwn ? note.writtenFor : WrittenFor(note, here, *subject)});
        }
    }
    return found;
}

QString MarkOfSubject(TArvDbs& dbs, const TNotizParameter& subject)
{
    const QScopedValueRollback hidesNothing(dbs.OnSkipRow, {});
    if (IsOnChapter(subject)) {
        TArvKey key = ChaptersKey(dbs, subject);
        key.push_back({KAPITEL::K_LFDNR, subject.position});
        const auto chapter = dbs.ReadRecord(KAPITEL, key);
        return chapter ? chapter->GetValue(KAPITEL::K_TEXT) : QString();
    }
    // Other types need no mark, as their key doesn't contain a running number.
    if (subject.type != u"S" || subject.position.isEmpty())
        return {};
    const TAssemblyKey assembly = AssemblyOf(subject);
    TPositionMark mark = TPositionMark::Make(
        PartsOf(assembly, dbs.ReadRecords(KATALOG, PartsListKey(assembly))), subject.position);
    if (mark.part.number.isEmpty())
        return {};
    // Drops the farthest neighbours first. The comparison copes with a shorter list and loses only
    // the weaker hints.
    while (!mark.beside.isEmpty() && !dbs.FitsFieldLength(mark.Text(), NOTIZ, NOTIZ::N_CATEGORY))
        mark.beside.removeLast();
    const QString text = mark.Text();
    // If even part, version and count are too long, there is no mark: a cut one would be read as
    // something else.
    return dbs.FitsFieldLength(text, NOTIZ, NOTIZ::N_CATEGORY) ? text : QString();
}

TArvRecords ReadNotesWithoutPart(TArvDbs& dbs)
{
    if (!dbs.FieldExists(NOTIZ, NOTIZ::N_CATEGORY))
        return {};
    TSqlCondition hasNone;
    // An empty value and a missing one both mean that there is no mark. The two form a condition
    // of their own, so that the Or stays within it and the type still applies.
    hasNone.AddValueCondition({NOTIZ, NOTIZ::N_CATEGORY}, "=", {});
    hasNone.AddIsNullCondition({NOTIZ, NOTIZ::N_CATEGORY}, TSqlConnector::Or);
    TSqlCondition notes;
    notes.AddValueCondition({NOTIZ, NOTIZ::N_TYP}, "=", "S");
    notes.AddCondition(hasNone);
    return dbs.ReadRecordsWhere(NOTIZ, notes);
}

void RememberParts(TArvDbs& dbs, const TArvRecords& notes)
{
    std::vector<TArvKey> assemblies;
    for (const TArvRecord& note : notes)
        assemblies.push_back(PartsListKey(AssemblyOf(PlaceOf(note))));
    const TKeepRows keep(dbs);
    // Uses the same keys as MarkOfSubject, whose reads can then be answered from the kept rows
    // instead of one query for each note.
    ReadAhead(dbs, KATALOG, assemblies);
    std::vector<std::pair<TArvKey, QString>> marks;  // the transaction reads nothing of the catalogue
    for (const TArvRecord& note : notes)
        if (const QString mark = MarkOfSubject(dbs, PlaceOf(note)); !mark.isEmpty())
            marks.emplace_back(
                NoteKey(PlaceOf(note), note.GetValue(NOTIZ::N_LFDNR), dbs.GetConfig().GetDataVersion()),
                mark);
    // Notes whose position is gone yield no mark and are left as they are; if that goes for all,
    // no transaction is opened.
    if (marks.empty())
        return;
    // Applies to the updates only and returns to its former value however the function is left.
    const QScopedValueRollback keepStamps(dbs.ImportMode, true);
    TArvTransaction transaction(dbs, {NOTIZ});
    for (const auto& [key, mark] : marks) {
        // Carries the mark and nothing else, so the note's other values aren't part of the update.
        TArvRecord row;
        row.SetValue(NOTIZ::N_CATEGORY, mark);
        dbs.UpdateRecord(NOTIZ, key, row);
    }
    transaction.Commit();
}
