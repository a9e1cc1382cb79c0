/*
 * Lays out what the viewer knows about a part, drawing or document in the records that plug-ins
 * read, and turns one of these records back. ToTexts spreads a subject over 17 slots; the long
 * record takes them all, and the two ToShortItem functions each choose 14. The related-information
 * record goes through FieldsOf instead, one table for writing and reading, so both directions
 * agree. The constructors first fill strings and buffers in the argument object and then point the
 * record at them.
 */
#include "plugins/item_records.h"

#include "foundation/containers/null_separated_list.h"

namespace {

using TItemTexts = std::array<QString, 17>;

// The position carries the meaning: slots 1 to 7 are for a part, 8 to 15 for a document, and 16
// for the descriptive text of either. ToShortItem picks by these numbers, so moving a slot changes
// the short records too.
TItemTexts ToTexts(const TItemInfoSubject& subject)
{
    const auto& [kind, part, materialText, drawing, document] = subject;
    if (kind == "K")
        return {kind,
                part.assembly,
                part.assemblyVersion,
                part.runningNumber,
                part.item,
                part.itemVersion,
                part.material,
                part.materialVersion,
                {},
                {},
                {},
                {},
                {},
                {},
                {},
                {},
                materialText};
    // A drawing reuses slots 1 and 2 for its number and version; the other 14 stay empty strings.
    if (kind == "I")
        return {kind, drawing.number, drawing.version};
    return {kind,
            {},
            {},
            {},
            {},
            {},
            {},
            {},
            document.chapterLanguage,
            document.chapter,
            document.chapterVersion,
            document.runningNumber,
            document.language,
            document.number,
            document.version,
            document.page,
            document.chapterText};
}

// Turns a path of assemblies into two lists, of numbers and versions. Both stay empty for a table without
// these two columns.
void ReadPath(const T2DStringArray& path, TWideBuffer& assemblies, TWideBuffer& versions)
{
    if (path.ColCount() < 2)
        return;
    assemblies = WideListToNullBasedString(path.GetColumn(0));
    versions = WideListToNullBasedString(path.GetColumn(1));
}

using TFields = std::array<std::pair<const char16_t * ArvRelatedInfo::*, QString*>, 22>;

// The pointers lead into the request passed in, so it must outlive the result. The 22 must match
// the entries: a shorter list would still compile and leave null member pointers at the end.
TFields FieldsOf(TRelInfoData& request)
{
    TRelInfoPart& part = request.part;
    TRelInfoDocument& document = request.document;
    return {{{&ArvRelatedInfo::contextKey, &request.contextKey},
             {&ArvRelatedInfo::pageKey, &request.preferredKey},
             {&ArvRelatedInfo::assembly, &part.assembly},
             {&ArvRelatedInfo::assemblyVersion, &part.assemblyVersion},
             {&ArvRelatedInfo::runningNumber, &part.runningNumber},
             {&ArvRelatedInfo::item, &part.item},
             {&ArvRelatedInfo::itemVersion, &part.itemVersion},
             {&ArvRelatedInfo::material, &part.material},
             {&ArvRelatedInfo::materialVersion, &part.materialVersion},
             {&ArvRelatedInfo::contextAssembly, &part.contextAssembly},
             {&ArvRelatedInfo::contextAssemblyVersion, &part.contextAssemblyVersion},
             {&ArvRelatedInfo::drawing, &request.drawing.number},
             {&ArvRelatedInfo::drawingVersion, &request.drawing.version},
             {&ArvRelatedInfo::chapterLanguage, &document.chapterLanguage},
             {&ArvRelatedInfo::chapter, &document.chapter},
             {&ArvRelatedInfo::chapterVersion, &document.chapterVersion},
             {&ArvRelatedInfo::chapterNumber, &document.runningNumber},
             {&ArvRelatedInfo::documentLanguage, &document.language},
             {&ArvRelatedInfo::document, &document.number},
             {&ArvRelatedInfo::documentVersion, &document.version},
             {&ArvRelatedInfo::page, &document.page},
             {&ArvRelatedInfo::chapterText, &document.chapterText}}};
}

}  // namespace

TShortItem ToShortItem(const TItemInfoSubject& subject)
{
    const TItemTexts texts = ToTexts(subject);
    TShortItem item;
    // Slots 9, 12 and 15 are skipped, so element 9 of the short record is slot 10 and the last one
    // is slot 16.
    std::ranges::transform(std::array{0, 1, 2, 3, 4, 5, 6, 7, 8, 10, 11, 13, 14, 16}, item.begin(),
                           [&](int text) { return texts[size_t(text)]; });
    return item;
}

TShortItem ToShortItem(const TPluginMenuSubject& menu)
{
    const TItemTexts texts = ToTexts(menu.subject);
    TShortItem item;
    // Menus get the first 14 slots unshifted, so for a document the last text is slot 13, its
    // number. For a part that slot is empty, and the material text from slot 16 takes its place.
    std::copy_n(texts.begin(), item.size(), item.begin());
    if (menu.subject.kind == "K")
        item.back() = texts.back();
    return item;
}

TPluginArgument<const ArvItemEx*>::TPluginArgument(const TItemInfoSubject& subject) : texts(ToTexts(subject))
{
    std::ranges::transform(texts, record.texts, ToPluginText);
    ReadPath(subject.part.path, pathAssemblies, pathVersions);
    record.pathAssemblies = pathAssemblies.get();
    record.pathVersions = pathVersions.get();
}

// Walks its own copy of the data, not the caller's, so that the record does not depend on how long
// the caller keeps its request.
TPluginArgument<const ArvRelatedInfo*>::TPluginArgument(const TRelInfoData& data) : request(data)
{
    record.size = sizeof(record);
    for (const auto& [text, ours] : FieldsOf(request))
        record.*text = ToPluginText(*ours);
    ReadPath(request.part.path, pathAssemblies, pathVersions);
    record.pathAssemblies = pathAssemblies.get();
    record.pathVersions = pathVersions.get();
}

TRelInfoData ReadRelatedInfo(const ArvRelatedInfo& record)
{
    TRelInfoData request;
    for (const auto& [text, ours] : FieldsOf(request))
        *ours = QStringView(record.*text).toString();
    const QStringList assemblies = NullBasedWideStringToList(record.pathAssemblies);
    const QStringList versions = NullBasedWideStringToList(record.pathVersions);
    // The assemblies decide how many rows there are. With assemblies A and B but only version 1,
    // the rows are A with 1 and B with an empty version; surplus versions are dropped.
    request.part.path.SetColCount(2);
    for (qsizetype i = 0; i < assemblies.size(); ++i)
        request.part.path.AddRow({assemblies[i], versions.value(i)});
    return request;
}
