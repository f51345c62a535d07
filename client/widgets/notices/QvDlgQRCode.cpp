/*
 * Draws a text as a QR code and shows it above two lines of instructions. setQRCode() hands the
 * text to createQRPixmap(), which encodes it, paints one pixel per module and enlarges the result
 * for the screen. The close button only emits signalClose, so the owner decides what happens to
 * the widget.
 */
#include "widgets/notices/QvDlgQRCode.h"

#include "widgets/FormParts.h"

#include <QApplication>
#include <QLabel>
#include <QPushButton>

#include <qrencode.h>

namespace {

constexpr int codeSize = 250;

constexpr auto styles = R"(
QFrame#QvDlgQRCode { background:#FFFFFF; }
QLabel { font:14px; color:#666666; }
QPushButton#pBtn_Close { border-image:url(:/Orvane/Assets/Image/ico_close.png); }
QPushButton#pBtn_Close:hover { border-image:url(:/Orvane/Assets/Image/ico_close_hover.png); })";

} // namespace

QvDlgQRCode::QvDlgQRCode(QWidget *parent)
    : QFrame(parent), m_title(form::named<QWidget>("wgt_Title")), m_code(form::named<QLabel>("lab_QRCode"))
{
    setObjectName("QvDlgQRCode");
    setFixedSize(452, 411);
    setStyleSheet(styles);

    auto *close = form::named<QPushButton>("pBtn_Close");
    close->setFixedSize(26, 26);
    connect(close, &QPushButton::clicked, this, &QvDlgQRCode::signalClose);
    form::row(m_title, 0, {1, 10, 10, 0})->addWidget(close, 0, Qt::AlignRight);
    m_code->setFixedSize(codeSize, codeSize);

    auto *column = form::column(this, 4);
    column->addWidget(m_title);
    column->addStretch(1);
    column->addWidget(m_code, 0, Qt::AlignHCenter);
    column->addSpacing(20);
    column->addWidget(form::named<QLabel>("label", tr("Please align the QR code to the camera")), 0, Qt::AlignHCenter);
    column->addWidget(form::named<QLabel>("label_2", tr("The connection takes about 1 to 2 minutes,please wait")), 0,
                      Qt::AlignHCenter);
    column->addStretch(2);
}

void QvDlgQRCode::setQRCode(QString text)
{
    // If no code could be made, the null pixmap leaves the label empty.
    m_code->setPixmap(createQRPixmap(text));
}

QPixmap QvDlgQRCode::createQRPixmap(QString text)
{
    if (text.isEmpty())
        return {};
    // Version 2 is the least size; the library takes a larger one when the text needs it. The last
    // argument keeps upper and lower case apart. The deleter is QRcode_free, as the library
    // allocates the result.
    const std::unique_ptr<QRcode, void (*)(QRcode *)> code(
        QRcode_encodeString(text.toUtf8().constData(), 2, QR_ECLEVEL_L, QR_MODE_8, 1), QRcode_free);
    if (!code)
        return {};

    // One pixel per module, with index 0 white and index 1 black.
    QImage image(code->width, code->width, QImage::Format_Indexed8);
    image.setColorTable({0xFFFFFFFF, 0xFF000000});
    for (int y = 0; y < code->width; ++y)
        for (int x = 0; x < code->width; ++x)
            image.setPixel(x, y, code->data[y * code->width + x] & 1);
    // Scaled to device pixels for a sharp image: at a ratio of 1.5 it is 375 pixels wide. The
    // default fast scaling adds no grey edges.
    image = image.scaledToWidth(int(codeSize * qApp->devicePixelRatio()));
    // Makes the label treat those 375 pixels as 250 logical ones, its own size.
    image.setDevicePixelRatio(qApp->devicePixelRatio());
    return QPixmap::fromImage(image);
}
