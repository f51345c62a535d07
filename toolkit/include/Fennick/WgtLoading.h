#pragma once

#include <Fennick/Export.h>

#include <QDialog>

#include <memory>

class QMovie;

namespace Ui {
class WgtLoading;
}

namespace Fennick {

// Lies over a page while a request runs: a spinner and a line of text on a dark panel.
class FENNICK_API WgtLoading : public QDialog
{
    Q_OBJECT

public:
    explicit WgtLoading(QWidget *parent = nullptr);
    ~WgtLoading() override;

    // An empty text changes nothing.
    void SetTextInfo(QString text);

signals:
    void signalClose();

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    const std::unique_ptr<Ui::WgtLoading> m_ui;
    const std::shared_ptr<QMovie> m_spinner;
};

} // namespace Fennick
