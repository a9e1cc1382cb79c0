// TFormStdNotizen: the notes on a part, a drawing or a chapter: their list above, the selected one below.
#pragma once

#include "database/notes.h"
#include "documents/note_slips.h"
#include "frame/arv_form.h"

#include <QTimer>

class QCheckBox;
class QFormLayout;
class QLineEdit;
class QMimeData;
class QPushButton;
class TLinesEdit;
class TNqStringGrid;

// While no note is selected, the fields hold a new one. Whatever leads away from a note stores it, and so
// does a pause: many desktops end their programs without a word.
//
// Implemented in a file a duty: notes_form.cpp, notes_form_storing.cpp, notes_form_attachments.cpp.
class TFormStdNotizen : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormStdNotizen(TNqForm* owner);
    ~TFormStdNotizen() override;

    // What the notes are about: one subject, or a position and its material. New notes belong to the first.
    void SetParameters(const TNotizParameterList& subjects);
    void AdjustColumns();
    bool HasNotes() const { return !m_notes.empty(); }
    // Stores what was typed. When that fails, or the text is gone, the user chooses between staying (false)
    // and giving it up.
    bool MayLeave();

signals:
    void NotesChanged();  // one has come, gone or moved

protected:
    void RefreshTexts() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QFormLayout* MakeFields();
    QLayout* MakeButtons();
    QString CellText(const TNote& note, int column) const;

    void Reload(const TNote& selected);
    void List(std::vector<TNote> notes, const TNote& selected);  // a new one, when that is no longer there
    void ListStored(const TNote& deleted);
    void ReadShownAgain();
    const TNote* FindListed(const TNote& note) const;
    void SelectShownNote();
    void ShowNote(const TNote& note);
    void ShowStoreError(const QString& text);
    void UpdateControls();
    bool IsChanged() const;
    void FindUnconfirmed();
    const TNotizParameter& ChosenSubject() const;
    void Store();       // an NqException leaves all as it is
    bool StoreOrAsk();  // false when it fails, and the user goes on editing
    bool HasLostText() const;
    void PutTextBack();
    void StoreUnasked();
    void StoreLater();  // in the next pause
    void StoreInPause();

    void SelectionChanged();
    void Typed();
    void BeginNote();
    void DeleteNote();
    bool MayReplaceAttachment();
    void ChooseAttachment();
    void AttachFile(const QString& fileName);
    void AttachPicture(const QImage& picture);
    void CheckSize(qint64 size, const QString& fileName) const;
    bool AttachData(const QMimeData& data);  // false when they are rather text for the note
    void OpenAttachment();
    void SetAttachment(const TNoteAttachment& attachment);

    TNotizParameterList m_subjects;
    std::vector<TNote> m_notes;  // a row each
    TNote m_read;                // the one in the fields, as it was read
    TNoteContent m_typed;
    TNoteSlips m_slips;
    std::optional<TNoteContent> m_unconfirmed;  // what the last attempt to save has failed with
    bool m_isAsking = false;
    QTimer m_pause;

    TNqStringGrid* m_list;
    QFormLayout* m_fields = nullptr;
    QLineEdit* m_title;
    QLabel* m_titleNotice;
    TLinesEdit* m_text;
    QLabel* m_limitNotice;
    QLabel* m_storeError;
    QWidget* m_attachmentRow;
    QLineEdit* m_attachmentName;
    QPushButton* m_open;
    QPushButton* m_remove;
    QCheckBox* m_everywhere;
    QPushButton* m_delete;
    QPushButton* m_save;
};
