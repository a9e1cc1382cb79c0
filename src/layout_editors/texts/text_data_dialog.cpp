/*
 * Edits where a text comes from, on one of three pages: a fixed text, a single field, or a format
 * combined with a list of fields. The constructor works out from the property which page fits and
 * loads the text or field into it. Choosing another kind switches the page but leaves the property
 * alone. Store then reads the current page and writes the property to suit it.
 */
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "layout_editors/controls/language_text_field.h"
#include "layout_editors/texts/field_list.h"
#include "layout_editors/texts/text_dialogs.h"
#include "layouts/layout_root.h"

#include <QComboBox>
#include <QFormLayout>
#include <QStackedWidget>

namespace {

// Shares the item data with the numbers of TTextDataKind. Its bit would be 1 << 4 = 16, which
// allFieldKinds, 47 = 32 + 8 + 4 + 2 + 1, does not contain, so it collides with none of those
// kinds.
constexpr int formattedText = 4;  // beside the numbers of TTextDataKind
constexpr int fixedText = int(TTextDataKind::FixedText);

class TFormPrintPropertyDlgDataBaseField : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgDataBaseField(TPrintPropertyTextData& property);

protected:
    void Store() override;

private:
    TLanguageTextField* MakeTextField(const QString& choice, const QString& line, const QString& languages);
    void FillKinds();
    int KindOfProperty() const;
    void ShowKind();
    void TakeFormat(const TLanguageTextField& field);

    TPrintPropertyTextData& m_property;
    std::vector<TPrintPropertyTextDataField> m_fields;
    QComboBox* m_kind = Named("ComboArtX", new QComboBox);  // its items carry the kinds
    QStackedWidget* m_pages = new QStackedWidget;
    TLanguageTextField* m_text;
    TFormPrintPropertyDlgDataBaseFieldHelpDlg* m_chooser;
    QWidget* m_formatPage = new QWidget;
    TLanguageTextField* m_format;
};

TFormPrintPropertyDlgDataBaseField::TFormPrintPropertyDlgDataBaseField(TPrintPropertyTextData& property)
    : TPropertyDialog("!!Text festlegen..."),
      m_property(property),
      m_fields(property.Fields),
      m_text(MakeTextField("ComboUserLanguage1", "EditStatic", "SprachEditStatic")),
      m_chooser(new TFormPrintPropertyDlgDataBaseFieldHelpDlg(MakeFieldChooserSetup(property))),
      m_format(MakeTextField("ComboUserLanguage2", "MemoFormat", "SprachMemoFormat"))
{
    AddRows().addRow("!!Typ:", m_kind);
    Add(m_pages);
    m_chooser->SetKindVisible(false);
    auto* format = MakeTightLayout<QVBoxLayout>(m_formatPage, Scaled(16));
    format->addWidget(m_format);
    format->addWidget(new TFieldList(m_fields, MakeFieldChooserSetup(property),
                                     [](const TPrintPropertyTextDataField& field, int index) {
                                         // The numbers start at 1: the field at index 0 is listed
                                         // as "%1 :" followed by its name.
                                         return u'%' + QString::number(index + 1) + " :" + field.Name;
                                     }));
    for (QWidget* page : std::initializer_list<QWidget*>{m_text, m_chooser, m_formatPage})
        m_pages->addWidget(page);

    FillKinds();
    // A kind other than the two constants implies exactly one field, so front() below has an
    // element to return.
    const int kind = KindOfProperty();
    if (kind == fixedText)
        m_text->SetText(property.ValueType, property.Format, property.Formats);
    else if (kind == formattedText)
        m_format->SetText(property.ValueType, property.Format, property.Formats);
    else
        m_chooser->SetField(property.Fields.front());
    // The allowed kinds can lack the one the property has. It is then added, since the box would
    // otherwise have no current entry, and ShowKind and Store would read its missing data as 0.
    if (m_kind->findData(kind) < 0)
        m_kind->addItem(GetFieldKindCaption(TTextDataKind(kind)), kind);
    m_kind->setCurrentIndex(m_kind->findData(kind));
    connect(m_kind, &QComboBox::currentIndexChanged, this, &TFormPrintPropertyDlgDataBaseField::ShowKind);
    ShowKind();
}

