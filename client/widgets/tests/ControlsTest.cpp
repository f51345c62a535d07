/*
 * Tests the small controls by what a user would see or cause: texts of buttons, colours of grabbed
 * pixels, signals, and events sent to the widgets. Most pictures come from grab(), which renders a
 * widget without needing it on the screen. Where a control may react late, the test polls with
 * qWaitFor() instead of checking once. The helpers above the tests read a page navigator, pick one
 * pixel, and stand in for an input method.
 */
#include "widgets/controls/CloseButton.h"
#include "widgets/controls/EmptyList.h"
#include "widgets/controls/JxImageView.h"
#include "widgets/controls/JxPageNavigator.h"
#include "widgets/controls/NoFocusDelegate.h"
#include "widgets/controls/QShawdeWidget.h"
#include "widgets/controls/SwitchButton.h"
#include "widgets/frames/DialogCard.h"
#include "widgets/notices/QvDlgQRCode.h"
#include "widgets/theme/ClientStyle.h"
#include "widgets/theme/PngIconEngine.h"

#include <QButtonGroup>
#include <QClipboard>
#include <QComboBox>
#include <QHBoxLayout>
#include <QIntValidator>
#include <QLineEdit>
#include <QPainter>
#include <QProcess>
#include <QPushButton>
#include <QSignalSpy>
#include <QStandardItemModel>
#include <QStringListModel>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

#include <private/qinputmethod_p.h>
#include <qpa/qplatforminputcontext.h>

namespace {

std::string shownPages(const JxPageNavigator &pager)
{
    QStringList texts;
    // The pager is never shown, so isVisible() would be false for all its buttons; isHidden()
    // tells which ones it has hidden itself. The gaps are buttons of the group as well, which is
    // how "..." gets into the text.
    for (const QAbstractButton *button : pager.findChild<QButtonGroup *>()->buttons())
        if (!button->isHidden())
            texts << (button->property("currentPage") == "true" ? '[' + button->text() + ']' : button->text());
    return texts.join(' ').toStdString();
}

QColor colorAt(QWidget &widget, int x, int y)
{
    return widget.grab().toImage().pixelColor(x, y);
}

// An input method in which the user has composed a word, but not ended it.
struct Composition : QPlatformInputContext
{
    // Qt asks testContext before the platform's own input context. The destructor has to take it
    // back, or Qt would keep a pointer to a dead object.
    Composition() { QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = this; }
    ~Composition() override { QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = nullptr; }

    bool isValid() const override { return true; }
    // Delivers the word to whatever has the focus at that moment, so it reaches the field only if
    // the commit comes before the focus moves on.
    void commit() override
    {
        QInputMethodEvent event;
        event.setCommitString("word");
        QCoreApplication::sendEvent(QGuiApplication::focusObject(), &event);
    }
};

} // namespace

TEST(PageNavigator, KeepsBothEndsAndTheNeighboursInReach)
{
    // The cases sit on the limits of the layout. Of 20 pages, page 4 is still shown with the first
    // six in a row, and page 17 is the first shown with the last six. Pages 10 and 16 have two
    // neighbours on each side and a gap at both ends.
    const std::tuple<int, int, const char *> cases[] = {
        {0, 1, "[1]"},
        {3, 2, "1 [2] 3"},
        {5, 5, "1 2 3 4 [5]"},
        {6, 6, "1 ... 2 3 4 5 [6]"},
        {7, 1, "[1] 2 3 4 5 6 ... 7"},
        {20, 4, "1 2 3 [4] 5 6 ... 20"},
        {20, 10, "1 ... 8 9 [10] 11 12 ... 20"},
        {20, 16, "1 ... 14 15 [16] 17 18 ... 20"},
        {20, 17, "1 ... 15 16 [17] 18 19 20"},
        {20, 20, "1 ... 15 16 17 18 19 [20]"},
    };
    JxPageNavigator pager;
    for (const auto &[count, page, shown] : cases) {
        pager.setMaxPage(count, page);
        EXPECT_EQ(shownPages(pager), shown);
    }
}

