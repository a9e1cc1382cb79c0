// A plug-in that offers every function and notes each call with its arguments. Tests speak to it through its
// parameters: "calls" gives the notes and forgets them; a function's name, set to "yes" or "no", is its
// answer. Those that the environment names in FAILING_ENTRIES fail. The one whose name is the parameter
// "changesWindows" calls the viewer's functions that do so, and that of "waits" handles messages for a while.
// With "endless", there is always one more.
#include "plugins/api/arv_api.h"

#include <QEventLoop>
#include <QLabel>
#include <QPointer>
#include <QTimer>
#include <map>

namespace {

// Grows with each noted call until it is read as the parameter "calls" or cleared by the "timer".
QString calls;
// The table that InitW was given. It is kept because ChangeWindows calls back through it later.
ArvWideTable* viewer = nullptr;
// Only the functions that shall answer 0 at first need an entry: a missing one reads as an empty
// text, and NoteCall takes all but "no" for 1.
std::map<QString, QString> parameters = {{"QueryAllPluginsFlag", "no"}, {"QueryOrderButtonState", "no"},
                                         {"GetAssemblyLinkHint", "no"}, {"ResolveAssemblyLink", "no"},
                                         {"HasRecordFilter", "no"},     {"DeclinesStartScreen", "no"},
                                         {"RequestsProgramEnd", "no"},  {"section", "Stueckliste"}};
bool IsEndless() { return parameters["endless"] == "yes"; }

// Filled by InitW. The icon holds just a pointer to these pixels, so they must live as long as it
// does.
std::array<uint32_t, 16 * 16> red;
const ArvBitmap icon = {16, 16, red.data()};

QString Text(const char16_t* text) { return QStringView(text).toString(); }

QString ListText(const char16_t* list)
{
    QString text;
    // A list is a row of zero-terminated texts with an empty one at its end. The first character
    // of each is skipped: "sK_MENGE", "s7" gives "+K_MENGE+7". A null list gives an empty text.
    for (; list && *list; list += QStringView(list).size() + 1)
        text += u'+' + Text(list + 1);
    return text;
}

// How an argument is noted. A buffer that was empty gets an answer. A record begins with the name of a field.
QString Note(const char16_t* text)
{
    // A small "s" before a capital marks a record, as in "sK_MENGE", which is then read as a list.
    // "Schraube" is plain text.
    const bool isRecord = text && text[0] == u's' && QChar(text[1]).isUpper();
    return isRecord ? ListText(text) : Text(text);
}
QString Note(int number) { return QString::number(number); }
QString Note(ArvBool flag) { return flag ? QString("yes") : "no"; }
QString Note(ArvWindow window) { return window ? QString("window") : "none"; }
QString Note(const ArvItem* item)
{
    QStringList texts;
    for (const char16_t* text : item->texts)
        texts += Text(text);
    return texts.join(u'|');
}
QString Note(const ArvItemEx* item)
{
    QStringList texts;
    for (const char16_t* text : item->texts)
        texts += Text(text);
    return texts.join(u'|') + ListText(item->pathAssemblies) + ListText(item->pathVersions);
}
QString Note(const ArvRelatedInfo* request)
{
    return Text(request->pageKey) + u'|' + Text(request->assembly) + u'|' + Text(request->document) +
           ListText(request->pathAssemblies);
}
// Overloads tell input from output by const: a pointer to const is only read, while this one is a
// buffer that the function may fill. The 7 units are "answer" and its zero. A buffer that already
// holds text is noted and left as it is.
QString Note(char16_t* buffer)
{
    if (!buffer)
        return "null";
    const QString before = Text(buffer);
    if (before.isEmpty())
        std::copy_n(u"answer", 7, buffer);
    return before.isEmpty() ? QString("?") : before;
}
QString Note(char* buffer)
{
    const QString before = QString::fromUtf8(buffer);
    if (before.isEmpty())
        std::copy_n("answer", 7, buffer);
    return before.isEmpty() ? QString("?") : before;
}
QString Note(char16_t** buffer)
{
    // Static, because the viewer uses the pointer after the call has returned. FreeRecord is
    // merely noted and releases nothing.
    static char16_t record[] = u"sK_MENGE\0s7\0";
    if (!*buffer) {
        *buffer = record;
        return "record";
    }
    // If there is a buffer already, it gets a text with a line break in it: 10 characters and the
    // zero.
    std::copy_n(u"new\r\nlines", 11, *buffer);
    return "?";
}
QString Note(int* number)
{
    *number = 5;
    return "?";
}

void FailIfAsked(const QString& function)
{
    // Whole names are compared, so "QueryItemInfo" doesn't make QueryItemInfoEx fail. Without the
    // variable, the list holds one empty text, which matches no function.
    if (!qEnvironmentVariable("FAILING_ENTRIES").split(u' ').contains(function))
        return;
    if (function == "click")
        throw 5;                    // which says nothing
    throw QString("out of order");  // of no class that anybody expects
}

void WaitIfAsked(const QString& function)
{
    if (parameters["waits"] != function)
        return;
    // A nested event loop of 20 ms: the viewer handles timers and input while it is still inside
    // this call to the plug-in.
    QEventLoop answer;
    QTimer::singleShot(20, &answer, &QEventLoop::quit);
    answer.exec();
}

// Calls back into the viewer while the viewer is itself waiting for the plug-in, so it needs the
// table that InitW has stored.
void ChangeWindows()
{
    ArvRelatedInfo request = {};
    request.size = sizeof(request);
    const char16_t* const noRecords[] = {nullptr};
    viewer->ShowRelatedInfo(&request);
    viewer->AddToBasket(noRecords, 0);
    viewer->FilterChanged();
}

// The common body of the offered functions. A failure comes first, so a call that fails leaves no
// note. Noting the arguments also fills the output buffers, as the Note overloads do both. The
// numbers 3 and 4 are noted as "Name(3, 4) ". Only then are windows changed or messages handled,
// so what these cause is noted behind the call itself.
template <typename TResult, typename... TArguments>
TResult NoteCall(const char* name, TArguments... arguments)
{
    const QString function = QString::fromLatin1(name);
    FailIfAsked(function);
    calls += function + u'(' + QStringList({Note(arguments)...}).join(", ") + ") ";
    if (parameters["changesWindows"] == function)
        ChangeWindows();
    WaitIfAsked(function);
    if constexpr (!std::is_void_v<TResult>)
        return TResult(parameters[function] == "no" ? 0 : 1);
}

// The table takes plain function pointers, and a lambda converts to one only if it captures
// nothing. So the name comes as a template argument, and the types of the result and the arguments
// are deduced from the entry.
template <const char* name, typename TResult, typename... TArguments>
void Offer(TResult (*&entry)(TArguments...))
{
    entry = [](TArguments... arguments) { return NoteCall<TResult>(name, arguments...); };
}

// A template argument can't be a string literal, so each name gets a static array first. The macro
// makes a declaration and a statement and uses the variable "table" of the function around it. The
// name is at once the table's entry, the text in the notes and the parameter that sets the answer.
#define OFFER(name)                                                                                          \
    static constexpr char name##Text[] = #name;                                                              \
    Offer<name##Text>(table->name)

// These entries share the behaviour of NoteCall. Those that need a body of their own are set in
// InitW instead, so a new entry belongs in one of the two places.
void OfferAll(ArvWideTable* table)
{
    OFFER(BroadcastTexts);
    OFFER(QueryItemInfo);
    OFFER(ShowItemInfo);
    OFFER(QueryAllPluginsFlag);
    OFFER(RunItemMenuEntry);
    OFFER(ConfirmOrderAction);
    OFFER(GetOrderButtonCaption);
    OFFER(OrderButtonClick);
    OFFER(GetOrderButtonKind);
    OFFER(QueryOrderButtonState);
    OFFER(GetOrderText);
    OFFER(FilterOrderValue);
    OFFER(QueryOrderFlag);
    OFFER(DeclinesStartScreen);
    OFFER(RequestsProgramEnd);
    OFFER(NotifyUpdateStep);
    OFFER(NotifyOrderWindow);
    OFFER(NotifyWindow);
    OFFER(IsFieldVisible);
    OFFER(QueryItemInfoEx);
    OFFER(ShowItemInfoEx);
    OFFER(MayPrintDocuments);
    OFFER(NotifyClosing);
    OFFER(QueryPluginText);
    OFFER(NotifyDatabaseChanged);
    OFFER(EditOrderField);
    OFFER(SaveRelatedInfoPageVisibility);
    OFFER(LoadRelatedInfoPageVisibility);
    OFFER(DestroyRelatedInfoPage);
    OFFER(SetRelatedInfoRequest);
    OFFER(RelatedInfoPageHasContent);
    OFFER(GetAssemblyLinkHint);
    OFFER(ResolveAssemblyLink);
    OFFER(CheckOrderQuantity);
    OFFER(EditOrderFieldEx);
    OFFER(FreeRecord);
    OFFER(GetOrderFieldCount);
    OFFER(GetOrderFieldInfo);
    OFFER(GetOrderFieldValue);
    OFFER(FilterOrderFieldText);
    OFFER(HasRecordFilter);
    OFFER(RecordPasses);
    OFFER(GetFilterConditions);
    OFFER(CheckFullVersion);
    OFFER(CheckOrderRecord);
    OFFER(NotifyFilterChanged);
    OFFER(StartPlugins);
    OFFER(GetPrintFieldCount);
    OFFER(PrintFieldAppliesTo);
    OFFER(GetPrintFieldInfo);
    OFFER(GetPrintFieldValue);
    OFFER(FilterOrderHeaderValue);
    OFFER(GetOrderPanelFieldCount);
    OFFER(GetOrderPanelField);
    OFFER(NotifyCatalogueReady);
}

void GetPluginParam(const char16_t* name, char16_t* value)
{
    // Reading "calls" empties the notes in the same step, so each note is given once.
    const QString text = Text(name) == u"calls" ? std::exchange(calls, {}) : parameters[Text(name)];
    // Copies no closing zero, so the caller has to pass a buffer that is zeroed.
    std::copy_n(reinterpret_cast<const char16_t*>(text.utf16()),
                std::min<qsizetype>(text.size(), ARV_LONG_TEXT), value);
}

ArvBool SetPluginParam(const char16_t* name, const char16_t* value)
{
    parameters[Text(name)] = Text(value);
    // Setting "timer" to "50" clears the notes after 50 ms, provided that an event loop runs then.
    if (Text(name) == "timer")
        QTimer::singleShot(Text(value).toInt(), [] { calls.clear(); });
    return 1;
}

// Serves both the tool button and the menu item. Unlike in NoteCall, the failure comes last, so a
// click that fails is noted all the same.
void Clicked()
{
    calls += "clicked ";
    if (parameters["changesWindows"] == "click")
        ChangeWindows();
    WaitIfAsked("click");
    FailIfAsked("click");
}

ArvBool GetToolButton(int button, char16_t* caption, char16_t* hint, ArvCommand* click,
                      const ArvBitmap** picture, int* glyphs, ArvButtonState* state)
{
    // The counts include the closing zero: 8 letters and 1, then 7 and 1.
    std::copy_n(u"Werkzeug", 9, caption);
    std::copy_n(u"Hinweis", 8, hint);
    *click = Clicked;
    *picture = &icon;
    *glyphs = 1;
    *state = [](int, ArvBool*, ArvBool* isVisible) { *isVisible = parameters["button"] != "hidden"; };
    // There is one button, with the number 0. For others the outputs are filled too, but the
    // answer is no, which ends the list unless it is endless.
    return button == 0 || IsEndless();
}

// With the viewer's own texts
void TranslatePluginText(char* text)
{
    WaitIfAsked("TranslatePluginText");
    char16_t translated[ARV_LONG_TEXT];
    const QString key = QString::fromUtf8(text);
    GetRegisteredApi()->translateW(reinterpret_cast<const char16_t*>(key.utf16()), translated);
    // The translation replaces the key in the same buffer. It is cut to ARV_TEXT bytes with the
    // zero included.
    qstrncpy(text, Text(translated).toUtf8(), ARV_TEXT);
}

// The description is a row of "key=value" parts with tabs between them. The section can be changed
// through the parameter of that name, and the closing zero is copied if the size leaves room.
void GetRelatedInfoPageInfo(int, char16_t* description, int size)
{
    const QString text =
        "SectionKey=DATABASE\\RelatedInfo\\" + parameters["section"] +
        "\tBaseKey=Plugin\\RelatedInfo\\Test\tDisplayText=!!Lager\tIsDVVisible=1\tDefaultVisible=Ja";
    std::copy_n(reinterpret_cast<const char16_t*>(text.utf16()), std::min<qsizetype>(text.size() + 1, size),
                description);
}

void EmbedPage(int, ArvWindow panel)
{
    WaitIfAsked("EmbedPage");
    // Becomes null when the label is deleted together with its panel, so the next panel gets a new
    // label. While the label lives, further calls change nothing.
    static QPointer<QLabel> page;
    if (panel && !page)
        (page = new QLabel("Auf Lager: 7", static_cast<QWidget*>(panel)))->setObjectName("Stock");
}

}  // namespace

