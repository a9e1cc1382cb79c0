/*
 * Checks that a stored layout prints only objects that fit its kind of print. For each object
 * class, Refuses() saves a layout that holds just this object, loads it into a second layout and
 * prints that one. An NqException during the print counts as a refusal. The slot does this with
 * the order layout and the parts list layout and compares both results with a table.
 */
#include "foundation/system/errors.h"
#include "prints/catalogue/catalogue_layout.h"
#include "prints/catalogue/catalogue_objects.h"
#include "prints/orders/order_layout.h"
#include "prints/orders/order_objects.h"
#include "prints/parts_list/parts_list_layout.h"
#include "prints/parts_list/parts_list_objects.h"
#include "prints/sample_order.h"
#include "prints/test_prints.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

class TStoredLayoutTest : public QObject
{
    Q_OBJECT

private slots:
    void RefusesObjectsOfOtherPrints();

private:
    // True when the layout refuses the object.
    template <typename TLayout, typename TSection>
    bool Refuses(const QString& object, TPrintDataObjectBase& data)
    {
        const QString path = "VIEWER\\Print\\Test";
        TLayout layout;
        CreatePrintObject(object, layout.template Add<TSection>().template Add<TPrintPage>());
        layout.SaveToConfig(m_session.config, path);
        TLayout stored;
        stored.LoadFromConfig(m_session.config, path);
        TScriptedPrompts prompts;  // alone, some objects have nothing to print
        bool refuses = false;
        // Only the print is tried here, so an exception from saving or loading isn't taken for a
        // refusal.
        try {
            PrintPages(stored, data);
        } catch (const NqException&) {
            refuses = true;
        }
        prompts.TakeTexts();
        return refuses;
    }

    TPrintSession m_session;
};

void TStoredLayoutTest::RefusesObjectsOfOtherPrints()
{
    const TSampleOrder sample;
    TPrintDataObjectBestell order(m_session.form.GetSession(), sample, TOrderDocumentKind::Quote, "DE");
    TPrintDataObjectStkListe partsList(m_session.form.GetSession(), {.assembly = KeyOf("PUMP")});
    struct TCase
    {
        QString object;
        bool isOfOrder;
        bool isOfPartsList;
    };
    // The last two classes are those a catalogue layout uses. Its list is refused by both prints,
    // while its drawing object is also accepted by the parts list.
    for (const auto& [object, isOfOrder, isOfPartsList] :
         {TCase{"TPrintViewerBestellLstObject", true, false},

          {"TPrintViewerBestellQuoteAddCharges", true, false},
          {"TPrintQuoteIconObject", true, false},
          {"TPrintViewerStkLstObject", false, true},
          {"TPrintViewerStkLstAutoObject", false, true},
          {"TPrintViewerDrawingObject", false, true},
          {"TPrintViewerStkLstHeading", false, true},
          {"TPrintStkLstObject", false, false},
          {"TPrintStkDrawingObject", false, true}}) {
        // Unequal, because refusing has to be the opposite of belonging.
        QVERIFY2((Refuses<TPrintConfigBestell, TPrintQuoteTypSection>(object, order)) != isOfOrder,
                 qPrintable(object));
        QVERIFY2((Refuses<TPrintConfigStkListe, TPrintDataObjectStkListeViewerSection>(object, partsList)) !=
                     isOfPartsList,
                 qPrintable(object));
    }
}

ORVANE_TEST(TStoredLayoutTest)
#include "stored_layout_test.moc"
