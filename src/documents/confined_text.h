// TConfinedText: an HTML or a text document that gets nothing but the files below one folder.
#pragma once

#include <QCache>
#include <QImage>
#include <QTextDocument>
#include <QUrl>

class QTextImageFormat;

class TConfinedText : public QTextDocument
{
    Q_OBJECT

public:
    // A file that is missing, damaged or too intricate is an NqException.
    TConfinedText(const QString& fileName, const QString& folder, const QString& password);

    const QString& FileName() const { return m_fileName; }
    bool IsForBrowser() const { return m_isForBrowser; }  // nothing of it is seen here: frames, or a script
    QString TargetOf(const QUrl& link) const;             // empty unless it is a place below the folder
    QString FileOf(const QUrl& link) const;               // also empty unless a file is there

    std::optional<int> FindAnchor(const QString& name) const;   // its position in the text
    void FitPictures(double zoom, int widest, double density);  // pixels of the device to one of HTML

protected:
    QVariant loadResource(int type, const QUrl& name) override;

private:
    QByteArray ReadLinkedFile(const QUrl& link) const;
    void DescribeMissingPictures();
    void FindAnchorsAndPictures();
    QSizeF SizeOf(const QTextImageFormat& picture);
    QImage WholePicture(const QUrl& name);
    QImage ShownPicture(const QUrl& name);

    struct TPicture
    {
        int position;
        QSizeF size;   // without zoom
        double share;  // of the width of the page; 0 when it has a size of its own
    };
    // A page may have a hundred photos, which don't fit into memory as a whole.
    using TPictures = QCache<QUrl, QImage>;
    static constexpr qsizetype keptBytes = 128'000'000;

    QString m_fileName;
    QUrl m_base;  // of links
    QString m_folder;
    QString m_password;
    bool m_isForBrowser = false;
    QHash<QString, int> m_anchors;
    QList<TPicture> m_pictures;
    QHash<QUrl, QSize> m_shownSizes;  // in pixels of the device
    TPictures m_wholePictures{keptBytes};
    TPictures m_shownPictures{keptBytes};
};