extern "C" void InitW(ArvWindow mainWindow, ArvWideTable* table)
{
    red.fill(0xFF0000);
    // Index 240 is the first pixel of the last row in memory.
    red[16 * 15] = 0x00FF00;  // the colour of no colour
    calls += "InitW(" + Note(mainWindow) + ") ";
    // Set before the entries are offered, since each of them may lead to ChangeWindows.
    viewer = table;
    OfferAll(table);
    table->GetLastPluginText = [](char16_t* level) {
        const QString text = parameters["level"];
        std::copy_n(reinterpret_cast<const char16_t*>(text.utf16()), text.size(), level);
        // No zero is written, so this length tells where the text ends.
        return int(text.size());
    };
    // The result of NoteCall isn't used, as the answer depends on the entry's number: only 0
    // exists, unless the list is endless.
    table->GetItemMenuEntry = [](int entry, const ArvItem* item, char16_t* caption) {
        NoteCall<void>("GetItemMenuEntry", entry, item, caption);
        return ArvBool(entry == 0 || IsEndless());
    };
    // Not noted. With "icon" set to "clear", the bitmap has nothing but pixels of the value 0.
    table->GetItemInfoIconEx = [](const ArvItemEx*) {
        FailIfAsked("GetItemInfoIconEx");
        static const std::array<uint32_t, 16 * 16> black = {};
        static const ArvBitmap clear = {16, 16, black.data()};
        return parameters["icon"] == "clear" ? &clear : &icon;
    };
    table->GetPluginParam = GetPluginParam;
    table->SetPluginParam = SetPluginParam;
    table->GetToolButton = GetToolButton;
    table->TranslatePluginText = TranslatePluginText;
    table->GetRelatedInfoPageCount = [] { return IsEndless() ? std::numeric_limits<int>::max() : 1; };
    table->GetRelatedInfoPageInfo = GetRelatedInfoPageInfo;
    // The handle differs from the page's number, 10 for page 0, so that the notes show which of
    // them the viewer passes.
    table->CreateRelatedInfoPage = [](int page) { return page + 10; };
    table->EmbedRelatedInfoPageForm = EmbedPage;
    // Without a registered API there is no menu item, but the table is complete.
    if (const ArvApi* api = GetRegisteredApi())
        api->addMenu("Zubeh\xF6r", "!!Drucken", "", Clicked);
}
