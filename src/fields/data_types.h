// The data types: they turn the stored value of a field into what people see. TDataTypePlain serves texts and
// is the base of the others; prices and yes/no values follow it here.
#pragma once

#include "configuration/type_config.h"
#include "fields/picture_references.h"
#include "pictures/bitmaps.h"

class QFont;
class TArvConfig;

struct TFieldValue
{
    QString table = {};
    QString field = {};
    QString value = {};
    TTypeConfig settings = {};  // those of another type count as none

    QString ImageSource() const { return TImageSource{table, field, value}.AsText(); }
};

struct TPaintOptions
{
    bool transparent = true;  // matters for icons from BMP files only
    bool thumbnail = false;   // at most 16 × 16
    bool onPaper = false;     // or in an export: yes/no marks are black, also where windows are dark
};

class TDataTypePlain
{
public:
    virtual ~TDataTypePlain() = default;

    static QStringList SplitValues(const QString& values);  // at "," and ";"
    static QString GetEditText(const QString& value) { return value; }
    virtual double ToFloat(const TFieldValue& value) const;  // not a number, unless it is a price

    // Texts and prices have no pictures.
    virtual TNqBitmap PaintValue(const TFieldValue&, TPaintOptions) const { return {}; }
    virtual TNqBitmaps PaintValues(const TFieldValue&, bool /*thumbnail*/) const { return {}; }

    // HTML: alone in a cell, beside other texts, and for other programs. Wrapped, it is a whole document.
    virtual QString GetCellText(const TFieldValue& value, const QString& language, bool wrap) const;
    virtual QString GetInlineText(const TFieldValue& value, const QString& language, bool wrap) const;
    virtual QString GetExportText(const TFieldValue& value, const QString& language, bool wrap,
                                  TExportFiles& files) const;
    virtual QString GetExportTextWithoutFiles(const TFieldValue& value, const QString& language,
                                              bool wrap) const;
    virtual QString GetPrintText(const TFieldValue& value, const QString& language) const;

    virtual QSize Measure(const QFont& font, const TFieldValue& value, const QString& language,
                          bool thumbnail) const;
};

// What is no price is shown as it is stored.
class TDataTypePrice : public TDataTypePlain
{
public:
    void SetConfig(const TArvConfig* config) { m_config = config; }

    // The price as a text, with its currency; empty without the settings of a price.
    QString FormatValue(const TFieldValue& value) const;
    QString PrepareForParsing(const TFieldValue& value) const;  // the same without the currency

    double ToFloat(const TFieldValue& value) const override;
    QString GetCellText(const TFieldValue& value, const QString& language, bool wrap) const override;
    QString GetInlineText(const TFieldValue& value, const QString& language, bool wrap) const override;
    QString GetExportTextWithoutFiles(const TFieldValue& value, const QString& language,
                                      bool wrap) const override;
    QString GetPrintText(const TFieldValue& value, const QString& language) const override;
    QSize Measure(const QFont& font, const TFieldValue& value, const QString& language,
                  bool thumbnail) const override;

private:
    const TPriceTypeConfig* SettingsOf(const TFieldValue& value) const;

    const TArvConfig* m_config = nullptr;
};

class TDataTypeBoolean : public TDataTypePlain
{
public:
    static bool IsTrueValue(const QString& value);  // as it is stored, or as the source of a picture has it

    TNqBitmap PaintValue(const TFieldValue& value, TPaintOptions options) const override;
    QString GetCellText(const TFieldValue& value, const QString& language, bool wrap) const override;
    QString GetInlineText(const TFieldValue& value, const QString& language, bool wrap) const override;
    QString GetExportText(const TFieldValue& value, const QString& language, bool wrap,
                          TExportFiles& files) const override;
    QString GetPrintText(const TFieldValue& value, const QString& language) const override;
    QSize Measure(const QFont& font, const TFieldValue& value, const QString& language,
                  bool thumbnail) const override;
};

// The first picture that reaches to x when they stand side by side; -1 when none does.
int IndexOfBitmapAt(const TNqBitmaps& bitmaps, int x);
