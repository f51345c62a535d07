#pragma once

#include <Fennick/Export.h>

#include <QPointer>
#include <QWidget>

#include <memory>

namespace Ui {
class WgtPopupTopBottom;
}

namespace Fennick {

// The frame of small dialogs: title and close button above, "confirm" and "cancel" below, and in between a widget of
// the dialog's own. It only reports its buttons; what they do is up to whoever shows it.
class FENNICK_API WgtPopupTopBottom : public QWidget
{
    Q_OBJECT

public:
    explicit WgtPopupTopBottom(QWidget *parent = nullptr);
    ~WgtPopupTopBottom() override;

    // The place in which the centre widget is to be created.
    QWidget *getCenterParentWgt();
    QWidget *getCenterWgt();
    void setCenterWgt(QWidget *widget);

    void setWgtSize(QSize size);
    void setWgtTitleText(const QString &text);

signals:
    void signalClose();
    void signalCancel();
    void signalConfirm();

private:
    const std::unique_ptr<Ui::WgtPopupTopBottom> m_ui;
    QPointer<QWidget> m_centerWidget;
};

} // namespace Fennick
