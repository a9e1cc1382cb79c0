/*
 * Keeps one page's request, visibility and forms, and passes the page's wishes on to the window
 * through callbacks. A new request is only stored; the page form takes it over when it is next
 * asked for, so pages that nobody opens cost no loading. The summary form is refreshed on every
 * call instead.
 */
#include "frame/related_info.h"

#include "configuration/config.h"
#include "frame/frame_keys.h"

TRelatedInfoBaseForm::TRelatedInfoBaseForm(TRelatedInfoBase& provider) : TArvForm(&provider.Owner()) {}

TRelatedInfoBase::~TRelatedInfoBase()
{
    // The forms are created with the owner as their parent and may have gone before; the QPointer
    // is null then, and deleting null does nothing.
    delete m_summaryForm;
    delete m_pageForm;
}

void TRelatedInfoBase::LoadVisibility(const QString& key)
{
    m_configKey = key;
    // With an empty key Visible keeps its present value.
    if (!key.isEmpty())
        Visible = GetConfig().ReadAttributeBool(key, "Visible", DefaultVisible);
}

void TRelatedInfoBase::SaveVisibility(const QString& key)
{
    // The summary form stores its state even when the key is empty and nothing is written here.
    if (m_summaryForm)
        m_summaryForm->StoreState();
    if (!key.isEmpty())
        GetConfig().WriteAttributeBool(key, "Visible", Visible);
}

void TRelatedInfoBase::SetRequest(const TRelInfoData& request)
{
    m_request = request;
    // Marks the page form as outdated, so that CreatePageForm calls ShowProvider again.
    m_isPageFormLoaded = false;
}

void TRelatedInfoBase::SetPartRequest(const TRelInfoPart& part)
{
    // Replaces the whole request, so a drawing or document from an earlier one does not linger.
    // The call is virtual, and an override of SetRequest sees it too.
    SetRequest({keys::PartRelatedInfo, {}, part, {}, {}});
}

void TRelatedInfoBase::SetImageRequest(const TRelInfoDrawing& drawing)
{
    SetRequest({keys::ImageRelatedInfo, {}, {}, drawing, {}});
}

void TRelatedInfoBase::SetDocumentRequest(const TRelInfoDocument& document)
{
    SetRequest({keys::DocumentRelatedInfo, {}, {}, {}, document});
}

TRelatedInfoBaseForm* TRelatedInfoBase::CreateSummaryForm()
{
    if (!m_summaryForm)
        m_summaryForm = MakeSummaryForm();
    if (m_summaryForm)
        m_summaryForm->ShowProvider();
    return m_summaryForm;
}

TRelatedInfoBaseForm* TRelatedInfoBase::CreatePageForm()
{
    if (!m_pageForm)
        m_pageForm = MakePageForm();
    // Loads once per request: opening the page again without a new one leaves the form's contents
    // as they are.
    if (m_pageForm && !m_isPageFormLoaded) {
        m_pageForm->ShowProvider();
        m_isPageFormLoaded = true;
    }
    return m_pageForm;
}

int TRelatedInfoBase::ShowPageModal()
{
    TRelatedInfoBaseForm* form = CreatePageForm();
    // A provider without a page form answers as if the user had cancelled.
    return form ? form->ShowModal() : ModalCancel;
}

void TRelatedInfoBase::DoPageNotify(const TPositionKey& position) const
{
    if (Events.OnPageNotify)
        Events.OnPageNotify(position);
}

void TRelatedInfoBase::DoDocumentRequest(const TDocumentKey& document, const QString& page) const
{
    if (Events.OnDocumentRequest)
        Events.OnDocumentRequest(document, page);
}

bool TRelatedInfoBase::DoDocumentLinkRequest(const TDocumentKey& document) const
{
    return Events.OnDocumentLinkRequest && Events.OnDocumentLinkRequest(document);
}

void TRelatedInfoBase::DoOrderParts(const TArvRecords& positions, bool resolvesHistory) const
{
    if (Events.OnOrderParts)
        Events.OnOrderParts(positions, resolvesHistory);
}

void TRelatedInfoBase::DoShowUsage(const TAssemblyPath& path, const QString& runningNumber) const
{
    if (Events.OnShowUsage)
        Events.OnShowUsage(path, runningNumber);
}

void TRelatedInfoBase::DoNotesChanged() const
{
    if (Events.OnNotesChanged)
        Events.OnNotesChanged();
}

void TRelatedInfoBase::DoCloseAndThen(const std::function<void()>& step) const
{
    // Without a handler the step is dropped, not run at once, so callers cannot count on it having
    // happened.
    if (Events.OnCloseAndThen)
        Events.OnCloseAndThen(step);
}
