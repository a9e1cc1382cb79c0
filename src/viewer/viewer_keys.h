// The settings of the viewer's main window.
#pragma once

#include "configuration/config_keys.h"
#include "database/database_keys.h"
#include "dialogs/dialogs_keys.h"
#include "frame/frame_keys.h"
#include "updates/updates_keys.h"
#include "viewer/window_keys.h"

namespace keys {

// The start and the end
inline const TConfigKey<bool> AlwaysShowProjectMenu = {"VIEWER\\Optic\\AllwaysShowMenu"};
// The server, and the date of the user's own tables when they were sent there
inline const TConfigKey<QString> SentTables = {"USER\\Database\\SentTables"};
// The project that sent them, until a catalogue on the disk goes on with them
inline const TConfigKey<QString> SentFrom = {"USER\\Database\\SentFrom"};
// A database on the server that is to begin without what had come from this computer before
inline const TConfigKey<QString> DatabaseWithoutTables = {"USER\\Database\\WithoutTables"};
// The last installation that had order lists or notes. Who has deleted them there awaits no others.
inline const TConfigKey<QString> InstallationWithLists = {"USER\\Database\\ListsSeenIn"};
// The installation that has looked for what was written in earlier ones since, and each of their folders
// behind the time of its file
inline const TConfigKey<QStringList> LookAtEarlierLists = {"USER\\Database\\LookAtEarlierLists"};
// Installations beside which the user can't write, and that have taken over what he has written in his own
inline const TConfigKey<QStringList> SharedWithOwnLists = {"USER\\Database\\SharedWithOwnLists"};
// The installation whose new numbers of order lists the user's choice has followed (MovedOrderLists)
inline const TConfigKey<QString> FollowedInstallation = {"USER\\Database\\FollowedLists"};
// The edition that the user has been told about: it is another one than that of his installation
inline const TConfigKey<QString> ToldEdition = {"USER\\Database\\ToldEdition"};
// The project that was last read from a server, and the edition there. Several may share these settings.
inline const TConfigKey<QStringList> LastEditionOnServer = {"USER\\Database\\LastEdition"};
inline const QString SecuritySection = "Security";
inline const QString SecurityChecksum = "Security\\Pruefsumme";
inline const QString CataloguePassword = "Security\\Password";  // enciphered
inline const TConfigKey<bool> Fullscreen = {"VIEWER\\Display\\Fullscreen", true};
inline const TConfigKey<bool> Kiosk = {"VIEWER\\Display\\Kiosk"};
inline const TConfigKey<bool> StartsWithSearch = {"VIEWER\\StartMitSuche"};
inline const TConfigKey<bool> AboutBoxAtClosing = {"VIEWER\\NoShutDown", true};

// Pictures and captions
inline const TPathKey SmallLogo = {"VIEWER\\Logos\\LogoUnten"};
inline const TPathKey MainSelectionPicture = {"VIEWER\\Logos\\ButtonHauptauswahl"};
inline const TPathKey CataloguePagePicture = {"VIEWER\\Logos\\ButtonTeilekatalog"};
inline const TPathKey DocumentPagePicture = {"VIEWER\\Logos\\ButtonDoku"};
inline const QString MainSelectionCaption =
    "VIEWER\\Optic\\Texte\\HauptAuswahl";  // these in several languages
inline const QString CataloguePageCaption = "VIEWER\\Optic\\Texte\\Teilekatalog";
inline const QString DocumentPageCaption = "VIEWER\\Optic\\Texte\\Doku";
inline const TConfigKey<bool> PicturesAboveCaptions = {"VIEWER\\Optic\\LogosOben"};
inline const TConfigKey<bool> ContextHelp = {"VIEWER\\Optic\\ContextHelp"};

// The key of WithDocuments with another default: documents are searched only where it is set and on.
inline const TConfigKey<bool> WithSearchedDocuments = {"VIEWER\\MitDoku", false};
inline const TConfigKey<bool> WithDocumentLinks = {"VIEWER\\MitDokuLink", true};

// The search page
inline const TConfigKey<bool> WithSearch = {"VIEWER\\UseSearchInViewer", true};
inline const TConfigKey<bool> WithSearchHistory = {"VIEWER\\MitSuchHistory"};
inline const TConfigKey<bool> WithFullTextSearch = {"VIEWER\\MitVolltextSuche"};
inline const TConfigKey<bool> WithCombinedSearch = {"VIEWER\\MitKombiSuche"};
inline const TConfigKey<bool> FullTextAtStart = {"VIEWER\\VolltextSucheStart"};
inline const QString QuickSearch = "VIEWER\\FastSearch";  // its attribute "Active"

// Catalogue pages
inline const TConfigKey<bool> WithModuleNavigation = {"VIEWER\\ModuleNavigation"};
inline const TConfigKey<bool> WithItemsOnImage = {"VIEWER\\WithItemsOnImage"};
inline const QString ItemsOnImageActive = "VIEWER\\ItemsOnImageActive";  // not set: the user decides
inline const TConfigKey<bool> ShowsItemsOnImage = {"USER\\ShowItemsOnImage"};
inline const TConfigKey<bool> WithListSearch = {"VIEWER\\MitStkSuche"};
inline const TConfigKey<bool> WithPreview = {"VIEWER\\MitPreview"};
inline const TConfigKey<bool> AutoPreview = {"USER\\Preview", true};
inline const TConfigKey<bool> WithMultiSelection = {"VIEWER\\MultiSelection"};
inline const QString IconOrder = "VIEWER\\IconOrder";  // a sub-key an icon, with attributes
inline const TConfigKey<bool> SmallButtons = {"VIEWER\\ButtonSmall"};
inline const TConfigKey<bool> NoInfoIcon = {"VIEWER\\NoInfoIcon"};
inline const TConfigKey<bool> DocumentButton = {"VIEWER\\DokuBgButton"};

// Updates
inline const QString UpdateSection = "TAMSEL\\Update";

}  // namespace keys
