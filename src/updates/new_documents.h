// TNewDocuments: the documents that an update brings. They wait beside the old ones until the rows that name
// them are stored.
#pragma once

#include <QString>
#include <functional>
#include <memory>

class TArvDbs;
class TFileLock;

class TNewDocuments
{
public:
    // An NqException when another viewer is updating the same catalogue.
    explicit TNewDocuments(const QString& documentFolder);
    ~TNewDocuments();  // without PutInPlace, they are gone; if that failed, they wait for Finish
    TNewDocuments(const TNewDocuments&) = delete;
    TNewDocuments& operator=(const TNewDocuments&) = delete;

    // For the name in a row. An NqException when it leads out of the folder, or to where programs, settings
    // or tables lie.
    QString SourceIn(const QString& updateFolder, const QString& name) const;
    QString PlaceFor(const QString& name) const;

    // Once in the transaction that stores the rows: by that, Finish knows whether they were stored. The index
    // is that of the update, when it brings texts; the caller adds them to the user's behind the commit.
    // An NqException when a document has brought along a file that may not be replaced.
    void Announce(TArvDbs& database, const QString& indexFolder) const;
    void PutInPlace(const std::function<void()>& addTexts);

    // After a program was killed: puts in place what belongs to stored rows, lets the function add the texts
    // of that index, and deletes the rest.
    static bool HasUnfinished(const QString& documentFolder);
    static void Finish(TArvDbs& database, const QString& documentFolder,
                       const std::function<void(const QString& indexFolder)>& addTexts);

private:
    const QString m_documentFolder;
    const std::unique_ptr<TFileLock> m_lock;
    bool m_mustStay = false;
    const QString m_waitingFolder;  // has the documents in a subfolder, and beside it the name of the index
};
