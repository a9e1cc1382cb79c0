// The fields that parts are searched by, and where a word may stand that was typed for any of them.
#pragma once

#include "fields/part_criterion.h"

// The catalogue's, else the usual ones; without those that no position has a value for.
TStuecklistenFelder ReadSearchFields(const TArvConfig& config);

enum class TPiece : quint8
{
    End,
    Any
};
// Those alternatives that look for the beginning of a part number, for numbers with this piece instead.
QList<TPartCriteria> CriteriaForPiece(const QList<TPartCriteria>& alternatives, TPiece piece);

QList<TPartCriteria> CriteriaForWord(const TArvConfig& config, const QString& word);  // a number or a name
// For "392 199 23 Spring washer", as lists and mails name a part. None where no number stands before a name.
QList<TPartCriteria> CriteriaForNumberAndName(const TArvConfig& config, const QString& typed);
QList<TPartCriteria> CriteriaForNumbers(const TArvConfig& config, const QStringList& numbers);  // just these
