#include "database/position_notes.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "sql/many_keys.h"

#include <QScopedValueRollback>
#include <algorithm>
#include <map>

namespace {

const QStringList positionsOfPart = {KATALOG::K_VARI, KATALOG::K_VER, KATALOG::K_MATNR, KATALOG::K_MVER};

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
            {KATALOG::K_MVER, part.section(u'\t', 1, 1)}};
}

// The part may stand in the assembly several times.
std::map<int, QString> RunningNumbers(const TArvRecords& positions, const TArvKey& ofPart)
{
    std::map<int, QString> numbers;
    for (const TArvRecord& position : positions)
        if (const QString number = position.GetValue(KATALOG::K_LFDNR); position.MatchesValues(ofPart))
            numbers.emplace(number.toInt(), number);
    return numbers;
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
    const std::map<int, QString> numbers = RunningNumbers(positions, key);
    if (numbers.empty()) {
        note.SetValue(NOTIZ::N_TYP, "M");
        note.SetValue(NOTIZ::N_KVARI, key[2].value);
        note.SetValue(NOTIZ::N_KVER, key[3].value);
        note.SetValue(NOTIZ::N_KLFDNR, {});
        return;
    }
    const int written = note.GetValue(NOTIZ::N_KLFDNR).toInt();
    const int turn = note.GetValue(NOTIZ::N_CATEGORY).section(u'\t', 2).toInt();
    const auto found = turn > 0 ? std::next(numbers.begin(), std::min(turn, int(numbers.size())) - 1)
                                : std::ranges::min_element(numbers, {}, [&](const auto& number) {
                                      return std::abs(number.first - written);
                                  });
    note.SetValue(NOTIZ::N_KLFDNR, found->second);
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
                                  PartText(subject.key, subject.version) + u'*', TSqlConnector::Or);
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
    const QScopedValueRollback hidesNothing(dbs.OnSkipRow, {});
    const auto position = dbs.ReadRecord(KATALOG, PositionKey(subject));
    if (!position || position->GetValue(KATALOG::K_MATNR).isEmpty())
        return {};
    const QString part = PartText(position->GetValue(KATALOG::K_MATNR), position->GetValue(KATALOG::K_MVER));
    const TArvKey key = position->GetValues(positionsOfPart);
    const std::map<int, QString> numbers = RunningNumbers(dbs.ReadRecords(KATALOG, key), key);
    const auto here = numbers.find(subject.position.toInt());
    return numbers.size() < 2 ? part
                              : part + u'\t' + QString::number(std::distance(numbers.begin(), here) + 1);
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
    std::vector<TArvKey> ofParts;
    for (const std::optional<TArvRecord>& position : ReadRecordOfEach(dbs, KATALOG, positions))
        if (position)
            ofParts.push_back(position->GetValues(positionsOfPart));
    ReadAhead(dbs, KATALOG, ofParts);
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
