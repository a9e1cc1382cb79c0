// Autostart: what the user double-clicks on a medium. It needs no library but the system's own, to tell of a
// computer where others are missing: no other program could say a word there. Then it starts StartMedium.
// With "-CHECK" it only tells, without a window, and fails when the catalogue can't be installed.
#include <array>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <memory>
#include <set>
#include <sstream>
#include <unistd.h>

namespace {

using TPath = std::filesystem::path;
using TNames = std::set<std::string>;

// As the system's loader lists them; the program itself doesn't run.
std::string ListLibraries(const TPath& program)
{
    setenv("ORVANE_PROGRAM", program.c_str(), 1);
    const std::unique_ptr<FILE, int (*)(FILE*)> loader(
        popen("LD_TRACE_LOADED_OBJECTS=1 \"$ORVANE_PROGRAM\" 2>&1", "r"), pclose);
    std::string list;
    std::array<char, 4096> block;
    while (const size_t size = loader ? fread(block.data(), 1, block.size(), loader.get()) : 0)
        list.append(block.data(), size);
    return list;
}

// "libX.so.1 => not found", and "…: version `X_2.0' not found (required by …)"
TNames FindMissing(const std::string& list)
{
    TNames missing;
    std::istringstream lines(list);
    for (std::string line; std::getline(lines, line);) {
        const size_t version = line.find("version `");
        if (line.find("=> not found") != std::string::npos)
            missing.insert(line.substr(1, line.find(' ') - 1));
        else if (version != std::string::npos && line.find("' not found") != std::string::npos)
            missing.insert(line.substr(version + 9, line.find('\'', version) - version - 9));
    }
    missing.erase("ArvApiDll.so");  // comes with the catalogue, but in a set of discs it is packed
    return missing;
}

// Icons and the local database need them, and no program asks for them before it runs.
TNames FindMissingPlugins(const std::string& list)
{
    const std::string name = "libQt6Core.so.6 => ";
    const size_t begin = list.find(name);
    if (begin == std::string::npos)
        return {};
    const size_t path = begin + name.size();
    const TPath plugins = TPath(list.substr(path, list.find(' ', path) - path)).parent_path() / "qt6/plugins";
    TNames missing;
    for (const char* plugin : {"imageformats/libqsvg.so", "sqldrivers/libqsqlite.so"})
        if (exists(plugins) && !exists(plugins / plugin))
            missing.insert("qt6/plugins/" + std::string(plugin));
    return missing;
}

std::string Describe(const TNames& missing)
{
    std::string text = "Diesem Computer fehlt, was der Katalog braucht.\n"
                       "This computer lacks what the catalogue needs.\n"
                       "Il manque à cet ordinateur ce dont le catalogue a besoin.\n\n";
    for (const std::string& name : missing)
        text += "    " + name + '\n';
    return text + "\nDebian, Ubuntu:\n\nsudo " ORVANE_PACKAGES "\n";
}

// As on a stick, or in a folder that was unpacked on another system
std::string DescribeForbidden(const TPath& folder)
{
    return "Die Programme dieses Ordners dürfen nicht ausgeführt werden. Bitte kopieren Sie ihn auf die "
           "Festplatte, und erlauben Sie es dort.\n"
           "The programs of this folder may not be run. Please copy it to the hard disk, and allow it "
           "there.\n"
           "Les programmes de ce dossier ne peuvent pas être exécutés. Veuillez le copier sur le disque dur, "
           "et l'y autoriser.\n\n    " +
           folder.string() + '\n';
}

// In the desktop's own editor, from which the command can be copied
void Show(const std::string& text)
{
    std::cerr << text;
    std::string file = std::filesystem::temp_directory_path() / "catalogue-XXXXXX.txt";
    const int handle = mkstemps(file.data(), 4);
    if (handle < 0)
        return;
    close(handle);
    std::ofstream(file) << text;
    setenv("ORVANE_TEXT", file.c_str(), 1);
    if (std::system("xdg-open \"$ORVANE_TEXT\" &") != 0)
        std::cerr << file << '\n';
}

}  // namespace

int main(int count, char** argv)
{
    const bool onlyChecks = count > 1 && argv[1] == std::string_view("-CHECK");
    const TPath folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    TNames missing;
    bool canStart = true;
    const std::pair<const char*, bool> programs[] = {{"StartMedium", true},  {"Installer", true},
                                                     {"arv", true},          {"pdf_reader", false},
                                                     {"html_reader", false}, {"svg_painter", false}};
    for (const auto& [program, isNeeded] : programs) {
        if (!exists(folder / program))
            continue;
        const std::string list = ListLibraries(folder / program);
        const TNames needed = FindMissing(list);
        canStart = canStart && (needed.empty() || !isNeeded);
        missing.insert(needed.begin(), needed.end());
        missing.merge(FindMissingPlugins(list));
    }
    if (onlyChecks) {
        std::cerr << (missing.empty() ? std::string() : Describe(missing));
        return canStart ? EXIT_SUCCESS : EXIT_FAILURE;
    }
    if (!missing.empty())
        Show(Describe(missing));
    if (canStart) {
        execv((folder / "StartMedium").c_str(), argv);
        Show(DescribeForbidden(folder));  // it returns only when that has failed
    }
    return EXIT_FAILURE;
}
