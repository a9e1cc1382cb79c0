// How BEST_H tells that an order list has gone out: by a time, and marks behind it.
#pragma once

#include "configuration/built_in_tables.h"

inline const QString markOfInquiry = "A";

inline const QString& SentField() { return BEST_H::B_RECH.back(); }  // the invoice address leaves it free
// Holds what SentField does when the list has got other lines since
inline const QString& ChangedField() { return BEST_H::B_RECH[BEST_H::B_RECH.size() - 2]; }
inline bool IsOfInquiry(const QString& sent) { return sent.contains(markOfInquiry); }
inline bool IsOfOrder(const QString& sent) { return !sent.isEmpty() && !IsOfInquiry(sent); }
