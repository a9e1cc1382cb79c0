// TSearchPanel: the column at the left of the hits, where the user says what he is looking for.
#pragma once

#include "configuration/parts_list_description.h"
#include "editing/edit_control.h"
#include "frame/arv_form.h"

class QFormLayout;
class QLineEdit;

// A whole page may be pasted there, and SQLite refuses to look for that.
void LimitSearchedText(QLineEdit& edit);

// The panel has an editor for each of the catalogue's search fields, or else one line for a word.
class TSearchPanel : public TArvForm
{
    Q_OBJECT

public:
    struct TEntry
    {
        TStuecklistenFeld field;
        QString value;
    };

    TSearchPanel(TArvForm& owner, bool hasFields, bool hasScope);

    QList<TEntry> GetEntries() const;
    QString GetWord() const;
    void ClearFields();
    void SetScopeText(const QString& text);

    // The cursor goes to the field that had it last. What is typed next replaces the text there.
    void BeginTyping();
    void SelectTypedText();

    QStringList GetState() const;  // what is typed, to be set again
    void SetState(const QStringList& state);

    void RefreshTexts() override;

signals:
    void SearchRequested();
    void HitsRequested();  // by the arrow that leads down from a field
    void ScopeRequested();
    void Cleared();

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    struct TEditor
    {
        TStuecklistenFeld field;
        std::unique_ptr<TNqEditControl> control;
    };

    void AddScopeRow();
    void MakeEditors();
    void RequestSearch();

    QFormLayout* m_rows;
    std::vector<TEditor> m_editors;
    QStringList m_earlyState;  // set before there were editors
    QLineEdit* m_word = nullptr;
    QLineEdit* m_scope = nullptr;
};
