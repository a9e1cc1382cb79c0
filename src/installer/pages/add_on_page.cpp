/*
 * Installs one add-on program from a page of the installer and reports there how it went.
 * TAddOnPage does the work with the setup object and the texts it is given; the two derived pages
 * choose only these. Prepare empties the page, StartWork runs the setup a single time, and the
 * outcome then ends the installer, leads to the failure pages or goes to ShowResult.
 */
#include "installer/pages/add_on_page.h"

#include "foundation/text/translation.h"
#include "interface/forms/waiting.h"
#include "interface/style/looks.h"

#include <QBoxLayout>
#include <QScopedValueRollback>

namespace {

const TAddOnTexts acrobatTexts = {
    .caption = "!!Installation Acrobat",
    .info = "!!Zusatzprogramm Acrobat Reader installieren.",
    .explanation = "!!Das System prüft den Acrobat Reader. Wird keine funktionsfähige Installation gefunden, "
                   "wird der Acrobat Reader auf Ihrem System installiert.",
    .waiting = "!!Bitte warten Sie bis die Installation des Acrobat Reader abgeschlossen ist.",
    .alreadyWorks = "!!Der Acrobat - Reader ist auf Ihrem System bereits installiert und funktionsfähig.",
    .installed = "!!Die Installation des Acrobat Readers war erfolgreich.",
    .failed = "!!Die Installation des Acrobat - Readers war nicht erfolgreich. Im Programm kann "
              "voraussichtlich keine weitere Dokumentation angezeigt werden."};

const TAddOnTexts svgTexts = {
    .caption = "!!Installation Adobe SVG Viewer",
    .info = "!!Zusatzprogramm zur Anzeige von SVG-Zeichnungen installieren.",
    .explanation = "!!Das System prüft den Adobe SVG Viewer. Wird keine funktionsfähige Installation "
                   "gefunden, wird der Adobe SVG Viewer auf Ihrem System installiert.",
    .waiting = "!!Bitte warten Sie bis die Installation des Adobe SVG Viewers abgeschlossen ist.",
    .alreadyWorks = "!!Der Adobe SVG Viewer ist auf Ihrem System bereits installiert und funktionsfähig.",
    .installed = "!!Die Installation des Adobe SVG Viewers war erfolgreich.",
    .failed = "!!Die Installation des Adobe SVG Viewers war nicht erfolgreich. Im Programm können keine SVG "
              "Zeichnungen angezeigt werden."};

// Returns the setup as a pointer to its base, so that pages for different setups can share one
// constructor of TAddOnPage.
template <typename TSetup>
std::unique_ptr<TAddOnSetup> MakeSetup(TInstallRun& run)
{
    return std::make_unique<TSetup>(run.parameters, run.config);
}

}  // namespace

TInstAcrobatDlg::TInstAcrobatDlg(TArvForm& owner, TInstHost& host)
    : TAddOnPage(owner, host, MakeSetup<TAcrobatSetup>(host.Run()), acrobatTexts)
{}

TInstSVGDlg::TInstSVGDlg(TArvForm& owner, TInstHost& host)
    : TAddOnPage(owner, host, MakeSetup<TSvgSetup>(host.Run()), svgTexts)
{}

// The page takes over the setup and keeps its own copy of the texts, as StartWork and ShowResult
// need them long after the constructor has returned.
TAddOnPage::TAddOnPage(TArvForm& owner, TInstHost& host, std::unique_ptr<TAddOnSetup> setup,
                       const TAddOnTexts& texts)
    : TInstBaseForm(owner, host, texts.caption),
      m_setup(std::move(setup)),
      m_texts(texts)
{
    SetInfo(texts.info);
    AddText(texts.explanation);
    Content().addSpacing(Scaled(16));
    m_result = AddText();
    Content().addStretch();
    m_next = AddText("!!Bitte drücken Sie Weiter, um mit der Installation fortzufahren");
}

void TAddOnPage::Prepare()
{
    m_result->clear();
    m_next->hide();
    m_host.SetButtonState(TInstButtonState::AllVisible);
    m_host.SetButtonState(TInstButtonState::BackEnabled, false);
}

void TAddOnPage::StartWork()
{
    // The flag is set before the setup runs, so a call that comes in while messages are processed
    // below returns as well. A failed run counts too and is not repeated on a later visit.
    if (std::exchange(m_hasRun, true))
        return;
    m_host.SetButtonState(m_setup->CanBeAborted() ? TInstButtonState::OnlyAbortVisible
                                                  : TInstButtonState::NoneVisible);
    SetTextKind(*m_result, TTextKind::Headline);
    m_result->setText(TranslateText(m_texts.waiting));
    TAddOnResult result = TAddOnResult::Failed;
    {
        // The inner block ends the busy state before the host is told to finish or to append
        // pages.
        const QScopedValueRollback busy(m_isBusy, true);
        // Lets the waiting text appear before Run, which comes back only with the result.
        ProcessMessagesAndIdle();
        result = m_setup->Run();
    }
    window()->activateWindow();  // the setup had its own
    // The wish to end is asked first and wins over whatever result came back.
    if (m_setup->WantsToEnd())
        m_host.Finish();
    else if (result == TAddOnResult::FailedSeriously)
        m_host.AppendFailurePages();
    else
        ShowResult(result);
}

// StartWork must keep FailedSeriously away from here: being neither Failed nor Installed, it would
// get the text for an add-on that already works.
void TAddOnPage::ShowResult(TAddOnResult result)
{
    const bool hasFailed = result == TAddOnResult::Failed;
    SetTextKind(*m_result, hasFailed ? TTextKind::Error : TTextKind::Headline);
    m_result->setText(TranslateText(hasFailed                           ? m_texts.failed
                                    : result == TAddOnResult::Installed ? m_texts.installed
                                                                        : m_texts.alreadyWorks));
    m_next->show();
    m_host.SetButtonState(TInstButtonState::AllVisible);
    // Next is enabled after a plain failure too, so a missing viewer doesn't stop the rest of the
    // installation.
    for (const TInstButtonState button : {TInstButtonState::NextEnabled, TInstButtonState::CancelEnabled})
        m_host.SetButtonState(button);
}
