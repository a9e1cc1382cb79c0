/*
 * Turns the keys of parts, assemblies, drawings and documents into records and keeps them in one
 * clipboard for the whole program. The setters for a single object build an entry, whose fields
 * Reset writes from the key, and pass it to SetOnly, which drops the earlier content. SetDocument
 * adds its entries in a loop instead, so it can leave several, or none for an empty list.
 */
#include "editing/editing_clipboard.h"

#include "configuration/built_in_tables.h"
#include "database/katalog_rows.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

void TDovrelClipBoardEntry::Reset(const TArvKey& key)
{
    // Without this, fields of an earlier key of another kind would stay beside the new ones.
    Clear();
    for (const TArvKeyField& field : key)
        SetValue(field.name, field.value);
}

void TDovrelClipBoardEntry::SetMaterialKey(const TMaterialKey& material)
{
    Reset({{MAT::M_MATNR, material.number}, {MAT::M_VER, material.version}});
}

void TDovrelClipBoardEntry::SetAssemblyKey(const TAssemblyKey& assembly) { Reset(PartsListKey(assembly)); }

void TDovrelClipBoardEntry::SetDrawingKey(const TDrawingKey& drawing)
{
    Reset({{POOL::P_IMAGES, drawing.number},
           {POOL::P_VER, drawing.version},
           {POOL::P_SPRACH, drawing.language},
           {POOL::P_USAGE, drawing.usage}});
}

void TDovrelClipBoardEntry::SetDocumentKey(const TDocumentKey& document)
{
    Reset({{DOKU::D_SPRACH, document.language},
           {DOKU::D_NR, document.number},
           {DOKU::D_VER, document.version}});
}

int TDovrelClipBoard::SetOnly(const TDovrelClipBoardEntry& entry)
{
    Clear();
    return Add(entry);
}

int TDovrelClipBoard::SetMaterial(const TMaterialKey& material)
{
    TDovrelClipBoardEntry entry;
    entry.SetMaterialKey(material);
    return SetOnly(entry);
}

int TDovrelClipBoard::SetAssembly(const TAssemblyKey& assembly)
{
    TDovrelClipBoardEntry entry;
    entry.SetAssemblyKey(assembly);
    return SetOnly(entry);
}

int TDovrelClipBoard::SetPoolDrawing(const TDrawingKey& drawing)
{
    TDovrelClipBoardEntry entry;
    entry.SetDrawingKey(drawing);
    return SetOnly(entry);
}

int TDovrelClipBoard::SetDrawing(const TDrawingKey& drawing)
{
    // Only number and version are passed on; language and usage keep the defaults of TDrawingKey.
    return SetPoolDrawing({drawing.number, drawing.version});
}

void TDovrelClipBoard::SetDocument(const TArvRecords& documents)
{
    Clear();
    for (const TArvRecord& document : documents) {
        TDovrelClipBoardEntry entry;
        // The values are given by position, so their order must follow that of TDocumentKey.
        entry.SetDocumentKey({document.GetField(DOKU::D_SPRACH).value, document.GetField(DOKU::D_NR).value,
                              document.GetField(DOKU::D_VER).value});
        Add(entry);
    }
}

TDovrelClipBoard& GetDovrelClipBoard()
{
    // Created at the first call and kept until the program ends, so all callers share the same
    // entries.
    static TDovrelClipBoard clipboard;
    return clipboard;
}

QPixmap TDovRelDragObject::GetDragCursor() const
{
    // An empty object gets the single sheet too; two entries or more show several.
    const QString picture = entries.Count() < 2 ? QString("document-new") : QString("document-multiple");
    return GetThemePicture(picture).pixmap(Scaled(22));
}