TEST(PageNavigator, AnnouncesOnlyRealChanges)
{
    JxPageNavigator pager;
    std::vector<int> announced;
    QObject::connect(&pager, &JxPageNavigator::signalpageNavigatorChanged,
                     [&](int page) { announced.push_back(page); });
    const auto *buttons = pager.findChild<QButtonGroup *>();
    const auto click = [&](const char *name) { pager.findChild<QPushButton *>(name)->click(); };

    // Choosing page 5 from code is not announced, as 5 is missing from the expected list. The two
    // clicks that follow end on page 1, where pBtn_left has nowhere to go.
    pager.setMaxPage(20, 5);
    buttons->button(2)->click();
    buttons->button(1)->click();
    click("pBtn_left");
    // Page 21 of 20 is refused without a signal, then 16 is accepted.
    for (const char *typed : {"21", "16"}) {
        pager.findChild<QLineEdit *>()->setText(typed);
        click("pBtn_goto");
    }
    // The number is the button's id in the group, not a page: from page 16 this one leads to page
    // 20, so pBtn_right then has nothing to announce.
    buttons->button(8)->click();
    click("pBtn_right");
    EXPECT_EQ(announced, (std::vector{1, 16, 20}));
}

TEST(SwitchButton, ShowsItsStateWhenASlotSetsItBack)
{
    SwitchButton button;
    button.resize(60, 24);
    button.setSliderColor(Qt::red, Qt::green);
    button.show();
    QTest::mouseClick(&button, Qt::LeftButton);
    // The point lies near the right end of the 60 pixel wide button, which takes the second slider
    // colour once it is on.
    EXPECT_TRUE(QTest::qWaitFor([&] { return colorAt(button, 55, 12) == Qt::green; }));

    // Connected only now, so that the first click could switch the button on undisturbed. The next
    // click switches it off, and the slot turns it on again from within the signal.
    QObject::connect(&button, &SwitchButton::checkedChanged, [&] { button.setChecked(true); });
    QTest::mouseClick(&button, Qt::LeftButton);
    EXPECT_TRUE(button.isChecked());
    // The expected result is a timeout: for 50 ms no other colour may appear at that point.
    EXPECT_FALSE(QTest::qWaitFor([&] { return colorAt(button, 55, 12) != Qt::green; }, 50));
}

TEST(ImageView, CoversOrCropsByItsMode)
{
    QPixmap image(100, 400);
    image.fill(Qt::red);
    // The temporary painter ends with this statement, so the pixmap is free again before the view
    // uses it.
    QPainter(&image).fillRect(0, 200, 100, 200, Qt::blue);
    JxImageView view;
    view.setPalette(QPalette(Qt::white, Qt::white));
    view.resize(200, 200);

    // The image is red above its row 200 and blue from there on. Filling scales it to 200 x 800
    // and shows rows 300 to 499, so both colours are seen. Fitting scales it to 50 x 200 in
    // columns 75 to 124, so column 70 is background. Centred without scaling, it starts at column
    // 50 and 100 rows above the view, so view row 100 is the first blue one.
    const std::tuple<JxContentMode, QPoint, QColor> cases[] = {
        {JxContentModeScaleAspectFill, {0, 0}, Qt::red},   {JxContentModeScaleAspectFill, {199, 199}, Qt::blue},
        {JxContentModeScaleAspectFit, {70, 0}, Qt::white}, {JxContentModeScaleToFill, {0, 199}, Qt::blue},
        {JxContentModeTopRight, {100, 199}, Qt::red},      {JxContentModeBottomLeft, {100, 0}, Qt::blue},
        {JxContentModeCenter, {49, 0}, Qt::white},         {JxContentModeCenter, {50, 100}, Qt::blue},
    };
    for (const auto &[mode, point, color] : cases) {
        view.configImage(image, mode);
        EXPECT_EQ(colorAt(view, point.x(), point.y()).rgb(), color.rgb()) << "mode " << mode;
    }
}

TEST(Shade, ClosesItsPopUpOnAClickOnItsBorder)
{
    QShawdeWidget shade;
    auto *popup = new QWidget(&shade);
    popup->setObjectName("WgtQvAddDevice");
    popup->resize(100, 100);
    shade.resize(300, 200);
    shade.show();
    // The popup is centred: (300 - 100) / 2 = 100 and (200 - 100) / 2 = 50. Both clicks go to the
    // shade itself, which has to judge by the position. One pixel inside the border leaves the
    // popup open, while column 100, its outermost, closes it.
    QTest::mouseClick(&shade, Qt::LeftButton, {}, {101, 51});
    EXPECT_TRUE(popup->isVisible());
    QTest::mouseClick(&shade, Qt::LeftButton, {}, {100, 51});
    EXPECT_FALSE(popup->isVisible());
}

