/*
 * Works out whether a reminder is due from a configured period and a time in the current user's
 * registry. Configure comes first, as a new object is disabled. The due date is computed from the
 * stored time at each call, so StoreLastUpdate starts a new period for every object at once.
 */
#include "frame/update_reminder.h"

#include "configuration/key_tree.h"
#include "foundation/system/registry.h"

namespace {

const QString registryPath = "SOFTWARE\\Tellmar\\Viewer\\Update";
const QString lastUpdate = "Lastupdate";  // in seconds since 1970

}  // namespace

void TNqDateSlice::Configure(const IArvConfigNat& config, const QString& section)
{
    const QString key = ChildKey(section, "DateSlice");
    m_isEnabled = config.ReadBool(ChildKey(key, "Enabled"));
    m_offersReset = config.ReadBool(ChildKey(key, "Reset"));
    m_unit = config.ReadInteger(ChildKey(key, "BaseRange"));
    m_length = config.ReadInteger(ChildKey(key, "Range"), 1);
}

QDateTime TNqDateSlice::ReadLastUpdate()
{
    const QString text = ReadRegistryStringDefault(TRegistryRoot::CurrentUser, registryPath, lastUpdate, {});
    // The text stays empty here, so this first call returns the current time through the fallback
    // below.
    if (text.isEmpty())
        StoreLastUpdate();
    bool isNumber = false;
    const qint64 seconds = text.toLongLong(&isNumber);
    const QDateTime time = isNumber ? QDateTime::fromSecsSinceEpoch(seconds) : QDateTime();
    return time.isValid() ? time : QDateTime::currentDateTime();
}

void TNqDateSlice::StoreLastUpdate()
{
    WriteRegistryWideString(TRegistryRoot::CurrentUser, registryPath, lastUpdate,
                            QString::number(QDateTime::currentSecsSinceEpoch()));
}

QDate TNqDateSlice::ComputeDueDate() const
{
    const QDate last = ReadLastUpdate().date();
    switch (m_unit) {
    case 0:
        return last.addDays(m_length);
    case 1:
        return last.addDays(qint64(m_length) * 7);
    case 2:
        // QDate clamps to the end of the month: one month after 31 January is the last day of
        // February.
        return last.addMonths(m_length);
    default:
        // With such a unit, an enabled reminder is due every day.
        return {};
    }
}

// An invalid date lies before every day.
bool TNqDateSlice::IsDue(const QDate& today) const { return m_isEnabled && today >= ComputeDueDate(); }
