#include <Fennick/QvToolKit.h>

#include <QAbstractButton>
#include <QGuiApplication>
#include <QRegularExpression>
#include <QScreen>

namespace Fennick {
namespace {

QSize scaled(const QSize &size)
{
    return {QvToolKit::dynamicPixelUI(size.width()), QvToolKit::dynamicPixelUI(size.height())};
}

QPoint scaled(const QPoint &point)
{
    return {QvToolKit::dynamicPixelUI(point.x()), QvToolKit::dynamicPixelUI(point.y())};
}

// Values that would vanish keep their size. Names that merely contain something like "24px" are no values.
QString scaledStyleSheet(const QString &styleSheet)
{
    static const QRegularExpression pixels(QStringLiteral(R"((?<![\w.#])\d+(?=px(?![\w.])))"));
    QString result;
    int copied = 0;
    for (auto matches = pixels.globalMatch(styleSheet); matches.hasNext();) {
        const auto match = matches.next();
        const int value = QvToolKit::dynamicPixelUI(match.captured().toInt());
        result += styleSheet.midRef(copied, match.capturedStart() - copied);
        result += value < 1 ? match.captured() : QString::number(value);
        copied = match.capturedEnd();
    }
    return result + styleSheet.midRef(copied);
}

} // namespace

double QvToolKit::getDpiRate()
{
    const auto screens = QGuiApplication::screens();
    return screens.isEmpty() ? 0.0 : screens.first()->logicalDotsPerInch() / 96;
}

int QvToolKit::dynamicPixelUI(int value)
{
    return static_cast<int>(value * getDpiRate());
}

void QvToolKit::resetByHighDpiScaling(QWidget *widget)
{
    const double rate = getDpiRate();
    if (rate == 1)
        return;

    widget->resize(scaled(widget->size()));
    for (QWidget *child : widget->findChildren<QWidget *>()) {
        child->move(scaled(child->pos()));
        child->resize(scaled(child->size()));
        if (!child->styleSheet().isEmpty())
            child->setStyleSheet(scaledStyleSheet(child->styleSheet()));
    }
    for (QAbstractButton *button : widget->findChildren<QAbstractButton *>())
        button->setIconSize(button->iconSize() * rate);
}

} // namespace Fennick
