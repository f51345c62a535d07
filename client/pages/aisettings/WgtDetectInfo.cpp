#include "pages/aisettings/WgtDetectInfo.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "pages/aisettings/WgtFloorEdit.h"
#include "pages/aisettings/common/AttributeRequest.h"
#include "pages/aisettings/common/ZoneCanvas.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"

#include <Tervain/Logger.h>

#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QRegExpValidator>

using form::named;

namespace {

constexpr int unsupported = -1;
constexpr int maxCorners = 6;
constexpr int maxShieldZones = 4;
constexpr int minShieldCorners = 4;

Zones zonesOf(const google::protobuf::RepeatedPtrField<iot::api::RegionList> &regions)
{
    Zones zones;
    for (const iot::api::RegionList &region : regions) {
        QPolygon corners;
        for (const iot::api::DetectedPoint &point : region.region()) {
            if (point.p_size() >= 2)
                corners << QPoint(point.p(0), point.p(1));
        }
        zones.append(corners);
    }
    return zones;
}

Drawing drawingOf(const iot::api::DetectSetting &setting)
{
    Drawing drawing{zonesOf(setting.detectlist()), zonesOf(setting.ignorelist())};
    // "left" holds the x of both ends, and "right" their y.
    const iot::api::DetectedLine &line = setting.detectline();
    if (line.left_size() > 1 && line.right_size() > 1)
        drawing.lines.append(QPolygon() << QPoint(line.left(0), line.right(0)) << QPoint(line.left(1), line.right(1)));
    return drawing;
}

void writeCorners(const QPolygon &corners, iot::api::RegionList &region)
{
    for (const QPoint &corner : corners) {
        iot::api::DetectedPoint *point = region.add_region();
        point->add_p(corner.x());
        point->add_p(corner.y());
    }
}

} // namespace

WgtDetectInfo::WgtDetectInfo(QWidget *parent)
    : ThrownObjectPageBase("WgtDetectInfo", tr("layer"), parent), m_confidence(named<QLineEdit>("m_pEditConfidence"))
{
    m_confidence->setFixedWidth(60);
    m_confidence->setValidator(new QRegExpValidator(QRegExp("^([0-9]|[0-9]\\d|100)$"), this));
    m_confidence->setToolTip(tr("please enter a number in the range of 0-100"));
    m_otherSettings->addRow(named<QLabel>("label_5", tr("告警置信度设置")),
                            leftAligned({m_confidence, named<QLabel>("label_6", "%")}, 6));
    connect(canvas()->getScene(), &Fennick::DrawScene::itemRemoved, this, &WgtDetectInfo::OnItemRemoved);
}

void WgtDetectInfo::setSwitchOn(int on)
{
    if (isSwitchOn() == (on != 0))
        return;
    showSwitch(on != 0);
    sendStatus(on != 0); // the switch is right even if this fails
}

void WgtDetectInfo::setSensitivityLevel(int level)
{
    m_supportsSensitivity = level != unsupported;
    showSensitivityLevel(level, m_supportsSensitivity);
}

void WgtDetectInfo::setConfidence(int confidence)
{
    m_confidence->setEnabled(confidence != unsupported);
    if (confidence != unsupported)
        m_confidence->setText(QString::number(confidence));
}

void WgtDetectInfo::setDetectSetting(const iot::api::DetectSetting &setting)
{
    m_stored = drawingOf(setting);
}

void WgtDetectInfo::OnSave()
{
    const std::optional<int> floorStatus = request([this] { return updateFloorEditInfo() ? 0 : -1; });
    if (!floorStatus)
        return;
    const bool zonesSaved = updateDetectEditInfo();
    const bool levelsSaved = updateDetectSettingInfo();
    // Toasts cover each other, so this one must not follow the report of a failure.
    if (floorStatus == 0 && zonesSaved && levelsSaved)
        showSaveResult(true);
}

void WgtDetectInfo::OnItemRemoved(QGraphicsItem *item)
{
    for (int i = m_floorRows->count() - 1; i >= 0; --i) {
        auto *row = qobject_cast<WgtFloorEdit *>(m_floorRows->itemAt(i)->widget());
        if (row && row->isBoundTo(item)) {
            row->detach();
            delete row;
            return;
        }
    }
}

void WgtDetectInfo::resetSettings()
{
    ThrownObjectPageBase::resetSettings();
    m_confidence->clear();
    m_confidence->setEnabled(true);
    m_stored = {};
    m_supportsSensitivity = true;
    m_areOsdTextsLoaded = true;
}

Drawing WgtDetectInfo::storedDrawing() const
{
    Drawing drawing = m_stored;
    OsdTextMap texts = QvDataCore::GetInstance()->getOsdTextMap();
    for (const OsdTextItem &label : texts[OSD_POSITIONED])
        drawing.floors.append({label.text, {label.x, label.y}});
    return drawing;
}

