/*
 * Gives each form the shared objects of a session and connects it with the forms above and below
 * it. Requests such as status texts, progress, help and the quotation system climb from owner to
 * owner until a form can serve them, while database changes go down through all owned forms. The
 * session is copied when a form is made, so the owner needs its own before that. Besides, forms
 * get help with related information, editor rows, process priority and the tab order.
 */
#include "frame/arv_form.h"

#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "database/moved_positions.h"
#include "database/part_history.h"
#include "frame/frame_keys.h"
#include "frame/status_bar.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/progress.h"
#include "interface/style/named_pictures.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <sched.h>

namespace {

const char* const noConfig = "Kann kein gültiges ArvConfig-Object ermitteln";
const char* const noDbs = "Kann kein gültiges ArvDbs-Object ermitteln";

template <typename TObject>
TObject& Required(TObject* object, const char* complaint)
{
    if (!object)
        throw std::logic_error(complaint);
    return *object;
}

// Not one of a form that is embedded in this one.
template <typename TControl>
TControl* FindOwnControl(const TNqForm& form)
{
    // The search goes to any depth, so the nearest form above each control decides.
    for (TControl* control : form.findChildren<TControl*>())
        if (FindParentControlOfClass<TNqForm>(control) == &form)
            return control;
    return nullptr;
}

// A visit may delete forms, so the list is copied into guarded pointers, which turn null then.
// Owned forms of other classes are not visited themselves, but what they own is.
void VisitOwnedForms(const TNqForm& owner, const std::function<void(TArvForm&)>& visit)
{
    const QList<TNqForm*> owned = owner.OwnedForms();
    for (const QPointer<TNqForm>& form : QList<QPointer<TNqForm>>(owned.begin(), owned.end())) {
        if (auto* viewerForm = qobject_cast<TArvForm*>(form))
            visit(*viewerForm);
        if (form)
            VisitOwnedForms(*form, visit);
    }
}

// Batch scheduling, because a process that has raised its nice value may not take it back.
void SetProcessPriority(TProcessPriority priority)
{
    // Both policies accept only the static priority 0.
    const sched_param parameters = {};
    if (sched_setscheduler(0, priority == TProcessPriority::Background ? SCHED_BATCH : SCHED_OTHER,
                           &parameters))
        qErrnoWarning("The priority of the process stays");
}

TProcessPriority GetProcessPriority()
{
    // Any other policy counts as background.
    return sched_getscheduler(0) == SCHED_OTHER ? TProcessPriority::Normal : TProcessPriority::Background;
}

}  // namespace

TArvForm::TArvForm(TNqForm* owner) : TNqForm(owner)
{
    if (const TArvForm* form = OwnerForm())
        m_session = form->m_session;
}

TArvForm::TArvForm(const TArvSession& session, TNqForm* owner) : TNqForm(owner), m_session(session) {}

// Owners of other classes are passed over, not taken as the end of the chain.
TArvForm* TArvForm::OwnerForm() const
{
    for (TNqForm* owner = Owner(); owner; owner = owner->Owner())
        if (auto* form = qobject_cast<TArvForm*>(owner))
            return form;
    return nullptr;
}

void TArvForm::ForEachForm(const std::function<void(TArvForm&)>& visit)
{
    // The visit may delete this form, and its owned forms cannot be asked for after that.
    const QPointer<TArvForm> self(this);
    visit(*this);
    if (self)
        VisitOwnedForms(*this, visit);
}

void TArvForm::PassOnDatabaseChanges()
{
    // The handler keeps the bare address of this form, so it has to be cleared before the form
    // goes.
    GetDbs().OnChange = [this](TChange change, const QString& table, const TArvRecord& record,
                               const TArvKey& key) {
        ForEachForm([&](TArvForm& form) {
            // A page with a database of its own is left out. The comparison is made at each
            // change, so it follows the sessions as they are then.
            if (form.m_session.dbs == m_session.dbs)
                form.NotifyDatabaseEvent(change, table, record, key);
        });
    };
}

TArvConfig& TArvForm::GetConfig() const { return Required(m_session.config, noConfig); }

TArvDbs& TArvForm::GetDbs() const { return Required(m_session.dbs, noDbs); }

