#include "pages/web/WgtAppStore.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/queue/UserEvents.h"
#include "globals/UsageEvents.h"
#include "pages/web/AppUrls.h"
#include "pages/web/MgrMiniBlink.h"
#include "pages/web/WebViweContainer.h"
#include "records/JsonValues.h"
#include "records/PushPopupMsg.h"
#include "widgets/video/WgtFullScreenHelper.h"

#include <Brannock/QvLocalConfig.h>
#include <Gorrin/TimeText.h>
#include <PlatformWebView/EngineBinding.h>

#include <QDateTime>
#include <QHideEvent>
#include <QLabel>
#include <QPushButton>
#include <QStackedWidget>

WgtAppStore::WgtAppStore(QWidget *parent)
    : QWidget(parent), ui(this), m_pMgrMiniBlink(new MgrMiniBlink(ui.m_miniblink, WKE_WINDOW_TYPE_CONTROL))
{
    resize(922, 722);
    setItemsVisible(false);
    onChangeToFullScreen(false);
    initConnect();
}

void WgtAppStore::initConnect()
{
    for (const AppStoreForm::Category &category : ui.categories) {
        for (const AppStoreForm::Tile &tile : category.tiles)
            connect(tile.button, &QPushButton::clicked, this, [this, button = tile.button] { openItem(button); });
    }
    connect(QvDataCore::Instance(), &QvDataCore::setAppStoreData, this, &WgtAppStore::setAppStoreData);
    connect(ui.m_btnGoBack, &QPushButton::clicked, this, &WgtAppStore::onGoBack);
    connect(ui.m_btnFullScreen, &QPushButton::clicked, this, &WgtAppStore::onFullScreen);
    connect(ui.m_pBtnExitFullScreen, &QPushButton::clicked, this, &WgtAppStore::onFullScreen);
    connect(ui.m_wgtFullScreen, &WgtFullScreenHelper::signalchangeToFullScreen, this,
            &WgtAppStore::onChangeToFullScreen);
    connect(ui.m_webContainer->getMessageProcessor(), &WebMessageProcessor::signalDownLoadFile, this,
            &WgtAppStore::signalDownLoadFile);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, [this] {
        m_catalogues.cancel();
        showPage(AppStoreForm::CataloguePage);
        setItemsVisible(false);
    });
    ui.m_miniblink->installEventFilter(this);
    ui.m_pStackWgt->installEventFilter(this);
}

void WgtAppStore::setItemsVisible(bool isVisible)
{
    for (const AppStoreForm::Category &category : ui.categories) {
        category.title->setVisible(isVisible);
        for (const AppStoreForm::Tile &tile : category.tiles)
            tile.container->setVisible(isVisible);
    }
}

// Ends the item that is open, or about to open.
void WgtAppStore::showPage(AppStoreForm::Page page)
{
    m_openings.cancel();
    ui.m_wgtFullScreen->ExitFullScreen();
    m_pMgrMiniBlink->LoadUrl("about:blank");
    ui.m_webContainer->loadUrl("about:blank");
    m_trustedItem.reset();
    ui.m_pStackWgt->setCurrentIndex(page);
}

void WgtAppStore::setAppStoreData(const QString &strMsg)
{
    setItemsVisible(false);
    const QJsonArray categories = GetJsonArray(JsonObjectFromString(strMsg), "data");
    ui.m_wgtBlank->setText(tr("No applications are available"));
    showPage(categories.isEmpty() ? AppStoreForm::EmptyPage : AppStoreForm::CataloguePage);

    QList<QAbstractButton *> buttons;
    for (int row = 0; row < std::min<int>(categories.size(), ui.categories.size()); ++row) {
        const QJsonObject category = categories[row].toObject();
        const auto &[title, tiles] = ui.categories[row];
        title->setText(GetJsonString(category, "categoryName"));
        title->show();
        const QJsonArray items = GetJsonArray(category, "entranceItemList");
        for (int place = 0; place < std::min<int>(items.size(), tiles.size()); ++place) {
            showItem(tiles[place], items[place].toObject());
            buttons << tiles[place].button;
        }
    }
    if (localConfigInstance()->IsOnlinePlatForm())
        downloadIcons(buttons);
}

void WgtAppStore::showLoadFailure()
{
    ui.m_wgtBlank->setText(tr("The applications could not be loaded. Please open this page again later"));
    showPage(AppStoreForm::EmptyPage);
}

void WgtAppStore::showItem(const AppStoreForm::Tile &tile, const QJsonObject &item)
{
    const QString name = GetJsonString(item, "itemName");
    const QString code = GetJsonString(item, "itemCode");
    tile.label->setText(name);
    tile.button->setAccessibleName(name);
    tile.button->setIcon(QIcon(":/UICommon/Assert/Image/nopic.png"));
    tile.button->setProperty("item_skip_url", GetJsonString(item, "skipUrl"));
    tile.button->setProperty("item_icon_url", GetJsonString(item, "iconUrl"));
    tile.button->setProperty("item_text", name);
    tile.button->setProperty("item_code", code);
    tile.button->setProperty("item_third", GetJsonBool(item, "isThirdSso"));
    tile.button->setProperty("item_is_webviewer2", m_listWebView2Codes.contains(code));
    tile.container->show();
}

