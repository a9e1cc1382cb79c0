/*
 * Puts the questions about orders and update imports to the plug-ins and combines what they
 * answer. Methods with a plug-in number ask that one through GetPlugin, so a wrong number gives
 * the same neutral answer as a missing function. The others walk through m_plugins in loading
 * order and take any, all or the last of the answers, or hand a text on from one plug-in to the
 * next. Editing and checking a record share EditOrder, which builds TOrderBuffers for each plug-in
 * and copies the results back into the edit.
 */
#include "foundation/containers/null_separated_list.h"
#include "foundation/files/file_tools.h"
#include "plugins/pair_lists.h"
#include "plugins/plugin_loader.h"

namespace {

constexpr int keyText = 400;
const QString lineEnd = "\r\n";

// A buffer for the lines, with room for more
qsizetype RoomFor(const QString& lines) { return lines.size() + ARV_SHORT_TEXT; }

// Splitting an empty text would give a list with one empty line, hence the test. "a\r\nb" gives
// two lines.
QStringList ToLines(const QString& text) { return text.isEmpty() ? QStringList() : text.split(lineEnd); }

// TOrderBuffers: the texts of an order's field or line as plug-ins get them
struct TOrderBuffers
{
    explicit TOrderBuffers(const TPluginOrderEdit& edit)
        : text1(keyText, edit.text1),
          text2(keyText, edit.text2),
          text3(keyText, edit.text3),
          joined(edit.lines.join(lineEnd)),
          lines(RoomFor(joined), joined),
          value(ARV_SHORT_TEXT, edit.value),
          newLines(RoomFor(joined)),
          newValue(ARV_SHORT_TEXT),
          linesPointer(newLines.WideBuffer()),
          valuePointer(newValue.WideBuffer()),
          record(edit.record ? RecordToWidePairs(*edit.record) : nullptr)
    {}

    // The order of the members matters, as they are initialised in the order of their declaration:
    // joined before lines and newLines, which are measured by it, and newLines and newValue before
    // the pointers into them.
    TPluginAnswer text1, text2, text3;
    QString joined;
    TPluginAnswer lines, value, newLines, newValue;
    // A plug-in gets the addresses of these two. They start at the buffers of newLines and
    // newValue, and EditOrder reads the answer from those buffers.
    char16_t *linesPointer, *valuePointer;
    TWideBuffer record;
    char16_t* newRecord = nullptr;  // the plug-in's
};

void TakeRecord(const TPlugin& plugin, char16_t* newRecord, TArvRecord* record)
{
    // Without a new record from the plug-in, the order keeps the one it has.
    if (!record || !newRecord)
        return;
    // The memory belongs to the plug-in that made it, so it goes back to the same one, also when
    // reading the record throws.
    const auto giveBack = qScopeGuard([&] { plugin.Ask(&ArvWideTable::FreeRecord, newRecord); });
    *record = RecordFromWidePairs(newRecord);
}

// The plug-ins are asked until one answers true.
template <typename TPlugins, typename TAsk>
bool EditOrder(const TPlugins& plugins, TPluginOrderEdit& edit, const TAsk& ask)
{
    return std::ranges::any_of(plugins, [&](const auto& plugin) {
        // New for each plug-in, so what one writes into its buffers does not reach the next.
        TOrderBuffers buffers(edit);
        const std::optional<ArvBool> answer = ask(*plugin, buffers);
        // A plug-in without the function leaves the edit untouched.
        if (!answer)
            return false;
        // The results are taken over before the answer is looked at. A plug-in that answers false
        // can therefore still change the record, and the next one gets it changed. The new lines
        // and the new value are overwritten by each plug-in that answers.
        TakeRecord(*plugin, buffers.newRecord, edit.record);
        edit.newLines = ToLines(buffers.newLines.Text());
        edit.newValue = buffers.newValue.Text();
        return *answer != 0;
    });
}

}  // namespace

bool TPluginLoader::QueryOrderButtonState(int buttonCode, bool state)
{
    // AskAny does not stop at the first true, so each plug-in hears of the question.
    return AskAny(IN_BOTH_TABLES(QueryOrderButtonState), buttonCode, state);
}

bool TPluginLoader::ConfirmOrderAction(const QString& orderId, TOrderAction action)
{
    const TRepetitionGuard onlyOnce;
    // The first refusal ends the round, and the plug-ins behind it are not asked. One without the
    // function agrees, so without plug-ins the action is confirmed.
    return std::ranges::all_of(m_plugins, [&](const auto& plugin) {
        return plugin->AskOrThrow(IN_BOTH_TABLES(ConfirmOrderAction), orderId, int(action)).value_or(1) != 0;
    });
}

void TPluginLoader::NotifyOrderWindow(QWidget& window)
{
    AskEach(IN_BOTH_TABLES(NotifyOrderWindow), &window);
}

