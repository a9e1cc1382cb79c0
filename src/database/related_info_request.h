// TRelInfoData: asks for the related information of a part, a drawing or a document.
#pragma once

#include "database/places.h"

struct TRelInfoPart
{
    TPositionKey position = {};         // empty when the part is asked about by itself
    TAssemblyKey item = {};             // K_SACH and K_SVER: the assembly that the position opens
    TMaterialKey material = {};         // K_MATNR and K_MVER
    TAssemblyKey contextAssembly = {};  // the assembly from which the request comes
    TAssemblyPath path = {};            // to the assembly that holds the part
    QString quantity = {};              // that is ordered; none: that of the position
};

struct TRelInfoDrawing
{
    QString number;
    QString version;
};

struct TRelInfoDocument
{
    TDocumentKey chapter = {};   // K_SPRACH, K_KNOTEN and K_KNVER
    QString runningNumber = {};  // K_LFDNR
    TDocumentKey document = {};  // K_DSPRACH, K_NR and K_NRVER
    QString page = {};           // K_SEITE
    QString chapterText = {};    // K_TEXT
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
