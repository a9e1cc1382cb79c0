// TRowIconBuilder: finds out which icons a row of a parts list gets. That takes several queries a row.
#pragma once

#include "catalogue/parts_list_row.h"
#include "fields/icon_containers.h"

#include <QDeadlineTimer>
#include <functional>

class TArvDbs;
class TPartsListModel;

struct TRowIconSettings
{
    QStringList order = {};  // the icons that it doesn't name follow in their usual order
    bool relatedInfo = false;
    bool ordering = false;
    bool documents = false;
    bool notes = false;
    bool useFilter = false;
    QString language = {};
    QString documentLanguage = {};
};

class TRowIconBuilder
{
public:
    // Also notes in the row whether it has documents and notes.
    void BuildRowIcons(TArvDbs& dbs, const TRowIconSettings& settings, TStueckRow& row);
    void Clear() { m_userIcons.Clear(); }

private:
    TImagePosRec TypeIcon(TArvDbs& dbs, const TStueckRow& row);

    TIconContainerBmpList m_userIcons;
};

// One slice of the work, for the dirty rows among those wanted. False when the time has run out; at least one
// row is built even so. A row that fails is logged, and not tried again.
bool BuildDirtyRows(TPartsListModel& model, const std::function<bool(int row)>& isWanted,
                    const std::function<void(int row)>& build, QDeadlineTimer deadline);