TEST(EmptyList, ShowsItsImageOnlyWithoutRows)
{
    QPixmap image(20, 20);
    image.fill(Qt::red);
    QStringListModel model;
    EmptyList list;
    list.resize(200, 300);
    list.setModel(&model);
    list.setEmptyInfo("Nothing", image, 0);
    EXPECT_EQ(colorAt(list, 100, 130), Qt::red);
    // The list has to notice the change of the model by itself; nothing here tells it to drop the
    // image.
    model.setStringList({"one"});
    EXPECT_NE(colorAt(list, 100, 130), Qt::red);
}

TEST(NoFocusDelegate, IgnoresTheFocusAndKeepsTheTextColour)
{
    QStandardItemModel model;
    model.appendRow(new QStandardItem("Name"));
    model.item(0)->setForeground(Qt::red);
    const auto painted = [&](QStyle::State state, const QColor &highlightedText) {
        QImage image(100, 30, QImage::Format_RGB32);
        image.fill(Qt::white);
        QStyleOptionViewItem option;
        option.rect = image.rect();
        // State_KeyboardFocusChange is set because some styles draw a focus frame only with it.
        // Without it the pictures could match even if the delegate let the focus through.
        option.state = state | QStyle::State_Enabled | QStyle::State_Selected | QStyle::State_KeyboardFocusChange;
        option.palette.setColor(QPalette::HighlightedText, highlightedText);
        QPainter painter(&image);
        NoFocusDelegate().paint(&painter, option, model.index(0, 0));
        painter.end();
        return image;
    };
    // The left picture has the focus and white as the colour for selected text, the right one has
    // no focus and red. They match only if the frame is left out and the item's own red replaces
    // the white.
    EXPECT_EQ(painted(QStyle::State_HasFocus, Qt::white), painted(QStyle::State_None, Qt::red));
}

TEST(QRCode, AnotherDecoderReadsIt)
{
    EXPECT_TRUE(QvDlgQRCode::createQRPixmap("").isNull());
    // 4000 bytes exceed the 2953 that the largest QR code can hold, so the result is null, as for
    // an empty text.
    EXPECT_TRUE(QvDlgQRCode::createQRPixmap(QString(4000, 'x')).isNull());

    const QTemporaryDir folder;
    QvDlgQRCode panel;
    for (const QString &text : {QString("short"), "门店网络 " + QString("Secret-").repeated(12)}) {
        panel.setQRCode(text);
        panel.grab().save(folder.filePath("code.png"));
        QProcess decoder;
        // Needs zbarimg on the machine. The binary mode returns the bytes as they are, so the
        // UTF-8 of the second text can be compared exactly.
        decoder.start("zbarimg", {"--quiet", "--raw", "--oneshot", "-Sbinary", folder.filePath("code.png")});
        ASSERT_TRUE(decoder.waitForFinished());
        EXPECT_EQ(decoder.readAllStandardOutput().toStdString(), text.toStdString());
    }
}

TEST(PngIcons, KeepTheirSizeAtDoubleScaling)
{
    QTemporaryDir folder;
    auto *engine = new PngIconEngine;
    // Both files stand for the same icon of 12 logical pixels; the name with @2x marks the one for
    // double scaling.
    for (const auto &[file, size] : {std::pair("icon.png", 12), {"icon@2x.png", 24}}) {
        QImage image(size, size, QImage::Format_ARGB32);
        image.fill(Qt::red);
        ASSERT_TRUE(image.save(folder.filePath(file)));
        engine->addFile(folder.filePath(file), {}, QIcon::Normal, QIcon::Off);
    }
    const QIcon icon(engine);

    // The columns that the icon takes up in boxes of several sizes.
    for (const auto &[box, width] : {std::pair(32, 24), {24, 24}, {16, 16}}) {
        QImage screen(box, box, QImage::Format_RGB32);
        screen.setDevicePixelRatio(2);
        screen.fill(Qt::white);
        QPainter painter(&screen);
        // The box is given in logical pixels: 32 device pixels are 16. The icon keeps its 12, or
        // 24 device pixels, there and shrinks only in the box of 16 device pixels.
        icon.paint(&painter, {0, 0, box / 2, box / 2});
        painter.end();
        int red = 0;
        for (int x = 0; x < box; ++x)
            red += screen.pixelColor(x, box / 2) == Qt::red;
        EXPECT_EQ(red, width) << "in a box of " << box;
    }
}

