// Field editors as plain objects, for windows that keep them among other things or may have none for a field.
// Given nothing, or what is no TNqEditControl, these do nothing.
#pragma once

#include "editing/edit_control.h"

#include <optional>

// By the type of the field; as a line of text; for a search.
inline std::unique_ptr<TNqEditControl> CreateEditControl(const TEditControlSetup& setup)
{
    return TNqEditControl::Create(setup);
}
inline std::unique_ptr<TNqEditControl> CreateTextEditControl(const TEditControlSetup& setup)
{
    return TNqEditControl::CreateTextOnly(setup);
}
inline std::unique_ptr<TNqEditControl> CreateEditControlOnParent(const TEditControlSetup& setup)
{
    return TNqEditControl::CreateForSearch(setup);
}
inline void FreeEditControl(std::unique_ptr<TNqEditControl>& editor) { editor.reset(); }  // its widget stays

// Without an editor: empty, 0 or false, but read-only and enabled.
QString GetEditControlValue(const QObject* editor);
QString GetEditControlDbValue(const QObject* editor);  // as it is shown
const TArvMultiSprache* GetEditControlTexts(const QObject* editor);
QString GetEditControlTable(const QObject* editor);
QString GetEditControlField(const QObject* editor);
int GetEditControlLeft(const QObject* editor);
int GetEditControlTop(const QObject* editor);
int GetEditControlWidth(const QObject* editor);
int GetEditControlHeight(const QObject* editor);
bool IsEditControlReadOnly(const QObject* editor);
bool IsEditControlEnabled(const QObject* editor);
bool IsEditControlVisible(const QObject* editor);
bool IsEditControlValueValid(const QObject* editor);
std::optional<QFont> GetEditControlFont(const QObject* editor);

void FreeEditControlWidget(QObject* editor);
void FocusEditControl(QObject* editor);
void SetEditControlValue(QObject* editor, const QString& value);
void SetEditControlTexts(QObject* editor, const TArvMultiSprache& texts);
void SetEditControlLanguage(QObject* editor, const QString& language);
void SetEditControlReadOnly(QObject* editor, bool isReadOnly);
void SetEditControlEnabled(QObject* editor, bool isEnabled);
void SetEditControlVisible(QObject* editor, bool isVisible);
void SetEditControlColor(QObject* editor, const QColor& color);
void SetEditControlParent(QObject* editor, QWidget& box);
void SetEditControlLeft(QObject* editor, int left);
void SetEditControlTop(QObject* editor, int top);
void SetEditControlWidth(QObject* editor, int width);
void SetEditControlHeight(QObject* editor, int height);
void FitEditControlToRect(QObject* editor, const QRect& rect);
void PlaceEditControlInCell(QObject* editor, const QRect& cell, int multiLanguageHeight, int rowHeight);
void SetEditControlOnEnter(QObject* editor, const TNqEditControl::THandler& handler);
void SetEditControlOnExit(QObject* editor, const TNqEditControl::THandler& handler);
void SetEditControlOnChange(QObject* editor, const TNqEditControl::THandler& handler);
void SetEditControlOnKeyPress(QObject* editor, const TNqEditControl::TKeyHandler& handler);
