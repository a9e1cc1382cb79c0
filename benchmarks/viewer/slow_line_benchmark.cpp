// The demo catalogue on a MariaDB that is 30 ms away: how often a person waits for the server on everyday
// ways. With "questions", what was asked is printed too.
#include "builder/demo_catalogue.h"
#include "catalogue/assembly_tree.h"
#include "catalogue/catalogue_page.h"
#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "drivers/server_settings.h"
#include "frame/frame_keys.h"
#include "interface/grid/string_grid.h"
#include "interface/style/application.h"
#include "quotation/baskets/orders_grid.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/catalogue_lengths.h"
#include "slow_line.h"
#include "sql/stored_login.h"
#include "support/scripted_windows.h"
#include "support/test_quotation.h"
#include "support/test_server.h"
#include "updates/update_database.h"
#include "updates/updates_keys.h"
#include "viewer/main_window.h"
#include "viewer/start_screen.h"
#include "viewer/viewer_keys.h"
#include "viewer/viewer_objects.h"
#include "viewer/viewer_parts.h"

#include <QElapsedTimer>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTest>

namespace {

using namespace std::chrono_literals;

// The position names a row in the parts list of 4110-0000, the material the part in that row. A
// request to the information window carries both.
const TRelInfoPart wearRing = {.position = {{"4110-0000", "A"}, "00003"}, .material = {"4110-0030", "A"}};
const TRelInfoPart nut = {.position = {{"4110-0000", "A"}, "00005"},
                          .material = {"9020-1012", "A"}};  // without notes

// The control must already exist when this is called, since the result of findChild is
// dereferenced at once. Without a name, the search goes by the type alone.
template <typename TControl>
TControl& ControlOf(const QWidget& window, const QString& name = {})
{
    return *window.findChild<TControl*>(name);
}

// Counts the turns on the line between Start and Print, and tells those of the work itself from
// those of the idle work after it. Each Print needs a Start before it, which sets the index and
// the clock that Print measures from.
class TCounter
{
public:
    TCounter(TSlowLine& line, bool printsQuestions) : m_line(line), m_printsQuestions(printsQuestions) {}

    void Start()
    {
        // What earlier steps left to do must run out first, or its turns would count for the next
        // measurement. The clock starts last, so that this wait is not in the time.
        Rest();
        m_first = m_line.Turns().size();
        m_time.start();
    }

    void Print(const char* name, int aim)
    {
        // What the work only queued, such as a link command, runs here and still counts as "at
        // once". Clock and number are read before Rest, which waits 300 ms at least. With m_first
        // at 100, 112 turns now and 115 after Rest, it prints 15 turns, 12 at once.
        QCoreApplication::processEvents();
        const double seconds = double(m_time.elapsed()) / 1000;
        const qsizetype atOnce = m_line.Turns().size() - m_first;
        Rest();
        const QStringList turns = m_line.Turns().mid(m_first);
        std::printf("%-32s %3lld turns, aim %2d; %3lld at once, in %4.1f s\n", name, turns.size(), aim,
                    atOnce, seconds);
        // A star marks the turns that came during Rest. In the example above these are the last
        // three.
        for (qsizetype i = 0; m_printsQuestions && i < turns.size(); ++i)
            std::printf("  %s %s\n", i < atOnce ? " " : "*", qPrintable(turns[i].left(500)));
        std::fflush(stdout);
    }

    // For work that a single call can do. SaveQuote calls Start and Print itself, because its
    // measured part begins inside the answer to a window.
    void Measure(const char* name, int aim, const std::function<void()>& work)
    {
        Start();
        work();
        Print(name, aim);
    }

private:
    void Rest() const  // the idle work too
    {
        // Goes on until a whole wait of 300 ms adds no turn. The -1 makes sure of one wait even
        // when the list is empty. From 10 turns to 12 in the first wait, a second one follows.
        for (qsizetype before = -1; before != m_line.Turns().size();) {
            before = m_line.Turns().size();
            QTest::qWait(300);
        }
    }

    TSlowLine& m_line;
    const bool m_printsQuestions;
    QElapsedTimer m_time;
    // The list of turns is not emptied between measurements, so each begins at the size that the
    // list has by then.
    qsizetype m_first = 0;
};

struct TViewer
{
    explicit TViewer(const QString& project)
        : objects(GetProgramDir() + "/../../programs"),
          window(objects.Session(), ReadStartOptions({"arv", "-STARTCONFIG:" + project}),
                 RegisterViewerParts())
    {
        // A timer, because Start below blocks in its wait: it fires whenever events are processed
        // there, and looks every 10 ms whether the screen has come. As a child of the window it
        // ends with it.
        auto* user = new QTimer(&window);  // who clicks the start screen away
        user->callOnTimeout([this] {
            for (TNqForm* form : window.OwnedForms())
                if (auto* screen = qobject_cast<TArvStartBild*>(form))
                    screen->SetReady();
        });
        user->start(10);
    }

