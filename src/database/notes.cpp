/*
 * Keeps notes as rows of NOTIZ, with an attachment in a blob of the same row. Lists hold only the
 * name and size of an attachment; ReadAttachment fetches its bytes. Whoever changes a note hands
 * in the one he has read: SaveNote and DeleteNoteAsRead read the row again within their
 * transaction and compare, so that a colleague's change in between isn't lost. A note's place, not
 * its subject, makes up its key.
 */
#include "database/notes.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/moved_positions.h"
#include "database/position_notes.h"
#include "database/transfer/copied_items.h"
#include "foundation/system/errors.h"
#include "foundation/text/dates.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "sql/block_reader.h"

#include <QMimeDatabase>
#include <QRegularExpression>

namespace {

// Stored blobs begin with it, followed by the file name, a line break and the data. With another
// mark, those already stored would be taken for bare files.
constexpr QByteArrayView attachmentMark = "Orvane attachment 1\n";
constexpr int lengthOfStart = 16'000;  // has the name, or tells the type of a bare file

TArvKey KeyOf(const TArvDbs& dbs, const TNote& note)
{
    return NoteKey(note.place, note.runningNumber, dbs.GetConfig().GetDataVersion());
}

TNote NoteOfRow(const TFoundNote& found, const TNoteAttachment& attachment)
{
    const auto& [subject, place, row, writtenFor] = found;
    TNote note = {.subject = subject,
                  .runningNumber = row.GetValue(NOTIZ::N_LFDNR),
                  .content = {row.GetValue(NOTIZ::N_TITEL), row.GetValue(NOTIZ::N_TEXT), attachment},
                  .place = place,
                  .writtenFor = writtenFor};
    if (const QString stamp = row.GetValue(NOTIZ::T_STAMP); !stamp.isEmpty())
        note.changed = HexStampToDateTime(stamp);
    return note;
}

// By the running numbers of the notes
QHash<QString, TNoteAttachment> ListAttachments(TArvDbs& dbs, const TArvKey& notes)
{
    QHash<QString, TNoteAttachment> attachments;
    // Data without this column have notes, but no attachments.
    if (!dbs.FieldExists(NOTIZ, NOTIZ::N_ATTACH))
        return attachments;
    const auto starts = dbs.ReadBlobStarts(NOTIZ, notes, NOTIZ::N_LFDNR, NOTIZ::N_ATTACH, lengthOfStart);
    for (const auto& [number, start] : starts.asKeyValueRange()) {
        const TNoteAttachment first = UnpackAttachment(start.bytes);
        // The size is that of the file alone, found without reading it all. A file of 1,000,000
        // bytes named "a.txt" has a blob of 1,000,026, with 20 for the mark and 6 for the name and
        // its line break. Of the 16,000 bytes read, 15,974 are data: 1,000,026 - 16,000 + 15,974 =
        // 1,000,000.
        attachments[number] = {first.fileName, {}, start.size - start.bytes.size() + first.Size()};
    }
    return attachments;
}

std::optional<TNote> ReadAgain(TArvDbs& dbs, const TNote& note)
{
    const TArvKey key = KeyOf(dbs, note);
    // A note without a running number was never stored, so there is nothing to look for.
    const auto row = note.runningNumber.isEmpty() ? std::nullopt : dbs.ReadRecord(NOTIZ, key);
    if (!row)
        return std::nullopt;
    return NoteOfRow({note.subject, note.place, *row, note.writtenFor},
                     ListAttachments(dbs, key).value(row->GetValue(NOTIZ::N_LFDNR)));
}

// Without the attachment and the category: SaveNote writes those itself, each under its own
// conditions.
TArvRecord RowOf(const TArvDbs& dbs, const TNote& note)
{
    TArvRecord row;
    for (const TArvKeyField& field : KeyOf(dbs, note))
        row.SetValue(field.name, field.value);
    row.SetValue(NOTIZ::N_TYP, note.place.type);
    row.SetValue(NOTIZ::N_TITEL, note.content.title);
    row.SetValue(NOTIZ::N_TEXT, note.content.text);
    return row;
}

// The notes may be a colleague's: the name must not lead out of the folder that it is opened in, hide its
// extension behind marks that turn the text around, or be too long for the disk.
QString SafeFileName(const QString& stored)
{
    constexpr int maxBytes = 240;
    static const QRegularExpression unseen(R"([\p{Cc}\p{Cf}])");
    // Cut from the left, so that the extension stays. The first cut counts characters, the loop
    // below bytes in UTF-8: 240 times "ü" are 480 bytes and shrink to 120 letters. If the cut
    // splits a surrogate pair, the remaining half goes too.
    QString name = stored.right(maxBytes).section(u'/', -1).section(u'\\', -1);
    while (name.toUtf8().size() > maxBytes || !name.isValidUtf16())
        name.remove(0, 1);
    return name.remove(unseen).trimmed();
}

}  // namespace

