/*
 * Builds the pages of the client area and puts them into one stack. The constructor creates the
 * stack first and then calls addPage once for each page, with addFacePage supplying the one that
 * is split in two. The order of these calls gives the pages their indexes, which must agree with
 * the Page enumeration. The content widgets are kept in members that the getters hand out.
 */
#include "app/mainwindow/ClientWidget.h"

#include "devicetree/branches/JxSelectOrganization.h"
#include "pages/faces/AbnormalFaceBaseLibraryWgt.h"
#include "pages/recordings/WgtRecordDown.h"
#include "pages/web/WebViweContainer.h"
#include "pages/web/WgtAppStore.h"
#include "pages/web/WgtMiniBlinkPlus.h"
#include "pages/web/WgtQuorvaleHome.h"
#include "video/wall/WgtVideoMain.h"
#include "widgets/FormParts.h"

#include <QSplitter>
#include <QStackedWidget>

namespace {

// The selectors depend on object names and on the pageArea property set in the constructor;
// renaming either drops the style silently.
constexpr auto styles = R"(
QStackedWidget[pageArea="true"] { background: rgb(245, 248, 250); }
QWidget#m_pMainWidget { border: none; border-radius: 15px; }
QSplitter#splitterFace::handle { background: white; }
QSplitter#splitterFace::handle:hover { background: rgb(235, 240, 250); })";

} // namespace

// Wraps the content in a plain page that supplies the margin on all four sides. The count is read
// before the page is added, so the name carries the page's own index: the first is page_0, the
// fourth page_3.
template <class Content>
Content *ClientWidget::addPage(const char *name, int margin)
{
    auto *page = form::named<QWidget>(qPrintable(QString("page_%1").arg(m_stack->count())));
    m_stack->addWidget(page);
    auto *content = form::named<Content>(name, page);
    form::column(page, 0, {margin, margin, margin, margin})->addWidget(content);
    return content;
}

ClientWidget::ClientWidget(QWidget *parent) : WgtFullScreenHelper(parent)
{
    setObjectName("ClientWidget");
    setWindowTitle(tr("ClientWidget"));
    setStyleSheet(styles);

    auto *mainWidget = form::named<WgtFullScreenHelper>("m_pMainWidget", this);
    mainWidget->setMinimumHeight(100);
    form::column(this)->addWidget(mainWidget);
    m_stack = form::named<QStackedWidget>("stackedWidget", mainWidget);
    // The property limits the background rule to this stack, so that stacks inside the pages keep
    // their own look.
    m_stack->setProperty("pageArea", true);
    m_stack->setMinimumWidth(500);
    form::column(mainWidget)->addWidget(m_stack);

    // Keep this sequence equal to ClientWidget::Page. A page inserted here without its enumerator
    // would shift all later indexes.
    m_wgVideoMonitorClient = addPage<WgtVideoMain>("m_wgVideoMonitorClient", 0); // it has margins of its own
    m_wgtWebViewBigScreen = addPage<WebViweContainer>("m_wgtWebViewBigScreen", 0);
    m_wgtEMapWebView = addPage<WebViweContainer>("m_wgtEMapWebView", 0);
    addFacePage();
    m_wgtWebViewCommon = addPage<WebViweContainer>("m_wgtWebViewCommon", 9);
    m_pRecordDown = addPage<WgtRecordDown>("m_pRecordDown", 11);
    m_pAppStore = addPage<WgtAppStore>("m_pAppStore", 11);
    m_pMiniBlinkWeb = addPage<WgtMiniBlinkPlus>("m_pMiniBlinkWeb", 0);
    m_pQuorvale = addPage<WgtQuorvaleHome>("m_pQuorvale", 11);
}

void ClientWidget::addFacePage()
{
    auto *splitter = addPage<QSplitter>("splitterFace", 0);
    m_pOrgTreeWidget = form::named<JxSelectOrganization>("m_pOrgTreeWidget", splitter);
    m_pOrgTreeWidget->setMinimumWidth(240);
    m_pOrgTreeWidget->setMaximumWidth(400);
    m_IntelligentMonitorWidget = form::named<AbnormalFaceBaseLibraryWgt>("m_IntelligentMonitorWidget", splitter);
    splitter->addWidget(m_pOrgTreeWidget);
    splitter->addWidget(m_IntelligentMonitorWidget);
    splitter->setHandleWidth(2);
    splitter->setChildrenCollapsible(false);
    // Handle 1 is the one between the two widgets; Qt keeps handle 0 hidden. The attribute makes
    // it repaint when the mouse enters or leaves, which the hover colour needs.
    splitter->handle(1)->setAttribute(Qt::WA_Hover);
    // Extra width goes to the right-hand widget, as the tree keeps the stretch factor 0 and never
    // exceeds 400 pixels.
    splitter->setStretchFactor(1, 5);
}
