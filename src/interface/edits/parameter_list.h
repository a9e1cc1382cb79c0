// TNqParamListBoxEx: a list whose rows are HTML texts with values as links. A click on one opens an editor on
// it, and the new value takes its place in the row.
#pragma once

#include "interface/style/html_renderer.h"

#include <QListWidget>
#include <functional>
#include <optional>

// A row is the text of an item; it needs no "<html>". A link's href is the name of its value, and its class
// tells the editor:
//     LIST  choices, from the attribute props: with "," between them, those with blanks in quotes
//     DATE  a date
//     SPIN  a number
//     EDIT  a text
// From the keyboard, Left and Right lead from link to link, and Enter opens the editor.
class TNqParamListBoxEx : public QListWidget
{
    Q_OBJECT

public:
    explicit TNqParamListBoxEx(QWidget* parent = nullptr);

    bool paramListSorted = false;  // choices are shown in order

    std::function<void(int row, const QString& name, QString& value)> OnParamClick;    // may change the value
    std::function<void(int row, const QString& name, QString& value)> OnParamPrepare;  // what to begin with
    std::function<QStringList(int row, const QString& name)> OnParamList;  // choices; none: by the class

    // Names without regard to case. An empty value is stored as blanks, and shown in words.
    QString GetParamValue(int row, const QString& name) const;
    void SetParamValue(int row, const QString& name, const QString& value);
    void SetParamValueByName(const QString& name, const QString& value);  // in the first row that has it
    QRect ItemRect(int row) const;                                        // on the screen

signals:
    void OnInitEdit(const QString& name, const QString& value, const QString& editorClass, QWidget* editor);
    void OnParamSelect(int row, const QString& name, const QString& value);  // the user has entered it
    void OnParamChanged(int row, const QString& name, const QString& oldValue, const QString& newValue);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) override;

private:
    class TDelegate;

    QListWidgetItem& Row(int row) const;  // throws when there is none
    THtmlStyle Style() const;
    QString LinkAt(const QPoint& point);
    QRect LinkArea();  // of the current one
    void OpenLink();

    QWidget* MakeEditor(QWidget* parent);
    QWidget* MakeListEditor(const QStringList& choices, const QString& value, QWidget* parent);
    QWidget* MakeDateEditor(const QString& value, QWidget* parent);
    QWidget* MakeNumberEditor(const QString& value, QWidget* parent);
    QWidget* MakeTextEditor(const QString& value, QWidget* parent);
    void EditorChanged() { m_valueBefore.reset(); }
    void FinishEditor(QWidget* editor);
    void EditorDone(int row, const QString& name, const QString& value);

    THtmlRenderer m_renderer;
    int m_link = 0;  // the current link in the current row

    QString m_editedName;
    std::function<QString()> m_editedValue;
    std::optional<QString> m_valueBefore;  // not written back; none when the user has entered one
};
