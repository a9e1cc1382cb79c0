// TArvGridForm: how its grid follows the changes of the database.
#include "database/catalogue_database.h"
#include "editing/grid_form.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "interface/forms/waiting.h"

using namespace std::chrono_literals;

void TArvGridForm::NotifyDatabaseEvent(TChange change, const QString& table, const TArvRecord& record,
                                       const TArvKey& key)
{
    DbsNotification({change, table, record, key});
}

void TArvGridForm::DbsNotification(const TDbsNotificationInfo& change)
{
    if (change.table != TableName)
        return;
    if (change.Kind == TChange::AfterInsert)
        m_insertedRecord = change.record;
    else if (change.Kind == TChange::AfterUpdate)
        m_updates.Add(change);
    else if (change.Kind == TChange::AfterDelete)
        m_deletions.Add(change);
    else
        return;
    PostChanges();
}

// Later, so that all changes of one save cost one query at most.
void TArvGridForm::PostChanges()
{
    if (!std::exchange(m_areChangesPosted, true))
        QMetaObject::invokeMethod(this, &TArvGridForm::ProcessChanges, Qt::QueuedConnection);
}

void TArvGridForm::ProcessChanges()
{
    m_areChangesPosted = false;
    std::optional<TArvRecord> wanted = std::exchange(m_insertedRecord, {});
    const TDbsNotificationInfoList updates = std::exchange(m_updates, {});
    const TDbsNotificationInfoList deletions = std::exchange(m_deletions, {});
    if (!CanQuery())
        return;
    const bool isInStep = !wanted && ProcessUpdates(updates, wanted) && ProcessDeletions(deletions);
    if (!isInStep)
        Reload(wanted ? &*wanted : nullptr);
}

// Empty unless the key tells one row.
QStringList TArvGridForm::ExtractKeys(const TArvKey& key) const
{
    QStringList values;
    for (const QString& name : m_keyNames) {
        const auto field = std::ranges::find(key, name, &TArvKeyField::name);
        if (field == key.end())
            return {};
        values.append(field->value);
    }
    return values;
}

// This and the next one give false when only the query can tell which rows there are now.
bool TArvGridForm::ProcessUpdates(const TDbsNotificationInfoList& updates, std::optional<TArvRecord>& moved)
{
    if (updates.HasDropped())
        return false;
    QList<QStringList> changed;
    for (const TDbsNotificationInfo& update : updates) {
        const QStringList keys = ExtractKeys(update.key);
        if (keys.isEmpty())
            return false;
        TArvRecord newKey;
        bool hasMoved = false;
        for (int i = 0; i < keys.size(); ++i) {
            const TArvField* written = update.record.FieldByName(m_keyNames[i]);
            newKey.SetValue(m_keyNames[i], written ? written->value : keys[i]);
            hasMoved = hasMoved || (written && written->value != keys[i]);
        }
        if (hasMoved) {
            moved = newKey;
            return false;
        }
        changed += keys;
    }
    // A server counts our own changes too. Rows that were read before would soon be read again.
    if (changed.isEmpty() || CatchUpWithOthers())
        return true;
    for (const QStringList& keys : changed)
        m_recordGrid->RefreshRow(keys);
    return true;
}

bool TArvGridForm::ProcessDeletions(const TDbsNotificationInfoList& deletions)
{
    if (deletions.HasDropped())
        return false;
    for (const TDbsNotificationInfo& deletion : deletions) {
        const QStringList keys = ExtractKeys(deletion.key);
        const int row = m_recordGrid->IndexOfKeys(keys);
        if (row < 0)
            return false;       // it may have been a pattern, or the whole table
        if (!LoadRecord(keys))  // else the deletion was rolled back
            m_recordGrid->DeleteRow(row);
    }
    return true;
}

// True when it has read the rows again. A database that can't be asked now is asked again the next time.
bool TArvGridForm::CatchUpWithOthers()
{
    if (!CanQuery() || !m_recordGrid->isVisible() || GetDbs().GetTransactionCount() > 0)
        return false;
    const TTimerPace pace(m_watch, 500ms);
    try {
        const QString mark = GetDbs().GetDataBase().ReadChangeMark(TableName);
        if (mark.isEmpty() || mark == m_changeMark)
            return false;
        m_newMark = mark;
    } catch (const NqException& error) {
        LogFailure(TableName, error);
        return false;
    }
    CatchUp();
    m_newMark.reset();
    return true;
}
