// TNqDateSlice: when the user is next reminded to look for updates.
#pragma once

#include <QDateTime>

class IArvConfigNat;

// The time of the last update is the user's, the same for all catalogues; it stands in the registry.
class TNqDateSlice
{
public:
    void Configure(const IArvConfigNat& config, const QString& section);
    bool OffersReset() const { return m_offersReset; }  // the user may put the update off for another period

    static QDateTime ReadLastUpdate();  // the first call counts as one; now, when it is unreadable
    static void StoreLastUpdate();
    QDate ComputeDueDate() const;  // invalid for a unit that we don't know
    bool IsDue(const QDate& today = QDate::currentDate()) const;

private:
    bool m_isEnabled = false;
    bool m_offersReset = false;
    int m_unit = 0;  // days, weeks, months
    int m_length = 1;
};
