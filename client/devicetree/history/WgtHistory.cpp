#include "WgtHistory.h"

#include "core/QvDataCore.h"
#include "core/managers/MgrDevThumbnail.h"
#include "core/models/ModelHistory.h"
#include "devicetree/history/DelegateHistory.h"
#include "devicetree/rows/RowViews.h"
#include "devicetree/upcalls/MainWindow.h"
#include "records/DeviceMgr.h"
#include "video/VideoManager.h"
#include "widgets/FormParts.h"
#include "widgets/controls/EmptyList.h"

#include <Tervain/Logger.h>

namespace {

// The first click of a double click plays a camera, which moves its card to the front. The second one is ignored, since
// another card may lie below the pointer by then.
class HistoryList : public EmptyList
{
public:
    using EmptyList::EmptyList;

protected:
    void mousePressEvent(QMouseEvent *event) override
    {
        m_isSecondClick = false;
        EmptyList::mousePressEvent(event);
    }

    void mouseDoubleClickEvent(QMouseEvent *) override { m_isSecondClick = true; }

    void mouseReleaseEvent(QMouseEvent *event) override
    {
        if (!m_isSecondClick)
            EmptyList::mouseReleaseEvent(event);
    }

private:
    bool m_isSecondClick = false;
};

} // namespace

WgtHistory::WgtHistory(QWidget *parent)
    : QWidget(parent)
    , m_list(form::named<HistoryList>("lstView_History", this))
    , m_pDelegate(new DelegateHistory(this))
    , m_pModel(new ModelHistory(this))
{
    constexpr int headerRows = 1;
    form::column(this, 0, {6, 6, 0, 6})->addWidget(m_list);
    prepareRowView(m_list);
    m_pModel->set(m_pDelegate);
    m_list->setEmptyInfo(tr("No play record yet"), QPixmap(":/Orvane/Assets/Image/LanPlay/ico_lan_empty.png"),
                         headerRows);
    m_list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_list->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    m_list->setResizeMode(QListView::Adjust);
    m_list->setModel(m_pModel);
    m_list->setItemDelegate(m_pDelegate);
    enableDeviceDrag(m_list, [this](const QModelIndex &index, const QRect &row, QPoint point) {
        return m_pDelegate->deviceToDrag(index, row, point);
    });

    const QvDataCore *core = QvDataCore::Instance();
    connect(core, &QvDataCore::signalResetModel, this, &WgtHistory::slotResetHistoryRecord);
    connect(core, &QvDataCore::signalUpdateHistoryWidget, this, &WgtHistory::slotUpdateDeviceStatus);
    connect(core, &QvDataCore::signalUpdateThumbnail, this, &WgtHistory::slotUpdateThumbnail);
    connect(core, &QvDataCore::signalGetHistory, this, &WgtHistory::slotGetHistory);
    connect(core, &QvDataCore::signalUpdateDeviceStatus, this, &WgtHistory::slotUpdateDeviceStatus);
    connect(core, &QvDataCore::signalUpdateDeviceName, this, &WgtHistory::slotUpdateDeviceStatus);
    connect(m_pDelegate, &DelegateHistory::signalPlayDevice, this, &mainwindow::playDevice);
    connect(VideoManager::Instance(), &VideoManager::signalAddHistoryRecord, this, &WgtHistory::onAddHistoryRecord);
}

void WgtHistory::resizeEvent(QResizeEvent *)
{
    if (m_pDelegate->UpdateColumnCount())
        m_pModel->set(m_pDelegate);
}

void WgtHistory::slotGetHistory(std::vector<StruHistoryInfo> vecHistory)
{
    m_pModel->slotAddHistoryFromDb(std::move(vecHistory));
}

void WgtHistory::onAddHistoryRecord(const QString &strDevId)
{
    Log::info("WgtHistory::onAddHistoryRecord", "onAddHistoryRecord,aDeviceId:{}", strDevId.toStdString());
    if (strDevId.isEmpty()) {
        Log::info("WgtHistory::onAddHistoryRecord", "Device id empty");
        return;
    }
    if (DeviceMgr::Instance()->GetDevice(strDevId)->getThumbnail().isNull())
        QvDataCore::Instance()->GetMgrDevThumbnail()->RequestThumbnail(strDevId);
    m_pModel->AddHistoryRecord(strDevId);
}

void WgtHistory::slotResetHistoryRecord(void *)
{
    m_pModel->ResetHistory();
}

void WgtHistory::slotUpdateDeviceStatus()
{
    m_list->viewport()->update();
}

void WgtHistory::slotUpdateThumbnail(QString strDevId)
{
    m_pModel->UpdateThumbnail(strDevId);
}
