// TSamples: the files that the demo catalogue is made of. Those of the corners come behind the catalogue's
// own.
#pragma once

#include "foundation/text/multi_language_text.h"
#include "sql/record.h"

// Names are relative to samples/catalogue and samples/corners.
class TSamples
{
public:
    explicit TSamples(bool withCorners);

    QString Path(const QString& name) const;  // NqException when there is no such file
    QByteArray Read(const QString& name) const;
    QStringList FilesIn(const QString& folder) const;  // at any depth, relative to that folder
    // Of a table file: its first line names the columns, and tabs part the cells. "¶" in a cell
    // breaks the line. Empty lines and those that begin with "#" are passed over.
    TArvRecords Rows(const QString& name) const;

private:
    QStringList m_folders;
};

// From the columns "NAME:DE", "NAME:EN" and so on. US English is English where it has no text of its own.
TArvMultiSprache TextsOf(const TArvRecord& row, const QString& name);

inline const QStringList demoLanguages = {"DE", "EN", "US", "FR"};
