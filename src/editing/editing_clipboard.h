// TDovrelClipBoard: the keys of parts, assemblies, drawings or documents that the user has picked.
#pragma once

#include "sql/record.h"

#include <QMimeData>
#include <QPixmap>
#include <QPointer>

// Each of these replaces all that the entry holds.
struct TDovrelClipBoardEntry : TArvRecord
{
    void SetMaterialKey(const QString& number, const QString& version);
    void SetAssemblyKey(const QString& assembly, const QString& version);
    void SetDrawingKey(const QString& drawing, const QString& version, const QString& usage,
                       const QString& language);
    void SetDocumentKey(const QString& language, const QString& number, const QString& version);
    void Reset(const TArvKey& key = {});
};

// So do these with the clipboard. The result is the index of the entry.
class TDovrelClipBoard : public TArvRecords
{
public:
    int SetMaterial(const QString& number, const QString& version);
    int SetAssembly(const QString& assembly, const QString& version);
    int SetPoolDrawing(const QString& drawing, const QString& version, const QString& usage,
                       const QString& language);
    int SetDrawing(const QString& drawing, const QString& version);
    void SetDocument(const TArvRecords& documents);  // std::out_of_range for a record without their key

private:
    int SetOnly(const TDovrelClipBoardEntry& entry);
};

TDovrelClipBoard& GetDovrelClipBoard();  // the program's

// TDovRelDragObject: rows that are dragged out of a grid. Their target finds it by qobject_cast.
class TDovRelDragObject : public QMimeData
{
    Q_OBJECT

public:
    explicit TDovRelDragObject(QObject& control) : source(&control) {}

    QPixmap GetDragCursor() const;  // one sheet or several, beside the cursor that tells whether they may go

    const QPointer<QObject> source;
    TDovrelClipBoard entries;
};
