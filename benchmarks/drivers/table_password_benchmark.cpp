// The catalogue with a password, beside the same one without.
#include "configuration/config_keys.h"
#include "drivers/generated_catalogue.h"
#include "drivers/local_engine.h"
#include "measure.h"

#include <QCoreApplication>
#include <QTemporaryDir>

namespace {

// Builds two catalogues with the same generated content, one with a table password and one with an
// empty one, and prints the time of each job on the first beside the second. Each catalogue owns
// its folder, configuration and engine. Filling is itself the first job and has to come first,
// since the later jobs read the rows and the drawing that it stores.
struct TCatalogue
{
    explicit TCatalogue(const QString& password)
    {
        config.OpenProjectFile(folder.filePath("Arv.nqk"));
        // Written before Connect, so the password is already in the configuration when the
        // connection is made.
        config.WriteEncryptedString(keys::AdsTablePassword, password, 0);
        engine.Connect({}, false);
    }

    // The folder is declared first and so destroyed last, after the engine that works in it. The
    // engine is built from config and has to follow it.
    QTemporaryDir folder;
    TArvConfig config;
    TArvDbsDataBaseADSTable engine = TArvDbsDataBaseADSTable(config);
};

const TArvKey drawing = {{POOL::P_IMAGES, ""}};

void ReadAssembly(TArvDbsDataBase& engine)
{
    engine.OpenQuery(KATALOG, {{KATALOG::K_VARI, generated::Assembly(0)}, {KATALOG::K_VER, ""}}, {});
}

void ReadParts(TArvDbsDataBase& engine)
{
    // The step spreads the keys: rows 0, 7919, 15838 and so on, wrapped by the remainder. With
    // 100,000 parts, i = 13 gives 102,947 and so part 2,947.
    for (int i = 0; i < 20'000; ++i)
        engine.OpenQuery(MAT, {{MAT::M_MATNR, generated::Part(i * 7919 % generated::partCount)}}, {});
}

void SearchTexts(TArvDbsDataBase& engine)
{
    // The leading wildcard lets the match begin anywhere in the text, so there is no fixed
    // beginning to look up.
    engine.OpenQueryLike(SPRACHE, {{SPRACHE::S_BENENN, "*x 4711*"}});
}

void ReadDrawing(TArvDbsDataBase& engine) { engine.ReadBlob(POOL, drawing, POOL::P_DATA); }

}  // namespace

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    TCatalogue enciphered("geheim");
    TCatalogue plain("");

    const auto fill = [](TCatalogue& catalogue) {
        QElapsedTimer timer;
        timer.start();
        generated::FillCatalogue(catalogue.engine, *catalogue.config.GetDataBaseDescription());
        // The row has to exist before WriteBlob can put the 5,000,000 bytes into it.
        catalogue.engine.InsertRecord(POOL, {});
        catalogue.engine.WriteBlob(POOL, drawing, POOL::P_DATA, QByteArray(5'000'000, 'x'));
        return double(timer.elapsed());
    };
    // The two calls may run in either order, which is harmless because each fills its own
    // catalogue.
    PrintComparison("Write the catalogue", fill(enciphered), fill(plain));

    // SQLite keeps pages as it has deciphered them, so each run begins without any.
    const auto compare = [&](const char* name, void (*work)(TArvDbsDataBase&)) {
        const auto measure = [&](TArvDbsDataBase& engine) {
            return Measure([&] { work(engine); },
                           [&] { engine.CreateAbfrageSqlString("pragma shrink_memory", {}); });
        };
        PrintComparison(name, measure(enciphered.engine), measure(plain.engine));
    };
    compare("Read an assembly of 3,000 rows", ReadAssembly);
    compare("Read a row by its key, 20,000 times", ReadParts);
    compare("Search 400,000 texts", SearchTexts);
    compare("Read a drawing of 5 MB", ReadDrawing);

    // The key is slow to derive on purpose.
    const auto reopen = [](TArvDbsDataBase& engine) {
        // Without this the Connect would meet a connection that is already open, and opening the
        // file would not be timed.
        engine.Disconnect();
        engine.Connect({}, false);
    };
    Compare(
        "Open it", [&] { reopen(enciphered.engine); }, [&] { reopen(plain.engine); });
}
