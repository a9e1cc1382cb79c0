// The part search in 200,000 positions, beside one select that finds the same through bare Qt Sql. That one
// has SQLite's own "upper", which knows no umlauts, and doesn't ask whether a hit can be reached.
#include "database/katalog_rows.h"
#include "drivers/bare_rows.h"
#include "drivers/open_catalogue.h"
#include "measure.h"
#include "search/part_finder.h"

#include <QCoreApplication>

namespace {

// Ten assemblies below each.
void AddHierarchy(TArvDbs& dbs)
{
    // One transaction for all rows, instead of a commit after each.
    TArvTransaction transaction(dbs);
    for (int i = 0; i < generated::assemblyCount; ++i) {
        // Assembly 25 goes below assembly 2 at position U5. As i / 10 is less than i, each chain
        // of holders ends at the root, and the remainder keeps the positions below one holder
        // apart.
        const QString holder = i < 10 ? catalogueRoot : generated::Assembly(i / 10);
        TArvRecord row;
        for (const TArvKeyField& field : PositionKey({{holder}, "U" + QString::number(i % 10)}))
            row.SetValue(field.name, field.value);
        row.SetValue(KATALOG::K_SACH, generated::Assembly(i));
        dbs.InsertRecord(KATALOG, row);
    }
    transaction.Commit();
}

// Makes a request of one alternative with one criterion, which is where CompareSearch takes the
// value for its select. The language is the one that the bare select asks for, too. The text typed
// must yield a criterion, as the result is dereferenced at once.
TPartRequest RequestFor(const TArvConfig& config, const QString& field, const QString& typed)
{
    const TPartCriteria criteria = {*MakeCriterion(config, DescribeField(config, MAT, field), typed)};
    return {{criteria}, ReadSearchFields(config), "DE", TAssemblyKey{catalogueRoot}};
}

// As the page runs it: how long the user waits for the first hit, and at most for Esc to be heard.
void PrintWaits(TArvDbs& dbs, const TPartRequest& request)
{
    TPartFinder finder(dbs, request);
    QElapsedTimer all;
    all.start();
    // Stays -1, and is printed so, if nothing is found.
    qint64 firstHit = -1;
    qint64 longest = 0;
    size_t count = 0;
    while (!finder.IsDone()) {
        const qint64 before = all.elapsed();
        // The deadline has already passed, so Continue is asked for as short a step as it can
        // make. Each call returns a portion of the hits, hence the sum.
        count += finder.Continue(QDeadlineTimer(0)).size();
        longest = std::max(longest, all.elapsed() - before);
        if (firstHit < 0 && count > 0)
            firstHit = all.elapsed();
    }
    std::printf("    %zu hits in %lld ms, the first after %lld ms; longest step %lld ms\n", count,
                all.elapsed(), firstHit, longest);
}

// Times the finder beside the select and returns whether both found the same number of rows.
// "from" has to hold the tables and a where clause with one placeholder, because a further
// condition is appended to it.
bool CompareSearch(TOpenCatalogue& catalogue, const char* name, const TPartRequest& request,
                   const QString& from)
{
    QSqlQuery select(catalogue.bare);
    select.setForwardOnly(true);
    // The last condition leaves out positions where an assembly of the same version contains
    // itself.
    select.prepare(
        "select m_matnr, s_benenn, m_bestnr, k_pos, k_vari, k_ver, k_lfdnr, k_sach, k_sver, k_matnr, "
        "k_mver, k_ebene, k.t_stamp from " +
        from + " and not (k_vari = k_sach and k_ver = k_sver)");
    // Takes the value from the criterion instead of the typed text, so that both sides look for
    // the same pattern.
    select.bindValue(0, request.alternatives[0][0].value);
    size_t ours = 0;
    size_t bare = 0;
    // The finder is constructed inside the function, so its preparation counts, and without a
    // deadline one call is to bring all hits.
    Compare(
        name, [&] { ours = TPartFinder(catalogue.dbs, request).Continue(QDeadlineTimer::Forever).size(); },
        [&] { bare = ReadBareRows(select).size(); });
    PrintWaits(catalogue.dbs, request);
    // Two empty results would be equal as well, but prove nothing.
    return ours == bare && ours > 0;
}

}  // namespace

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    TOpenCatalogue catalogue;
    AddHierarchy(catalogue.dbs);
    const TArvConfig& config = catalogue.config;

    // The spaces at both ends matter, as the parts are simply joined: "mat cross" becomes "mat
    // cross join katalog". SQLite keeps the order of tables in a cross join, so this select starts
    // from the materials, and the second one from the names.
    const QString positions = " join katalog k on k_matnr = m_matnr and k_mver = m_ver ";
    const QString german = " s_sprach = 'DE' and s_feld = 'MAT.M_TEXTNR' ";
    bool isRight =
        CompareSearch(catalogue, "Part search by number", RequestFor(config, MAT::M_MATNR, "4711.05432"),
                      "mat cross" + positions + "left join sprache on s_textnr = m_textnr and" + german +
                          "where upper(m_matnr) glob upper(?)");
    // &= evaluates its right side even after a failure, so the second search runs and prints in
    // any case.
    isRight &= CompareSearch(catalogue, "Part search by a word in the name",
                             RequestFor(config, MAT::M_TEXTNR, "x 5432"),
                             "sprache cross join mat on m_textnr = s_textnr cross" + positions + "where" +
                                 german + "and upper(s_benenn) glob upper(?)");
    std::printf("A word that every name has\n");
    PrintWaits(catalogue.dbs, RequestFor(config, MAT::M_TEXTNR, "Schraube"));
    return isRight ? 0 : 1;
}
