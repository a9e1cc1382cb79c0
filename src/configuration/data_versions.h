// The data versions of the catalogue's database, in tenths (36 is version 3.6), each named after what came
// with it. What its tables had when is told in built_in_tables_data.h.
#pragma once

namespace firstWith {

inline constexpr int NoteTypes = 15;           // in the key of a note
inline constexpr int MaterialOrderFlags = 16;  // M_BESTFLAG
inline constexpr int Currencies = 17;
inline constexpr int PartHistory = 18;  // the replaced parts in HISTORY, and M_STATUS
inline constexpr int OrdersFromLists = 18;
inline constexpr int ListSearch = 18;  // within a parts list
inline constexpr int SearchHistory = 18;
inline constexpr int TextsByField = 20;   // a text number counts within its field
inline constexpr int LongerIndexes = 20;  // they also serve searches by their first fields
inline constexpr int Structure = 23;      // the choice of a device in STRUKT
inline constexpr int ChangeStamps = 25;
inline constexpr int OrderUsers = 26;  // each user has his own orders
inline constexpr int InvoiceAddresses = 26;
inline constexpr int MaterialDocuments = 27;  // shared by all positions of a material
inline constexpr int ImageTypes = 29;
inline constexpr int PositionOrderFlags = 30;  // K_BESTFLAG
inline constexpr int PriceCountries = 31;
inline constexpr int PlainPrices = 31;  // without the currency behind them
inline constexpr int ExternalDocuments = 31;
inline constexpr int DocumentVersions = 32;  // and links from one language to another
inline constexpr int JoinedPartsLists = 32;  // read with one select
inline constexpr int KeyValues = 35;
inline constexpr int PoolEntries = 36;     // drawings in several languages and usages
inline constexpr int HotspotDetails = 36;  // L_TEXTVER and L_EXTINFO
inline constexpr int HistoryOrders = 36;   // HISTORY tells what to order, and how many
inline constexpr int MovingLinks = 36;     // they follow a material that gets another number
inline constexpr int CustomProperties = 38;
inline constexpr int ShownZeroPriceTexts = 38;  // before, the price import stored them
inline constexpr int IconHints = 39;
inline constexpr int Enumerations = 40;
inline constexpr int TypedValues = 40;  // stored in the form of their field's type

}  // namespace firstWith
