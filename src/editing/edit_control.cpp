#include "editing/edit_control.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "fields/combo_edits.h"
#include "fields/price_edit.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/edits/multi_language_edit.h"
#include "interface/style/desktop.h"

#include <QCheckBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QScrollArea>

namespace {

// An open list or menu, or another window in front, is no leaving.
bool MovesBetweenControls(const QEvent& focusEvent)
{
    const Qt::FocusReason reason = static_cast<const QFocusEvent&>(focusEvent).reason();
    return reason != Qt::PopupFocusReason && reason != Qt::ActiveWindowFocusReason;
}

}  // namespace

void TNqEditControl::FreeWidget()
{
    if (QWidget* widget = std::exchange(m_widget, nullptr)) {
        widget->removeEventFilter(this);
        widget->disconnect(this);
        delete widget;
    }
}

QString TNqEditControl::GetValue() const { return m_widget ? m_getValue() : QString(); }

QString TNqEditControl::GetDisplayValue() const
{
    const bool showsCaption = WidgetAs<TNqEnumSelect>() || WidgetAs<TNqSearchBooleanSelect>();
    return showsCaption ? WidgetAs<QComboBox>()->currentText() : GetValue();
}

void TNqEditControl::SetValue(const QString& value)
{
    if (m_widget)
        m_setValue(value);
}

const TArvMultiSprache* TNqEditControl::GetTexts() const
{
    const auto* edit = WidgetAs<TNqSprachEdit>();
    return edit ? &edit->Value() : nullptr;
}

void TNqEditControl::SetTexts(const TArvMultiSprache& texts)
{
    if (auto* edit = WidgetAs<TNqSprachEdit>()) {
        TArvMultiSprache all;
        all.AddLanguages(m_setup.dbs.GetConfig().GetDatabaseLanguages());
        all.MergeFrom(texts);
        edit->AssignValue(all);
    }
}

void TNqEditControl::SetLanguage(const QString& language)
{
    if (auto* edit = WidgetAs<TNqSprachEdit>()) {
        edit->SelectLanguage(language);
    } else if (auto* list = WidgetAs<TNqEnumSelect>()) {
        const QSignalBlocker quiet(list);
        const QString token = list->GetValue();
        list->FillForField(m_setup.dbs, GetTable(), GetField(), language);
        list->SelectValue(token);
    }
}

bool TNqEditControl::IsValueValid() const
{
    const TArvMultiSprache* texts = GetTexts();
    if (!texts)
        return m_widget && m_setup.dbs.FitsFieldLength(GetValue(), GetTable(), GetField());
    return std::ranges::all_of(texts->GetLanguages(), [&](const QString& language) {
        return m_setup.dbs.FitsFieldLength(texts->GetText(language), SPRACHE, SPRACHE::S_BENENN);
    });
}

QString TNqEditControl::InputError() const
{
    const auto* price = WidgetAs<TNqPriceEdit>();
    return price ? price->InputError() : QString();
}

bool TNqEditControl::IsReadOnly() const
{
    if (const auto* line = WidgetAs<QLineEdit>())
        return line->isReadOnly();
    if (const auto* edit = WidgetAs<TNqSprachEdit>())
        return edit->IsReadOnly();
    return !IsEnabled();
}

void TNqEditControl::SetReadOnly(bool isReadOnly)
{
    if (isReadOnly == IsReadOnly())
        return;
    if (auto* line = WidgetAs<QLineEdit>())
        line->setReadOnly(isReadOnly);
    else if (auto* edit = WidgetAs<TNqSprachEdit>())
        edit->SetReadOnly(isReadOnly);
    SetEnabled(!isReadOnly);
}

void TNqEditControl::SetEnabled(bool isEnabled)
{
    if (m_widget)
        m_widget->setEnabled(isEnabled);
}

void TNqEditControl::SetVisible(bool isVisible)
{
    if (m_widget)
        m_widget->setVisible(isVisible);
}

void TNqEditControl::SetColor(const QColor& color)
{
    if (!m_widget || WidgetAs<QCheckBox>())
        return;
    QPalette colors;  // what is not set follows the window
    if (color.isValid())
        colors.setColor(QPalette::Base, color);
    m_widget->setPalette(colors);
}

QFont TNqEditControl::GetFont() const
{
    return m_widget ? m_widget->font() : GetSystemFont(TSystemFont::Caption);
}

void TNqEditControl::Focus()
{
    if (!IsEnabled() || !IsVisible())
        return;
    if (auto* line = qobject_cast<QLineEdit*>(GetTexts() ? m_widget->focusProxy() : Widget()))
        line->selectAll();  // also in a window that is not active yet
    m_widget->setFocus(Qt::TabFocusReason);
}

void TNqEditControl::SetParentBox(QWidget& box)
{
    const auto* area = qobject_cast<QScrollArea*>(&box);
    QWidget* parent = !area ? &box : area->widget() ? area->widget() : area->viewport();
    if (!m_widget || m_widget->parentWidget() == parent)
        return;
    const bool wasVisible = IsVisible();
    const QRect place = Geometry();
    m_widget->setParent(parent);
    SetGeometry(place);
    SetVisible(wasVisible);
}

void TNqEditControl::PlaceInCell(const QRect& cell, int multiLanguageHeight, int rowHeight)
{
    if (const auto* box = WidgetAs<QCheckBox>())
        SetGeometry({cell.x() + 2, cell.y(), box->sizeHint().width(), cell.height()});
    else
        FitToRect({cell.x(), cell.y(), cell.width(), GetTexts() ? multiLanguageHeight : rowHeight});
}

void TNqEditControl::SetGeometry(const QRect& rect)
{
    if (m_widget)
        m_widget->setGeometry(rect);
}

bool TNqEditControl::eventFilter(QObject*, QEvent* event)
{
    switch (event->type()) {
    case QEvent::FocusIn:
        if (m_reportsFocus && MovesBetweenControls(*event))
            DoEnter();
        return false;
    case QEvent::FocusOut:
        if (m_reportsFocus && MovesBetweenControls(*event))
            DoExit();
        return false;
    case QEvent::KeyPress:
        return m_filtersKeys && DoKeyPress(static_cast<QKeyEvent&>(*event));
    case QEvent::Wheel:  // who scrolls past a list doesn't mean to choose from it
        event->ignore();
        return WidgetAs<QComboBox>() && !m_widget->hasFocus();
    default:
        return false;
    }
}

void TNqEditControl::DoEnter()
{
    if (m_onEnter)
        m_onEnter(*this);
}

void TNqEditControl::DoExit()
{
    if (m_onExit)
        m_onExit(*this);
}

void TNqEditControl::DoChange()
{
    if (m_onChange)
        m_onChange(*this);
}

bool TNqEditControl::DoKeyPress(const QKeyEvent& event)
{
    if (event.text().size() != 1)
        return false;
    const QChar typed = event.text().front();
    if (GetForbiddenInputChars(GetTable(), GetField()).contains(typed))
        return true;
    QChar key = typed;
    const QPointer<QObject> widget = m_widget.data();  // the handler may build the window anew
    if (m_onKeyPress)
        m_onKeyPress(*this, key);
    if (widget && key != typed && !key.isNull()) {
        QKeyEvent other(QEvent::KeyPress, 0, Qt::NoModifier, key);
        widget->event(&other);
    }
    return !widget || key != typed;
}
