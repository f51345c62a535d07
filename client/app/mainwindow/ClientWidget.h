/*
 * Declares the container for the module pages and the way to reach them. A caller selects a page
 * by passing a Page value to the stack from GetStackedWidget, and uses the other getters to work
 * with the content itself. The getters return the inner widgets, not the stack's direct children,
 * so they can't be passed to setCurrentWidget.
 */
#pragma once

#include "widgets/video/WgtFullScreenHelper.h"

// Forward declarations suffice, since only pointers are used here. Code that calls into a page
// includes that page's own header.
class AbnormalFaceBaseLibraryWgt;
class JxSelectOrganization;
class QStackedWidget;
class WebViweContainer;
class WgtAppStore;
class WgtMiniBlinkPlus;
class WgtQuorvaleHome;
class WgtRecordDown;
class WgtVideoMain;

// The main window's client area: a stack with the pages of all modules. The main window chooses the page.
class ClientWidget : public WgtFullScreenHelper
{
    Q_OBJECT

public:
    // The indexes in the stack.
    enum Page {
        // Values count from 0 in the order in which the constructor adds the pages, so VideoPage
        // is 0 and VillagePage 8. Change both places together.
        VideoPage,
        BigScreenPage,
        MapPage,
        // The one page with two getters: GetOrgTreeWidget for its left side and
        // GetIntelligentMonitorWidget for its right.
        FacePage,
        CommonWebPage,
        DownloadPage,
        AppStorePage,
        BridgeWebPage,
        VillagePage
    };

    explicit ClientWidget(QWidget *parent = nullptr);

    QStackedWidget *GetStackedWidget() const { return m_stack; }
    WgtVideoMain *GetVideoMonitorClient() const { return m_wgVideoMonitorClient; }
    WebViweContainer *GetWebViewBigScreen() const { return m_wgtWebViewBigScreen; }
    WebViweContainer *GetEMapWebView() const { return m_wgtEMapWebView; }
    JxSelectOrganization *GetOrgTreeWidget() const { return m_pOrgTreeWidget; }
    AbnormalFaceBaseLibraryWgt *GetIntelligentMonitorWidget() const { return m_IntelligentMonitorWidget; }
    WebViweContainer *GetWebViewCommon() const { return m_wgtWebViewCommon; }
    WgtRecordDown *GetRecordDown() const { return m_pRecordDown; }
    WgtAppStore *GetAppStore() const { return m_pAppStore; }
    WgtMiniBlinkPlus *GetMiniBlinkWeb() const { return m_pMiniBlinkWeb; }
    WgtQuorvaleHome *GetQuorvaleHome() const { return m_pQuorvale; }

private:
    // Defined in the source file, so it can be used only there.
    template <class Content>
    Content *addPage(const char *name, int margin);
    void addFacePage();

    // Must be set before the first addPage call, which reads its count. The pointers have no
    // default values; the constructor sets them all.
    QStackedWidget *m_stack;
    WgtVideoMain *m_wgVideoMonitorClient;
    WebViweContainer *m_wgtWebViewBigScreen;
    WebViweContainer *m_wgtEMapWebView;
    JxSelectOrganization *m_pOrgTreeWidget;
    AbnormalFaceBaseLibraryWgt *m_IntelligentMonitorWidget;
    WebViweContainer *m_wgtWebViewCommon;
    WgtRecordDown *m_pRecordDown;
    WgtAppStore *m_pAppStore;
    WgtMiniBlinkPlus *m_pMiniBlinkWeb;
    WgtQuorvaleHome *m_pQuorvale;
};
