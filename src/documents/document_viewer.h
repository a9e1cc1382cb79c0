// TArvDokuForm: the base of the document viewers, one for each kind of file.
#pragma once

#include "documents/document_folder.h"
#include "frame/arv_form.h"

#include <any>

class QPushButton;
class QVBoxLayout;
class TBar;
class TEmptyNotice;
struct TPrintRequest;

constexpr int documentsHelpContext = 5010;

// TReadersPlace: where the reader was, and the links that had led him there.
struct TReadersPlace
{
    std::any inView = {};  // as the document's viewer tells it
    int link = 0;          // of the last one; each time that a link is followed has a number of its own
    std::shared_ptr<const TReadersPlace> from = {};  // where it was followed
};

// A position is a page from 1, or a name that the document gives to a place.
class TArvDokuForm : public TArvForm
{
    Q_OBJECT

public:
    // False when it doesn't exist; nothing is read yet.
    bool LoadFile(const QString& fileName, const QString& language);
    const QString& FileName() const { return m_fileName; }
    void DisplayDocument();  // reads it once; one that can't be read leaves a notice

    void GoToTarget(const QString& position);    // an empty one is the beginning
    TReadersPlace Place();                       // also on a page that the document links to
    bool GoToPlace(const TReadersPlace& place);  // false: it is gone
    void ReturnToLink();                         // to where the reader has followed the last one
    // Returns in place of the viewer to what lies behind the link of that number. False when it can't.
    std::function<bool(int link)> OnReturnToLink;
    std::optional<QString> CurrentPosition() const;
    // At or after the one, and before the other unless that lies before the one
    bool IsInRange(const QString& from, const QString& to, const QString& position) const;

    QStringList Search(const QString& word);  // marks it everywhere; a hit is "page,x,y"
    void GoToHit(const QString& hit);

    bool CanPrint() const;                                   // a document is shown, and no plug-in forbids it
    void Print();                                            // asks for the printer
    virtual void PrintOn(const TPrintRequest& request) = 0;  // what fails is an NqException

signals:
    void PlaceToKeep();  // the reader is about to leave it, or has got there by a link

protected:
    explicit TArvDokuForm(TNqForm* owner);

    void SetView(QWidget* view);  // below the bar
    TBar& Bar() const { return *m_bar; }
    QAction* AddTool(const QString& name, const QString& picture, const QString& caption,
                     const QKeySequence& shortcut, const std::function<void()>& run);
    void AddBackToLink();
    void LinkFollowed(const std::any& from);  // where it was in view
    void ForgetLinks();                       // the next step back leads to where the reader was before
    void AddZoomTools(const std::function<void(int steps)>& zoom, const QString& captionOfNoZoom);  // 0 steps
    QString PrintTitle() const;
    const QString& Password() const { return m_password; }
    TDocumentFolder Document() const;
    // To the browser, the mail program, or a window of its own. What fails is an NqException.
    void FollowLinkOut(const TDocumentFolder& document, const QUrl& link);

    // All but the first are called only while the document is shown.
    virtual bool ReadDocument() = 0;  // false, or an NqException, when it is damaged
    virtual void ShowTarget(const QString& /*position*/) {}
    virtual std::any PlaceInView() { return ReadersPosition().value_or(QString()); }
    virtual bool ShowPlace(const std::any& place);  // false: it is gone
    virtual std::optional<QString> ReadersPosition() const { return {}; }
    virtual int OrderOf(const QString& position) const { return position.toInt(); }
    virtual QStringList MarkWord(const QString& /*word*/) { return {}; }
    virtual void ShowHit(int /*index*/) {}
    virtual int PageCount() const { return 0; }  // 0: the paper decides

private:
    void SetLink(int link, const std::shared_ptr<const TReadersPlace>& from);

    QVBoxLayout* m_layout;
    TBar* m_bar;
    QWidget* m_view = nullptr;
    QAction* m_backToLink = nullptr;
    TEmptyNotice* m_notice;
    QPushButton* m_openOutside;
    QString m_fileName;
    QString m_password;
    QString m_language;
    int m_link = 0;
    std::shared_ptr<const TReadersPlace> m_from;
    bool m_isRead = false;
    bool m_isShown = false;
    QStringList m_hits;
};

QPushButton* AddOpenButton(TEmptyNotice& notice);  // below its texts

TArvDokuForm* ChooseDocumentViewer(TArvForm& owner,
                                   const QString& fileName);  // none: it is for another program
