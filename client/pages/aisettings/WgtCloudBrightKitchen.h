#pragma once

#include "pages/aisettings/CloudKitchenConfig.h"
#include "pages/aisettings/common/KitchenPageBase.h"

#include <vector>

class QCheckBox;

// Kitchen hygiene detection that runs in the cloud. It saves nothing while a load is pending or after one has failed,
// since that would overwrite settings that the operator has not seen.
class WgtCloudBrightKitchen : public KitchenPageBase
{
    Q_OBJECT

public:
    explicit WgtCloudBrightKitchen(QWidget *parent = nullptr);

    // Waits in an event loop. Returns 0, or -1 if the page shows what it showed before.
    int loadCloudConfig();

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
