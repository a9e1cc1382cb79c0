// How BEST_H tells that an order list has gone out: by a time, and marks behind it.
#pragma once

#include "configuration/built_in_tables.h"

inline const QString markOfInquiry = "A";

inline const QString& SentField() { return BEST_H::B_RECH.back(); }  // the invoice address leaves it free
inline bool IsOfInquiry(const QString& sent) { return sent.contains(markOfInquiry); }
inline bool IsOfOrder(const QString& sent) { return !sent.isEmpty() && !IsOfInquiry(sent); }
