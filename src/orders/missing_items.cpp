#include "orders/missing_items.h"

#include "foundation/text/numbers.h"
#include "interface/forms/blind_typing.h"
#include "interface/forms/message_dialogs.h"
#include "orders/item_reader.h"
#include "orders/order_list.h"

// Of an item, the number and the quantity come one by one. A single letter was an answer to the question.
void AddLostItems(const TItemReader& reader, TMissingItems& missing, bool haveNumbers)
{
    QString number;
    for (const QString& typed : TBlindTyping::TakeLost()) {
        const TTypedItem item =
            number.isEmpty() || !haveNumbers ? TTypedItem() : reader.ReadQuantity({typed});
        if (item.isSure && item.quantity > 0 && item.quantity < tooMany) {
            missing.replace(number, FormatPieces(item.quantity, number));
            number.clear();
        } else if (typed.size() > 1 || HasDigit(typed)) {
            number = typed;
            missing.insert(number, number);
        }
    }
}

void TellMissingItems(const TItemReader& reader, TMissingItems missing, bool haveNumbers)
{
    // More may come while the message stands.
    for (AddLostItems(reader, missing, haveNumbers); !missing.isEmpty();
         AddLostItems(reader, missing, haveNumbers))
        ShowListMessageDialog(haveNumbers ? QString("!!Diese Teile stehen nicht in der Bestellliste:")
                                          : "!!Diese Eingaben für weitere Teile wurden nicht übernommen:",
                              std::exchange(missing, {}).values(), TPromptKind::Information, PromptOk);
}
