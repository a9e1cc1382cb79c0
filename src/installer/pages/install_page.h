// TInstBaseForm: the base of the installer's pages. TInstHost is what they ask of the installer's window.
#pragma once

#include "frame/arv_form.h"
#include "installer/setup/install_run.h"

class QBoxLayout;

enum class TInstButtonState
{
    BackEnabled,
    NextEnabled,
    CancelEnabled,
    AbortEnabled,
    BackVisible,
    NextVisible,
    CancelVisible,
    AllVisible,  // "Back", "Next" and "Exit", of which "Next" is the main step
    OnlyAbortVisible,
    NoneVisible,
    NextIsMainStep,
    CancelIsMainStep
};

enum class TInstButton
{
    Back,
    Next,
    Cancel
};

class TInstHost
{
public:
    virtual ~TInstHost() = default;

    virtual TInstallRun& Run() = 0;
    virtual void SetButtonState(TInstButtonState state, bool isOn = true) = 0;
    virtual void SetButtonCaption(TInstButton button, const QString& caption) = 0;  // until the next page
    virtual void SetStartOnClose(bool isWanted) = 0;  // "Exit" starts the installed program

    virtual void GoNext() = 0;
    virtual void Finish() = 0;  // does what "Exit" does
    virtual void StartFromMedium() = 0;
    // Call this when the files are copied or a step has failed. The pages that follow take the place of the
    // earlier ones.
    virtual void AppendAfterCopyPages() = 0;
    virtual void AppendFailurePages() = 0;
};

// A page has a headline, a line that tells what it is about, and its content below.
class TInstBaseForm : public TArvForm
{
    Q_OBJECT

public:
    TInstBaseForm(TArvForm& owner, TInstHost& host, const QString& caption);

    const QString& PageCaption() const { return m_caption; }  // a "!!" text, of its step

    virtual void Prepare() {}       // fills the page from the parameters, whenever it is shown
    virtual void StoreChoices() {}  // stores the parameters, also when the user goes back
    virtual bool MayProceed() { return true; }
    virtual bool Skip() { return false; }  // true when the page has handled "Exit" itself
    virtual void StartWork() {}            // called soon after the page is shown
    virtual void RequestAbort() {}         // asks the work to end
    virtual bool MayClose() { return true; }
    bool IsBusy() const { return m_isBusy; }
    void RefreshTexts() override;

protected:
    void SetHeadline(const QString& headline) { m_headline = headline; }  // the caption at first
    void SetInfo(const QString& text) { m_infoText = text; }  // a "!!" text with %s for the catalogue's name
    QString WithName(const QString& text) const;              // puts the catalogue's name into a text

    QBoxLayout& Content() const { return *m_content; }
    QLabel* AddText(const QString& text = {});  // a paragraph

    TInstCfgList& Parameters() const { return m_host.Run().parameters; }
    bool IsOn(const TInstParam& param) const { return Parameters().IsOn(param); }

    TInstHost& m_host;
    bool m_isBusy = false;  // while the page works, the user can't leave it

private:
    const QString m_caption;
    QString m_headline;
    QString m_infoText;
    QLabel* m_heading;
    QLabel* m_info;
    QBoxLayout* m_content;
};

QLabel* MakeParagraph(const QString& text = {});
