// TFormPreview, the overview of sheets: small drawings in rows, each read when it comes near the view.
#pragma once

#include "interface/forms/form.h"

#include <functional>

class QScrollArea;
class QTimer;
class TZeichnung;

class TFormPreview : public TNqForm
{
    Q_OBJECT

public:
    // Writes the drawing of an entry into the stream and names its type. It is asked again when the entry
    // gets another size.
    using TProvider = std::function<void(const QString& key, QString& fileType, QIODevice& stream)>;

    explicit TFormPreview(TNqForm* owner = nullptr);

    void SetColumns(int columns);  // at least
    void SetAspectRatio(double heightByWidth);
    void SetSingleRow(bool isSingleRow);
    void SetCaptionLines(int lines);
    QString CryptPassword;  // of enciphered drawings

    void AddEntry(const QString& key, const QString& caption1, const QString& caption2, TProvider provider);
    void AddEntryEx(const QString& key, const QString& fileName, const QString& caption1,
                    const QString& caption2, TProvider provider);  // the file, if any, is read at once
    int Count() const { return int(m_entries.size()); }
    void Clear();
    void BeginUpdate() { ++m_updateLock; }
    void EndUpdate();

    int Current() const { return m_current; }
    void SetCurrent(int entry);  // -1: none
    void MarkEntry(int entry);   // it shows the picked part
    bool IsMarked(int entry) const;
    void ClearMarks();

signals:
    // Current() tells which.
    void Clicked();
    void DblClicked();  // or Enter was pressed

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void RequestLayout();
    void LayoutAll();
    void LoadNextEntry();
    bool TakeKey(int key);
    void TellLater(void (TFormPreview::*signal)());

    QScrollArea* m_scrollBox;
    QTimer* m_loadTimer;
    QList<TZeichnung*> m_entries;
    int m_columns = 3;
    int m_rowLength = 3;  // as laid out
    double m_aspectRatio = 1.5;
    bool m_isSingleRow = false;
    int m_captionLines = 2;
    int m_current = 0;
    int m_updateLock = 0;
    bool m_isLayoutPending = false;
};
