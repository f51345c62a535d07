#include "pages/aisettings/WgtDetectInfo.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "pages/aisettings/WgtFloorEdit.h"
#include "pages/aisettings/common/AttributeRequest.h"
#include "pages/aisettings/common/ZoneCanvas.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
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

// The labels as they now lie on the canvas. A label that has been moved or renamed keeps what else the camera has
// stored with it.
std::vector<OsdTextItem> editedLabels(const std::vector<OsdTextItem> &former, const QVector<FloorLabel> &floors)
{
    std::vector<OsdTextItem> labels;
    for (const FloorLabel &floor : floors) {
        const auto stored = std::find_if(former.begin(), former.end(), [&](const OsdTextItem &label) {
            return floor.id != 0 && label.stored["id"].toInt() == floor.id;
        });
        OsdTextItem label = stored == former.end() ? OsdTextItem() : *stored;
        if (floor.position != QPoint(label.x, label.y))
            label.stored.remove("pos");
        label.text = floor.text;
        label.x = floor.position.x();
        label.y = floor.position.y();
        labels.push_back(label);
    }
    return labels;
}

bool areSame(const std::vector<OsdTextItem> &some, const std::vector<OsdTextItem> &others)
{
    return std::equal(some.begin(), some.end(), others.begin(), others.end(),
                      [](auto &a, auto &b) { return a.text == b.text && a.x == b.x && a.y == b.y; });
}

// Handles events meanwhile.
int sendDetection(const iot::api::UpdateDetectReq &change)
{
    int status = -1;
    waitForBackground([&] { status = CRestApiInterface::Instance()->UpdateDetectInfo(change); });
    return status;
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
    const RequestGuard guard(this);
    const std::string id = m_strDeviceId;
    bool isSaved = true;
    for (const auto step : {&WgtDetectInfo::updateFloorEditInfo, &WgtDetectInfo::updateDetectEditInfo,
                            &WgtDetectInfo::updateDetectSettingInfo}) {
        const std::optional<bool> isStepSaved = (this->*step)();
        if (!isStepSaved) {
            if (guard.isWanted() && step != &WgtDetectInfo::updateDetectSettingInfo)
                reportFormerCamera(id); // the other steps can't be sent any more
            return;
        }
        isSaved &= *isStepSaved;
    }
    // Toasts cover each other, so this one must not follow the report of a failure.
    if (isSaved)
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
}

Drawing WgtDetectInfo::storedDrawing() const
{
    Drawing drawing = m_stored;
    OsdTextMap texts = QvDataCore::Instance()->getOsdTextMap();
    for (const OsdTextItem &label : texts[OSD_POSITIONED])
        drawing.floors.append({label.text, {label.x, label.y}, label.stored["id"].toInt()});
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
    return sendDetection(change);
}

std::optional<bool> WgtDetectInfo::updateFloorEditInfo()
{
    const char function[] = "WgtDetectInfo::updateFloorEditInfo";
    if (!canvas()->checkSize(function))
        return false;
    QvDataCore *const data = QvDataCore::Instance();
    const std::vector<OsdTextItem> former = data->getOsdTextMap()[OSD_POSITIONED];
    const std::vector<OsdTextItem> labels = editedLabels(former, canvas()->floors());
    if (areSame(labels, former))
        return true;

    data->exchangeOsdTexts(OSD_POSITIONED, labels);
    const std::optional<int> status = request([&] {
        return QvCore::Instance()->changeOSDTextInfo(m_strDeviceId, m_strDeviceToken, OSD_POSITIONED) ? 0 : -1;
    });
    if (!status)
        return {};
    if (status == 0)
        return true;
    data->exchangeOsdTexts(OSD_POSITIONED, former);
    ShowToast(ToastError, tr("Failed to modify. Please try again later"), this);
    Log::info(function, "_UpdateFloorEditInfo error");
    return false;
}

std::optional<bool> WgtDetectInfo::updateDetectEditInfo()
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
        if (!zone.isInside())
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

    const std::optional<int> status = request([&] { return sendDetection(change); });
    if (!status)
        return {};
    if (status != 0) {
        showSaveResult(false);
        Log::info(function, "UpdateDetectInfo error. ret  is {}", *status);
        return false;
    }
    m_stored = drawingOf(setting);
    return true;
}

std::optional<bool> WgtDetectInfo::updateDetectSettingInfo()
{
    AttributeRequest change(m_strDeviceId, m_strDeviceToken);
    change.addNumber(CANARY_DETECREGION_PRECISION, std::max(sensitivityLevel(), 1));
    change.addNumber(CANARY_DETECREGION_CONFIDENCE, m_confidence->text().toInt());
    const std::optional<int> status = request([&] { return change.send(); });
    if (!status)
        return {};
    if (status == 0)
        return true;
    Log::error("WgtDetectInfo::updateDetectSettingInfo", "{} UpdateJsonSettings error, ret is {}", __LINE__, *status);
    if (!m_supportsSensitivity && !m_confidence->isEnabled())
        return true; // nothing is lost
    showSaveResult(false);
    return false;
}
