#include "layouts/layout_page.h"

#include "layouts/data_object.h"
#include "layouts/layout_classes.h"
#include "layouts/layout_devices.h"
#include "layouts/page_finishing.h"
#include "layouts/page_object.h"
#include "printing/print_document.h"

TPrintPage::TPrintPage(TPrintConfigBaseObject* owner) : TPrintPropertyObject(owner)
{
    AutoA3.Visible = false;
    StkPageType.Visible = OnlyDrawingExists.Visible = NotInContentList.Visible = IsInTypeSection();
}

QSize TPrintPage::EffectiveSize() const
{
    const QSize size = QSizeF(PageSize.PageSize.GetWidth(), PageSize.PageSize.GetHeight()).toSize();
    return QuerDruck.Value ? size.transposed() : size;
}

QPoint TPrintPage::GetPageOffset(bool isBackSide) const
{
    for (const TPrintConfigBaseObject* node = this; node; node = node->GetParentObject()) {
        if (const auto* margins =
                dynamic_cast<TPrintPropertyOffset*>(node->FindProperty(QStringLiteral("POffset")))) {
            const TPrintOffset& offset = margins->Offset;
            return (isBackSide ? QPointF(offset.backX, offset.backY) : QPointF(offset.frontX, offset.frontY))
                .toPoint();
        }
    }
    return {};
}

// The class belongs to the print of whole catalogues, a floor above.
bool TPrintPage::IsInTypeSection() const
{
    for (const TPrintConfigBaseObject* node = GetParentObject(); node; node = node->GetParentObject())
        if (IsOfPrintClass(*node, "TPrintStkLstTypSection"))
            return true;
    return false;
}

bool TPrintPage::Print()
{
    CalculateLayout();
    const bool hasPrinted = PrintOnce();
    while (BroschuerenFuellseite.NeedsFiller(Data().GetCurrentPage() + 1) && PrintOnce()) {
    }
    return hasPrinted;
}

void TPrintPage::CalculateLayout()
{
    PlaceChildren(*this, EffectiveSize());
    TPrintPropertyObject::CalculateLayout();
}

bool TPrintPage::PrintOnce()
{
    const TPrintDataState state = DataStateOfChildren();
    m_manager = TPrintLayoutManager(EffectiveSize());
    m_largestDrawing = 0;
    PrepareData();
    if (IsLeftOut(state)) {
        CancelPrepare();
        return false;
    }

    BeginDocumentPage();
    bool hasPrinted = false;
    if (!Data().CheckAbort()) {
        PrepareData();  // now with the page's number
        hasPrinted = TPrintPropertyObject::Print();
    }
    for (TPrintConfigBaseObject* child : Children())
        child->PrintCurrentRecord();
    ChoosePrinter(hasPrinted ? SpecialPrinter.Value : QString());
    return hasPrinted;
}

bool TPrintPage::IsLeftOut(const TPrintDataState& state) const
{
    const int pagesSoFar = Data().GetCurrentPage() + 1;
    // The sums below a list may still wait for room when the list has ended.
    const bool hasNoData = state.state == TPrintDataState::Exhausted && !HasPendingOutput();
    return (UseDataState.Value && hasNoData) || (OnlyDrawingExists.Value && Data().GetDrawingCount() == 0) ||
           !PrintOnPages.Allows(pagesSoFar % 2 == 0) ||
           (BroschuerenFuellseite.Active && !BroschuerenFuellseite.NeedsFiller(pagesSoFar)) ||
           !AutoPageSize.Accepts(m_largestDrawing);
}

void TPrintPage::BeginDocumentPage() const
{
    TPrintDataObjectBase& data = Data();
    TNqVPEngine& document = Engine();
    const int index = data.GetCurrentPage() + 1;
    if (index > 0 && document.HasPages())  // an opened document has its first page
        document.PageBreak();
    data.SetCurrentPage(index);

    document.SetPageControl(document.GetCurrentPage(),
                            std::make_unique<TPrintTypePageAtEndObject>(PageAtEnd.Value, index, Name.Value,
                                                                        data.GetPageNumberText(index)));
    if (NotInPageNumbers.Value)
        data.ExcludePageFromNumbering(index);
    SetCurrentPageFormat(document, PageSize.PageSize, QuerDruck.Value);
    if (IsInTypeSection())
        data.RecordAssemblyPage(data.GetAssemblyIndex(), index,
                                !NotInContentList.Value && !NotInPageNumbers.Value);
}

void TPrintPage::ChoosePrinter(const QString& name) const
{
    TNqVPEngine& document = Engine();
    if (!name.isEmpty() && !document.HasPagePrinter(name)) {
        const QString setupFile = GetPrinterSetupFile(name);
        if (!setupFile.isEmpty())
            Data().RegisterTempFile(setupFile);
        document.AddPagePrinter(name, setupFile);
    }
    document.SetPagePrinter(name);
}

void TPrintPage::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    TPrintPropertyObject::LoadFromConfig(config, path);
    if (std::exchange(AutoPageSize.KeyMissing, false) && AutoA3.Value != TAutoA3::AllDrawings) {
        AutoPageSize.From = AutoA3.Value == TAutoA3::A3Drawings ? 1 : 0;
        AutoPageSize.To = AutoA3.Value == TAutoA3::A4Drawings ? 1 : 0;
    }
}

bool TPrintPage::AcceptsChildClass(const QString& className) const
{
    return IsPrintClassOf<TPrintPageObject>(className);
}

void TPrintPage::ObjectRemoved(const TPrintConfigBaseObject& node)
{
    TPrintPropertyObject::ObjectRemoved(node);
    const auto* setup = dynamic_cast<const TPrintDevSetup*>(&node);
    if (setup && setup->GetPrinterName() == SpecialPrinter.Value)
        SpecialPrinter.Value.clear();
}
