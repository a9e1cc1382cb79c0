// TEveryField: a session whose table MAT has a field of every kind, and one part, "P1".
#pragma once

#include "configuration/config_keys.h"
#include "support/test_session.h"

struct TEveryField : TTestSession
{
    // The order matters: languages and fields are configured first, then MAT is created from the
    // finished description, and only then are rows added.
    explicit TEveryField(const QString& decimalMark = ",")
    {
        config.Write(keys::DatabaseLanguages, {"DE", "EN", "FR"});
        config.Write(keys::DocumentLanguages, {"DE", "EN"});
        TArvDataBaseField price("U_PRICE", 11, TDataType::Price);
        // The system's settings are ignored, so prices look the same on every computer.
        price.typeConfig = TPriceTypeConfig{.priceUseOsSettings = false, .priceDecChar = decimalMark};
        // A copy: the new fields count only once it is written back.
        TArvDataBaseDescription description = *config.GetDataBaseDescription();
        for (const TArvDataBaseField& field : {price,
                                               {"U_TEXT", 8},
                                               {"U_FLAG", 1, TDataType::Boolean},
                                               {"U_STATE", 10, TDataType::Enumeration},
                                               {"U_SIGNS", 50, TDataType::Pictures},
                                               {"U_NOTE", 0, TDataType::LongText}})
            description.AddField(MAT, field);
        config.WriteDataBaseDescription(description);
        dbs.CreateTable(*description.FindTable(MAT));

        // Ties the field U_STATE to the enumeration "State", whose two tokens follow.
        dbs.InsertRecord(ENUMLINK,
                         MakeRecord({{ENUMLINK::E_FELD, "MAT.U_STATE"}, {ENUMLINK::E_VALUE, "State"}}));
        AddRow(ENUM, {{ENUM::E_NAME, "State"}, {ENUM::E_TOKEN, "STOCK"}}, ENUM::E_TEXT, "Ab Lager",
               "Stocked");
        AddRow(ENUM, {{ENUM::E_NAME, "State"}, {ENUM::E_TOKEN, "ORDER"}}, ENUM::E_TEXT, "Bestellt",
               "Ordered");
        AddRow(MAT, part, MAT::M_TEXTNR, "Welle", "Shaft");
    }

    // The row must exist before its texts are written, as they are stored by its key. Only German
    // and English are set; French stays without a text.
    void AddRow(const QString& table, const TArvKey& key, const QString& textField, const QString& german,
                const QString& english)
    {
        TArvMultiSprache texts;
        texts.SetText("DE", german);
        texts.SetText("EN", english);
        dbs.InsertRecord(table, MakeRecord(key));
        dbs.WriteMultiLanguageField(table, key, textField, texts);
    }

    // Gives the field as the row itself holds it, which is what an edit control gets as its value.
    QString Stored(const QString& field) { return dbs.ReadRecord(MAT, part).value().GetValue(field); }

    // Initialised before the constructor's body runs, which already uses it.
    const TArvKey part = {{MAT::M_MATNR, "P1"}, {MAT::M_VER, ""}};
};
