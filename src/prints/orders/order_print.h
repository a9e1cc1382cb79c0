// Prints an order list, or a basket of the quotation system, through the catalogue's order layout.
#pragma once

#include <functional>

class IArvOrderData;
class QString;
class TArvForm;

enum class TOrderDocumentKind
{
    Quote,
    Order,
    Request
};

// Shows the preview, and returns whether the user has printed. The language is that of the catalogue's texts.
// When nothing is missing on the pages, onComplete may change the order, for example close it, before they
// show. If it returns false, they don't.
bool PrintOrderDocument(TArvForm& owner, TOrderDocumentKind kind, const IArvOrderData& order,
                        const QString& language, const std::function<bool()>& onComplete = {});
