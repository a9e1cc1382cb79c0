/*
 * Keeps a window's field editors and labels in one list, finds them by number or address, and
 * frees them.
 */
#include "editing/edit_controls.h"

#include "editing/edit_control_functions.h"

#include <algorithm>

int TEditControls::Add(TEditControl entry)
{
    m_entries.push_back(std::move(entry));
    return Count() - 1;
}

void TEditControls::FreeControls()
{
    // The list is emptied first, so code run by these deletions finds no half-freed entries. A
    // label already deleted reads as null.
    for (const TEditControl& entry : std::exchange(m_entries, {})) {
        delete entry.label.data();
        FreeEditControlWidget(entry.editor.get());
    }
}

TNqEditControl* TEditControls::FindEditor(int id) const
{
    const auto found = std::ranges::find(m_entries, id, &TEditControl::id);
    return found == end() ? nullptr : found->editor.get();
}

int TEditControls::IndexOfEditor(const QObject* editor) const
{
    const auto found = std::ranges::find_if(
        m_entries, [&](const TEditControl& entry) { return entry.editor.get() == editor; });
    return found == end() ? -1 : int(found - begin());
}
