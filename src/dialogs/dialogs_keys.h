// The settings that the dialogs read.
#pragma once

#include "configuration/key_tree.h"

namespace keys {

// Documents have their page unless that is switched off.
inline const TConfigKey<bool> WithDocuments = {"VIEWER\\MitDoku", true};
inline const TConfigKey<bool> WithDocumentLanguage = {"VIEWER\\WithDocuLang", true};

// Kept for other programs: our local engine holds Unicode in any case.
inline const TConfigKey<QString> AdsTableCoding = {"DATABASE\\AdsTable\\PersistStringType", "pstUTF8String"};

}  // namespace keys
