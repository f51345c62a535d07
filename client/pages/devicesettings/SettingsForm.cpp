#include "pages/devicesettings/SettingsForm.h"

#include "pages/aisettings/WgtAlertSetting.h"
#include "pages/aisettings/WgtBrightKitchen.h"
#include "pages/aisettings/WgtCloudBrightKitchen.h"
#include "pages/aisettings/WgtDetectInfo.h"
#include "pages/aisettings/WgtEbikeSetting.h"
#include "pages/aisettings/WgtHighThrowDetect.h"
#include "pages/devicesettings/SettingsParts.h"
#include "pages/devicesettings/WgtSettingsMain.h"
#include "pages/devicesettings/basic/WgtBaseSettingNew.h"
#include "pages/devicesettings/osd/WgtOsdSetting.h"
#include "pages/devicesettings/passengerflow/WgtPassengerFlowSetting.h"
#include "pages/devicesettings/storage/WgtStorageSetting.h"
#include "widgets/FormParts.h"

#include <QLabel>
#include <QPushButton>
#include <QScrollArea>
#include <QStackedWidget>

using form::named;

namespace {

const char look[] = R"(
WgtSettingsMain > #fm_Title { background: white; border-top-left-radius: 4px; border-top-right-radius: 4px; }
WgtSettingsMain > #fm_Title > #lab_Title { font: 17px "Microsoft YaHei"; font-weight: 600; color: #36414c; }
WgtSettingsMain > #m_pWgtMain { background: white; border-bottom-left-radius: 4px; border-bottom-right-radius: 4px; }
#wgt_BaseSetting { background: white; })";

QScrollArea *scrolled(QWidget *page)
{
    auto *const area = named<QScrollArea>("scrollArea");
    area->setFrameShape(QFrame::NoFrame);
    area->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    area->setWidgetResizable(true);
    area->setAlignment(Qt::AlignCenter);
    area->setWidget(page);
    return area;
}

} // namespace

SettingsForm::SettingsForm(QWidget *window)
    : window(window)
    , wgtButtonSwitch(named<WgtButtonSwitch>("wgtButtonSwitch"))
    , stgWgt_Main(named<QStackedWidget>("stgWgt_Main"))
    , wgt_BaseSetting(named<WgtBaseSettingNew>("wgt_BaseSetting"))
    , wgt_OsdSetting(named<WgtOsdSetting>("wgt_OsdSetting"))
    , wgt_DetectInfo(named<WgtDetectInfo>("wgt_DetectInfo"))
    , wgt_HighThrowDetect(named<WgtHighThrowDetect>("wgt_HighThrowDetect"))
    , wgt_EbikeSetting(named<WgtEbikeSetting>("wgt_EbikeSetting"))
    , wgt_BrightKitchen(named<WgtBrightKitchen>("wgt_BrightKitchen"))
    , wgt_CloudBrightKitchen(named<WgtCloudBrightKitchen>("wgt_CloudBrightKitchen"))
    , wgt_PassengerFlowSetting(named<WgtPassengerFlowSetting>("wgt_PassengerFlowSetting"))
    , wgt_AlertSetting(named<WgtAlertSetting>("wgt_AlertSetting"))
    , wgt_StorageSetting(named<WgtStorageSetting>("wgt_StorageSetting"))
{
    window->setWindowTitle("WgtSettingsMain");
    window->setFixedSize(912, 600); // or its height would follow the word-wrapped labels of the pages
    window->setStyleSheet(look);

    // In the order of SettingsPage.
    for (QWidget *const page : std::initializer_list<QWidget *>{
             scrolled(wgt_BaseSetting), wgt_OsdSetting, wgt_DetectInfo, wgt_HighThrowDetect, wgt_EbikeSetting,
             wgt_BrightKitchen, wgt_CloudBrightKitchen, wgt_PassengerFlowSetting, wgt_AlertSetting, wgt_StorageSetting})
        stgWgt_Main->addWidget(page);

    auto *const mainArea = named<QWidget>("m_pWgtMain");
    mainArea->setMinimumHeight(50);
    QVBoxLayout *const content = form::column(mainArea, 0, {20, 5, 20, 5});
    content->addWidget(wgtButtonSwitch);
    content->addWidget(stgWgt_Main, 1);

    const settingsParts::TitleBar title = settingsParts::titleBar(WgtSettingsMain::tr("Settings"), 48);
    pBtn_Close = title.close;
    QVBoxLayout *const outer = form::column(window, 0, {30, 20, 30, 20});
    outer->addWidget(title.frame);
    outer->addWidget(mainArea);
}

void SettingsForm::showPage(int page) const
{
    if (page < BasicPage || page > StoragePage || page == PassengerFlowPage)
        return;
    stgWgt_Main->setCurrentIndex(page);
    switch (page) {
    case OsdPage:
        return wgt_OsdSetting->setCurrentPage(WgtOsdSetting::TablePage);
    case ThrownObjectPage:
        return wgt_DetectInfo->refreshPicture();
    case HighThrowPage:
        return wgt_HighThrowDetect->refreshPicture();
    case EbikePage:
        return wgt_EbikeSetting->refreshPicture();
    case KitchenPage:
        return wgt_BrightKitchen->refreshPicture();
    case CloudKitchenPage:
        return wgt_CloudBrightKitchen->refreshPicture();
    case AlertPage:
        return wgt_AlertSetting->refreshPicture();
    }
}
