#pragma once

#include <QWidget>

class QFrame;

// The pop-up that zooms and focuses the lens of the current window's camera, if that is of the own family.
// It deletes itself when it closes.
class WgtFocusZoom : public QWidget
{
    Q_OBJECT

public:
    enum Ability { Zoom = 1, Focus = 2 };

    explicit WgtFocusZoom(QWidget *parent = nullptr);

    // All buttons are offered whatever the camera claims to support.
    void setAbility(int /*kind*/, bool /*supported*/) {}

private slots:
    void on_pbt_zoomstep_add_clicked();
    void on_pbt_zoomstep_sub_clicked();
    void on_pbt_focusstep_add_clicked();
    void on_pbt_focusstep_sub_clicked();
    void on_pbt_ResetFocusZoom_clicked();
};
