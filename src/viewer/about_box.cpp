/*
 * Puts the box together from the configuration and closes it with ModalOk by timer, click or
 * Enter. The constructor settles first whether the customer's own picture can be shown;
 * m_hasOwnPicture then decides what MakeInformation writes and where RefreshTexts puts the panel,
 * so it must be set before either runs. RefreshTexts measures the panel and fits the window round
 * it. The timer runs only after SetTimerEnabled(true), and opening the library notices stops it.
 */
#include "viewer/about_box.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/crypt.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/encodings.h"
#include "foundation/text/numbers.h"
#include "foundation/text/urls.h"
#include "interface/forms/form_building.h"
#include "interface/style/desktop.h"
#include "interface/style/enter_key.h"
#include "interface/style/looks.h"
#include "viewer/configured_pictures.h"
#include "viewer/library_notices.h"
#include "viewer/window_keys.h"

#include <QFormLayout>
#include <QKeyEvent>
#include <QPushButton>

namespace {

// A damaged name counts as missing: this box shows at every end of the program, and must not prevent that.
QString ReadCustomName(const TArvConfig& config)
{
    // Version 3 holds the name in several languages, version 1 as Base64 of Windows-1252 text.
    // With another number, or without the attribute, the stored string is taken as it is.
    const int version = config.ReadAttributeInt(keys::CustomSection, "Version", -1);
    if (version == 3)
        return config.ReadMultiSprache(keys::CustomName).GetTextOrOther(config.GetViewerLanguage());
    const QString stored = config.ReadString(keys::CustomName);
    try {
        return version == 1 ? Cp1252ToWide(DecodeBase64(stored)) : stored;
    } catch (const NqException& error) {
        LogFailure(keys::CustomName, error);
        return {};
    }
}

// Negative offsets become 0: Left -5 and Top 30 give (0, 30).
QPoint ReadPlace(const TArvConfig& config, const QString& key)
{
    return {std::max(0, config.ReadAttributeInt(key, "Left")),
            std::max(0, config.ReadAttributeInt(key, "Top"))};
}

// Opens only web and mail addresses: a text of the catalogue must not start programs.
void OpenLink(const QString& address)
{
    if (IsHttpUrl(address) || address.startsWith("mailto:", Qt::CaseInsensitive))
        OpenWithShell(address);
}

}  // namespace

TProtoAboutBox::TProtoAboutBox(TArvForm* owner) : TPictureForm(owner)
{
    SetCaption("!!Info über...");
    const bool isCustom = GetConfig().Read(keys::CustomEnabled);
    const QPixmap ownPicture = isCustom ? ReadPicture(GetConfig(), keys::CustomPicture) : QPixmap();
    // A customer's picture that is missing or can't be read leads to the built-in one, but the
    // custom name still takes the place of the logo.
    m_hasOwnPicture = !ownPicture.isNull();
    if (m_hasOwnPicture)
        SetPicture(ownPicture, Scaled(220));  // for what stands below it
    else
        SetBuiltInPicture();
    m_information = MakeInformation();
    if (isCustom)
        AddCustomName();
    else
        AddLogo();

    m_timer.setInterval(2000);
    m_timer.callOnTimeout(this, [this] { SetModalResult(ModalOk); });
    // With the focus on the box itself, keyPressEvent takes Enter for closing.
    setFocus();
}

// The texts about the program. On a customer's picture they have a ground of their own and name the maker.
QWidget* TProtoAboutBox::MakeInformation()
{
    auto* panel = new QWidget(this);
    panel->setObjectName("PanelInfo");
    panel->setAutoFillBackground(m_hasOwnPicture);
    auto* rows = new QFormLayout(panel);
    rows->setContentsMargins(16, 12, 16, 12);
    rows->setVerticalSpacing(4);
    if (m_hasOwnPicture) {
        auto* product = new QLabel("Orvane");
        SetTextKind(*product, TTextKind::Name);
        product->setForegroundRole(QPalette::Link);
        rows->addRow(product);
        rows->addRow(new QLabel("!!Elektronischer Teilekatalog"));
    }
    const auto addRow = [rows](const QString& caption, const QString& name, const QString& text) {
        auto* label = new QLabel(caption);
        SetTextKind(*label, TTextKind::Second);
        auto* value = new QLabel(text);
        value->setObjectName(name);
        // Tags in a configured text are shown as they are written, not interpreted.
        value->setTextFormat(Qt::PlainText);
        rows->addRow(label, value);
    };
    const TArvConfig& config = GetConfig();
    if (config.Read(keys::ShowsCatalogIdentifier))
        addRow("!!CD-Kennung:", "lb_kennung", config.ReadString(keys::CatalogIdentifier.key));
    // The data version counts tenths: 125 is shown as 12.5, and 40 as 4.0.
    addRow("!!DB-Version:", "Lb_Database", QString::number(config.GetDataVersion() / 10.0, 'f', 1));
    addRow("!!Viewerversion:", "lb_version", GetFileVersion({}));

    rows->addItem(new QSpacerItem(0, 4));
    rows->addRow(MakeButton("ImageButton", "!!Lizenzinformation", this, &TProtoAboutBox::ShowLibraryNotices));
    return panel;
}

