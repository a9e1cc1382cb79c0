#include "editing/editing_clipboard.h"

#include "configuration/built_in_tables.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

void TDovrelClipBoardEntry::Reset(const TArvKey& key)
{
    Clear();
    for (const TArvKeyField& field : key)
        SetValue(field.name, field.value);
}

void TDovrelClipBoardEntry::SetMaterialKey(const QString& number, const QString& version)
{
    Reset({{MAT::M_MATNR, number}, {MAT::M_VER, version}});
}

void TDovrelClipBoardEntry::SetAssemblyKey(const QString& assembly, const QString& version)
{
    Reset({{KATALOG::K_VARI, assembly}, {KATALOG::K_VER, version}});
}

void TDovrelClipBoardEntry::SetDrawingKey(const QString& drawing, const QString& version,
                                          const QString& usage, const QString& language)
{
    Reset({{POOL::P_IMAGES, drawing},
           {POOL::P_VER, version},
           {POOL::P_SPRACH, language},
           {POOL::P_USAGE, usage}});
}

void TDovrelClipBoardEntry::SetDocumentKey(const QString& language, const QString& number,
                                           const QString& version)
{
    Reset({{DOKU::D_SPRACH, language}, {DOKU::D_NR, number}, {DOKU::D_VER, version}});
}

int TDovrelClipBoard::SetOnly(const TDovrelClipBoardEntry& entry)
{
    Clear();
    return Add(entry);
}

int TDovrelClipBoard::SetMaterial(const QString& number, const QString& version)
{
    TDovrelClipBoardEntry entry;
    entry.SetMaterialKey(number, version);
    return SetOnly(entry);
}

int TDovrelClipBoard::SetAssembly(const QString& assembly, const QString& version)
{
    TDovrelClipBoardEntry entry;
    entry.SetAssemblyKey(assembly, version);
    return SetOnly(entry);
}

int TDovrelClipBoard::SetPoolDrawing(const QString& drawing, const QString& version, const QString& usage,
                                     const QString& language)
{
    TDovrelClipBoardEntry entry;
    entry.SetDrawingKey(drawing, version, usage, language);
    return SetOnly(entry);
}

int TDovrelClipBoard::SetDrawing(const QString& drawing, const QString& version)
{
    return SetPoolDrawing(drawing, version, {}, {});
}

void TDovrelClipBoard::SetDocument(const TArvRecords& documents)
{
    Clear();
    for (const TArvRecord& document : documents) {
        TDovrelClipBoardEntry entry;
        entry.SetDocumentKey(document.GetField(DOKU::D_SPRACH).value, document.GetField(DOKU::D_NR).value,
                             document.GetField(DOKU::D_VER).value);
        Add(entry);
    }
}

TDovrelClipBoard& GetDovrelClipBoard()
{
    static TDovrelClipBoard clipboard;
    return clipboard;
}

QPixmap TDovRelDragObject::GetDragCursor() const
{
    const QString picture = entries.Count() < 2 ? QString("document-new") : QString("document-multiple");
    return GetThemePicture(picture).pixmap(Scaled(22));
}
