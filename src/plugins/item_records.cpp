#include "plugins/item_records.h"

#include "foundation/containers/null_separated_list.h"

namespace {

using TItemTexts = std::array<QString, 17>;

TItemTexts ToTexts(const TItemInfoSubject& subject)
{
    const auto& [kind, part, materialText, drawing, chapter] = subject;
    if (kind == "K")
        return {kind,
                part.position.assembly.number,
                part.position.assembly.version,
                part.position.runningNumber,
                part.item.number,
                part.item.version,
                part.material.number,
                part.material.version,
                {},
                {},
                {},
                {},
                {},
                {},
                {},
                {},
                materialText};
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
            chapter.chapter.language,
            chapter.chapter.number,
            chapter.chapter.version,
            chapter.runningNumber,
            chapter.document.language,
            chapter.document.number,
            chapter.document.version,
            chapter.page,
            chapter.chapterText};
}

// An empty path leaves both buffers null.
void PathToBuffers(const TAssemblyPath& path, TWideBuffer& assemblies, TWideBuffer& versions)
{
    if (path.isEmpty())
        return;
    QStringList numbersInPath, versionsInPath;
    for (const TAssemblyKey& assembly : path) {
        numbersInPath += assembly.number;
        versionsInPath += assembly.version;
    }
    assemblies = WideListToNullBasedString(numbersInPath);
    versions = WideListToNullBasedString(versionsInPath);
}

using TFields = std::array<std::pair<const char16_t * ArvRelatedInfo::*, QString*>, 22>;

TFields FieldsOf(TRelInfoData& request)
{
    TRelInfoPart& part = request.part;
    TAssemblyKey& assembly = part.position.assembly;
    TRelInfoDocument& chapter = request.document;
    return {{{&ArvRelatedInfo::contextKey, &request.contextKey},
             {&ArvRelatedInfo::pageKey, &request.preferredKey},
             {&ArvRelatedInfo::assembly, &assembly.number},
             {&ArvRelatedInfo::assemblyVersion, &assembly.version},
             {&ArvRelatedInfo::runningNumber, &part.position.runningNumber},
             {&ArvRelatedInfo::item, &part.item.number},
             {&ArvRelatedInfo::itemVersion, &part.item.version},
             {&ArvRelatedInfo::material, &part.material.number},
             {&ArvRelatedInfo::materialVersion, &part.material.version},
             {&ArvRelatedInfo::contextAssembly, &part.contextAssembly.number},
             {&ArvRelatedInfo::contextAssemblyVersion, &part.contextAssembly.version},
             {&ArvRelatedInfo::drawing, &request.drawing.number},
             {&ArvRelatedInfo::drawingVersion, &request.drawing.version},
             {&ArvRelatedInfo::chapterLanguage, &chapter.chapter.language},
             {&ArvRelatedInfo::chapter, &chapter.chapter.number},
             {&ArvRelatedInfo::chapterVersion, &chapter.chapter.version},
             {&ArvRelatedInfo::chapterNumber, &chapter.runningNumber},
             {&ArvRelatedInfo::documentLanguage, &chapter.document.language},
             {&ArvRelatedInfo::document, &chapter.document.number},
             {&ArvRelatedInfo::documentVersion, &chapter.document.version},
             {&ArvRelatedInfo::page, &chapter.page},
             {&ArvRelatedInfo::chapterText, &chapter.chapterText}}};
}

}  // namespace

TShortItem ToShortItem(const TItemInfoSubject& subject)
{
    const TItemTexts texts = ToTexts(subject);
    TShortItem item;
    std::ranges::transform(std::array{0, 1, 2, 3, 4, 5, 6, 7, 8, 10, 11, 13, 14, 16}, item.begin(),
                           [&](int text) { return texts[size_t(text)]; });
    return item;
}

TShortItem ToShortItem(const TPluginMenuSubject& menu)
{
    const TItemTexts texts = ToTexts(menu.subject);
    TShortItem item;
    std::copy_n(texts.begin(), item.size(), item.begin());
    if (menu.subject.kind == "K")
        item.back() = texts.back();
    return item;
}

TPluginArgument<const ArvItemEx*>::TPluginArgument(const TItemInfoSubject& subject) : texts(ToTexts(subject))
{
    std::ranges::transform(texts, record.texts, ToPluginText);
    PathToBuffers(subject.part.path, pathAssemblies, pathVersions);
    record.pathAssemblies = pathAssemblies.get();
    record.pathVersions = pathVersions.get();
}

TPluginArgument<const ArvRelatedInfo*>::TPluginArgument(const TRelInfoData& data) : request(data)
{
    record.size = sizeof(record);
    for (const auto& [text, ours] : FieldsOf(request))
        record.*text = ToPluginText(*ours);
    PathToBuffers(request.part.path, pathAssemblies, pathVersions);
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
    for (qsizetype i = 0; i < assemblies.size(); ++i)
        request.part.path += TAssemblyKey{assemblies[i], versions.value(i)};
    return request;
}
