#pragma once

#include "video/toolbar/popups/ChoiceList.h"

// Chooses among the qualities that the current live window's stream supports.
class WgtSelectVideoQuality : public ChoiceList
{
    Q_OBJECT

public:
    explicit WgtSelectVideoQuality(QWidget *parent = nullptr);

    void setVideoQuality(int quality);
    void updateSupportQuality();

public slots:
    void onCurrentVideoIndexChange(int /*aPreVideoIndex*/, int /*aCurVideoIndex*/) { updateSupportQuality(); }
    void m_isSupport4K(bool isSupport) { setOffered(VIDEO_QUALITY_UC, isSupport); }

signals:
    void signalSwitchVideoQuality(VIDEO_QUALITY aVideoQuality);
};
