/*
 * Reads documents, the chapter nodes that show them and the links from items to them. Small
 * helpers turn a node, a document or a link into a database key and add the version field only if
 * the data version has one; the reading methods pass these keys to ReadRecord or ReadRecords. The
 * methods ending in Ahead build their keys with the same helpers, so that what they fetch matches
 * the later single reads. File names from document rows become paths in the folder of the
 * catalogue or of its update.
 */
#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/document_links.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/text/urls.h"
#include "sql/many_keys.h"

// Documents and nodes have versions from data version 3.2 on.
static bool HasVersions(const TArvConfig& config)
{
    return config.GetDataVersion() >= firstWith::DocumentVersions;
}

// Takes the key by value and appends the version as its last field, so callers can pass a
// temporary or a key they still need.
static TArvKey WithVersion(const TArvConfig& config, TArvKey key, const TArvKeyField& version)
{
    if (HasVersions(config))
        key.push_back(version);
    return key;
}

static TArvKey NodeKey(const TArvConfig& config, const TDocumentKey& node)
{
    return WithVersion(config, {{KAPITEL::K_SPRACH, node.language}, {KAPITEL::K_KNOTEN, node.number}},
                       {KAPITEL::K_KNVER, node.version});
}

static TArvKey DocumentRowKey(const TArvConfig& config, const TDocumentKey& document)
{
    return WithVersion(config, {{DOKU::D_SPRACH, document.language}, {DOKU::D_NR, document.number}},
                       {DOKU::D_VER, document.version});
}

// The key of the chapters that show the document
static TArvKey ChaptersKey(const TArvConfig& config, const TDocumentKey& document)
{
    // With versions, a chapter row has a language of its own and another for its document, and the
    // document's must be compared. Before that, K_SPRACH serves for both.
    const QString& language = HasVersions(config) ? KAPITEL::K_DSPRACH : KAPITEL::K_SPRACH;
    return WithVersion(config, {{language, document.language}, {KAPITEL::K_NR, document.number}},
                       {KAPITEL::K_NRVER, document.version});
}

static std::optional<TArvKey> DocumentLinksInNodeKey(const TArvConfig& config, const TDocumentKey& node,
                                                     const TLinkedItem& item)
{
    // Some items have no key for links in this data version. The empty result is passed on, and
    // callers must then read nothing instead of searching by node alone.
    std::optional<TArvKey> key = DocumentLinksKey(item, config.GetDataVersion());
    if (!key)
        return std::nullopt;
    key->push_back({DOKULINK::D_SPRACH, node.language});
    key->push_back({DOKULINK::D_KNOTEN, node.number});
    return WithVersion(config, *key, {DOKULINK::D_KNVER, node.version});
}

// Covers only links in the top node with its default version. ReadDocumentLinks for another node
// builds a different key and gains nothing from this.
void TArvDbs::ReadDocumentLinksAhead(const QString& language, const QList<TLinkedItem>& items)
{
    std::vector<TArvKey> keys;
    for (const TLinkedItem& item : items)
        if (auto key = DocumentLinksInNodeKey(GetConfig(), {language, topDocumentNode}, item))
            keys.push_back(std::move(*key));
    ReadAhead(*this, DOKULINK, std::move(keys));
}

TArvRecords TArvDbs::ReadDocumentLinks(const TDocumentKey& node, const TLinkedItem& item, bool useFilter)
{
    const auto key = DocumentLinksInNodeKey(GetConfig(), node, item);
    if (!key)
        return {};
    TArvRecords links = ReadRecords(DOKULINK, *key);
    if (useFilter)
        m_filter.FilterRecords(DOKULINK, links);
    return links;
}

bool TArvDbs::DocumentExists(const TDocumentKey& document)
{
    return ReadDocumentRecord(document).has_value();
}

std::optional<TArvRecord> TArvDbs::ReadDocumentRecord(const TDocumentKey& document)
{
    return ReadRecord(DOKU, DocumentRowKey(GetConfig(), document));
}

QString TArvDbs::GetDocumentFilePath(const TDocumentKey& document)
{
    const std::optional<TArvRecord> row = ReadDocumentRecord(document);
    // A document without a row gives an empty path. The row's origin goes along because it decides
    // between the two folders when the file is in neither.
    return row ? GetDataFilePath(row->GetValue(DOKU::D_FILE), row->IsFromUpdate()) : QString();
}

