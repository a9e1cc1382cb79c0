// The full-text index of a catalogue's documents.
#pragma once

#include "search/full_text_index.h"

#include <QStringList>

class TArvConfig;
class TArvDbs;
class TProgressPrompt;

QString GetFullTextIndexFolder(const TArvConfig& config);  // among the documents
QString GetUpdateIndexFolder(const TArvConfig& config);    // of what a separate update database has brought

// Makes it anew from the PDF, HTML and text files of DOKU, and returns why some of them could not be read.
// When it is cancelled, or fails with an NqException, the old one stays.
QStringList IndexDocuments(TArvDbs& dbs, TProgressPrompt* progress = nullptr);

bool HasFullTextIndex(TArvDbs& dbs);
// As TNqLucene::Search, with titles, and with the documents as the updates have left them.
TFullTextHits SearchDocuments(TArvDbs& dbs, const QString& words,
                              const std::function<bool(const TDocumentKey&)>& isWanted = {},
                              int mostHits = 1000);
