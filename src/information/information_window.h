// TFormRelatedInfo, the information window: the pages about a part, a drawing or a chapter, one at a time.
#pragma once

#include "frame/pages.h"
#include "frame/related_info.h"
#include "frame/related_info_registry.h"
#include "frame/tab_key.h"

struct TPageRegistry;
class TNqStringGrid;

void RegisterBuiltInRelatedInfoPages();
void RegisterInformationWindow(TPageRegistry& pages);  // and the built-in pages

// The window makes its pages when it is shown, and deletes them when it closes.
class TFormRelatedInfo : public TRelatedInfoWindow
{
    Q_OBJECT

public:
    TFormRelatedInfo(TArvForm& owner, TPageHost& host);
    ~TFormRelatedInfo() override;

    void SetRequest(const TRelInfoData& request) override;
    void Refresh() override;
    void SelectPreferredPage();

    void DoIdle(bool& done) override;
    void setVisible(bool visible) override;

protected:
    void RefreshTexts() override;
    void closeEvent(QCloseEvent* event) override;
    bool focusNextPrevChild(bool next) override { return FocusNextControl(*this, next); }
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct TItemData
    {
        TRelatedInfoEntry entry;
        std::unique_ptr<TRelatedInfoBase> provider;
        bool isEnabled;
    };

    QWidget* MakePageColumn();
    TRelatedInfoEvents MakeEvents();
    void CloseAndThen(const std::function<void()>& step);
    QString CaptionOf(const TItemData& page) const;

    void ReadSubjectName();
    void BuildPages();
    void ClearPages();
    bool MayLeavePage();
    void ShowPage(int index);
    bool FocusPageToType();  // false when it has something that typing would change
    void LeaveFailedPage();

    TPageHost& m_host;
    TRelInfoData m_request;
    QString m_subjectName;
    std::vector<TItemData> m_pages;
    int m_current = -1;

    QLabel* m_heading;
    TNqStringGrid* m_pageList;
    QLabel* m_pageHeading;
    QWidget* m_pageHost;
};
