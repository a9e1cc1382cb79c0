/*
 * Translations come from shared libraries that are loaded at run time and asked by the names of
 * their exports. A plugin reads its library's description once, while loading, and afterwards
 * calls only the text function; the manager owns the plugins and finds them by language code. A
 * translation takes two steps: FindTextId turns the German key text into a number, and GetText
 * turns that number into the text of a language, with English as the substitute. Activate makes
 * the manager the program's text source and fills it when it is empty.
 */
#include "foundation/text/language_libraries.h"

#include "foundation/containers/string_lists.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/char_buffers.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"

#include <QFileInfo>

namespace {

// Calls an export without arguments and returns its result; nothing when the library lacks it.
template <typename TResult>
TResult Ask(QLibrary& library, const char* name)
{
    const auto function = reinterpret_cast<TResult (*)()>(library.resolve(name));
    // A missing export gives 0 for a number and a null pointer for a text.
    return function ? function() : TResult();
}

bool HasRequiredExports(QLibrary& library)
{
    const auto has = [&library](const char* name) { return library.resolve(name) != nullptr; };
    // Either form of the full name is enough. GetWinCodePage and GetBitmap aren't asked for here,
    // so a library without them still loads, with code page 0 and an empty flag.
    return has("GetAuthor") && has("GetDescription") && has("GetSPK") && has("GetSpkId") &&
           has("GetMaxEntry") && has("GetFileVersion") && has("GetTextUTF8") &&
           (has("GetFullNameUTF8") || has("GetFullName"));
}

QByteArray AskFlag(QLibrary& library)
{
    const auto getBitmap = reinterpret_cast<void (*)(const char**, int*)>(library.resolve("GetBitmap"));
    const char* picture = nullptr;
    int size = 0;
    if (getBitmap)
        getBitmap(&picture, &size);
    // The bytes are copied, so the flag doesn't depend on the library's memory afterwards.
    return QByteArray(picture, size);
}

}  // namespace

TStringResources StringResourcesOf(QLibrary& library)
{
    return reinterpret_cast<TStringResources>(library.resolve("GetTextUTF8"));
}

QString LoadWideResourceString(TStringResources resources, int id)
{
    return resources ? Utf8ToWide(resources(id)) : QString();
}

int ReadStringResource(TStringResources resources, int id, char16_t* buffer, int size)
{
    const QString text = LoadWideResourceString(resources, id);
    // A size of 0 or less counts as no buffer. The length leaves out the closing zero, so a buffer
    // for the whole text needs one character more.
    return buffer && size > 0 ? CopyWideToBuffer(text, buffer, size) : int(text.size());
}

void TNqLPlugin::Load(const QString& fileName)
{
    // Dropping the old library first also clears m_texts, which stays null until the checks below
    // have passed: after a failed Load no text function of the earlier library is left.
    Unload();
    m_library.setFileName(fileName);
    // Qt would take the texts away from a second manager that has the same library.
    m_library.setLoadHints(QLibrary::PreventUnloadHint);
    if (!m_library.load()) {
        LogFailure(m_library.errorString());
        throw ELoadPluginError("Error loading Plugin \"" + fileName + '"');
    }
    if (!HasRequiredExports(m_library))
        throw ELoadPluginError("Error loading Plugin-Data \"" + fileName + '"');

    const auto text = [this](const char* name) { return Cp1252ToWide(Ask<const char*>(m_library, name)); };
    const QString fullName = Utf8ToWide(Ask<const char*>(m_library, "GetFullNameUTF8"));
    m_language = {.code = WideUpperCase(text("GetSPK")),
                  .fullName = fullName.isEmpty() ? text("GetFullName") : fullName,
                  .id = Ask<int>(m_library, "GetSpkId"),
                  .maxEntry = Ask<int>(m_library, "GetMaxEntry"),
                  .winCodePage = Ask<int>(m_library, "GetWinCodePage"),
                  .author = text("GetAuthor"),
                  .description = text("GetDescription"),
                  .fileVersion = text("GetFileVersion"),
                  .flag = AskFlag(m_library)};
    m_texts = StringResourcesOf(m_library);
}

void TNqLPlugin::Unload()
{
    m_texts = nullptr;
    if (m_library.isLoaded())
        m_library.unload();
}

QString TNqLPlugin::FileName() const { return QFileInfo(m_library.fileName()).fileName(); }

QString TNqLPlugin::GetString(int id) const
{
    const QString text = LoadWideResourceString(m_texts, id);
    // GetText of the manager recognizes this mark, such as "FR?", and turns to English; both
    // places have to change together.
    return text.isEmpty() ? m_language.code + '?' : text;
}

void TNqLPluginManager::SetExtension(const QString& extension)
{
    if (extension.isEmpty() || extension.size() > 3)
        throw std::invalid_argument("Extension must be between 1 and 3 characters");
    m_extension = extension;
}

void TNqLPluginManager::Activate()
{
    SetTextSource(this);
    if (m_plugins.empty())
        LoadPlugins();
}

