/*
 * Reaches Qt properties by name, and does small jobs on edits, grids and the save dialog. The
 * setters end in WriteProperty, which looks the property up with FindProperty;
 * GetEnumPropertyOrdinal reads through the same lookup. The only state that outlasts a call is
 * Qt's stack of override cursors, where each helper object pushes one and pops it when it goes.
 */
#include "interface/forms/form_utilities.h"

#include "foundation/files/paths.h"
#include "foundation/text/patterns.h"
#include "foundation/text/translation.h"
#include "interface/forms/component_translation.h"
#include "interface/style/desktop.h"

#include <QApplication>
#include <QFileDialog>
#include <QHeaderView>
#include <QLineEdit>
#include <QMetaProperty>
#include <QTableView>

namespace {

QMetaProperty FindProperty(const QObject* object, const QString& name)
{
    // The count includes inherited properties, but not dynamic ones. Without an object the loop
    // doesn't start, and the result is an invalid property.
    for (int i = 0; object && i < object->metaObject()->propertyCount(); ++i) {
        const QMetaProperty property = object->metaObject()->property(i);
        if (name.compare(QLatin1String(property.name()), Qt::CaseInsensitive) == 0)
            return property;
    }
    return {};
}

void WriteProperty(QObject* object, const QString& name, const QVariant& value)
{
    const QMetaProperty property = FindProperty(object, name);
    // The types must be equal, since nothing is converted: an int doesn't reach an enum property.
    // An invalid property has no type, so this also stops a null object before the write.
    if (property.metaType() == value.metaType())
        property.write(object, value);
}

QString KeepMatching(QString text, const QStringList& patterns)
{
    return text.removeIf([&](QChar character) { return !CharMatchesAnyPattern(character, patterns); });
}

}  // namespace

TWaitCursorHelperObject::TWaitCursorHelperObject(Qt::CursorShape cursor)
{
    QApplication::setOverrideCursor(cursor);
}

TWaitCursorHelperObject::~TWaitCursorHelperObject() { QApplication::restoreOverrideCursor(); }

bool OpenWithShell(const QString& fileOrAddress)
{
    // It needs a name: a temporary would restore the cursor before the program is started.
    const auto waitCursor = CreateWaitCursor();
    return ShellExecuteFile(fileOrAddress);
}

void SetStringPropertyByName(QObject* control, const QString& name, const QString& text)
{
    const QByteArray property = control ? PropertyOfName(control, name) : QByteArray();
    WriteProperty(control, property.isEmpty() ? name : QString::fromLatin1(property), text);
}

void SetIntegerPropertyByName(QObject* control, const QString& name, int value)
{
    WriteProperty(control, name, value);
}

void SetBooleanProperty(QObject* control, const QString& name, bool value)
{
    WriteProperty(control, name, value);
}

int GetEnumPropertyOrdinal(const QObject* control, const QString& name)
{
    const QMetaProperty property = FindProperty(control, name);
    // A bool counts as an enum with the ordinals 0 and 1.
    const bool isEnum = property.isEnumType() || property.metaType().id() == QMetaType::Bool;
    return isEnum ? property.read(control).toInt() : -1;
}

bool InheritsFromClassName(const QObject* object, const QString& className)
{
    return object && className != "QObject" && object->inherits(qPrintable(className));
}

void SetEditEnabled(QLineEdit& edit, bool enabled, const QString& text)
{
    edit.setEnabled(enabled);
    edit.setText(enabled ? text : QString());
}

void SetEditEnabledWithDefault(QLineEdit& edit, bool enabled, const QString& text, const QString& defaultText)
{
    SetEditEnabled(edit, enabled, text.isEmpty() ? defaultText : text);
}

void FilterEditChars(QLineEdit& edit, const QStringList& patterns)
{
    const QString text = KeepMatching(edit.text(), patterns);
    // Without this, setText would move the caret and drop the undo history even when nothing is
    // removed.
    if (text == edit.text())
        return;
    // Counted before setText, which puts the caret at the end. If only digits match, "1a2b" with
    // the caret at 2 becomes "12", and "1a" leaves "1", so the caret goes to 1.
    const qsizetype caret = KeepMatching(edit.text().left(edit.cursorPosition()), patterns).size();
    edit.setText(text);
    edit.setCursorPosition(int(caret));
}

void PrepareSaveDialog(QFileDialog& dialog, const QString& fileName)
{
    const QString folder = ToDiskPath(ExcludeTrailingSlash(ExtractPathUpToDelimiter(fileName, "/\\")));
    if (!folder.isEmpty())
        QDir().mkpath(folder);
    dialog.setWindowTitle(TranslateText("!!Speichern unter"));
    dialog.setDirectory(folder);
}

void SetRowHeightFromFont(QTableView& grid)
{
    // Taken from the present font, so a later change of font needs another call.
    const int height = grid.fontMetrics().height() + 2;
    grid.verticalHeader()->setDefaultSectionSize(height);
    grid.horizontalHeader()->setFixedHeight(height);
}
