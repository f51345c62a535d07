/*
 * Shows a small card with the picture of a saved file, which it paints itself beneath its child
 * widgets. showWithTimer() starts two timers: one retries loadThumbnail() until the picture is
 * there or a second has passed, the other hides the card. Paths have to be set before that call.
 */
#include "WgtAlreadySave.h"

#include "globals/OutsideImage.h"
#include "globals/ScreenPixels.h"
#include "widgets/FormParts.h"

#include <QPainter>
#include <QPushButton>

namespace {

constexpr auto styles = R"(
QLabel#lab_Desc { color: #FFFFFF; }
QWidget#wgt_Transparent { background: #40000000; }
QPushButton#pBtn_Close {
    margin: 3px; border: none; border-radius: 10px; background: #CCFFFFFF; image: url(:/Orvane/Assets/Image/ico_close.png);
}
QPushButton#pBtn_Close:hover { background: white; })";

} // namespace

WgtAlreadySave::WgtAlreadySave(QWidget *parent)
    : QLabel(parent, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus), SavedFileNotice(this)
{
    setObjectName("WgtAlreadySave");
    setFixedSize(240, 150);
    setScaledContents(true);
    setStyleSheet(styles);

    auto *closeButton = form::named<QPushButton>("pBtn_Close");
    closeButton->setFixedSize(26, 26);
    closeButton->setCursor(Qt::PointingHandCursor);
    connect(closeButton, &QPushButton::clicked, this, &QWidget::hide);

    auto *strip = form::named<QWidget>("wgt_Transparent");
    strip->setFixedHeight(37);
    auto *row = form::row(strip, 0, {13, 0, 13, 0});
    row->addWidget(form::named<QLabel>("lab_Desc", tr("Saved successfully")));
    row->addWidget(makeOpenButton(tr("Open")));

    // Leaves a frame 2 pixels wide, which paintEvent() fills with white; the picture gets the
    // inner 236 by 146.
    setContentsMargins(2, 2, 2, 2);
    auto *column = form::column(this);
    column->addWidget(closeButton, 0, Qt::AlignRight);
    column->addStretch();
    column->addWidget(strip);

    m_loadTimer.setInterval(50);
    connect(&m_loadTimer, &QTimer::timeout, this, &WgtAlreadySave::loadThumbnail);
}

void WgtAlreadySave::showWithTimer()
{
    // Hiding a visible card runs hideEvent(), which stops the load timer, so this must come before
    // the start below.
    hide();
    m_loadDeadline.setRemainingTime(1000);
    m_loadTimer.start();
    loadThumbnail();
    show();
    m_hideTimer.start();
}

// QPixmap's own loading would keep every snapshot in the pixmap cache.
void WgtAlreadySave::loadThumbnail()
{
    // A recording that went on in a new file may have no thumbnail.
    QImage image = m_thumbnailPath.isEmpty() ? QImage() : outsideImage::read(m_thumbnailPath);
    // Fills the card and lets the excess be clipped: 1920 by 1080 becomes about 260 by 146.
    // Narrower pictures are not enlarged.
    if (image.width() > contentsRect().width())
        image = scaledForScreen(image, contentsRect().size(), Qt::KeepAspectRatioByExpanding);
    m_thumbnail = QPixmap::fromImage(image);
    if (!m_thumbnail.isNull() || m_loadDeadline.hasExpired())
        m_loadTimer.stop();
    update();
}

void WgtAlreadySave::paintEvent(QPaintEvent *event)
{
    {
        // The block ends this painter before QLabel paints, since a widget can have only one
        // active painter at a time.
        QPainter painter(this);
        painter.fillRect(rect(), Qt::white);
        painter.setClipRect(contentsRect());
        const QPixmap picture = m_thumbnail.isNull() ? QPixmap(":/Orvane/Assets/Image/ico_log_tp.png") : m_thumbnail;
        // Negative for a picture larger than the card: 240 - 260 = -20 puts it at x = -10, which
        // cuts both sides equally.
        const QSize spare = size() - sizeInUnits(picture);
        painter.drawPixmap(spare.width() / 2, spare.height() / 2, picture);
    }
    QLabel::paintEvent(event);
}

void WgtAlreadySave::hideEvent(QHideEvent *event)
{
    QLabel::hideEvent(event);
    m_loadTimer.stop();
    setPixmap({});
}
