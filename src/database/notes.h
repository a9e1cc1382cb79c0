// The user's notes: what they are about, and how they are read and stored while other viewers do the same.
#pragma once

#include "database/document_keys.h"
#include "database/related_info_request.h"

class TArvDbs;

// What HasNotes and ReadNotes are asked for. The language is that of the database.
TNotizParameterList NoteSubjectsOf(const TRelInfoPart& part, const QString& language);  // position, material
// While the subjects are on the screen, another edition may give the position's number to another part.
void FollowPosition(TArvDbs& dbs, TNotizParameterList& subjects);
TNotizParameter NoteSubjectOf(const TRelInfoDrawing& drawing, const QString& language);
TNotizParameter NoteSubjectOf(const TRelInfoDocument& request);

struct TNoteAttachment
{
    QString fileName = {};  // without a folder; empty when there is no attachment
    // That of a stored note stays where it is until ReadAttachment gets it: it may be a film.
    std::optional<QByteArray> data = {};
    qint64 storedSize = 0;  // without data

    qint64 Size() const { return data ? data->size() : storedSize; }
    TNoteAttachment AsStored() const { return {fileName, {}, Size()}; }
    bool operator==(const TNoteAttachment&) const = default;
};

// N_ATTACH holds a line that marks the format, a line with the name in UTF-8, and the file. A blob without
// the mark is a bare file, and is named after its type.
QByteArray PackAttachment(const TNoteAttachment& attachment);
TNoteAttachment UnpackAttachment(const QByteArray& blob);  // with its data

struct TNoteContent
{
    QString title;
    QString text;
    TNoteAttachment attachment = {};

    bool operator==(const TNoteContent&) const = default;
};

struct TNote
{
    TNotizParameter subject;
    QString runningNumber = {};  // empty until it is stored
    TNoteContent content = {};
    QDateTime changed = {};      // invalid where the table keeps no stamps
    TNotizParameter place = {};  // what it is stored under: a position may have had another number there
    QString writtenFor = {};     // the part that the position had then, or the version; empty for the same

    bool HasKeyOf(const TNote& other) const
    {
        return place == other.place && runningNumber == other.runningNumber;
    }
};

QString NextNoteNumber(TArvDbs& dbs, const TNotizParameter& subject);
std::vector<TNote> ReadNotes(TArvDbs& dbs, const TNotizParameterList& subjects);  // the latest first

// As it is stored now: one small question, as long as nobody has changed it. None when it has gone.
std::optional<TNote> FollowNote(TArvDbs& dbs, const TNote& read);
QByteArray ReadAttachment(TArvDbs& dbs, const TNote& note);  // NqException when it has gone meanwhile

struct TStoredAttachment
{
    QString note;  // its title, and the part that it is about
    qint64 size = 0;
};
std::vector<TStoredAttachment> ListStoredAttachments(TArvDbs& dbs);  // of all notes
// For a server, which may take less than a file: names the larger ones, or is empty
QString DescribeLargeAttachments(const std::vector<TStoredAttachment>& attachments, qint64 largest);
void CheckAttachmentSizes(const std::vector<TStoredAttachment>& attachments, qint64 largest);

// Stores what the user has made of a note that was read, also under another subject; all of it or nothing.
// When another viewer has changed the note meanwhile, both versions stay. Gives the note as it is stored.
TNote SaveNote(TArvDbs& dbs, const TNote& read, const TNotizParameter& subject, const TNoteContent& content);

// False, and the note stays, when another viewer has changed it meanwhile.
bool DeleteNoteAsRead(TArvDbs& dbs, const TNote& read);
