/*
 * Shows one line of mixed Latin and Chinese text for each font family, so that missing glyphs and
 * odd substitutes stand out. The tour then types mixed text into a line edit and reads it back.
 */
#include "support/TestCase.h"

#include <QDialogButtonBox>
#include <QLabel>
#include <QLineEdit>
#include <QVBoxLayout>

#include <gtest/gtest.h>

namespace {

// The font names that the client's style sheets use, each with both scripts beside each other.
class FontSample : public QWidget
{
public:
    FontSample()
    {
        setWindowTitle("Fonts");
        auto *layout = new QVBoxLayout(this);
        for (const QString family : {"Microsoft YaHei", "微软雅黑", "MicrosoftYaHei", "Microsoft YaHei UI",
                                     "Microsoft YaHei Regular", "Microsoft JhengHei UI", "SimHei", "Arial"}) {
            // Each label begins with the family it asks for, so that a badly drawn line can be
            // told by name.
            auto *label = new QLabel(family + ": 12 cameras online, 门店 3 号 · 录像直播 · 骨与今令, Ålesund 08:15");
            // The quotes keep family names with spaces together in the style sheet.
            label->setStyleSheet("font-size: 14px; font-family: \"" + family + "\";");
            layout->addWidget(label);
        }
        auto *line = new QLineEdit;
        // The tour finds the widget by this name.
        line->setObjectName("line");
        layout->addWidget(line);
        auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
        layout->addWidget(buttons);
    }
};

void readAndType(tour::User &user)
{
    user.step("the samples can be read");
    user.waitFor("line");

    user.step("text is typed");
    user.click("line");
    user.type("Shop 3: Tür & 门店");
    const auto text = [](QLineEdit &line) { return line.text(); };
    EXPECT_EQ(user.withWidget<QLineEdit>("line", text), "Shop 3: Tür & 门店");
}

} // namespace

static const tour::TestCase fonts(
    "Fonts", [] { return new FontSample; }, readAndType);
