// TFormBaseImageViewer, the drawing viewer form: a drawing with its tools, its menu and its overview.
#pragma once

#include "frame/arv_form.h"
#include "pictures/hotspots.h"

class QFrame;
class QMenu;
class QToolBar;
class TBar;
class TDrawingTools;
class TEmptyNotice;
class TNqImgViewer;

class TFormBaseImageViewer : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormBaseImageViewer(TNqForm* owner = nullptr);

    TNqImgViewer& ImageViewer() const { return *m_viewer; }
    // Without a name or a stream the form is empty; a drawing that cannot be read leaves a notice. The type
    // is the extension of the drawing's kind, and empty for raster drawings.
    void LoadDrawingFile(const QString& fileName, bool resetZoom = true);
    void LoadDrawingStream(QIODevice* stream, bool resetZoom = true, const QString& fileType = {});
    void SetDrawingName(const QString& name) { m_drawingName = name; }  // proposed for its file
    int GetZoom() const;
    void SetZoom(int zoom);
    void SelectPart(const QString& key);        // an empty key: none
    void SelectParts(const QStringList& keys);  // the first is the current part
    void ShowDetailWindow(bool visible);
    void AllowFocusPartButton(bool allow);

    // The tools go into that bar, behind the action or at its end. Without a bar they come back.
    void SetExternalToolbar(QToolBar* toolbar, QAction* after = nullptr);
    // That menu opens over the drawing from now on, with the drawing's own entries at the position. Copying
    // and printing are then its owner's to offer.
    void AttachGearMenu(QMenu& menu, int position);

    // Buttons in the corner of the drawing
    void ShowNoteButton(bool show);
    void AddPluginButton(const QIcon& picture, const QString& hint, int tag);
    void HidePluginButtons();

signals:
    void LinkClicked(const TGearLink* link);  // none: the bare drawing
    void LinkDoubleClicked(const TGearLink* link);
    void Loaded();  // SVG and 3-D drawings; others only when they turn out unreadable
    void NoteClicked();
    void PluginButtonClicked(int tag);
    // The form's own menu offers this while somebody listens.
    void PrintSectionRequested(const QImage& section);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void MakeMenu();
    void MakePanels();
    void PrepareLoading(bool resetZoom);
    void DrawingChanged(bool isDrawingWanted);
    void RefreshMenu();
    void RefreshEntries();
    void PrintSection();
    void SaveAsPicture();
    void ShowOverview();
    void PlacePanels();
    void PlaceCornerButtons();

    QString m_drawingName;
    TBar* m_bar;
    TNqImgViewer* m_viewer;
    TDrawingTools* m_tools;
    QPointer<QToolBar> m_toolbar;  // where the tools stand
    QAction* m_copy = nullptr;
    QAction* m_save = nullptr;
    QAction* m_printSection = nullptr;
    TEmptyNotice* m_notice = nullptr;
    QFrame* m_overview = nullptr;
    TBar* m_cornerBar = nullptr;
    QAction* m_note = nullptr;
};
