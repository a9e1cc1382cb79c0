// TMainSelection: lets the user choose a node of the project's structure, whose catalogues and documentations
// then get their pages.
#pragma once

#include "frame/plugin_manager.h"

class TArvDbs;
class TArvForm;
class TFormDlgEinstieg;

bool HasPages(TArvDbs& dbs, const TStructureNode& node);  // else choosing it leaves the window empty

class TMainSelection
{
public:
    explicit TMainSelection(TArvForm& window) : m_window(window) {}

    bool Exists() const;                                  // the project has a structure
    bool OffersChoice() const { return m_offersChoice; }  // not while there is only one node to choose
    void ExpectChoice() { m_offersChoice = true; }        // the structure has changed
    std::optional<TStartAssembly> Choose();               // none when the user cancels
    void Reset();                                         // for another project

private:
    std::optional<TStartAssembly> AskPlugin(const TStartAssembly& root);
    std::optional<TStartAssembly> Ask(const TStartAssembly& root);

    TArvForm& m_window;
    TFormDlgEinstieg* m_dialog = nullptr;
    bool m_offersChoice = true;
};
