#pragma once

#include <Fennick/WgtAdaptiveTool.h>

class QFrame;

// The pop-up bar that borrows the toolbar's controls for which there is no room.
class WgtVideoControlSub : public QWidget
{
    Q_OBJECT

public:
    explicit WgtVideoControlSub(QWidget *parent = nullptr);

    void setControlList(QList<Fennick::WgtAdaptiveTool::Entry> controls);

signals:
    // The bar has been hidden, so the toolbar has to take its controls back.
    void signalRecoveryControl();

protected:
    void hideEvent(QHideEvent *event) override;

private:
    QFrame *m_frame;
};
