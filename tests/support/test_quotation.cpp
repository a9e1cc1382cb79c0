/*
 * Builds a quotation database in a temporary folder: first the currencies and countries in the
 * configuration, then the tables, the users with their addresses, and five baskets. The users have
 * to come before the baskets, which refer to the dealer, the first customer and the first supplier
 * by id. AddBasket makes the same basket each time, and a callback brings it into the wanted state
 * before it is stored.
 */
#include "support/test_quotation.h"

#include "configuration/prices.h"
#include "drivers/drivers.h"
#include "foundation/text/hex_text.h"
#include "quotation/quotation_keys.h"
#include "sql/driver_registry.h"

namespace {

void WriteCurrencies(TArvConfig& config)
{
    // One list is saved twice as it grows: Germany alone under the first key, Germany and
    // Switzerland under the second.
    TLandCodeRecs countries;
    countries.Add({.land = "DE", .wkz = "EUR", .text = {}, .spk = "DE", .taxRate = 19});
    countries.SaveToConfig(config, keys::QuotationCountries);
    countries.Add({.land = "CH", .wkz = "CHF", .text = {}, .spk = "DE", .rate = 1.3, .taxRate = 8.1});
    countries.SaveToConfig(config, keys::QuotationDealerCountries);
    for (const auto& [currency, country] : {std::pair(keys::QuotationCurrency, keys::QuotationCountry),
                                            std::pair(keys::DealerCurrency, keys::DealerCountry)}) {
        config.Write(currency, "EUR");
        config.Write(country, "DE");
    }
}

// position holds two texts, the row's number and the part's number, and both are needed.
void AddItem(TArvDbs& dbs, TOrder& order, const QStringList& position, const QString& text, double quantity,
             double price)
{
    TBasketItem& item = order.Basket.AddNew(dbs);
    item.SetFieldText(ORDERITEM::OI_KVARI, "4110-0000");
    item.SetFieldText(ORDERITEM::OI_KVER, "A");
    item.SetFieldText(ORDERITEM::OI_KLFDNR, position[0]);
    item.SetFieldText(ORDERITEM::OI_MATNR, position[1]);
    item.SetFieldText(ORDERITEM::OI_MVER, "A");
    // The order number is the part number without hyphens: "4110-0030" becomes "41100030".
    item.SetDetail("MAT.M_BESTNR", QString(position[1]).remove(u'-'));
    item.SetDetail("MAT.M_TEXTNR", text);
    // Quote and order keep their own figures for an item, so both are filled. The calculation
    // comes last, as it works on the values set before: 2 at 64.5 make 129.00, 10 at 2.1 make
    // 21.00. With a pack size of 1, the package costs as much as the piece.
    for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order}) {
        TBasketItemCalcData& values = item.Calc(mode);
        values.SetIncluded(true);
        values.SetPackSize(1);
        values.SetEnteredQuantity(quantity);
        values.SetItemPrice(price);
        values.SetPackagePrice(price);
        values.SetItemTax(19);
        order.CalculateItem(item, mode);
    }
}

}  // namespace

TTestQuotation::TTestQuotation(const TArvConfig* catalogue, const std::function<void(TArvConfig&)>& prepare)
{
    if (!FindDriver("ADSTABLE"))
        RegisterDrivers();
    config.MainConfig = catalogue;
    config.OpenProjectFile(folder.filePath("angebote.ovo"));
    WriteCurrencies(config);
    config.SetDataVersion(quotationDataVersion);
    // The callback may choose another engine. As dbs was already made from the earlier
    // configuration, it has to connect anew before the tables are created.
    if (prepare) {
        prepare(config);
        dbs.Reconnect();
    }
    dbs.CreateDataBase(quotationDataVersion);
    dbs.SetConnected(true);

    dealer = AddUser(TUserType::Dealer, "Pumpen Vogel");
    customers = {AddUser(TUserType::Customer, "Wasserwerk Süd"),
                 AddUser(TUserType::Customer, "Molkerei Alb")};
    suppliers = {AddUser(TUserType::Supplier, "Musterwerk"), AddUser(TUserType::Supplier, "Dichtungen Ost")};

    // A fixed time makes the results repeatable, and the far-off validity keeps the quotes from
    // running out.
    const auto makeQuote = [](TOrder& basket) {
        basket.SetTime(ORDERTAB::O_CTIME, QDateTime({2026, 3, 4}, {10, 30}));
        basket.SetDetail(order_details::Validity, "29991231T120000");
    };
    // An order is a quote with a user and an order number added.
    const auto makeOrder = [&](TOrder& basket) {
        makeQuote(basket);
        basket.SetFieldText(ORDERTAB::O_OFUSER, "anna");
        basket.SetDetail(order_details::OrderNumber, "B-100");
    };
    // The numbers of the baskets follow from the order of these five calls.
    openBasket = AddBasket();
    quote = AddBasket(makeQuote);
    closedQuote = AddBasket([&](TOrder& basket) {
        makeQuote(basket);
        basket.MakeQuoteFinal();
    });
    order = AddBasket(makeOrder);
    // The quote is made final before the order that rests on it.
    closedOrder = AddBasket([&](TOrder& basket) {
        makeOrder(basket);
        basket.MakeQuoteFinal();
        basket.MakeOrderFinal();
    });
}

