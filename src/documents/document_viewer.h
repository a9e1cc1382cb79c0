// TArvDokuForm: the base of the document viewers, one for each kind of file.
#pragma once

#include "documents/document_folder.h"
#include "frame/arv_form.h"

class QPushButton;
class QVBoxLayout;
class TBar;
class TEmptyNotice;
struct TPrintRequest;

constexpr int documentsHelpContext = 5010;

// A position is a page from 1, or a name that the document gives to a place.
class TArvDokuForm : public TArvForm
{
    Q_OBJECT

public:
    // False when it doesn't exist; nothing is read yet.
    bool LoadFile(const QString& fileName, const QString& language);
    const QString& FileName() const { return m_fileName; }
    void DisplayDocument();  // reads it once; one that can't be read leaves a notice

    void GoToTarget(const QString& position);             // an empty one is the beginning
    QAction* BackToLink() const { return m_backToLink; }  // disabled where no link was followed; or none
    std::optional<QString> CurrentPosition() const;
    // At or after the one, and before the other unless that lies before the one
    bool IsInRange(const QString& from, const QString& to, const QString& position) const;

    QStringList Search(const QString& word);  // marks it everywhere; a hit is "page,x,y"
    void GoToHit(const QString& hit);

    bool CanPrint() const;                                   // a document is shown, and no plug-in forbids it
    void Print();                                            // asks for the printer
    virtual void PrintOn(const TPrintRequest& request) = 0;  // what fails is an NqException

protected:
    explicit TArvDokuForm(TNqForm* owner);

    void SetView(QWidget* view);  // below the bar
    TBar& Bar() const { return *m_bar; }
    QAction* AddTool(const QString& name, const QString& picture, const QString& caption,
                     const QKeySequence& shortcut, const std::function<void()>& run);
    void AddBackToLink(const std::function<void()>& run);
    void AddZoomTools(const std::function<void(int steps)>& zoom, const QString& captionOfNoZoom);  // 0 steps
    QString PrintTitle() const;
    const QString& Password() const { return m_password; }
    TDocumentFolder Document() const;
    // To the browser, the mail program, or a window of its own. What fails is an NqException.
    void FollowLinkOut(const TDocumentFolder& document, const QUrl& link);

    // All but the first are called only while the document is shown.
    virtual bool ReadDocument() = 0;  // false, or an NqException, when it is damaged
    virtual void ShowTarget(const QString& /*position*/) {}
    virtual void ForgetWayBack() {}  // to links
    virtual std::optional<QString> ReadersPosition() const { return {}; }
    virtual int OrderOf(const QString& position) const { return position.toInt(); }
    virtual QStringList MarkWord(const QString& /*word*/) { return {}; }
    virtual void ShowHit(int /*index*/) {}
    virtual int PageCount() const { return 0; }  // 0: the paper decides

private:
    QVBoxLayout* m_layout;
    TBar* m_bar;
    QWidget* m_view = nullptr;
    QAction* m_backToLink = nullptr;
    TEmptyNotice* m_notice;
    QPushButton* m_openOutside;
    QString m_fileName;
    QString m_password;
    QString m_language;
    bool m_isRead = false;
    bool m_isShown = false;
    QStringList m_hits;
};

QPushButton* AddOpenButton(TEmptyNotice& notice);  // below its texts

TArvDokuForm* ChooseDocumentViewer(TArvForm& owner,
                                   const QString& fileName);  // none: it is for another program
