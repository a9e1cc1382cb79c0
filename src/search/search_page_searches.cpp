// What the page looks for, and what becomes of the hits.
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/text/typed_part_numbers.h"
#include "interface/grid/string_grid.h"
#include "search/document_hit_list.h"
#include "search/part_hit_list.h"
#include "search/parts_by_number.h"
#include "search/search_page.h"
#include "search/search_panel.h"

#include <QApplication>
#include <QLineEdit>
#include <QRegularExpression>

static QList<QList<TPartCriteria>> WiderSearches(const TArvConfig& config, const QString& typed,
                                                 const QList<TPartCriteria>& alternatives,
                                                 std::initializer_list<TPiece> pieces)
{
    // Begins with the number and name together, then goes through the pieces in the order given.
    // With End and Any, the quick search has up to three steps.
    QList<QList<TPartCriteria>> searches = {CriteriaForNumberAndName(config, typed)};
    for (const TPiece piece : pieces)
        searches += CriteriaForPiece(alternatives, piece);
    // An empty step would search for nothing and still count as one, so it is dropped before the
    // steps are numbered.
    searches.removeIf([](const QList<TPartCriteria>& wider) { return wider.isEmpty(); });
    return searches;
}

// The cursor begins in the field for numbers, where people also type a name. Others type a number for the
// name.
static bool MayBeInWrongField(const TPartCriterion& typed)
{
    return typed.IsNumberWithLetters() || typed.HasWords();
}

static bool IsPartNumber(const TStuecklistenFeld& field)
{
    return field.GetTableName() == MAT && HoldsNumbers(field);
}

// Of a half readable label, people write "...5-0000" as well as "???5-0000".
static QString WithMarksForDots(const QString& typed)
{
    static const QRegularExpression dots("^\\.{2,}(?=[-\\d])");
    const QString text = typed.trimmed();
    const qsizetype count = dots.match(text).capturedLength();
    return QString(count, u'?') + text.mid(count);
}

// One at a time, while the other criteria narrow the search as they stand.
static QList<TPartCriteria> CriteriaInOtherFields(const TArvConfig& config, const TPartCriteria& criteria,
                                                  const QStringList& typed)
{
    QList<TPartCriteria> alternatives;
    // typed[i] must be the text behind criteria[i]. With two doubtful criteria, the first is
    // looked for elsewhere beside the second as it stands, then the second beside the first, and
    // all these combinations go into one list of alternatives.
    for (qsizetype i = 0; i < criteria.size(); ++i) {
        if (!MayBeInWrongField(criteria[i]))
            continue;
        TPartCriteria others = criteria;
        others.removeAt(i);
        for (const TPartCriteria& elsewhere : CriteriaForWord(config, typed[i]))
            alternatives += elsewhere + others;
    }
    return alternatives;
}

// Another device has other hits.
void TFormStdSucheUndPdf::SetSearchAssembly(const TAssemblyKey& scope)
{
    // For the same device, the user's narrower scope and the hits stay. Another one resets both,
    // as an assembly chosen before may not belong to it.
    if (scope != m_root) {
        m_root = m_scope = scope;
        ClearSearches();
    }
    ShowScope();
}

void TFormStdSucheUndPdf::SetSearchDocument(const TDocumentKey& scope)
{
    // An unchanged scope repeats nothing. The pane for parts is left out since its pointer to a
    // document list is null.
    if (std::exchange(m_documentRoot, scope) != scope)
        for (const TKind kind : {Documents, Combined})
            m_panes[kind].documents->Repeat(scope);
}

void TFormStdSucheUndPdf::ChooseScope()
{
    // Without a choice the scope stays. A new one counts from the next search on; the hits in view
    // keep the scope they were found in.
    if (const auto chosen = m_host.SelectAssembly(*this, m_root, m_scope)) {
        m_scope = *chosen;
        ShowScope();
    }
    setFocus();
}

std::optional<TPositionKey> TFormStdSucheUndPdf::GetSelectedPart() const
{
    return m_chosenParts ? m_chosenParts->GetChosenPart() : std::nullopt;
}

std::optional<TAssemblyKey> TFormStdSucheUndPdf::GetSelectedAssembly() const
{
    // Asks the list for the scope of its search instead of using m_scope, which the user may have
    // changed since. Hits from the whole device give no assembly.
    if (!GetSelectedPart() || m_chosenParts->GetScope() == m_root)
        return {};
    return m_chosenParts->GetScope();
}

