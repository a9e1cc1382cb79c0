// Prints an order list, or a basket of the quotation system, through the catalogue's order layout.
#pragma once

#include <QStringList>
#include <functional>

class IArvOrderData;
class TArvForm;

enum class TOrderDocumentKind
{
    Quote,
    Order,
    Request
};

struct TOrderPrintOptions
{
    // Called when all texts are on the pages. It may change the order, for example close it, before they
    // show. If it returns false, they don't.
    std::function<bool(const QStringList& missingPictures)> onComplete = {};
    std::function<void()> onPrinted = {};  // the preview stays open
};

// Shows the preview. The language is that of the catalogue's texts.
void PrintOrderDocument(TArvForm& owner, TOrderDocumentKind kind, const IArvOrderData& order,
                        const QString& language, const TOrderPrintOptions& options);
