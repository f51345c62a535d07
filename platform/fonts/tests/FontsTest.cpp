/*
 * Checks that prepare() leads old font names to the installed fonts, by laying out mixed text and
 * reading the fonts back from its glyph runs.
 */
#include <PlatformFonts/Fonts.h>

#include <QApplication>
#include <QRawFont>
#include <QTextLayout>

#include <gtest/gtest.h>

namespace {

// The fonts that a text is really drawn with.
std::string drawnWith(const QFont &font, const QString &text)
{
    QTextLayout layout(text, font);
    layout.beginLayout();
    layout.createLine();
    layout.endLayout();
    QStringList families;
    for (const QGlyphRun &run : layout.glyphRuns())
        families << run.rawFont().familyName().toLower();
    // Sorted, so that the result does not depend on which script comes first in the text.
    families.sort();
    return families.join(", ").toStdString();
}

} // namespace

TEST(Fonts, NamesOfStyleSheetsMeanAFontForEachScript)
{
    fonts::prepare();
    for (const QString name :
         {"Microsoft YaHei", "微软雅黑", "MicrosoftYaHei", "Microsoft JhengHei UI", "SimHei", "Arial"})
        EXPECT_EQ(drawnWith(QFont(name), "Store 门店"), "inter, noto sans cjk sc") << qPrintable(name);
    // A QFont without a name is the application's font, which prepare() has set.
    EXPECT_EQ(drawnWith(QFont(), "门店 3"), "inter, noto sans cjk sc");
}
