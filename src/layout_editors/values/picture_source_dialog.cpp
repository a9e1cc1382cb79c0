/*
 * Lets the user choose where a picture in a layout comes from: a file, a control variable, the
 * main drawing or a plug-in field. A combo box lists the sources that the layout allows, and a
 * stack shows the matching editor page. The constructor fills the editors from the property, and
 * Store writes back the chosen source with the value of its page. Plug-in fields have to be
 * collected before the sources are listed, because an empty grid removes that source.
 */
#include "configuration/config.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "interface/forms/form_building.h"
#include "interface/grid/string_grid.h"
#include "layout_editors/controls/language_text_field.h"
#include "layout_editors/controls/rows.h"
#include "layout_editors/values/value_dialogs.h"
#include "layouts/layout_root.h"

#include <QComboBox>
#include <QLineEdit>
#include <QStackedWidget>

namespace {

// Holds the property by reference, so the property must outlive the dialog. It is changed in Store
// alone.
class TFormDlgSelectPicture : public TPropertyDialog
{
public:
    TFormDlgSelectPicture(TPrintPropertyGraphic& property, const TPrintConfigBase& root);

protected:
    void Store() override;

private:
    QWidget* MakePluginPage(const TPrintConfigBase& root);
    void AddPluginFields(const TPrintConfigBase& root);
    QString ChosenPluginField() const;

