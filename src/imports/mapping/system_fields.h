// AnzRec: what a column of an import file can stand for, apart from a field of the database: the material
// number, or what is to be done with the row. Each kind of import offers its own selection.
#pragma once

#include <QString>
#include <vector>

// A set of import kinds: bit n stands for the kind with the number n.
using TImportKinds = quint32;

enum class TImportKind
{
    DrawingPool = 1,
    Sheets = 3,
    Materials = 4,
    PartsLists = 6,
    Documents = 9,
    Chapters = 10,
    DocumentLinks = 11,
    Prices = 17,
    History = 18,
    Structure = 20,
    AdditionalGraphics = 21,
    ActionsOnly = 22,
    NumberedAssemblies = 23,
    Enumerations = 24,
    EnumerationsOfFields = 25
};

template <typename... TKinds>
constexpr TImportKinds ImportKinds(TKinds... kinds)
{
    return ((1u << int(kinds)) | ... | 0u);
}

struct AnzRec
{
    QString name;  // as mappings store it; empty for none
    QString caption;
    TImportKinds kinds;
    int minimumVersion = 0;  // of the data, in tenths
};

// The system fields that these kinds of import offer for this data version, each name once.
std::vector<AnzRec> GetOfferedSystemFields(TImportKinds kinds, int dataVersion);

// The names of system fields that the code asks for
namespace SystemField {
inline const QString Language = "SprachKrzl";
inline const QString Action = "Aktion beim Import";
inline const QString DocumentLanguage = "Dokumentensprache";
inline const QString ParentNodeLanguage = "DokumentenknotenElternSprache";
inline const QString Material = "MaterialNr";
inline const QString MaterialVersion = "MaterialVer";
inline const QString OrderNumber = "Preis BestNr";
inline const QString Currency = "Preis WKZ";
inline const QString Price = "Preis Preis";
inline const QString Country = "Preis LKZ";
}  // namespace SystemField
