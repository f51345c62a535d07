#include <Fennick/WgtLoading.h>

#include "ui_WgtLoading.h"

#include <QMovie>

namespace Fennick {
namespace {

// All overlays turn in step; the last one that closes ends the animation.
std::shared_ptr<QMovie> sharedSpinner()
{
    static std::weak_ptr<QMovie> shared;
    auto spinner = shared.lock();
    if (!spinner) {
        spinner = std::make_shared<QMovie>(":/Fennick/Assert/Image/ico_waiting_transpraent.gif");
        shared = spinner;
    }
    return spinner;
}

} // namespace

WgtLoading::WgtLoading(QWidget *parent)
    : QDialog(parent), m_ui(std::make_unique<Ui::WgtLoading>()), m_spinner(sharedSpinner())
{
    m_ui->setupUi(this);
    setWindowFlag(Qt::FramelessWindowHint);
    setAttribute(Qt::WA_TranslucentBackground);
    m_ui->lab_Waiting->setMovie(m_spinner.get());
    m_spinner->start();
    m_ui->lab_PleaseWait->setText(tr("Data loading..."));
}

WgtLoading::~WgtLoading() = default;

void WgtLoading::SetTextInfo(QString text)
{
    if (!text.isEmpty())
        m_ui->lab_PleaseWait->setText(text);
}

// A dialog would place its size grip here; an overlay has none.
void WgtLoading::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
}

} // namespace Fennick
