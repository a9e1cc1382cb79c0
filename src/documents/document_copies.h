// Copies of documents together with the files that they need: into the catalogue, and out of it.
#pragma once

#include <QStringList>
#include <functional>

// A program stands for all files of its folder, without subfolders; the answer is then false. It is false too
// when the document can't be copied, and the messages, if wanted, tell why.

// With a password, the copy is enciphered. Without one, a PDF is protected unless the copy is to be plain.
bool CopyImportDocument(const QString& source, const QString& target, QStringList* messages,
                        const QString& password, bool isPlainCopy);
bool CopyDocumentFiles(const QString& source, const QString& target, QStringList* messages,
                       const QString& password, bool isPlainCopy);  // the password deciphers
// The files of others that CopyDocumentFiles would replace, apart from the target
QStringList FindFilesInTheWay(const QString& source, const QString& target, const QString& password);
// Copies a document of an update, which is enciphered already if there is a password. It may link to files
// that only the catalogue has.
bool CopyUpdatedDocument(const QString& source, const QString& target, QStringList* messages,
                         const QString& password, const std::function<bool(const QString& link)>& isKnown);

// The same PDF, which can be read and printed, but not changed. One that can't be read is copied as it is.
void ProtectPdfFile(const QString& source, const QString& target);
bool IsHtmlOrXmlExtension(const QString& extension);
