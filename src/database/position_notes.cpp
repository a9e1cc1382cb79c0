#include "database/position_notes.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/position_mark.h"
#include "sql/many_keys.h"

#include <QScopedValueRollback>

namespace {

TNotizParameter PlaceOf(const TArvRecord& note)
{
    return {"S", note.GetValue(NOTIZ::N_KVARI), note.GetValue(NOTIZ::N_KVER), note.GetValue(NOTIZ::N_SPRACH),
            note.GetValue(NOTIZ::N_KLFDNR)};
}

TAssemblyKey AssemblyOf(const TNotizParameter& place) { return {place.key, place.version}; }

bool IsOnPosition(const TArvRecord& note) { return note.GetValue(NOTIZ::N_TYP) == u"S"; }

bool KnowsPart(const TArvRecord& note)
{
    return IsOnPosition(note) && note.GetValue(NOTIZ::N_CATEGORY).contains(u'\t');
}

TArvRecords ReadPositions(TArvDbs& dbs, const std::vector<TArvKey>& keys)
{
    const QScopedValueRollback hidesNothing(dbs.OnSkipRow, {});
    return keys.empty() ? TArvRecords() : dbs.ReadRecordsWhere(KATALOG, EqualsAnyValues(KATALOG, keys));
}

// The notes with the keys that they would have if they had been written here. One whose position has gone
// stands at its part.
TArvRecords PutAtPositions(TArvDbs& dbs, TArvRecords notes)
{
    std::vector<TArvRecord*> lost;
    std::vector<TArvKey> keys;
    for (int i = 0; i < notes.Count(); ++i)
        if (TArvRecord& note = notes.GetRecord(i); KnowsPart(note)) {
            lost.push_back(&note);
            keys.push_back(PartsListKey(AssemblyOf(PlaceOf(note))));
            keys.back().push_back(
                {KATALOG::K_MATNR, TPositionMark::Read(note.GetValue(NOTIZ::N_CATEGORY)).part.number});
        }
    for (const auto find : {&TPositionMark::FindPart, &TPositionMark::FindPlace}) {
        const TArvRecords positions = ReadPositions(dbs, std::exchange(keys, {}));
        std::erase_if(lost, [&](TArvRecord* note) {
            const TAssemblyKey assembly = AssemblyOf(PlaceOf(*note));
            const TPositionMark mark = TPositionMark::Read(note->GetValue(NOTIZ::N_CATEGORY));
            const std::optional<QString> number =
                (mark.*find)(PartsOf(assembly, positions), note->GetValue(NOTIZ::N_KLFDNR));
            if (number)
                note->SetValue(NOTIZ::N_KLFDNR, *number);
            else
                keys.push_back(PartsListKey(assembly));
            return number.has_value();
        });
    }
    for (TArvRecord* note : lost) {
        const TPositionMark mark = TPositionMark::Read(note->GetValue(NOTIZ::N_CATEGORY));
        note->SetValue(NOTIZ::N_TYP, "M");
        note->SetValue(NOTIZ::N_KVARI, mark.part.number);
        note->SetValue(NOTIZ::N_KVER, mark.part.version);
        note->SetValue(NOTIZ::N_KLFDNR, {});
    }
    return notes;
}

// Also those on the other positions of an assembly: theirs may have had these numbers.
TArvRecords ReadNotesAround(TArvDbs& dbs, const TNotizParameterList& subjects)
{
    const bool knowParts = dbs.FieldExists(NOTIZ, NOTIZ::N_CATEGORY);
    std::vector<TArvKey> keys;
    TSqlCondition any;
    for (const TNotizParameter& subject : subjects) {
        keys.push_back(NotesKey(subject, dbs.GetConfig().GetDataVersion()));
        std::erase_if(keys.back(), [](const TArvKeyField& field) { return field.name == NOTIZ::N_KLFDNR; });
        if (knowParts && subject.type == u"M")
            any.AddValueCondition({NOTIZ, NOTIZ::N_CATEGORY}, "like",
                                  subject.key + u'\t' + subject.version + "\t*", TSqlConnector::Or);
    }
    any.AddCondition(EqualsAnyValues(NOTIZ, keys), TSqlConnector::Or);
    return dbs.ReadRecordsWhere(NOTIZ, any);
}

QStringList StoredValues(TArvDbs& dbs, const TArvKey& key)
{
    QStringList values;
    for (const TArvKeyField& field : key)
        values += dbs.TruncateToFieldLength(field.value, NOTIZ, field.name);
    return values;
}

}  // namespace

std::vector<TFoundNote> FindNotes(TArvDbs& dbs, const TNotizParameterList& subjects)
{
    if (subjects.empty())
        return {};
    const int dataVersion = dbs.GetConfig().GetDataVersion();
    QStringList keyNames;
    for (const TArvKeyField& field : NotesKey({}, dataVersion))
        keyNames += field.name;
    QHash<QStringList, const TNotizParameter*> asked;
    for (const TNotizParameter& subject : subjects)
        asked.insert(StoredValues(dbs, NotesKey(subject, dataVersion)), &subject);

    const TArvRecords notes = ReadNotesAround(dbs, subjects);
    const TArvRecords here = PutAtPositions(dbs, notes);
    std::vector<TFoundNote> found;
    for (int i = 0; i < notes.Count(); ++i)
        if (const auto* subject = asked.value(StoredValues(dbs, here.GetRecord(i).GetValues(keyNames)))) {
            const TArvRecord& note = notes.GetRecord(i);
            found.push_back({*subject, IsOnPosition(note) ? PlaceOf(note) : *subject, note});
        }
    return found;
}

QString PartOfNote(TArvDbs& dbs, const TNotizParameter& subject)
{
    if (subject.type != u"S" || subject.position.isEmpty())
        return {};
    const QScopedValueRollback hidesNothing(dbs.OnSkipRow, {});
    const TAssemblyKey assembly = AssemblyOf(subject);
    const TPositionMark mark = TPositionMark::Make(
        PartsOf(assembly, dbs.ReadRecords(KATALOG, PartsListKey(assembly))), subject.position);
    const QString text = mark.part.number.isEmpty() ? QString() : mark.Text();
    return dbs.FitsFieldLength(text, NOTIZ, NOTIZ::N_CATEGORY) ? text : QString();
}

TArvRecords ReadNotesWithoutPart(TArvDbs& dbs)
{
    if (!dbs.FieldExists(NOTIZ, NOTIZ::N_CATEGORY))
        return {};
    TSqlCondition hasNone;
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
    ReadAhead(dbs, KATALOG, assemblies);
    std::vector<std::pair<TArvKey, QString>> parts;  // the transaction reads nothing of the catalogue
    for (const TArvRecord& note : notes)
        if (const QString part = PartOfNote(dbs, PlaceOf(note)); !part.isEmpty())
            parts.emplace_back(
                NoteKey(PlaceOf(note), note.GetValue(NOTIZ::N_LFDNR), dbs.GetConfig().GetDataVersion()),
                part);
    if (parts.empty())
        return;
    const QScopedValueRollback keepStamps(dbs.ImportMode, true);
    TArvTransaction transaction(dbs, {NOTIZ});
    for (const auto& [key, part] : parts) {
        TArvRecord row;
        row.SetValue(NOTIZ::N_CATEGORY, part);
        dbs.UpdateRecord(NOTIZ, key, row);
    }
    transaction.Commit();
}
