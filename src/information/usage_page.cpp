/*
 * Shows the usage tree as a page of the information window. The provider keeps the direction of
 * the tree and loads and saves it with its visibility. At each ShowProvider the form takes the
 * direction and the part from the provider, and it hands the place the user wants to go to back
 * through DoShowUsage.
 */
#include "information/usage_page.h"

#include "configuration/config.h"
#include "information/information_keys.h"
#include "information/usage_tree.h"

#include <QPushButton>

namespace {

class TRelatedInfoUsageForm : public TRelatedInfoBaseForm
{
public:
    explicit TRelatedInfoUsageForm(TRelatedInfoUsage& provider)
        : TRelatedInfoBaseForm(provider),
          m_provider(provider),
          m_tree(new TFormUsageTree(this))
    {
        m_tree->btnClose->hide();
        m_tree->EmbedInto(this);
        setFocusProxy(m_tree);
        connect(m_tree, &TFormUsageTree::OnGoto, this, &TRelatedInfoUsageForm::GotoUsage);
    }

    void ShowProvider() override
    {
        const TRelInfoPart& part = m_provider.Request().part;
        // Context and direction must be set first, as ShowUsageOfMaterial starts the search with
        // them.
        m_tree->SetContextAssembly(part.contextAssembly);
        m_tree->SetUsageOption(m_provider.ShowUsageTopDown);
        m_tree->ShowUsageOfMaterial(part.material);
    }

private:
    void GotoUsage() const
    {
        // Without a selected row there is no place, and nothing happens.
        if (const std::optional<TUsagePlace> place = m_tree->GetSelectedUsage())
            m_provider.DoShowUsage(place->path, place->runningNumber);
    }

    TRelatedInfoUsage& m_provider;
    TFormUsageTree* m_tree;
};

}  // namespace

void TRelatedInfoUsage::LoadVisibility(const QString& key)
{
    TRelatedInfoBaseExe::LoadVisibility(key);
    // An empty key leaves the direction as it is.
    if (!key.isEmpty())
        ShowUsageTopDown = GetConfig().ReadBool(key + keys::UsageTopDown, false);
}

void TRelatedInfoUsage::SaveVisibility(const QString& key)
{
    TRelatedInfoBaseExe::SaveVisibility(key);
    if (!key.isEmpty())
        GetConfig().WriteBool(key + keys::UsageTopDown, ShowUsageTopDown);
}

TRelatedInfoBaseForm* TRelatedInfoUsage::MakePageForm() { return new TRelatedInfoUsageForm(*this); }