TEST(LineEdits, DropPastedLineEnds)
{
    const struct
    {
        const char *pasted;
        bool takesOnlyNumbers;
        const char *expected;
    } cases[] = {{"Zhang San\n", false, "Zhang San|!"},
                 {"\r\nZhang\r\nSan", false, "ZhangSan|!"},
                 {"13800\n", true, "13800|"},
                 {"a\n", true, "|"}};
    // Declared before the fields because setStyle() does not take ownership, so the style has to
    // outlive them.
    ClientStyle style;
    for (const auto &row : cases) {
        QLineEdit field;
        // QLineEdit refuses input that its validator finds invalid, so the line end has to go
        // before "13800" is checked.
        if (row.takesOnlyNumbers)
            field.setValidator(new QIntValidator(&field));
        field.setStyle(&style);
        // The field is never shown, so it has to be polished by hand for the style to reach it.
        field.ensurePolished();
        QStringList reported;
        QObject::connect(&field, &QLineEdit::textEdited, [&](const QString &text) { reported << text; });
        QGuiApplication::clipboard()->setText(row.pasted);
        field.paste();
        const QString pasted = field.text();
        QTest::keyClicks(&field, "!");
        EXPECT_EQ((pasted + '|' + field.text().mid(pasted.size())).toStdString(), row.expected);
        // A free text is reported twice, after the paste and after the key: "ZhangSan", then
        // "ZhangSan!". A number field refuses the "!", which leaves only the first report.
        EXPECT_EQ(reported.join(""), pasted + (row.takesOnlyNumbers ? "" : field.text()));
    }
}

TEST(DialogButtons, TakeInAWordThatIsStillBeingComposed)
{
    QWidget dialog;
    auto *row = new QHBoxLayout(&dialog);
    auto *field = new QLineEdit;
    QPushButton *confirm = makeButton("confirm", "OK");
    row->addWidget(field);
    row->addWidget(confirm);
    QString confirmed;
    QObject::connect(confirm, &QPushButton::clicked, [&] { confirmed = field->text(); });
    dialog.show();
    dialog.activateWindow();
    field->setFocus();
    ASSERT_TRUE(QTest::qWaitFor([&] { return field->hasFocus(); }));

    // Created only once the field has the focus, so that no earlier change of focus can commit the
    // word. The field is still empty at the click, and the slot reads "word" only if the commit
    // comes before clicked().
    const Composition composition;
    QTest::mouseClick(confirm, Qt::LeftButton);
    EXPECT_EQ(confirmed, "word");
}

TEST(Dialogs, EscapeClosesAnOpenListFirst)
{
    ClientStyle style;
    QWidget dialog;
    auto *column = new QVBoxLayout(&dialog);
    auto *close = new CloseButton;
    QObject::connect(close, &QPushButton::clicked, &dialog, &QWidget::close);
    auto *box = new QComboBox;
    box->addItems({"Black list", "White list"});
    box->view()->window()->setStyle(&style); // as the whole client has it
    column->addWidget(close);
    column->addWidget(box);
    dialog.show();

    box->showPopup();
    ASSERT_TRUE(QApplication::activePopupWidget());
    // The first Escape may only close the list, the second has to close the dialog. A plain
    // QWidget does not close on Escape by itself; here the button's clicked() does it.
    for (const bool hasList : {true, false}) {
        dialog.activateWindow();
        ASSERT_TRUE(QTest::qWaitFor([&] { return dialog.isActiveWindow(); }));
        // Sent to the native window, so that Qt's own dispatch decides whether the popup or the
        // dialog gets the key.
        QTest::keyClick(dialog.windowHandle(), Qt::Key_Escape);
        EXPECT_FALSE(QApplication::activePopupWidget());
        EXPECT_EQ(dialog.isVisible(), hasList);
    }
}
