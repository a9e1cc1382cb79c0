// When a note is stored, and what becomes of its text when that fails.
#include "database/catalogue_database.h"
#include "documents/document_files.h"
#include "documents/notes_form.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/translation.h"
#include "interface/edits/lines_edit.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QScopeGuard>
#include <QScopedValueRollback>

bool TFormStdNotizen::IsChanged() const
{
    return !m_subjects.empty() &&
           (m_typed != m_read.content ||
            (!m_read.runningNumber.isEmpty() && ChosenSubject().type != m_read.subject.type));
}

void TFormStdNotizen::Store()
{
    if (!IsChanged())
        return;
    FollowPosition(GetDbs(), m_subjects);
    const TNote before = m_read;
    TNote deleted;
    if (m_typed == TNoteContent()) {  // its mark would promise something to read
        if (DeleteNoteAsRead(GetDbs(), m_read))
            deleted = m_read;
        m_read = {};
    } else {
        const auto waitCursor = CreateWaitCursor();
        FindUnconfirmed();
        m_unconfirmed = m_typed;
        m_unconfirmed->attachment = m_typed.attachment.AsStored();
        if (IsChanged())
            m_read = SaveNote(GetDbs(), m_read, ChosenSubject(), m_typed);
        m_unconfirmed.reset();
        const QString& file = m_typed.attachment.fileName;
        if (!file.isEmpty() && m_read.content.attachment.fileName.isEmpty())  // another viewer has removed it
            CallAfterThisMessage([text = DocumentNotFoundText(file)] { ShowInfoMessage(text); });
    }
    m_typed = m_read.content;
    m_text->document()->setModified(false);  // what is typed now is undone apart from what is stored
    ListStored(deleted);
    if (!m_read.HasKeyOf(before))
        emit NotesChanged();
}

// A server may have saved the note although its answer was lost. A note that was listed with this content
// before is another one.
void TFormStdNotizen::FindUnconfirmed()
{
    if (!m_unconfirmed)
        return;
    for (const TNote& note : ReadNotes(GetDbs(), m_subjects)) {
        const TNote* listed = FindListed(note);
        if (note.content == *m_unconfirmed && (!listed || listed->content != *m_unconfirmed)) {
            m_read = note;
            return;
        }
    }
}

bool TFormStdNotizen::HasLostText() const { return IsChanged() && m_slips.IsTextLost(m_typed); }

void TFormStdNotizen::PutTextBack()
{
    m_slips.PutTextBack(m_typed);
    m_title->setText(m_typed.title);
    m_text->setPlainText(m_typed.text);
}

void TFormStdNotizen::StoreLater()
{
    using namespace std::chrono_literals;
    m_pause.start(3s);
}

// Not while most or all is deleted, perhaps to be written anew, nor when a large attachment would hold up the
// next keys: the local database writes it again with each change of its note.
void TFormStdNotizen::StoreInPause()
{
    constexpr qsizetype bytesStoredUnnoticed = 30'000'000;
    if (m_typed == TNoteContent() || HasLostText() || m_typed.attachment.Size() > bytesStoredUnnoticed ||
        m_isAsking)
        return;
    if (IsLettingMessagesThrough())
        return StoreLater();
    TArvDbsDataBase& database = GetDbs().GetDataBase();
    const auto waitAgain = qScopeGuard([&] { database.SetWaitsForOthers(true); });
    database.SetWaitsForOthers(m_storeError->isHidden());  // else each new attempt would freeze the window
    const TNoteSlips slips = m_slips;  // storing shows the note anew, as if it had just been found
    try {
        Store();
        m_slips = slips;
        m_slips.StoredInPause(m_typed);
        if (!m_storeError->isHidden())
            ReadShownAgain();
    } catch (const NqException& error) {
        ShowStoreError(DescribeUnstored(error));
    }
}

// Nobody can be asked, so a lost text comes back. Who is still there hears of a failure when he leaves the
// note.
void TFormStdNotizen::StoreUnasked()
{
    if (HasLostText())
        PutTextBack();
    try {
        Store();
    } catch (const std::exception& error) {
        LogFailure("A note could not be stored", error);
    }
}

bool TFormStdNotizen::MayLeave()
{
    if (!HasLostText())
        return StoreOrAsk();
    const QScopedValueRollback asking(m_isAsking, true);
    const int answer =
        TMessageForm("!!Der Text dieser Notiz ist fast ganz gelöscht. Soll sie so gespeichert werden?",
                     TPromptKind::Confirmation, PromptYes | PromptNo | PromptCancel, PromptCancel,
                     {{PromptYes, "!!Speichern"}, {PromptNo, "!!Text zurückholen"}})
            .ShowModal();
    if (answer == ModalNo)
        PutTextBack();
    return answer != ModalCancel && StoreOrAsk();
}

bool TFormStdNotizen::StoreOrAsk()
{
    const QScopedValueRollback asking(m_isAsking, true);
    if (!StoreOrDiscard([this] { Store(); })) {
        StoreLater();
        return false;
    }
    if (IsChanged())  // he has given it up
        ShowNote(m_read);
    m_slips.Begin(m_read.content);
    return true;
}