void WgtAppStore::downloadIcons(const QList<QAbstractButton *> &buttons)
{
    const RequestGuard guard(this, m_catalogues);
    for (QAbstractButton *button : buttons) {
        QPixmap icon;
        const std::string url = button->property("item_icon_url").toString().toStdString();
        const bool isDownloaded = QvDataCore::Instance()->RequestDownLoadPixmap(url, &icon);
        if (!guard.isWanted())
            return;
        if (isDownloaded)
            button->setIcon(icon);
    }
}

void WgtAppStore::openItem(const QAbstractButton *button)
{
    const QString code = button->property("item_code").toString();
    const bool isPartner = button->property("item_third").toBool();
    const bool usesMessages = button->property("item_is_webviewer2").toBool();
    ui.m_pStackWgt->setCurrentIndex(AppStoreForm::ItemPage);
    ui.m_labelCurrentWeb->setText(button->property("item_text").toString());
    m_strCurItemCode = code;
    m_strClickTime = Gorrin::timeText(QDateTime::currentMSecsSinceEpoch());

    const RequestGuard guard(this, m_openings);
    QString url = replaceUrlParams(button->property("item_skip_url").toString(), code, isPartner);
    if (!guard.isWanted())
        return;
    if (isPartner)
        url = encryptThirdSsoParam(url);
    else
        m_trustedItem.emplace(url); // an application of the service, whichever host it is on

    ui.m_stackWebSelector->setCurrentIndex(usesMessages ? AppStoreForm::MessageHost : AppStoreForm::BridgeHost);
    if (usesMessages) {
        ui.m_webContainer->loadUrl(url);
    } else {
        m_pMgrMiniBlink->LoadUrl(url);
        m_pMgrMiniBlink->ShowWebWindow();
    }
    recordUserEvent(g_usageEvents.pc_app, 0, {{"clickTime", m_strClickTime}, {"itemCode", code}});
}

void WgtAppStore::onGoBack()
{
    showPage(AppStoreForm::CataloguePage);
    const QDateTime now = QDateTime::currentDateTime();
    recordUserEvent(m_strCurItemCode, QDateTime::fromString(m_strClickTime, Gorrin::timeFormat).msecsTo(now),
                    {{"managerOrgId", QvDataCore::Instance()->GetManagerOrgId()},
                     {"startTime", m_strClickTime},
                     {"endTime", Gorrin::timeText(now.toMSecsSinceEpoch())}});
}

void WgtAppStore::onFullScreen()
{
    ui.m_wgtFullScreen->ToggleFullScreen(false);
}

void WgtAppStore::onChangeToFullScreen(bool isFullScreen)
{
    ui.m_btnFullScreen->setText(isFullScreen ? tr("Normal") : tr("Full screen"));
    ui.m_btnFullScreen->setIcon(QIcon(isFullScreen ? ":/UICommon/Assert/Image/icon_exit_fullscreen.png"
                                                   : ":/UICommon/Assert/Image/ico_fullscreen.png"));
    ui.bar->setVisible(!isFullScreen);
    ui.m_pBtnExitFullScreen->setVisible(isFullScreen);
    placeExitButton();
}

void WgtAppStore::placeExitButton()
{
    ui.m_pBtnExitFullScreen->move(ui.m_wgtFullScreen->rect().right() - ui.m_pBtnExitFullScreen->width() - 10, 10);
}

// In full screen the content changes its size without this widget, and only after the window manager has responded.
bool WgtAppStore::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Resize) {
        m_pMgrMiniBlink->ResizeWebWindow();
        placeExitButton();
    }
    return false;
}

// An application that fills the screen would cover the module that is shown instead, such as the video of an alarm.
void WgtAppStore::hideEvent(QHideEvent *event)
{
    if (!event->spontaneous())
        ui.m_wgtFullScreen->ExitFullScreen();
}

void WgtAppStore::onSuspectAlert(QMap<QString, QString> mpParams, int nType)
{
    const QMap<int, QString> types{{PushedEbike, "lift"}, {PushedThrownObject, "throw"}, {PushedFamilyCare, "family"}};
    if (nType == PushedFace)
        mpParams["type"] = mpParams["libType"] == "1" ? "suspect" : "white";
    else if (types.contains(nType))
        mpParams["type"] = types[nType];

    QJsonObject alarm;
    for (auto field = mpParams.cbegin(); field != mpParams.cend(); ++field)
        alarm[field.key()] = field.value();
    ui.m_webContainer->getMessageProcessor()->notifyWebText(WebMessageProcessor::StoreKitchenAlarm,
                                                            JsonObjectToString(alarm, QJsonDocument::Compact));
}
