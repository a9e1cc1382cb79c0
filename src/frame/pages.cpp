#include "frame/pages.h"

#include "configuration/built_in_tables.h"
#include "database/katalog_rows.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"

static constexpr int mostNamedParts = 10;

QList<TBasketAddition> AdditionsOf(const TArvRecords& positions, bool resolvesHistory)
{
    QList<TBasketAddition> parts;
    for (const TArvRecord& position : positions)
        parts += {.position = PositionOfRow(position),
                  .resolvesHistory = resolvesHistory,
                  .quantity = position.GetValue(KATALOG::K_MENGE),
                  .material = MaterialOfRow(position)};
    return parts;
}

void TellNotOrderable(const QStringList& parts)
{
    if (parts.isEmpty())
        return;
    const QString more = parts.size() > mostNamedParts ? QString("\r\n…") : "";
    ShowInfoMessage(TranslateText("!!Im Katalog für Bestellungen gesperrt:") + "\r\n\r\n" +
                    parts.first(std::min<qsizetype>(parts.size(), mostNamedParts)).join("\r\n") + more);
}
