#pragma once

#include <QPixmap>
#include <QWidget>

enum JxContentMode {
    JxContentModeScaleToFill,
    JxContentModeScaleAspectFit,
    JxContentModeScaleAspectFill, // covers the view, and loses what sticks out
    JxContentModeTopLeft,         // this and the following crop without scaling
    JxContentModeTopRight,
    JxContentModeBottomLeft,
    JxContentModeBottomRight,
    JxContentModeCenter,
};

// Shows an image, scaled and cropped to the size that the view has when the image is set.
class JxImageView : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

public slots:
    void configImage(QPixmap map, JxContentMode model = JxContentModeScaleAspectFill);
    void clear();

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QPixmap m_image;
};
