#include <PlatformFonts/Fonts.h>

#include <QApplication>
#include <QFont>

namespace fonts {

void prepare()
{
    // The Latin font comes first. Without the Chinese one by name, Chinese text may come out in Japanese forms.
    const QStringList ours{"Inter", "Noto Sans CJK SC"};
    for (const char *name : {"Microsoft YaHei", "Microsoft YaHei UI", "Microsoft YaHei Regular", "MicrosoftYaHei",
                             "微软雅黑", "Microsoft JhengHei UI", "SimHei", "Arial"})
        QFont::insertSubstitutions(QString::fromUtf8(name), ours);

    // Windows are laid out in pixels for this size, whatever the desktop's own font is.
    QFont font("Microsoft YaHei");
    font.setPixelSize(12);
    QApplication::setFont(font);
}

} // namespace fonts