void WgtDetectInfo::switchFunction(bool on)
{
    requestSwitch(on, [&] { return sendStatus(on); });
}

void WgtDetectInfo::drawDetectionZone()
{
    if (removeZonesToRedraw(DetectionZone))
        canvas()->startZone(DetectionZone, maxCorners);
}

void WgtDetectInfo::drawShieldZone()
{
    canvas()->getScene()->setSelected(false);
    if (canvas()->getScene()->getAllDetectItems(ShieldZone).size() >= maxShieldZones)
        ShowErrorTip(tr("屏蔽区域数量已经超过%1个，如需重新绘制请删除屏蔽区域").arg(maxShieldZones), this);
    else
        canvas()->startZone(ShieldZone, maxCorners);
}

int WgtDetectInfo::sendStatus(bool on) const
{
    iot::api::UpdateDetectReq change;
    change.set_device_id(m_strDeviceId);
    change.set_token(m_strDeviceToken);
    change.set_status(on);
    return CRestApiInterface::Instance()->UpdateDetectInfo(change);
}

bool WgtDetectInfo::updateFloorEditInfo()
{
    const char function[] = "WgtDetectInfo::updateFloorEditInfo";
    if (!canvas()->checkSize(function))
        return false;
    const QVector<FloorLabel> floors = canvas()->floors();
    if (!m_areOsdTextsLoaded && floors.isEmpty())
        return true;

    const QPointer<QWidget> self(this);
    if (m_areOsdTextsLoaded) {
        OsdTextMap texts = QvDataCore::GetInstance()->getOsdTextMap();
        texts[OSD_POSITIONED].clear();
        for (const FloorLabel &floor : floors)
            texts[OSD_POSITIONED].push_back({floor.text, floor.position.x(), floor.position.y()});
        QvDataCore::GetInstance()->setOsdTextMap(texts);
        if (QvCore::GetInstance()->changeOSDTextInfo(m_strDeviceId, m_strDeviceToken))
            return true;
    }
    ShowToast(ToastError, tr("Failed to modify. Please try again later"), self);
    Log::info(function, "_UpdateFloorEditInfo error");
    return false;
}

bool WgtDetectInfo::updateDetectEditInfo()
{
    const char function[] = "WgtDetectInfo::updateDetectEditInfo";
    if (!canvas()->checkSize(function))
        return false;
    iot::api::UpdateDetectReq change;
    change.set_device_id(m_strDeviceId);
    change.set_token(m_strDeviceToken);
    iot::api::DetectSetting &setting = *change.mutable_data();

    QStringList reasons;
    for (const DrawnShape &zone : canvas()->zones(DetectionZone, ZoneCanvas::WholePixels)) {
        if (!zone.isInside()) {
            reasons << tr("detection area out of bounds");
            continue;
        }
        for (const QPoint &corner : zone.corners)
            Log::info(function, "{}, {}", corner.x(), corner.y());
        writeCorners(zone.corners, *setting.add_detectlist());
    }
    for (const DrawnShape &zone : canvas()->zones(ShieldZone)) {
        if (!zone.isInside() || zone.corners.size() < minShieldCorners)
            reasons << tr("Shielded area out of bounds");
        writeCorners(zone.corners, *setting.add_ignorelist());
    }
    for (const DrawnShape &line : canvas()->lines()) {
        for (int i = 0; i < line.cornersOutside; ++i)
            reasons << tr("Detection line out of bounds");
        for (const QPoint &end : line.corners) {
            setting.mutable_detectline()->add_left(end.x());
            setting.mutable_detectline()->add_right(end.y());
        }
    }
    if (!reasons.isEmpty()) {
        ShowToast(ToastError, tr("failed to save") + reasons.join(QString()), this);
        return false;
    }

    const int status = CRestApiInterface::Instance()->UpdateDetectInfo(change);
    if (status != 0) {
        showSaveResult(false);
        Log::info(function, "UpdateDetectInfo error. ret  is {}", status);
        return false;
    }
    m_stored = drawingOf(setting);
    return true;
}

bool WgtDetectInfo::updateDetectSettingInfo()
{
    AttributeRequest change(m_strDeviceId, m_strDeviceToken);
    change.addNumber(CANARY_DETECREGION_PRECISION, std::max(sensitivityLevel(), 1));
    change.addNumber(CANARY_DETECREGION_CONFIDENCE, m_confidence->text().toInt());
    const int status = change.send();
    if (status == 0)
        return true;
    Log::error("WgtDetectInfo::updateDetectSettingInfo", "{} UpdateJsonSettings error, ret is {}", __LINE__, status);
    if (!m_supportsSensitivity && !m_confidence->isEnabled())
        return true; // nothing is lost
    showSaveResult(false);
    return false;
}
