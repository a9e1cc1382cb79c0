// Which widget a field gets, and how its value goes in and out.
#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "editing/edit_control.h"
#include "editing/picture_field_dialog.h"
#include "fields/combo_edits.h"
#include "fields/picture_edit.h"
#include "fields/price_edit.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "frame/arv_form.h"
#include "interface/edits/memo_edit.h"
#include "interface/edits/multi_language_edit.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/control_tools.h"

#include <QCheckBox>
#include <climits>

namespace {

// Without a text, only its small square could be clicked.
class TBareCheckBox : public QCheckBox
{
protected:
    // The clickable area is a square at the left edge, as wide as the box is high. In a box of 200
    // by 24 pixels a click at x = 20 counts, and one at x = 30 does not.
    bool hitButton(const QPoint& point) const override
    {
        return QRect(0, 0, height(), height()).contains(point);
    }
};

// The languages of documents, and the like; none for other fields.
TNqComboEdit* MakeTokenList(const TEditControlSetup& setup)
{
    // Returns null when the field has no such list, which MakeWidget takes as the sign to try its
    // next kind of widget. The list has no parent yet, so the caller must pass it to UseTokenList.
    const TArvConfig& config = setup.dbs.GetConfig();
    if (setup.table == ENUM && setup.field == ENUM::E_SHOWICON) {
        auto* list = new TNqComboTokenTextEdit;
        // Values and texts are paired by position: the value "0" shows the second text, "2" the
        // fourth. Both lists must keep the same length and order.
        list->SetItems({"", "0", "1", "2"},
                       {"", "!!Text anzeigen", "!!Icon anzeigen", "!!Text und Icon anzeigen"},
                       setup.dataLanguage);
        return list;
    }
    TNqComboSprachEdit* languages = nullptr;
    // Tested before the general language check, since this field needs its own class even if the
    // description also calls it a language field.
    if (setup.table == POOL && setup.field == POOL::P_SPRACH)
        languages = new TNqComboSprachEditP_Sprach;
    else if (config.GetDataBaseDescription()->IsLanguageField(setup.table, setup.field))
        languages = new TNqComboSprachEdit;
    if (languages)
        languages->FillLanguages(config, setup.dataLanguage);
    return languages;
}

}  // namespace

// A field that the description does not know still gets an editor, a plain text line. The widget
// must exist before Finish, which uses it unchecked. If making it throws, the unique_ptr frees the
// half-built editor.
std::unique_ptr<TNqEditControl> TNqEditControl::Create(const TEditControlSetup& setup)
{
    std::unique_ptr<TNqEditControl> editor(new TNqEditControl(setup));
    const auto description = setup.dbs.GetConfig().GetDataBaseDescription();
    if (const TArvDataBaseField* field = description->FindField(setup.table, setup.field))
        editor->MakeWidget(*field);
    else
        editor->MakeTextOnly();
    editor->Finish();
    return editor;
}

// The field is not looked up, so this works the same for a field of whatever type, even one for
// which MakeWidget throws.
std::unique_ptr<TNqEditControl> TNqEditControl::CreateTextOnly(const TEditControlSetup& setup)
{
    std::unique_ptr<TNqEditControl> editor(new TNqEditControl(setup));
    editor->MakeTextOnly();
    editor->m_filtersKeys = false;
    editor->Finish();
    return editor;
}

std::unique_ptr<TNqEditControl> TNqEditControl::CreateForSearch(const TEditControlSetup& setup)
{
    const auto description = setup.dbs.GetConfig().GetDataBaseDescription();
    const TArvDataBaseField* field = description->FindField(setup.table, setup.field);
    std::unique_ptr<TNqEditControl> editor(new TNqEditControl(setup));
    // A plain check box can say just yes or no, so a search uses a list for a boolean field.
    // Fields in several languages and long texts are searched with a single line.
    if (field && field->IsBoolean())
        editor->UseTokenList(new TNqSearchBooleanSelect);
    else if (!field || field->isMultiLanguage || field->DataType() == TDataType::LongText)
        editor->MakeTextOnly();
    else
        editor->MakeWidget(*field);
    if (auto* price = editor->WidgetAs<TNqPriceEdit>())
        price->SetZeroIsEmpty();  // else every search would ask for things that cost nothing
    editor->Finish();
    return editor;
}