TVisObject& TArvForm::GetVis() const { return Required(m_session.vis, "Kein gueltiges Vis-Objekt"); }

TArvUserSettings& TArvForm::GetUserSettings() const
{
    return Required(m_session.userSettings, "Kein gueltiges ArvUserSettings-Objekt");
}

TNqLPluginManager& TArvForm::GetLanguagePluginManager() const
{
    return Required(m_session.languages, "Kann kein gültiges ArvNqL -Object ermitteln");
}

TAPIPluginManager& TArvForm::GetApiPluginManager() const
{
    return Required(m_session.plugins, "Kann kein gültiges ArvAPI - Object ermitteln");
}

// Climbs until an owner overrides the method. If none does, the topmost form has no owner and the
// complaint is thrown.
TArvConfig& TArvForm::GetQuotationConfig() const
{
    return Required(OwnerForm(), noConfig).GetQuotationConfig();
}

TArvDbs& TArvForm::GetQuotationDbs() const { return Required(OwnerForm(), noDbs).GetQuotationDbs(); }

bool TArvForm::IsQuotationSystem() const { return OwnerForm() && OwnerForm()->IsQuotationSystem(); }

// The owner is asked first and does the same, so without overrides the topmost form's
// configuration wins. This form's own one counts only when there is no owner or the answer is
// empty.
QString TArvForm::GetDatabaseLanguage() const
{
    const QString language = OwnerForm() ? OwnerForm()->GetDatabaseLanguage() : QString();
    return language.isEmpty() ? GetConfig().GetDatabaseLanguage() : language;
}

QString TArvForm::GetDocumentLanguage() const
{
    const QString language = OwnerForm() ? OwnerForm()->GetDocumentLanguage() : QString();
    return language.isEmpty() ? GetConfig().GetDocumentLanguage() : language;
}

void TArvForm::DatabaseChanged(TArvDbs&, bool&) { RefreshData(); }

void TArvForm::ShowStatusText(const QString& text, bool isHtml, int panel)
{
    TStatusBar* bar = FindOwnControl<TStatusBar>(*this);
    if (!bar) {
        if (TArvForm* owner = OwnerForm())
            owner->ShowStatusText(text, isHtml, panel);
        return;
    }
    // A panel that this bar lacks is replaced by the form's default, or by the first text panel
    // when that is negative. If the bar lacks this one too, the text is dropped.
    if (!bar->HasPanel(panel))
        panel = DefaultStatusPanel < 0 ? bar->FirstTextPanel() : DefaultStatusPanel;
    if (bar->HasPanel(panel))
        bar->SetPanelText(panel, text, isHtml);
}

void TArvForm::ShowProgress(bool show)
{
    if (auto* sign = FindOwnControl<TNqBiAutoProgress>(*this)) {
        sign->setVisible(show);
        sign->SetEnableAnimation(show);
    } else if (TArvForm* owner = OwnerForm()) {
        owner->ShowProgress(show);
    }
}

// Nothing is shown at this level: without an owner that overrides it, the call ends at the top
// without effect.
void TArvForm::ShowProgressPosition(int position, int maximum)
{
    if (TArvForm* owner = OwnerForm())
        owner->ShowProgressPosition(position, maximum);
}

void TArvForm::ShowHelp(int context)
{
    if (TArvForm* owner = OwnerForm())
        owner->ShowHelp(context);
}

// A window without a topic gets the contents.
void TArvForm::keyPressEvent(QKeyEvent* event)
{
    // An embedded form without a topic leaves F1 to the base class.
    if ((HelpContext != 0 || isWindow()) && event->key() == Qt::Key_F1)
        ShowHelp(HelpContext);
    else
        TNqForm::keyPressEvent(event);
}

void TArvForm::SetStatusCaption(const QString& text)
{
    m_statusCaption = text;
    emit StatusCaptionChanged(text);
}

// The position where the part is found now replaces the given one. If there is none, the given one
// stays only when the check of the history succeeds, and is emptied otherwise. The part is a copy,
// so the caller's stays untouched.
void TArvForm::RequestPartRelatedInfo(const QString& preferredKey, TRelInfoPart part)
{
    // A successor isn't in the list itself: it is where its predecessor is.
    if (const auto now = FindPositionNow(GetDbs(), part.position, part.material))
        part.position = *now;
    else if (!CheckPartHistory(GetDbs(), part.material, true, false))
        part.position = {};
    // The first key tells the receiver which of the three records is filled.
    FireRelatedInfoRequest({keys::PartRelatedInfo, preferredKey, part, {}, {}});
}