void TProtoAboutBox::AddLogo()
{
    const QPixmap picture = ReadPicture(GetConfig(), keys::TopLogo);
    if (picture.isNull())
        return;
    auto* logo = new QLabel(this);
    logo->setObjectName("ImageLogo");
    logo->setPixmap(picture);
    logo->setScaledContents(true);
    // The logo is shrunk to fit 240 x 64 but never enlarged: 480 x 100 becomes 240 x 50, while 100
    // x 50 stays as it is.
    logo->resize(picture.size().scaled(picture.size().boundedTo({240, 64}), Qt::KeepAspectRatio));
    logo->move(width() - margin - logo->width(), margin);
}

void TProtoAboutBox::AddCustomName()
{
    const TArvConfig& config = GetConfig();
    const QString text = ReadCustomName(config);
    if (text.isEmpty())
        return;
    auto* name = new QLabel(text, this);
    name->setObjectName("lb_Custom");
    name->setTextFormat(Qt::RichText);
    name->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    name->setAutoFillBackground(!TextToBool(config.ReadAttribute(keys::CustomName, "NameTransp")));
    connect(name, &QLabel::linkActivated, &OpenLink);
    // Measured before word wrap is set, so this is the natural width, which the configured one is
    // compared with below.
    const QSize needed = name->sizeHint();
    const QSize wanted(config.ReadAttributeInt(keys::CustomName, "Width", needed.width()),
                       config.ReadAttributeInt(keys::CustomName, "Height", needed.height()));
    name->setWordWrap(wanted.width() < needed.width());
    // The label gets no larger than the window: 500 x 40 in a window of 400 x 300 becomes 400 x
    // 40.
    name->setGeometry({ReadPlace(config, keys::CustomName), wanted.boundedTo(size())});
}

// The information is as large as its texts are, and always whole inside the window's border. It covers a
// customer's picture only where the customer has made room for it.
void TProtoAboutBox::RefreshTexts()
{
    const TArvConfig& config = GetConfig();
    const bool hasOwnPlace = config.Read(keys::CustomEnabled) && config.KeyExists(keys::CustomInfoPlace);
    // Without a configured place the panel stands below the customer's picture, so the window
    // grows by the panel's height. A picture of 400 x 300 and a panel of 250 x 120 make a window
    // of 400 x 422, with the panel at (1, 301).
    const int top = m_hasOwnPicture && !hasOwnPlace ? PictureSize().height() : 0;
    m_information->adjustSize();
    setFixedSize(PictureSize().expandedTo(m_information->size() + QSize(2, top + 2)));

    // The two spare pixels in the window's size keep this at (1, 1) or beyond. std::clamp below
    // needs that, as its upper bound must not be less than the lower one.
    const QPoint last(width() - m_information->width() - 1, height() - m_information->height() - 1);
    const QPoint wanted = hasOwnPlace       ? ReadPlace(config, keys::CustomInfoPlace)
                          : m_hasOwnPicture ? QPoint(0, last.y())
                                            : last - QPoint(margin - 16, 16);
    m_information->move(std::clamp(wanted.x(), 1, last.x()), std::clamp(wanted.y(), 1, last.y()));
}

// Switching it on while it runs begins the two seconds anew.
void TProtoAboutBox::SetTimerEnabled(bool isOn)
{
    if (isOn)
        m_timer.start();
    else
        m_timer.stop();
}

// The timer isn't started again afterwards, so the box then waits for the user to close it.
void TProtoAboutBox::ShowLibraryNotices()
{
    SetTimerEnabled(false);  // somebody wants to read
    TfrmAboutLizenz(this).ShowModal();
}

void TProtoAboutBox::keyPressEvent(QKeyEvent* event)
{
    // When a child such as the licence button has the focus, Enter must not close the box.
    if (focusWidget() == this && IsEnter(event->key()))
        SetModalResult(ModalOk);
    else
        TPictureForm::keyPressEvent(event);
}