std::optional<QString> TPluginLoader::GetOrderButtonCaption(int plugin)
{
    TPluginAnswer caption(ARV_TEXT);
    const bool hasButton = GetPlugin(plugin).Ask(IN_BOTH_TABLES(GetOrderButtonCaption), caption).value_or(0);
    return hasButton ? std::optional(caption.Text()) : std::nullopt;
}

int TPluginLoader::GetOrderButtonKind(int plugin)
{
    return GetPlugin(plugin).Ask(IN_BOTH_TABLES(GetOrderButtonKind)).value_or(0);
}

void TPluginLoader::OrderButtonClick(int plugin, const QString& orderId, const QString& user)
{
    // The lambda holds copies of the texts, because a command that has to wait runs after this
    // method has returned. Number and order together tell the commands apart: the button of
    // plug-in 2 for another order is a command of its own.
    RunOnce({"order " + QString::number(plugin), orderId},
            [=, this] { GetPlugin(plugin).Command(IN_BOTH_TABLES(OrderButtonClick), orderId, user); });
}

QString TPluginLoader::GetOrderText(int plugin, const QString& orderId, const QString& user)
{
    TPluginAnswer file(ARV_TEXT);
    GetPlugin(plugin).AskOrThrow(IN_BOTH_TABLES(GetOrderText), orderId, user, file);
    // Many give the bytes with which they have opened the file.
    const QString name = file.Text();
    // Turns the characters back into bytes and reads these in the encoding of the file system.
    // Where that is UTF-8, a name with "ü" that has arrived as "Ã¼" becomes C3 BC again, and so
    // "ü".
    const QString opened = QFile::decodeName(WideToCp1252(name));
    // The second reading counts only if its file exists and that of the first does not, so a name
    // that was right stays as it is.
    return SafeFileExists(opened) && !SafeFileExists(name) ? opened : name;
}

bool TPluginLoader::QueryOrderFlag(const QString& orderId, const QString& user)
{
    // The last plug-in that has the function decides; without one the answer is false.
    return AskLast(false, &ArvWideTable::QueryOrderFlag, orderId, user);
}

bool TPluginLoader::CheckOrderQuantity(const QString& text, bool flag1, bool flag2)
{
    // flag2 is also the answer when no plug-in has the function. Each plug-in gets the flag2 of
    // the caller, not the answer of the one before: if it is true, the first says 0 and the second
    // lacks the function, the result is false.
    return AskLast(flag2, &ArvWideTable::CheckOrderQuantity, text, flag1, flag2);
}

QString TPluginLoader::FilterOrderValue(const QString& text1, const QString& text2, const QString& text3,
                                        const QString& value)
{
    QString result = value;
    for (const auto& plugin : m_plugins) {
        // The buffer starts with the text so far, so a plug-in that changes nothing hands it on,
        // and the next one sees the changes of those before it.
        TPluginAnswer changed(ARV_TEXT, result);
        plugin->AskOrThrow(&ArvWideTable::FilterOrderValue, text1, text2, text3, result, changed);
        result = changed.Text();
    }
    return result;
}

QString TPluginLoader::FilterOrderFieldText(const QString& text1, const QString& text2, const QString& text3,
                                            const QString& value, int number)
{
    QString result = value;
    for (const auto& plugin : m_plugins) {
        // The same chain as in FilterOrderValue; number goes to each plug-in unchanged.
        TPluginAnswer changed(ARV_TEXT, result);
        plugin->AskOrThrow(&ArvWideTable::FilterOrderFieldText, text1, text2, text3, result, changed, number);
        result = changed.Text();
    }
    return result;
}

std::optional<QString> TPluginLoader::FilterOrderHeaderValue(int plugin, const QString& section,
                                                             const QString& value, int number,
                                                             const QString& field)
{
    // Carries the value in and the answer out, so a plug-in that leaves the buffer alone gives the
    // value back whole.
    TPluginAnswer changed(ARV_LONG_TEXT, value);
    const bool hasEntry = GetPlugin(plugin).AskOrThrow(&ArvWideTable::FilterOrderHeaderValue, number, section,
                                                       field, changed, changed.Size());
    return hasEntry ? std::optional(changed.Text()) : std::nullopt;
}

bool TPluginLoader::HasOrderFieldEditor()
{
    // Either function is enough, because EditOrderField falls back from the one to the other.
    return std::ranges::any_of(m_plugins, [](const auto& plugin) {
        return plugin->Has(&ArvWideTable::EditOrderField) || plugin->Has(&ArvWideTable::EditOrderFieldEx);
    });
}

