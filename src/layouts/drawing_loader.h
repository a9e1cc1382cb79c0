// TPrintGearSingletonObject: prepares the pictures of a run for the document. The data object has the one
// that all objects share, so a logo on a thousand pages is read once.
#pragma once

#include "pictures/drawing_picture.h"

#include <QHash>
#include <QRectF>
#include <functional>

class TPrintDataObjectBase;

// The part of a drawing that is printed, in percent of its width and height.
struct TCropSpec
{
    bool isCropped = false;
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;
};

struct TPreparedDrawing
{
    QString fileName =
        {};               // the drawing itself, or a temporary file; empty when no picture can be made of it
    QSize size = {0, 0};  // in pixels; 0 when the file cannot be read
};

// What cannot be read is reported to the data object as a problem.
class TPrintGearSingletonObject
{
public:
    explicit TPrintGearSingletonObject(TPrintDataObjectBase& data) : m_data(data) {}

    // The long side in 0.1 mm at the picture's own resolution; 0 for SVG and 3-D drawings, which have none.
    int GetDrawingSize(const QString& fileName);
    // With turn, a wide picture is stood up for a tall target, and a tall one laid down for a wide target. A
    // photo on its side gets upright by that.
    TPreparedDrawing PrepareDrawingForPrint(const QString& fileName, bool turn, const TCropSpec& crop,
                                            const QSizeF& target);

private:
    struct TMeasures
    {
        QSize pixels = {0, 0};
        int longSide = 0;
    };

    TMeasures Measure(const QString& fileName);
    QString Render(const QString& fileName);
    TPreparedDrawing CropAndTurn(const TPreparedDrawing& drawing, const TCropSpec& crop, bool turn,
                                 bool isTall);
    QString NewTempFile(const QString& extension);
    void ReportUnreadable(const QString& fileName);

    TPrintDataObjectBase& m_data;
    QHash<QString, TMeasures> m_measures;
    QHash<QString, TPreparedDrawing> m_prepared;
    // What was measured last, until it is placed: turning or cropping need not read it again.
    QString m_measuredFile;
    TDrawingPicture m_measuredPicture;
};

// The players of 3-D drawings stand on another floor; the program hands in what makes pictures with them.
using TModelConverter = std::function<void(const QString& drawingFile, const QString& pngFile, QSize& size)>;
void SetModelConverterForPrint(TModelConverter converter);

QSize GetPictureSize(const QString& fileName);  // in pixels; 0 when it cannot be read
