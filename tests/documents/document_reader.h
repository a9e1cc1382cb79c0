// The documents page on a copy of the demo catalogue.
#pragma once

#include "configuration/config_keys.h"
#include "documents/chapter_tree.h"
#include "documents/document_viewer.h"
#include "documents/documents_page.h"
#include "foundation/system/crypt.h"
#include "support/demo_copy.h"
#include "support/noted_openings.h"
#include "support/test_page_host.h"
#include "support/test_session.h"

#include <QDirIterator>

inline const TDocumentKey manual = {"DE", "BA-4100", "3"};
inline const TDocumentKey sealGuide = {"DE", "RA-4115", "1"};
inline const TDocumentKey torques = {"DE", "TB-9000", "1"};
inline const TDocumentKey drawing = {"DE", "ZG-4101", "1"};

struct TReader : TOpenDemo
{
    // The page is shown at a fixed size because the tests click into it, scroll it and look for
    // colours on it.
    TReader()
    {
        page.resize(900, 500);
        page.show();
    }

    // The files and the password in the configuration have to change together, or the page could
    // not read what it opens next.
    void Encipher()
    {
        for (QDirIterator files(config.GetPdfPath(), QDir::Files, QDirIterator::Subdirectories);
             files.hasNext();)
            EncryptFileInPlace(files.next(), "geheim");
        config.WriteEncryptedString(keys::AdsTablePassword, "geheim", 0);
    }

    QString FileOf(const TDocumentKey& key) { return dbs.GetDocumentFilePath(key); }
    void Choose(const QString& node, const QString& number)
    {
        page.ChapterTree().SelectChapter({"DE", node}, number);
    }
    QString Position() const { return page.Viewer()->CurrentPosition().value_or("none"); }

    // The selected chapter catches up with the page in view when the page is idle, so one idle
    // step is run by hand before it is read.
    QString Chapter()
    {
        bool done = true;
        page.DoIdle(done);
        return page.SelectedNodeData() ? page.SelectedNodeData()->text : QString();
    }

    // The members are made from top to bottom: the form needs the settings, and the page needs the
    // form and the host.
    TNotedOpenings openings;
    TTestHost host;
    TArvUserSettings settings;
    TArvForm form = TArvForm({.config = &config, .dbs = &dbs, .userSettings = &settings}, nullptr);
    TFormStdDoku page = TFormStdDoku(form, host);
};

// Looks at every second pixel of every second row, so a patch of 2 x 2 pixels is found but a
// single one can be missed. The colour must match exactly; softened edges do not count.
inline bool Shows(QWidget& widget, const QColor& color)
{
    const QImage image = widget.grab().toImage();
    for (int y = 0; y < image.height(); y += 2)
        for (int x = 0; x < image.width(); x += 2)
            if (image.pixel(x, y) == color.rgb())
                return true;
    return false;
}
