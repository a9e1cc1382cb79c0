/*
 * Builds the keys by which rows of DOKULINK and NOTIZ are found. Which fields a key has depends on
 * the data version, as older tables lack some of them. NoteKey extends NotesKey by the running
 * number, so a change to the one reaches the other.
 */
#include "database/document_keys.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"

#include <QCryptographicHash>

// The text of a chapter stands where others have their version. Cut to the ten characters of that field,
// chapters that begin alike would share their notes.
static QString ShortenChapterText(const QString& text)
{
    if (text.size() <= 10)
        return text;
    // The sum is taken over the whole text, so chapters with the same beginning still differ. Four
    // letters and six hex digits make ten characters: "Übersicht der Teile" becomes "_ber" and six
    // digits.
    const QByteArray sum = QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha1).toHex();
    // Other characters may take the room of several.
    QString letters = text.left(4);
    std::ranges::replace_if(
        letters, [](QChar letter) { return letter.unicode() > 127; }, u'_');
    return letters + QString::fromLatin1(sum.left(6));
}

// From MaterialDocuments on, the material is in the key even when it is empty, which keeps an
// assembly's own links apart from those of its positions. Before that, a position or a material
// gives nullopt, and callers must check for it.
std::optional<TArvKey> DocumentLinksKey(const TLinkedItem& item, int dataVersion)
{
    TArvKey key = {{DOKULINK::D_KVARI, item.assembly.number}, {DOKULINK::D_KVER, item.assembly.version}};
    if (dataVersion >= firstWith::MaterialDocuments) {
        key.push_back({DOKULINK::D_MATNR, item.material.number});
        key.push_back({DOKULINK::D_MVER, item.material.version});
    } else if (!item.assembly.IsEmpty() && item.material.IsEmpty()) {
        key.push_back({DOKULINK::D_KLFDNR, {}});
    } else {
        return std::nullopt;
    }
    return key;
}

TArvKey NotesKey(const TNotizParameter& subject, int dataVersion)
{
    TArvKey key = {
        {NOTIZ::N_SPRACH, subject.language},
        {NOTIZ::N_KVARI, subject.key},
        {NOTIZ::N_KVER, subject.type == u"K" ? ShortenChapterText(subject.version) : subject.version},
        {NOTIZ::N_KLFDNR, subject.position}};
    if (dataVersion >= firstWith::NoteTypes)
        key.push_back({NOTIZ::N_TYP, subject.type});
    if (dataVersion >= firstWith::DocumentVersions)
        key.push_back({NOTIZ::N_DVER, subject.documentVersion});
    return key;
}

TArvKey NoteKey(const TNotizParameter& subject, const QString& runningNumber, int dataVersion)
{
    TArvKey key = NotesKey(subject, dataVersion);
    key.push_back({NOTIZ::N_LFDNR, runningNumber});
    return key;
}
