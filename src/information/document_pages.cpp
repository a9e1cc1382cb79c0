/*
 * Embeds the forms for document links and for notes as pages of the information window. On
 * ShowProvider each page hands the subject of the provider's current request to its embedded form;
 * what happens there goes back to the provider as calls. The page of document links also keeps its
 * visibility in a single configuration value and looks for a document before it claims content.
 */
#include "information/document_pages.h"

#include "database/catalogue_database.h"
#include "database/document_links.h"
#include "documents/document_links_form.h"
#include "documents/notes_form.h"
#include "documents/single_document_window.h"
#include "frame/frame_keys.h"

namespace {

class TRelatedInfoDokuLinksForm : public TRelatedInfoBaseForm
{
public:
    explicit TRelatedInfoDokuLinksForm(TRelatedInfoBase& provider)
        : TRelatedInfoBaseForm(provider),
          m_provider(provider),
          m_links(new TFormStdLinksToDoku(
              this, {std::bind_front(&TRelatedInfoBase::DoDocumentLinkRequest, &provider),
                     std::bind_front(&TRelatedInfoBase::DoDocumentRequest, &provider)}))
    {
        m_links->SetUseDisplayFilter(GetDbs().IsFilterActive());
        m_links->OnShowSingle = [&provider](const QString& fileName, const QString& language,
                                            const QString& page, const QString& title) {
            // The step is meant for the time after closing, so it holds copies of the strings and
            // a reference to the owner, and nothing of this form.
            provider.DoCloseAndThen([=, &window = provider.Owner()] {
                ShowDocumentSingle(window, fileName, language, page, title);
            });
        };
        m_links->EmbedInto(this);
        setFocusProxy(m_links);
    }

    void ShowProvider() override { m_links->LoadLinks(m_provider.Request().part); }

private:
    TRelatedInfoBase& m_provider;
    TFormStdLinksToDoku* m_links;
};

class TRelatedInfoNotizForm : public TRelatedInfoBaseForm
{
public:
    explicit TRelatedInfoNotizForm(TRelatedInfoBase& provider)
        : TRelatedInfoBaseForm(provider),
          m_provider(provider),
          m_notes(new TFormStdNotizen(this))
    {
        m_notes->EmbedInto(this);
        setFocusProxy(m_notes);
        connect(m_notes, &TFormStdNotizen::NotesChanged, this, [&provider] { provider.DoNotesChanged(); });
    }

    void ShowProvider() override { m_notes->SetParameters(SubjectsOf(m_provider.Request())); }
    bool MayLeave() override { return m_notes->MayLeave(); }
    bool AwaitsText() const override { return !m_notes->HasNotes(); }

private:
    // The context key decides which member of the request counts: a drawing or a document gives
    // one subject, and any other context falls through to the part.
    TNotizParameterList SubjectsOf(const TRelInfoData& request) const
    {
        if (request.contextKey == keys::ImageRelatedInfo)
            return {NoteSubjectOf(request.drawing, GetDatabaseLanguage())};
        if (request.contextKey == keys::DocumentRelatedInfo)
            return {NoteSubjectOf(request.document)};
        return NoteSubjectsOf(request.part, GetDatabaseLanguage());
    }

    TRelatedInfoBase& m_provider;
    TFormStdNotizen* m_notes;
};

}  // namespace

// With an empty key Visible keeps the value it has; with a key but no stored value it becomes
// DefaultVisible.
void TRelatedInfoDokuLinks::LoadVisibility(const QString& key)
{
    if (!key.isEmpty())
        Visible = GetConfig().ReadBool(key, DefaultVisible);
}

void TRelatedInfoDokuLinks::SaveVisibility(const QString& key)
{
    if (!key.isEmpty())
        GetConfig().WriteBool(key, Visible);
}

// The switch is asked first, so that no search is made when it is off; unset, it counts as on. The
// search takes the state of the filter from the same place as the form does.
bool TRelatedInfoDokuLinks::HasContent()
{
    const TRelInfoPart& part = Request().part;
    return GetConfig().ReadBool(keys::DocumentLinksPage, true) &&
           FindLinkedDocument(GetDbs(), {part.position.assembly, part.material}, part.item,
                              GetDocumentLanguage(), GetDbs().IsFilterActive());
}

TRelatedInfoBaseForm* TRelatedInfoDokuLinks::MakePageForm() { return new TRelatedInfoDokuLinksForm(*this); }

TRelatedInfoBaseForm* TRelatedInfoNotiz::MakePageForm() { return new TRelatedInfoNotizForm(*this); }
