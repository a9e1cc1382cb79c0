// TRelatedInfoBase: provides one page of the information window. TRelatedInfoBaseForm: what that page shows.
#pragma once

#include "database/places.h"
#include "frame/arv_form.h"

class TRelatedInfoBase;

class TRelatedInfoBaseForm : public TArvForm
{
    Q_OBJECT

public:
    explicit TRelatedInfoBaseForm(TRelatedInfoBase& provider);

    virtual void ShowProvider() {}  // called when the provider has a new request
    virtual void StoreState() {}
    virtual bool MayLeave() { return true; }           // stores what was typed; false: the user wants to stay
    virtual bool AwaitsText() const { return false; }  // it has nothing yet that typing would change
};

// What pages ask of the window. Functions that are not set do nothing, and answer no.
struct TRelatedInfoEvents
{
    std::function<void(const TPositionKey& position)> OnPageNotify = {};  // go there
    std::function<void(const TDocumentKey& document, const QString& page)> OnDocumentRequest = {};
    std::function<bool(const TDocumentKey& document)> OnDocumentLinkRequest = {};  // can the viewer show it?
    std::function<void(const TArvRecords& positions, bool resolvesHistory)> OnOrderParts = {};
    std::function<void(const TAssemblyPath& path, const QString& runningNumber)> OnShowUsage = {};
    std::function<void()> OnNotesChanged = {};
    // Closes the information window, then runs the step: a window that it opens would be locked by the modal
    // one. The page is gone when the step runs.
    std::function<void(const std::function<void()>& step)> OnCloseAndThen = {};
};

// The provider makes its forms when they are shown first, and deletes them with itself.
class TRelatedInfoBase
{
public:
    explicit TRelatedInfoBase(TArvForm& owner) : m_owner(owner) {}
    virtual ~TRelatedInfoBase();
    Q_DISABLE_COPY_MOVE(TRelatedInfoBase)

    TArvForm& Owner() const { return m_owner; }
    TArvDbs& GetDbs() const { return m_owner.GetDbs(); }
    TArvConfig& GetConfig() const { return m_owner.GetConfig(); }
    QString GetDocumentLanguage() const { return m_owner.GetDocumentLanguage(); }

    // The page's settings, below its key
    bool DefaultVisible = false;
    bool Visible = false;
    const QString& ConfigKey() const { return m_configKey; }
    virtual void LoadVisibility(const QString& key);
    virtual void SaveVisibility(const QString& key);

    // What the page is asked about
    const TRelInfoData& Request() const { return m_request; }
    virtual void SetRequest(const TRelInfoData& request);
    void SetPartRequest(const TRelInfoPart& part);
    void SetImageRequest(const TRelInfoDrawing& drawing);
    void SetDocumentRequest(const TRelInfoDocument& document);
    void ClearRequest() { TRelatedInfoBase::SetRequest({}); }
    virtual bool HasContent() { return true; }

    // Both show a form in the host, and hide it when there is none.
    virtual void EmbedSummary(QWidget* host) = 0;
    virtual void EmbedPageForm(QWidget* host) = 0;
    int ShowPageModal();
    bool MayLeave() { return !m_pageForm || m_pageForm->MayLeave(); }
    bool AwaitsText() const { return m_pageForm && m_pageForm->AwaitsText(); }
    virtual void QueryPageFlag(bool& /*isIdleWorkDone*/) {}

    TRelatedInfoEvents Events;
    bool CanOrderParts() const { return bool(Events.OnOrderParts); }
    void DoPageNotify(const TPositionKey& position) const;
    void DoDocumentRequest(const TDocumentKey& document, const QString& page) const;
    bool DoDocumentLinkRequest(const TDocumentKey& document) const;
    void DoOrderParts(const TArvRecords& positions, bool resolvesHistory) const;
    void DoShowUsage(const TAssemblyPath& path, const QString& runningNumber) const;
    void DoNotesChanged() const;
    void DoCloseAndThen(const std::function<void()>& step) const;

protected:
    virtual TRelatedInfoBaseForm* MakeSummaryForm() { return nullptr; }
    virtual TRelatedInfoBaseForm* MakePageForm() { return nullptr; }
    // The form, which knows the request then; none when the provider has no such form.
    TRelatedInfoBaseForm* CreateSummaryForm();
    TRelatedInfoBaseForm* CreatePageForm();

    QPointer<TRelatedInfoBaseForm> m_summaryForm;
    QPointer<TRelatedInfoBaseForm> m_pageForm;

private:
    TArvForm& m_owner;
    QString m_configKey;
    TRelInfoData m_request;
    bool m_isPageFormLoaded = false;
};
