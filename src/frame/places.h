// Places in the catalogue and in its documentation, as the pages of the viewer name them to each other.
#pragma once

#include <QList>
#include <QString>

struct TAssemblyKey
{
    QString number;  // K_VARI
    QString version = {};

    bool operator==(const TAssemblyKey&) const = default;
};

using TAssemblyPath = QList<TAssemblyKey>;  // from the top down

struct TPositionKey
{
    TAssemblyKey assembly;
    QString runningNumber;  // K_LFDNR

    bool operator==(const TPositionKey&) const = default;
};

// Of a document, or of a node of chapters
struct TDocumentKey
{
    QString language;
    QString number;
    QString version = {};

    bool operator==(const TDocumentKey&) const = default;
};