bool TPluginLoader::EditOrderField(TPluginOrderEdit& edit)
{
    return EditOrder(m_plugins, edit, [&](const TPlugin& plugin, TOrderBuffers& of) {
        // Only EditOrderFieldEx gets the record. With the other function newRecord stays null, and
        // TakeRecord does nothing.
        return plugin.Has(&ArvWideTable::EditOrderFieldEx)
                   ? plugin.AskOrThrow(&ArvWideTable::EditOrderFieldEx, of.text1, of.text2, of.text3,
                                       of.lines, edit.flag1, edit.flag2, of.value, &of.linesPointer,
                                       &of.valuePointer, of.record, &of.newRecord)
                   : plugin.AskOrThrow(&ArvWideTable::EditOrderField, of.text1, of.text2, of.text3, of.lines,
                                       edit.flag1, edit.flag2, of.value, &of.linesPointer, &of.valuePointer);
    });
}

bool TPluginLoader::HasOrderRecordCheck()
{
    return std::ranges::any_of(
        m_plugins, [](const auto& plugin) { return plugin->Has(&ArvWideTable::CheckOrderRecord); });
}

bool TPluginLoader::CheckOrderRecord(TPluginOrderEdit& edit)
{
    // No value is passed here, so edit.newValue comes back empty from each plug-in that answers.
    return EditOrder(m_plugins, edit, [&](const TPlugin& plugin, TOrderBuffers& of) {
        return plugin.AskOrThrow(&ArvWideTable::CheckOrderRecord, of.text1, of.text2, of.text3, of.lines,
                                 &of.linesPointer, edit.flag1, edit.flag2, of.record, &of.newRecord);
    });
}

int TPluginLoader::GetOrderFieldCount(int plugin)
{
    return CountOf(plugin, &ArvWideTable::GetOrderFieldCount, "GetOrderFieldCount");
}

std::array<QString, 4> TPluginLoader::GetOrderFieldInfo(int plugin, int field, const QString& language)
{
    // The plug-in is told one size for all four buffers, so they must stay equally long; a shorter
    // one could be written past its end.
    TPluginAnswer text1(ARV_LONG_TEXT), text2(ARV_LONG_TEXT), text3(ARV_LONG_TEXT), text4(ARV_LONG_TEXT);
    GetPlugin(plugin).Ask(&ArvWideTable::GetOrderFieldInfo, field, text1, text2, text3, text4, language,
                          text1.Size());
    return {text1.Text(), text2.Text(), text3.Text(), text4.Text()};
}

QString TPluginLoader::GetOrderFieldValue(int plugin, const QString& key, const QString& text,
                                          const TArvRecord& a, const TArvRecord& b, bool flag)
{
    TPluginAnswer value(ARV_LONG_TEXT);
    // The two lists are temporaries that live until the end of the whole statement, and so as long
    // as the call.
    GetPlugin(plugin).AskOrThrow(&ArvWideTable::GetOrderFieldValue, key, text, RecordToWidePairs(a),
                                 RecordToWidePairs(b), value, value.Size(), flag);
    return value.Text();
}

int TPluginLoader::GetOrderPanelFieldCount(int plugin)
{
    return CountOf(plugin, &ArvWideTable::GetOrderPanelFieldCount, "GetOrderPanelFieldCount");
}

TPluginOrderPanelField TPluginLoader::GetOrderPanelField(int plugin, int field, const QString& panel)
{
    TPluginAnswer text1(ARV_LONG_TEXT), text2(ARV_LONG_TEXT);
    // The plug-in writes its numbers straight into the answer; if it is not called, they stay as
    // they were created.
    TPluginOrderPanelField answer;
    GetPlugin(plugin).Ask(&ArvWideTable::GetOrderPanelField, field, panel, &answer.number1, &answer.number2,
                          text1, text2, text1.Size());
    answer.text1 = text1.Text();
    answer.text2 = text2.Text();
    return answer;
}

int TPluginLoader::NotifyUpdateStep(int plugin, int step, const QString& text)
{
    // -1 stands for no answer, as from a plug-in without the function.
    return GetPlugin(plugin).AskOrThrow(IN_BOTH_TABLES(NotifyUpdateStep), step, text).value_or(-1);
}

bool TPluginLoader::ImportHook(ArvBool (*ArvWideTable::*function)(const char16_t*, char16_t*),
                               const QString& folder, QStringList& messages) const
{
    // The first plug-in that answers 0 ends the round; one without the function lets the import go
    // on.
    return std::ranges::all_of(m_plugins, [&](const auto& plugin) {
        const TWideBuffer list = AllocWideBuffer(ARV_LONG_TEXT);
        const bool goesOn = plugin->AskOrThrow(function, folder, list.get()).value_or(1);
        // Added before the answer counts, so the caller also gets the messages of the plug-in that
        // stops the import.
        messages += NullBasedWideStringToList(list.get());
        return goesOn;
    });
}

bool TPluginLoader::BeforeUpdateImport(const QString& folder, QStringList& messages)
{
    return ImportHook(&ArvWideTable::BeforeUpdateImport, folder, messages);
}

bool TPluginLoader::AfterUpdateImport(const QString& folder, QStringList& messages)
{
    return ImportHook(&ArvWideTable::AfterUpdateImport, folder, messages);
}
