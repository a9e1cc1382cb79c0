/*
 * Picks the section of the settings that names the top document, and returns its key in the
 * language asked for.
 */
#include "frame/document_root.h"

#include "configuration/config.h"
#include "configuration/data_versions.h"
#include "frame/frame_keys.h"

TDocumentKey GetDocumentRootNode(const TArvConfig& config, const QString& language)
{
    const QString own = ChildKey(keys::RootsByLanguage, language);
    // The version is tested first, so older data is never asked for a section of the language's
    // own.
    const bool hasOwn = config.GetDataVersion() >= firstWith::DocumentVersions &&
                        !config.Read(keys::SameRootInAllLanguages) &&
                        config.ReadBool(ChildKey(own, "Enabled"));
    const QString& section = hasOwn ? own : keys::RootSection;
    return {language, config.ReadString(ChildKey(section, "KDOKU"), "0"),
            config.ReadString(ChildKey(section, "KDOKUVER"))};
}
