/*
 * Links types of print properties and layout nodes to the dialogs and forms that edit them.
 * RegisterLayoutEditors hands over functions keyed by the typeid of the type they edit; nothing is
 * shown until one of these functions is called.
 */
#include "layout_editors/layout_editors.h"

#include "layout_editors/tables/table_editor.h"
#include "layout_editors/texts/text_dialogs.h"
#include "layout_editors/values/value_dialogs.h"
#include "layouts/layout_editors.h"

namespace {

template <typename TProperty>
void Register(bool (*edit)(TProperty& property))
{
    // TProperty is deduced from the function's parameter, so the typeid used as the key and the
    // target of the cast cannot differ. The cast itself is unchecked: it relies on the function
    // being called for a property of that type. The position is left unused.
    RegisterPropertyEditor(typeid(TProperty), [edit](TPrintProperty& property, const QPoint&) {
        return edit(static_cast<TProperty&>(property));
    });
}

}  // namespace

void RegisterLayoutEditors()
{
    Register(EditPrintPosition);
    Register(EditPrintOffset);
    Register(EditPrintAlign);
    Register(EditPrintFrame);
    Register(EditPrintFont);
    Register(EditPrintColor);
    Register(EditPrintFillChar);
    Register(EditPrintFlagOption);
    Register(EditPrintPageSize);
    Register(EditAutoPageSize);
    Register(EditBroschuerendruck);
    Register(EditPrintPageCounter);
    Register(EditPrintSetup);
    Register(EditPrintGraphic);
    Register(ShowTextDataEditor);
    Register(EditSortProperty);
    Register(EditContentSort);
    Register(ShowGroupingEditor);
    Register(EditModuleFilterList);
    Register(EditSheetMatching);

    RegisterNodeEditor(typeid(TPrintPropertyObject), [](TPrintConfigBaseObject& node, QWidget* parent) {
        auto* editor = new TFormPrintObjectProperties(parent);
        editor->SetPrintObject(node);
        return editor;
    });
    RegisterNodeEditor(typeid(TPrintTableObject), [](TPrintConfigBaseObject& node, QWidget* parent) {
        return new TFormPrintPropertyDlgTableConfig(static_cast<TPrintTableObject&>(node), parent);
    });
}
