// TArvDbs: the catalogue database as windows use it, with what the meaning of its tables adds to rows.
#pragma once

#include "database/display_filter.h"
#include "database/document_keys.h"
#include "database/drawing_key.h"
#include "foundation/text/multi_language_text.h"
#include "sql/connection.h"

#include <span>

struct TPartsList
{
    QString level;  // of the assembly
    TArvRecords rows;
};

struct TPartsListPosition
{
    TPositionKey key;
    const TArvRecord* katalogRow = nullptr;  // rows that the caller has at hand are not read again
    const TArvRecord* materialRow = nullptr;
    const TArvRecord* priceRow = nullptr;  // else that of the user's price list
};

struct TNodeCaptionOptions
{
    const TStuecklistenDescription* description = nullptr;  // else that of the configuration
    bool keepsEmptyPlaceholders = false;
    QString captionLanguage = {};        // of the level's heading; else that of the viewer
    const TArvRecord* header = nullptr;  // else it is read
};

// A table field is "TABLE.FIELD". A field that holds a text has the number of the text, and the table SPRACHE
// has the text itself, a row for each language. Before data version 2, several fields may share a text.
//
// Implemented in a file a duty: catalogue_database.cpp, and catalogue_database_*.cpp for the creation of
// tables, texts, parts lists, drawings, documents, notes and orders.
class TArvDbs : public TArvDbsNat
{
public:
    explicit TArvDbs(TArvConfig& config);

    std::function<bool(bool forced)> OnBeforeClose;  // false keeps the database open
    bool CloseDataBase(bool forced);
    void SetConnected(bool open) override;  // asks before it closes

    // NqException when an attached update has such rows, or deletes them. Whoever writes to the main database
    // asks first: the update would hide what was written.
    void RefuseRowsOfUpdate(const QString& table, const TArvKey& key);
    TReplicationInfo GetReplicationState() { return GetDataBase().GetReplicationInfo(); }
    bool RecordExistsForRecord(const QString& table, const QStringList& keyNames, const TArvRecord& record);
    bool HasRecordsBySelect(const QString& table, const TArvKey& key);
    QString ReadBlobAsText(const QString& table, const TArvKey& key, const QString& field,
                           bool alsoUpdate = false);
    bool WriteBlobFromText(const QString& table, const TArvKey& key, const QString& field,
                           const QString& text, QStringList* warnings = nullptr);
    // False when there is no blob; then there is no file either.
    bool SaveBlobToNewFile(const QString& table, const TArvKey& key, const QString& field,
                           const QString& fileName);

    // The display filter
    std::function<void()> OnFilterChanged;
    TArvFilter& GetFilter() { return m_filter; }
    bool IsFilterActive() const { return m_filter.IsActive(); }
    void DoFilterChanged() const;
    bool PassesMaterialFilter(const TArvRecord& row);  // the material of this row of KATALOG does
    void FilterPositions(TArvRecords& rows);           // by themselves and by their materials

    // Assemblies and their parts lists; katalog_rows.h tells the kinds of rows apart.
    std::optional<TArvRecord> ReadAssemblyHeader(const TAssemblyKey& assembly);
    bool AssemblyHeaderExists(const TAssemblyKey& assembly);
    QString GetAssemblyLevel(const TAssemblyKey& assembly);
    bool KatalogRowExists(const TAssemblyKey& item, const TAssemblyKey& assembly);
    TPartsList ReadPartsList(const TAssemblyKey& assembly, bool keepHeader, bool useFilter);
    std::optional<TArvRecord> ReadMaterialOfRow(const TArvRecord& row);
    std::vector<std::optional<TArvRecord>> ReadMaterialsOfRows(std::span<const TArvRecord> rows);
    // A value for each field, the empty text where its row is missing. The second has texts for their
    // numbers.
    QStringList FillPartsListValues(const TStuecklistenFelder& fields, const TPartsListPosition& position,
                                    const QString& emptyText = {});
    QStringList GetPartsListRowTexts(const QString& language, const TStuecklistenFelder& fields,
                                     const TPartsListPosition& position, const QString& emptyText = {});
    // The second for many positions, which must have their rows of KATALOG, in few questions.
    std::vector<QStringList> GetPartsListTexts(const QString& language, const TStuecklistenFelder& fields,
                                               const std::vector<TPartsListPosition>& positions);
    QString GetNodeCaption(const TAssemblyKey& assembly, const QString& textLanguage,
                           const TNodeCaptionOptions& options = {});  // empty without a header

    // Prices. The country counts from data version 3.1 on.
    QString GetPriceCountry() const;  // the user's; empty when the prices came without countries
    QString GetPositionPrice(const TPositionKey& position);
    bool HasPrices(const QString& currency, const QString& country);  // may have to read all of them
    TArvKey GetPriceKey(const TMaterialKey& material, const QString& currency, const QString& country) const;
    std::optional<TArvRecord> ReadPriceRecord(const TMaterialKey& material, const QString& currency,
                                              const QString& country);
    TArvRecords ReadPriceRecords(const TMaterialKey& material, const QString& currency,
                                 const QString& country);

    // Documents. Their versions, and those of nodes, count from data version 3.2 on.
    TArvRecords ReadDocumentLinks(const TDocumentKey& node, const TLinkedItem& item, bool useFilter);
    void ReadDocumentLinksAhead(const QString& language, const QList<TLinkedItem>& items);  // of the top node
    bool DocumentExists(const TDocumentKey& document);
    std::optional<TArvRecord> ReadDocumentRecord(const TDocumentKey& document);
    QString GetDocumentFilePath(const TDocumentKey& document);
    QString GetDataFilePath(const QString& fileName, bool fromUpdate) const;  // a native path, or an address

