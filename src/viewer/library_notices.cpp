/*
 * Builds a form that credits the libraries in the program, one row for each, from a table of
 * literal texts in the constructor. The rows go into a grid of name, holders and licence, and the
 * grid goes into the fields of a dialog layout. The form ends with ModalOk, whether by its button
 * or by a mouse press that reaches the form itself.
 */
#include "viewer/library_notices.h"

#include "interface/forms/dialog_layout.h"
#include "interface/style/looks.h"

TfrmAboutLizenz::TfrmAboutLizenz(TArvForm* owner) : TArvForm(owner)
{
    // For each library: its name, who holds the rights, and the licence
    const QList<QStringList> libraries = {
        {"Qt", "The Qt Company Ltd. et al.", "LGPL 3"},
        {"PDFium", "The PDFium Authors", "BSD"},
        {"Chromium", "The Chromium Authors", "BSD"},
        {"libxcb", "Bart Massey, Jamey Sharp, Josh Triplett", "MIT"},
        {"librsvg", "Raph Levien, Dom Lachowicz, Federico Mena Quintero et al.", "LGPL 2.1"},
        {"cairo", "Keith Packard, Carl Worth, Red Hat, Inc. et al.", "LGPL 2.1"},
        {"fontconfig", "Keith Packard, Patrick Lam, Red Hat, Inc. et al.", "MIT"},
        {"FreeType", "David Turner, Robert Wilhelm, Werner Lemberg", "FTL"},
        {"libtiff", "Sam Leffler, Silicon Graphics, Inc.", "libtiff"},
        {"libjpeg", "Thomas G. Lane, Guido Vollbeding, Independent JPEG Group", "IJG"},
        {"GIFLIB", "Gershon Elber, Eric S. Raymond", "MIT"},
        {"FFmpeg", "The FFmpeg developers", "LGPL 2.1, GPL 2"},
        {"CUPS", "Apple Inc., OpenPrinting", "Apache 2.0"},
        {"SQLite", "D. Richard Hipp et al.", "Public Domain"},
        {"MariaDB Connector/C", "MariaDB Corporation AB et al.", "LGPL 2.1"},
        {"unixODBC", "Peter Harvey, Nick Gorham et al.", "LGPL 2.1"},
        {"FreeTDS", "Brian Bruns, Frediano Ziglio et al.", "LGPL 2"},
        {"libcurl", "Daniel Stenberg et al.", "curl"},
        {"qpdf", "Jay Berkenbilt et al.", "Apache 2.0"},
        {"zlib", "Jean-loup Gailly, Mark Adler", "zlib"},
        {"Libgcrypt, GnuTLS", "Free Software Foundation, Inc., g10 Code GmbH et al.", "LGPL 2.1"},
        {"Breeze Icons", "KDE", "LGPL 3"},
        {"Noto Sans", "Google LLC", "OFL 1.1"},
    };

    auto* layout = new TDialogLayout(*this, "!!Lizenzinformation");
    layout->Heading().setText("!!Lizenzinformationen zu verwendeten Bibliotheken");
    auto* rows = new QGridLayout;
    rows->setHorizontalSpacing(Scaled(24));
    rows->setVerticalSpacing(Scaled(4));  // so that all fit on a low screen
    // The index in the list is also the row in the grid, so the order above is the order on
    // screen. Each entry needs its three texts, as 0 to 2 are read without a check.
    for (int row = 0; row < libraries.size(); ++row) {
        auto* name = new QLabel(libraries[row][0]);
        auto* licence = new QLabel(libraries[row][2]);
        SetTextKind(*name, TTextKind::Caption);
        SetTextKind(*licence, TTextKind::Second);
        rows->addWidget(name, row, 0);
        rows->addWidget(new QLabel(libraries[row][1]), row, 1);
        rows->addWidget(licence, row, 2);
    }
    // From here the fields' layout owns the grid. The labels were made without a parent and get
    // theirs through the layouts.
    layout->Fields().addLayout(rows);
    layout->SetMainStep(*layout->AddButton("!!Zurück", ModalOk));
}
