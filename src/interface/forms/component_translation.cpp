#include "interface/forms/component_translation.h"

#include "foundation/text/translation.h"
#include "interface/forms/form.h"

#include <QAction>
#include <QApplication>
#include <QCalendarWidget>
#include <QComboBox>
#include <QDateTimeEdit>
#include <QHeaderView>
#include <QLibraryInfo>
#include <QPointer>
#include <QTabWidget>
#include <QTranslator>

namespace {

// The names by which plug-ins and settings call a control's texts, and the Qt properties that can stand for
// each, the most special one first.
const std::vector<std::pair<QString, QList<QByteArray>>>& NamedProperties()
{
    static const std::vector<std::pair<QString, QList<QByteArray>>> names = {
        {"Caption", {"windowTitle", "title", "text"}},
        {"Hint", {"toolTip"}},
        {"Prompt", {"placeholderText"}},
        {"Text", {"text", "plainText"}},
    };
    return names;
}

bool HasTextProperty(const QObject* object, const QByteArray& name)
{
    const QMetaObject* meta = object->metaObject();
    const int index = meta->indexOfProperty(name.constData());
    return index >= 0 && meta->property(index).isWritable() &&
           meta->property(index).metaType().id() == QMetaType::QString;
}

// Remembers in the object, under the name of one of its texts, the key and what it was translated to.
class TTranslatedText
{
public:
    TTranslatedText(QObject* object, const QByteArray& name)
        : m_object(object),
          m_property("translated:" + name)
    {}

    // The text to show in place of the present one.
    QString Translate(const QString& present)
    {
        const QStringList remembered = m_object->property(m_property).toStringList();
        QString key;
        if (present.startsWith("!!"))
            key = present;
        else if (remembered.size() == 2 && remembered[1] == present)
            key = remembered[0];
        else
            return present;  // the program put in a text of its own
        const QString translation = TranslateText(key);
        m_object->setProperty(m_property, QStringList{key, translation});
        return translation;
    }

private:
    QObject* m_object;
    QByteArray m_property;
};

template <typename TRead, typename TWrite>
void TranslateItems(QObject* object, const QByteArray& name, int count, TRead read, TWrite write)
{
    for (int i = 0; i < count; ++i) {
        const QString present = read(i);
        const QString translation = TTranslatedText(object, name + QByteArray::number(i)).Translate(present);
        if (translation != present)
            write(i, translation);
    }
}

// What the user types is never a key.
bool IsEditable(const QObject* object, const char* name)
{
    const QMetaObject* meta = object->metaObject();
    return meta->property(meta->indexOfProperty(name)).isUser();
}

void TranslateComponentProperties(QObject* object)
{
    for (const char* name : {"windowTitle", "title", "text", "toolTip", "placeholderText", "statusTip"}) {
        if (!HasTextProperty(object, name) || IsEditable(object, name))
            continue;
        const QString present = object->property(name).toString();
        const QString translation = TTranslatedText(object, name).Translate(present);
        if (translation != present)
            object->setProperty(name, translation);
    }
    if (auto* tabs = qobject_cast<QTabWidget*>(object)) {
        TranslateItems(
            tabs, "tab", tabs->count(), [=](int i) { return tabs->tabText(i); },
            [=](int i, const QString& text) { tabs->setTabText(i, text); });
    } else if (auto* box = qobject_cast<QComboBox*>(object)) {
        TranslateItems(
            box, "item", box->count(), [=](int i) { return box->itemText(i); },
            [=](int i, const QString& text) { box->setItemText(i, text); });
    } else if (auto* calendar = qobject_cast<QCalendarWidget*>(object)) {
        TranslateCalendarTexts(*calendar);
    } else if (auto* date = qobject_cast<QDateTimeEdit*>(object); date && date->calendarPopup()) {
        TranslateCalendarTexts(*date->calendarWidget());
    } else if (auto* header = qobject_cast<QHeaderView*>(object); header && header->model()) {
        TranslateItems(
            header, "section", header->count(),
            [=](int i) { return header->model()->headerData(i, header->orientation()).toString(); },
            [=](int i, const QString& text) {
                header->model()->setHeaderData(i, header->orientation(), text);
            });
    }
}

// Qt has moved the names of folders and drives to another context, and not all of its translations have
// followed.
class TTextsOfQt : public QTranslator
{
public:
    QString translate(const char* context, const char* text, const char* remark, int count) const override
    {
        const QString translation = QTranslator::translate(context, text, remark, count);
        const bool isMoved = translation.isNull() && qstrcmp(context, "QAbstractFileIconProvider") == 0;
        return isMoved ? QTranslator::translate("QFileDialog", text, remark, count) : translation;
    }
};

// Qt brings the texts of file dialogs and of the context menus of edits.
void ChooseLanguageOfQt(const QString& code)
{
    static TTextsOfQt texts;
    QCoreApplication::removeTranslator(&texts);
    if (texts.load("qtbase_" + code.toLower(), QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(&texts);
}

}  // namespace

void TranslateComponent(QObject* component)
{
    TranslateComponentProperties(component);
    // With new texts, a component may make or delete others, as a menu bar does for menus without room.
    const QObjectList children = component->children();
    for (const QPointer<QObject>& child : QList<QPointer<QObject>>(children.begin(), children.end()))
        if (child && !qobject_cast<TNqForm*>(child))
            TranslateComponent(child);
    if (auto* widget = qobject_cast<QWidget*>(component))
        for (QAction* action : widget->actions())
            TranslateComponentProperties(action);
}

void TranslateCalendarTexts(QCalendarWidget& calendar) { calendar.setLocale(LocaleOfCurrentLanguage()); }

void ForgetTranslations(QObject* component)
{
    for (const QByteArray& name : component->dynamicPropertyNames())
        if (name.startsWith("translated:"))
            component->setProperty(name, QVariant());
    for (QObject* child : component->children())
        ForgetTranslations(child);
}

void SetPropertiesAndTranslate(QObject* component, const QStringList& names, const QStringList& texts)
{
    ForgetTranslations(component);
    for (qsizetype i = 0; i < std::min(names.size(), texts.size()); ++i)
        component->setProperty(PropertyOfName(component, names[i]), texts[i]);
    TranslateComponent(component);
}

QByteArray PropertyOfName(const QObject* component, const QString& name)
{
    for (const auto& [given, properties] : NamedProperties()) {
        if (given.compare(name, Qt::CaseInsensitive) != 0)
            continue;
        for (const QByteArray& property : properties)
            if (HasTextProperty(component, property) &&
                !(property == "windowTitle" && !qobject_cast<const TNqForm*>(component)))
                return property;
    }
    return HasTextProperty(component, name.toUtf8()) ? name.toUtf8() : QByteArray();
}

void ChangeInterfaceLanguage(const QString& code)
{
    SetCurrentLanguage(code);
    ChooseLanguageOfQt(code);
    const QWidgetList windows = QApplication::topLevelWidgets();
    for (const QPointer<QWidget>& window : QList<QPointer<QWidget>>(windows.begin(), windows.end())) {
        QEvent change(QEvent::LanguageChange);
        if (window)  // one may delete others when it shows its texts anew
            QApplication::sendEvent(window, &change);
    }
}
