#pragma once

#include "widgets/frames/WgtPopup.h"

class PopupFollowFeature;
class WgtFollowMune;

// The page of the cameras that the user follows.
class WgtFollow : public QWidget
{
    Q_OBJECT

public:
    explicit WgtFollow(QWidget *parent = nullptr);

private:
    WgtPopup<PopupFollowFeature> *const m_pFollowFeaturePopup;
    WgtPopup<WgtFollowMune> *const m_pFollowMenuPopup;
};