void TArvForm::RequestImageRelatedInfo(const QString& preferredKey, const TRelInfoDrawing& drawing)
{
    FireRelatedInfoRequest({keys::ImageRelatedInfo, preferredKey, {}, drawing, {}});
}

void TArvForm::RequestDocumentRelatedInfo(const QString& preferredKey, const TRelInfoDocument& document)
{
    FireRelatedInfoRequest({keys::DocumentRelatedInfo, preferredKey, {}, {}, document});
}

// An arrow with the sign for information, on a ground of its own, so that it shows on the picked row too.
QCursor TArvForm::RelatedInfoCursor()
{
    const qreal density = qApp->devicePixelRatio();
    // At a density of 2 the picture has 64 by 64 pixels, yet all coordinates below stay within 32
    // by 32.
    QPixmap picture(QSize(32, 32) * density);
    picture.setDevicePixelRatio(density);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::white);
    painter.setBrush(Qt::black);
    painter.drawPolygon(QPolygonF({QPointF(1.5, 1.5), {13.5, 13.5}, {6.5, 13.5}, {1.5, 18.5}}));
    const QRect sign(14, 14, 16, 16);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QApplication::palette().base());
    painter.drawEllipse(sign);
    GetNamedPicture("ImgRelatedInfo").paint(&painter, sign);
    // Painting has to end before the cursor takes the picture.
    painter.end();
    // The hot spot is at the tip of the arrow.
    return QCursor(picture, 1, 1);
}

void TArvForm::AddEditorRow(const QString& caption, QLabel* label, QWidget* control)
{
    m_editorRows.push_back({caption, label, control});
}

void TArvForm::ClearEditorRows()
{
    // The list is emptied before anything is deleted, so code that runs during a deletion finds no
    // half-deleted rows. Controls that are gone already are null here, and deleting null does
    // nothing.
    for (const TEditorRow& row : std::exchange(m_editorRows, {})) {
        delete row.label.data();
        delete row.control.data();
    }
}

QLabel* TArvForm::GetEditorRowLabel(int row) const
{
    // A row out of range throws std::out_of_range, and a label deleted elsewhere gives null.
    return qobject_cast<QLabel*>(m_editorRows.at(size_t(row)).label);
}

void TArvForm::LowerPriorityAndMinimize(TProcessPriority priority)
{
    // Only the first call notes the priority. A second one would note the lowered value, and
    // restoring would then keep the process in the background.
    if (!m_previousPriority)
        m_previousPriority = GetProcessPriority();
    m_priority = priority;
    ApplyPriorityAndMinimize();
}

void TArvForm::ApplyPriorityAndMinimize() const
{
    SetProcessPriority(m_priority);
    if (MainForm())
        MainForm()->showMinimized();
}

void TArvForm::RestorePriorityAndWindow()
{
    // Taking the value out lets the next lowering note it afresh. Without a lowering before, only
    // the window changes.
    if (const auto previous = std::exchange(m_previousPriority, {}))
        SetProcessPriority(*previous);
    // Only this flag is removed, so a maximized window comes back maximized.
    if (MainForm())
        MainForm()->setWindowState(MainForm()->windowState() & ~Qt::WindowMinimized);
}

bool TArvForm::IsApplicationMinimized() { return MainForm() && MainForm()->isMinimized(); }

// The focus chain is a ring through all controls of the window, which begins and ends at the window itself.
QWidget* TArvForm::FindNextTabControl(const QWidget* current, bool forward) const
{
    const auto step = forward ? &QWidget::nextInFocusChain : &QWidget::previousInFocusChain;
    const QWidget* start = current ? current : window();
    // Reaching the window means wrapping around. Reaching the start again ends a ring that does
    // not lead past this window.
    for (QWidget* next = (start->*step)(); next != window() && next != start; next = (next->*step)())
        if (isAncestorOf(next) && next->focusPolicy() & Qt::TabFocus && !next->focusProxy() &&
            next->isEnabled() && next->isVisibleTo(this))
            return next;
    return nullptr;
}