TNotizParameterList NoteSubjectsOf(const TRelInfoPart& part, const QString& language)
{
    TNotizParameterList subjects;
    const auto& [assembly, runningNumber] = part.position;
    // The position comes before the material; FollowPosition recognises the pair by this order.
    if (!assembly.number.isEmpty())
        AddNoteParameter(subjects, {"S", assembly.number, assembly.version, language, runningNumber});
    // All rows without a material would share the notes on that.
    if (!part.material.number.isEmpty() || subjects.empty())
        AddNoteParameter(subjects, {"M", part.material.number, part.material.version, language});
    return subjects;
}

void FollowPosition(TArvDbs& dbs, TNotizParameterList& subjects)
{
    // Only both subjects together tell where the part stood and which one it was.
    if (subjects.size() != 2 || subjects[0].type != u"S" || subjects[1].type != u"M")
        return;
    const auto& [position, material] = std::tie(subjects[0], subjects[1]);
    const std::optional<TPositionKey> now = FindPositionNow(
        dbs, {{position.key, position.version}, position.position}, {material.key, material.version});
    // If the part has left the assembly, the old number stays.
    if (now)
        subjects[0].position = now->runningNumber;
}

TNotizParameter NoteSubjectOf(const TRelInfoDrawing& drawing, const QString& language)
{
    return {"B", drawing.number, drawing.version, language};
}

TNotizParameter NoteSubjectOf(const TRelInfoDocument& request)
{
    const auto& [chapter, runningNumber, document, page, chapterText] = request;
    // With a document, the chapter's text takes the place that otherwise has the chapter's
    // version, and the document's own version comes last.
    if (!document.number.isEmpty())
        return {"K", document.number, chapterText, document.language, {}, document.version};
    return {"K", chapter.number, chapter.version, chapter.language, runningNumber};
}

QByteArray PackAttachment(const TNoteAttachment& attachment)
{
    if (attachment.fileName.isEmpty())
        return {};
    // The first line break after the mark ends the name, so one within the name becomes a blank.
    return attachmentMark.toByteArray() + attachment.fileName.toUtf8().replace('\n', ' ') + '\n' +
           attachment.data.value_or(QByteArray());
}

TNoteAttachment UnpackAttachment(const QByteArray& blob)
{
    if (blob.isEmpty())
        return {};
    QString name;
    QByteArray data = blob;
    // The search begins behind the mark, which ends with a line break itself. A blob without the
    // mark is all data.
    if (const qsizetype end = blob.indexOf('\n', attachmentMark.size());
        blob.startsWith(attachmentMark) && end >= 0) {
        name = SafeFileName(Utf8ToWide(blob.first(end).mid(attachmentMark.size())));
        data = blob.mid(end + 1);
    }
    // True for an empty name as well as for "." and "..", which can't name a file. The extension
    // then comes from the content, or is "bin" if that tells nothing.
    if (name.count(u'.') == name.size()) {
        const QString suffix = QMimeDatabase().mimeTypeForData(data).preferredSuffix();
        name = "attachment." + (suffix.isEmpty() ? QString("bin") : suffix);
    }
    return {name, data};
}

QString NextNoteNumber(TArvDbs& dbs, const TNotizParameter& subject)
{
    const int version = dbs.GetConfig().GetDataVersion();
    int last = 0;
    for (const TArvRecord& row : dbs.ReadRecords(NOTIZ, NotesKey(subject, version)))
        last = std::max(last, row.GetValue(NOTIZ::N_LFDNR).toInt());
    // What was deleted in this copy may still be on the server, and must not pass for changed there.
    const TCopiedItems copied = dbs.GetConfig().IsDatabaseLocal() ? TCopiedItems::Read(dbs) : TCopiedItems();
    const auto isFromServer = [&](int number) {
        TArvRecord note;
        for (const TArvKeyField& field : NoteKey(subject, FormatFiveDigits(number), version))
            note.SetValue(field.name, field.value);
        return copied.Has(KeyOfStoredRow(dbs, NOTIZ, note));
    };
    // If 2 is the highest number here, and 3 and 4 were copied from the server but deleted since,
    // the result is 5.
    while (isFromServer(last + 1))
        ++last;
    return FormatFiveDigits(last + 1);
}

