// TArvForm: the base of all windows of the viewer and of the installer's pages.
#pragma once

#include "database/related_info_request.h"
#include "frame/session.h"
#include "interface/forms/form.h"
#include "sql/connection.h"

#include <QIcon>

class QLabel;
class TArvFilter;

enum class TProcessPriority : quint8
{
    Normal,
    Background
};

// A form takes the session from its nearest owner that has one. Asking for an object that the session lacks
// is a std::logic_error.
//
// Implemented in a file a duty: arv_form.cpp, arv_form_filter.cpp.
class TArvForm : public TNqForm
{
    Q_OBJECT

public:
    explicit TArvForm(TNqForm* owner = nullptr);
    // For the main form, and for a page with a database of its own; the forms that it owns get the same.
    TArvForm(const TArvSession& session, TNqForm* owner);

    TArvForm* OwnerForm() const;  // the nearest owner of this kind
    // This form and all that it owns, at any depth, each before its own. They may be deleted on the way.
    void ForEachForm(const std::function<void(TArvForm& form)>& visit);
    // From now on these forms hear of the changes of this form's database. Clear its OnChange to end that.
    void PassOnDatabaseChanges();

    // The shared objects
    const TArvSession& GetSession() const { return m_session; }
    TArvConfig& GetConfig() const;
    TArvDbs& GetDbs() const;
    TVisObject& GetVis() const;
    TArvUserSettings& GetUserSettings() const;
    void SetUserSettings(TArvUserSettings& settings) { m_session.userSettings = &settings; }
    TNqLPluginManager& GetLanguagePluginManager() const;
    TAPIPluginManager& GetApiPluginManager() const;
    TAPIPluginManager* FindApiPluginManager() const { return m_session.plugins; }
    bool HasApiPluginManager() const { return m_session.plugins != nullptr; }

    // What the owners are asked. The languages are the configuration's unless an owner has others.
    virtual TArvConfig& GetQuotationConfig() const;
    virtual TArvDbs& GetQuotationDbs() const;
    virtual bool IsQuotationSystem() const;
    virtual QString GetDatabaseLanguage() const;
    virtual QString GetDocumentLanguage() const;

    // What the main window tells every form
    virtual void SetActive(bool active) { m_isActive = active; }  // its page is the one that is shown
    bool IsActive() const { return m_isActive; }
    virtual void RefreshData() {}
    virtual void DatabaseChanged(TArvDbs& dbs, bool& continueToChildren);  // it was opened or closed
    virtual void NotifyDatabaseEvent(TChange, const QString& /*table*/, const TArvRecord&, const TArvKey&) {}
    virtual void DisplayFilterChanged(TArvForm& /*sender*/) {}
    virtual void Requery(int, int) {}
    virtual void DoIdle(bool& /*done*/) {}  // a slice of 100 ms at most; not done: it wants another soon
    virtual QIcon GetPageIcon() const { return {}; }
    virtual void SetLogo(const QPixmap&) {}
    using TNqForm::RefreshTexts;  // also after the language of the data or the prices have changed

    // A form without a status bar or a busy sign of its own passes these on to its owner.
    virtual void ShowStatusText(const QString& text, bool isHtml = false, int panel = -1);
    virtual void ShowProgress(bool show);
    virtual void ShowProgressPosition(int position, int maximum);  // no maximum: it is over
    int DefaultStatusPanel = -1;                                   // none: the first one without a control

    // F1 in a window with a context shows that topic, in the main window's help.
    int HelpContext = 0;
    virtual void ShowHelp(int context);

    // What the main window's status bar says while this form is its page
    const QString& GetStatusCaption() const { return m_statusCaption; }
    void SetStatusCaption(const QString& text);

    // The preferred key names the page of the related information to show first.
    virtual void FireRelatedInfoRequest(const TRelInfoData& request) { emit RelatedInfoRequested(request); }
    void RequestPartRelatedInfo(const QString& preferredKey, TRelInfoPart part);
    void RequestImageRelatedInfo(const QString& preferredKey, const TRelInfoDrawing& drawing);
    void RequestDocumentRelatedInfo(const QString& preferredKey, const TRelInfoDocument& document);
    static QCursor RelatedInfoCursor();

    // The label says whether the filter hides something now, and its hint by which values. True when the user
    // has filters to set.
    bool ShowFilterState(const TArvFilter* filter, QLabel* label) const;
    // Lets the user set the filter; true when it is active afterwards.
    bool EditDisplayFilter(TArvFilter* filter, TArvConfig* config = nullptr, const QString& caption = {});
    // The dialog stands on a higher floor, which hands it in when the program starts.
    using TShowFilterDialog =
        std::function<void(TArvForm& owner, TArvConfig& config, const QString& caption)>;
    static void SetFilterDialog(TShowFilterDialog show);

    // Rows of a label and its editor, which a form makes for the fields of a record
    void AddEditorRow(const QString& caption, QLabel* label, QWidget* control);
    void ClearEditorRows();  // deletes labels and editors
    QLabel* GetEditorRowLabel(int row) const;

    // Long runs that nobody watches leave the machine to other work; SetMinimizedTitle shows their progress.
    void LowerPriorityAndMinimize(TProcessPriority priority);
    void ApplyPriorityAndMinimize() const;
    void RestorePriorityAndWindow();
    static bool IsApplicationMinimized();

    // The next tab stop from this one on, from the form's edge without one. None when that would wrap around.
    QWidget* FindNextTabControl(const QWidget* current, bool forward) const;

signals:
    void StatusCaptionChanged(const QString& text);
    void RelatedInfoRequested(const TRelInfoData& request);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    struct TEditorRow
    {
        QString caption;
        QPointer<QWidget> label;
        QPointer<QWidget> control;
    };

    TArvSession m_session;
    bool m_isActive = true;
    QString m_statusCaption;
    std::vector<TEditorRow> m_editorRows;
    TProcessPriority m_priority = TProcessPriority::Normal;
    std::optional<TProcessPriority> m_previousPriority;
};
