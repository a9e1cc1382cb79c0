/*
 * Shows either the catalogue's own picture or a notice with texts, chosen once in the constructor.
 * SetLoading and RefreshTexts change only the notice; paintEvent draws only when there is a
 * picture.
 */
#include "viewer/background_form.h"

#include "configuration/config.h"
#include "foundation/files/paths.h"
#include "foundation/text/translation.h"
#include "frame/frame_keys.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "viewer/configured_pictures.h"
#include "viewer/window_keys.h"

#include <QBoxLayout>
#include <QPainter>

QString ReadCatalogueName(const TArvConfig& config)
{
    return config.Storage().HasFiles()
               ? config.ReadMultiSprache(keys::ProgramName).GetTextOrOther(CurrentLanguage())
               : QString();
}

TFormBackground::TFormBackground(TArvForm* owner) : TArvForm(owner), m_notice(new TEmptyNotice)
{
    SetGround(*this, QPalette::Base);
    (new QVBoxLayout(this))->addWidget(m_notice);
    const QString extension = ExtractExtNoDot(GetConfig().Read(keys::BackgroundPicture));
    // Case doesn't matter, so "JPG" passes too. With another extension, or a file that can't be
    // read, m_picture stays null and the notice remains visible.
    if (QStringList{"bmp", "jpg", "jpeg", "gif"}.contains(extension, Qt::CaseInsensitive))
        m_picture = ReadPicture(GetConfig(), keys::BackgroundPicture);
    m_notice->setVisible(m_picture.isNull());
}

void TFormBackground::SetLoading(bool isLoading)
{
    m_isLoading = isLoading;
    RefreshTexts();
}

void TFormBackground::RefreshTexts()
{
    const QString product = TranslateText("!!Elektronischer Teilekatalog");
    const QString name = ReadCatalogueName(GetConfig());
    // While loading, the message stands here with or without a name. Afterwards the product moves
    // below the name, or the line stays empty because the product is already the title.
    const QString below = m_isLoading      ? TranslateText("!!Katalog wird geladen...")
                          : name.isEmpty() ? QString()
                                           : product;
    m_notice->SetNotice(GetNamedPicture("imgTeilekatalog"), name.isEmpty() ? product : name, below);
}

// The picture fills the area without being distorted.
void TFormBackground::paintEvent(QPaintEvent*)
{
    if (m_picture.isNull())
        return;
    // The overhang is cut off evenly: a picture of 400 x 400 in an area of 800 x 600 becomes 800 x
    // 800 and starts at y = -100.
    QRect place({}, m_picture.size().scaled(size(), Qt::KeepAspectRatioByExpanding));
    place.moveCenter(rect().center());
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(place, m_picture);
}
