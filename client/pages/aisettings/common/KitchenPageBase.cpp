/*
 * Lets the user draw, check and save one zone of four corners. storedDrawing() turns m_arrZones
 * into shapes, and setJxConfig() takes them back from the canvas, checks them, renews m_arrZones
 * and passes sendConfig() to request(). OnSave() turns the outcome into a message.
 */
#include "pages/aisettings/common/KitchenPageBase.h"

#include "pages/aisettings/common/ZoneCanvas.h"
#include "pages/aisettings/common/ZoneJson.h"
#include "widgets/FormParts.h"

#include <QFormLayout>
#include <QPushButton>

using form::named;

KitchenPageBase::KitchenPageBase(const char *name, const QString &title, QWidget *parent)
    : DetectionPage(name, "m_pWidgetBrightKitchenMenu", parent)
    , m_parameters(makeForm("m_pWgtParamSetting"))
    , m_drawButton(named<QPushButton>("m_pBtnAreaDraw", tr("检测区域绘制")))
{
    auto *deleteButton = named<QPushButton>("m_pBtnDeleteDraw", tr("删除"));
    addSwitch("m_pLabelBrightKitchen", title);
    addTab("m_pBtnDetectArea", tr("检测区域设置"), makeToolColumn("m_pWgtDetectArea", {m_drawButton, deleteButton}),
           ZoneTab);
    addTab("m_pBtnParamSetting", tr("参数设置"), m_parameters->parentWidget(), FormTab);

    connect(m_drawButton, &QPushButton::clicked, this, &KitchenPageBase::OnButtonClicked);
    connect(deleteButton, &QPushButton::clicked, this, &KitchenPageBase::OnButtonClicked);
    connect(addSaveRow(false), &QPushButton::clicked, this, &KitchenPageBase::OnSave);
}

std::optional<int> KitchenPageBase::setJxConfig()
{
    Zones zones;
    for (const DrawnShape &zone : canvas()->zones(AnyZone)) {
        // A triangle, or a corner beyond the snapshot, ends the save here, before m_arrZones is
        // replaced, so the zones last loaded or sent are kept and no request starts.
        if (!zone.isQuadrilateralInside())
            return InvalidZone;
        zones.append(zone.corners);
    }
    m_arrZones = zonesToJson(zones, AreaIds::Counted);
    return request([this] { return sendConfig(); });
}

void KitchenPageBase::OnButtonClicked()
{
    // Both tool buttons share this slot, so a sender other than the draw button, or none, means
    // deleting.
    if (sender() != m_drawButton) {
        deleteSelection();
    } else if (removeZonesToRedraw(AnyZone)) {
        canvas()->getScene()->clear();
        canvas()->startZone(DetectionZone, quadrilateralCorners);
    }
}

void KitchenPageBase::OnSave()
{
    // An empty result equals no status and also fails the second test, so the user sees no message
    // once the page has another camera.
    const std::optional<int> result = setJxConfig();
    if (result == InvalidZone)
        warnOfZonesBeyondPicture();
    else if (result)
        showSaveResult(result == Saved);
}

Drawing KitchenPageBase::storedDrawing() const
{
    return {zonesFromJson(m_arrZones)};
}
