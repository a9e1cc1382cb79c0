/*
 * Gives callers one free function for each question or order to a field editor, so that they can
 * hold a bare QObject pointer and skip the type test themselves. Getters go through Ask, which
 * hands back a fallback when the object is null or of another class. Setters go through Tell,
 * which then does nothing. No state is kept here, so the result of a call depends on the editor
 * alone. A failed call is silent, and a caller who must know has to test the pointer.
 */
#include "editing/edit_control_functions.h"

namespace {

// TResult is deduced from the fallback as well as returned, so the type of the third argument
// fixes the type of the answer.
template <typename TMethod, typename TResult>
TResult Ask(const QObject* object, TMethod method, TResult otherwise)
{
    // qobject_cast yields null both for a null pointer and for an object of another class, so one
    // test covers both.
    const auto* editor = qobject_cast<const TNqEditControl*>(object);
    // The conversion to TResult gives both branches of the conditional the same type, even where
    // the getter returns something that merely converts to it.
    return editor ? TResult((editor->*method)()) : otherwise;
}

// The arguments are taken as lvalue references and passed on uncopied. Named parameters bind to
// them, const or not, but a temporary or a literal would not compile.
template <typename TMethod, typename... TArguments>
void Tell(QObject* object, TMethod method, TArguments&... arguments)
{
    if (auto* editor = qobject_cast<TNqEditControl*>(object))
        (editor->*method)(arguments...);
}

}  // namespace

QString GetEditControlValue(const QObject* editor)
{
    return Ask(editor, &TNqEditControl::GetValue, QString());
}

QString GetEditControlDbValue(const QObject* editor)
{
    return Ask(editor, &TNqEditControl::GetDisplayValue, QString());
}

const TArvMultiSprache* GetEditControlTexts(const QObject* editor)
{
    // The cast is needed: from a bare nullptr, TResult would be deduced as std::nullptr_t, to
    // which the getter's pointer cannot be converted.
    return Ask(editor, &TNqEditControl::GetTexts, static_cast<const TArvMultiSprache*>(nullptr));
}

QString GetEditControlTable(const QObject* editor)
{
    return Ask(editor, &TNqEditControl::GetTable, QString());
}

QString GetEditControlField(const QObject* editor)
{
    return Ask(editor, &TNqEditControl::GetField, QString());
}

int GetEditControlLeft(const QObject* editor) { return Ask(editor, &TNqEditControl::GetLeft, 0); }

int GetEditControlTop(const QObject* editor) { return Ask(editor, &TNqEditControl::GetTop, 0); }

int GetEditControlWidth(const QObject* editor) { return Ask(editor, &TNqEditControl::GetWidth, 0); }

int GetEditControlHeight(const QObject* editor) { return Ask(editor, &TNqEditControl::GetHeight, 0); }

// The fallback is true, so code that asks before it writes treats a missing editor as one that
// takes no input.
bool IsEditControlReadOnly(const QObject* editor) { return Ask(editor, &TNqEditControl::IsReadOnly, true); }

bool IsEditControlEnabled(const QObject* editor) { return Ask(editor, &TNqEditControl::IsEnabled, true); }

bool IsEditControlVisible(const QObject* editor) { return Ask(editor, &TNqEditControl::IsVisible, false); }

bool IsEditControlValueValid(const QObject* editor)
{
    return Ask(editor, &TNqEditControl::IsValueValid, false);
}

// An empty optional tells a missing editor apart from one with a default font, which a plain QFont
// could not.
std::optional<QFont> GetEditControlFont(const QObject* editor)
{
    return Ask(editor, &TNqEditControl::GetFont, std::optional<QFont>());
}

// The caller's pointer to the editor is not reset here; ending the editor object itself is left to
// its owner.
void FreeEditControlWidget(QObject* editor) { Tell(editor, &TNqEditControl::FreeWidget); }

void FocusEditControl(QObject* editor) { Tell(editor, &TNqEditControl::Focus); }

void SetEditControlValue(QObject* editor, const QString& value)
{
    Tell(editor, &TNqEditControl::SetValue, value);
}

void SetEditControlTexts(QObject* editor, const TArvMultiSprache& texts)
{
    Tell(editor, &TNqEditControl::SetTexts, texts);
}

void SetEditControlLanguage(QObject* editor, const QString& language)
{
    Tell(editor, &TNqEditControl::SetLanguage, language);
}

void SetEditControlReadOnly(QObject* editor, bool isReadOnly)
{
    Tell(editor, &TNqEditControl::SetReadOnly, isReadOnly);
}

void SetEditControlEnabled(QObject* editor, bool isEnabled)
{
    Tell(editor, &TNqEditControl::SetEnabled, isEnabled);
}

void SetEditControlVisible(QObject* editor, bool isVisible)
{
    Tell(editor, &TNqEditControl::SetVisible, isVisible);
}

void SetEditControlColor(QObject* editor, const QColor& color)
{
    Tell(editor, &TNqEditControl::SetColor, color);
}

void SetEditControlParent(QObject* editor, QWidget& box) { Tell(editor, &TNqEditControl::SetParentBox, box); }

void SetEditControlLeft(QObject* editor, int left) { Tell(editor, &TNqEditControl::SetLeft, left); }

void SetEditControlTop(QObject* editor, int top) { Tell(editor, &TNqEditControl::SetTop, top); }

void SetEditControlWidth(QObject* editor, int width) { Tell(editor, &TNqEditControl::SetWidth, width); }

void SetEditControlHeight(QObject* editor, int height) { Tell(editor, &TNqEditControl::SetHeight, height); }

void FitEditControlToRect(QObject* editor, const QRect& rect)
{
    Tell(editor, &TNqEditControl::FitToRect, rect);
}

void PlaceEditControlInCell(QObject* editor, const QRect& cell, int multiLanguageHeight, int rowHeight)
{
    Tell(editor, &TNqEditControl::PlaceInCell, cell, multiLanguageHeight, rowHeight);
}

void SetEditControlOnEnter(QObject* editor, const TNqEditControl::THandler& handler)
{
    Tell(editor, &TNqEditControl::SetOnEnter, handler);
}

void SetEditControlOnExit(QObject* editor, const TNqEditControl::THandler& handler)
{
    Tell(editor, &TNqEditControl::SetOnExit, handler);
}

void SetEditControlOnChange(QObject* editor, const TNqEditControl::THandler& handler)
{
    Tell(editor, &TNqEditControl::SetOnChange, handler);
}

void SetEditControlOnKeyPress(QObject* editor, const TNqEditControl::TKeyHandler& handler)
{
    Tell(editor, &TNqEditControl::SetOnKeyPress, handler);
}
