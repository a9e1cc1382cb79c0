// TDovrelClipBoard: the keys of parts, assemblies, drawings or documents that the user has picked.
#pragma once

#include "database/drawing_key.h"
#include "database/places.h"

#include <QMimeData>
#include <QPixmap>
#include <QPointer>

// Each of these replaces all that the entry holds.
struct TDovrelClipBoardEntry : TArvRecord
{
    void SetMaterialKey(const TMaterialKey& material);
    void SetAssemblyKey(const TAssemblyKey& assembly);
    void SetDrawingKey(const TDrawingKey& drawing);
    void SetDocumentKey(const TDocumentKey& document);
    void Reset(const TArvKey& key = {});
};

// So do these with the clipboard. The result is the index of the entry.
class TDovrelClipBoard : public TArvRecords
{
public:
    int SetMaterial(const TMaterialKey& material);
    int SetAssembly(const TAssemblyKey& assembly);
    int SetPoolDrawing(const TDrawingKey& drawing);
    int SetDrawing(const TDrawingKey& drawing);      // whatever its language and its usage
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
