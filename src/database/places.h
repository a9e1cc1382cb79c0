// The keys by which the catalogue's rows are known: assemblies, positions, materials and documents.
#pragma once

#include <QHashFunctions>
#include <QList>
#include <QString>

struct TAssemblyKey
{
    QString number = {};  // K_VARI
    QString version = {};

    bool IsEmpty() const { return number.isEmpty() && version.isEmpty(); }
    bool operator==(const TAssemblyKey&) const = default;
    friend size_t qHash(const TAssemblyKey& key, size_t seed = 0)
    {
        return qHashMulti(seed, key.number, key.version);
    }
};

using TAssemblyPath = QList<TAssemblyKey>;  // from the top down

struct TPositionKey
{
    TAssemblyKey assembly;
    QString runningNumber;  // K_LFDNR

    bool operator==(const TPositionKey&) const = default;
};

struct TMaterialKey
{
    QString number = {};  // M_MATNR
    QString version = {};

    bool IsEmpty() const { return number.isEmpty() && version.isEmpty(); }
    bool operator==(const TMaterialKey&) const = default;
};

// Names a document, or a node of chapters.
struct TDocumentKey
{
    QString language;
    QString number;
    QString version = {};

    bool operator==(const TDocumentKey&) const = default;
};

struct TStructureNode  // of the product groups and devices in STRUKT
{
    QString number;
    QString version = {};
};

struct TChapterId  // a row of KAPITEL
{
    TDocumentKey node;
    QString runningNumber;  // K_LFDNR

    bool operator==(const TChapterId&) const = default;
};
