// What the tests of this library share: a catalogue with sheets, and a look at printed pages.
#pragma once

#include "catalogue/test_assemblies.h"
#include "layouts/layout_classes.h"
#include "layouts/layout_root.h"
#include "printing/print_document.h"
#include "prints/prints.h"
#include "support/test_session.h"

// A session whose values are shown by their types
struct TPrintSession : TTestSession
{
    TPrintSession()
    {
        RegisterPrintClasses();
        RegisterPrints();
        vis.Setup(config, dbs);
    }

    // A sheet whose callouts stand for rows
    void AddNumberedSheet(const QString& assembly, const QString& sheet, const QStringList& positions)
    {
        AddSheet(dbs, assembly, sheet, {});
        for (const QString& position : positions) {
            TArvRecord link = MakeRecord(TDrawingKey{assembly + sheet, "A"}.InLinks(config));
            link.SetValue(LINKS::L_LFDNR, position);
            link.SetValue(LINKS::L_TEXT, position);
            link.SetValue(LINKS::L_ART, "N");
            dbs.InsertRecord(LINKS, link);
        }
    }
};

// The texts of each page, with "#" for each picture
inline QStringList PagesOf(const TNqVPEngine& document)
{
    QStringList pages;
    for (int page = 1; page <= document.GetPageCount(); ++page) {
        QStringList texts;
        for (const TVPEObject& object : document.GetPageObjects(page)) {
            if (const auto* text = std::get_if<TVPEWideStringTextObject>(&object))
                texts += text->text.simplified().remove("!!");
            else if (std::holds_alternative<TVPEPictureObject>(object))
                texts += "#";
        }
        texts.removeAll(QString());
        pages += texts.join(u' ');
    }
    return pages;
}

inline QStringList PrintPages(TPrintConfigBase& layout, TPrintDataObjectBase& data, TNqVPEngine& document)
{
    document.OpenDocument();
    layout.SetDataObject(data);
    layout.SetEngine(document);
    layout.Print();
    return PagesOf(document);
}

inline QStringList PrintPages(TPrintConfigBase& layout, TPrintDataObjectBase& data)
{
    TNqVPEngine document;
    return PrintPages(layout, data, document);
}