    TPrintPropertyGraphic& m_property;
    QComboBox* m_source = Named("ComboArt", new QComboBox);  // its items carry the TGraphicSource
    QStackedWidget* m_pages = Named("Notebook", new QStackedWidget);
    // Created in the constructor's initialiser list, because it needs the configuration and the
    // language choice of the layout's root.
    TLanguageTextField* m_file;
    QLineEdit* m_variable = Named("EditSteuerFeld", new QLineEdit);
    TNqStringGrid* m_pluginFields = Named("TreeApiSelection", new TNqStringGrid);
};

TFormDlgSelectPicture::TFormDlgSelectPicture(TPrintPropertyGraphic& property, const TPrintConfigBase& root)
    : TPropertyDialog("!!Zeichnungswahl"),
      m_property(property),
      m_file(new TLanguageTextField(root.GetConfig(), {.isFile = true,
                                                       .fileFilter = TranslateText(property.Filter),
                                                       .languageCount = root.HasLanguageChoice() ? 3 : 0,
                                                       .choice = "ComboUserLanguage1",
                                                       .line = "Fne1",
                                                       .languages = "MultiFileName"}))
{
    m_file->setMinimumWidth(Scaled(420));
    AddRows().addRow("!!Typ:", m_source);
    Add(m_pages);

    auto* variablePage = new QWidget;
    (new QFormLayout(variablePage))->addRow("!!Feld:", m_variable);
    // MakePluginPage runs while this list is built and fills m_pluginFields, which is tested
    // further down. The cast gives the elements one common type, without which the list could not
    // be deduced.
    for (QWidget* page : {static_cast<QWidget*>(m_file), variablePage, new QWidget, MakePluginPage(root)})
        m_pages->addWidget(page);  // in the order of TGraphicSource

    // Sources may be left out, so an item's index is not its page number; the value stored with
    // the item is. With only File and Plugin offered, Plugin is item 1 but shows page 3.
    const auto addSource = [this](const QString& caption, TGraphicSource source) {
        m_source->addItem(caption, int(source));
    };
    addSource("!!Grafikdatei", TGraphicSource::File);
    if (root.GetPrintContext() == TPrintContext::Catalogue) {
        addSource("!!Wert aus Steuerdatei", TGraphicSource::Variable);
        addSource("!!Zeichnung der Hauptbaugruppe", TGraphicSource::MainDrawing);
    }
    // A stored plug-in field that is no longer offered also counts here, since MakePluginPage adds
    // a row for it. The source therefore remains selectable.
    if (!m_pluginFields->Items().isEmpty())
        addSource("!!Grafik aus Plugin", TGraphicSource::Plugin);

    // FileName means a file, a variable or a plug-in key, depending on the source. Each editor is
    // therefore filled only when its own source is the stored one.
    if (property.SourceTyp == TGraphicSource::File)
        m_file->SetText(property.UserLanguage, property.FileName, property.Files);
    if (property.SourceTyp == TGraphicSource::Variable)
        m_variable->setText(property.FileName);
    // Connected before the stored source is selected, so that the selection also switches the
    // page. For index 0 no signal comes, but the stack already shows its first page, the one for
    // files.
    connect(m_source, &QComboBox::currentIndexChanged, this,
            [this] { m_pages->setCurrentIndex(m_source->currentData().toInt()); });
    // findData gives -1 for a source that this layout does not offer; max turns it into 0, the
    // file entry.
    m_source->setCurrentIndex(std::max(0, m_source->findData(int(property.SourceTyp))));
}

QWidget* TFormDlgSelectPicture::MakePluginPage(const TPrintConfigBase& root)
{
    auto* page = new QWidget;
    auto* column = MakeTightLayout<QVBoxLayout>(page, Scaled(8));
    auto* chosen = Named("LabelApiFieldName", MakeCaption({}, TTextKind::Second));
    column->addWidget(m_pluginFields);
    column->addWidget(chosen);
    m_pluginFields->SetMultiSelect(false);
    m_pluginFields->setMinimumHeight(Scaled(8 * Measure::Row));
    // Connected before the grid is filled, so that a selection made while filling can reach the
    // caption.
    connect(m_pluginFields, &TNqStringGrid::SelectionChanged, this,
            [this, chosen] { chosen->setText(ChosenPluginField()); });
    AddPluginFields(root);
    // After filling, the selected key differs from the stored one only if no plug-in offered that
    // field. An empty stored name equals the empty result, so it adds no row.
    if (m_property.SourceTyp == TGraphicSource::Plugin && ChosenPluginField() != m_property.FileName) {
        TNqGridItem& missing = m_pluginFields->AddItem({m_property.FileName});  // its plug-in is not loaded
        missing.Data = m_property.FileName;
        m_pluginFields->SelectItem(&missing);
    }
    return page;
}

// A group of fields, which several plug-ins may share, is a top item. Each item's data is its key.
void TFormDlgSelectPicture::AddPluginFields(const TPrintConfigBase& root)
{
    // Without a plug-in manager the grid stays empty, apart from a row for a stored field that
    // MakePluginPage may add.
    TAPIPluginManager* plugins = root.GetPluginManager();
    if (!plugins)
        return;
    // Holds groups under their table name and fields under the joined key of table and field.
    QHash<QString, TNqGridItem*> items;
    for (const TPluginPrintField& field :
         plugins->FindPrintFields({int(root.GetFieldContext()), true, int(root.GetPrintContext())},
                                  root.GetConfig().GetViewerLanguage())) {
        // For a new table the lookup inserts a null pointer, and the reference lets the next step
        // fill it in place. The reference must not be used after the insertion of the field below,
        // which can rearrange the hash.
        TNqGridItem*& group = items[field.table];
        if (!group)
            group = &m_pluginFields->AddItem({field.tableCaption});
        const QString key = JoinTableField(field.table, field.field);
        // A field reported more than once gets one row, with the caption that came first.
        if (items.contains(key))
            continue;
        TNqGridItem& item = m_pluginFields->AddItem({field.fieldCaption}, group);
        item.Data = key;
        items[key] = &item;
        if (m_property.SourceTyp == TGraphicSource::Plugin && m_property.FileName == key)
            m_pluginFields->SelectItem(&item);
    }
}

// Group rows carry no data, so selecting one gives an empty string, just as having no selection
// does.
QString TFormDlgSelectPicture::ChosenPluginField() const
{
    TNqGridItem* item = m_pluginFields->GetSelectedItem();
    const QString* key = item ? item->DataAs<QString>() : nullptr;
    return key ? *key : QString();
}

void TFormDlgSelectPicture::Store()
{
    // Written first, because the switch below reads it back.
    m_property.SourceTyp = TGraphicSource(m_source->currentData().toInt());
    switch (m_property.SourceTyp) {
    case TGraphicSource::File:
        m_property.UserLanguage = m_file->GetChoice();
        // A neutral choice goes to FileName, otherwise the texts are merged into Files and
        // FileName keeps its old content. The choice has to be stored before this question is
        // asked.
        if (m_property.IsLanguageNeutral())
            m_property.FileName = m_file->GetNeutralText();
        else
            m_property.Files.MergeFrom(m_file->GetTexts());
        break;
    case TGraphicSource::Variable:
        m_property.FileName = m_variable->text();
        break;
    // The main drawing needs no further value; FileName stays as it was.
    case TGraphicSource::MainDrawing:
        break;
    case TGraphicSource::Plugin:
        m_property.FileName = ChosenPluginField();
        break;
    }
}

}  // namespace

TPropertyDialogPtr MakePictureSourceDialog(TPrintPropertyGraphic& picture)
{
    // The dialog takes the root by reference for its configuration, print context and plug-ins, so
    // a picture without an owner or root is refused before anything is built.
    TPrintConfigBase* root = picture.GetOwner() ? picture.GetOwner()->GetRoot() : nullptr;
    if (!root)
        throw std::logic_error("a picture's source can be chosen only within a layout");
    return std::make_unique<TFormDlgSelectPicture>(picture, *root);
}
