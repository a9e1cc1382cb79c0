/*
 * Turns the links of a drawing into hotspots with HTML hints. ReadSheetHotspots reads the links,
 * fetches the captions of all linked assemblies together, and then goes through the links in the
 * order read. A link to an assembly takes its hint from the source's callback or else from the
 * caption; another one takes it from the parts list row with its key. A link without usable
 * coordinates or without a target is dropped.
 */
#include "catalogue/sheet_hotspots.h"

#include "catalogue/assembly_structure.h"
#include "catalogue/parts_list_model.h"
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "fields/vis_object.h"
#include "foundation/text/html_text.h"
#include "foundation/text/numbers.h"

namespace {

// Numbers from side files keep the blanks that aligned them there.
bool HasPlace(const TArvRecord& link)
{
    const QStringList edges = {LINKS::L_KOORD_L, LINKS::L_KOORD_O, LINKS::L_KOORD_R, LINKS::L_KOORD_U};
    return std::ranges::all_of(
        edges, [&](const QString& edge) { return IsIntegerText(link.GetValue(edge).trimmed()); });
}

bool LeadsToAssembly(const TArvRecord& link) { return link.GetValue(LINKS::L_ART) == assemblyLinkKind; }

// By the key of the link; none for an assembly that the catalogue lacks.
QHash<QString, QString> ReadAssemblyCaptions(TArvDbs& dbs, const TArvRecords& links, const QString& language)
{
    QStringList keys;
    for (const TArvRecord& link : links)
        if (LeadsToAssembly(link))
            keys += link.GetValue(LINKS::L_TEXT);
    QList<TAssemblyKey> assemblies;
    std::ranges::transform(keys, std::back_inserter(assemblies), AssemblyOfLinkKey);
    QHash<QString, QString> captions;
    // The loop counts on one answer per assembly, in the order asked. The key is therefore taken
    // off for a missing label too; otherwise the captions after it would go to the wrong keys.
    for (const std::optional<TAssemblyLabel>& label : ReadLabels(dbs, assemblies, language))
        if (const QString key = keys.takeFirst(); label)
            captions.insert(key, label->caption);
    return captions;
}

QString HintOfRow(const TVisObject& vis, const TStueckRow& row, const THotspotSource& source,
                  const QString& viewerLanguage)
{
    QStringList lines;
    // The index links the two lists: values[i] of the row belongs to field i of the source, so
    // both must describe the same level.
    for (int i = 0; i < source.fields.Count(); ++i) {
        const TStuecklistenFeld& field = source.fields.GetItem(i);
        if (!field.isInLinks || row.values.value(i).isEmpty())
            continue;
        const QString caption = field.GetCaption(viewerLanguage);
        const QString value = vis.GetInlineText(field.GetTableName(), field.GetFieldName(),
                                                row.values.value(i), source.language, false);
        lines += EncodeHtmlText(caption) + ": " + value;
    }
    // Without any line the hint is really empty, not an empty HTML frame. The hotspot exists all
    // the same.
    return lines.isEmpty() ? QString() : WrapInHtml(lines.join("<br>"));
}

}  // namespace

TAssemblyKey AssemblyOfLinkKey(const QString& key)
{
    // "4711||02" gives the number 4711 and the version 02. Without the separator, the whole key is
    // the number and the version is empty.
    return {key.section("||", 0, 0), key.section("||", 1, 1)};
}

std::vector<TSheetHotspot> ReadSheetHotspots(TArvDbs& dbs, const TVisObject& vis, const TPartsListModel& rows,
                                             const THotspotSource& source)
{
    const QString viewerLanguage = dbs.GetConfig().GetViewerLanguage();
    std::vector<TSheetHotspot> hotspots;
    const TArvRecords links = dbs.ReadRecords(LINKS, source.drawing.InLinks(dbs.GetConfig()));
    const QHash<QString, QString> captions = ReadAssemblyCaptions(dbs, links, source.language);
    for (const TArvRecord& link : links) {
        if (!HasPlace(link))
            continue;
        if (LeadsToAssembly(link)) {
            // An empty text from the callback still counts as a hint and keeps the caption out.
            // Only nullopt lets the caption step in, and with neither the link is left out.
            std::optional<QString> hint = source.AskForHint ? source.AskForHint(link) : std::nullopt;
            if (const auto caption = captions.find(link.GetValue(LINKS::L_TEXT));
                !hint && caption != captions.end())
                hint = *caption;
            if (hint)
                hotspots.push_back({link, WrapInHtml(EncodeHtmlText(*hint)), true});
        } else if (const TStueckRow* row = rows.FindRowByHotspotKey(link.GetValue(LINKS::L_TEXT))) {
            // Such a hotspot opens an assembly only if its row is one; for a part it just leads to
            // the row.
            hotspots.push_back({link, HintOfRow(vis, *row, source, viewerLanguage), row->IsSubAssembly()});
        }
    }
    return hotspots;
}