std::vector<TNote> ReadNotes(TArvDbs& dbs, const TNotizParameterList& subjects)
{
    std::vector<TNote> notes;
    QHash<QString, TNoteAttachment> attachments;  // of the notes at one place, which stand together
    for (const TFoundNote& found : FindNotes(dbs, subjects)) {
        if (notes.empty() || notes.back().place != found.place)
            attachments = ListAttachments(dbs, NotesKey(found.place, dbs.GetConfig().GetDataVersion()));
        notes.push_back(NoteOfRow(found, attachments.value(found.row.GetValue(NOTIZ::N_LFDNR))));
    }
    // The newest come first; of those changed at the same time, the one with the higher number.
    std::ranges::stable_sort(notes, [](const TNote& a, const TNote& b) {
        return std::tie(b.changed, b.runningNumber) < std::tie(a.changed, a.runningNumber);
    });
    return notes;
}

// Another attachment gives the note another stamp.
std::optional<TNote> FollowNote(TArvDbs& dbs, const TNote& read)
{
    const auto row = dbs.ReadRecord(NOTIZ, KeyOf(dbs, read));
    if (!row)
        return std::nullopt;
    // The attachment is taken over as it was read, so the comparison covers only title, text and
    // stamp. As long as they agree, the blob isn't touched.
    const TNote now = NoteOfRow({read.subject, read.place, *row, read.writtenFor}, read.content.attachment);
    return now.content == read.content && now.changed == read.changed ? read : ReadAgain(dbs, read);
}

QByteArray ReadAttachment(TArvDbs& dbs, const TNote& note)
{
    const std::optional<QByteArray> blob = dbs.ReadBlob(NOTIZ, KeyOf(dbs, note), NOTIZ::N_ATTACH);
    if (!blob)
        throw NqException("!!Datensatz wurde in der Zwischenzeit gelöscht.");
    return *UnpackAttachment(*blob).data;
}

TNote SaveNote(TArvDbs& dbs, const TNote& read, const TNotizParameter& subject, const TNoteContent& content)
{
    const QString mark = MarkOfSubject(dbs, subject);  // the transaction reads nothing of the catalogue
    // From here on, each exception leaves before the commit.
    TArvTransaction transaction(dbs, {NOTIZ});
    if (!dbs.FitsFieldLength(content.title, NOTIZ, NOTIZ::N_TITEL) ||
        !dbs.FitsFieldLength(content.text, NOTIZ, NOTIZ::N_TEXT))
        throw NqException("!!Mehr Text kann diese Notiz nicht aufnehmen.");

    const std::optional<TNote> stored = ReadAgain(dbs, read);
    // Only a note that is still as it was read gets replaced. If a colleague has changed or
    // deleted it in the meantime, the content is stored as a new note, and his stays as it is.
    const bool replaces = stored && stored->content == read.content;
    // A subject of another type needs another key. The row is then updated all the same, but moves
    // to its new place and number.
    const bool keepsKey = replaces && subject.type == read.subject.type;
    TNote note = {subject, read.runningNumber, content, {}, read.place, read.writtenFor};
    TNoteAttachment& attachment = note.content.attachment;
    // A new note takes the file along, unless another viewer has removed that.
    if (!replaces && !attachment.data && !attachment.fileName.isEmpty())
        attachment = stored && stored->content.attachment == attachment
                         ? TNoteAttachment{attachment.fileName, ReadAttachment(dbs, *stored)}
                         : TNoteAttachment();
    if (!keepsKey) {
        note.runningNumber = NextNoteNumber(dbs, subject);
        note.place = subject;
        note.writtenFor.clear();
    }
    TArvRecord newRow = RowOf(dbs, note);
    // A note that stays in its place keeps its stored category when the subject has no mark.
    if ((!keepsKey || !mark.isEmpty()) && dbs.FieldExists(NOTIZ, NOTIZ::N_CATEGORY)) {
        newRow.SetValue(NOTIZ::N_CATEGORY, mark);  // as the position is now
        note.writtenFor.clear();
    }
    // The old key finds the row; the new row may carry another one.
    if (replaces)
        dbs.UpdateRecord(NOTIZ, KeyOf(dbs, read), newRow);
    else
        dbs.InsertRecord(NOTIZ, newRow);
    // The row must exist before its blob can be written. Compared is what the row has by now: the
    // attachment as read after an update, none after an insert. An unchanged file isn't sent
    // again.
    if (attachment != (replaces ? read.content.attachment : TNoteAttachment()) &&
        !dbs.WriteBlob(NOTIZ, KeyOf(dbs, note), NOTIZ::N_ATTACH, PackAttachment(attachment)))
        throw NqException(TranslateText("!!Datei ist zu lang:") + u' ' + attachment.fileName);
    attachment = attachment.AsStored();

    // Read only after the blob, since that changes the stamp. With an older one, FollowNote would
    // take the note for changed.
    const std::optional<TArvRecord> row = dbs.ReadRecord(NOTIZ, KeyOf(dbs, note));
    const TNote saved = row ? NoteOfRow({subject, note.place, *row, note.writtenFor}, attachment) : note;
    transaction.Commit();
    return saved;
}