std::optional<TDocumentHit> TFormStdSucheUndPdf::GetSelectedDocumentHit() const
{
    return m_chosenDocuments ? m_chosenDocuments->GetChosenHit() : std::nullopt;
}

void TFormStdSucheUndPdf::Search(TKind kind)
{
    const TPane& pane = m_panes[kind];
    QList<TPartCriteria> alternatives;
    QList<TPartCriteria> inOtherFields;
    QString number;
    if (kind == Parts) {
        TPartCriteria criteria;
        QStringList typed;
        for (const auto& [field, entered] : pane.panel->GetEntries()) {
            const QString value = WithMarksForDots(entered);
            // A value that makes no criterion is left out of both lists, so that their indexes go
            // on matching.
            if (const auto criterion = MakeCriterion(GetConfig(), field, value)) {
                criteria += *criterion;
                typed += value;
            }
        }
        // Added only when something was typed, since an empty set of criteria would count as an
        // alternative and pass the test below.
        if (!criteria.isEmpty())
            alternatives += criteria;
        // Else another field may be why the number is not found.
        if (criteria.size() == 1 && IsPartNumber(criteria.first().field))
            number = typed.first();
        inOtherFields = CriteriaInOtherFields(GetConfig(), criteria, typed);
    } else {
        number = WithMarksForDots(pane.panel->GetWord());
        alternatives = CriteriaForWord(GetConfig(), number);
    }
    if (alternatives.isEmpty()) {
        pane.panel->setFocus();
        return;
    }
    // Only the quick search goes straight to a single hit; a search begun in a panel lists it.
    m_goesToOnlyHit = false;
    if (pane.documents)
        pane.documents->Search(number, m_documentRoot);
    if (pane.parts) {
        QList<QList<TPartCriteria>> wider = WiderSearches(GetConfig(), number, alternatives, {TPiece::Any});
        // The other fields come last, as one step, when the wider searches have found nothing
        // either.
        if (!inOtherFields.isEmpty())
            wider += inOtherFields;
        // Must be in place before the search begins, because the list may finish within the call
        // and PartSearchFinished reads the entry. The assignment also sets the count of steps back
        // to 0 and makes the search awaited.
        m_searches[pane.parts] = {number, wider};
        pane.parts->Search(alternatives, m_scope);
    }
}

// The page shows itself only when there is something to choose, or to wait for.
void TFormStdSucheUndPdf::QuickSearchFor(const QString& word)
{
    // There is no field until a bar has been attached.
    if (!m_quickField)
        return;
    m_quickField->setText(word);
    QuickSearch();
}

void TFormStdSucheUndPdf::QuickSearch()
{
    const QString word = WithMarksForDots(m_quickField->text());
    if (word.isEmpty() || !GetDbs().IsConnected())
        return;
    const TPane& pane = m_panes[Parts];
    // Keeps the first SetActive from turning to the documents, away from these hits.
    m_wasActive = true;
    ShowKind(Parts);
    // Otherwise the fields would show criteria that the hits do not follow. ClearFields emits no
    // Cleared, so the scope is reset here by hand.
    pane.panel->ClearFields();
    m_scope = m_root;
    ShowScope();
    m_goesToOnlyHit = true;
    const QList<TPartCriteria> alternatives = CriteriaForWord(GetConfig(), word);
    // Of a long number, people say only the last digits.
    m_searches[pane.parts] = {word,
                              WiderSearches(GetConfig(), word, alternatives, {TPiece::End, TPiece::Any})};
    pane.parts->Search(alternatives, m_root);
    // A quick result has come within the call above, and PartSearchFinished has then chosen the
    // only hit. In that case the page need not come up.
    if (pane.parts->GetChosenPart())
        return;
    m_host.ShowSearchPage();
    if (pane.parts->IsSearching() || pane.parts->Grid().RowCount() > 0)
        pane.parts->setFocus();
    else
        AskForAnotherWord();
}

void TFormStdSucheUndPdf::AskForAnotherWord()
{
    // With the word selected, the next one typed replaces it.
    m_quickField->setFocus();
    m_quickField->selectAll();
}

