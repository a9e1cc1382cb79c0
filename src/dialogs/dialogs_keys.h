// The settings that the dialogs read.
#pragma once

#include "configuration/key_tree.h"

namespace keys {

// Documents have their page unless that is switched off.
inline const TConfigKey<bool> WithDocuments = {"VIEWER\\MitDoku", true};
inline const TConfigKey<bool> WithDocumentLanguage = {"VIEWER\\WithDocuLang", true};

// Kept for other programs: our local engine holds Unicode in any case.
inline const TConfigKey<QString> AdsTableCoding = {"DATABASE\\AdsTable\\PersistStringType", "pstUTF8String"};

// How e-mails leave. The numbers are those of TNqEmailSystem and TMailEncryption.
inline const TConfigKey<int> EmailSystem = {"USER\\Email\\System", -1};
inline const TConfigKey<QString> EmailServer = {"USER\\Email\\Server"};
inline const TConfigKey<int> EmailPort = {"USER\\Email\\Port"};
inline const TConfigKey<int> EmailEncryption = {"USER\\Email\\Encryption", -1};
inline const TConfigKey<QString> EmailUser = {"USER\\Email\\User"};
inline const QString EmailPassword = "USER\\Email\\Password";  // enciphered
inline const TConfigKey<QString> EmailSender = {"USER\\Email\\Sender"};
inline const TConfigKey<bool> EmailAttachesXml = {"USER\\Email\\AttachXml"};

}  // namespace keys
