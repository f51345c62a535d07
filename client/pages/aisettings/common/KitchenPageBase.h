#pragma once

#include "pages/aisettings/common/DetectionPage.h"

#include <QJsonArray>

// What the kitchen hygiene pages of the camera and of the cloud share: one zone of four corners, and a tab of
// parameters.
class KitchenPageBase : public DetectionPage
{
    Q_OBJECT

public:
    enum SaveResult { Saved = 0, InvalidZone = -2 };

    // Shows the stored state, and sends nothing.
    void setSwitchOn(bool on) { showSwitch(on); }

    // Sends all settings. Returns a SaveResult or the status of the failed request; nothing if the page has meanwhile
    // been given another camera.
    std::optional<int> setJxConfig();

public slots:
    void OnButtonClicked();
    void OnSave();

protected:
    enum Tab { AreaTab, ParameterTab };

    KitchenPageBase(const char *name, const QString &title, QWidget *parent);

    // Sends the switch, the parameters and m_arrZones; see request().
    virtual int sendConfig() = 0;

    Drawing storedDrawing() const override;

    QFormLayout *const m_parameters;
    QJsonArray m_arrZones; // as last loaded or sent, even if the request failed

private:
    QPushButton *const m_drawButton;
};
