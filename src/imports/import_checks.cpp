#include "imports/import_checks.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>

static QString ErrorIn(const QString& caption, const QString& text)
{
    return TranslateText("!!Fehler in") + u' ' + TranslateText(caption) + ": " + TranslateText(text);
}

TImportAction ParseImportAction(const QString& text)
{
    const QString action = TrimWide(WideUpperCase(text));
    if (action == "UPDATE")
        return TImportAction::Update;
    return action == "DELETE" ? TImportAction::Delete : TImportAction::Insert;
}

void ReportUnmappedField(QStringList& findings, const QString& caption, const QString& systemField,
                         const TExcelUmsetzListe& mapping)
{
    findings += ErrorIn(caption, "!!Das Feld") + " \"" + mapping.GetSystemFieldCaption(systemField) + "\" " +
                TranslateText("!!wurde nicht zugeordnet!");
}

void ReportDuplicateFields(QStringList& findings, const QString& caption, const QStringList& fields)
{
    findings += ErrorIn(caption, "!!Folgende Felder wurden doppelt zugeordnet");
    findings += fields;
}

void ReportFieldsNotInDatabase(QStringList& findings, const QString& caption, const QStringList& fields)
{
    findings += ErrorIn(caption, "!!Folgende Felder sind nicht in Datenbank vorhanden");
    findings += fields;
}

void ReportLanguageMissing(QStringList& findings, const QString& caption, const QString& field)
{
    findings += WideFormat(TranslateText("!!Fehler in %s: Dem Feld %s muß eine Sprache zugeordnet werden"),
                           {TranslateText(caption), field});
}

static bool CheckLanguages(const TArvConfig& config, const TExcelUmsetzListe& mapping, QStringList& findings,
                           const QString& caption)
{
    const auto description = config.GetDataBaseDescription();
    bool isFine = true;
    for (int column = 0; column < mapping.Count(); ++column) {
        const TExcelUmsetzFeld& targets = mapping.GetColumn(column);
        for (int i = 0; i < targets.TargetCount(); ++i) {
            const TArvDataBaseField* field = description->FindFieldByKey(targets.GetTarget(i));
            if (!field || !field->isMultiLanguage || !targets.GetTargetLanguage(i).isEmpty())
                continue;
            ReportLanguageMissing(findings, caption, targets.GetTarget(i));
            isFine = false;
        }
    }
    return isFine;
}

bool CheckColumnMapping(const TArvConfig& config, const TExcelUmsetzListe& mapping, QStringList& findings,
                        const QStringList& requiredFields, const QString& caption)
{
    const qsizetype before = findings.size();
    for (const QString& field : requiredFields)
        if (!mapping.IsMapped(field))
            ReportUnmappedField(findings, caption, field, mapping);
    if (const QStringList fields = mapping.GetDuplicateFields(); !fields.isEmpty())
        ReportDuplicateFields(findings, caption, fields);
    if (const QStringList fields = mapping.GetFieldsNotInDatabase(config); !fields.isEmpty())
        ReportFieldsNotInDatabase(findings, caption, fields);
    const bool namesLanguage = mapping.IsMapped(SystemField::Language);  // in a column of its own
    return (namesLanguage || CheckLanguages(config, mapping, findings, caption)) && findings.size() == before;
}

bool IsNumberIgnoringSeparators(const QString& text)
{
    return IsIntegerText(RemoveChar(RemoveChar(text, u'.'), u','));
}

static QString DescribeWrongPrice(const TArvRecord& record, const QString& price)
{
    if (record.HasField(PREISE::P_MATNR))
        return WideFormat(TranslateText("!!Preis zu Materialnummer %s = %s im falschen Zahlenformat"),
                          {record.GetValue(PREISE::P_MATNR), price});
    return WideFormat(TranslateText("!!Preis %s im falschen Zahlenformat"), {price});
}

// As in "1 284,50" and "1'284.50". Between thousands, "." and "," could also be decimal marks.
static QString WithoutThousandsMarks(const QString& price)
{
    static const QRegularExpression grouped("^-?\\d{1,3}([\\h'’]\\d{3})+([.,]\\d*)?$");
    static const QRegularExpression mark("[\\h'’]");
    return grouped.match(price).hasMatch() ? QString(price).remove(mark) : price;
}

void CheckPriceFormat(const QString& country, TArvRecord& record, const TLandCodeRecs& countries,
                      QStringList* messages, bool fillsZero, const QLocale& locale)
{
    const QString typed = record.GetValue(PREISE::P_PREIS);
    const QString number = WithoutThousandsMarks(typed);
    if (!IsNumberIgnoringSeparators(number))
        return;
    QString price = LocalizeDecimalText(number, locale);
    if (IsNumberText(price)) {
        const std::optional<double> amount = TryTextToFloatWithDot(price);
        const TCurrencyRec* entry = amount == 0 && fillsZero ? countries.FindByCode(country) : nullptr;
        if (!amount && messages)
            *messages += DescribeWrongPrice(record, typed);
        if (!amount)
            price = TranslateText("!!Zahlenformat?");
        else if (entry)
            price = entry->text;
    }
    record.SetValue(PREISE::P_PREIS, price);
}