    // Chapters are the rows of a node. Each may open another node (K_VKNOTEN) and show a document (K_NR).
    TArvRecords ReadChapters(const TDocumentKey& node, bool useFilter);  // in the order of running numbers
    void ReadChaptersAhead(const QList<TDocumentKey>& nodes);
    std::optional<TArvRecord> ReadChapterNode(const TDocumentKey& node);  // the node's first chapter
    std::optional<TArvRecord> ReadChapterRecord(const TChapterId& chapter);
    QString GetChapterText(const TChapterId& chapter);
    // The chapters that open the node: they stand above it, and are its children in a TKapitelHierarchie.
    TArvRecords ReadChildChapters(const TDocumentKey& node);
    TArvRecords ReadDocumentChapters(const TDocumentKey& document);  // the chapters that show the document
    void ReadDocumentsAhead(const QList<TDocumentKey>& documents);   // and the chapters that show them

    // Notes and orders. Orders belong to a user from data version 2.6 on.
    bool SaveNoteAttachment(const TNotizParameter& subject, const QString& runningNumber,
                            const QString& fileName);  // into the file
    bool LoadNoteAttachment(const TNotizParameter& subject, const QString& runningNumber,
                            const QString& fileName);
    void DeleteNote(const TNotizParameter& subject, const QString& runningNumber);
    // The headers or the lines; without an id, of all the user's orders.
    TArvRecords ReadOrderRecords(bool headers, const QString& user, const QString& orderId);
    std::optional<TArvRecord> ReadOrderHeader(const QString& user, const QString& orderId);

    // Texts
    QString GetText(const QString& tableField, const QString& language, const QString& textNumber);
    QString GetTableFieldText(const QString& table, const QString& field, const QString& language,
                              const QString& textNumber);
    QString GetMaterialText(const QString& language, const TMaterialKey& material);
    TArvMultiSprache LoadTexts(const QString& tableField, const QString& textNumber);
    void WriteTexts(const QString& tableField, const QString& textNumber, const TArvMultiSprache& texts,
                    QStringList* warnings = nullptr);  // other languages keep theirs
    void DeleteTexts(const QString& table, const QString& field, const QString& textNumber);
    void DeleteTextsOfTables(const QStringList& tables);
    QString NewTextNumber(const QString& tableField, const QString& startValue);

    // Rows together with their texts
    void WriteMultiLanguageField(const QString& table, const TArvKey& key, const QString& field,
                                 const TArvMultiSprache& texts, QStringList* warnings = nullptr);
    void DeleteRecordsWithTexts(const QString& table, const TArvKey& key);
    void DeleteRecordWithTexts(const QString& table, const TArvKey& key)
    {
        DeleteRecordsWithTexts(table, key);
    }

    // Enumerations: the values that a field may have, and their captions
    QString GetEnumNameOfField(const QString& tableField);  // empty when it has none
    QStringList GetEnumTokens(const QString& enumName);
    QStringList GetEnumTokensOfField(const QString& table, const QString& field);
    QString GetEnumText(const QString& enumName, const QString& token, const QString& language);

    // Drawings, their hotspots, and icons. A file goes into a row that is there already; false when the old
    // one stays, and the warnings tell why. ImportDrawingFile also converts it.
    bool ImportPoolImage(const TDrawingKey& drawing, const QString& fileName,
                         QStringList* warnings = nullptr);
    // Hotspots keep a photo as it is stored. For one on its side, turnToUpright gets the missing degrees.
    std::optional<QByteArray> ReadPoolImage(const TDrawingKey& drawing, int* turnToUpright = nullptr);
    bool SavePoolImageToFile(const TDrawingKey& drawing, const QString& fileName,
                             int* turnToUpright = nullptr);
    // As a side file, which SVG and 3D drawings don't need: they hold their hotspots.
    void ExportLinks(const TDrawingKey& drawing, const QString& fileName);
    void ExportImageLinks(const TDrawingKey& drawing, const QString& fileName);
    bool ImportIcon(const QString& icon, const QString& fileName, QStringList* warnings = nullptr);
    bool SaveIconToFile(const QString& icon, const QString& fileName);

    // Small values that the database keeps about itself, from data version 3.5 on
    QString ReadKeyValue(const QString& key);
    void WriteKeyValue(const QString& key, const QString& value);
    void WriteKeyValueFloat(const QString& key, double number);

    // Creation. All of the tables are new and empty then, or, after an error, all are as they were. With an
    // update database, the catalogue's tables are created there. False when the database can't be opened.
    using TCreationEvent = std::function<void(int done, int count)>;  // before each table
    bool CreateDataBase(int dataVersion, const QStringList& tables = {}, QStringList* warnings = nullptr,
                        const TCreationEvent& progress = {});
    bool CreateTables(const TArvDataBaseDescription& description, const QStringList& tables,
                      QStringList* warnings = nullptr, const TCreationEvent& progress = {});
    void EmptyTables(const QStringList& tables);  // and deletes their texts
    bool IsTableEmpty(const QString& table);      // false when there is none
    QStringList TestStringRoundTrip();            // what to tell when texts do not come back as they were

private:
    TArvKey TextKey(const QString& tableField, const QString& textNumber) const;
    void WriteIdentity(QStringList* warnings);

    TArvFilter m_filter;
};
