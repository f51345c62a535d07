#pragma once

#include "pages/aisettings/CloudKitchenConfig.h"
#include "pages/aisettings/common/KitchenPageBase.h"

#include <vector>

class QCheckBox;

// Kitchen hygiene detection that runs in the cloud. It saves nothing after a load has failed, since that would
// overwrite settings that the operator has not seen.
class WgtCloudBrightKitchen : public KitchenPageBase
{
    Q_OBJECT

public:
    explicit WgtCloudBrightKitchen(QWidget *parent = nullptr);

    // Nothing when it could not be loaded: then the page stays as it is, and refuses to save.
    void showCloudConfig(const std::optional<QJsonObject> &stored);

private:
    using Flag = bool CloudKitchenConfig::*;
    struct Option
    {
        Flag flag;
        const char *name;
        QString text;
    };

    void addOptions(QLabel *label, const std::vector<Option> &options);
    void applyCloudConfig(const CloudKitchenConfig &config);
    QString macId() const;

    void resetSettings() override;
    void switchFunction(bool on) override;
    int sendConfig() override;

    std::vector<std::pair<Flag, QCheckBox *>> m_boxes;
    bool m_isLoadMissing = false;
};
