#pragma once

#include <Fennick/WindowDrag.h>

#include <QDialog>

class QLabel;
class QProgressBar;

// Shown while the main window is built. It follows QvDataCore::signalLoginProgress and hides itself at 100.
class WgtLoadingProgress : public QDialog
{
    Q_OBJECT

public:
    explicit WgtLoadingProgress(QWidget *parent = nullptr);

public slots:
    void slotSetProgress(double nProgress);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;

private:
    void showStage();

    QLabel *const m_image;
    QProgressBar *const m_bar;
    Fennick::WindowDrag m_drag;
    int m_reportCount = 0;
};
