// The small dialogs for pages: their size, the drawings for which they are printed, fillers of brochures, and
// page numbers
#include "foundation/text/numbers.h"
#include "foundation/text/translation.h"
#include "interface/edits/radio_group.h"
#include "interface/forms/form_building.h"
#include "layout_editors/controls/number_field.h"
#include "layout_editors/values/value_dialogs.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>

namespace {

// Keeps no copy of the size. Entered() builds a value from the controls when one is needed, both
// after a change of the type and in Store().
class TFormPrintPropertyDlgPageSize : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgPageSize(TPrintPropertyPageSize& property);

protected:
    void Store() override { m_property.PageSize = Entered(); }

private:
    TPageSizeValue Entered() const;
    void ShowSize(const TPageSizeValue& size);

    TPrintPropertyPageSize& m_property;
    TNumberField* m_width;
    TNumberField* m_height;
    QComboBox* m_type = Named("ComboTyp", new QComboBox);
};

TFormPrintPropertyDlgPageSize::TFormPrintPropertyDlgPageSize(TPrintPropertyPageSize& property)
    : TPropertyDialog("!!Seitengröße"),
      m_property(property),
      m_width(new TNumberField("EditWidth", anyLength, UnitOf(property))),
      m_height(new TNumberField("EditHeight", anyLength, UnitOf(property)))
{
    QFormLayout& rows = AddRows();
    rows.addRow("!!Typ:", m_type);
    rows.addRow("!!Breite:", m_width);
    rows.addRow("!!Höhe:", m_height);
    m_type->addItems(PageSizeNames());
    m_type->setCurrentIndex(int(property.PageSize.GetType()));
    ShowSize(property.PageSize);
    // Connected last, because the setCurrentIndex() above would otherwise call Entered() while the
    // number fields are still unfilled. A change of the type sends the entered size through
    // TPageSizeValue and shows what comes out of it.
    connect(m_type, &QComboBox::currentIndexChanged, this, [this] { ShowSize(Entered()); });
}

TPageSizeValue TFormPrintPropertyDlgPageSize::Entered() const
{
    TPageSizeValue size;
    // The order matters. The typed numbers, rounded to whole ones, are set while the type is
    // user-defined, and the chosen type comes last, so that whatever it determines about the size
    // applies after them.
    size.SetType(TPageSizeType::UserDefined);
    size.SetWidth(RoundToNearest(m_width->GetValue()));
    size.SetHeight(RoundToNearest(m_height->GetValue()));
    // currentIndex() is -1 when nothing is selected, and the first type is taken then.
    size.SetType(TPageSizeType(std::max(0, m_type->currentIndex())));
    return size;
}

void TFormPrintPropertyDlgPageSize::ShowSize(const TPageSizeValue& size)
{
    m_width->SetValue(size.GetWidth());
    m_height->SetValue(size.GetHeight());
}

// Stores the limits as positions in DrawingSizeClasses(), not as lengths. As the captions say, a
// drawing has to be larger than the first limit, while the second one is still included.
class TFormPrintPropertyAutoPageSize : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyAutoPageSize(TPrintPropertyAutoPageSize& property)
        : TPropertyDialog("!!Seitensteuerung"),
          m_property(property)
    {
        QFormLayout& rows = AddRows();
        rows.addRow("!!Seite nur drucken, falls Zeichnung größer als", m_from);
        rows.addRow("!!und kleiner gleich", m_to);
        // Both boxes get the same entries in the same order, so the index in a box is the index of
        // the size class. A class whose long side is 0 stands for no limit and is shown as such
        // instead of by its name.
        for (QComboBox* box : {m_from, m_to})
            for (const TDrawingSizeClass& sizeClass : DrawingSizeClasses())
                box->addItem(sizeClass.longSide == 0 ? "!!Keine Angabe" : sizeClass.name);
        m_from->setCurrentIndex(property.From);
        m_to->setCurrentIndex(property.To);
    }

protected:
    void Store() override
    {
        // Without a selection the index is -1, and entry 0 is stored in its place.
        m_property.From = std::max(0, m_from->currentIndex());
        m_property.To = std::max(0, m_to->currentIndex());
    }

