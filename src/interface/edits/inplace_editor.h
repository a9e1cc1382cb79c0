// TNqTreeInplaceEditor: lets the user change one cell of a grid in its place. Below are the plain editors.
#pragma once

#include "foundation/text/multi_language_text.h"
#include "interface/edits/float_spin_edit.h"
#include "interface/edits/typed_numbers.h"

#include <QStringList>
#include <climits>
#include <functional>
#include <memory>

class QKeyEvent;
class QWidget;

// The grid makes a new editor for every edit, with the cell's value and a function that takes the new one.
class TNqTreeInplaceEditor
{
public:
    virtual ~TNqTreeInplaceEditor() = default;

    // The control with the value in it. None when there is nothing to enter: TakeValue follows at once.
    virtual QWidget* MakeControl(QWidget* parent) = 0;
    virtual void EditorChosen() {}  // the control stands in the cell and has the focus

    // Hands on the value, if the user changed it. False: it was refused, and the user goes on editing.
    virtual bool TakeValue() = 0;

    std::function<void()> Leave;  // set by the grid, for controls that see when the user is done
    bool isByMouse = false;       // set by the grid: a click has opened it

    // Whether the control has a use for this arrow or page key. If not, the key moves on to the next cell.
    virtual bool UsesKey(const QKeyEvent& key) const = 0;
};

using TInplaceEditor = std::unique_ptr<TNqTreeInplaceEditor>;

// The functions that take a value return false to refuse it.
TInplaceEditor MakeTextEditor(const QString& text, const std::function<bool(const QString&)>& take,
                              int maximumLength = INT_MAX);
// The refusal is what it says to a number out of range, and to what is none; without it, which numbers it
// takes.
TInplaceEditor MakeNumberEditor(double number, const std::function<bool(double)>& take,
                                const TNumberRange& range, const TUnitCheck& isUnit,
                                const QString& refusal = {});
TInplaceEditor MakeListEditor(const QStringList& choices, int choice, const std::function<bool(int)>& take);
TInplaceEditor MakeCheckBoxEditor(bool isChecked, const std::function<bool(bool)>& take);  // turns it at once
// Begins with the given language, if the value has it.
TInplaceEditor MakeLanguageEditor(const TArvMultiSprache& value,
                                  const std::function<bool(const TArvMultiSprache&)>& take,
                                  const QString& language = {});
