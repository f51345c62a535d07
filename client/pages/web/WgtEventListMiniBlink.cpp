#include "pages/web/WgtEventListMiniBlink.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "pages/web/MgrMiniBlink.h"
#include "pages/web/WgtMiniBlinkPlus.h"
#include "video/VideoManager.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"
#include "widgets/frames/RunWithLoading.h"

#include <Brannock/H5Url.h>
#include <Brannock/QvLocalConfig.h>
#include <Deployment/Deployment.h>
#include <Tervain/Logger.h>

#include <QLabel>
#include <QPushButton>
#include <QTimer>

namespace {

constexpr auto styles = R"(
QFrame#m_pWgtEventList { background: white; border-radius: 10px; }
QLabel#labTitle { font-family: "微软雅黑"; font-size: 16px; color: #333333; }
QPushButton#pBtnClose {
    background: url(:/UICommon/Assert/Image/close.png) no-repeat center; border: none; min-width: 26px; padding: 0; }
QPushButton#pBtnClose:hover { background-color: #F5F5F5; })";

std::string eventListUrl(const std::string &deviceId, const std::string &token, const QString &name,
                         const QString &shareId)
{
    const bool isNationalStandard = deviceId.find('-') != std::string::npos;
    return qv::GetH5Url(qv::H5URL_EVENT_LIST, true) + "&deviceId=" + UrlEncodeUtf8(deviceId) +
           "&token=" + UrlEncodeUtf8(token) + "&gb_flag=" + (isNationalStandard ? "true" : "false") +
           "&deviceName=" + UrlEncodeUtf8(name.toStdString()) + "&shareId=" + UrlEncodeUtf8(shareId.toStdString());
}

// The page knows cameras of the first two families by their serial numbers. Handles events while it asks for one.
std::string aiEventListUrl(std::string deviceId, QWidget *panel)
{
    if (const int family = VideoManager::Instance()->currentDeviceFactoryType(); family == 0 || family == 1) {
        iot::api::GetDeviceInfoReq request;
        iot::api::GetDeviceInfoResp response;
        request.set_deviceid(deviceId);
        int status = -1;
        RunTaskInside({}, panel, [&] { status = CRestApiInterface::Instance()->GetDeviceInfo(request, response); });
        if (status == 0 && response.data_size() > 0)
            deviceId = response.data(0).serialnumber();
    }
    const bool isProduction = localConfigInstance()->IsOnlinePlatForm();
    return deployment::text(isProduction ? "webPages.production.aiEvents" : "webPages.staging.aiEvents") +
           "/pc/homepage/ai-event-list?deviceId=" + UrlEncodeUtf8(deviceId);
}

} // namespace

WgtEventListMiniBlink::WgtEventListMiniBlink(QWidget *parent) : WgtMiniBlink(parent)
{
    setWindowFlags(Qt::FramelessWindowHint);
    setAttribute(Qt::WA_TranslucentBackground);
    resize(723, 596);

    QFrame *panel = form::panel(this, "m_pWgtEventList");
    panel->setStyleSheet(styles);
    wgtTitle = form::named<QWidget>("wgtTitle", panel);
    wgtTitle->setFixedHeight(48);
    labTitle = form::named<QLabel>("labTitle", wgtTitle);
    auto *closeButton = form::named<CloseButton>("pBtnClose", wgtTitle);
    closeButton->setFixedSize(26, 26);
    QHBoxLayout *title = form::row(wgtTitle, 6, {11, 11, 11, 11});
    title->addStretch();
    title->addWidget(labTitle);
    title->addStretch();
    title->addWidget(closeButton);

    auto *body = form::named<WgtMiniBlinkPlus>("wgtBody", panel);
    QVBoxLayout *column = form::column(panel, 0, {5, 5, 5, 5});
    column->addWidget(wgtTitle);
    column->addWidget(body, 1);

    InitWebWindow(body);
    ResizeToParent();
    connect(closeButton, &QPushButton::clicked, this, [this] {
        emit signalClose();
        CloseWidget();
    });
    connect(this, &WgtMiniBlink::signalClose, wgtTitle, &QWidget::show);
}

void WgtEventListMiniBlink::ResizeToParent()
{
    if (const QWidget *parent = parentWidget())
        setFixedSize(int(parent->width() * 0.8), int(parent->height() * 0.8));
}

void WgtEventListMiniBlink::ShowEventListWidget(std::string deviceId, std::string token, int, QString deviceName,
                                                QString shareId, int mode)
{
    show();
    ResizeToParent();
    if (token.empty())
        Log::info("WgtEventListMiniBlink::ShowEventListWidget", "token is empty");
    const bool isMessageList = mode == MessageList;
    const RequestGuard guard(this, m_openings);
    loadUrl("about:blank"); // a click on an event of the former camera would play a clip of this one
    const std::string url =
        isMessageList ? aiEventListUrl(deviceId, m_pHost) : eventListUrl(deviceId, token, deviceName, shareId);
    if (!guard.isWanted() || !isVisible())
        return;
    loadUrl(QString::fromStdString(url));
    if (!m_pTimer->isActive())
        m_pTimer->start();
    labTitle->setText(isMessageList ? tr("MessageList") : tr("AlarmList"));
}