private:
    TPrintPropertyAutoPageSize& m_property;
    QComboBox* m_from = Named("ComboFrom", new QComboBox);
    QComboBox* m_to = Named("ComboTo", new QComboBox);
};

// The check box and the number are independent of each other. The number is stored even if the box
// is not checked, and is shown again the next time the dialog is made for this property.
class TFormPrintPropertyDlgBroschuerendruck : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgBroschuerendruck(TPrintPropertyBroschuerendruck& property)
        : TPropertyDialog("!!Broschürendruck..."),
          m_property(property)
    {
        m_active->setChecked(property.Active);
        m_pages->SetValue(property.PagesFollows);
        Add(m_active);
        AddRows().addRow("!!Folgeseiten kommen noch", m_pages);
    }

protected:
    void Store() override
    {
        m_property.Active = m_active->isChecked();
        // The field returns a number that may have decimals, while following pages are counted in
        // whole ones.
        m_property.PagesFollows = RoundToNearest(m_pages->GetValue());
    }

private:
    TPrintPropertyBroschuerendruck& m_property;
    QCheckBox* m_active =
        Named("cb_Active", new QCheckBox("!!Diese Seite ist die Füllseite für den Broschürendruck"));
    TNumberField* m_pages = new TNumberField("ed_FolgeSeiten", {.maximum = 999});
};

// The first numbers of each style, which need no translation
QStringList PageNumberSamples()
{
    // The position in this list is cast to TPageCounterStyle by the dialog below, so the order has
    // to follow that type: plain numbers first, then two styles with letters and two with Roman
    // numerals.
    QStringList samples = {"1, 2, 3, 4, ..."};
    // Asks the given function for the numbers 1 to 4, so a sample is made by the conversion itself
    // and not typed in by hand.
    const auto add = [&](const std::function<QString(int)>& textOf) {
        samples += textOf(1) + ", " + textOf(2) + ", " + textOf(3) + ", " + textOf(4) + ", ...";
    };
    add([](int number) { return ColumnLetters(number); });
    add([](int number) { return ColumnLetters(number, true); });
    add([](int number) { return IntToRoman(number); });
    add([](int number) { return IntToRoman(number, true); });
    return samples;
}

// Offers the styles as samples in a radio group, where the index of a button is the value of the
// style.
class TFormPrintPropertyDlgPageCounter : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgPageCounter(TPrintPropertyPageCounter& property)
        : TPropertyDialog("!!Seitenzähler Einstellungen ..."),
          m_property(property)
    {
        m_style->SetItems(PageNumberSamples());
        m_style->SetIndex(int(property.Style));
        m_restart->setChecked(property.Restart);
        Add(m_style);
        Add(m_restart);
    }

protected:
    void Store() override
    {
        // A negative index means that no style is selected. The property then keeps its style,
        // whereas the restart setting is written in either case.
        if (m_style->GetIndex() >= 0)
            m_property.SetStyle(TPageCounterStyle(m_style->GetIndex()));
        m_property.SetRestart(m_restart->isChecked());
    }

private:
    TPrintPropertyPageCounter& m_property;
    TRadioGroup* m_style = new TRadioGroup("RG_PageNr", "!! Seitennummerformat ", 2);
    QCheckBox* m_restart = Named("cb_newPagecounter", new QCheckBox("!!Seitenummer beginnt neu"));
};

}  // namespace

// This function and the three after it pass their property on by reference. It is written to when
// the dialog stores its values, so it must live as long as the dialog.
TPropertyDialogPtr MakePageSizeDialog(TPrintPropertyPageSize& size)
{
    return std::make_unique<TFormPrintPropertyDlgPageSize>(size);
}

TPropertyDialogPtr MakeDrawingSizesDialog(TPrintPropertyAutoPageSize& sizes)
{
    return std::make_unique<TFormPrintPropertyAutoPageSize>(sizes);
}

TPropertyDialogPtr MakeBrochureDialog(TPrintPropertyBroschuerendruck& brochure)
{
    return std::make_unique<TFormPrintPropertyDlgBroschuerendruck>(brochure);
}

TPropertyDialogPtr MakePageCounterDialog(TPrintPropertyPageCounter& counter)
{
    return std::make_unique<TFormPrintPropertyDlgPageCounter>(counter);
}