// The order of the tests matters, because a field can meet several of them. The data type goes
// first, then several languages, then the token lists, and the text line takes what remains. An
// enumeration in data older than firstWith::Enumerations falls through to the later tests.
void TNqEditControl::MakeWidget(const TArvDataBaseField& field)
{
    const TDataType type = field.DataType();
    const int dataVersion = m_setup.dbs.GetConfig().GetDataVersion();
    // Thrown before a widget is made, so nothing has to be cleaned up here.
    if (type == TDataType::Binary)
        throw NqException("NqEditControls: Blob Field encountered");
    if (type == TDataType::Boolean)
        MakeCheckBox();
    else if (type == TDataType::Pictures)
        MakePictureEdit();
    else if (type == TDataType::Enumeration && dataVersion >= firstWith::Enumerations)
        MakeEnumSelect();
    else if (type == TDataType::Price)
        MakePriceEdit();
    else if (field.isMultiLanguage)
        MakeLanguageTextsEdit();
    else if (TNqComboEdit* list = MakeTokenList(m_setup))
        UseTokenList(list);
    else if (type == TDataType::LongText)
        MakeMemoEdit();
    else if (IsFixedChoiceField(GetTable(), GetField()))
        MakeFixedChoiceBox(GetField() != POOL::P_USAGE);
    else
        MakeTextOnly();
}

void TNqEditControl::MakeTextOnly()
{
    auto* line = new QLineEdit;
    new TValueClicks(*line);
    UseLine(line);
}

void TNqEditControl::MakeCheckBox()
{
    auto* box = new TBareCheckBox;
    m_widget = box;
    m_getValue = [box] { return BoolToText(box->isChecked()); };
    m_setValue = [box](const QString& value) { box->setChecked(TextToBool(value)); };
    // toggled also fires when setChecked changes the state, so a value set by the program reaches
    // DoChange like a click does.
    connect(box, &QCheckBox::toggled, this, &TNqEditControl::DoChange);
}

void TNqEditControl::MakePictureEdit()
{
    auto* edit = new TNqPictureEdit;
    UseLine(edit);
    connect(edit, &TNqPictureEdit::ButtonClicked, this, &TNqEditControl::EditPictureFieldValue);
}

void TNqEditControl::EditPictureFieldValue()
{
    // Without a result from the dialog the old value stays.
    if (const auto chosen = EditPictureFieldDialog(m_setup.owner, GetTable(), GetField(), GetValue(),
                                                   m_setup.canChangeCatalogue))
        SetValue(*chosen);
}

void TNqEditControl::MakeEnumSelect()
{
    auto* list = new TNqEnumSelect(&m_setup.owner);  // which deletes it when filling fails
    // Filled before UseTokenList connects the change signal, so the filling is not reported as a
    // change by the user.
    list->FillForField(m_setup.dbs, GetTable(), GetField(), m_setup.dataLanguage);
    UseTokenList(list);
}

void TNqEditControl::MakePriceEdit()
{
    auto* edit = new TNqPriceEdit;
    edit->SetField(GetTable(), GetField(), m_setup.dbs.GetConfig());
    UseLine(edit);
    // These replace the plain text access that UseLine has just set, so they must come after it.
    m_getValue = [edit] { return edit->GetValueText(); };
    m_setValue = [edit](const QString& value) { edit->SetValueText(value); };
}

// Value in and value out differ here: the setter takes the number of a text and loads its
// languages from the database, while the getter returns the text itself in the data language.
// After setting "17", reading gives the words stored under 17, not "17".
void TNqEditControl::MakeLanguageTextsEdit()
{
    auto* edit = new TNqSprachEdit(TNqSprachEditorType::MemoCtrl);
    m_widget = edit;
    m_reportsFocus = m_filtersKeys = false;
    SetTexts({});
    edit->SelectLanguage(m_setup.dataLanguage);
    m_getValue = [this, edit] { return edit->GetLanguageText(m_setup.dataLanguage); };
    m_setValue = [this](const QString& number) {
        // An empty number clears all languages without asking the database.
        SetTexts(number.isEmpty() ? TArvMultiSprache()
                                  : m_setup.dbs.LoadTexts(JoinTableField(GetTable(), GetField()), number));
    };
    // Connected last, so that emptying the texts and selecting the language above do not count as
    // changes.
    connect(edit, &TNqSprachEdit::OnChange, this, &TNqEditControl::DoChange);
}

void TNqEditControl::MakeMemoEdit()
{
    auto* edit = new TNqMemoEdit;
    UseLine(edit);
    // Set after UseLine, which leaves both flags alone but installs getters and setters that the
    // next lines replace.
    m_reportsFocus = m_filtersKeys = false;
    m_getValue = [edit] { return edit->GetText(); };
    m_setValue = [edit](const QString& value) {
        edit->SetText(value);
        edit->setCursorPosition(0);
    };
}

