// TNqLPluginManager: the language libraries beside the program, one a language. They hold the translations of
// all "!!" texts.
#pragma once

#include "foundation/containers/string_maps.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"

#include <QLibrary>
#include <QStringList>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

class ELoadPluginError : public NqException
{
public:
    using NqException::NqException;
};

// The function by which a library gives its texts, in UTF-8 and by number; null when it has none.
using TStringResources = const char* (*)(int id);
TStringResources StringResourcesOf(QLibrary& library);
QString LoadWideResourceString(TStringResources resources, int id);  // empty when there is no such text
// Copies the text into a buffer of that size, as much as fits before a closing zero, and returns how many
// characters that were. Without a buffer it returns the length of the text.
int ReadStringResource(TStringResources resources, int id, char16_t* buffer, int size);

// The description that a language library gives of itself.
struct TLanguageInfo
{
    QString code;      // in upper case
    QString fullName;  // a "!!" text
    int id = 0;
    int maxEntry = 0;  // its texts have the numbers 1 to this one
    int winCodePage = 0;
    QString author;
    QString description;
    QString fileVersion;
    QByteArray flag;
};

// TNqLPlugin: one loaded language library.
class TNqLPlugin
{
public:
    ~TNqLPlugin() { Unload(); }

    void Load(const QString& fileName);  // ELoadPluginError
    void Unload();

    const TLanguageInfo& Language() const { return m_language; }
    QString FileName() const;         // without folder
    QString GetString(int id) const;  // the code followed by "?" where the library has no text
    QString GetFileVersion() const { return m_language.fileVersion; }
    QByteArray GetBitmap() const { return m_language.flag; }  // an SVG picture

private:
    QLibrary m_library;
    TLanguageInfo m_language;
    TStringResources m_texts = nullptr;
};

// Language codes are in upper case.
class TNqLPluginManager : public TTextSource
{
public:
    explicit TNqLPluginManager(const QString& folder = GetProgramDir()) : m_folder(folder) {}

    QString FileName;   // what the libraries' names have before "locale_"
    int Offset = 4000;  // in the German library, the key of text 1 has the number Offset + 1
    std::function<void()> OnBeforeLoading;
    std::function<void()> OnAfterLoading;
    std::function<bool(const QString& fileName)> OnBeforeLoad;  // false leaves the file out
    std::function<void(const QString& fileName)> OnAfterLoad;

    const QString& Folder() const { return m_folder; }
    QString GetExtension() const { return m_extension; }
    void SetExtension(const QString& extension);  // 1 to 3 characters

    void Activate();     // all texts come from here; loads the libraries when there are none yet
    void LoadPlugins();  // tells what is wrong with a library and goes on with the next one
    void AddPlugin(const QString& fileName);  // leaves out a library of another version than the first one
    void DeletePlugin(int index);
    void ClearPlugins() { m_plugins.clear(); }

    const TNqLPlugin& GetPlugin(int index) const;             // std::out_of_range for a wrong index
    const TNqLPlugin* FindPlugin(const QString& code) const;  // in any letter case
    bool HasLanguage(const QString& code) const { return FindPlugin(code); }
    void RemoveUnavailableLanguages(QStringList& codes) const;
    QStringList GetLanguageCodes() const;
    QString GetLanguageCodesText() const;  // with "," between them
    QStringList GetLanguageList() const;   // code|full name|id|file name

    // 0 or empty without a library of the language.
    int GetMaxEntry(const QString& code) const;
    int GetWinCodePage(const QString& code) const;
    QByteArray GetFlagBitmap(const QString& code) const;
    std::optional<QString> GetString(const QString& code, int id) const;

    int FindTextId(const QString& keyText) const override;
    QString GetText(const QString& code, int id) const override;

private:
    const TLanguageInfo& LanguageOf(const QString& code) const;

    QString m_folder;
    QString m_extension = "so";
    QString m_firstVersion;
    std::vector<std::unique_ptr<TNqLPlugin>> m_plugins;
    mutable TMapStrToInt m_idsOfKeys;  // made by the first search
};

void ActivateLanguageLibraries(TNqLPluginManager& manager);
