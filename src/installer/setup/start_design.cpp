/*
 * Reads the design of the start screen from the configuration: whether there is one, its picture
 * and texts, and where the controls stand. Nothing is cached, so each query sees the present state
 * of the configuration, which must outlive this object. The version of the design decides which
 * texts exist and how they are stored; -1 stands for a design without one.
 */
#include "installer/setup/start_design.h"

#include "foundation/files/file_tools.h"
#include "foundation/system/crypt.h"
#include "foundation/text/encodings.h"
#include "foundation/text/numbers.h"
#include "installer/setup/install_configuration.h"
#include "installer/setup/installer_keys.h"

namespace {

QString KeyOf(const QString& control)
{
    // Upper and lower case count in these names. One that isn't listed gives a key with an empty
    // last part.
    static const QMap<QString, QString> names = {
        {"lb_Custom", "PrgNameInst"},    {"lb_KundenAdresse", "InstallText"},
        {"Btn_Install", "BtnStartInst"}, {"btn_startCD", "BtnStartCd"},
        {"btnAcrobat", "BtnStartAcro"},  {"btn_exit", "BtnExit"},
        {"cb_language", "SelLanguage"},  {"Flags", "Flag"}};
    return keys::StartDesign + u'\\' + names.value(control);
}

}  // namespace

bool TStartDesign::IsWanted() const { return IsCdSet(m_config) || m_config.Read(keys::HasStartDesign); }

QString TStartDesign::Picture() const
{
    const QString file = ToDiskPath(m_config.Read(keys::StartDesignPicture));
    // A picture that is named but doesn't exist counts as none.
    return SafeFileExists(file) ? file : QString();
}

int TStartDesign::Version() const { return m_config.ReadAttributeInt(keys::StartDesign, "Version", -1); }

QString TStartDesign::Decode(const QString& text) const
{
    // Version 1 stores Base64 of text in code page 1252; the others are read as they are.
    return Version() == 1 ? Cp1252ToWide(DecodeBase64(text)) : text;
}

QString TStartDesign::Name() const
{
    // Other versions have no name to show, even if the key holds something.
    const bool hasName = Version() == -1 || Version() == 1;
    return hasName ? Decode(m_config.ReadString(KeyOf("lb_Custom"))) : QString();
}

QString TStartDesign::Text(const QString& language) const
{
    const QString key = KeyOf("lb_KundenAdresse");
    // Version 3 has a text for each language. Versions -1, 1 and 2 have a single one, whatever the
    // language, and for others it is empty.
    if (Version() == 3)
        return m_config.ReadMultiSprache(key).GetTextOrOther(language);
    return Version() >= -1 && Version() <= 2 && Version() != 0 ? Decode(m_config.ReadString(key)) : QString();
}

bool TStartDesign::IsNameTransparent() const
{
    return TextToBool(m_config.ReadAttribute(KeyOf("lb_Custom"), "NameTransp"));
}

QString TStartDesign::Link() const { return m_config.Read(keys::StartDesignLink); }

bool TStartDesign::HasPlace(const QString& control) const
{
    // Both must be there. Zero is a valid place, since -1 stands for a missing value.
    return m_config.ReadAttributeInt(KeyOf(control), "Top", -1) >= 0 &&
           m_config.ReadAttributeInt(KeyOf(control), "Left", -1) >= 0;
}

QRect TStartDesign::PlaceOf(const QString& control, const QRect& usual, const QSize& screen,
                            double scale) const
{
    const auto measure = [&](const QString& name, int usualValue) {
        const int value = m_config.ReadAttributeInt(KeyOf(control), name, -1);
        // Only values of the design are scaled: 200 at a scale of 0.5 gives 100. The usual ones
        // count pixels of the screen already.
        return value < 0 ? usualValue : qRound(value * scale);
    };
    QRect place(measure("Left", usual.left()), measure("Top", usual.top()),
                std::min(measure("Width", usual.width()), screen.width()),
                std::min(measure("Height", usual.height()), screen.height()));
    // At a scale of 0.5, a control of 120 x 30 shrinks to 60 x 15. With a usual size of 100 x 25
    // it grows back to that, and on a screen 800 wide its left edge moves from 750 to 700 so that
    // it fits. A control that lies wholly outside the screen stays there.
    if (scale < 1 && place.intersects({{}, screen})) {  // its letters have the usual size
        place.setSize(place.size().expandedTo(usual.size()).boundedTo(screen));
        place.moveTo(std::min(place.left(), screen.width() - place.width()),
                     std::min(place.top(), screen.height() - place.height()));
    }
    return place;
}
