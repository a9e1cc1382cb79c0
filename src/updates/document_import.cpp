/*
 * Copies the documents of an unpacked update to the waiting places that TNewDocuments gives for
 * them. CopyNamed takes one name, copies the file with its side file and remembers its folder in
 * m_folders, or notes the name as missing. CopyOthers then walks the whole update and uses
 * m_folders to find what else belongs to the documents, so a folder that is named after it has run
 * comes too late.
 */
#include "updates/document_import.h"

#include "documents/document_copies.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "foundation/text/urls.h"
#include "updates/new_documents.h"

#include <QFileInfo>
#include <algorithm>

TDocumentImport::TDocumentImport(TNewDocuments& documents, const QString& updateFolder,
                                 const QString& password, const TTell& tell)
    : m_documents(documents),
      m_updateFolder(ToDiskPath(updateFolder)),
      m_password(password),
      m_tell(tell)
{}

void TDocumentImport::CopyNamed(const QString& name)
{
    if (name.isEmpty() || IsHttpUrl(name))
        return;
    const QString source = m_documents.SourceIn(m_updateFolder, name);
    const QString target = m_documents.PlaceFor(name);
    // "docs/pump/a.htm" gives "docs/pump/", and a file at the top gives "./", which isn't noted.
    // The closing slash keeps "docs/" from matching "docs2/b.htm". The folder is noted even if the
    // file itself is absent.
    const QString folder = QDir(m_updateFolder).relativeFilePath(QFileInfo(source).path()) + u'/';
    if (folder != u"./" && !m_folders.contains(folder))
        m_folders += folder;
    if (SafeFileExists(source)) {
        Copy(name, source, target);
        CopySideFile(name, source, target);
    } else if (!m_documents.HasFormer(name)) {
        // A row may name a document that the update leaves as it was, so it is missing only if no
        // former file exists either.
        m_missing += TranslateText("!!Dokument nicht gefunden") + u' ' + name;
        m_tell(m_missing.last());
    }
}

void TDocumentImport::CopyOthers() const
{
    // MayHold is asked before PlaceFor, which would end the import with an exception. Files that
    // CopyNamed or a linking page has already brought are left alone.
    for (const QString& file : CollectFiles(m_updateFolder, {}, TSearchMode::RelativePathsInTree))
        if (BelongsToDocument(file) && m_documents.MayHold(file))
            if (const QString target = m_documents.PlaceFor(file); !SafeFileExists(target))
                Copy(file, m_documents.SourceIn(m_updateFolder, file), target);
}

void TDocumentImport::Copy(const QString& name, const QString& source, const QString& target) const
{
    // The link is a path in the update's folder, while HasFormer wants a name relative to it.
    const auto isInCatalogue = [this](const QString& link) {
        return m_documents.HasFormer(QDir(m_updateFolder).relativeFilePath(link));
    };
    // A page that another document has brought along came with all that it links to.
    if (!SafeFileExists(target) || !IsExtensionInList(QFileInfo(source).suffix(), {u"HTM", u"HTML"})) {
        QStringList problems;
        const bool isCopied = CopyUpdatedDocument(source, target, &problems, m_password, isInCatalogue);
        for (const QString& problem : problems)
            m_tell(problem);
        if (!isCopied && !problems.isEmpty())  // without any, it was a program
            throw NqException(WideFormat(TranslateText("!!Datei %s kann nicht kopiert werden"), {name}));
    }
    m_tell(WideFormat(TranslateText("!!Dokument %s kopiert"), {name}));
}

// A drawing's hotspots and the like lie beside it. Of the plain and the packed form, the newer one counts.
void TDocumentImport::CopySideFile(const QString& name, const QString& source, const QString& target) const
{
    // A file that doesn't exist has an invalid date, which Qt sorts before any valid one. So a
    // lone ".xmlz" is chosen, and with equal dates the plain form.
    const auto dateOf = [](const QString& file) { return QFileInfo(ToDiskPath(file)).lastModified(); };
    const QString extension =
        dateOf(source + ".xmlz") > dateOf(source + ".xml") ? QString(".xmlz") : QString(".xml");
    if (!SafeFileExists(source + extension))
        return;
    CopyFileIfChanged(source + extension, target + extension);
    m_tell(WideFormat(TranslateText("!!Dokument %s kopiert"), {name + extension}));
}

// It lies in the folder of one, or takes the place of a file that the catalogue has. Tables lie in no folder.
bool TDocumentImport::BelongsToDocument(const QString& file) const
{
    // "parts.xml" at the top is a table, while "docs/parts.xml" may belong to a document.
    const bool isOfTable =
        !file.contains(u'/') && IsExtensionInList(QFileInfo(file).suffix(), {u"XML", u"BLOB"});
    const auto holdsFile = [&](const QString& folder) { return file.startsWith(folder); };
    return !isOfTable && (std::ranges::any_of(m_folders, holdsFile) || m_documents.HasFormer(file));
}
