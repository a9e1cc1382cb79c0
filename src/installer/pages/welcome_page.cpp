#include "installer/pages/welcome_page.h"

#include <QBoxLayout>

TWelcomeDlg::TWelcomeDlg(TArvForm& owner, TInstHost& host) : TInstBaseForm(owner, host, "!!Willkommen")
{
    SetInfo("!!Installation der Software %s");
    AddText("!!Dieses Programm wird sie durch die Installation der Software auf Ihrem Computer führen.");
    AddText("!!Bitte beenden Sie jetzt alle gestarteten Windows - Anwendungen.");
    AddText("!!Falls Sie jetzt Programme schließen möchten, drücken Sie auf Beenden und schließen die "
            "gewünschten Anwendungen.");
    Content().addStretch();
    AddText("!!Bitte drücken Sie Weiter, um mit der Installation fortzufahren");
}
