// The hotspot maker is a program beside the viewer that reads the hotspots out of drawings, so that a long
// import doesn't load them all into the viewer. This is the viewer's side, and what the two say to each
// other.
#pragma once

#include "foundation/containers/string_maps.h"
#include "imaging/gear_types.h"

#include <QProcess>
#include <QTimer>

// TMakerRequest: a record of 30,020 bytes with fixed fields.
struct TMakerRequest
{
    std::optional<QByteArray> ToBytes() const;  // none when a text is too long for its field
    static std::optional<TMakerRequest> FromBytes(const QByteArray& bytes);

    TLinkSource linkSource;
    QString fileName;
    QString outputFile;  // the XML hotspot file that the maker is to write
    TMapStrToStr properties;
};

// TFormSenCreaterCom: starts the maker when it is needed, and closes it after 30 requests or an idle minute.
// The maker listens under the title that it gets as its argument, and ends when its input is closed.
class TFormSenCreaterCom : public QObject
{
    Q_OBJECT

public:
    explicit TFormSenCreaterCom(const QString& program, QObject* parent = nullptr);
    ~TFormSenCreaterCom() override { CloseMaker(); }

    // False when the maker is missing, refuses, dies or doesn't answer in time. Windows are painted
    // meanwhile.
    bool RequestHotspotFile(const QString& fileName, QString& outputFile, const TMapStrToStr& properties,
                            const TLinkSource& linkSource);
    void CloseMaker();
    const QString& MakerName() const { return m_makerName; }  // under which it listens; empty without one

private:
    QString StartMaker(const QString& title);

    QString m_program;
    QProcess m_process;
    QString m_makerName;
    int m_useCount = 0;
    QTimer m_idleTimer;
    bool m_isAsking = false;
};

// Appends the hotspots. False when the maker did not read them; nothing is thrown.
bool CreateHotspotFileWithMaker(const QString& fileName, THotSpotLinksArray& links,
                                const TLinkSource& linkSource, const TMapStrToStr& properties);
