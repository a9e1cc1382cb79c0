// Prints an order list, or a basket of the quotation system, through the catalogue's order layout.
#pragma once

class IArvOrderData;
class QString;
class TArvForm;

enum class TOrderDocumentKind
{
    Quote,
    Order,
    Request
};

// Shows the preview. The language is that of the catalogue's texts.
void PrintOrderDocument(TArvForm& owner, TOrderDocumentKind kind, const IArvOrderData& order,
                        const QString& language);