void TNqLPluginManager::LoadPlugins()
{
    ClearPlugins();
    if (OnBeforeLoading)
        OnBeforeLoading();
    // With FileName "shop_" and the extension "so" this finds names such as "shop_locale_de.so".
    for (const QString& name : ListFolder(m_folder, FileName + "locale_*." + m_extension)) {
        // The try block is inside the loop, so a failure, also one in OnBeforeLoad or OnAfterLoad,
        // costs only this file.
        try {
            if (OnBeforeLoad && !OnBeforeLoad(name))
                continue;
            AddPlugin(m_folder + '/' + name);
            if (OnAfterLoad)
                OnAfterLoad(name);
        } catch (const NqException& error) {
            TUserPrompts::Current().Tell(error.Text(), TPromptKind::Error);
        } catch (...) {
            TUserPrompts::Current().Tell("Error loading Plug-in \"" + name + '"', TPromptKind::Error);
        }
    }
    if (m_plugins.empty())
        LogFailure("There is no language library in " + m_folder);
    if (OnAfterLoading)
        OnAfterLoading();
}

void TNqLPluginManager::AddPlugin(const QString& fileName)
{
    auto plugin = std::make_unique<TNqLPlugin>();
    plugin->Load(fileName);
    const QString version = plugin->GetFileVersion();
    // The first library that loads sets the version for the later ones. Versions are compared as
    // texts, so "1.0" and "1.00" differ.
    if (m_firstVersion.isEmpty())
        m_firstVersion = version;
    if (version == m_firstVersion)
        m_plugins.push_back(std::move(plugin));
    else
        LogFailure(fileName + " is left out: it has version " + version + ", not " + m_firstVersion);
}

void TNqLPluginManager::DeletePlugin(int index)
{
    // Called only for its check of the index. Erasing moves the later plugins down by one index,
    // but they keep their addresses, since the list holds pointers.
    GetPlugin(index);
    m_plugins.erase(m_plugins.begin() + index);
}

const TNqLPlugin& TNqLPluginManager::GetPlugin(int index) const
{
    if (index < 0 || size_t(index) >= m_plugins.size())
        throw std::out_of_range("Invalid index");
    return *m_plugins[size_t(index)];
}

const TNqLPlugin* TNqLPluginManager::FindPlugin(const QString& code) const
{
    for (const auto& plugin : m_plugins)
        if (WideCompareText(plugin->Language().code, code) == 0)
            return plugin.get();
    return nullptr;
}

void TNqLPluginManager::RemoveUnavailableLanguages(QStringList& codes) const
{
    codes.removeIf([this](const QString& code) { return !HasLanguage(code); });
}

QStringList TNqLPluginManager::GetLanguageCodes() const
{
    QStringList codes;
    for (const auto& plugin : m_plugins)
        codes += plugin->Language().code;
    return codes;
}

QString TNqLPluginManager::GetLanguageCodesText() const { return JoinStrings(GetLanguageCodes(), ","); }

QStringList TNqLPluginManager::GetLanguageList() const
{
    QStringList lines;
    for (const auto& plugin : m_plugins) {
        const TLanguageInfo& language = plugin->Language();
        lines += JoinStrings({language.code, language.fullName, QString::number(language.id),
                              WideLowerCase(plugin->FileName())},
                             "|");
    }
    return lines;
}

const TLanguageInfo& TNqLPluginManager::LanguageOf(const QString& code) const
{
    // Static, because a reference to it is returned; its defaults are the 0 and empty values that
    // callers get for an unknown language.
    static const TLanguageInfo none;
    const TNqLPlugin* plugin = FindPlugin(code);
    return plugin ? plugin->Language() : none;
}

int TNqLPluginManager::GetMaxEntry(const QString& code) const { return LanguageOf(code).maxEntry; }

int TNqLPluginManager::GetWinCodePage(const QString& code) const { return LanguageOf(code).winCodePage; }

QByteArray TNqLPluginManager::GetFlagBitmap(const QString& code) const { return LanguageOf(code).flag; }

std::optional<QString> TNqLPluginManager::GetString(const QString& code, int id) const
{
    const TNqLPlugin* plugin = FindPlugin(code);
    return plugin ? std::optional(plugin->GetString(id)) : std::nullopt;
}

int TNqLPluginManager::FindTextId(const QString& keyText) const
{
    // The map from key texts to numbers is filled by the first search that finds a German library;
    // until then it stays empty and the next search tries again. With Offset 4000 the key stored
    // as text 4007 gets the number 7, under which each language has its translation. Unknown keys
    // give -1.
    const TNqLPlugin* german = m_idsOfKeys.Count() == 0 ? FindPlugin("DE") : nullptr;
    for (int id = 1; german && id <= german->Language().maxEntry; ++id)
        m_idsOfKeys.SetValue(german->GetString(Offset + id), id);
    return m_idsOfKeys.TryGetValue(keyText).value_or(-1);
}

QString TNqLPluginManager::GetText(const QString& code, int id) const
{
    const QString text = GetString(code, id).value_or(code + "??");
    if (text != code + '?' && text != code + "??")
        return text;
    const QString english = GetString("EN", id).value_or("EN?");
    return english.startsWith("EN?") ? text : english;
}

void ActivateLanguageLibraries(TNqLPluginManager& manager) { manager.Activate(); }
