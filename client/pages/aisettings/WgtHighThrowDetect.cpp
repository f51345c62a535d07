/*
 * Shows a camera's settings for thrown objects and sends the edited ones back as one JSON section.
 * m_config is the page's copy of what is stored: setConfig() fills it, refreshPicture() shows it,
 * and a save or a switch changes it only after status 0. Sensitivity is a number from 0 to 100 in
 * the section but a level on the page, so it is converted in both directions.
 */
#include "pages/aisettings/WgtHighThrowDetect.h"

#include "pages/aisettings/common/ZoneCanvas.h"
#include "pages/aisettings/common/ZoneJson.h"
#include "widgets/notices/CommonUi.h"

#include <QLineEdit>
#include <QPushButton>

namespace {

constexpr int sensitivityStep = 20;
constexpr int middleLevel = 3;
constexpr int highestLevel = 5;

// Each level covers 20 values: 0 to 19 is level 1, and 45 gives 45 / 20 + 1 = 3. A value of 100
// would give 6, hence the cap at 5. Values outside 0 to 100 show the middle level.
int levelOf(int sensitivity)
{
    if (sensitivity < 0 || sensitivity > 100)
        return middleLevel;
    return std::min(sensitivity / sensitivityStep + 1, highestLevel);
}

// Returns the lowest value of the level, so 4 becomes 60, which levelOf() turns back into 4. Level
// 0 is treated as the middle one and gives 40. A stored 45 is therefore saved as 40.
int sensitivityOf(int level)
{
    return ((level == 0 ? middleLevel : level) - 1) * sensitivityStep;
}

Zones cornersOf(const std::vector<HighThrowZone> &stored)
{
    Zones zones;
    for (const HighThrowZone &zone : stored) {
        QPolygon corners;
        for (const HighThrowPoint &point : zone.points)
            corners << QPoint(point.x, point.y);
        zones.append(corners);
    }
    return zones;
}

// Leaves out shapes that are not inside the picture. Callers compare the sizes before and after to
// learn whether any were dropped.
Zones thoseInside(const QVector<DrawnShape> &shapes)
{
    Zones zones;
    for (const DrawnShape &shape : shapes) {
        if (shape.isInside())
            zones.append(shape.corners);
    }
    return zones;
}

// Each label becomes a horizontal line from its position to the right end of the device range. The
// ids count from 0, because the size is read before the append: a second label at (10, 30) gets id
// 1 and a line from (10, 30) to (deviceRange, 30).
QJsonArray floorsToJson(const QVector<FloorLabel> &labels)
{
    QJsonArray floors;
    for (const FloorLabel &label : labels) {
        const QPoint start = label.position;
        const QJsonObject line{{"A_x", start.x()}, {"A_y", start.y()}, {"B_x", deviceRange}, {"B_y", start.y()}};
        floors.append(QJsonObject{{"floor_id", floors.size()}, {"detail", label.text}, {"floor_line", line}});
    }
    return floors;
}

int sendSection(const QString &deviceId, const QJsonObject &section)
{
    return sendDocumentSection(deviceId, "AI", "parabolic_aerial_detection", section);
}

} // namespace

WgtHighThrowDetect::WgtHighThrowDetect(QWidget *parent)
    : ThrownObjectPageBase("WgtHighThrowDetect", tr("layer"), parent)
{
}

bool WgtHighThrowDetect::setLimits(const HighThrowLimits &limits)
{
    m_limits = limits;
    return true;
}

bool WgtHighThrowDetect::setConfig(const HighThrowConfig &config)
{
    m_config = config;
    refreshPicture();
    return true;
}

void WgtHighThrowDetect::refreshPicture()
{
    showSwitch(m_config.on);
    showSensitivityLevel(levelOf(m_config.sensitivity));
    ThrownObjectPageBase::refreshPicture();
}

void WgtHighThrowDetect::OnSave()
{
    const QVector<DrawnShape> drawnZones = canvas()->zones(DetectionZone), drawnShields = canvas()->zones(ShieldZone);
    const Zones zones = thoseInside(drawnZones), shields = thoseInside(drawnShields);
    // One detection zone beyond the picture stops the whole save before anything is sent. Shields
    // beyond it are merely left out of the section, and the operator is told after the save.
    if (zones.size() != drawnZones.size()) {
        warnOfZonesBeyondPicture();
        return;
    }
    const QJsonObject section{{"on", isSwitchOn()},
                              {"sensitivity", sensitivityOf(sensitivityLevel())},
                              {"floor_configuration", floorsToJson(canvas()->floors())},
                              {"detect_zone", zonesToJson(zones, AreaIds::Counted)},
                              {"shield_zone", zonesToJson(shields, AreaIds::Counted)}};
    const std::optional<int> status = request([&] { return sendSection(deviceId(), section); });
    if (!status)
        return;
    // Parsed from the section just sent, so the next refresh draws what was saved, without the
    // shields that were left out.
    if (status == 0)
        m_config = HighThrowConfig::fromSection(section);
    if (status == 0 && shields.size() != drawnShields.size())
        ShowToast(ToastWarning, tr("Shielding area out of bounds"), this);
    else
        showSaveResult(status == 0);
}

// Selecting must not rename a label that was written in another language.
void WgtHighThrowDetect::OnItemTextSelected(QGraphicsItem *item)
{
    const QSignalBlocker blocker(m_floorNumber);
    ThrownObjectPageBase::OnItemTextSelected(item);
}

void WgtHighThrowDetect::resetSettings()
{
    ThrownObjectPageBase::resetSettings();
    m_limits = {};
    m_config = {};
}

Drawing WgtHighThrowDetect::storedDrawing() const
{
    Drawing drawing{cornersOf(m_config.detectZones), cornersOf(m_config.shieldZones)};
    for (const HighThrowFloor &floor : m_config.floors)
        drawing.floors.append({QString::fromStdString(floor.detail), {floor.ax, floor.ay}});
    return drawing;
}

void WgtHighThrowDetect::switchFunction(bool on)
{
    // Copied before the request, since the page may show another camera by the time the answer
    // arrives.
    const QString id = deviceId();
    if (requestAnnouncedSwitch(on, id, [&] { return sendSection(id, {{"on", on}}); }))
        m_config.on = on;
}

void WgtHighThrowDetect::drawDetectionZone()
{
    drawZone(DetectionZone, m_limits.maxDetectZones, m_limits.maxDetectZonePoints,
             tr("A maximum of %1 detection zones can be set"));
}

void WgtHighThrowDetect::drawShieldZone()
{
    drawZone(ShieldZone, m_limits.maxShieldZones, m_limits.maxShieldZonePoints,
             tr("A maximum of %1 shield zones can be set"));
}

void WgtHighThrowDetect::drawZone(ZoneType type, int maxZones, int maxCorners, const QString &refusal)
{
    // Clears the selection before a new zone is begun or refused. The limit counts the items of
    // this type already on the scene, so with a maximum of 4 the fifth is refused.
    canvas()->getScene()->setSelected(false);
    if (canvas()->getScene()->getAllDetectItems(type).size() >= maxZones)
        ShowErrorTip(refusal.arg(maxZones), this);
    else
        canvas()->startZone(type, maxCorners);
}
