#include "database/position_notes.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/notes.h"

#include <QScopedValueRollback>
#include <algorithm>
#include <map>

namespace {

struct TChangedNote
{
    TNotizParameter subject;
    QString runningNumber;
    QString part;  // as N_CATEGORY has it
    TNotizParameter newSubject;
};

QString PartOf(const TArvRecord& position)
{
    return position.GetValue(KATALOG::K_MATNR) + u'\t' + position.GetValue(KATALOG::K_MVER);
}

TArvKey AssemblyKey(const TNotizParameter& subject)
{
    return {{KATALOG::K_VARI, subject.key}, {KATALOG::K_VER, subject.version}};
}

const TArvRecord* FindNearest(const TArvRecords& positions, const QString& part, const QString& runningNumber)
{
    const TArvRecord* nearest = nullptr;
    const auto distance = [&](const TArvRecord& position) {
        return std::abs(position.GetValue(KATALOG::K_LFDNR).toInt() - runningNumber.toInt());
    };
    for (const TArvRecord& position : positions)
        if (PartOf(position) == part && (!nearest || distance(position) < distance(*nearest)))
            nearest = &position;
    return nearest;
}

TNotizParameter SubjectOf(const TArvRecord& note)
{
    return {"S", note.GetValue(NOTIZ::N_KVARI), note.GetValue(NOTIZ::N_KVER), note.GetValue(NOTIZ::N_SPRACH),
            note.GetValue(NOTIZ::N_KLFDNR)};
}

std::optional<TChangedNote> Follow(const TArvRecord& note, const TArvRecords& positions)
{
    const QString number = note.GetValue(NOTIZ::N_KLFDNR);
    const TNotizParameter subject = SubjectOf(note);
    TChangedNote change = {subject, note.GetValue(NOTIZ::N_LFDNR), note.GetValue(NOTIZ::N_CATEGORY), subject};
    const auto there = std::ranges::find_if(
        positions, [&](const TArvRecord& position) { return position.GetValue(KATALOG::K_LFDNR) == number; });
    if (change.part.isEmpty()) {
        if (there == positions.end() || there->GetValue(KATALOG::K_MATNR).isEmpty())
            return std::nullopt;
        change.part = PartOf(*there);
    } else if (there != positions.end() && PartOf(*there) == change.part) {
        return std::nullopt;
    } else if (const TArvRecord* position = FindNearest(positions, change.part, number)) {
        change.newSubject.position = position->GetValue(KATALOG::K_LFDNR);
    } else {
        change.newSubject = {"M", change.part.section(u'\t', 0, 0), change.part.section(u'\t', 1),
                             subject.language};
    }
    return change;
}

void Store(TArvDbs& dbs, const TChangedNote& change)
{
    const int version = dbs.GetConfig().GetDataVersion();
    const bool isMoved = change.newSubject.type != change.subject.type ||
                         change.newSubject.position != change.subject.position;
    const QString number = isMoved ? NextNoteNumber(dbs, change.newSubject) : change.runningNumber;
    TArvRecord row;
    for (const TArvKeyField& field : NoteKey(change.newSubject, number, version))
        row.SetValue(field.name, field.value);
    row.SetValue(NOTIZ::N_CATEGORY, change.newSubject.type == u"S" ? change.part : QString());
    dbs.UpdateRecord(NOTIZ, NoteKey(change.subject, change.runningNumber, version), row);
}

}  // namespace

QString PartOfNote(TArvDbs& dbs, const TNotizParameter& subject)
{
    if (subject.type != u"S" || subject.position.isEmpty())
        return {};
    TArvKey key = AssemblyKey(subject);
    key.push_back({KATALOG::K_LFDNR, subject.position});
    const auto position = dbs.ReadRecord(KATALOG, key);
    return position && !position->GetValue(KATALOG::K_MATNR).isEmpty() ? PartOf(*position) : QString();
}

void FollowPartsOfNotes(TArvDbs& dbs)
{
    if (!dbs.FieldExists(NOTIZ, NOTIZ::N_CATEGORY))
        return;
    const QScopedValueRollback hidesNothing(dbs.OnSkipRow, {});
    std::map<std::pair<QString, QString>, TArvRecords> assemblies;
    std::vector<TChangedNote> changes;
    for (const TArvRecord& note : dbs.ReadRecords(NOTIZ, {{NOTIZ::N_TYP, "S"}})) {
        if (note.GetValue(NOTIZ::N_KLFDNR).isEmpty())
            continue;
        const TNotizParameter subject = SubjectOf(note);
        const auto [assembly, isNew] = assemblies.try_emplace({subject.key, subject.version});
        if (isNew)
            assembly->second = dbs.ReadRecords(KATALOG, AssemblyKey(subject));
        if (assembly->second.Count() > 0)  // it may come back with the next edition
            if (const auto change = Follow(note, assembly->second))
                changes.push_back(*change);
    }
    if (changes.empty())
        return;
    const QScopedValueRollback keepStamps(dbs.ImportMode, true);
    TArvTransaction transaction(dbs, {NOTIZ});
    for (const TChangedNote& change : changes)
        Store(dbs, change);
    transaction.Commit();
}