// Web addresses come back unchanged and absolute paths in native form. Only relative names are
// looked for in the PDF folders.
QString TArvDbs::GetDataFilePath(const QString& fileName, bool fromUpdate) const
{
    if (IsHttpUrl(fileName))
        return fileName;
    if (IsAbsolutePath(fileName))
        return ToNativePath(fileName);
    const auto pathIn = [&](const TArvConfig& config) {
        // Without a configured PDF folder, the file is taken to lie in the folder that the
        // configuration gives for an empty key.
        const QString folder = config.GetPdfPath();
        return ToDiskPath(ToStoredPath(folder.isEmpty() ? config.FolderOfKey({}) : folder) + u'\\' +
                          fileName);
    };
    const QString path = pathIn(GetConfig());
    if (!GetUpdateDataBase())
        return path;
    // An update may bring a document's row alone, and also its file alone.
    const QString updated = pathIn(GetUpdateDataBase()->GetConfig());
    // A file present in the update wins, even if the row is from the catalogue. If only the
    // catalogue has the file, its path is used, even for a row from the update. If neither has it,
    // the row's origin decides, so the path returned may name a file that does not exist.
    return SafeFileExists(updated) || (fromUpdate && !SafeFileExists(path)) ? updated : path;
}

TArvRecords TArvDbs::ReadChapters(const TDocumentKey& node, bool useFilter)
{
    TArvRecords chapters = ReadRecords(KAPITEL, NodeKey(GetConfig(), node));
    if (useFilter)
        m_filter.FilterRecords(KAPITEL, chapters);
    // Sorts by numeric value, so that running number 10 follows 9 and not 1.
    chapters.SortByKinds({{KAPITEL::K_LFDNR, TSortKind::Number}});
    return chapters;
}

void TArvDbs::ReadChaptersAhead(const QList<TDocumentKey>& nodes)
{
    std::vector<TArvKey> keys;
    for (const TDocumentKey& node : nodes)
        keys.push_back(NodeKey(GetConfig(), node));
    ReadAhead(*this, KAPITEL, std::move(keys));
}

std::optional<TArvRecord> TArvDbs::ReadChapterNode(const TDocumentKey& node)
{
    // Reads without the filter, so a node is found even if its chapters are hidden from the user.
    // The sorting in ReadChapters makes record 0 the one with the lowest running number.
    const TArvRecords chapters = ReadChapters(node, false);
    return chapters.Count() > 0 ? std::optional(chapters.GetRecord(0)) : std::nullopt;
}

std::optional<TArvRecord> TArvDbs::ReadChapterRecord(const TChapterId& chapter)
{
    // The node's key alone fits several chapters; the running number picks one of them.
    TArvKey key = NodeKey(GetConfig(), chapter.node);
    key.push_back({KAPITEL::K_LFDNR, chapter.runningNumber});
    return ReadRecord(KAPITEL, key);
}

QString TArvDbs::GetChapterText(const TChapterId& chapter)
{
    const std::optional<TArvRecord> row = ReadChapterRecord(chapter);
    return row ? row->GetValue(KAPITEL::K_TEXT) : QString();
}

TArvRecords TArvDbs::ReadChildChapters(const TDocumentKey& node)
{
    // Searches by the parent fields, so the node given here is the parent. Without versions the
    // rows have no separate parent language, and a child is taken to share its parent's.
    const TArvKey key = {{HasVersions(GetConfig()) ? KAPITEL::K_VSPRACH : KAPITEL::K_SPRACH, node.language},
                         {KAPITEL::K_VKNOTEN, node.number}};
    return ReadRecords(KAPITEL, WithVersion(GetConfig(), key, {KAPITEL::K_VKNVER, node.version}));
}

TArvRecords TArvDbs::ReadDocumentChapters(const TDocumentKey& document)
{
    return ReadRecords(KAPITEL, ChaptersKey(GetConfig(), document));
}

void TArvDbs::ReadDocumentsAhead(const QList<TDocumentKey>& documents)
{
    std::vector<TArvKey> rows;
    std::vector<TArvKey> chapters;
    std::vector<TArvKey> chaptersOfAnyVersion;
    for (const TDocumentKey& document : documents) {
        rows.push_back(DocumentRowKey(GetConfig(), document));
        chapters.push_back(ChaptersKey(GetConfig(), document));
        // For a document with an empty version, the chapters are also fetched by language and
        // number alone. The first two fields of the key just added are exactly these, so
        // ChaptersKey must keep the version last.
        if (document.version.isEmpty() && HasVersions(GetConfig()))
            chaptersOfAnyVersion.push_back({chapters.back()[0], chapters.back()[1]});
    }
    ReadAhead(*this, DOKU, std::move(rows));
    ReadAhead(*this, KAPITEL, std::move(chapters));
    // These keys have two fields while those in chapters have three here, so they go into a call
    // of their own.
    ReadAhead(*this, KAPITEL, std::move(chaptersOfAnyVersion));
}