// Where the user can only choose, a value that is not in the list shows as its placeholder, and stays.
void TNqEditControl::MakeFixedChoiceBox(bool isEditable)
{
    auto* list = new QComboBox;
    // Adding the first item to an empty box selects it and emits a signal; UseList connects
    // afterwards, so DoChange does not see it.
    list->addItems(FillFixedChoiceItems(m_setup.dbs, GetTable(), GetField()));
    UseList(list);
    if (isEditable) {
        list->setEditable(true);
        // Typed text stays a value of this field and does not join the list; without a completer
        // it is not completed to an item either.
        list->setInsertPolicy(QComboBox::NoInsert);
        list->setCompleter(nullptr);
    }
    // With the items "" and "3D" in a box that is not editable, setting "2D" finds no index, so
    // "2D" becomes the placeholder and is read back from there. Once the user picks "3D", the
    // index is 1 and the current text counts.
    m_getValue = [list] {
        return list->isEditable() || list->currentIndex() >= 0 ? list->currentText()
                                                               : list->placeholderText();
    };
    m_setValue = [list](const QString& value) {
        const int index = list->findText(value);
        // Set before the index, whose change can call DoChange, so that a reader at that moment
        // already gets the new value.
        list->setPlaceholderText(index < 0 ? value : QString());
        list->setCurrentIndex(index);
        // In an editable box an index of -1 clears the line, so an unlisted value must be written
        // after it. A box that is not editable ignores this call.
        list->setEditText(value);
    };
}

void TNqEditControl::UseLine(QLineEdit* line)
{
    m_widget = line;
    // QLineEdit otherwise cuts texts at 32767 characters.
    line->setMaxLength(INT_MAX);
    m_getValue = [line] { return GetLineText(*line); };
    m_setValue = [line](const QString& value) {
        line->setText(value);
        // setText leaves the cursor at the end, which would show the tail of a long text instead
        // of its start.
        line->setCursorPosition(0);
    };
    connect(line, &QLineEdit::textChanged, this, &TNqEditControl::DoChange);
}

void TNqEditControl::UseTokenList(TNqComboEdit* list)
{
    UseList(list);
    // The value is the token behind the chosen entry, not the text on show.
    m_getValue = [list] { return list->GetValue(); };
    m_setValue = [list](const QString& value) { list->SetValue(value); };
}

void TNqEditControl::UseList(QComboBox* list)
{
    m_widget = list;
    // A combo box by default also takes the focus from the mouse wheel; this limits it to Tab and
    // clicks.
    list->setFocusPolicy(Qt::StrongFocus);
    connect(list, &QComboBox::currentTextChanged, this, &TNqEditControl::DoChange);
}

void TNqEditControl::Finish()
{
    m_widget->setObjectName(GetField());
    // Most widgets are made without a parent and would open as windows of their own. From here on
    // the parent deletes the widget. setParent also hides it, hence the show at the end.
    m_widget->setParent(m_setup.parent ? m_setup.parent : &m_setup.owner);
    m_widget->installEventFilter(this);
    // Translated before the value goes in, so that the field's content is not in the widget at
    // that time.
    TranslateComponent(m_widget);
    SetValue(m_setup.value);
    m_widget->show();
}

bool IsFixedChoiceField(const QString& table, const QString& field)
{
    return (table == KATALOG && field == KATALOG::K_EBENE) || (table == ENUM && field == ENUM::E_SHOWICON) ||
           (table == POOL && (field == POOL::P_SPRACH || field == POOL::P_USAGE));
}

QStringList FillFixedChoiceItems(const TArvDbs& dbs, const QString& table, const QString& field)
{
    if (!IsFixedChoiceField(table, field))
        return {};
    QStringList items;
    // The guard above has settled the table, so the field name is enough from here on; the last
    // branch is ENUM::E_SHOWICON.
    if (field == KATALOG::K_EBENE)
        items = dbs.GetConfig().GetPartsListLevelNames();
    else if (field == POOL::P_USAGE)
        items = {"", "3D"};
    else if (field == POOL::P_SPRACH)
        items = QStringList("--") + dbs.GetConfig().GetDatabaseLanguages();
    else
        items = {"0", "1", "2"};
    // Level names or languages may repeat; "--", "de", "en", "de" becomes "--", "de", "en".
    items.removeDuplicates();
    return items;
}
