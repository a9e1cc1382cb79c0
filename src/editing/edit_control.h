// TNqEditControl: the editor of one field of a table. It makes the widget that suits the field, and gives and
// takes the value as the text that is stored.
#pragma once

#include <QColor>
#include <QPointer>
#include <QWidget>
#include <functional>
#include <memory>

class QComboBox;
class QLineEdit;
class TArvDataBaseField;
class TArvDbs;
class TArvForm;
class TArvMultiSprache;
class TNqComboEdit;

struct TEditControlSetup
{
    TArvForm& owner;
    TArvDbs& dbs;
    QWidget* parent;  // none: the owner
    QString value;    // of a text in several languages, its number
    QString displayLanguage;
    QString dataLanguage;
    QString field;
    QString table;
    bool canChangeCatalogue = false;  // by the dialogs that the widget opens, beside the value itself
};

// The widget belongs to its parent and outlives the editor. Without it, the editor changes nothing and has no
// value.
//
// Implemented in a file a duty: edit_control.cpp, edit_control_widgets.cpp.
class TNqEditControl : public QObject
{
    Q_OBJECT

public:
    using THandler = std::function<void(TNqEditControl& sender)>;
    // The handler may put another character in the key's place; the null character drops it.
    using TKeyHandler = std::function<void(TNqEditControl& sender, QChar& key)>;

    // A field that the description lacks gets a line of text. A binary one is an NqException.
    static std::unique_ptr<TNqEditControl> Create(const TEditControlSetup& setup);
    static std::unique_ptr<TNqEditControl> CreateTextOnly(const TEditControlSetup& setup);
    // A yes/no field and a price may also be left open, and all texts are typed in one line.
    static std::unique_ptr<TNqEditControl> CreateForSearch(const TEditControlSetup& setup);

    QWidget* Widget() const { return m_widget; }  // for layouts
    void FreeWidget();
    const QString& GetTable() const { return m_setup.table; }
    const QString& GetField() const { return m_setup.field; }

    // A text in several languages is set by its number, and read as its text in the data language.
    QString GetValue() const;
    QString GetDisplayValue() const;  // the caption of an enumeration's token, and a search's yes or no
    void SetValue(const QString& value);
    const TArvMultiSprache* GetTexts() const;      // none for other kinds of fields
    void SetTexts(const TArvMultiSprache& texts);  // the catalogue's other languages are added
    void SetLanguage(const QString& language);     // that is shown; the data language stays
    bool IsValueValid() const;                     // it can be stored without being cut
    // Tells the user why what he has typed is no value yet; else empty. Ask before GetValue is used.
    QString InputError() const;

    bool IsReadOnly() const;
    void SetReadOnly(bool isReadOnly);  // a read-only editor is also disabled
    bool IsEnabled() const { return m_widget && !m_widget->testAttribute(Qt::WA_ForceDisabled); }
    void SetEnabled(bool isEnabled);
    bool IsVisible() const { return m_widget && !m_widget->isHidden(); }
    void SetVisible(bool isVisible);
    void SetColor(const QColor& color);  // behind the text; an invalid one is the usual one
    QFont GetFont() const;
    void Focus();

    // For windows that place their editors without a layout
    int GetLeft() const { return Geometry().x(); }
    int GetTop() const { return Geometry().y(); }
    int GetWidth() const { return Geometry().width(); }
    int GetHeight() const { return Geometry().height(); }
    void SetLeft(int left) { SetGeometry({left, GetTop(), GetWidth(), GetHeight()}); }
    void SetTop(int top) { SetGeometry({GetLeft(), top, GetWidth(), GetHeight()}); }
    void SetWidth(int width) { SetGeometry({GetLeft(), GetTop(), width, GetHeight()}); }
    void SetHeight(int height) { SetGeometry({GetLeft(), GetTop(), GetWidth(), height}); }
    void SetParentBox(QWidget& box);
    void FitToRect(const QRect& rect) { SetGeometry(rect.adjusted(2, 0, -2, 0)); }
    void PlaceInCell(const QRect& cell, int multiLanguageHeight, int rowHeight);

    // Long texts and texts in several languages report changes only.
    void SetOnEnter(THandler handler) { m_onEnter = std::move(handler); }
    void SetOnExit(THandler handler) { m_onExit = std::move(handler); }
    void SetOnChange(THandler handler) { m_onChange = std::move(handler); }
    void SetOnKeyPress(TKeyHandler handler) { m_onKeyPress = std::move(handler); }

protected:
    bool eventFilter(QObject* widget, QEvent* event) override;

private:
    explicit TNqEditControl(const TEditControlSetup& setup) : m_setup(setup) {}

    void MakeWidget(const TArvDataBaseField& field);
    void MakeTextOnly();
    void MakeCheckBox();
    void MakePictureEdit();
    void MakeEnumSelect();
    void MakePriceEdit();
    void MakeLanguageTextsEdit();
    void MakeMemoEdit();
    void MakeFixedChoiceBox(bool isEditable);
    void UseLine(QLineEdit* line);
    void UseTokenList(TNqComboEdit* list);
    void UseList(QComboBox* list);
    void Finish();
    void EditPictureFieldValue();

    template <typename TWidget>
    TWidget* WidgetAs() const
    {
        return qobject_cast<TWidget*>(m_widget.data());
    }
    QRect Geometry() const { return m_widget ? m_widget->geometry() : QRect(); }
    void SetGeometry(const QRect& rect);

    void DoEnter();
    void DoExit();
    void DoChange();
    bool DoKeyPress(const QKeyEvent& event);  // true: the widget doesn't get it

    TEditControlSetup m_setup;
    QPointer<QWidget> m_widget;
    std::function<QString()> m_getValue;
    std::function<void(const QString& value)> m_setValue;
    bool m_reportsFocus = true;
    bool m_filtersKeys = true;
    THandler m_onEnter;
    THandler m_onExit;
    THandler m_onChange;
    TKeyHandler m_onKeyPress;
};

// Fields whose values the system itself knows.
bool IsFixedChoiceField(const QString& table, const QString& field);
QStringList FillFixedChoiceItems(const TArvDbs& dbs, const QString& table, const QString& field);
