#pragma once

#include <Fennick/Export.h>

#include <QWidget>

#include <memory>

namespace Ui {
class WgtZoomCtrl;
}

namespace Fennick {

// A slider between a minus and a plus, which move it by a page. Its limits and value lie between 0 and 100; others are
// ignored.
class FENNICK_API WgtZoomCtrl : public QWidget
{
    Q_OBJECT

public:
    explicit WgtZoomCtrl(QWidget *parent = nullptr);
    ~WgtZoomCtrl() override;

    void setSliderMax(int value);
    void setSliderMin(int value);
    void setSliderPageStep(int value);
    void setValue(int value);

    // Shows a value; changes are reported from then on.
    void setZoomEnable(int value);

signals:
    void signalZoomChange(int nZoom);
    void signalMute(bool bMute, int nZoom);

public slots:
    void slotZoomChange(int nZoom);

protected:
    void mousePressEvent(QMouseEvent *event) override;

private:
    void showZoomTip(int zoom);

    const std::unique_ptr<Ui::WgtZoomCtrl> m_ui;
};

} // namespace Fennick
