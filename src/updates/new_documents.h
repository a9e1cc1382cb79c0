// TNewDocuments: the documents that an update brings. The new files wait beside the old ones until the rows
// that name them are stored.
#pragma once

#include <QString>
#include <functional>
#include <memory>

class TArvDbs;
class TFileLock;

class TNewDocuments
{
public:
    // The catalogue's own documents may lie in another folder than those of updates. An NqException when
    // another viewer is updating the same catalogue.
    TNewDocuments(const QString& documentFolder, const QString& catalogueFolder);
    // Deletes the new files unless PutInPlace was called; if that failed, Finish completes it.
    ~TNewDocuments();
    TNewDocuments(const TNewDocuments&) = delete;
    TNewDocuments& operator=(const TNewDocuments&) = delete;

    // The file of a document whose name stands in a row: in the update, and where its copy waits. An
    // NqException when the name leads out of the folder, or to where programs, settings or tables lie.
    QString SourceIn(const QString& updateFolder, const QString& name) const;
    QString PlaceFor(const QString& name) const;
    bool MayHold(const QString& name) const;  // PlaceFor allows the name
    bool IsEmpty() const;
    bool HasFormer(const QString& name) const;  // the catalogue or an earlier update has such a file

    // Call this once in the transaction that stores the rows; by it, Finish knows whether they were
    // committed. The folder is that of the update's full-text index, or empty. An NqException when a document
    // has brought along a file that may not be replaced.
    void Announce(TArvDbs& database, const QString& number, const QString& indexFolder) const;
    // After the commit. What else belongs to the update is done by complete: its texts join the user's index,
    // and its number joins the list of installed updates.
    void PutInPlace(const std::function<void()>& complete);

    // Cleans up after a program that was killed: does what PutInPlace does for committed rows, and deletes
    // all other documents.
    static bool HasUnfinished(const QString& documentFolder);
    using TCompletion = std::function<void(const QString& number, const QString& indexFolder)>;
    static void Finish(TArvDbs& database, const QString& documentFolder, const TCompletion& complete);

private:
    const QString m_documentFolder;
    const QString m_catalogueFolder;
    const std::unique_ptr<TFileLock> m_lock;
    bool m_mustStay = false;
    // Holds the new documents in a subfolder, and files with the update's number and the path of its index
    const QString m_waitingFolder;
};
