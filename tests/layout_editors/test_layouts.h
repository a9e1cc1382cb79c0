// What the tests of this library share: layouts of each kind, and a user who confirms their dialogs.
#pragma once

#include "interface/edits/float_spin_edit.h"
#include "interface/style/looks.h"
#include "layout_editors/layout_editors.h"
#include "layouts/data_text_object.h"
#include "layouts/layout_classes.h"
#include "layouts/test_layout.h"
#include "prints/catalogue/catalogue_layout.h"
#include "prints/orders/order_layout.h"
#include "prints/parts_list/parts_list_layout.h"
#include "prints/prints.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QtTest>
#include <QtWidgets>

struct TEditorSession : TTestSession
{
    TEditorSession()
    {
        RegisterPrintClasses();
        RegisterPrints();
        RegisterLayoutEditors();
        vis.Setup(config, dbs);
        for (TPrintConfigBase* layout :
             std::initializer_list<TPrintConfigBase*>{&catalogue, &partsList, &order})
            layout->SetSession(form.GetSession());
    }

    TPrintConfig catalogue;
    TPrintConfigStkListe partsList;
    TPrintConfigBestell order;
};

// Opens the property's dialog, and confirms what the function has done there.
inline bool EditAndConfirm(TPrintProperty& property, const std::function<void(QWidget& dialog)>& edit = {})
{
    TScriptedWindows windows;
    windows.Answer([edit](QWidget& dialog) {
        if (edit)
            edit(dialog);
        Click(dialog, "OKBtn");
    });
    return property.DoEdit({});
}

// The fields of a text have a chooser on two pages, of which one is shown.
template <typename TControl>
TControl& ShownControl(const QWidget& dialog, const QString& name)
{
    for (TControl* control : dialog.findChildren<TControl*>(name))
        if (control->isVisible())
            return *control;
    throw std::logic_error("no visible control " + name.toStdString());
}

inline void TypeNumber(const QWidget& dialog, const QString& name, const QString& number)
{
    auto& edit = ControlOf<QDoubleSpinBox>(dialog, name);
    edit.setFocus();
    edit.selectAll();
    QTest::keyClick(&edit, Qt::Key_Delete);
    QTest::keyClicks(&edit, number);
}

inline void ChooseItem(const QWidget& dialog, const QString& name, int index)
{
    auto& box = ControlOf<QComboBox>(dialog, name);
    box.setCurrentIndex(index);
    emit box.activated(index);
}
