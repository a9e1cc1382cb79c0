// What a program says when it can't find the files beside it.
#pragma once

#include "foundation/files/paths.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/translation.h"

#include <QFile>
#include <filesystem>

// The language libraries can't be found either.
class TNoTranslations : public TTextSource
{
public:
    int FindTextId(const QString&) const override { return -1; }
    QString GetText(const QString&, int) const override { return {}; }
};

// False, and the user knows, when the name of its folder isn't UTF-8, as some programs unpack it from a ZIP
// file of Windows. Called before the language libraries are looked for.
inline bool IsProgramFolderReadable()
{
    if (!GetProgramDir().isEmpty())
        return true;
    const TNoTranslations texts;
    SetTextSource(&texts);
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    TUserPrompts::Current().Tell("The name of this program's folder can't be read.\n" +
                                     QFile::decodeName(program.parent_path().c_str()) +
                                     "\nPlease rename the folder, and start the program again.",
                                 TPromptKind::Error);
    return false;
}
