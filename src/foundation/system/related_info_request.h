// TRelInfoData: asks for the related information of a part, a drawing or a document.
#pragma once

#include "foundation/containers/string_table.h"

struct TRelInfoPart
{
    QString assembly;         // K_VARI
    QString assemblyVersion;  // K_VER
    QString runningNumber;    // K_LFDNR
    QString item;             // K_SACH
    QString itemVersion;      // K_SVER
    QString material;         // K_MATNR
    QString materialVersion;  // K_MVER
    QString contextAssembly;  // the assembly from which the request comes
    QString contextAssemblyVersion;
    T2DStringArray path;  // K_VARI and K_VER of the assemblies from the root down
};

struct TRelInfoDrawing
{
    QString number;
    QString version;
};

struct TRelInfoDocument
{
    QString chapterLanguage;  // K_SPRACH
    QString chapter;          // K_KNOTEN
    QString chapterVersion;   // K_KNVER
    QString runningNumber;    // K_LFDNR
    QString language;         // K_DSPRACH
    QString number;           // K_NR
    QString version;          // K_NRVER
    QString page;             // K_SEITE
    QString chapterText;      // K_TEXT
};

// Only the values of the thing asked about are filled.
struct TRelInfoData
{
    QString contextKey;    // DATABASE\RelatedInfo\Stueckliste, …\Image or …\Doku
    QString preferredKey;  // the page to show first; may be empty
    TRelInfoPart part;
    TRelInfoDrawing drawing;
    TRelInfoDocument document;
};
