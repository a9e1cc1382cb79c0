/*
 * Puts a missing or unreadable place before the user and turns the answer into a yes or no for the
 * caller. The four asking functions end in WantsToWait, which returns true when the user would
 * rather wait for the old data and false when he wants to begin anew. They differ in the test made
 * before the question: one looks twice with a pause, one looks once, and two ask without looking.
 * DescribeAwayFolder asks nothing and only returns a message, or an empty string when there is
 * nothing to tell.
 */
#include "configuration/away_data.h"

#include "foundation/files/missing_data.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QThread>

// The order of the tests matters: a removable medium ends in the empty string whatever lies there,
// then comes a file in the way, and last a missing or empty folder.
QString DescribeAwayFolder(const QString& folder)
{
    const QString place = ToDiskPath(folder);
    // Judged from the text of the path alone, so it also holds when the medium isn't mounted and
    // the path doesn't exist.
    const bool isOnMedium = place.startsWith("/media/") || place.startsWith("/run/media/");
    // If /srv/cat is a file and the place is /srv/cat/data, the nearest thing that exists is that
    // file. The message then names /srv, since path() gives the folder around the file.
    const QFileInfo rest(NearestExistingFolder(place));
    if (!isOnMedium && rest.isFile())
        return WideFormat(
            TranslateText("!!Im Ordner %s liegt jetzt ein anderer Katalog. Bitte legen Sie den "
                          "richtigen Datenträger ein, oder installieren Sie Ihren Katalog neu."),
            {rest.path()});
    // isEmpty() is also true of a folder that doesn't exist, so one test covers both cases. An
    // empty one counts because a mount point stays behind as an empty folder when its share is
    // gone. Hidden files aren't counted.
    return isOnMedium || !QDir(place).isEmpty()
               ? QString()
               : WideFormat(TranslateText("!!Der Ordner %s ist nicht zu erreichen. Bitte prüfen Sie die "
                                          "Verbindung dorthin, oder installieren Sie den Katalog neu."),
                            {place});
}

// Another viewer that starts now may just be making the folder.
static bool StaysAway(const QString& path)
{
    constexpr int patience = 200;  // ms
    // What is there costs no delay; only a path that seems away pays for the pause, which blocks
    // the calling thread.
    if (!MayBeAway(path))
        return false;
    QThread::msleep(patience);
    // Only the second look decides, so a path that appears within the 200 ms doesn't lead to a
    // question.
    return MayBeAway(path);
}

// Complaint and advice come in untranslated and are translated here; the detail, a path or an
// error text, goes in as it is.
static bool WantsToWait(const QString& detail, const QString& complaint, const QString& advice)
{
    const QString question = TranslateText(complaint) + "\r\n" + detail + "\r\n\r\n" + TranslateText(advice) +
                             "\r\n\r\n" + TranslateText("!!Möchten Sie neu beginnen?");
    // Anything but an explicit Yes means waiting, so beginning anew takes a deliberate answer.
    return TUserPrompts::Current().Ask(question, TPromptKind::Warning, PromptYes | PromptNo, PromptNo) !=
           PromptYes;
}

// False has two meanings that the caller can't tell apart: the path isn't away, or it is and the
// user wants to begin anew. The question comes only after StaysAway has confirmed the first look.
bool IsAway(const QString& path, const QString& complaint)
{
    return StaysAway(path) &&
           WantsToWait(
               path, complaint,
               "!!Fehlt nur ein Netzlaufwerk oder Datenträger, antworten Sie bitte mit \"Nein\". Das "
               "Programm sucht dann beim nächsten Start wieder, und Notizen und Bestellungen, die Sie "
               "bis dahin schreiben, kommen dazu.");
}

bool AwaitsFolder(const QString& folder, const QString& complaint)
{
    // A single look without the pause. An empty folder counts as present here, unlike in
    // DescribeAwayFolder.
    return !QFileInfo::exists(folder) &&
           WantsToWait(
               folder, complaint,
               "!!Ist er nur verschoben oder im Papierkorb, oder fehlt ein Netzlaufwerk oder Datenträger, "
               "antworten Sie bitte mit \"Nein\" und bringen Sie ihn an seinen Platz zurück. Das Programm "
               "sucht dann beim nächsten Start wieder, und Notizen und Bestellungen, die Sie bis dahin "
               "schreiben, kommen dazu.");
}

// Tests nothing itself and asks at every call, so the caller must already know that the file can't
// be read.
bool AwaitsReadable(const QString& path, const QString& complaint)
{
    return WantsToWait(
        path, complaint,
        "!!Kann jemand die Datei reparieren oder Ihnen das Recht geben, sie zu lesen, antworten "
        "Sie bitte mit \"Nein\". Das Programm versucht es dann beim nächsten Start wieder, und "
        "Notizen und Bestellungen, die Sie bis dahin schreiben, kommen dazu.");
}

// Asks without testing the connection. The error text takes the place that the path has in the
// other questions.
bool AwaitsServer(const QString& error, const QString& complaint)
{
    return WantsToWait(
        error, complaint,
        "!!Sie liegen auf einem Server. Ist er nur gerade nicht zu erreichen, antworten Sie bitte mit "
        "\"Nein\". Das Programm versucht es dann beim nächsten Start wieder, und Notizen und Bestellungen, "
        "die Sie bis dahin schreiben, kommen dazu.");
}
