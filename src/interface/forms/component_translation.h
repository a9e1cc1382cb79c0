// Translation of whole windows. Every translated text of a control remembers its key, so the same walk shows
// the texts in another language after the interface language has changed.
#pragma once

#include <QStringList>

class QCalendarWidget;
class QObject;

// Translates the texts of the object and of all that belongs to it: captions, titles, hints, prompts, tabs,
// headers and actions. Forms that are embedded in a form translate themselves.
void TranslateComponent(QObject* component);

// Names of months and days; numbers and dates in edits keep to the user's own locale.
void TranslateCalendarTexts(QCalendarWidget& calendar);

// A text that the program changed itself since the last translation is left alone.
void ForgetTranslations(QObject* component);
void SetPropertiesAndTranslate(QObject* component, const QStringList& names, const QStringList& texts);

// The Qt property for the name that plug-ins and settings use (Caption, Hint, Prompt …). Empty when the
// object has none.
QByteArray PropertyOfName(const QObject* component, const QString& name);

// Sets the language and lets every window show its texts in it. Programs also start with it.
void ChangeInterfaceLanguage(const QString& code);
