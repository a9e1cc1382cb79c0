/*
 * Hands a document to the program that is registered for it, and asks or tells the user where that
 * can't simply be done. OpenCatalogueDocumentExternally() first checks whether the document may
 * leave the viewer, and then opens it in place or as a saved copy. Both ways end in
 * OpenDocumentExternally(), which asks before it starts a file that can run. A false result means
 * that nothing was started, be it by an error, which has been shown by then, or by the user's own
 * choice.
 */
#include "documents/external_documents.h"

#include "configuration/config.h"
#include "documents/document_copies.h"
#include "documents/document_files.h"
#include "documents/documents_keys.h"
#include "foundation/containers/string_lists.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "foundation/text/urls.h"
#include "interface/forms/form.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/desktop.h"

#include <QDesktopServices>
#include <QMimeDatabase>
#include <QUrl>

namespace {

// Returns false so that a caller can report and fail in one return statement.
bool Refuse(const QString& message)
{
    ShowErrorMessage(message);
    return false;
}

// The copy is what gets opened, never the source, so changes made in the other program don't reach
// the catalogue's file.
bool OpenSavedCopy(const QString& fileName, const QString& password)
{
    const QFileInfo source(ToDiskPath(fileName));
    const std::optional<QString> target =
        ShowSaveFileDialog({.title = "!!Speichern unter",
                            .filter = QString("*.%1|*.%1").arg(source.suffix()),
                            .fileName = source.fileName(),
                            .defaultExtension = source.suffix()});
    // Choosing the source itself would copy the file onto itself. This ends as quietly as a
    // cancelled dialog.
    if (!target || QFileInfo(ToDiskPath(*target)) == source)
        return false;
    // Asked before anything is written, and No is the default button, so a hasty Enter overwrites
    // nothing.
    const QStringList inTheWay = FindFilesInTheWay(fileName, *target, password);
    if (!inTheWay.isEmpty() &&
        ShowMessageDialog(
            TranslateText("!!Diese Dateien gibt es dort schon. Möchten Sie sie überschreiben?") + "\n\n" +
                FirstLines(inTheWay),
            TPromptKind::Warning, PromptYes | PromptNo, PromptNo) != ModalYes)
        return false;
    QStringList problems;
    const bool isCopied = CopyDocumentFiles(fileName, *target, &problems, password, true);
    if (!problems.isEmpty())
        ShowErrorMessage(problems.join(u'\n'));
    // An executable whose copy failed without a listed problem still goes on:
    // OpenDocumentExternally() then reports a target that isn't there.
    return (isCopied || (problems.isEmpty() && IsExecutableExtension(source.suffix()))) &&
           OpenDocumentExternally(*target);
}

// Scripts are kinds of executables there.
bool IsTypeOfProgram(const QMimeType& type)
{
    // A type matches by itself or by one of its ancestors.
    return std::ranges::any_of(QStringList{"application/x-executable", "application/x-sharedlib",
                                           "application/x-desktop", "application/x-ms-dos-executable",
                                           "application/x-msdownload"},
                               [&](const QString& name) { return type.inherits(name); });
}

bool HasNameOfProgram(const QFileInfo& file)
{
    // suffix() is what follows the last dot, so "report.pdf.exe" counts as "exe". A name may fit
    // several types, and one program among them is enough.
    return IsExecutableExtension(file.suffix()) ||
           IsExtensionInList(file.suffix(),
                             {u"APPIMAGE", u"CMD", u"CPL",  u"DEB", u"DESKTOP", u"FLATPAK", u"FLATPAKREF",
                              u"HTA",      u"JAR", u"JNLP", u"JS",  u"JSE",     u"LNK",     u"MSI",
                              u"PIF",      u"PS1", u"REG",  u"RPM", u"RUN",     u"SCR",     u"SNAP",
                              u"URL",      u"VBE", u"VBS",  u"WSF"}) ||
           std::ranges::any_of(QMimeDatabase().mimeTypesForFileName(file.fileName()), IsTypeOfProgram);
}

}  // namespace

// Desktops differ in what they go by: the name, that of a link's target, or the content.
bool CanFileRun(const QString& fileName)
{
    // For a file that doesn't exist the canonical path is empty, and the target then adds nothing
    // to the answer.
    const QFileInfo file(ToDiskPath(fileName));
    const QFileInfo target(file.canonicalFilePath());
    // isFile() is needed because folders carry the executable flag too. The look at the content
    // finds a program behind a harmless name such as "notes.txt".
    return (file.isFile() && file.isExecutable()) || HasNameOfProgram(file) || HasNameOfProgram(target) ||
           IsTypeOfProgram(QMimeDatabase().mimeTypeForFile(target, QMimeDatabase::MatchContent));
}

// The checks go from cheap to costly, and the question comes last, so nobody is asked about a file
// that isn't there.
bool OpenDocumentExternally(const QString& fileName)
{
    if (fileName.isEmpty())
        return Refuse("!!Es wurde kein Dateibetrachter angegeben");
    if (!DocumentFileExists(fileName))
        return Refuse(DocumentNotFoundText(fileName));
    if (!IsHttpUrl(fileName) && CanFileRun(fileName) &&
        ShowMessageDialog(TranslateText("!!Potentiell gefährliche Anwendung starten?") + u'\n' + fileName,
                          TPromptKind::Warning, PromptYes | PromptNo, PromptNo) != ModalYes)
        return false;
    // An address is never looked for on the disk, where "http:/../setup.exe" may name a program.
    const bool isStarted =
        IsHttpUrl(fileName) ? QDesktopServices::openUrl(QUrl(fileName)) : ShellExecuteFile(fileName);
    return isStarted ||
           Refuse(TranslateText("!!Dateibetrachter konnte nicht gestartet werden") + u'\n' + fileName);
}

bool MayLeaveViewer(const TArvConfig& config, const QString& fileName)
{
    return IsHttpUrl(fileName) || GetDocumentPassword(config).isEmpty() ||
           config.Read(keys::SavesExternalDocuments);
}

bool OpenCatalogueDocumentExternally(const TArvConfig& config, const QString& fileName)
{
    if (!MayLeaveViewer(config, fileName))
        return Refuse(
            "!!Dieses Dokument ist verschlüsselt und lässt sich nicht in einem anderen Programm öffnen");
    // Where there is no file to copy, the name goes on unchanged, and OpenDocumentExternally()
    // opens it or reports it missing.
    if (config.Read(keys::SavesExternalDocuments) && SafeFileExists(fileName))
        return OpenSavedCopy(fileName, GetDocumentPassword(config));
    return OpenDocumentExternally(fileName);
}
