// The settings of the viewer's small windows.
#pragma once

#include "configuration/key_tree.h"

namespace keys {

// Start screen and background
inline const TPathKey StartPicture = {"VIEWER\\Logos\\Start"};
inline const TPathKey StartAnimation = {"VIEWER\\Logos\\StartAnimation"};
inline const TConfigKey<int> StartAnimationX = {"VIEWER\\StartAnimation\\PosX"};
inline const TConfigKey<int> StartAnimationY = {"VIEWER\\StartAnimation\\PosY"};
inline const TConfigKey<int> StartScreenSeconds = {"VIEWER\\StartAnimation\\Time"};  // none: until a click
inline const TPathKey BackgroundPicture = {"VIEWER\\Logos\\BackGround"};

// The choice of a device
inline const TPathKey StartSelectionLogo = {"VIEWER\\Logos\\StartAuswahl"};
inline const QString StartSelectionText = "VIEWER\\StartAuswahl\\Text";  // these in several languages
inline const QString StartSelectionTitle = "VIEWER\\StartAuswahl\\Titel";
inline const TConfigKey<bool> AlwaysShowsStartSelection = {"VIEWER\\StartAuswahl\\ShowAlways"};

// The About box, and a customer's own name and picture in it
inline const TPathKey TopLogo = {"VIEWER\\Logos\\LogoOben"};  // also in the tool bar
inline const QString CustomSection = "Custom";  // its attribute "Version" tells how the name is stored
inline const TConfigKey<bool> CustomEnabled = {"Custom\\ViewerEnabled"};
inline const QString CustomName = "Custom\\PrgName";  // with its place as attributes
inline const TPathKey CustomPicture = {"Custom\\ImageAbout"};
inline const QString CustomInfoPlace = "Custom\\InfoPos";

}  // namespace keys