bool DeleteNoteAsRead(TArvDbs& dbs, const TNote& read)
{
    TArvTransaction transaction(dbs, {NOTIZ});
    const std::optional<TNote> stored = ReadAgain(dbs, read);
    // A note that is already gone counts as deleted; only one with other content is kept, and
    // gives false.
    if (stored && stored->content != read.content)
        return false;
    dbs.DeleteNote(read.place, read.runningNumber);
    transaction.Commit();
    return true;
}

std::vector<TStoredAttachment> ListStoredAttachments(TArvDbs& dbs)
{
    std::vector<TStoredAttachment> attachments;
    if (!dbs.TableExists(NOTIZ) || !dbs.FieldExists(NOTIZ, NOTIZ::N_ATTACH))
        return attachments;
    for (const TArvRecord& note : dbs.ReadAllRecords(NOTIZ)) {
        // One byte is enough, as only the size is needed.
        const auto starts =
            dbs.ReadBlobStarts(NOTIZ, KeyOfStoredRow(dbs, NOTIZ, note), NOTIZ::N_LFDNR, NOTIZ::N_ATTACH, 1);
        // The size of the whole blob, with mark and name, unlike the one in ListAttachments.
        const qint64 size = starts.value(note.GetValue(NOTIZ::N_LFDNR)).size;
        if (size == 0)
            continue;
        const TArvKey position = {{KATALOG::K_VARI, note.GetValue(NOTIZ::N_KVARI)},
                                  {KATALOG::K_VER, note.GetValue(NOTIZ::N_KVER)},
                                  {KATALOG::K_LFDNR, note.GetValue(NOTIZ::N_KLFDNR)}};
        // Without a running number the note isn't on a position, and N_KVARI is shown instead of
        // the part's number.
        const bool isOnPosition = !position.back().value.isEmpty() && dbs.TableExists(KATALOG);
        const auto row = isOnPosition ? dbs.ReadRecord(KATALOG, position) : std::nullopt;
        const QString subject = row ? row->GetValue(KATALOG::K_MATNR) : position.front().value;
        attachments.push_back({note.GetValue(NOTIZ::N_TITEL) + " (" + subject + u')', size});
    }
    return attachments;
}

QString DescribeLargeAttachments(const std::vector<TStoredAttachment>& attachments, qint64 largest)
{
    // Whole megabytes, rounded down: 16,777,216 bytes are "16 MB".
    const auto inMegabytes = [](qint64 size) { return QString::number(size / 1'000'000) + " MB"; };
    QStringList larger;
    for (const auto& [note, size] : attachments)
        if (size > largest)
            larger += note + ": " + inMegabytes(size);
    if (larger.isEmpty())
        return {};
    return WideFormat(TranslateText("!!Der Server nimmt nur Anhänge bis %s an. Bitte lassen Sie dort größere "
                                    "zu (max_allowed_packet), oder löschen Sie die Anhänge dieser Notizen:"),
                      {inMegabytes(largest)}) +
           u'\n' + larger.join(u'\n');
}

void CheckAttachmentSizes(const std::vector<TStoredAttachment>& attachments, qint64 largest)
{
    // The text is empty when all of them fit, also for an empty list.
    if (const QString text = DescribeLargeAttachments(attachments, largest); !text.isEmpty())
        throw NqException(text);
}
