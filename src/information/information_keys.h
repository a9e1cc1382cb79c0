// The settings of the information window's pages, each below the key of its page.
#pragma once

#include <QString>

namespace keys {

inline const QString CommonInfoPage = "\\CommonInfo";
inline const QString SectionOrder = "\\Sort";
inline const QString PropertyCategories = "\\CustomProperties";

inline const QString UsageTopDown = "\\Options\\ShowUsageTopDown";

inline const QString HistoryOptions = "\\Options\\";
inline const QString HistoryColumns = "\\DetailInfo";

}  // namespace keys
