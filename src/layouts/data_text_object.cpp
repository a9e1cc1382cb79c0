/*
 * Prints a text whose values may come later than its place on the page. Print writes at once
 * unless the text shows the page total or a drawing field; then it only keeps the rectangle in
 * m_waitingPlace. PrintCurrentRecord takes that rectangle up, fills the drawing fields and writes
 * the text, queues a copy for the end of the run, or does both.
 */
#include "layouts/data_text_object.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/field_keys.h"
#include "layouts/data_object.h"
#include "layouts/layout_root.h"

namespace {

constexpr QStringView totalPages = u"AllPages";

bool IsDrawingField(const TPrintPropertyTextDataField& field)
{
    return field.Kind == TTextDataKind::DatabaseField && SplitTableField(field.Name).table == QString(IMAGES);
}

// Its copy of the text keeps the values that the other fields had on that page.
class TAfterPrintDataTextObjectObject : public TAfterPrintObject
{
public:
    TAfterPrintDataTextObjectObject(const TPrintDataTextObject& text, const QRectF& rect, int pageIndex)
        : TAfterPrintObject(pageIndex),
          m_copy(text.Clone()),
          m_rect(rect)
    {}

    void Execute(TPrintConfigBase& root, TNqVPEngine& document) override
    {
        // The job runs after the last page, so the engine must return to the page of the text
        // before anything is written.
        TPrintDataObjectBase::SetEnginePage(document, PageIndex);
        auto& text = static_cast<TPrintDataTextObject&>(*m_copy);
        text.SetParentObject(&root);
        for (TPrintPropertyTextDataField& field : text.Text.Fields)
            if (field.IsFunction(totalPages))
                field.Value = root.Data().GetPageCountText(PageIndex);
        text.WriteTextAt(text.GetText(), m_rect, false);
    }

private:
    std::unique_ptr<TPrintConfigBaseObject> m_copy;
    QRectF m_rect;
};

}  // namespace

bool TPrintDataTextObject::UsesTotalPages() const { return Text.UsesFunction(totalPages); }

bool TPrintDataTextObject::UsesDrawingFields() const
{
    return std::ranges::any_of(Text.Fields, IsDrawingField);
}

QString TPrintDataTextObject::GetText() const
{
    return Text.GetText(Data().GetPrintLanguages(), Data().GetLanguage());
}

void TPrintDataTextObject::PrepareData()
{
    // Drawing fields are left out here; PrintCurrentRecord fills them.
    if (IsPrintedOnCurrentPage())
        FillFields(false);
}

bool TPrintDataTextObject::Print()
{
    if (!IsPrintedOnCurrentPage())
        return true;
    PreparePrintPosition();
    if (UsesTotalPages() || UsesDrawingFields())
        m_waitingPlace = GetOutputRect();
    else
        WriteTextAt(GetText(), GetOutputRect(), true);
    // The position is committed even for a waiting text, whose place is thus taken before its
    // words are known.
    CommitPrintPosition();
    return true;
}

void TPrintDataTextObject::PrintCurrentRecord()
{
    // Taking the place out empties the member, so a further call without a new Print writes
    // nothing.
    const std::optional<QRectF> place = std::exchange(m_waitingPlace, {});
    if (!place)  // also when its band was left out
        return;
    FillFields(true);
    // The job clones the text, so this must follow FillFields for the copy to carry the drawing
    // values of this page.
    if (UsesTotalPages())
        Data().AddAfterPrintJob(
            std::make_unique<TAfterPrintDataTextObjectObject>(*this, *place, Data().GetCurrentPage()));
    if (UsesDrawingFields())
        WriteTextInRect(GetText(), *place, UsesTotalPages(), true);
}

bool TPrintDataTextObject::UsesRecordData() const
{
    // Without a layout root above it, the text counts as using no record data.
    const auto* root = FindAncestorOfClass<TPrintConfigBase>();
    return root && root->LayoutUsesRecordData();
}

void TPrintDataTextObject::FillFields(bool ofDrawing)
{
    TPrintFields fields;
    // The two calls, with false and true, split the fields between them, so neither overwrites
    // what the other has filled.
    for (TPrintPropertyTextDataField& field : Text.Fields)
        if (IsDrawingField(field) == ofDrawing)
            fields.push_back(&field);
    if (!fields.empty())
        Data().FillFields(fields);
}
