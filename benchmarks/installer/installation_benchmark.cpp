// Installing a medium of 20,000 files and 1 GB beside "cp -r", and the same from a set of discs beside
// "bsdtar -x".
#include "configuration/config.h"
#include "drivers/drivers.h"
#include "foundation/files/file_tools.h"
#include "installer/setup/cd_set_copy.h"
#include "installer/setup/install_configuration.h"
#include "installer/setup/medium_copy.h"
#include "measure.h"

#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <sys/resource.h>

namespace {

// Builds a medium of numbered files and installs it into a target folder, first as a plain tree
// beside "cp -r", then from a disc set made out of that medium beside bsdtar. Both pairs go
// through the same compare helper, which empties the target before each timed run and reports the
// peak memory afterwards. The medium must be complete before the set is made from it.
void MakeMedium(const QString& folder, int fileCount)
{
    // 20,000 files of 51,000 bytes make 1.02 GB. The bytes may start uninitialized because each
    // file fills all 12,750 words of four bytes anew.
    QByteArray content(51'000, Qt::Uninitialized);
    for (int i = 0; i < fileCount; ++i) {
        // The file's number is the seed: contents differ between files but are the same in each
        // run of the program.
        QRandomGenerator(quint32(i))
            .fillRange(reinterpret_cast<quint32*>(content.data()), content.size() / 4);
        // File 12,345 becomes DOKU/12/12345.pdf, so a folder holds at most 1,000 files.
        const QString subfolder = folder + "/DOKU/" + QString::number(i / 1000);
        QDir().mkpath(subfolder);
        QFile file(subfolder + u'/' + QString::number(i) + ".pdf");
        file.open(QFile::WriteOnly);
        file.write(content);
    }
    TArvConfig project;
    project.OpenProjectFile(folder + "/ARV.NQK");
    project.WriteString("VIEWER\\Kennung", "X");
}

// TWork is built from the parameters and the configuration and needs a Run() that tells success.
// The target is set after the configuration is read, so that reading cannot replace it.
template <typename TWork>
void Install(const QString& medium, const QString& target)
{
    TArvConfig config;
    config.OpenProjectFile(medium + "/ARV.NQK");
    TInstCfgList parameters(medium);
    ReadInstallConfig(parameters, config, false);
    parameters.SetInstallParam(params::InstDir, target);
    if (!TWork(parameters, config).Run())
        qFatal("The installation failed.");
}

long PeakMemory()
{
    // Linux reports kilobytes. The figure is the highest since the process began, so it never
    // falls between comparisons, and child processes such as cp are not in it.
    rusage usage = {};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss / 1024;
}

}  // namespace

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    RegisterDrivers();
    const QTemporaryDir folder;
    const QString medium = folder.filePath("medium");
    const auto run = [&](const QString& program, const QStringList& arguments) {
        if (QProcess::execute(program, arguments) != 0)
            qFatal("%ls failed", qUtf16Printable(program));
    };
    const auto compare = [&](const char* name, const std::function<void(const QString&)>& ours,
                             const std::function<void(const QString&)>& bare) {
        const QString target = folder.filePath("target");
        // Runs outside the timer. It also matters to "cp -r", which would put the medium inside a
        // target that already exists.
        const auto clear = [&] { DeleteDirectoryTree(target, true); };
        const double oursTime = Measure([&] { ours(target); }, clear);
        PrintComparison(name, oursTime, Measure([&] { bare(target); }, clear));
        clear();
        std::printf("%ld MB of memory at most\n", PeakMemory());
    };

    MakeMedium(medium, argc > 1 ? atoi(argv[1]) : 20'000);
    compare(
        "installing 20,000 files, 1 GB", [&](const QString& target) { Install<TMediumCopy>(medium, target); },
        [&](const QString& target) {
            run("cp", {"-r", medium, target});
        });
    run(MAKE_CD_SET, {medium, folder.filePath("set"), "--discs", "1"});
    const QString disc = folder.filePath("set/CD1");
    compare(
        "the same from a disc of a set", [&](const QString& target) { Install<TCdSetCopy>(disc, target); },
        [&](const QString& target) {
            // bsdtar changes into the folder given with -C and does not create it.
            QDir().mkpath(target);
            run("bsdtar", {"-x", "-f", disc + "/QBY.001", "-C", target});
        });
}