TLanguageTextField* TFormPrintPropertyDlgDataBaseField::MakeTextField(const QString& choice,
                                                                      const QString& line,
                                                                      const QString& languages)
{
    // The setup is a temporary, but its root member is a reference, so the object it refers to
    // stays valid after this line.
    const TPrintConfigBase& root = MakeFieldChooserSetup(m_property).root;
    const bool hasChoice =
        root.HasLanguageChoice() && m_property.ValueType != TPrintPropertyTextData::runLanguage;
    auto* field =
        new TLanguageTextField(root.GetConfig(), {.languageCount = hasChoice ? root.GetLanguageCount() : 0,
                                                  .choice = choice,
                                                  .line = line,
                                                  .languages = languages});
    field->setMinimumWidth(Scaled(420));
    return field;
}

void TFormPrintPropertyDlgDataBaseField::FillKinds()
{
    m_kind->addItem(GetFieldKindCaption(TTextDataKind::FixedText), fixedText);
    for (const TTextDataKind kind : m_chooser->GetAllowedKinds())
        m_kind->addItem(GetFieldKindCaption(kind), int(kind));
    m_kind->addItem("!!Formatiertes Feld", formattedText);
}

// Older layouts may have a fixed text as their only field; it is edited as one.
int TFormPrintPropertyDlgDataBaseField::KindOfProperty() const
{
    if (m_fields.empty())
        return fixedText;
    // A lone field opens in the chooser only if there is no format and its kind is not FixedText.
    // One database field with a format, or two fields without one, open as formatted text.
    const bool isSingle = m_fields.size() == 1 && m_property.IsFormatEmpty() &&
                          m_fields.front().Kind != TTextDataKind::FixedText;
    return isSingle ? int(m_fields.front().Kind) : formattedText;
}

// The dialog is as large as the page that is shown.
void TFormPrintPropertyDlgDataBaseField::ShowKind()
{
    const int kind = m_kind->currentData().toInt();
    QWidget* page = kind == fixedText ? m_text : kind == formattedText ? m_formatPage : m_chooser;
    if (page == m_chooser)
        m_chooser->SetKind(TTextDataKind(kind));
    for (int i = 0; i < m_pages->count(); ++i) {
        // A stacked widget asks for the room of its largest page, but pages with the Ignored
        // policy do not count, so the hidden ones are left out.
        const auto policy = m_pages->widget(i) == page ? QSizePolicy::Preferred : QSizePolicy::Ignored;
        m_pages->widget(i)->setSizePolicy(policy, policy);
    }
    m_pages->setCurrentWidget(page);
}

void TFormPrintPropertyDlgDataBaseField::TakeFormat(const TLanguageTextField& field)
{
    const int choice = field.GetChoice();
    // Clear runs only when the choice changes, and before the new type is set. IsLanguageNeutral
    // is asked last, so the new type decides which member receives the text.
    if (choice != m_property.ValueType)
        m_property.Clear();
    m_property.SetValueType(choice);
    if (m_property.IsLanguageNeutral())
        m_property.Format = field.GetNeutralText();
    else
        m_property.Formats = field.GetTexts();
}

void TFormPrintPropertyDlgDataBaseField::Store()
{
    const int kind = m_kind->currentData().toInt();
    if (kind == fixedText) {
        TakeFormat(*m_text);
        m_property.Fields.clear();
    } else if (kind == formattedText) {
        TakeFormat(*m_format);
        // Set after TakeFormat, which may call Clear, so the property ends up with the dialog's
        // fields in either case.
        m_property.Fields = m_fields;
    } else {
        // KindOfProperty recognises a single field by its empty format; with a format left over,
        // the dialog would reopen on the formatted page.
        if (!m_property.IsFormatEmpty())
            m_property.Clear();
        m_property.Fields = {m_chooser->GetField()};
    }
}

}  // namespace

TPropertyDialogPtr MakeTextDataDialog(TPrintPropertyTextData& text)
{
    return std::make_unique<TFormPrintPropertyDlgDataBaseField>(text);
}
