#include "pages/devicesettings/SettingsParts.h"

#include "pages/devicesettings/MgrPcSetting.h"
#include "restmgr/RequestGuard.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"
#include "widgets/notices/CommonUi.h"

#include <QComboBox>
#include <QGraphicsDropShadowEffect>
#include <QListView>
#include <QMovie>
#include <QPushButton>

namespace settingsParts {

TitleBar titleBar(const QString &title, int height, int closeSize)
{
    const TitleBar bar = {form::named<QFrame>("fm_Title"), form::named<QLabel>("lab_Title", title),
                          form::named<CloseButton>("pBtn_Close")};
    bar.frame->setFixedHeight(height);
    bar.close->setFixedSize(closeSize, closeSize);
    bar.close->setFocusPolicy(Qt::NoFocus);
    bar.close->setCursor(Qt::PointingHandCursor);
    bar.close->setStyleSheet("QPushButton { border-image: url(:/Orvane/Assets/Image/ico_close.png); }"
                             "QPushButton:hover { border-image: url(:/Orvane/Assets/Image/ico_close_hover.png); }");
    QHBoxLayout *const row = form::row(bar.frame, 0, {20, 0, 12, 0});
    row->addWidget(bar.title, 1);
    row->addWidget(bar.close);
    return bar;
}

QLabel *valueLabel(const char *name)
{
    auto *const label = form::named<QLabel>(name);
    label->setTextFormat(Qt::PlainText);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse);
    return label;
}

QPushButton *linkButton(const char *name, const QString &text)
{
    auto *const button = form::named<QPushButton>(name, text);
    button->setCursor(Qt::PointingHandCursor);
    button->setStyleSheet("QPushButton { border: none; background: transparent; color: #26A5FF; padding: 3px 8px; }"
                          "QPushButton:pressed { border: 1px solid gray; border-radius: 4px; color: gray; }"
                          "QPushButton:disabled { color: #ADB9C7; }");
    return button;
}

QComboBox *comboBox(const char *name)
{
    auto *const box = form::named<QComboBox>(name);
    box->setView(new QListView);
    box->view()->setStyleSheet("font-size: 14px;");
    QWidget *const popup = box->view()->parentWidget();
    popup->setContentsMargins(0, 0, 0, 0);
    popup->setWindowFlag(Qt::NoDropShadowWindowHint);
    popup->setStyleSheet("border-color:#e0e0e0;");
    return box;
}

Spinner::Spinner(const QString &animation)
{
    setMovie(new QMovie(animation, {}, this));
}

void Spinner::showEvent(QShowEvent *)
{
    movie()->start();
}

void Spinner::hideEvent(QHideEvent *)
{
    movie()->stop();
}

void addShadow(QWidget *widget)
{
    auto *const shadow = new QGraphicsDropShadowEffect(widget);
    shadow->setOffset(0, 0);
    shadow->setColor(QColor(0, 0, 0, 100));
    shadow->setBlurRadius(9);
    widget->setGraphicsEffect(shadow);
}

bool confirmForCurrentDevice(const QString &title, const QString &question, QWidget *parent)
{
    const RequestGuard guard(parent);
    const std::string deviceId = MgrPcSetting::Instance()->getDeviceId();
    return ShowMessageBox(MessageWarning, title, question, parent) == MessageConfirmed && guard.isWanted() &&
           MgrPcSetting::Instance()->getDeviceId() == deviceId;
}

} // namespace settingsParts
