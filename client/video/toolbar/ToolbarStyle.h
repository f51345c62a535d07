#pragma once

#include <QStringList>

namespace toolbar {

QString styleSheet();

// The rule that gives `selector` a border image from the toolbar's image folder, and another under the pointer.
// `image` is the file name without "_nor.svg".
QString iconButtonStyle(const QString &selector, const QString &image);

// The width of the widest of `texts` in the toolbar's font. Controls grow by it for long translations.
int textWidth(const QStringList &texts, int pixelSize);

} // namespace toolbar