void TFormStdSucheUndPdf::PartSearchFinished(const TPane& pane)
{
    TPartHitList& list = *pane.parts;
    TPartSearch& search = m_searches[&list];
    const bool isElsewhere = !IsActive() || &pane != &CurrentPane() || QApplication::activeModalWidget() ||
                             QApplication::activePopupWidget();
    // A slow search that ends while the user is on another page or pane, or in a dialog or menu,
    // must not interrupt. The mark stays for the wider steps that follow. A fast one still counts
    // as awaited, even if the page is not up.
    if (list.WasSlow() && isElsewhere)
        search.isAwaited = false;
    const int count = list.Grid().RowCount();
    std::optional<TReplacedPart> replaced;
    // Asked once, after the search as typed and before any wider one. A replaced part also ends
    // the widening when no history is offered, hence the second half of the condition.
    if (count == 0 && search.widerCount == 0 && (m_offersHistory || !search.wider.isEmpty()))
        for (const QString& number : {search.number, WithoutFillingZeros(search.number)})
            if (!replaced && !number.isEmpty())
                replaced = FindReplacedPartIn(GetDbs(), number);
    // Each step ends here again with the count one higher. With three wider searches, the steps 0,
    // 1 and 2 are begun in turn, and at a count of 3 the result is final.
    if (count == 0 && !replaced && search.widerCount < search.wider.size()) {
        list.SearchWider(search.wider[search.widerCount++]);
        return;
    }
    if (!search.isAwaited)
        return;
    if (count == 0 && m_goesToOnlyHit && m_kinds->isTabVisible(Documents) && !GetDbs().IsFilterActive()) {
        // The word is put ready in the other pane, so that the user only has to change the tab and
        // start.
        m_panes[Documents].panel->SetState({search.number});
        if (list.NameSearchedPlace().isEmpty())
            list.ShowNotice("!!Suche nicht erfolgreich",
                            "!!Versuchen Sie es mit weniger Zeichen, oder suchen Sie unter „Dokumente“.");
    }
    if (count == 0 && m_goesToOnlyHit && list.Grid().hasFocus())  // where it has waited for hits
        AskForAnotherWord();
    // From here on the result is final. The hit is opened only in the pane for parts, because
    // m_goesToOnlyHit stays set after a quick search and a repeated search in the combined pane
    // ends here, too.
    if (replaced && m_offersHistory)
        OfferSuccessors(list, *replaced);
    else if (count == 1 && m_goesToOnlyHit && &pane == &m_panes[Parts])
        list.ChooseOnlyHit();
}

void TFormStdSucheUndPdf::OfferSuccessors(TPartHitList& list, const TReplacedPart& part)
{
    QStringList numbers;
    for (const TArvRecord& chosen : m_host.ChooseHistoryParts(*this, part.material, part.offersOlderParts))
        numbers += chosen.GetValue(KATALOG::K_MATNR);
    if (numbers.isEmpty())
        return;
    // With no number and no wider steps, an empty result asks for no history again. Otherwise the
    // same choice could be offered over and over.
    m_searches[&list] = {};
    // The scope is handed over as a copy, so the argument does not depend on the list while that
    // begins its new search.
    list.Search(CriteriaForNumbers(GetConfig(), numbers), TAssemblyKey(list.GetScope()));
}

void TFormStdSucheUndPdf::RepeatSearches()
{
    for (const TPane& pane : m_panes) {
        if (pane.parts)
            RepeatPartSearch(*pane.parts);
        if (pane.documents)
            pane.documents->Repeat(m_documentRoot);
    }
}

// From what was typed on: what the filter has hidden was looked for in wider and wider ways.
void TFormStdSucheUndPdf::RepeatPartSearch(TPartHitList& list)
{
    TPartSearch& search = m_searches[&list];
    search.widerCount = 0;
    // Must be read before the search starts again. If the former one had ended, this repetition
    // came from a changed filter or the like, so it opens no hit and offers no successors.
    search.isAwaited = search.isAwaited && list.IsSearching();
    list.SearchAgain();
}

void TFormStdSucheUndPdf::ClearSearches()
{
    for (const TPane& pane : m_panes) {
        if (pane.parts)
            pane.parts->Clear();
        if (pane.documents)
            pane.documents->Clear();
    }
}

// While the database is closed, the user's settings may be reset, or give way to those of another catalogue.
void TFormStdSucheUndPdf::DatabaseChanged(TArvDbs& dbs, bool& continueToChildren)
{
    // Comes first, also when the database is closed, since the hits belong to the former one. The
    // typed texts are replaced only when LoadState runs.
    ClearSearches();
    if (dbs.IsConnected())
        LoadState();
    TSearchPage::DatabaseChanged(dbs, continueToChildren);
}
