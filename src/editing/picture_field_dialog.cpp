/*
 * Lets the user compose the value of a picture field from the catalogue's icons. The value is
 * split into ids and handed to the list on the right, while the icon grid on the left offers what
 * can be added. The list reports its changes, upon which the preview is painted anew from its
 * current ids; the result is read from the list too. SetField has to run before the dialog is
 * shown, since it fills the list and makes the icon grid active.
 */
#include "editing/picture_field_dialog.h"

#include "editing/icons_form.h"
#include "editing/picture_list.h"
#include "fields/picture_files.h"
#include "fields/vis_object.h"
#include "foundation/text/translation.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QScrollArea>

namespace {

QWidget* MakeArea(const QString& heading, QWidget& content)
{
    auto* area = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(area, Scaled(4));
    layout->addWidget(new THeading(heading, TTextKind::Caption));
    layout->addWidget(&content, 1);
    return area;
}

// Other programs put a name with a blank in quotes; the viewer would find no picture for it then.
QStringList IdsOf(const QString& value)
{
    QStringList ids;
    for (QString id : TDataTypePlain::SplitValues(value)) {
        // Strips the outer quotes and halves doubled ones, so "my ""old"" icon" becomes my "old"
        // icon. The size test keeps a lone quote, which both starts and ends the text, from being
        // cut to a negative length.
        if (id.size() >= 2 && id.startsWith(u'"') && id.endsWith(u'"'))
            id = id.sliced(1, id.size() - 2).replace("\"\"", "\"");
        if (!id.isEmpty())
            ids.append(id);
    }
    return ids;
}

}  // namespace

// Nothing comes back on cancel, whereas an emptied list comes back as an empty string, so the
// caller can tell the two apart. Ids are joined without quotes, even those that came with them.
std::optional<QString> EditPictureFieldDialog(TArvForm& owner, const QString& table, const QString& field,
                                              const QString& value, bool canEditIcons)
{
    TFormEditPictureField dialog(&owner);
    if (!canEditIcons)
        dialog.SetIconsReadOnly();
    dialog.SetField(table, field, IdsOf(value));
    if (dialog.ShowModal() != ModalOk)
        return {};
    return dialog.GetResult().join(u',');
}

TFormEditPictureField::TFormEditPictureField(TNqForm* owner)
    : TArvForm(owner),
      m_layout(new TDialogLayout(*this, "!!Bearbeiten eines Feldes mit Zusatzgrafiken")),
      m_icons(new TFormEditIcons(this)),
      m_list(new TFormEditPictureList(this)),
      m_preview(new QLabel)
{
    HelpContext = m_icons->HelpContext;
    // The list asks at once, and the answer needs the icon grid, so m_icons must exist by now.
    m_list->SetOnCanAdd([this] { return CanAddIcons(); });
    connect(m_list, &TFormEditPictureList::OnChange, this, &TFormEditPictureField::UpdatePreview);
    connect(m_list, &TFormEditPictureList::OnAdd, this, &TFormEditPictureField::AddSelectedIcons);
    // Also after an icon was replaced or deleted.
    connect(&m_icons->GetRecordGrid(), &TFormArvRecordGrid::OnRecordSelected, this, [this] {
        // The list cannot see the grid's selection, so its add button is updated from here.
        m_list->UpdateButtons();
        UpdatePreview();
    });

    auto* lists = new TSplitter(Qt::Horizontal);
    lists->addWidget(MakeArea("!!Vorhandene Einträge:", *m_icons));
    lists->addWidget(MakeArea("!!Ausgewählte Einträge:", *m_list));
    lists->widget(1)->layout()->setContentsMargins(Scaled(16), 0, 0, 0);
    lists->setSizes({Scaled(640), Scaled(330)});
    auto* all = new TSplitter(Qt::Vertical);
    all->addWidget(lists);
    all->addWidget(MakePreview());
    // Extra height goes to the lists; the preview keeps its own.
    all->setStretchFactor(0, 1);
    all->setSizes({Scaled(360), Scaled(96)});
    for (QSplitter* splitter : {lists, all})
        splitter->setChildrenCollapsible(false);

    m_layout->Fields().addWidget(all);
    m_layout->AddOkAndCancel();
    m_layout->setSizeConstraint(QLayout::SetDefaultConstraint);
    setMinimumSize(Scaled(500), Scaled(400));
    resize(Scaled(1020), Scaled(620));
}

QWidget* TFormEditPictureField::MakePreview()
{
    m_preview->setObjectName("Preview");
    m_preview->setMargin(Scaled(8));
    SetGround(*m_preview, QPalette::Base);
    auto* box = new QScrollArea;
    UseBareLook(*box);
    box->setWidget(m_preview);
    QWidget* area = MakeArea("!!Vorschau", *box);
    area->layout()->setContentsMargins(0, Scaled(12), 0, 0);
    return area;
}

void TFormEditPictureField::SetField(const QString& table, const QString& field, const QStringList& ids)
{
    // Stored first, because RefreshTexts builds the heading from them.
    m_table = table;
    m_field = field;
    m_list->SetValues(table, field, ids);
    m_icons->SetActive(true);
    RefreshTexts();
}

void TFormEditPictureField::SetIconsReadOnly() { m_icons->SetReadOnly(); }

QStringList TFormEditPictureField::GetResult() const { return m_list->GetValues(); }

void TFormEditPictureField::RefreshTexts()
{
    m_layout->Heading().setText(TranslateText("!!Feld:") + u' ' +
                                GetConfig().GetFieldCaption(m_table, m_field));
}

void TFormEditPictureField::UpdatePreview()
{
    // The pictures are painted on the palette's base colour, which is also the label's ground, so
    // that they blend with it.
    const QColor ground = palette().color(QPalette::Base);
    m_preview->setPixmap(ToPixmap(GetVis().PaintValueImages(GetResult().join(u','), -1, false, ground)));
}

void TFormEditPictureField::AddSelectedIcons() { m_list->AddValues(m_icons->GetSelectedIconNames()); }

bool TFormEditPictureField::CanAddIcons() const { return m_icons->GetRecordGrid().SelectedCount() > 0; }
