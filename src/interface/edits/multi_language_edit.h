// TNqSprachEdit: edits a text in several languages, one at a time. A small box in front chooses the language.
#pragma once

#include "foundation/text/multi_language_text.h"
#include "interface/forms/message_dialogs.h"

#include <QWidget>

class QComboBox;
class QKeyEvent;
class QLineEdit;
class QStandardItemModel;
class TLinesEdit;

enum class TNqSprachEditorType
{
    EditCtrl,      // one line, or several with SetMultiLine
    MemoCtrl,      // one line, and a button for the window of several lines
    FileEditCtrl,  // the name of a file
    DirEditCtrl    // the name of a folder
};

// Up and Down go through the languages, and F4 opens their list.
class TNqSprachEdit : public QWidget
{
    Q_OBJECT

public:
    explicit TNqSprachEdit(TNqSprachEditorType type = TNqSprachEditorType::EditCtrl,
                           QWidget* parent = nullptr);

    TFileRequest request;  // for the dialogs of file and folder names

    const TArvMultiSprache& Value() const { return m_value; }
    void AssignValue(const TArvMultiSprache& value);  // goes on with the language shown, if it is there

    // Nothing can be entered in a language that the value lacks.
    void SelectLanguage(const QString& code);
    QString GetLanguageCode() const { return m_language; }
    bool HasCurrentLanguage() const { return m_value.HasLanguage(m_language); }

    QString GetLanguageText(const QString& code) const { return m_value.GetText(code); }
    void StoreLanguageText(const QString& code, const QString& text);  // adds a language that is absent

    void SetEditorType(TNqSprachEditorType type);
    void SetMultiLine(bool multiLine);
    void SetMaxLength(int length) { m_maxLength = length; }  // of what is typed; 0: any length
    int GetMaxLength() const { return m_maxLength; }
    void SetReadOnly(bool readOnly);
    bool IsReadOnly() const { return m_isReadOnly; }
    // Drops every character that is not allowed in names on all disks. Names of files and folders keep their
    // path.
    void SetUseFilenameChar(bool use) { m_usesFilenameChar = use; }

signals:
    void OnChange();  // the user has changed the text, and the value has it

protected:
    void changeEvent(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    bool eventFilter(QObject* editor, QEvent* event) override;

private:
    bool IsForPaths() const;
    void CreateEditor();
    QWidget* Editor() const;
    QString EditorText() const;
    void DropExcess();
    void EditorChanged();
    bool EditorKeyDown(const QKeyEvent& key);
    void ValueChanged();
    void LanguageChanged();
    void UpdateReadOnlyState();

    TArvMultiSprache m_value;
    QString m_language;
    TNqSprachEditorType m_type;
    bool m_isMultiLine = false;
    int m_maxLength = 0;
    bool m_isReadOnly = false;
    bool m_usesFilenameChar = false;

    QStandardItemModel* m_languages;  // codes, and how their texts begin
    QComboBox* m_box;
    QLineEdit* m_line = nullptr;  // one of these two is there
    TLinesEdit* m_lines = nullptr;
};