QString TTestQuotation::AddUser(TUserType type, const QString& company)
{
    TOrderUser user;
    user.InitEmpty(dbs);
    user.SetFieldText(USERTAB::U_ID, NewGuidHex());
    // The count is taken before the insert: with three users in the table, the fourth gets 1003.
    user.SetFieldText(USERTAB::U_CUSTNO, QString::number(1000 + dbs.GetTableRecordCount(USERTAB)));
    user.SetFieldText(USERTAB::U_COMPANY, company);
    user.SetFieldText(USERTAB::U_NAME, "Einkauf");
    user.SetUserType(type);
    user.InsertIntoDataBase(dbs);

    TAddress address;
    address.InitEmpty(dbs);
    address.SetFieldText(ADDRESS::A_ID, NewGuidHex());
    address.SetFieldText(ADDRESS::A_UID, user.GetFieldText(USERTAB::U_ID));
    address.SetFieldText(ADDRESS::A_NAME, company);
    address.SetFieldText(ADDRESS::A_STREET, "Hafenstraße 7");
    address.SetFieldText(ADDRESS::A_ZIPCODE, "72070");
    address.SetFieldText(ADDRESS::A_CITY, "Tübingen");
    address.SetFieldText(ADDRESS::A_EMAIL, "einkauf@example.com");
    address.InsertIntoDataBase(dbs);
    return user.GetFieldText(USERTAB::U_ID);
}

// The user must have an address, as the first one is taken without a look at the count; AddUser
// gives each user one.
QString TTestQuotation::FirstAddressOf(const QString& user)
{
    TAddressList addresses;
    addresses.LoadForUser(dbs, user);
    return addresses.GetItem(0).GetFieldText(ADDRESS::A_ID);
}

QString TTestQuotation::AddBasket(const std::function<void(TOrder&)>& change)
{
    TOrder basket;
    // The new basket is already a row in the database; what follows changes it in memory, until
    // UpdateInDataBase stores it.
    basket.LoadById(dbs, CreateBasket(dbs));
    for (const QString& field : {ORDERTAB::O_BASEWKZ, ORDERTAB::O_USEWKZ})
        basket.SetFieldText(field, "EUR");
    for (const QString& field : {ORDERTAB::O_BASELKZ, ORDERTAB::O_USELKZ})
        basket.SetFieldText(field, "DE");
    // Base currency and used currency are both EUR, hence the factor 1.
    basket.SetNumber(ORDERTAB::O_FACTOR, 1);
    basket.SetFieldText(ORDERTAB::O_UID, customers[0]);
    basket.SetFieldText(ORDERTAB::O_BILLID, FirstAddressOf(customers[0]));
    basket.SetFieldText(ORDERTAB::O_DELIVID, FirstAddressOf(customers[0]));
    basket.SetFieldText(ORDERTAB::O_DEALERID, dealer);
    basket.SetFieldText(ORDERTAB::O_DEALADR, FirstAddressOf(dealer));
    basket.SetFieldText(ORDERTAB::O_SUPPLID, suppliers[0]);
    basket.SetFieldText(ORDERTAB::O_SUPPLADR, FirstAddressOf(suppliers[0]));
    AddItem(dbs, basket, {"00003", "4110-0030"}, "Spaltring", 2, 64.5);
    AddItem(dbs, basket, {"00004", "4110-0040"}, "Scheibe", 10, 2.1);
    // The callback runs when users and items are in, so that a basket it makes final is complete.
    if (change)
        change(basket);
    basket.UpdateInDataBase(dbs);
    return basket.GetId();
}
