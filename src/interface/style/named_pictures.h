// The named pictures: every icon and mark of the interface. Letter case doesn't matter in their names.
#pragma once

#include <QHash>
#include <QIcon>
#include <QList>
#include <QPixmap>
#include <QSize>
#include <QString>
#include <QStringList>

// Named pictures follow the palette, and are sharpest at 16, 22, 24 and 32 pixels.
QIcon GetNamedPicture(const QString& name);  // "ImgError" when there is none of that name
QPixmap GetNamedGraphic(const QString& name, const QSize& size = {16, 16});
bool NamedPictureExists(const QString& name);
QStringList NamesOfBuiltInPictures();

QIcon GetThemePicture(const QString& name);  // an action of Breeze that has no name here, in the same manner
QIcon InColor(const QIcon& picture, const QColor& color);  // pictures of a catalogue keep their colours

QList<QIcon> FillImageListFromNamedPictures(const QStringList& names);
bool AddNamedPictureToImageList(QList<QIcon>& images, const QString& name);  // false when there is none

// What "ImgBaugruppeUser" and "ImgBauteilUser" show until the program ends.
void SetUserAssemblyPicture(const QIcon& picture);
void SetUserPartPicture(const QIcon& picture);

QPixmap GetCILogoPicture();    // for the start screen and the about box, 722 × 490
QPixmap GetCIButtonPicture();  // 161 × 21

// TNamedPictureList: the store behind these functions.
class TNamedPictureList
{
public:
    // An SVG or PNG file in the theme folder replaces the built-in picture of its name.
    explicit TNamedPictureList(const QString& themeFolder);

    void AddNamedPicture(const QString& name, const QIcon& picture);  // replaces the one of that name
    QIcon FindNamedPicture(const QString& name) const;                // null when there is none
    QIcon GetPicture(const QString& name) const;                      // "ImgError" when there is none

private:
    QHash<QString, QIcon> m_pictures;  // by name in upper case
};
