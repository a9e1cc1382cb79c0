// The tables of the quotation database that a catalogue lacks: KEYVALUE is the same in both. A file that
// includes this defines the macros that it needs, and gets the rows one by one.
//
// TABLE(table, caption)
// FIELD(table, field, length, type, length class, caption)
// INDEX(table, fields); the first one of a table is its primary key

#ifndef TABLE
#define TABLE(...)
#endif
#ifndef FIELD
#define FIELD(...)
#endif
#ifndef INDEX
#define INDEX(...)
#endif
#ifndef END_TABLE
#define END_TABLE
#endif

// clang-format off

TABLE(USERTAB, "!!Profil")
FIELD(USERTAB, U_ID,        38, Text, Identifier, "!!ID")
FIELD(USERTAB, U_CUSTNO,    50, Text, LongText,   "!!Kundennummer")
FIELD(USERTAB, U_COMPANY,   50, Text, LongText,   "!!Firma")
FIELD(USERTAB, U_NAME,      50, Text, LongText,   "!!Name")
FIELD(USERTAB, U_URL,       50, Text, LongText,   "!!URL")
FIELD(USERTAB, U_TYPE,      50, Text, LongText,   "!!Typ")
FIELD(USERTAB, U_DISGROUP,  50, Text, LongText,   "!!Rabattgruppe")
INDEX(USERTAB, "U_ID")
INDEX(USERTAB, "U_CUSTNO")
INDEX(USERTAB, "U_TYPE")
END_TABLE

TABLE(ADDRESS, "!!Adressen")
FIELD(ADDRESS, A_ID,        38, Text, Identifier, "!!ID")
FIELD(ADDRESS, A_UID,       38, Text, Identifier, "!!Kunden-ID")
FIELD(ADDRESS, A_ADRESSID,  50, Text, LongText,   "!!Adress-ID")
FIELD(ADDRESS, A_NAME,      50, Text, LongText,   "!!Name")
FIELD(ADDRESS, A_CONTACT,   50, Text, LongText,   "!!Kontakt")
FIELD(ADDRESS, A_STREET,    50, Text, LongText,   "!!Straße / Postfach")
FIELD(ADDRESS, A_ZIPCODE,   10, Text, Own,        "!!PLZ")
FIELD(ADDRESS, A_CITY,      50, Text, LongText,   "!!Ort")
FIELD(ADDRESS, A_COUNTRY,   50, Text, LongText,   "!!Land")
FIELD(ADDRESS, A_FAX,       50, Text, LongText,   "!!Fax")
FIELD(ADDRESS, A_PHONE,     50, Text, LongText,   "!!Telefon")
FIELD(ADDRESS, A_EMAIL,     50, Text, LongText,   "!!E-Mail")
INDEX(ADDRESS, "A_ID")
INDEX(ADDRESS, "A_UID")
END_TABLE

// One row a basket, which becomes a quote and then an order. Times are yyyymmddThhnnss.
TABLE(ORDERTAB, "!!Bestellangaben")
FIELD(ORDERTAB, O_ID,       38, Text,     Identifier,    "!!ID")
FIELD(ORDERTAB, O_BASEID,   38, Text,     Identifier,    "")  // the basket that this one was copied from
FIELD(ORDERTAB, O_DISPID,   24, Text,     KeyText,       "!!Bestellnummer")  // the number that users see
FIELD(ORDERTAB, O_UID,      38, Text,     Identifier,    "")  // the customer, with his addresses
FIELD(ORDERTAB, O_BILLID,   38, Text,     Identifier,    "")
FIELD(ORDERTAB, O_DELIVID,  38, Text,     Identifier,    "")
FIELD(ORDERTAB, O_DEALERID, 38, Text,     Identifier,    "")
FIELD(ORDERTAB, O_DEALADR,  38, Text,     Identifier,    "")
FIELD(ORDERTAB, O_SUPPLID,  38, Text,     Identifier,    "")
FIELD(ORDERTAB, O_SUPPLADR, 38, Text,     Identifier,    "")
FIELD(ORDERTAB, O_ADRDATA,  10, Binary,   Identifier,    "")  // the four addresses as they were chosen
FIELD(ORDERTAB, O_DIRECT,    1, Boolean,  Flag,          "!!Direkter Versand")  // from the supplier to the customer
FIELD(ORDERTAB, O_COMMENT,  10, LongText, Own,           "!!Kommentar")
FIELD(ORDERTAB, O_CTIME,    15, Text,     Own,           "!!Erstellungsdatum")
FIELD(ORDERTAB, O_CUSER,    50, Text,     LongText,      "!!Ersteller")
FIELD(ORDERTAB, O_QFTIME,   15, Text,     Own,           "!!Erstellungsdatum Angebot")  // closed then
FIELD(ORDERTAB, O_QFUSER,   50, Text,     LongText,      "!!Ersteller Angebot")
FIELD(ORDERTAB, O_OFTIME,   15, Text,     Own,           "!!Erstellungsdatum Bestellung")  // closed then
FIELD(ORDERTAB, O_OFUSER,   50, Text,     LongText,      "!!Ersteller Bestellung")
FIELD(ORDERTAB, O_SAVEPAGE,  5, Text,     RunningNumber, "")
FIELD(ORDERTAB, O_DETAILS,  10, Binary,   Own,           "")
FIELD(ORDERTAB, O_ADDITION, 10, Binary,   Own,           "")  // additional charges
FIELD(ORDERTAB, O_BASEWKZ,  10, Text,     Own,           "!!Basiswährung")  // of the catalogue's prices
FIELD(ORDERTAB, O_BASELKZ,  10, Text,     Own,           "!!Basis-Länderkennzeichen")
FIELD(ORDERTAB, O_USEWKZ,   10, Text,     Own,           "!!Verwendete Währung")
FIELD(ORDERTAB, O_USELKZ,   10, Text,     Own,           "!!Verwendetes Länderkennzeichen")
FIELD(ORDERTAB, O_FACTOR,   10, Text,     Own,           "!!Umrechnungsfaktor")  // from the one to the other
FIELD(ORDERTAB, O_QDTYPCAL, 15, Text,     Own,           "")  // to what a discount applies, as ORTYPCAL
FIELD(ORDERTAB, O_QQUANTR,   1, Boolean,  Flag,          "")  // whole packages only, as OQUANTR
FIELD(ORDERTAB, O_ORTYPCAL, 15, Text,     Own,           "")
FIELD(ORDERTAB, O_OQUANTR,   1, Boolean,  Flag,          "")
INDEX(ORDERTAB, "O_ID")
INDEX(ORDERTAB, "O_UID")
INDEX(ORDERTAB, "O_DISPID")
INDEX(ORDERTAB, "O_DEALERID")
INDEX(ORDERTAB, "O_DEALADR")
INDEX(ORDERTAB, "O_BILLID")
INDEX(ORDERTAB, "O_DELIVID")
INDEX(ORDERTAB, "O_SUPPLID")
INDEX(ORDERTAB, "O_SUPPLADR")
END_TABLE

