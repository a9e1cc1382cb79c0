#include "quotation/exports/order_file.h"

#include "foundation/files/paths.h"
#include "foundation/system/user_name.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/text.h"
#include "quotation/quotation_keys.h"

QString MakeFileNamePart(const QString& text)
{
    const QString name = IsSafeFileName(text) ? text : ReplaceInvalidFileNameChars(text);
    return IsSafeFileName(name) ? name : QString("U");
}

QString MakeExportName(const TOrder& order, TExportType type, bool isMailed)
{
    const bool isQuote = order.DocumentKind == TOrderMode::Quote;
    const QString closedBy = order.GetFieldText(isQuote ? ORDERTAB::O_QFUSER : ORDERTAB::O_OFUSER);
    const QString user = closedBy.isEmpty() ? GetCurrentUserName() : closedBy;
    const QString number = order.GetFieldText(ORDERTAB::O_DISPID);
    const QString start = MakeFileNamePart(user) + (isMailed  ? u'_' + NewGuidHex() + u'_'
                                                    : isQuote ? QString("_Q_")
                                                              : "_O_");
    return type == TExportType::Html ? start + "html_" + number : start + number + "_header";
}

// The user has typed account and order number, so they may hold anything.
static QString MakeOrderFileName(const QStringList& parts)
{
    return ReplaceInvalidFileNameChars(parts.join(u'_')).replace(u':', u'_') + ".ego";
}

// The value of the last field of that name, which may stand behind the number of its item. One with ".V"
// behind it belongs to the assembly, and not to the part.
static QString ValueOf(const TExportFields& fields, const QString& name, int item)
{
    QString value;
    for (const TExportField& field : fields)
        if (field.ItemIndex == item && field.Name.endsWith(name))
            value = field.Value;
    return value;
}

// Nobody delivers a part of a package. The order keeps the quantity that was wanted.
static QString PackagesOf(const TFileExportQuoteBase& exporter, int item)
{
    const QString packages = ValueOf(exporter.Fields, "POS.ORDERITEM.OI_OQUANTUOI", item);
    const TBasket& basket = exporter.OrderData.Order.Basket;
    const TBasketItemCalcData& ordered =
        basket.GetItem(basket.IndexOfIncluded(TOrderMode::Order, item)).OrderCalc;
    if (packages.isEmpty() || ordered.GetPackSize() <= 1)
        return packages;
    return QString::number(RoundWithMode(TRoundingMode::Up, ordered.GetPackageCount()), 'f', 0);
}

TOrderFile MakeOrderFile(TFileExportQuoteBase& exporter, const IArvConfigNat& quotation)
{
    exporter.AddEgoFields();
    const QString account = quotation.Read(keys::AccountCode);
    const QString orderNumber = ValueOf(exporter.Fields, "MISC.OrderNumber", -1);
    QString address = ValueOf(exporter.Fields, "Deliver.AddrId", -1);
    if (address.isEmpty())
        address = quotation.Read(keys::DeliveryAddressId);

    // A value that is too long is written whole, and shifts what follows.
    const auto blanks = [](int count) { return QString(count, u' '); };
    const QString start = "EGO  " + PadRight(account, 6, u' ') + address + blanks(7) +
                          PadRight(orderNumber, 13, u' ') + blanks(8);
    const QString id = exporter.OrderData.Order.GetFieldText(ORDERTAB::O_DISPID);
    TOrderFile file = {MakeOrderFileName({account, orderNumber.isEmpty() ? id : orderNumber}),
                       MakeOrderFileName({account, orderNumber, id}),
                       {}};
    for (int item = 0; item < exporter.OrderData.GetPositionCount(); ++item)
        file.lines += start + PadRight(ValueOf(exporter.Fields, "POS.MAT.M_BESTNR", item), 21, u' ') +
                      PadLeft(PackagesOf(exporter, item), 7, u' ') + blanks(item == 0 ? 20 + 125 : 20);
    if (!file.lines.isEmpty())
        file.lines.prepend("%%EGTbegin");
    file.lines += "%%EGTend";
    return file;
}
