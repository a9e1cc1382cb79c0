// The catalogue database in each data version: its tables, their fields in the order of the columns,
// and their indexes. A file that includes this defines the macros that it needs, and gets the rows one by
// one.
//
// TABLE(table, caption, whether the display filter offers it, data versions)
// FIELD(table, field, length, type, use, length class, data versions)
// FIELDS(…): the same for twenty fields that have a number behind the name, from 1 on
// INDEX(table, fields, kind, data versions); the first unique one is the primary key
//
// Use: Shown    users choose it among the fields
//      AnyType  a system field, hidden from them, whose type can be changed
//      System   a system field of a fixed type
//      Fixed    a system field of a fixed type and length
//
// Data versions: From(25) is 2.5 and later, Below(25) what was before it, Between(27, 32) is 2.7 to 3.1.
// Without them the row is there in all versions that have the table.

#ifndef TABLE
#define TABLE(...)
#endif
#ifndef FIELD
// Takes any number of arguments, so rows with and without versions both vanish. A field row must
// stand between TABLE and END_TABLE of its own table, because the header turns these two into the
// start and end of a struct and the field into a member. So two tables can use one name, as
// KATALOG and KAPITEL do with K_LFDNR, but one table can't have it twice. A field needs versions
// only where they are narrower than those of its table: T_STAMP has From(25) in STRUKT, which
// begins at 23, and none in POOLENTRY, which begins at 36.
#define FIELD(...)
#endif
#ifndef FIELDS
// Separate from FIELD because the name becomes an array of twenty texts and not a single one.
// Length, kind, use and versions hold for all twenty together. In BEST_H this makes a large
// difference: version 25 has the blocks B_EMPF and B_ABS, 40 columns, and with the 7 single fields
// 47 in all. From 26 on B_RECH and B_LIEF add 40 and B_USER and B_BDATUM 2 more, which gives 89.
// Code reaches such a column by an index one lower than its number: BEST_H::B_EMPF[4] is
// "B_EMPF5".
#define FIELDS(...)
#endif
#ifndef INDEX
// Stays empty for the header, where the row would otherwise land inside the struct. When a key
// changes, the versions of the old and the new unique index must meet exactly: DOKULINK has one
// Below(27), one Between(27, 32) and one From(32), so 26, 27 to 31, and 32 each find just one. A
// gap would leave a version without a unique index, an overlap would give it two, and then the
// order of the rows would pick the primary key. The fields must exist in the same versions:
// D_KLFDNR ends before 27, and so does each index that names it.
#define INDEX(...)
#endif
#ifndef END_TABLE
#define END_TABLE
#endif

// clang-format off

