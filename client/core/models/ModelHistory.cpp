#include "core/models/ModelHistory.h"

#include "cloudapi/facade/TokenStore.h"
#include "records/DeviceMgr.h"

#include <Pennock/TextField.h>

namespace {

constexpr std::size_t maxCards = 64;

// A camera from the history can be played before its branch has been loaded.
void restoreRecord(DeviceInfo &device, const HISTORY_ITEM_INFO &card)
{
    device.setBranchId(card.branchId);
    const QByteArray shareId = card.shareId.toUtf8();
    const auto record = device.GetDeviceInfoPtr().lock();
    if (record->detail.shareId[0] == '\0' && std::size_t(shareId.size()) < sizeof record->detail.shareId)
        setText(record->detail.shareId, shareId);
}

} // namespace

ModelHistory::ModelHistory(QObject *parent) : CardGridModel(parent)
{
    m_writer.setMaxThreadCount(1);
    m_writer.setExpiryTimeout(-1); // starting a thread again could hold up the GUI thread
}

void ModelHistory::slotAddHistoryFromDb(std::vector<StruHistoryInfo> aVecUserI)
{
    std::deque<HISTORY_ITEM_INFO> cards;
    for (const StruHistoryInfo &entry : aVecUserI) {
        const QString deviceId = textOf(entry.device_id);
        const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
        cards.push_back({0, device->getDeviceName(), deviceId, textOf(entry.brandId), textOf(entry.url)});
        restoreRecord(*device, cards.back());
    }
    resetCards(std::move(cards));
}

void ModelHistory::AddHistoryRecord(const QString &deviceId)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    std::deque<HISTORY_ITEM_INFO> cards = {
        {0, device->getDeviceName(), deviceId, device->getBranchId(), device->getShareId()}};
    for (const HISTORY_ITEM_INFO &card : m_cards) {
        if (card.deviceId != deviceId && cards.size() < maxCards)
            cards.push_back(card);
    }
    resetCards(std::move(cards));
    SaveHistory();
}

void ModelHistory::ResetHistory()
{
    m_writer.waitForDone();
    resetCards();
}

void ModelHistory::UpdateThumbnail(const QString &deviceId)
{
    if (std::any_of(m_cards.begin(), m_cards.end(), [&](const auto &card) { return card.deviceId == deviceId; }))
        announceLayoutChange();
}

int ModelHistory::cardsPerRow() const
{
    return qMax(1, m_columnCount());
}

void ModelHistory::SaveHistory()
{
    const QByteArray userId = qv::GetCurUserId();
    std::vector<StruHistoryInfo> entries;
    for (const HISTORY_ITEM_INFO &card : m_cards) {
        StruHistoryInfo &entry = entries.emplace_back();
        setText(entry.user_id, userId);
        setText(entry.device_name, card.name.toUtf8());
        setText(entry.device_id, card.deviceId.toUtf8());
        setText(entry.brandId, card.branchId.toUtf8());
        setText(entry.url, card.shareId.toUtf8());
    }
    m_writer.clear(); // an older list that is still waiting
    m_writer.start([userId, entries = std::move(entries)] {
        Pennock::Instance()->ReplaceHistorys(QString::fromUtf8(userId), entries);
    });
}
