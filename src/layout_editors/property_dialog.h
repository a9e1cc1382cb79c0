// TPropertyDialog: the base of the dialogs that edit a value of a print layout. They show the value when they
// are made and write it only when the user confirms, so that "cancel" has nothing to undo.
#pragma once

#include "frame/arv_form.h"
#include "frame/tab_key.h"
#include "layouts/layout_property.h"
#include "printing/print_geometry.h"

class QFormLayout;
class QPushButton;
class TDialogLayout;

class TPropertyDialog : public TArvForm
{
    Q_OBJECT

public:
    bool Edit() { return ShowModal() == ModalOk; }

protected:
    explicit TPropertyDialog(const QString& caption);

    virtual bool Accept() { return true; }  // false keeps the dialog open
    virtual void Store() = 0;               // what the user has entered into the value

    TDialogLayout& Layout() { return *m_layout; }
    QPushButton& OkButton() { return *m_ok; }
    void Add(QWidget* control);
    QFormLayout& AddRows();

    void closeEvent(QCloseEvent* event) override;
    void showEvent(QShowEvent* event) override;
    bool focusNextPrevChild(bool next) override { return FocusNextControl(*this, next); }

private:
    TDialogLayout* m_layout;
    QPushButton* m_ok;
};

using TPropertyDialogPtr = std::unique_ptr<TPropertyDialog>;

inline TMassSystem UnitOf(const TPrintProperty& property)
{
    return property.IsInchSystem() ? TMassSystem::Inch : TMassSystem::Centimetre;
}
