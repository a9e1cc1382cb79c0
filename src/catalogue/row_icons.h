// TRowIconBuilder: finds out which icons a row of a parts list gets.
#pragma once

#include "catalogue/parts_list_row.h"
#include "database/document_keys.h"
#include "fields/icon_containers.h"
#include "sql/many_keys.h"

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

// Few rows have documents. One query tells which of many rows are worth asking for.
struct TRowLinks
{
    TStoredKeys documents;
    std::optional<TNotizParameterList> notes = {};  // what has notes; without it, each row asks for itself
    QHash<TAssemblyKey, QString> levels = {};       // of sub-assemblies
};

TRowLinks ReadRowLinks(TArvDbs& dbs, const TRowIconSettings& settings, const QList<const TStueckRow*>& rows);

// What ReadRowLinks and FindLinkedDocument ask of a short list: the documents of the rows, and of what else
// is named, with one question.
void ReadDocumentsOfListAhead(TArvDbs& dbs, const QString& language, const QList<const TStueckRow*>& rows,
                              QList<TLinkedItem> others = {});

class TRowIconBuilder
{
public:
    // Also notes in the row whether it has documents and notes.
    void BuildRowIcons(TArvDbs& dbs, const TRowIconSettings& settings, TStueckRow& row,
                       const TRowLinks& links = {});
    void Clear() { m_userIcons.Clear(); }

private:
    TImagePosRec TypeIcon(TArvDbs& dbs, const TStueckRow& row, const TRowLinks& links);

    TIconContainerBmpList m_userIcons;
};

struct TRowIconWork
{
    std::function<bool(int row)> IsWanted;
    std::function<TRowLinks(const QList<const TStueckRow*>& rows)> ReadLinks;  // of those that come next
    std::function<void(int row, const TRowLinks& links)> Build;
};

// Builds the icons of rows that need new ones, the wanted rows first, but always of one row. False when the
// deadline ended it. A row that fails is logged, and not tried again. A broken connection is for the caller:
// the others would fail, too.
bool BuildDirtyRows(TPartsListModel& model, const TRowIconWork& work, QDeadlineTimer deadline);
