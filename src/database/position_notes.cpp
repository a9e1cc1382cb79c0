#include "database/position_notes.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "sql/many_keys.h"

#include <QScopedValueRollback>
#include <algorithm>

namespace {

QString PartText(const QString& number, const QString& version) { return number + u'\t' + version; }

TNotizParameter PlaceOf(const TArvRecord& note)
{
    return {"S", note.GetValue(NOTIZ::N_KVARI), note.GetValue(NOTIZ::N_KVER), note.GetValue(NOTIZ::N_SPRACH),
            note.GetValue(NOTIZ::N_KLFDNR)};
}

TArvKey PositionKey(const TNotizParameter& place)
{
    return {
        {KATALOG::K_VARI, place.key}, {KATALOG::K_VER, place.version}, {KATALOG::K_LFDNR, place.position}};
}

bool IsOnPosition(const TArvRecord& note) { return note.GetValue(NOTIZ::N_TYP) == u"S"; }

bool KnowsPart(const TArvRecord& note)
{
    return IsOnPosition(note) && note.GetValue(NOTIZ::N_CATEGORY).contains(u'\t');
}

TArvKey PositionsKey(const TArvRecord& note)  // of those that have its part
{
    const QString part = note.GetValue(NOTIZ::N_CATEGORY);
    return {{KATALOG::K_VARI, note.GetValue(NOTIZ::N_KVARI)},
            {KATALOG::K_VER, note.GetValue(NOTIZ::N_KVER)},
            {KATALOG::K_MATNR, part.section(u'\t', 0, 0)},
            {KATALOG::K_MVER, part.section(u'\t', 1)}};
}

TArvRecords ReadPositions(TArvDbs& dbs, const TArvRecords& notes)
{
    std::vector<TArvKey> keys;
    for (const TArvRecord& note : notes)
        if (KnowsPart(note))
            keys.push_back(PositionsKey(note));
    const QScopedValueRollback hidesNothing(dbs.OnSkipRow, {});
    return keys.empty() ? TArvRecords() : dbs.ReadRecordsWhere(KATALOG, EqualsAnyValues(KATALOG, keys));
}

// Gives the note the key that it would have if it had been written here.
void PutAtPart(TArvRecord& note, const TArvRecords& positions)
{
    const TArvKey key = PositionsKey(note);
    const int number = note.GetValue(NOTIZ::N_KLFDNR).toInt();
    const TArvRecord* nearest = nullptr;
    const auto distance = [&](const TArvRecord& position) {
        return std::abs(position.GetValue(KATALOG::K_LFDNR).toInt() - number);
    };
    for (const TArvRecord& position : positions)
        if (position.MatchesValues(key) && (!nearest || distance(position) < distance(*nearest)))
            nearest = &position;
    if (!nearest) {
        note.SetValue(NOTIZ::N_TYP, "M");
        note.SetValue(NOTIZ::N_KVARI, key[2].value);
        note.SetValue(NOTIZ::N_KVER, key[3].value);
    }
    note.SetValue(NOTIZ::N_KLFDNR, nearest ? nearest->GetValue(KATALOG::K_LFDNR) : QString());
}

// Also those on the other positions of an assembly: theirs may have had these numbers.
TArvRecords ReadNotesAround(TArvDbs& dbs, const TNotizParameterList& subjects)
{
    const bool knowParts = dbs.FieldExists(NOTIZ, NOTIZ::N_CATEGORY);
    std::vector<TArvKey> keys;
    std::vector<TArvKey> parts;
    for (const TNotizParameter& subject : subjects) {
        keys.push_back(NotesKey(subject, dbs.GetConfig().GetDataVersion()));
        std::erase_if(keys.back(), [](const TArvKeyField& field) { return field.name == NOTIZ::N_KLFDNR; });
        if (knowParts && subject.type == u"M")
            parts.push_back({{NOTIZ::N_SPRACH, subject.language},
                             {NOTIZ::N_CATEGORY, PartText(subject.key, subject.version)}});
    }
    TSqlCondition any;
    any.AddCondition(EqualsAnyValues(NOTIZ, keys));
    if (!parts.empty())
        any.AddCondition(EqualsAnyValues(NOTIZ, parts), TSqlConnector::Or);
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
    const TArvRecords positions = ReadPositions(dbs, notes);
    std::vector<TFoundNote> found;
    for (const TArvRecord& note : notes) {
        TArvRecord here = note;
        if (KnowsPart(note))
            PutAtPart(here, positions);
        if (const TNotizParameter* subject = asked.value(StoredValues(dbs, here.GetValues(keyNames))))
            found.push_back({*subject, IsOnPosition(note) ? PlaceOf(note) : *subject, note});
    }
    return found;
}

QString PartOfNote(TArvDbs& dbs, const TNotizParameter& subject)
{
    if (subject.type != u"S" || subject.position.isEmpty())
        return {};
    const auto position = dbs.ReadRecord(KATALOG, PositionKey(subject));
    const QString number = position ? position->GetValue(KATALOG::K_MATNR) : QString();
    return number.isEmpty() ? QString() : PartText(number, position->GetValue(KATALOG::K_MVER));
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
    std::vector<TArvKey> positions;
    for (const TArvRecord& note : notes)
        positions.push_back(PositionKey(PlaceOf(note)));
    const TKeepRows keep(dbs);
    ReadAhead(dbs, KATALOG, positions);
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