    void Start()
    {
        // qWaitFor keeps the events running, which the timer above needs, and gives up after 60
        // seconds. The resize below is part of the measured login.
        if (!window.Start() || !QTest::qWaitFor([this] { return window.IsStarted(); }, 60'000))
            qFatal("The viewer has not started");
        window.resize(1280, 800);  // where lists paint all their columns
    }

    // Must stand before the window, which is built with the session of these objects and has to be
    // destroyed before them.
    TViewerObjects objects;
    TMainWindow window;
};

// Opens the same project twice: the first configuration is connected before the server gets the
// second, so that one connection reads the tables where they were while the other writes them to
// the server.
void MoveToServer(const QString& project, TTestServer& server)
{
    TArvConfig localConfig;
    localConfig.OpenProjectFile(project);
    TArvDbs local(localConfig);
    local.SetConnected(true);
    TArvConfig config;
    config.OpenProjectFile(project);
    server.AddDatabase(config);
    TArvDbs dbs(config);
    dbs.Reconnect();
    for (const TArvDataBaseTable& table : config.GetDataBaseDescription()->tables)
        dbs.CopyTableFrom(local, table.Name());
}

// The settings come as a copy, so the caller can pass the same ones for two configurations. Only
// the port changes, which leads the connection through the line and no longer straight to the
// server.
void ReachOver(const TSlowLine& line, TArvConfig& config, TMySqlSettings settings)
{
    settings.port = line.Port();
    settings.Save(config);
    config.Write(keys::DatabaseType, TMySqlSettings::typeName);
    WriteLoginInfo(config, TMySqlSettings::typeName, TTestServer::login);
}

// Every other row of the parts lists, the materials and the prices comes from it.
void InstallUpdate(const QString& project)
{
    TArvConfig config;
    config.OpenProjectFile(project);
    TArvDbs catalogue(config);
    catalogue.Reconnect();
    CreateUpdateProject(config, catalogue);
    config.Write(keys::WithUpdates, true);
    config.Write(keys::UserWantsUpdates, true);
    config.Write(keys::UpdateIsNew, false);
    TUpdateTarget update(config, {});
    TArvTransaction transaction(update.Dbs());
    for (const QString& table : {KATALOG, MAT, PREISE}) {
        const TArvRecords rows = catalogue.ReadAllRecords(table);
        // Takes the rows 0, 2, 4 and so on: of five rows, three go into the update. One
        // transaction holds the rows of all three tables.
        for (int i = 0; i < rows.Count(); i += 2)
            update.Dbs().InsertRecord(table, rows.GetRecord(i));
    }
    transaction.Commit();
}

// The parent assembly is opened without being measured, so that both measurements start from a
// tree that shows it. The path to each assembly is that of the parent with the assembly itself at
// its end.
void OpenAssemblies(TFormTreeImageView& page, int aim, TCounter& counter)
{
    page.ShowAssemblyInTreeAndList({"4101-0000", "A"});
    const TAssemblyPath pump = page.Tree().GetSelectedPath();
    for (const TAssemblyKey& assembly : {TAssemblyKey{"4110-0000", "A"}, {"4120-0000", "A"}})
        counter.Measure("open an assembly", aim,
                        [&] { page.Tree().SelectPath(assembly, pump + TAssemblyPath{assembly}); });
}

void BrowseWithUpdate(const QString& project, TCounter& counter)
{
    // Before the viewer is made, which reads the keys of the update from the project when it opens
    // it.
    InstallUpdate(project);
    std::puts("with an update installed");
    TScriptedWindows windows;
    TViewer viewer(project);
    counter.Measure("login until the catalogue stands", 25, [&] { viewer.Start(); });
    // The aim is two turns higher than for the same step in BrowseAndOrder.
    OpenAssemblies(ControlOf<TFormTreeImageView>(viewer.window), 12, counter);
}

void BrowseAndOrder(const QString& project, TCounter& counter)
{
    TScriptedWindows windows;
    TViewer viewer(project);
    counter.Measure("login until the catalogue stands", 25, [&] { viewer.Start(); });
    TMainWindow& window = viewer.window;
    OpenAssemblies(ControlOf<TFormTreeImageView>(window), 10, counter);
    counter.Measure("follow a link to one", 15, [&] { window.QueueLinkCommand("E\t5040-0000\tA"); });

    // The list needs a name of its own, because the iterator that find returns points into it. The
    // window is found by its object name, so it must be there before it is first shown, and the
    // cast relies on that name.
    const auto forms = window.OwnedForms();
    auto& information = static_cast<TRelatedInfoWindow&>(
        **std::ranges::find(forms, QString("FormRelatedInfo"), &QObject::objectName));
    const auto showPage = [&](const QString& key) {
        information.SetRequest({keys::PartRelatedInfo, key, wearRing, {}, {}});
        information.show();
    };
    counter.Measure("information window", 12, [&] { showPage({}); });
    // Each measurement begins with the window closed, so that showing it is part of the work.
    information.close();
    counter.Measure("where-used", 10, [&] { showPage(keys::UsagePage); });
    information.close();
    // Showing the page and typing stay outside the measurement, whose Start lets their questions
    // run out. Only closing is measured, which is when the note is saved.
    information.SetRequest({keys::PartRelatedInfo, keys::NotesPage, nut, {}, {}});
    information.show();
    ControlOf<QPlainTextEdit>(information).insertPlainText("measured");
    counter.Measure("save a note", 12, [&] { information.close(); });

    for (const QString& row : QStringList{"00003", "00004"}) {  // the first makes room for its fields
        // Laid ready beforehand, since the window for the quantity opens within AddToBasket and
        // needs its answer there. Each round needs an answer of its own.
        windows.Answer([](QWidget& quantity) { QTest::keyClick(&quantity, Qt::Key_Return); });
        counter.Measure("basket icon and OK", 15, [&] {
            window.AddToBasket({TBasketAddition{{{"4110-0000", "A"}, row}}});
        });
    }
    auto& field = ControlOf<QLineEdit>(window, "edtQuickSearch");
    field.setText("dichtung");
    counter.Measure("quick search with 15 hits", 20, [&] { QTest::keyClick(&field, Qt::Key_Return); });
}

void SaveQuote(const QString& project, const TTestQuotation& quotation, TCounter& counter)
{
    TScriptedWindows windows;
    TViewer viewer(project);
    viewer.Start();
    viewer.window.SelectPage(TMainWindow::BasketPage);
    ControlOf<TFormOrders>(viewer.window).SelectOrder(quotation.quote);
    QTest::qWait(300);
    // Start is called within the answer, when the wizard is already open and filled in, so that
    // neither opening the quote nor typing counts. The measurement then runs from the click on the
    // button until trigger has returned.
    windows.Answer([&](QWidget& wizard) {
        ControlOf<QLineEdit>(wizard, "edtComment").setText("measured");
        counter.Start();
        ControlOf<QPushButton>(wizard, "btnSave").click();
    });
    ControlOf<QAction>(viewer.window, "menuEditQuote").trigger();
    counter.Print("save a quote", 20);
}

}  // namespace

int main(int argc, char** argv)
try {
    const TNqApplication application(argc, argv);
    const QTemporaryDir home;
    qputenv("HOME", home.path().toLocal8Bit());
    const QString project = BuildDemoCatalogue(home.filePath("demo"));
    TTestServer server;
    TSlowLine line(server.Port(), 30ms);
    TCounter counter(line, QApplication::arguments().contains("questions"));
    // Before the configurations are led to the line, so that the tables are copied without its
    // delay.
    MoveToServer(project, server);
    const QString quotes = home.filePath("demo/angebote.nqk");
    TArvConfig config;
    config.OpenProjectFile(project);
    const TTestQuotation quotation(&config, [&](TArvConfig& baskets) {
        server.AddDatabase(baskets);
        // A copy, which takes effect only when it is written back below.
        TArvDataBaseDescription description = *baskets.GetDataBaseDescription();
        FitToCatalogue(*config.GetDataBaseDescription(), description);
        baskets.WriteDataBaseDescription(description);
    });
    {
        // Read once, for the catalogue and the quoting project. The baskets have settings of their
        // own, since their database was added separately. The block closes both quoting
        // configurations before a viewer opens their projects.
        const TMySqlSettings settings = TMySqlSettings::Load(config);
        ReachOver(line, config, settings);
        TArvConfig quoting;
        quoting.OpenProjectFile(quotes);
        ReachOver(line, quoting, settings);
        quoting.Write(keys::QuotationConfiguration, quotation.config.GetProjectFileName());
        TOrderArvConfig baskets;
        baskets.OpenProjectFile(quotation.config.GetProjectFileName());
        ReachOver(line, baskets, TMySqlSettings::Load(baskets));
    }
    // Without arguments everything runs. "browse" leaves out the quote, "update" all but the last
    // part. The update comes last because it is written into the project that BrowseAndOrder
    // measures without one.
    if (const QStringList arguments = QApplication::arguments(); !arguments.contains("update")) {
        BrowseAndOrder(project, counter);
        if (!arguments.contains("browse"))
            SaveQuote(quotes, quotation, counter);
    }
    BrowseWithUpdate(project, counter);
    return 0;
} catch (const NqException& error) {
    qFatal("%s", qPrintable(error.Text()));
}
