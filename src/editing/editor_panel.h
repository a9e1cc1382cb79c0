// TEditUserControls: the fields of a record in two columns, a label and an editor each.
#pragma once

#include "editing/edit_control.h"
#include "editing/edit_fields.h"

#include <QScrollArea>

class QGridLayout;
class QLabel;
class TArvDatenSatz;

// The panel is as high as its rows need, and scrolls when the screen has less room. An index counts the
// visible columns that have got an editor; for any other, the operations do nothing.
class TEditUserControls : public QScrollArea
{
    Q_OBJECT

public:
    explicit TEditUserControls(TArvForm& form);  // whose editor rows these become

    void Init(const TEditFelder& columns);  // without unknown and binary fields
    void Reset();
    void RefreshCaptions(const QString& language);

    void ReadFromDataSet(const TArvDatenSatz& dataSet);
    // Values are cut to their fields. One that the user has left alone stays as it was, even when its editor
    // cannot show it.
    void WriteToDataSet(TArvDatenSatz& dataSet) const;

    int CountChanged() const;  // editors that the user has changed since then

    int EditorCount() const { return int(m_rows.size()); }
    TNqEditControl* GetEditor(int index) const;
    const TEditFeld& GetColumn(int index) const { return m_rows.at(size_t(index)).column; }
    int IndexOfEditorByField(const QString& field) const;  // -1 when there is none
    QString GetLabelCaption(int index) const;
    bool IsEditorValueValid(int index) const;

    void FocusEditor(int index);  // the first editable one when that one can't have it
    void FocusFirstEditable();
    void SetEditorsEnabled(bool isEnabled);
    void SetEditorReadOnly(int index, bool isReadOnly);
    void SetEditorColor(int index, const QColor& color);
    // Below the editor, until its value changes. That a value is too long is shown without being asked.
    void ShowError(int index, const QString& text);

    int MaxEditorRight() const { return widget()->minimumSizeHint().width(); }
    int MaxEditorBottom() const { return widget()->sizeHint().height(); }
    QSize sizeHint() const override;

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    struct TRow
    {
        TEditFeld column;
        std::unique_ptr<TNqEditControl> editor;
        QLabel* error;
        QString storedValue = {};
        QString valueAtFirst = {};  // what the editor made of it
    };

    void SetLayout();
    void AddRow(const TEditFeld& column);
    void EditorChanged(int index);
    void SyncLanguageEditors(const TNqEditControl& changed);
    QString LengthError(const TNqEditControl& editor) const;

    TArvForm& m_form;
    QGridLayout* m_grid = nullptr;
    std::vector<TRow> m_rows;
};
