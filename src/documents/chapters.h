// TDokuKnotenObject: a chapter or a document link. Where a document stands among the chapters.
#pragma once

#include "database/hierarchies.h"
#include "database/places.h"
#include "sql/record.h"

class TArvDbs;

struct TDokuKnotenObject
{
    // Before data version 3.2 rows name no languages but their own, and no versions.
    static TDokuKnotenObject OfChapter(const TArvRecord& row, int dataVersion);
    static TDokuKnotenObject OfLink(const TArvRecord& row, int dataVersion);

    bool HasDocument() const { return !document.number.isEmpty(); }
    bool OpensNode() const { return !nodeBelow.number.isEmpty(); }
    TChapterId Id() const { return {node, runningNumber}; }

    TDocumentKey node;  // that the row belongs to
    QString runningNumber;
    QString text;
    TDocumentKey document;
    QString page;  // from 1, or a named target
    TDocumentKey nodeBelow;
    bool isExternal = false;  // for the program that is registered for its file
    bool isBold = false;
};

// The title of a row of DOKULINK: its own text, else the document's title, else the name of the file.
QString GetDocumentTitle(TArvDbs& dbs, const TArvRecord& link, const QString& language);

// The chapters that show the document, and those that open the node. A document that is asked for without a
// version may have any, unless there is one without.
TKapitelVerwendung LoadChapterUsage(TArvDbs& dbs, const TDocumentKey& document, bool withExternal = true);
TKapitelVerwendung LoadNodeUsage(TArvDbs& dbs, const TDocumentKey& node);

QList<TDokuKnotenObject> ReadChaptersOfNode(TArvDbs& dbs, const TDocumentKey& node, bool useFilter);
// Reads the nodes below the chapters with one question, for who reads them next (TKeepRows).
void ReadNodesAhead(TArvDbs& dbs, const QList<TDokuKnotenObject>& chapters);

using TChapterPath = QList<TChapterId>;  // from the top down

// The way from the root node to the first of the chapters, in the order of the tree; empty when there is
// none.
TChapterPath FindChapterPath(TArvDbs& dbs, const TDocumentKey& root, const TKapitelVerwendung& chapters,
                             bool useFilter);