TABLE(MAT, "!!Materialstamm", InFilter)
FIELD(MAT, M_MATNR,     24, Text,          Shown,   KeyText)
FIELD(MAT, M_VER,        5, Text,          System,  Version)
FIELD(MAT, M_TEXTNR,    24, MultiLanguage, Shown,   KeyText)
FIELD(MAT, M_BESTNR,    24, Text,          Shown,   KeyText)
FIELD(MAT, M_BESTFLAG,   1, Boolean,       Fixed,   Flag)
FIELD(MAT, M_STATUS,     1, Text,          Fixed,   Flag)
FIELD(MAT, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(MAT, "M_MATNR, M_VER", Unique)
INDEX(MAT, "M_TEXTNR", Plain)
INDEX(MAT, "M_BESTNR", Plain)
END_TABLE

TABLE(KATALOG, "!!Stücklistendaten", InFilter)
FIELD(KATALOG, K_VARI,      24, Text,          System,  KeyText)
FIELD(KATALOG, K_VER,        5, Text,          System,  Version)
FIELD(KATALOG, K_LFDNR,      5, Text,          System,  RunningNumber)
FIELD(KATALOG, K_SACH,      24, Text,          System,  KeyText)
FIELD(KATALOG, K_SVER,       5, Text,          System,  Version)
FIELD(KATALOG, K_ART,        1, Text,          System,  Flag)
FIELD(KATALOG, K_POS,       24, Text,          Shown,   KeyText)
FIELD(KATALOG, K_EBENE,     24, Text,          System,  KeyText)
FIELD(KATALOG, K_MATNR,     24, Text,          System,  KeyText)
FIELD(KATALOG, K_MVER,       5, Text,          System,  Version)
FIELD(KATALOG, K_MENGE,     10, Text,          Shown,   Number)
FIELD(KATALOG, K_MENGEART,  10, Text,          Shown,   ShortText)
FIELD(KATALOG, K_BESTFLAG,   1, Boolean,       Fixed,   Flag,          From(30))
FIELD(KATALOG, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(KATALOG, "K_VARI, K_VER, K_LFDNR", Unique)
INDEX(KATALOG, "K_VARI, K_VER", Plain, Below(20))
INDEX(KATALOG, "K_SACH, K_SVER", Plain)
INDEX(KATALOG, "K_VARI, K_VER, K_SACH, K_SVER", Plain)
INDEX(KATALOG, "K_MATNR, K_MVER", Plain)
END_TABLE

TABLE(SPRACHE, "!!Fremdsprachentexte", NotInFilter)
FIELD(SPRACHE, S_FELD,      20, Text,          Fixed,   Own,           From(20))
FIELD(SPRACHE, S_SPRACH,     3, Text,          System,  Language)
FIELD(SPRACHE, S_TEXTNR,    24, Text,          System,  KeyText)
FIELD(SPRACHE, S_BENENN,    50, Text,          System,  LongText)
FIELD(SPRACHE, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(SPRACHE, "S_FELD, S_TEXTNR, S_SPRACH", Unique, From(20))
INDEX(SPRACHE, "S_TEXTNR, S_FELD, S_SPRACH", Plain, From(20))
INDEX(SPRACHE, "S_BENENN", UpperCase, From(20))
INDEX(SPRACHE, "S_TEXTNR, S_SPRACH", Unique, Below(20))
INDEX(SPRACHE, "S_SPRACH, S_BENENN", Plain, Below(20))
INDEX(SPRACHE, "S_TEXTNR", Plain, Below(20))
INDEX(SPRACHE, "S_SPRACH", Plain, Below(20))
END_TABLE

TABLE(ZUSATZ, "!!Zusätzliche Daten zu Baugruppen", NotInFilter)
FIELD(ZUSATZ, Z_VARI,      24, Text,          System,  KeyText)
FIELD(ZUSATZ, Z_VER,        5, Text,          System,  Version)
FIELD(ZUSATZ, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(ZUSATZ, "Z_VARI, Z_VER", Unique)
END_TABLE

TABLE(INFO, "!!Zusätzliche Daten zu Bauteilen", NotInFilter)
FIELD(INFO, I_VARI,      24, Text,          System,  KeyText)
FIELD(INFO, I_VER,        5, Text,          System,  Version)
FIELD(INFO, I_LFDNR,      5, Text,          System,  RunningNumber)
FIELD(INFO, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(INFO, "I_VARI, I_VER, I_LFDNR", Unique)
INDEX(INFO, "I_VARI, I_VER", Plain, Below(20))
END_TABLE

TABLE(IMAGES, "!!Zeichnungen", InFilter)
FIELD(IMAGES, I_TIFFNAME,  24, Text,          System,  KeyText)
FIELD(IMAGES, I_VER,        5, Text,          System,  Version)
FIELD(IMAGES, I_BLATT,     10, Text,          System,  Number)
FIELD(IMAGES, I_IMAGES,    24, Text,          System,  KeyText)
FIELD(IMAGES, I_PVER,       5, Text,          System,  Version)
FIELD(IMAGES, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(IMAGES, "I_TIFFNAME, I_VER, I_BLATT", Unique)
INDEX(IMAGES, "I_IMAGES, I_PVER", Plain)
INDEX(IMAGES, "I_TIFFNAME, I_VER", Plain, Below(20))
END_TABLE

TABLE(POOLENTRY, "!!Bilder", NotInFilter, From(36))
FIELD(POOLENTRY, PE_IMAGES,   24, Text,          System,  KeyText)
FIELD(POOLENTRY, PE_VER,       5, Text,          System,  Version)
FIELD(POOLENTRY, PE_BEM,      50, Text,          Shown,   LongText)
FIELD(POOLENTRY, T_STAMP,      8, Text,          Fixed,   Own)
INDEX(POOLENTRY, "PE_IMAGES, PE_VER", Unique)
END_TABLE

TABLE(POOL, "!!Bilderpool", NotInFilter)
FIELD(POOL, P_IMAGES,    24, Text,          System,  KeyText)
FIELD(POOL, P_VER,        5, Text,          System,  Version)
FIELD(POOL, P_SPRACH,     3, Text,          System,  Language,      From(36))
FIELD(POOL, P_USAGE,      5, Text,          System,  RunningNumber, From(36))
FIELD(POOL, P_DATA,      10, Binary,        System,  Own)
FIELD(POOL, P_DATAWEB,   10, Binary,        System,  Own,           Below(34))
FIELD(POOL, P_WEBINFO,   50, Text,          System,  Own,           Below(34))
FIELD(POOL, P_BEM,       50, Text,          Shown,   LongText,      Below(36))
FIELD(POOL, P_IMGTYPE,    5, Text,          System,  RunningNumber, From(29))
FIELD(POOL, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(POOL, "P_IMAGES, P_VER, P_SPRACH, P_USAGE", Unique, From(36))
INDEX(POOL, "P_IMAGES, P_VER", Unique, Below(36))
END_TABLE

TABLE(LINKS, "!!Hotspotdaten", NotInFilter)
FIELD(LINKS, L_IMAGES,    24, Text,          System,  KeyText)
FIELD(LINKS, L_VER,        5, Text,          System,  Version)
FIELD(LINKS, L_LFDNR,      5, Text,          System,  RunningNumber)
FIELD(LINKS, L_SPRACH,     3, Text,          System,  Language,      From(36))
FIELD(LINKS, L_USAGE,      5, Text,          System,  RunningNumber, From(36))
FIELD(LINKS, L_KOORD_L,   10, Text,          System,  Number)
FIELD(LINKS, L_KOORD_O,   10, Text,          System,  Number)
FIELD(LINKS, L_KOORD_R,   10, Text,          System,  Number)
FIELD(LINKS, L_KOORD_U,   10, Text,          System,  Number)
FIELD(LINKS, L_ART,        1, Text,          System,  Flag)
FIELD(LINKS, L_TEXT,      10, Text,          System,  ShortText)
FIELD(LINKS, L_TEXTVER,    5, Text,          System,  Version,       From(36))
FIELD(LINKS, L_EXTINFO,   10, LongText,      System,  Own,           From(36))
FIELD(LINKS, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(LINKS, "L_IMAGES, L_VER, L_SPRACH, L_USAGE, L_LFDNR", Unique, From(36))
INDEX(LINKS, "L_IMAGES, L_VER, L_LFDNR", Unique, Below(36))
INDEX(LINKS, "L_IMAGES, L_VER, L_TEXT, L_SPRACH, L_USAGE", Plain, From(36))
INDEX(LINKS, "L_IMAGES, L_VER, L_TEXT", Plain, Below(36))
END_TABLE

TABLE(DOKU, "!!Dokumentenpool", NotInFilter)
FIELD(DOKU, D_SPRACH,     3, Text,          System,  Language)
FIELD(DOKU, D_NR,        24, Text,          System,  KeyText)
FIELD(DOKU, D_VER,        5, Text,          System,  Version,       From(32))
FIELD(DOKU, D_TITEL,     50, Text,          System,  LongText)
FIELD(DOKU, D_FILE,      50, Text,          AnyType, FileName)
FIELD(DOKU, D_NOFULTXT,   1, Boolean,       System,  Flag,          From(41))
FIELD(DOKU, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(DOKU, "D_SPRACH, D_NR, D_VER", Unique, From(32))
INDEX(DOKU, "D_SPRACH, D_NR", Unique, Below(32))
END_TABLE

TABLE(KAPITEL, "!!Dokumentenhierarchie", InFilter)
FIELD(KAPITEL, K_SPRACH,     3, Text,          System,  Language)
FIELD(KAPITEL, K_KNOTEN,    24, Text,          System,  KeyText)
FIELD(KAPITEL, K_KNVER,      5, Text,          System,  Version,       From(32))
FIELD(KAPITEL, K_LFDNR,      5, Text,          System,  RunningNumber)
FIELD(KAPITEL, K_TEXT,      50, Text,          System,  LongText)
FIELD(KAPITEL, K_NR,        24, Text,          System,  KeyText)
FIELD(KAPITEL, K_NRVER,      5, Text,          System,  Version,       From(32))
FIELD(KAPITEL, K_DSPRACH,    3, Text,          System,  Language,      From(32))
FIELD(KAPITEL, K_KAP,        1, Boolean,       System,  Flag,          From(32))
FIELD(KAPITEL, K_SEITE,     10, Text,          System,  Number)
FIELD(KAPITEL, K_VKNOTEN,   24, Text,          System,  KeyText)
FIELD(KAPITEL, K_VKNVER,     5, Text,          System,  Version,       From(32))
FIELD(KAPITEL, K_VSPRACH,    3, Text,          System,  Language,      From(32))
FIELD(KAPITEL, K_FETT,       1, Boolean,       System,  Flag)
FIELD(KAPITEL, K_EXTVIEW,    1, Boolean,       Fixed,   Flag,          From(31))
FIELD(KAPITEL, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(KAPITEL, "K_SPRACH, K_KNOTEN, K_KNVER, K_LFDNR", Unique, From(32))
INDEX(KAPITEL, "K_SPRACH, K_KNOTEN, K_LFDNR", Unique, Below(32))
INDEX(KAPITEL, "K_SPRACH, K_KNOTEN", Plain, Below(20))
INDEX(KAPITEL, "K_DSPRACH, K_NR, K_NRVER", Plain, From(32))
INDEX(KAPITEL, "K_SPRACH, K_NR", Plain, Below(32))
INDEX(KAPITEL, "K_VSPRACH, K_VKNOTEN, K_VKNVER", Plain, From(32))
INDEX(KAPITEL, "K_SPRACH, K_VKNOTEN", Plain, Below(32))
END_TABLE

TABLE(DOKULINK, "!!Dokumentenverlinkung", InFilter)
FIELD(DOKULINK, D_KVARI,     24, Text,          System,  KeyText)
FIELD(DOKULINK, D_KVER,       5, Text,          System,  Version)
FIELD(DOKULINK, D_MATNR,     24, Text,          System,  KeyText,       From(27))
FIELD(DOKULINK, D_MVER,       5, Text,          System,  Version,       From(27))
FIELD(DOKULINK, D_KLFDNR,     5, Text,          System,  RunningNumber, Below(27))
FIELD(DOKULINK, D_SPRACH,     3, Text,          System,  Language)
FIELD(DOKULINK, D_KNOTEN,    24, Text,          System,  KeyText)
FIELD(DOKULINK, D_KNVER,      5, Text,          System,  Version,       From(32))
FIELD(DOKULINK, D_LFDNR,      5, Text,          System,  RunningNumber)
FIELD(DOKULINK, D_TEXT,      50, Text,          System,  LongText)
FIELD(DOKULINK, D_NR,        24, Text,          System,  KeyText)
FIELD(DOKULINK, D_VER,        5, Text,          System,  Version,       From(32))
FIELD(DOKULINK, D_DSPRACH,    3, Text,          System,  Language,      From(32))
FIELD(DOKULINK, D_SEITE,     10, Text,          System,  Number)
FIELD(DOKULINK, D_VKNOTEN,   24, Text,          System,  KeyText)
FIELD(DOKULINK, D_VKNVER,     5, Text,          System,  Version,       From(32))
FIELD(DOKULINK, D_VSPRACH,    3, Text,          System,  Language,      From(32))
FIELD(DOKULINK, D_KAP,        1, Text,          System,  Flag,          From(32))
FIELD(DOKULINK, D_EXTVIEW,    1, Boolean,       Fixed,   Flag,          From(31))
FIELD(DOKULINK, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(DOKULINK, "D_KVARI, D_KVER, D_MATNR, D_MVER, D_SPRACH, D_KNOTEN, D_KNVER, D_LFDNR", Unique, From(32))
INDEX(DOKULINK, "D_KVARI, D_KVER, D_MATNR, D_MVER, D_VSPRACH, D_VKNOTEN, D_VKNVER", Plain, From(32))
INDEX(DOKULINK, "D_MATNR, D_MVER", Plain, From(32))
INDEX(DOKULINK, "D_KVARI, D_KVER, D_MATNR, D_MVER, D_SPRACH, D_KNOTEN, D_LFDNR", Unique, Between(27, 32))
INDEX(DOKULINK, "D_KVARI, D_KVER, D_MATNR, D_MVER, D_SPRACH, D_VKNOTEN", Plain, Between(27, 32))
INDEX(DOKULINK, "D_KVARI, D_KVER, D_KLFDNR, D_SPRACH, D_KNOTEN, D_LFDNR", Unique, Below(27))
INDEX(DOKULINK, "D_KVARI, D_KVER, D_KLFDNR, D_SPRACH, D_KNOTEN", Plain, Below(20))
INDEX(DOKULINK, "D_KVARI, D_KVER, D_KLFDNR, D_SPRACH, D_VKNOTEN", Plain, Below(27))
END_TABLE

TABLE(VOLLTEXT, "!!Volltextindex", NotInFilter)
FIELD(VOLLTEXT, V_KEY,        6, Text,          Fixed,   Own)
FIELD(VOLLTEXT, V_DATA,      10, Binary,        Fixed,   Own)
FIELD(VOLLTEXT, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(VOLLTEXT, "V_KEY", Unique)
END_TABLE

TABLE(NOTIZ, "!!Notizen", NotInFilter)
FIELD(NOTIZ, N_SPRACH,     3, Text,          System,  Language)
FIELD(NOTIZ, N_TYP,        1, Text,          System,  Flag)
FIELD(NOTIZ, N_STATUS,     1, Text,          System,  Flag,          From(25))
FIELD(NOTIZ, N_KVARI,     24, Text,          System,  KeyText)
FIELD(NOTIZ, N_KVER,      10, Text,          System,  ShortText)
FIELD(NOTIZ, N_DVER,       5, Text,          System,  Version,       From(32))
FIELD(NOTIZ, N_KLFDNR,     5, Text,          System,  RunningNumber)
FIELD(NOTIZ, N_LFDNR,      5, Text,          System,  RunningNumber)
FIELD(NOTIZ, N_TITEL,     50, Text,          System,  LongText)
FIELD(NOTIZ, N_TEXT,      50, Text,          AnyType, LongText)
FIELD(NOTIZ, N_CATEGORY,  50, Text,          System,  LongText,      From(37))
FIELD(NOTIZ, N_ATTACH,    10, Binary,        System,  Own,           From(28))
FIELD(NOTIZ, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(NOTIZ, "N_SPRACH, N_TYP, N_KVARI, N_KVER, N_DVER, N_KLFDNR, N_LFDNR", Unique, From(32))
INDEX(NOTIZ, "N_SPRACH, N_TYP, N_KVARI, N_KVER, N_KLFDNR, N_LFDNR", Unique, Below(32))
INDEX(NOTIZ, "N_SPRACH, N_TYP, N_KVARI, N_KVER, N_KLFDNR", Plain, Below(20))
END_TABLE

TABLE(BEST_H, "!!Bestellangaben", NotInFilter)
FIELD(BEST_H, B_SATZID,     5, Text,          System,  RunningNumber)
FIELD(BEST_H, B_USER,      50, Text,          System,  LongText,      From(26))
FIELD(BEST_H, B_BDATUM,    50, Text,          System,  LongText,      From(26))
FIELDS(BEST_H, B_EMPF,     50, Text,          System,  LongText)
FIELDS(BEST_H, B_ABS,      50, Text,          System,  LongText)
FIELDS(BEST_H, B_RECH,     50, Text,          System,  LongText,      From(26))
FIELDS(BEST_H, B_LIEF,     50, Text,          System,  LongText,      From(26))
FIELD(BEST_H, B_DATUM,     50, Text,          System,  LongText)
FIELD(BEST_H, B_BETREFF,   50, Text,          System,  LongText)
FIELD(BEST_H, B_ART,       50, Text,          System,  LongText)
FIELD(BEST_H, B_VERSAND,   50, Text,          System,  LongText)
FIELD(BEST_H, B_BEMERK,    50, Text,          System,  LongText)
FIELD(BEST_H, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(BEST_H, "B_USER, B_SATZID", Unique, From(26))
INDEX(BEST_H, "B_SATZID", Unique, Below(26))
END_TABLE

TABLE(BESTELL, "!!Bestellpositionen", NotInFilter)
FIELD(BESTELL, B_SATZID,     5, Text,          System,  RunningNumber)
FIELD(BESTELL, B_USER,      50, Text,          System,  LongText,      From(26))
FIELD(BESTELL, B_LFDNR,      5, Text,          System,  RunningNumber)
FIELD(BESTELL, B_KVARI,     24, Text,          System,  KeyText)
FIELD(BESTELL, B_KVER,       5, Text,          System,  Version)
FIELD(BESTELL, B_KLFDNR,     5, Text,          System,  RunningNumber)
FIELD(BESTELL, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
FIELDS(BESTELL, B_FELD,     50, Text,          System,  LongText)
INDEX(BESTELL, "B_USER, B_SATZID, B_LFDNR", Unique, From(26))
INDEX(BESTELL, "B_SATZID, B_LFDNR", Unique, Below(26))
INDEX(BESTELL, "B_SATZID", Plain, Below(20))
END_TABLE

TABLE(PREISE, "!!Preisdaten", InFilter)
FIELD(PREISE, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
FIELD(PREISE, P_MATNR,     24, Text,          System,  KeyText)
FIELD(PREISE, P_MVER,       5, Text,          System,  Version)
FIELD(PREISE, P_WKZ,       10, Text,          System,  ShortText)
FIELD(PREISE, P_PREIS,     24, Price,         System,  KeyText)
FIELD(PREISE, P_IDKEY,     10, Text,          Fixed,   Own,           From(31))
INDEX(PREISE, "P_MATNR, P_MVER, P_WKZ", Unique, Between(20, 31))
INDEX(PREISE, "P_MATNR, P_MVER, P_WKZ, P_IDKEY", Unique, From(31))
INDEX(PREISE, "P_MATNR, P_MVER", Unique, Below(20))
END_TABLE

TABLE(HISTORY, "!!Bauteilhistorie", NotInFilter)
FIELD(HISTORY, H_MATNR_A,   24, Text,          System,  KeyText)
FIELD(HISTORY, H_MVER_A,     5, Text,          System,  Version)
FIELD(HISTORY, H_MATNR_N,   24, Text,          System,  KeyText)
FIELD(HISTORY, H_MVER_N,     5, Text,          System,  Version)
FIELD(HISTORY, H_BESTFLAG,   1, Boolean,       Fixed,   Flag,          From(36))
FIELD(HISTORY, H_MENGE,     10, Text,          System,  Number,        From(36))
FIELD(HISTORY, H_BACKFLAG,   1, Boolean,       Fixed,   Flag,          From(37))
FIELD(HISTORY, H_TYPE,       1, Text,          System,  Flag,          From(37))
FIELD(HISTORY, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(HISTORY, "H_MATNR_A, H_MVER_A, H_MATNR_N, H_MVER_N", Unique)
INDEX(HISTORY, "H_MATNR_N, H_MVER_N", Plain)
INDEX(HISTORY, "H_MATNR_A, H_MVER_A", Plain, Below(20))
END_TABLE

TABLE(BAUGRUPPEN, "!!interne i-ARV-Tabelle", NotInFilter)
FIELD(BAUGRUPPEN, B_VARI_TOP,  24, Text,          System,  KeyText)
FIELD(BAUGRUPPEN, B_VER_TOP,    5, Text,          System,  Version)
FIELD(BAUGRUPPEN, B_VARI,      24, Text,          System,  KeyText)
FIELD(BAUGRUPPEN, B_VER,        5, Text,          System,  Version)
FIELD(BAUGRUPPEN, B_SESSION,  100, Text,          System,  Own)
FIELD(BAUGRUPPEN, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(BAUGRUPPEN, "B_VARI_TOP, B_VER_TOP, B_VARI, B_VER, B_SESSION", UniqueOnServers)
END_TABLE

TABLE(WEBPOOL, "!!interne i-ARV-Tabelle WEBPOOL", NotInFilter, From(34))
FIELD(WEBPOOL, WP_IMAGES,   24, Text,          System,  KeyText)
FIELD(WEBPOOL, WP_VER,       5, Text,          System,  Version)
FIELD(WEBPOOL, WP_SPRACH,    3, Text,          System,  Language,      From(36))
FIELD(WEBPOOL, WP_USAGE,     5, Text,          System,  RunningNumber, From(36))
FIELD(WEBPOOL, WP_TYPE,     30, Text,          System,  Own,           From(35))
FIELD(WEBPOOL, WP_DATAWEB,  10, Binary,        System,  Own)
FIELD(WEBPOOL, WP_WEBINFO,  50, Text,          System,  Own)
FIELD(WEBPOOL, T_STAMP,      8, Text,          Fixed,   Own,           From(35))
INDEX(WEBPOOL, "WP_IMAGES, WP_VER", Unique, Below(35))
INDEX(WEBPOOL, "WP_IMAGES, WP_VER, WP_TYPE", Unique, Between(35, 36))
INDEX(WEBPOOL, "WP_IMAGES, WP_VER, WP_SPRACH, WP_USAGE, WP_TYPE", Unique, From(36))
END_TABLE

TABLE(STRUKT, "!!Katalogstruktur", InFilter, From(23))
FIELD(STRUKT, S_KNOTEN,    24, Text,          System,  KeyText)
FIELD(STRUKT, S_VER,        5, Text,          System,  Version)
FIELD(STRUKT, S_LFDNR,      5, Text,          System,  RunningNumber)
FIELD(STRUKT, S_VKNOTEN,   24, Text,          System,  KeyText)
FIELD(STRUKT, S_VVER,       5, Text,          System,  Version)
FIELD(STRUKT, S_TEXT,      24, MultiLanguage, Shown,   KeyText)
FIELD(STRUKT, S_TYP,        1, Text,          System,  Flag)
FIELD(STRUKT, S_ICON,      24, Text,          System,  KeyText)
FIELD(STRUKT, S_KVARI,     24, Text,          System,  KeyText)
FIELD(STRUKT, S_KVER,       5, Text,          System,  Version)
FIELD(STRUKT, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(STRUKT, "S_KNOTEN, S_VER, S_LFDNR", Unique)
INDEX(STRUKT, "S_VKNOTEN, S_VVER", Plain)
END_TABLE

TABLE(ICONS, "!!Zusatzgrafiken", NotInFilter, From(23))
FIELD(ICONS, I_ICON,      50, Text,          System,  FileName)
FIELD(ICONS, I_DATA,      10, Binary,        System,  Own)
FIELD(ICONS, I_INETDATA,  10, Binary,        System,  Own)
FIELD(ICONS, I_HINT,      24, MultiLanguage, Shown,   KeyText,       From(39))
FIELD(ICONS, T_STAMP,      8, Text,          Fixed,   Own,           From(25))
INDEX(ICONS, "I_ICON", Unique)
END_TABLE

TABLE(ENUM, "!!Aufzählung", NotInFilter, From(40))
FIELD(ENUM, E_NAME,      24, Text,          System,  KeyText)
FIELD(ENUM, E_TOKEN,      8, Text,          System,  ShortText)
FIELD(ENUM, E_TEXT,      24, MultiLanguage, Shown,   KeyText)
FIELD(ENUM, E_ICONDATA,  10, Binary,        Fixed,   Own)
FIELD(ENUM, E_SHOWICON,   8, Text,          Fixed,   ShortText)
FIELD(ENUM, T_STAMP,      8, Text,          Fixed,   Own)
INDEX(ENUM, "E_NAME, E_TOKEN", Unique)
END_TABLE

TABLE(ENUMLINK, "!!Aufzählungslinks", NotInFilter, From(40))
FIELD(ENUMLINK, E_FELD,      24, Text,          Fixed,   KeyText)
FIELD(ENUMLINK, E_VALUE,     24, Text,          Fixed,   KeyText)
FIELD(ENUMLINK, E_DEFAULT,    8, Text,          Fixed,   ShortText,     From(41))
FIELD(ENUMLINK, T_STAMP,      8, Text,          Fixed,   Own)
INDEX(ENUMLINK, "E_FELD", Unique)
END_TABLE

TABLE(USERGROUP, "!!Benutzer/Gruppen", NotInFilter, From(33))
FIELD(USERGROUP, U_UGID,      38, Text,          System,  Identifier)
FIELD(USERGROUP, U_TYPE,       1, Text,          System,  Flag)
FIELD(USERGROUP, U_NAME,      50, Text,          System,  LongText)
FIELD(USERGROUP, T_STAMP,      8, Text,          Fixed,   Own)
INDEX(USERGROUP, "U_UGID", Unique)
INDEX(USERGROUP, "U_TYPE", Plain)
END_TABLE

TABLE(GROUPENTRY, "!!Gruppeneinträge", NotInFilter, From(33))
FIELD(GROUPENTRY, G_GID,       38, Text,          System,  Identifier)
FIELD(GROUPENTRY, G_UID,       38, Text,          System,  Identifier)
FIELD(GROUPENTRY, T_STAMP,      8, Text,          Fixed,   Own)
INDEX(GROUPENTRY, "G_GID, G_UID", Unique)
END_TABLE

TABLE(GROUPFUNC, "!!Funktionsfreigaben", NotInFilter, From(33))
FIELD(GROUPFUNC, F_UGID,      38, Text,          System,  Identifier)
FIELD(GROUPFUNC, F_FID,       38, Text,          System,  Identifier)
FIELD(GROUPFUNC, F_ALLOW,      1, Text,          System,  Flag)
FIELD(GROUPFUNC, T_STAMP,      8, Text,          Fixed,   Own)
INDEX(GROUPFUNC, "F_UGID, F_FID", Unique)
END_TABLE

TABLE(KEYVALUE, "!!Key-Value", NotInFilter, From(35))
FIELD(KEYVALUE, KV_KEY,      50, Text,          System,  Own)
FIELD(KEYVALUE, KV_VALUE,    50, Text,          System,  Own)
FIELD(KEYVALUE, T_STAMP,      8, Text,          Fixed,   Own)
INDEX(KEYVALUE, "KV_KEY", Unique)
END_TABLE

TABLE(CUSTPROP, "!!Eigenschaften", NotInFilter, From(38))
FIELD(CUSTPROP, C_KVARI,     24, Text,          System,  KeyText)
FIELD(CUSTPROP, C_KVER,       5, Text,          System,  Version)
FIELD(CUSTPROP, C_KLFDNR,     5, Text,          System,  RunningNumber)
FIELD(CUSTPROP, C_MATNR,     24, Text,          System,  KeyText)
FIELD(CUSTPROP, C_MVER,       5, Text,          System,  Version)
FIELD(CUSTPROP, C_KEY,        5, Text,          System,  Version)
FIELD(CUSTPROP, C_SPRACH,     3, Text,          System,  Language)
FIELD(CUSTPROP, C_TEXT,      10, LongText,      System,  Own)
FIELD(CUSTPROP, C_DATATYPE,   5, Text,          System,  RunningNumber)
FIELD(CUSTPROP, C_DATA,      10, Binary,        System,  Own)
FIELD(CUSTPROP, T_STAMP,      8, Text,          Fixed,   Own)
INDEX(CUSTPROP, "C_KVARI, C_KVER, C_KLFDNR, C_MATNR, C_MVER, C_KEY, C_SPRACH", Unique)
END_TABLE
// clang-format on

#undef TABLE
#undef FIELD
#undef FIELDS
#undef INDEX
#undef END_TABLE
