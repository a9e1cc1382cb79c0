/*
 * Asks the plug-ins about related info pages, print fields and record filters, and turns their
 * answers into the program's own values. A call finds its plug-in by index or goes over m_plugins;
 * texts come back in TPluginAnswer buffers, which are read once the call has returned. Pages are
 * registered first, with the two indices that CreateRelatedInfoPage takes, while the later calls
 * for a page name an instance. Print fields are gathered into m_printFields at the first question
 * about one.
 */
#include "frame/frame_keys.h"
#include "frame/plugin_panel.h"
#include "frame/related_info_registry.h"
#include "plugins/item_records.h"
#include "plugins/pair_lists.h"
#include "plugins/plugin_loader.h"

#include <QHash>
#include <QPointer>

namespace {

// Only the first character counts, in either case: "1", "Yes" and "true" are a yes, "0" and "no"
// are not. The empty text is ruled out first, as it has no text[0].
bool IsYes(const QString& text) { return !text.isEmpty() && QStringView(u"1JTWXYjtwxy").contains(text[0]); }

// Reads values in the form "name=value", with tabs between them
QHash<QString, QString> ReadDescription(const QString& description)
{
    QHash<QString, QString> values;
    // Only the first = divides name from value, so "DisplayText=A=B" gives the value "A=B". A part
    // without = gets an empty value, and of two parts with the same name the later one counts.
    for (const QString& line : description.split(u'\t'))
        values[line.section(u'=', 0, 0)] = line.section(u'=', 1);
    return values;
}

TRelatedInfoEntry GetRelatedInfoPageInfo(const TPlugin& plugin, int page)
{
    TPluginAnswer description(ARV_PAGE_TEXT);
    plugin.Ask(&ArvWideTable::GetRelatedInfoPageInfo, page, description, description.Size());
    const QHash<QString, QString> values = ReadDescription(description.Text());
    // A missing name gives an empty text, which IsYes takes as a no. Only IsCommonInfo has another
    // default: left out it is a yes, but "IsCommonInfo=" is a no.
    return {.sectionKey = values["SectionKey"],
            .baseKey = values["BaseKey"],
            .displayText = values["DisplayText"],
            .isCommonInfo = IsYes(values.value("IsCommonInfo", "1")),
            .isVisibleByDefault = IsYes(values["DefaultVisible"]),
            .isVisibleInHostMode = IsYes(values["IsDVVisible"])};
}

// Calls a function of the plug-in that makes its window a child of the panel, and shows that. The user may
// close the panel's window while the plug-in waits for something.
void Embed(const TPlugin& plugin, void (*ArvWideTable::*function)(int, ArvWindow), int instance,
           const QPointer<TDLLPanel>& panel)
{
    plugin.Ask(function, instance, static_cast<QWidget*>(panel.data()));
    // The QPointer turns null when the panel is destroyed during the call, so the panel may be
    // used again only after this check.
    if (!panel)
        return;
    // A child that is a window of its own, such as a dialog with the panel as its parent, is left
    // alone.
    for (QWidget* window : panel->findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
        if (!window->isWindow())
            panel->Host(window);
}

}  // namespace

QString TPluginLoader::TranslatePluginText(const QString& text, int index)
{
    const TPlugin& plugin = GetPlugin(index);
    // The buffer carries the text in and the translation out, in the encoding that belongs to the
    // plug-in's table.
    TPluginAnswer translation(ARV_TEXT, text, plugin.isWide ? TPluginAnswer::Utf8 : TPluginAnswer::Ansi);
    plugin.Ask(IN_BOTH_TABLES(TranslatePluginText), translation);
    return translation.Text();
}

int TPluginLoader::CountOf(int plugin, int (*ArvWideTable::*function)(), const char* name) const
{
    constexpr int most = 1000;
    const int count = GetPlugin(plugin).Ask(function).value_or(0);
    // A count that IsWithin refuses becomes 0 and isn't cut down to the limit, so callers get all
    // entries of a plug-in or none. No answer counts as 0 too.
    return GetPlugin(plugin).IsWithin(most, count, name) ? count : 0;
}

void TPluginLoader::RegisterPluginRelatedInfoPages()
{
    const QStringList sections = {keys::PartRelatedInfo, keys::ImageRelatedInfo, keys::DocumentRelatedInfo};
    for (int plugin = 0; plugin < PluginCount(); ++plugin) {
        const int count = CountOf(plugin, &ArvWideTable::GetRelatedInfoPageCount, "GetRelatedInfoPageCount");
        for (int page = 0; page < count; ++page) {
            TRelatedInfoEntry entry = GetRelatedInfoPageInfo(GetPlugin(plugin), page);
            entry.pluginIndex = plugin;
            entry.pageIndex = page;
            // This only leaves a note: a page with an unknown section is registered like the
            // others.
            if (!sections.contains(entry.sectionKey))
                m_failures.Log("The page \"" + entry.displayText + "\" of the plug-in \"" +
                               GetPlugin(plugin).name + "\" never shows: its SectionKey is \"" +
                               entry.sectionKey + '"');
            RegisterRelatedInfoPage(entry);
        }
    }
}

std::optional<int> TPluginLoader::CreateRelatedInfoPage(int plugin, int page)
{
    // A plug-in without this function yields 0, one that has it but gives no answer yields an
    // empty optional, so the caller can tell these apart.
    return GetPlugin(plugin).Has(&ArvWideTable::CreateRelatedInfoPage)
               ? GetPlugin(plugin).Ask(&ArvWideTable::CreateRelatedInfoPage, page)
               : 0;
}

void TPluginLoader::DestroyRelatedInfoPage(int plugin, int instance)
{
    GetPlugin(plugin).Ask(&ArvWideTable::DestroyRelatedInfoPage, instance);
}

void TPluginLoader::LoadRelatedInfoPageVisibility(int plugin, int instance, const QString& key)
{
    GetPlugin(plugin).Ask(&ArvWideTable::LoadRelatedInfoPageVisibility, instance, key);
}

void TPluginLoader::SaveRelatedInfoPageVisibility(int plugin, int instance, const QString& key)
{
    GetPlugin(plugin).Ask(&ArvWideTable::SaveRelatedInfoPageVisibility, instance, key);
}

void TPluginLoader::SetRelatedInfoRequest(int plugin, int instance, const TRelInfoData& request)
{
    GetPlugin(plugin).Ask(&ArvWideTable::SetRelatedInfoRequest, instance, request);
}

bool TPluginLoader::RelatedInfoPageHasContent(int plugin, int instance)
{
    return GetPlugin(plugin).Ask(&ArvWideTable::RelatedInfoPageHasContent, instance).value_or(0) != 0;
}

void TPluginLoader::EmbedRelatedInfoPage(int plugin, int instance, TDLLPanel* panel)
{
    Embed(GetPlugin(plugin), &ArvWideTable::EmbedRelatedInfoPage, instance, panel);
}

void TPluginLoader::EmbedRelatedInfoPageForm(int plugin, int instance, TDLLPanel* panel)
{
    Embed(GetPlugin(plugin), &ArvWideTable::EmbedRelatedInfoPageForm, instance, panel);
}

int TPluginLoader::GetPrintFieldCount(int plugin)
{
    return CountOf(plugin, &ArvWideTable::GetPrintFieldCount, "GetPrintFieldCount");
}

bool TPluginLoader::PrintFieldAppliesTo(int plugin, int field, const TPluginPrintFieldUse& use)
{
    return GetPlugin(plugin)
               .Ask(&ArvWideTable::PrintFieldAppliesTo, field, use.fieldContext, int(use.isPicture),
                    use.printContext)
               .value_or(0) != 0;
}

TPluginPrintField TPluginLoader::GetPrintFieldInfo(int plugin, int field, const QString& language)
{
    TPluginAnswer table(ARV_LONG_TEXT), name(ARV_LONG_TEXT), tableCaption(ARV_LONG_TEXT),
        caption(ARV_LONG_TEXT);
    // One size is passed for the four buffers, so they must be made with the same length.
    GetPlugin(plugin).Ask(&ArvWideTable::GetPrintFieldInfo, field, table, name, tableCaption, caption,
                          language, table.Size());
    return {table.Text(), name.Text(), tableCaption.Text(), caption.Text()};
}

bool TPluginLoader::ServesPrintField(int plugin, const QString& table, const QString& field)
{
    if (!m_printFields) {
        m_printFields.emplace();
        for (int i = 0; i < PluginCount(); ++i)
            for (int j = 0, count = GetPrintFieldCount(i); j < count; ++j) {
                const TPluginPrintField served = GetPrintFieldInfo(i, j, {});
                // The tab keeps pairs apart: without it, field "AB" of table "C" and field "A" of
                // table "BC" would share the key "ABC". The lookup below must join its key in the
                // same order.
                m_printFields->SetValue(served.field + u'\t' + served.table, i);
            }
    }
    return m_printFields->TryGetValue(field + u'\t' + table) == plugin;
}

QString TPluginLoader::GetPrintFieldValue(int plugin, const TPluginPrintFieldRequest& request)
{
    TPluginAnswer value(ARV_LONG_TEXT);
    // AskOrThrow lets a failure reach the caller, who couldn't tell it from an empty value
    // otherwise.
    GetPlugin(plugin).AskOrThrow(&ArvWideTable::GetPrintFieldValue, request.table, request.field,
                                 request.flag, request.printContext, request.recordTable,
                                 RecordToWidePairs(request.record), request.language, value, value.Size());
    return value.Text();
}

bool TPluginLoader::HasRecordFilter()  // asked for every row, so one is enough
{
    return std::ranges::any_of(m_plugins, [](const auto& plugin) {
        return plugin->Ask(&ArvWideTable::HasRecordFilter).value_or(0) != 0;
    });
}

bool TPluginLoader::RecordPasses(const QString& table, const TArvRecord& record)
{
    const TWideBuffer pairs = RecordToWidePairs(record);
    return std::ranges::all_of(m_plugins, [&](const auto& plugin) {
        // Made anew for each plug-in, so that nothing one writes into it reaches the next.
        TPluginAnswer name(400, table);
        // A plug-in that gives no answer lets the record pass; the first that says no ends the
        // search.
        return plugin->Ask(&ArvWideTable::RecordPasses, name, pairs).value_or(1) != 0;
    });
}

QStringList TPluginLoader::GetFilterConditions()
{
    QStringList fields;
    for (const auto& plugin : m_plugins) {
        TPluginAnswer answer(ARV_LONG_TEXT);
        // The conditions come with \r between them, so "A\r\rB" adds A and B.
        if (plugin->Ask(&ArvWideTable::GetFilterConditions, answer, answer.Size()).value_or(0))
            fields += answer.Text().split(u'\r', Qt::SkipEmptyParts);
    }
    return fields;
}
