#include "installer/pages/add_on_page.h"

#include "foundation/text/translation.h"
#include "interface/forms/waiting.h"
#include "interface/style/looks.h"

#include <QBoxLayout>
#include <QScopedValueRollback>

TAddOnPage::TAddOnPage(TArvForm& owner, TInstHost& host, const TAddOnTexts& texts)
    : TInstBaseForm(owner, host, texts.caption),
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
    if (std::exchange(m_hasRun, true))
        return;
    m_host.SetButtonState(TInstButtonState::OnlyAbortVisible);
    SetTextKind(*m_result, TTextKind::Headline);
    m_result->setText(TranslateText(m_texts.waiting));
    const std::unique_ptr<TAddOnSetup> setup = MakeSetup();
    TAddOnResult result = TAddOnResult::Failed;
    {
        const QScopedValueRollback running(m_setup, setup.get());
        const QScopedValueRollback busy(m_isBusy, true);
        ProcessMessagesAndIdle();
        result = setup->Run();
    }
    window()->activateWindow();  // the setup had its own
    if (MustEnd(*setup))
        m_host.Finish();
    else if (result == TAddOnResult::FailedSeriously)
        m_host.AppendFailurePages(false);
    else
        ShowResult(result);
}

void TAddOnPage::ShowResult(TAddOnResult result)
{
    const bool hasFailed = result == TAddOnResult::Failed;
    SetTextKind(*m_result, hasFailed ? TTextKind::Error : TTextKind::Headline);
    m_result->setText(TranslateText(hasFailed                           ? m_texts.failed
                                    : result == TAddOnResult::Installed ? m_texts.installed
                                                                        : m_texts.alreadyWorks));
    m_next->show();
    m_host.SetButtonState(TInstButtonState::AllVisible);
    for (const TInstButtonState button : {TInstButtonState::NextEnabled, TInstButtonState::CancelEnabled})
        m_host.SetButtonState(button);
}

void TAddOnPage::RequestAbort()
{
    if (m_setup)
        m_setup->RequestAbort();
}

TInstAcrobatDlg::TInstAcrobatDlg(TArvForm& owner, TInstHost& host)
    : TAddOnPage(
          owner, host,
          {.caption = "!!Installation Acrobat",
           .info = "!!Zusatzprogramm Acrobat Reader installieren.",
           .explanation = "!!Das System prüft den Acrobat Reader. Wird keine funktionsfähige Installation "
                          "gefunden, wird der Acrobat Reader auf Ihrem System installiert.",
           .waiting = "!!Bitte warten Sie bis die Installation des Acrobat Reader abgeschlossen ist.",
           .alreadyWorks =
               "!!Der Acrobat - Reader ist auf Ihrem System bereits installiert und funktionsfähig.",
           .installed = "!!Die Installation des Acrobat Readers war erfolgreich.",
           .failed = "!!Die Installation des Acrobat - Readers war nicht erfolgreich. Im Programm kann "
                     "voraussichtlich keine weitere Dokumentation angezeigt werden."})
{}

std::unique_ptr<TAddOnSetup> TInstAcrobatDlg::MakeSetup()
{
    return std::make_unique<TAcrobatSetup>(Parameters(), GetConfig());
}

bool TInstAcrobatDlg::MustEnd(const TAddOnSetup& setup) const
{
    return static_cast<const TAcrobatSetup&>(setup).WantsToEnd();
}

TInstSVGDlg::TInstSVGDlg(TArvForm& owner, TInstHost& host)
    : TAddOnPage(
          owner, host,
          {.caption = "!!Installation Adobe SVG Viewer",
           .info = "!!Zusatzprogramm zur Anzeige von SVG-Zeichnungen installieren.",
           .explanation = "!!Das System prüft den Adobe SVG Viewer. Wird keine funktionsfähige Installation "
                          "gefunden, wird der Adobe SVG Viewer auf Ihrem System installiert.",
           .waiting = "!!Bitte warten Sie bis die Installation des Adobe SVG Viewers abgeschlossen ist.",
           .alreadyWorks =
               "!!Der Adobe SVG Viewer ist auf Ihrem System bereits installiert und funktionsfähig.",
           .installed = "!!Die Installation des Adobe SVG Viewers war erfolgreich.",
           .failed =
               "!!Die Installation des Adobe SVG Viewers war nicht erfolgreich. Im Programm können keine "
               "SVG Zeichnungen angezeigt werden."})
{}

std::unique_ptr<TAddOnSetup> TInstSVGDlg::MakeSetup()
{
    return std::make_unique<TSvgSetup>(Parameters(), GetConfig());
}