// The quote's values (OI_Q…) stand beside those of the order (OI_O…).
TABLE(ORDERITEM, "!!Bestellpositionen")
FIELD(ORDERITEM, OI_OID,        38, Text,    Identifier,    "!!ID")  // of the basket
FIELD(ORDERITEM, OI_LFDNR,      50, Text,    Identifier,    "!!Laufende Nummer")
FIELD(ORDERITEM, OI_ISQUOTE,     1, Boolean, Flag,          "!!In Quote")
FIELD(ORDERITEM, OI_ISORDER,     1, Boolean, Flag,          "!!In Order")
FIELD(ORDERITEM, OI_KVARI,      24, Text,    KeyText,       "!!Baugruppe")
FIELD(ORDERITEM, OI_KVER,        5, Text,    Version,       "!!Baugruppe Version")
FIELD(ORDERITEM, OI_KLFDNR,      5, Text,    RunningNumber, "!!Laufende Nummer")
FIELD(ORDERITEM, OI_MATNR,      24, Text,    KeyText,       "!!Material")
FIELD(ORDERITEM, OI_MVER,        5, Text,    Version,       "!!Material Version")
FIELD(ORDERITEM, OI_DETAILS,    10, Binary,  Own,           "!!Details")
FIELD(ORDERITEM, OI_QITEMPRICE, 20, Text,    Own,           "!!Einzelpreis (Angebot)")
FIELD(ORDERITEM, OI_QUOIPRICE,  20, Text,    Own,           "!!Packungspreis (Angebot)")
FIELD(ORDERITEM, OI_QITEMTAX,    5, Text,    Own,           "!!Steuer (Angebot)")
FIELD(ORDERITEM, OI_QPACKSIZE,  20, Text,    Own,           "!!Packungsgröße (Angebot)")
FIELD(ORDERITEM, OI_QQUANTU,    10, Text,    Own,           "!!Menge (Angebot, Eingabe)")
FIELD(ORDERITEM, OI_QQUANT,     10, Text,    Own,           "!!Menge (Angebot, Berechnet)")
FIELD(ORDERITEM, OI_QQUANTUOI,  10, Text,    Own,           "!!Menge (Angebot, Packungen)")
FIELD(ORDERITEM, OI_QDISCOUNT,  10, Text,    Own,           "!!Rabatt/Aufschlag (Angebot)")
FIELD(ORDERITEM, OI_QLIMIT,     20, Text,    Own,           "!!Grenze (Angebot)")
FIELD(ORDERITEM, OI_QPRICE,     20, Text,    Own,           "!!Preis (Angebot)")
FIELD(ORDERITEM, OI_QUPRICE,     1, Boolean, Flag,          "!!Benutzerdefinierter Preis (Angebot)")
FIELD(ORDERITEM, OI_OITEMPRICE, 20, Text,    Own,           "!!Einzelpreis (Bestellung)")
FIELD(ORDERITEM, OI_OUOIPRICE,  20, Text,    Own,           "!!Packungspreis (Bestellung)")
FIELD(ORDERITEM, OI_OITEMTAX,    5, Text,    Own,           "!!Steuer (Bestellung)")
FIELD(ORDERITEM, OI_OPACKSIZE,  20, Text,    Own,           "!!Packungsgröße (Bestellung)")
FIELD(ORDERITEM, OI_OQUANTU,    10, Text,    Own,           "!!Menge (Bestellung, Eingabe)")
FIELD(ORDERITEM, OI_OQUANT,     10, Text,    Own,           "!!Menge (Bestellung, Berechnet)")
FIELD(ORDERITEM, OI_OQUANTUOI,  10, Text,    Own,           "!!Menge (Bestellung, Packungen)")
FIELD(ORDERITEM, OI_ODISCOUNT,  10, Text,    Own,           "!!Rabatt/Aufschlag (Bestellung)")
FIELD(ORDERITEM, OI_OLIMIT,     20, Text,    Own,           "!!Grenze (Bestellung)")
FIELD(ORDERITEM, OI_OPRICE,     20, Text,    Own,           "!!Preis (Bestellung)")
FIELD(ORDERITEM, OI_OUPRICE,     1, Boolean, Flag,          "!!Benutzerdefinierter Preis (Bestellung)")
INDEX(ORDERITEM, "OI_OID, OI_LFDNR")
END_TABLE

// clang-format on

#undef TABLE
#undef FIELD
#undef INDEX
#undef END_TABLE
