// What is attached to a note: a file that is chosen, copied or dropped, or a copied picture.
#include "database/catalogue_database.h"
#include "documents/external_documents.h"
#include "documents/notes_form.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"

#include <QBuffer>
#include <QClipboard>
#include <QFileInfo>
#include <QGuiApplication>
#include <QImage>
#include <QKeyEvent>
#include <QMimeData>
#include <QUrl>

// File managers also offer the paths as text. Other text beside them is what the user means.
static QStringList CopiedFiles(const QMimeData& data)
{
    // An address that is not local gives an empty path. That is no file, so a copied web link
    // makes the whole result empty.
    QStringList files;
    for (const QUrl& url : data.urls())
        files += url.toLocalFile();
    const QStringList lines = data.text().split(u'\n', Qt::SkipEmptyParts);
    const bool isOnlyFiles =
        std::ranges::all_of(files, [](const QString& file) { return QFileInfo(file).isFile(); }) &&
        std::ranges::all_of(lines, [&](const QString& line) {
            // A line may be a plain path or a file address; both lead to the same local path.
            // Trimming removes the carriage return that may end a line.
            return files.contains(QUrl::fromUserInput(line.trimmed()).toLocalFile());
        });
    return isOnlyFiles ? files : QStringList();
}

// The note holds the only copy, which may be a colleague's.
bool TFormStdNotizen::MayReplaceAttachment()
{
    // What counts is the attachment in the fields, even if it is not stored yet. Without one,
    // nothing is asked.
    const QString& present = m_typed.attachment.fileName;
    return present.isEmpty() ||
           ShowMessageDialog(
               WideFormat(TranslateText("!!An dieser Notiz hängt schon %s. Durch die neue Datei ersetzen?"),
                          {present}),
               TPromptKind::Confirmation, PromptYes | PromptNo, PromptNo) == ModalYes;
}

void TFormStdNotizen::ChooseAttachment()
{
    if (const std::optional<QString> fileName = ShowFileDialog({.title = "!!Eine Datei anhängen"}))
        AttachFile(*fileName);
}

void TFormStdNotizen::AttachFile(const QString& fileName)
{
    if (!MayReplaceAttachment())
        return;
    TSourceFile file(fileName);
    // The size is checked before reading, so that a file that is too long is not loaded first.
    CheckSize(file.size(), fileName);
    const auto waitCursor = CreateWaitCursor();
    QByteArray data;
    data.reserve(file.size());
    for (QByteArray block; file.ReadBlock(block);)
        data += block;
    // Only the name is kept, without its folder.
    SetAttachment({QFileInfo(file).fileName(), data});
}

void TFormStdNotizen::AttachPicture(const QImage& picture)
{
    if (!MayReplaceAttachment())
        return;
    const QString fileName = TranslateText("!!Bild") + ".png";
    QByteArray data;
    {
        // The block ends the wait cursor before CheckSize can throw.
        const auto waitCursor = CreateWaitCursor();
        QBuffer buffer(&data);
        picture.save(&buffer, "PNG");
    }
    // The size is known only once the picture is encoded, so this check can't come earlier, as it
    // does for a file.
    CheckSize(data.size(), fileName);
    SetAttachment({fileName, data});
}

void TFormStdNotizen::CheckSize(qint64 size, const QString& fileName) const
{
    // A file of exactly the maximum size is accepted. The exception comes before SetAttachment, so
    // the previous attachment stays.
    if (size > GetDbs().GetDataBase().GetMaxBlobSize())
        throw NqException(TranslateText("!!Datei ist zu lang:") + u' ' + fileName);
}

// The program that the data came from waits until they are taken. So the questions come afterwards.
bool TFormStdNotizen::AttachData(const QMimeData& data)
{
    // SetParameters hides this row when the database has no field for attachments; the data are
    // then left to the editor.
    if (m_attachmentRow->isHidden())
        return false;
    // The work gets copies of the names or the picture, since the data may be gone when it runs.
    const auto later = [this](const auto& work) {
        QMetaObject::invokeMethod(this, work, Qt::QueuedConnection);
    };
    const QStringList files = CopiedFiles(data);
    // Text beside a picture wins, and the picture is then ignored.
    const QImage picture = files.isEmpty() && !data.hasText() ? data.imageData().value<QImage>() : QImage();
    if (files.size() > 1)
        later([] { ShowInfoMessage("!!An einer Notiz kann nur eine Datei hängen."); });
    else if (!files.isEmpty())
        later([this, file = files.first()] { AttachFile(file); });
    else if (!picture.isNull())
        later([this, picture] { AttachPicture(picture); });
    // Several files count as taken although none is attached; otherwise their paths would land in
    // the note as text.
    return !files.isEmpty() || !picture.isNull();
}

// The title has the cursor first.
bool TFormStdNotizen::eventFilter(QObject* watched, QEvent* event)
{
    // The type is tested first, because the cast is valid only for a key event.
    const QMimeData* copied =
        event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->matches(QKeySequence::Paste)
            ? QGuiApplication::clipboard()->mimeData()
            : nullptr;
    // Returning true keeps the key from the title, which would otherwise paste as well.
    return (copied && AttachData(*copied)) || TArvForm::eventFilter(watched, event);
}

// The copy can't be written: what is changed in it would not come back into the note.
void TFormStdNotizen::OpenAttachment()
{
    const auto waitCursor = CreateWaitCursor();
    const TNoteAttachment& attachment = m_typed.attachment;
    // A folder of its own lets the copy keep the attachment's name, and with it the extension.
    const QString copy = MakeTempFileName("dir") + u'/' + attachment.fileName;
    // A file that has just been attached still carries its data. Without them, they are read from
    // the stored note.
    WriteTextToFile(copy, attachment.data ? *attachment.data : ReadAttachment(GetDbs(), m_read));
    // The protection can only follow the writing, which it would prevent.
    QFile::setPermissions(copy, QFile::ReadOwner);
    OpenDocumentExternally(copy);
}

void TFormStdNotizen::SetAttachment(const TNoteAttachment& attachment)
{
    // Only the typed state changes here. UpdateControls starts the pause, after which the
    // attachment is stored with the note, or removed from it if this one is empty.
    m_typed.attachment = attachment;
    UpdateControls();
}
